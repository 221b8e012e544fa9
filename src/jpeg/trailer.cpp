#include "jpeg/trailer.h"

#include <algorithm>

#include "jpeg/common/markers.h"

namespace jpeg {
namespace {

// Coded data has none of these, and so needs no decoding to be passed over.
bool OpensSegment(uint8_t code) {
  return code >= kBaselineFrame && code != kMarkerPrefix && (code < kFirstRestart || code > kEndOfImage);
}

bool IsPadding(uint8_t byte) {
  return byte == 0 || byte == kMarkerPrefix || byte == ' ' || byte == '\r' || byte == '\n';
}

// Segments are skipped whole, for a thumbnail inside one has an end of its own.
std::span<const uint8_t> BytesAfterPicture(std::span<const uint8_t> rest) {
  for (;;) {
    rest = {std::ranges::find(rest, kMarkerPrefix), rest.end()};
    if (rest.size() < 2) return {};
    if (rest[1] == kEndOfImage) return rest.subspan(2);
    const size_t skipped = OpensSegment(rest[1]) && rest.size() >= 4 ? 2 + (rest[2] << 8 | rest[3]) : 1;
    rest = rest.subspan(std::min(skipped, rest.size()));
  }
}

}  // namespace

bool HasTrailer(std::span<const uint8_t> file) {
  return !std::ranges::all_of(BytesAfterPicture(file), IsPadding);
}

}  // namespace jpeg
