/*
 * Reads the resolution and the image-resource section out of a file's segments, and cuts such a
 * section into segments for writing. FindEmbeddedResources feeds the segments in file order to
 * HandleAppMarker, which gathers them in one EmbeddedResources. The order matters, because some
 * forms count only while nothing else has been found and pieces are joined as they come.
 */
#include "jpeg/image_resources.h"

#include <algorithm>
#include <limits>
#include <string_view>

#include "core/fixed_point.h"
#include "jpeg/common/markers.h"

namespace jpeg {
namespace {

using namespace std::string_view_literals;

// The `sv` suffix keeps the closing zero in the length; a plain literal would stop before it.
constexpr std::string_view kResourcesSignature = "Marrowick 3.0\0"sv;
constexpr std::string_view kOldResourcesSignature = "Orvek_Marrowick2.5:";
constexpr std::string_view kCompanionSignature = "Ruvix\0"sv;

constexpr size_t kResourceBytesInSegment = 32000;
constexpr size_t kJfifSize = 14;
constexpr size_t kCompanionSize = 14;
// The 19 bytes of the signature, 4 of resolution and 4 that are skipped.
constexpr size_t kOldResourcesStart = 27;
constexpr int64_t kMaxCompanionResolution = 9999;

// The caller checks that the bytes are there. Values are unsigned, and the wide result leaves room
// for scaling by 65536.
int64_t BigEndianAt(std::span<const uint8_t> data, size_t offset, size_t size) {
  int64_t value = 0;
  for (const uint8_t byte : data.subspan(offset, size)) value = value << 8 | byte;
  return value;
}

// One that 16.16 cannot hold counts as none.
int32_t Resolution(int64_t fixed) {
  // 40000 per inch would be 2621440000, beyond 2147483647, and gives 0.
  return fixed <= std::numeric_limits<int32_t>::max() ? static_cast<int32_t>(fixed) : 0;
}

}  // namespace

void EmbeddedResources::HandleAppMarker(const Segment& segment) {
  const std::span<const uint8_t> data = segment.data;
  if (segment.marker == kApp0 && data.size() >= kJfifSize && StartsWith(data, kJfifSignature)) {
    const uint8_t units = data[7];
    const int64_t density = BigEndianAt(data, 8, 2) * int64_t{kFixedOne};
    if (units != 0)
      resolution = Resolution(units == kDotsPerCentimetre ? (density * 254 + 50) / 100 : density);
  }
  if (segment.marker != kApp13) return;

  // Steps in only when no earlier segment gave a resolution.
  if (resolution == 0 && data.size() == kCompanionSize && StartsWith(data, kCompanionSignature)) {
    const int64_t density = BigEndianAt(data, 10, 2);
    if (density <= kMaxCompanionResolution) resolution = Resolution(density * kFixedOne);
  } else if (imageResources.empty() && data.size() >= kOldResourcesStart &&
             StartsWith(data, kOldResourcesSignature)) {
    // Replaces a resolution found before, but only while no resources have been collected.
    resolution = Resolution(BigEndianAt(data, kOldResourcesSignature.size(), 4));
    imageResources.assign(data.begin() + kOldResourcesStart, data.end());
  } else if (StartsWith(data, kResourcesSignature)) {
    imageResources.insert(imageResources.end(), data.begin() + kResourcesSignature.size(), data.end());
  }
}

EmbeddedResources FindEmbeddedResources(std::span<const Segment> segments) {
  EmbeddedResources found;
  for (const Segment& segment : segments) found.HandleAppMarker(segment);
  return found;
}

bool HoldsImageResources(const Segment& segment) {
  return segment.marker == kApp13 &&
         (StartsWith(segment.data, kResourcesSignature) || StartsWith(segment.data, kOldResourcesSignature));
}

std::vector<Segment> BuildImageResourceSegments(std::span<const uint8_t> imageResources) {
  std::vector<Segment> segments;
  while (!imageResources.empty()) {
    // 64001 bytes make pieces of 32000, 32000 and 1, each behind its own signature. An empty
    // section makes no segments.
    const auto piece = imageResources.first(std::min(imageResources.size(), kResourceBytesInSegment));
    std::vector<uint8_t> data(kResourcesSignature.size() + piece.size());
    std::copy(piece.begin(), piece.end(),
              std::copy(kResourcesSignature.begin(), kResourcesSignature.end(), data.begin()));
    segments.push_back({kApp13, std::move(data)});
    imageResources = imageResources.subspan(piece.size());
  }
  return segments;
}

}  // namespace jpeg
