#include "pixels/masks/mask_source.h"

#include "foundation/geometry/subpixel.h"
#include "foundation/progress/progress.h"
#include "graphics/drawing/drawing.h"
#include "graphics/ports/offscreen_port.h"
#include "pixels/flat_buffer.h"
#include "pixels/masks/rows/block_rows.h"
#include "pixels/neighbourhood/blur.h"
#include "pixels/rows/scratch_plane.h"
#include "pixels/tile_iterator.h"

namespace {

class TFeatheredShapeSource : public TMaskSource {
public:
  TFeatheredShapeSource(ShapeRef shape, AntiAlias antiAlias, Fixed feather)
      : shape_(std::move(shape)), antiAlias_(antiAlias), blur_{feather} {}

  LongRect GetSourceBounds() const override {
    const LongRect bounds = shape_->GetBounds();
    return bounds.IsEmpty() ? bounds : Widened(bounds);
  }

  void RenderInto(TPixelBuffer& mask) const override {
    mask.Fill(0);
    const LongRect area = IntersectLongRects(Widened(mask.Bounds()), shape_->GetBounds());
    if (area.IsEmpty()) return;
    if (blur_.radius == 0) return shape_->RenderMask(mask, antiAlias_);

    const PixelBufferRef sharp = NewConstantPixelBuffer(area, 8, 0);
    {
      const auto rendering = BeginProgressPart(0.2);
      shape_->RenderMask(*sharp, antiAlias_);
    }
    GaussianBlur({*sharp, 0}, mask, Widened(area), blur_);
  }

private:
  LongRect Widened(const LongRect& rect) const {
    const int reach = BlurReach(blur_);
    return rect.InsetByPoint({-reach, -reach});
  }

  ShapeRef shape_;
  AntiAlias antiAlias_;
  Blur blur_;
};

class TBufferMaskSource : public TMaskSource {
public:
  TBufferMaskSource(PixelBufferRef buffer, Invert invert) : buffer_(std::move(buffer)), invert_(invert) {}

  LongRect GetSourceBounds() const override {
    return buffer_->GetContentBounds(invert_ == Invert::kYes ? 255 : 0);
  }

  void RenderInto(TPixelBuffer& mask) const override {
    mask.Fill(0);
    buffer_->CopyAllTo(mask, {invert_, Progress::kShown});
  }

private:
  PixelBufferRef buffer_;
  Invert invert_;
};

}  // namespace

MaskSourceRef NewFeatheredShapeSource(ShapeRef shape, AntiAlias antiAlias, Fixed feather) {
  return MakeCounted<TFeatheredShapeSource>(std::move(shape), antiAlias, feather);
}

MaskSourceRef NewBufferMaskSource(PixelBufferRef buffer, Invert invert) {
  return MakeCounted<TBufferMaskSource>(std::move(buffer), invert);
}

void TDrawnMaskSource::RenderInto(TPixelBuffer& mask) const {
  const LongPoint factors{GetSupersampling(), GetSupersampling()};
  const int samples = factors.v * factors.h;
  std::vector<uint8_t> darkness(255 * samples + 1);
  for (int light = 0; light <= 255 * samples; ++light) {
    darkness[light] = static_cast<uint8_t>((255 * samples - light + samples / 2) / samples);
  }

  mask.Fill(0);
  ForEachPieceInOrder(TTileIterator(mask, GetSourceBounds()), [&](const LongRect& tile) {
    // In colour, because a port of bits would make smoothed letters fat.
    OffscreenPort port(ZoomPair(tile, factors));
    port.State().backColor = kWhiteColor;
    EraseRectToBackColor(port, port.PortRect());
    DrawScaled(port, tile);

    const PixelMapRecord drawn = port.GetPortPixMap();
    // The second byte of a pixel is a colour in either byte order.
    const ConstPlane light{drawn.base + 1, static_cast<ptrdiff_t>(drawn.rowBytes), sizeof(platform::Pixel)};
    const ScratchPlane coverage(tile.Size());
    rows::SumBlocksThroughTable(light, coverage.Samples(), tile.Size(), factors, darkness);
    StorePlaneInPixelBuffer(mask, tile, coverage.Samples());
  });
}
