/*
 * Carries pixels from a pixel map into a port: stretched, clipped and combined by a mode. A
 * Transfer first works out which device pixels can change; the callers narrow that area further
 * and stop if nothing is left. Only then is a resampled block fetched for the bounds of the area,
 * and it is complete before the first pixel of the port is written. The masked copy turns the mask
 * into alpha and ends in the same combining step.
 */
#include "graphics/drawing/transfer.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "graphics/drawing/resample.h"
#include "graphics/ports/port.h"
#include "platform/image.h"

using platform::Image;
using platform::Pixel;

namespace {

// Every component times share / 255, rounded.
constexpr Pixel Scaled(Pixel pixel, uint32_t share) {
  // Two components are scaled at once, each with eight free bits above it for the product. For
  // 0x80 at share 0x80, 16384 + 128 = 16512; adding its upper byte, 64, before the last shift
  // gives 64, which is 64.25 rounded.
  const auto scalePair = [&](uint32_t pair) {
    const uint32_t product = (pair & 0xFF00FF) * share + 0x800080;
    return (product + (product >> 8 & 0xFF00FF)) >> 8 & 0xFF00FF;
  };
  return scalePair(pixel) | scalePair(pixel >> 8) << 8;
}

constexpr Pixel Combined(Pixel destination, Pixel source, TransferMode mode) {
  switch (mode) {
    case TransferMode::kCopy: break;
    case TransferMode::kOr: return destination | source;
    case TransferMode::kXor: return destination ^ source;
    case TransferMode::kBic: return destination & ~source;
    case TransferMode::kAnd: return destination & source;
    case TransferMode::kWhite: return platform::kWhitePixel;
    // The source's components must already be multiplied by its alpha. Otherwise a sum could pass
    // 0xFF and carry into the next component.
    case TransferMode::kOver: return source + Scaled(destination, 0xFF - (source >> 24));
  }
  return source;
}

// The part of `to` that the source has pixels for.
LongRect CoveredPart(const PixelMapRecord& source, const LongRect& from, const LongRect& to) {
  if (!from.Overlaps(source.bounds) || to.IsEmpty()) return {};
  const auto stretched = [&](LongPoint point) {
    return to.TopLeft() + LongPoint{int32_t(std::lround(double(point.v) * to.Height() / from.Height())),
                                    int32_t(std::lround(double(point.h) * to.Width() / from.Width()))};
  };
  // With a source at {10, 20, 12, 23}, `from` = {11, 19, 14, 22} has {0, 1, 1, 3} readable;
  // stretched to {0, 0, 3, 6}, that is {0, 2, 1, 6}.
  const LongRect readable = from.Intersect(source.bounds) - from.TopLeft();
  return LongRect::FromPoints(stretched(readable.TopLeft()), stretched(readable.BottomRight()));
}

// One source on its way to a rectangle of a port.
class Transfer {
public:
  Transfer(const GraphicsPort& port, const PixelMapRecord& source, const LongRect& from, const LongRect& to,
           Stretch method) {
    const auto toSourceDevice = [&](const LongRect& rect) {
      return source.grid.ToDevice(rect - source.bounds.TopLeft());
    };
    stretching_ = {toSourceDevice(from), toSourceDevice(from.Intersect(source.bounds)), port.ToDevice(to),
                   method};
    // At a broken ratio, equal rectangles may differ by a device pixel. That is no reason to stretch.
    if (from.Size() == to.Size() && source.grid == port.Grid()) {
      stretching_.from = LongRect::At(stretching_.from.TopLeft(), stretching_.to.Size());
    }
    if (!stretching_.readable.IsEmpty())
      area_ = port.ToDevice(port.State().clip & CoveredPart(source, from, to));
  }

  // What it can change, in device coordinates.
  const Region& Area() const { return area_; }
  // A copy, so that the source may be overwritten.
  Image Fetch(const PixelMapReader& reader, const LongRect& wanted) const {
    return Resample(reader, stretching_, wanted);
  }

private:
  Stretching stretching_;
  Region area_;
};

PixelMapReader InPortColors(const GraphicsPort& port, const PixelMapRecord& source) {
  const PortState& state = port.State();
  return PixelMapReader(source, state.foreColor, state.backColor);
}

void Combine(GraphicsPort& port, const Image& block, const Region& deviceArea, TransferMode mode) {
  const LongPoint topLeft = deviceArea.Bounds().TopLeft();
  port.PaintRows(deviceArea, [&](LongPoint start, std::span<Pixel> pixels) {
    // The block must have been fetched for the bounds of this same area, as its first pixel is
    // taken to be their top left.
    const Pixel* source = block.Row(start.v - topLeft.v) + (start.h - topLeft.h);
    // Modes such as kXor can clear alpha bits, so the result is made opaque again.
    for (Pixel& pixel : pixels) pixel = Combined(pixel, *source++, mode) | platform::kBlackPixel;
  });
}

}  // namespace

void CopyPixelsBetweenMaps(GraphicsPort& port, const PixelMapRecord& source, const LongRect& from,
                           const LongRect& to, const TransferOptions& options) {
  const Transfer transfer(port, source, from, to, options.stretch);
  Region area = transfer.Area();
  if (options.mask) area &= port.ToDevice(*options.mask);
  if (area.IsEmpty()) return;
  Combine(port, transfer.Fetch(InPortColors(port, source), area.Bounds()), area, options.mode);
}

void CopyPixelsWithMask(GraphicsPort& port, const PixelMapRecord& source, const LongRect& from,
                        const PixelMapRecord& mask, const LongRect& maskFrom, const LongRect& to) {
  const Transfer sourceTransfer(port, source, from, to, Stretch::kNearest);
  const Transfer maskTransfer(port, mask, maskFrom, to, Stretch::kNearest);
  // Both blocks are fetched for the bounds of this one area, so that their pixels pair off one to
  // one.
  const Region area = sourceTransfer.Area() & maskTransfer.Area();
  if (area.IsEmpty()) return;

  Image block = sourceTransfer.Fetch(InPortColors(port, source), area.Bounds());
  const Image shares = maskTransfer.Fetch(PixelMapReader(mask), area.Bounds());
  std::ranges::transform(block.Pixels(), shares.Pixels(), block.Pixels().begin(),
                         [](Pixel pixel, Pixel share) {
                           // Made opaque first, so that the share becomes the alpha: 0 leaves the
                           // destination as it is, and 0xFF replaces it.
                           return Scaled(pixel | platform::kBlackPixel, ComputeLuminance(share));
                         });
  Combine(port, block, area, TransferMode::kOver);
}
