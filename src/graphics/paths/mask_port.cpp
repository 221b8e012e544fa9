/*
 * Draws thin outlines, markers and bitmaps into a mask of one bit for each pixel, and inverts a
 * port's pixels through it. FramePolyline zooms the points, groups the segments into runs, and has
 * PlotSegment and PlotEndDot set the pixels. Work on whole rectangles goes through ChangeBytes,
 * which hands each byte to a callback and keeps the bits outside the rectangle. Rows start at a
 * column that is a multiple of 8, so the bytes of the mask and of a pattern line up.
 */
#include "graphics/paths/mask_port.h"

#include <cstdlib>
#include <optional>

#include "graphics/colors/color.h"
#include "graphics/drawing/transfer.h"
#include "graphics/paths/segment_steps.h"

namespace {

constexpr int kHalfPixel = kSubpixelsPerPixel / 2;

// The eight pixels from `pixel` on; those outside the map are clear.
uint8_t EightBitsAt(const PixelMapRecord& bitmap, LongPoint pixel) {
  const LongPoint at = pixel - bitmap.bounds.TopLeft();
  const auto byte = [&](int index) -> unsigned {
    return index >= 0 && index * 8 < bitmap.bounds.Width() ? bitmap.Row(at.v)[index] : 0;
  };
  // Takes eight bits out of two neighbouring bytes. With at.h = 3 the pair is shifted right by 5,
  // which leaves the last five bits of the first byte and the first three of the second. With at.h
  // = -3 the first index is -1, so three clear pixels come before the map's first five.
  return static_cast<uint8_t>((byte(at.h >> 3) << 8 | byte((at.h >> 3) + 1)) >> (8 - (at.h & 7)));
}

// Segments that go the same way. A run draws one pixel in each row or in each column, so its ends need dots.
class LineRun {
public:
  explicit LineRun(LongPoint step)
      : along_(std::abs(step.v) < std::abs(step.h) ? Orientation::kHorizontal : Orientation::kVertical) {}

  Orientation Along() const { return along_; }
  // False when the step belongs to a new run.
  bool Take(LongPoint step) {
    // The run goes on while its axis is still the longer one, ties included: a horizontal run
    // takes a step of {3, 3} but not {4, 3}. heading_ keeps the last non-zero direction on each
    // axis, so a level step between a rise and a fall does not hide the reversal.
    const bool turns = std::abs(step.Coordinate(along_)) < std::max(std::abs(step.v), std::abs(step.h));
    if (turns || int64_t{step.v} * heading_.v < 0 || int64_t{step.h} * heading_.h < 0) return false;
    heading_ = {step.v ? step.v : heading_.v, step.h ? step.h : heading_.h};
    return true;
  }

private:
  Orientation along_;
  LongPoint heading_;
};

void PlotEndDot(MaskPort& port, const LongRect& clip, LongPoint point) {
  const LongPoint pixel = FromSubpixelFloor(point);
  const LongPoint fromCentre = point - ToSubpixel(pixel) - LongPoint{kHalfPixel, kHalfPixel};
  // The dot shows only in a diamond around the pixel's middle.
  if (clip.ContainsPoint(pixel) && std::abs(fromCentre.v) + std::abs(fromCentre.h) <= kHalfPixel)
    port.SetPixel(pixel);
}

// Sets a pixel wherever the segment passes the middle of a row or column.
void PlotSegment(MaskPort& port, const LongRect& clip, LongPoint from, LongPoint to, Orientation along) {
  LongPoint shift;
  // Half a pixel along the axis puts the middles of rows or columns on the boundaries that
  // ForEachBoundaryPassed visits. The clip only picks lines and pixels and leaves the slope alone,
  // so an outline drawn in parts joins up exactly.
  shift.Coordinate(along) = kHalfPixel;
  ForEachBoundaryPassed(from + shift, to + shift, along, clip.TopLeft().Coordinate(along),
                        clip.BottomRight().Coordinate(along), [&](int32_t line, int32_t across) {
                          LongPoint pixel{across, across};
                          pixel.Coordinate(along) = line;
                          if (clip.ContainsPoint(pixel)) port.SetPixel(pixel);
                        });
}

LongPoint PixelOf(const MaskPort& port, LongPoint point) {
  return FromSubpixelFloor(ZoomPair(point, port.Zoom()));
}

}  // namespace

// rowBytes_ is worked out from bounds_, and bytes_ from both, so the members must stay declared in
// this order.
MaskPort::MaskPort(const LongRect& bounds, LongPoint zoom)
    : bounds_(bounds.IsEmpty() ? LongRect{} : bounds),
      zoom_(zoom),
      rowBytes_(DisplayRowBytes(bounds_.right - (bounds_.left & ~7), PixelDepth::kOneBit)),
      bytes_(rowBytes_ * bounds_.Height()) {}

// The map borrows bytes_ and must not outlive the port. Its extra columns on the left are clear,
// because no method writes them.
PixelMapRecord MaskPort::Bitmap() const {
  return {bytes_.data(),
          rowBytes_,
          {bounds_.top, bounds_.left & ~7, bounds_.bottom, bounds_.right},
          PixelDepth::kOneBit};
}

size_t MaskPort::ByteIndex(LongPoint pixel) const {
  return (pixel.v - bounds_.top) * rowBytes_ + ((pixel.h >> 3) - (bounds_.left >> 3));
}

bool MaskPort::IsSet(LongPoint pixel) const {
  return bounds_.ContainsPoint(pixel) && bytes_[ByteIndex(pixel)] & 0x80 >> (pixel.h & 7);
}

void MaskPort::SetPixel(LongPoint pixel, bool isSet) {
  if (!bounds_.ContainsPoint(pixel)) return;
  const int bit = 0x80 >> (pixel.h & 7);
  uint8_t& byte = bytes_[ByteIndex(pixel)];
  byte = static_cast<uint8_t>(isSet ? byte | bit : byte & ~bit);
}

// change(old byte, its first pixel) answers the new byte, of which only the bits in the rectangle are taken.
template <typename Change>
void MaskPort::ChangeBytes(const LongRect& rect, Change change) {
  const LongRect area = IntersectLongRects(rect, bounds_);
  for (int32_t v = area.top; v < area.bottom; ++v) {
    for (int32_t h = area.left & ~7; h < area.right; h += 8) {
      // For columns 5 to 14 the first byte gets 0xFF >> 5 = 0x07, and the second 0xFF << 1, cut to
      // 0xFE.
      const int inside = 0xFF >> std::max(area.left - h, 0) & 0xFF << std::max(h + 8 - area.right, 0);
      uint8_t& byte = bytes_[ByteIndex({v, h})];
      byte = static_cast<uint8_t>((byte & ~inside) | (change(byte, LongPoint{v, h}) & inside));
    }
  }
}

void MaskPort::ClearRect(const LongRect& rect) {
  ChangeBytes(rect, [](uint8_t, LongPoint) { return 0; });
}

void MaskPort::CombineWith(const PixelMapRecord& bitmap, const LongRect& rect, Combine how) {
  // Pixels that the bitmap does not reach stay as they are, even with kAnd. The clipping also
  // keeps EightBitsAt within the bitmap's rows, which it does not check.
  ChangeBytes(IntersectLongRects(rect, bitmap.bounds), [&](uint8_t byte, LongPoint pixel) {
    const int other = EightBitsAt(bitmap, pixel);
    switch (how) {
      case Combine::kAnd: return byte & other;
      case Combine::kAndNot: return byte & ~other;
      case Combine::kOr: return byte | other;
      case Combine::kXor: return byte ^ other;
      default: return other;
    }
  });
}

void MaskPort::AndRectWithPattern(const LongRect& rect, const std::array<uint8_t, 8>& pattern) {
  ChangeBytes(rect, [&](uint8_t byte, LongPoint pixel) { return byte & pattern[pixel.v & 7]; });
}

void FramePolyline(MaskPort& port, const LongRect& clip, std::span<const LongPoint> points, ZoomPoints zoom) {
  if (points.empty()) return;
  const LongRect area = IntersectLongRects(clip, port.Bounds());
  const LongPoint factors = zoom == ZoomPoints::kYes ? port.Zoom() : LongPoint{1, 1};

  std::optional<LineRun> run;
  LongPoint from = ZoomPair(points.front(), factors);
  for (const LongPoint point : points) {
    const LongPoint to = ZoomPair(point, factors);
    // Equal points have no direction to give a run. The first point is always skipped here, and if
    // no other differs, the outline is one dot.
    if (to == from) continue;
    if (!run || !run->Take(to - from)) {
      // This dot ends the old run and starts the new one. Take() cannot fail on a fresh run; it is
      // called to record the heading.
      PlotEndDot(port, area, from);
      run.emplace(to - from).Take(to - from);
    }
    PlotSegment(port, area, from, to, run->Along());
    from = to;
  }
  PlotEndDot(port, area, from);
}

void StampMarker(MaskPort& port, LongPoint point, const Marker& marker) {
  constexpr int kSide = 7;
  const LongPoint corner = PixelOf(port, point) - LongPoint{kSide / 2, kSide / 2};
  for (int v = 0; v < kSide; ++v) {
    for (int h = 0; h < kSide; ++h) {
      const int bit = 1 << (kSide - 1 - h);
      if ((marker.mask[v] | marker.pattern[v]) & bit)
        port.SetPixel(corner + LongPoint{v, h}, marker.pattern[v] & bit);
    }
  }
}

void PaintBitmapIntoMaskPort(MaskPort& port, const PixelMapRecord& bitmap, LongPoint point,
                             LongPoint offset) {
  PixelMapRecord moved = bitmap;
  moved.bounds = LongRect::At(PixelOf(port, point) + offset, bitmap.bounds.Size());
  port.CombineWith(moved, moved.bounds, MaskPort::Combine::kCopy);
}

void TransferMaskPort(const MaskPort& mask, const LongRect& rect, GraphicsPort& to) {
  // Exclusive-or with black changes nothing and with white inverts, so clear bits leave the port
  // as it was.
  static constexpr RGB16Color kFlippedBits[] = {kBlackColor, kWhiteColor};
  PixelMapRecord bitmap = mask.Bitmap();
  bitmap.colorTable = kFlippedBits;
  const LongRect area = IntersectLongRects(rect, mask.Bounds());
  CopyPixelsBetweenMaps(to, bitmap, area, area, {.mode = TransferMode::kXor});
}
