/*
 * Crops each channel to a frame given by four corners, which may be turned, and brings it to the
 * wanted size. An upright frame is copied, or resampled if its size differs; a turned one is
 * straightened by two shears, first along the rows and then along the columns. If the shears would
 * have to reduce too much, they work at a larger size and a resampling follows. The corners run
 * clockwise from the top left, and the formulas rely on that order.
 */
#include "commands/canvas/crop_command.h"

#include <cmath>

#include "codes/commands/crop.h"
#include "commands/canvas/sizing_command.h"
#include "commands/transform/quad.h"
#include "foundation/progress/progress.h"
#include "pixels/pixel_buffer.h"
#include "pixels/transform/resample.h"
#include "pixels/transform/shear.h"

namespace {

// A shear that reduces more than this would skip pixels.
constexpr double kSmallestShearScale = 0.7;

// Looks at the top and left sides only, which is enough because the corners are those of a
// rectangle.
bool IsFrameTurned(const Quad& corners) {
  return corners[0].v != corners[1].v || corners[0].h != corners[3].h;
}

// How long a row is between the frame's sides, and a column between its top and bottom once the sides are
// upright.
RealPoint ShearedFrameSize(const Quad& corners) {
  const RealPoint across = ToRealPoint(corners[1] - corners[0]);
  const RealPoint down = ToRealPoint(corners[3] - corners[0]);
  // Shifting rows keeps the height and the area but changes the width. With across = (30, 40) and
  // down = (40, -30), as v and h, the frame is 50 by 50; sheared, it is 40 high and 40 + 30 * 30 /
  // 40 = 62.5 wide, again 2500 in area. A turn of 45 degrees at most keeps down.v, the divisor,
  // well away from zero.
  return {down.v, across.h - down.h * across.v / down.v};
}

// The rows are shifted until the sides are upright, then the columns until top and bottom are level.
void ShearFrameUpright(const TPixelBuffer& from, const Quad& corners, TPixelBuffer& to,
                       Interpolation interpolation) {
  // The box around the turned frame, since its corners reach above, below and beside any one side.
  const LongRect source = QuadBounds(corners);
  const RealPoint sheared = ShearedFrameSize(corners);
  const RealPoint scale = {to.Bounds().Height() / sheared.v, to.Bounds().Width() / sheared.h};
  const auto rowOffset = [&](int32_t row) {
    // The left side as a straight line through corners 0 and 3. It is extended above corner 0,
    // because the top right corner may lie higher. The shift then brings that side to column 0 in
    // each row.
    const double leftSide = corners[0].h + (corners[3].h - corners[0].h) * ((row - corners[0].v) / sheared.v);
    return scale.h * (source.left - leftSide);
  };
  // As wide as the result but still as high as the source: the first pass scales across only, and
  // the second scales down.
  const PixelBufferRef between = NewPixelBuffer(LongRect::OfSize({source.Height(), to.Bounds().Width()}));
  {
    const auto step = BeginProgressStep(0, 2);
    ShearScaleAcross(from, *between, source, between->Bounds(),
                     {rowOffset(source.top), rowOffset(source.bottom), scale.h, scale.h},
                     {interpolation, {}});
  }
  const auto step = BeginProgressStep(1, 2);
  ShearScaleDown(
      *between, to, between->Bounds(), to.Bounds(),
      {scale.v * (source.top - corners[0].v), scale.v * (source.top - corners[1].v), scale.v, scale.v},
      {interpolation, {}});
}

void CropTurnedFrame(const TPixelBuffer& from, const Quad& corners, TPixelBuffer& to,
                     Interpolation interpolation) {
  const auto safeLength = [&](int32_t wanted, double sheared) {
    // For a sheared length of 1000, a wanted 600 is below 700, so the shear keeps 1000 and the
    // resampling reduces it. A wanted 800 is sheared directly. Nearest is exempt, as it picks
    // single pixels anyway.
    const bool skips = interpolation != Interpolation::kNearest && wanted < sheared * kSmallestShearScale;
    return skips ? static_cast<int32_t>(std::lround(sheared)) : wanted;
  };
  const RealPoint sheared = ShearedFrameSize(corners);
  const LongPoint wanted = to.Bounds().Size();
  const LongPoint size = {safeLength(wanted.v, sheared.v), safeLength(wanted.h, sheared.h)};
  if (size == wanted) return ShearFrameUpright(from, corners, to, interpolation);

  const PixelBufferRef upright = NewPixelBuffer(LongRect::OfSize(size));
  {
    const auto step = BeginProgressStep(0, 2);
    ShearFrameUpright(from, corners, *upright, interpolation);
  }
  const auto step = BeginProgressStep(1, 2);
  ResampleChannel(*upright, to, upright->Bounds(), to.Bounds(), interpolation);
}

class TCropCommand : public TSizingCommand {
public:
  // Pixels stay unmixed only if the frame is upright and its diagonal, which is then its height
  // and width, equals the new size.
  TCropCommand(TImageDocument& document, const Quad& corners, const ImageSize& size)
      : TSizingCommand(kCmdCrop, document,
                       {.rebuild = Rebuild::kAlways,
                        .mixesPixels = IsFrameTurned(corners) || corners[2] - corners[0] != size.pixels},
                       size),
        corners_(corners) {}

private:
  AffineMatrix PlaceMapping(const LongRect&, const LongRect& newBounds) const override {
    // The two vectors are the steps in the old image for one new pixel to the right and one down.
    // The matrix below is their inverse and so leads from old places to new ones: a frame of 200
    // by 200 made 100 by 100 has steps of 2 and factors of 0.5.
    const RealPoint across = ToRealPoint(corners_[1] - corners_[0]) * (1.0 / newBounds.Width());
    const RealPoint down = ToRealPoint(corners_[3] - corners_[0]) * (1.0 / newBounds.Height());
    const double area = CrossProduct(across, down);
    return AffineMatrix::Translation(-ToRealPoint(corners_[0]))
        .Concat({down.v / area, -across.v / area, -down.h / area, across.h / area});
  }

  void RebuildChannel(const TPixelBuffer& from, TPixelBuffer& to, ChannelPlace place) override {
    if (IsFrameTurned(corners_)) return CropTurnedFrame(from, corners_, to, InterpolationFor(place));
    const LongRect kept = QuadBounds(corners_);
    if (kept.Size() != to.Bounds().Size())
      return ResampleChannel(from, to, kept, to.Bounds(), InterpolationFor(place));
    // Same size, so the pixels are copied as they are; the negative offset brings the frame's top
    // left corner to the origin.
    from.CopyOffsetTo(-kept.TopLeft(), to, to.Bounds(), {.progress = Progress::kShown});
  }

  Quad corners_;
};

}  // namespace

std::unique_ptr<TImageCommand> NewCropCommand(TImageDocument& document, const Quad& corners,
                                              const ImageSize& size) {
  return std::make_unique<TCropCommand>(document, corners, size);
}

std::unique_ptr<TImageCommand> NewCropCommand(TImageDocument& document, const LongRect& rect) {
  // Takes over everything but the pixel count from the document. As the new size is that of the
  // rectangle, RebuildChannel copies and does not resample.
  ImageSize size = ImageSize::Of(document);
  size.pixels = rect.Size();
  return NewCropCommand(document, RoundQuad(QuadFromRect(rect)), size);
}
