#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "core/geometry.h"
#include "graphics/ports/pixel_map.h"

class GraphicsPort;

// Whether the points are in the image's subpixels, or already zoomed.
enum class ZoomPoints { kNo, kYes };

// One bit for each pixel of a zoomed image, to draw outlines into. It starts clear. Everything is clipped to
// it.
class MaskPort {
public:
  // `zoom` has a factor for each axis, as ZoomPair takes them.
  explicit MaskPort(const LongRect& bounds, LongPoint zoom = {1, 1});

  const LongRect& Bounds() const { return bounds_; }
  LongPoint Zoom() const { return zoom_; }
  // The bits, as a source for transfers.
  PixelMapRecord Bitmap() const;

  bool IsSet(LongPoint pixel) const;
  void SetPixel(LongPoint pixel, bool isSet = true);
  void ClearRect(const LongRect& rect);

  enum class Combine { kCopy, kAnd, kAndNot, kOr, kXor };
  // With the one-bit map's pixels at the same places, as far as it has any.
  void CombineWith(const PixelMapRecord& bitmap, const LongRect& rect, Combine how);
  // The pattern's top left lies at multiples of 8.
  void AndRectWithPattern(const LongRect& rect, const std::array<uint8_t, 8>& pattern);

private:
  // Bytes start at columns that are multiples of 8.
  size_t ByteIndex(LongPoint pixel) const;
  template <typename Change>
  void ChangeBytes(const LongRect& rect, Change change);

  LongRect bounds_;
  LongPoint zoom_;
  size_t rowBytes_;
  std::vector<uint8_t> bytes_;
};

// One pixel thin. `clip` is in the port's pixels.
void FramePolyline(MaskPort& port, const LongRect& clip, std::span<const LongPoint> points,
                   ZoomPoints zoom = ZoomPoints::kYes);

// 7 by 7 pixels; bit 6 of a row is leftmost.
struct Marker {
  std::array<uint8_t, 7> pattern;
  // Cleared before the pattern is set.
  std::array<uint8_t, 7> mask;
};

inline constexpr std::array<uint8_t, 7> kMarkerSquare{0x00, 0x3E, 0x3E, 0x3E, 0x3E, 0x3E, 0x00};
inline constexpr Marker kFilledMarker{kMarkerSquare, kMarkerSquare};
inline constexpr Marker kHollowMarker{{0x00, 0x3E, 0x22, 0x22, 0x22, 0x3E, 0x00}, kMarkerSquare};

// These two take a point in the image's subpixels. The marker is centred on it; the bitmap's top left lies
// `offset` pixels from it.
void StampMarker(MaskPort& port, LongPoint point, const Marker& marker);
void PaintBitmapIntoMaskPort(MaskPort& port, const PixelMapRecord& bitmap, LongPoint point, LongPoint offset);

// Inverts the pixels of `to` that are set in the mask.
void TransferMaskPort(const MaskPort& mask, const LongRect& rect, GraphicsPort& to);
