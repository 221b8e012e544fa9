// For scripts/measure-mending. Reads interleaved RGB bytes, and writes them mended, or the corners of a
// print. usage: mend automatic|cast|shade|eye|dust|saturation|variations|edges HEIGHT WIDTH [VALUE...]

#include <algorithm>
#include <cstdlib>
#include <iostream>
#include <iterator>
#include <map>
#include <string>

#include "color/adjustments/adjustments.h"
#include "filters/base/field.h"
#include "filters/scans/photo_edges.h"
#include "filters/testing/filtered.h"

extern const Filter kColorVariationsFilter, kDustFilter, kLightAndShadeFilter, kRemoveRedEyeFilter;

int main(int argc, char** argv) {
  if (argc < 4) return 2;
  const std::string what = argv[1];
  const LongPoint size = {std::stoi(argv[2]), std::stoi(argv[3])};
  // A photo of 2 by 10 takes 60 bytes, three for each pixel. If the input holds fewer, the program
  // ends with 1 before a photo is built.
  std::string bytes(size_t(size.v) * size_t(size.h) * Block::kColors, 0);
  if (!std::cin.read(bytes.data(), std::ssize(bytes))) return 1;
  // Returns a reference, because the same lambda gives the photo its levels and later takes the
  // mended ones. With a width of 10, row 1, column 2, plane 1 is byte (10 + 2) * 3 + 1 = 37.
  const auto byteAt = [&](LongPoint at, int plane) -> char& {
    return bytes[size_t((at.v * size.h + at.h) * Block::kColors + plane)];
  };
  const FilterTarget photo = TargetOf(size, byteAt);

  // When no corners are found, nothing is printed and the exit code is still 0, so a script must
  // look at the output.
  if (what == "edges") {
    std::optional<SceneSample> sample;
    if (const auto corners = FindPhotoEdges(photo.SceneAt(1, sample))) {
      for (const Place corner : *corners) std::cout << corner.real() << ' ' << corner.imag() << '\n';
    }
    return 0;
  }
  const std::map<std::string, const Filter*> filters = {
      {"automatic", &kAutomaticCorrection},   {"cast", &kRemoveColorCast}, {"shade", &kLightAndShadeFilter},
      {"eye", &kRemoveRedEyeFilter},          {"dust", &kDustFilter},      {"saturation", &kHueAndSaturation},
      {"variations", &kColorVariationsFilter}};
  std::optional<Values> values;
  // Without a VALUE this stays empty, and Filtered asks the filter for its initial values. A word
  // that is no number becomes 0 in atof.
  if (argc > 4)
    std::ranges::transform(argv + 4, argv + argc, std::back_inserter(values.emplace().numbers), atof);
  // An unknown name makes at() throw.
  const Filtered mended(photo, *filters.at(what), values);
  ForEachPixel(photo.area, [&](LongPoint at) {
    for (int plane = 0; plane < Block::kColors; ++plane) byteAt(at, plane) = char(mended.Level(at, plane));
  });
  std::cout << bytes;
}
