/*
 * Lists the installed typefaces in one shared table and finds them by a loosened name. The first
 * lookup that meets an empty table builds it; BuildRealTextFontMenu builds it anew and replaces it
 * whole, so a Face pointer must not be held across that call.
 */
#include "text/items/faces.h"

#include <algorithm>
#include <map>

#include "framework/features/features.h"

namespace {

constexpr std::string_view kPlainStyle = "Regular";

struct FaceTable {
  std::vector<Face> faces;
  std::map<std::string, size_t> places;
  int version = 0;
};

FaceTable& TheFaceTable() {
  return GetFeatures().Shared<FaceTable>();
}

std::string Squeezed(std::string_view name) {
  std::string squeezed;
  for (const char letter : name) {
    if (letter != ' ' && letter != '-') squeezed += letter;
  }
  return squeezed;
}

std::string LowerCaseLetters(std::string name) {
  for (char& letter : name) {
    if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
  }
  return name;
}

std::string KeyOfFace(std::string_view name) {
  std::string key = LowerCaseLetters(Squeezed(name));
  // Both OpenSans-Regular and Open Sans come to opensans.
  if (key.ends_with(LowerCaseLetters(std::string(kPlainStyle)))) key.resize(key.size() - kPlainStyle.size());
  return key;
}

}  // namespace

const std::vector<Face>& BuildRealTextFontMenu() {
  FaceTable table;
  for (const platform::TypefaceName& cut : platform::InstalledTypefaces()) {
    const std::string name = Squeezed(cut.family) + "-" + Squeezed(cut.style);
    // Some cuts are also listed as families of their own.
    if (!table.places.emplace(KeyOfFace(name), table.faces.size()).second) continue;
    // Fills the place that the key was just given; a duplicate adds neither key nor face.
    table.faces.push_back({name, cut.style == kPlainStyle ? cut.family : cut.family + " " + cut.style, cut});
  }
  const FaceTable& known = TheFaceTable();
  // Grows by one only on a difference, and must be worked out before the old table is overwritten.
  table.version = known.version + (table.faces != known.faces);
  TheFaceTable() = std::move(table);
  return TheFaceTable().faces;
}

int VersionOfFaces() {
  return TheFaceTable().version;
}

const Face* FindFace(std::string_view name) {
  const FaceTable& table = TheFaceTable();
  if (table.faces.empty()) BuildRealTextFontMenu();
  const auto found = table.places.find(KeyOfFace(name));
  return found == table.places.end() ? nullptr : &table.faces[found->second];
}

const Face& FaceOrDefault(std::string_view name) {
  for (const std::string_view wanted : {name, kDefaultFaceName}) {
    if (const Face* face = FindFace(wanted)) return *face;
  }
  // Reached when even the default is missing: the first one listed serves, and at throws on an
  // empty list.
  return TheFaceTable().faces.at(0);
}
