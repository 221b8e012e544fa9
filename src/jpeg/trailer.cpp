/*
 * Decides whether something worth keeping follows the first picture's end marker. The main picture
 * is walked marker by marker, then the rest is searched for a film's signature and after that for
 * further JPEG starts whose headers are compared with the photo's.
 */
#include "jpeg/trailer.h"

#include <algorithm>
#include <string_view>

#include "core/failure.h"
#include "jpeg/common/markers.h"
#include "jpeg/decoder.h"

namespace jpeg {
namespace {

// Coded data has none of these, and so needs no decoding to be passed over.
bool OpensSegment(uint8_t code) {
  return code >= kBaselineFrame && code != kMarkerPrefix && (code < kFirstRestart || code > kEndOfImage);
}

// Segments are skipped whole, for a thumbnail inside one has an end of its own.
std::span<const uint8_t> BytesAfterPicture(std::span<const uint8_t> rest) {
  for (;;) {
    rest = {std::ranges::find(rest, kMarkerPrefix), rest.end()};
    if (rest.size() < 2) return {};
    if (rest[1] == kEndOfImage) return rest.subspan(2);
    // The length counts its own two bytes but not the marker: FF E1 00 08 skips 10 bytes. Other
    // codes advance by one byte, so that in FF FF D9 the second FF can still open a marker.
    const size_t skipped = OpensSegment(rest[1]) && rest.size() >= 4 ? 2 + (rest[2] << 8 | rest[3]) : 1;
    rest = rest.subspan(std::min(skipped, rest.size()));
  }
}

bool IsAsGoodAs(const JPEGImageInfo& other, const JPEGImageInfo& photo) {
  const auto pixels = [](const JPEGImageInfo& info) { return int64_t{info.columns} * info.rows; };
  return other.components >= photo.components && 2 * pixels(other) >= pixels(photo);
}

bool HoldsPictureAsGoodAs(std::span<const uint8_t> bytes, const JPEGImageInfo& photo) {
  constexpr uint8_t kStart[] = {kMarkerPrefix, kStartOfImage, kMarkerPrefix};
  constexpr int kMostPictures = 1000;
  for (int count = 0; count < kMostPictures; ++count) {
    bytes = {std::ranges::search(bytes, kStart).begin(), bytes.end()};
    if (bytes.empty()) return false;
    bool isFound = false;
    // Bytes that merely resemble a start may have no readable header; isFound then stays false and
    // the search goes on.
    std::ignore = Protect([&] { isFound = IsAsGoodAs(ReadHeader(bytes).info, photo); });
    if (isFound) return true;
    bytes = bytes.subspan(std::size(kStart));
  }
  return false;
}

}  // namespace

bool HasFurtherPicture(std::span<const uint8_t> file) {
  constexpr std::string_view kStartOfFilm = "ftyp";
  const std::span<const uint8_t> trailer = BytesAfterPicture(file);
  if (trailer.empty()) return false;
  return !std::ranges::search(trailer, kStartOfFilm).empty() ||
         HoldsPictureAsGoodAs(trailer, ReadHeader(file).info);
}

}  // namespace jpeg
