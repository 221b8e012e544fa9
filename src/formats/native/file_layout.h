#pragma once

// The numbers that the reader and the writer agree on. README.md has the order of things in a file.

#include <cstdint>

#include "core/four_char_code.h"
#include "core/geometry.h"
#include "pixels/image_limits.h"

namespace native {

inline constexpr FourCharCode kSignature = "7QPS"_code;
inline constexpr FourCharCode kFirstSegmentSignature = "7QM1"_code;
inline constexpr FourCharCode kLaterSegmentSignature = "7QM2"_code;

inline constexpr int16_t kLayersVersion = 1;
inline constexpr int16_t kSheetsVersion = 2;  // the older one, for all its number

inline constexpr int kColorTableSize = 3 * 256;

enum class Compression : uint16_t { kRaw = 0, kPacked = 1 };

// Names the section of the sources, as others may have put something else in its place.
inline constexpr FourCharCode kSourcesSignature = "7QLS"_code;

// Of a layer's channels. Its colours count from 0.
inline constexpr int16_t kTransparencyId = -1;
inline constexpr int16_t kMaskId = -2;

inline constexpr uint8_t kLayerKeepsTransparency = 1 << 0;
inline constexpr uint8_t kLayerHidden = 1 << 1;

inline constexpr uint8_t kMaskUnlinked = 1 << 0;
inline constexpr uint8_t kMaskDisabled = 1 << 1;
inline constexpr uint8_t kMaskInverted = 1 << 2;

// Any other kind of mask holds for all layers: 0 is inverted.
inline constexpr uint8_t kMaskKindOfEachLayer = 128;

constexpr int RowBytes(int width, int depth) {
  return (width * depth + 7) / 8;
}

// For a layer or a mask. It may be empty, and may lie far from the canvas.
inline bool IsStorable(const LongRect& rect) {
  constexpr int32_t kFarthest = 1 << 28;
  constexpr LongRect kWorld = {-kFarthest, -kFarthest, kFarthest, kFarthest};
  return kWorld.ContainsRect(rect) && rect.IsValid() && rect.Width() <= kMaxImageSide &&
         rect.Height() <= kMaxImageSide;
}

// The blend ranges of a layer in their stored order.
template <typename Ranges>
void ForEachBlendRange(Ranges& ranges, auto visit) {
  visit(ranges.brightness.source);
  visit(ranges.brightness.destination);
  for (auto& pair : ranges.channels) {
    visit(pair.source);
    visit(pair.destination);
  }
}

}  // namespace native
