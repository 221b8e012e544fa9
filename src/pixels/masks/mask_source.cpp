/*
 * Makes masks on demand from a shape, which may be feathered, or from the pixels of a buffer. Both
 * kinds clear the target first and then draw where their source reaches, so the mask is 0
 * elsewhere. They keep a reference to their source and do not change it, so rendering can be
 * repeated.
 */
#include "pixels/masks/mask_source.h"

#include "foundation/progress/progress.h"
#include "pixels/neighbourhood/blur.h"

namespace {

class TFeatheredShapeSource : public TMaskSource {
public:
  TFeatheredShapeSource(ShapeRef shape, AntiAlias antiAlias, Fixed feather)
      : shape_(std::move(shape)), antiAlias_(antiAlias), blur_{feather} {}

  LongRect GetSourceBounds() const override {
    const LongRect bounds = shape_->GetBounds();
    // Widening an empty rectangle would give it an area.
    return bounds.IsEmpty() ? bounds : Widened(bounds);
  }

  void RenderInto(TPixelBuffer& mask) const override {
    mask.Fill(0);
    // Parts of the shape just outside the mask still blur into it, so the area is widened by the
    // reach. This makes a part of a mask agree with the whole.
    const LongRect area = IntersectLongRects(Widened(mask.Bounds()), shape_->GetBounds());
    if (area.IsEmpty()) return;
    if (blur_.radius == 0) return shape_->RenderMask(mask, antiAlias_);

    const PixelBufferRef sharp = NewConstantPixelBuffer(area, 8, 0);
    {
      // The inner block ends this part of the progress before the blur begins.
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
    // Pixels of 255 become 0 when inverted, so they are the ones that do not count as content.
    return buffer_->GetContentBounds(invert_ == Invert::kYes ? 255 : 0);
  }

  void RenderInto(TPixelBuffer& mask) const override {
    // Must come first: the copy does not reach pixels beyond the buffer, which are 0 even for an
    // inverse.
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
