/*
 * Stores galleries as text files and reads them back, turning gallery names into file names and
 * photos into lines. Nothing is kept in memory but the folder: a change reads the whole list,
 * alters it and writes the whole file again through SaveGallery. The escaping holds the format
 * together, since no path or name can then contain the tab or the line feed that ListPhotos splits
 * at.
 */
#include "product/galleries/gallery_folder.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <sstream>
#include <utility>

#include "codes/foundation.h"
#include "core/failure.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/file_replacement.h"
#include "foundation/files/paths.h"
#include "foundation/text/text.h"
#include "platform/locale.h"
#include "product/galleries/gallery_places.h"

namespace {

constexpr std::string_view kGalleryExtension = ".gal";
// Far beyond any real gallery. They keep a strange file from taking all memory, or seconds to draw a name.
constexpr int64_t kLargestGalleryFile = 32 << 20;
constexpr size_t kMostPhotosInGallery = 200'000;
constexpr size_t kLongestNameInGallery = 255;

// Replaces control characters, "%" and the characters in unsafe. With "/" as unsafe, "50%/a"
// becomes "50%25%2Fa", and a tab becomes "%09" in any case.
std::string EscapeGalleryText(std::string_view text, std::string_view unsafe = {}) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string escaped;
  for (const char character : text) {
    // As a signed char, the bytes of non-English letters would be negative, count as less than a
    // space and be escaped.
    const auto byte = static_cast<uint8_t>(character);
    if (byte < ' ' || character == '%' || unsafe.find(character) != unsafe.npos) {
      escaped += {'%', kDigits[byte / 16], kDigits[byte % 16]};
    } else {
      escaped += character;
    }
  }
  return escaped;
}

// Undoes EscapeGalleryText. A "%" without two hex digits after it stands for itself, so "100%" and
// "%zz" come through unchanged.
std::string UnescapeGalleryText(std::string_view text) {
  std::string plain;
  for (size_t at = 0; at < text.size(); ++at) {
    const char* digits = text.data() + at + 1;
    uint8_t byte = 0;
    // Both digits have to be there and be used up: for "%4x" the conversion stops after one, and
    // the text is kept.
    const bool isEscape = text[at] == '%' && at + 2 < text.size() &&
                          std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2;
    plain += isEscape ? static_cast<char>(byte) : text[at];
    // Skips the two digits; the loop itself steps over the "%".
    if (isEscape) at += 2;
  }
  return plain;
}

}  // namespace

std::filesystem::path GalleryFolder::FileOf(const std::string& gallery) const {
  // Escaping "/" keeps every gallery directly in the folder: "A/B" is stored as "A%2FB.gal". The
  // extension is appended, not replaced, so "Trip 1.5" keeps its ".5".
  return folder_ / (EscapeGalleryText(gallery, "/") += kGalleryExtension);
}

std::vector<std::string> GalleryFolder::ListGalleryNames() const {
  std::vector<std::string> names;
  for (const std::filesystem::path& file : ListFolder(folder_)) {
    const std::string name = UnescapeGalleryText(file.stem().native());
    // Only a file with exactly the name that FileOf would give it counts. "%41.gal" reads as "A",
    // but that gallery would be looked for in "A.gal", so it is not listed.
    if (file == FileOf(name) && FileExistsAsFile(file)) names.push_back(name);
  }
  std::ranges::sort(names, {},
                    [](const std::string& name) { return std::pair(platform::SortKey(name), name); });
  return names;
}

bool GalleryFolder::HasGallery(const std::string& gallery) const {
  return FileExistsAsFile(FileOf(gallery));
}

void GalleryFolder::NewGallery(const std::string& gallery) const {
  // Without this test, saving an empty list would wipe a gallery that exists.
  if (!HasGallery(gallery)) SaveGallery(gallery, {});
}

bool GalleryFolder::DeleteGallery(const std::string& gallery) const {
  if (ListGalleryNames().size() <= 1) return false;
  std::error_code error;
  // Removing a file that is not there is no error, so the answer is true in that case too.
  std::filesystem::remove(FileOf(gallery), error);
  if (error) RaiseFailure(TranslateSystemError(error.value()), {}, gallery);
  return true;
}

std::vector<ThumbEntry> GalleryFolder::ListPhotos(const std::string& gallery) const {
  if (!HasGallery(gallery)) return {};
  // Tested before the file is read, so that a huge one never gets into memory.
  if (GetFileSizeByPath(FileOf(gallery)) > kLargestGalleryFile) RaiseFailure(kErrDamagedData, {}, gallery);
  const std::vector<uint8_t> bytes = ReadFileContents(FileOf(gallery));
  std::istringstream lines(std::string(bytes.begin(), bytes.end()));
  std::vector<ThumbEntry> photos;
  for (std::string line; std::getline(lines, line);) {
    const size_t tab = line.find('\t');
    // Such a line has no path. A line without a tab is accepted and has a path only.
    if (line.empty() || tab == 0) continue;
    // An absolute path replaces folder_ here, and a relative one starts in it.
    const std::filesystem::path file = folder_ / UnescapeGalleryText(line.substr(0, tab));
    const std::string name = tab == line.npos ? "" : UnescapeGalleryText(line.substr(tab + 1));
    if (photos.size() == kMostPhotosInGallery) RaiseFailure(kErrDamagedData, {}, gallery);
    // Without a stored name the photo is shown under that of its file.
    const std::string shown = name.empty() ? GetDisplayName(file) : MakeValidUtf8(name);
    photos.push_back({file, FirstCharacters(shown, kLongestNameInGallery)});
  }
  return photos;
}

void GalleryFolder::AddPhotos(const std::string& gallery, std::span<const ThumbEntry> photos) const {
  std::vector<ThumbEntry> listed = ListPhotos(gallery);
  std::map<std::string, size_t> places;
  // If a file is listed twice, emplace keeps the first place, and that entry gets the new name.
  for (size_t place = 0; const ThumbEntry& photo : listed) places.emplace(photo.file, place++);
  for (const ThumbEntry& photo : photos) {
    // A new file gets the index that emplace_back is about to fill: with 3 photos listed, that is
    // 3. A file that occurs twice in photos thus finds its own entry the second time.
    const auto [place, isNew] = places.emplace(photo.file, listed.size());
    (isNew ? listed.emplace_back() : listed[place->second]) = photo;
  }
  SaveGallery(gallery, listed);
}

void GalleryFolder::DeletePhoto(const std::string& gallery, const std::filesystem::path& file) const {
  std::vector<ThumbEntry> listed = ListPhotos(gallery);
  // The file is written only if something was removed, so a gallery that doesn't exist is not
  // created here.
  if (std::erase_if(listed, [&](const ThumbEntry& photo) { return photo.file == file; }) > 0)
    SaveGallery(gallery, listed);
}

void GalleryFolder::SaveGallery(const std::string& gallery, std::span<const ThumbEntry> photos) const {
  std::string text;
  for (const ThumbEntry& photo : photos)
    text += EscapeGalleryText(photo.file.native()) + '\t' + EscapeGalleryText(photo.name) + '\n';
  // The folder may not exist before the first gallery is saved.
  MakeFolders(folder_);
  ReplaceFileContents(FileOf(gallery), std::vector<uint8_t>(text.begin(), text.end()));
}
