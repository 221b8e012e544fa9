/*
 * Renders a gradient into pixel buffers and hands them to the pixel edit command as its source.
 * BuildSource checks the points, turns the settings into a progress ramp, and then either varies
 * one opacity plane over flat colours or renders each targeted channel from a table of its own. A
 * render builds its tables first, and the pieces filled in parallel only read them. PresetGradient
 * supplies the points for a fixed direction.
 */
#include "tools/fill/gradient_fill.h"

#include <algorithm>
#include <array>
#include <bit>

#include "codes/pixels.h"
#include "codes/tools/fill.h"
#include "commands/base/preconditions.h"
#include "commands/fill/pixel_edit.h"
#include "document/image/channel_values.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "foundation/progress/progress.h"
#include "pixels/tile_iterator.h"
#include "pixels/tile_lock.h"

namespace {

constexpr int32_t kFarthestPoint = 32000;

void FillPiece(Plane to, const LongRect& piece, const Gradient& gradient, const rows::GradientRamp& table,
               const rows::GradientTable& levels) {
  // Each piece counts from its own corner, so the start shifts from piece to piece while the
  // vector to the end stays the same. That is what makes the pieces join into one gradient.
  const LongPoint start = gradient.start - piece.TopLeft();
  const LongPoint way = gradient.end - gradient.start;
  rows::NoiseCursor noise(rows::StandardNoise());
  if (gradient.settings.shape == GradientShape::kLinear) {
    const rows::LinearGradient line = {start, start + way};
    // Dithering needs the eight bits of fraction in the ramp table; the plain fill takes the
    // rounded levels instead.
    if (gradient.settings.dither)
      return rows::FillLinearGradientDithered(to, piece.Size(), line, table, noise);
    return rows::FillLinearGradient(to, piece.Size(), line, levels);
  }
  // The squared radius needs 64 bits: points 60000 apart on one axis already give 3,600,000,000,
  // more than an int32_t holds.
  const rows::RadialGradient disc = {start, int64_t{way.v} * way.v + int64_t{way.h} * way.h};
  if (gradient.settings.dither) return rows::FillRadialGradientDithered(to, piece.Size(), disc, table, noise);
  rows::FillRadialGradient(to, piece.Size(), disc, levels);
}

PixelBufferRef RenderGradient(const Gradient& gradient, const rows::GradientRamp& table,
                              const LongRect& rect) {
  const rows::GradientTable levels = RoundedToLevels(table);
  const PixelBufferRef buffer = NewPixelBuffer(rect);
  ForEachPieceInParallel(TTileIterator(*buffer, rect), Progress::kShown, [&](const LongRect& piece) {
    FillPiece(TTileWriteLock::Replacing(*buffer, piece).Pixels(), piece, gradient, table, levels);
  });
  return buffer;
}

class TGradientFillCommand final : public TPixelEditCommand {
public:
  TGradientFillCommand(TImageView& view, const Gradient& gradient, const ToolBlendState& blend)
      : TPixelEditCommand(kCmdGradientFill, view, blend), gradient_(gradient) {}

private:
  EditSource BuildSource(const LongRect& rect) override {
    // Keeps both points within 32000 of the far edges, and so of each pixel in the rectangle, on
    // either axis. For rows 0 to 1000 that allows points from -31000 to about 32000. A side longer
    // than 64000 leaves no room for a point, and the failure is raised.
    const LongRect reach = {rect.bottom - kFarthestPoint, rect.right - kFarthestPoint,
                            rect.top + kFarthestPoint, rect.left + kFarthestPoint};
    if (!reach.ContainsPoint(gradient_.start) || !reach.ContainsPoint(gradient_.end)) {
      RaiseFailure(kErrImageTooLarge);
    }
    const GradientProgress ramp = BuildRamp(gradient_.settings);
    switch (gradient_.settings.kind) {
      case GradientKind::kForegroundToClear: return Fading(rect, BuildLevelTable(ramp, 255, 0));
      case GradientKind::kClearToForeground: return Fading(rect, BuildLevelTable(ramp, 0, 255));
      default: return Colors(rect, ramp);
    }
  }

  EditSource Fading(const LongRect& rect, const rows::GradientRamp& opacities) const {
    // The channels hold the flat foreground colour; the gradient itself lies only in the
    // opacities.
    EditSource source = {{}, RenderGradient(gradient_, opacities, rect)};
    for (const int slot : SlotsInMask(Targets())) {
      source.channels[slot] = NewConstantPixelBuffer(rect, 8, ValueOf(gradient_.colors.foreground, slot));
    }
    return source;
  }

  EditSource Colors(const LongRect& rect, const GradientProgress& ramp) const {
    EditSource source;
    for (int done = 0; const int slot : SlotsInMask(Targets())) {
      const auto step = BeginProgressStep(done++, CountMaskBits(Targets()));
      source.channels[slot] = RenderGradient(gradient_, BuildChannelTable(ramp, slot), rect);
    }
    return source;
  }

  rows::GradientRamp BuildChannelTable(const GradientProgress& ramp, int slot) const {
    const bool isColor = !Document().IsExtraChannel(slot);
    if (isColor && TurnsHue()) return BuildHueTable(ramp, slot);
    // Of several targeted extra channels only the lowest slot gets the gradient, and only if no
    // colour channel is targeted below it. The others get a constant table, as equal ends leave no
    // difference to share out. With extra slots 3 and 4 targeted, 3 runs from foreground to
    // background and 4 is flat.
    if (!isColor && slot != std::countr_zero(Targets())) {
      const uint8_t value = MaskFillValue(Document(), slot);
      return BuildLevelTable(ramp, value, value);
    }
    return BuildLevelTable(ramp, ValueOf(gradient_.colors.foreground, slot),
                           ValueOf(gradient_.colors.background, slot));
  }

  // A hue needs several colour channels together. With a single one targeted, the two hue kinds
  // fall back to a plain run between that channel's two values. The fading kinds never get here,
  // since BuildSource has already sent them to Fading.
  bool TurnsHue() const {
    return gradient_.settings.kind != GradientKind::kForegroundToBackground &&
           CountMaskBits(Targets() & CompositeMaskForMode(Document().Mode())) > 1;
  }

  // Fills the table by working out a whole colour for each step and keeping the one channel asked
  // for, so the tables of the different slots agree on the colours in between.
  rows::GradientRamp BuildHueTable(const GradientProgress& ramp, int slot) const {
    const auto& [first, last] = gradient_.colors;
    rows::GradientRamp table;
    std::ranges::transform(ramp, table.begin(), [&](int progress) {
      // The ends are exactly the two colours, with nothing left to dither.
      if (progress % rows::kGradientSteps == 0) return uint16_t(ValueOf(progress ? last : first, slot) << 8);
      ColorSpec color;
      color.SetHSB16(ColorOnTheWay(gradient_.settings.kind, first.GetHSB16(), last.GetHSB16(), progress));
      // Outside RGB the colour comes back as a whole level, so these entries carry no fraction.
      if (Document().Mode() != ImageMode::kRGB) return uint16_t(ValueOf(color, slot) << 8);
      const auto [red, green, blue] = color.GetScreenRGB();
      // Scales sixteen bits to levels with eight bits of fraction: 65535 * 256 / 257 is 65280,
      // which is 255 * 256. The index relies on colour slots being 0 to 2 here; BuildChannelTable
      // keeps extra channels out.
      return uint16_t(std::array{red, green, blue}[slot] * 256 / 257);
    });
    return table;
  }

  uint8_t ValueOf(const ColorSpec& color, int slot) const {
    return ColorChannelValue(Document(), color, Targets(), slot);
  }

  Gradient gradient_;
};

// The same middle, and both sides as long as the longer one.
LongRect SquareAround(const LongRect& rect) {
  // A negative inset grows the rectangle, and min() lets only the shorter axis grow. At 300 wide
  // and 100 high the excess is 100, so the top and bottom each move out by 100 and the height
  // becomes 300.
  const int32_t excess = (rect.Width() - rect.Height()) / 2;
  return rect.InsetByPoint({std::min(-excess, 0), std::min(excess, 0)});
}

}  // namespace

void CheckCanFillWithGradient(const TImageView& view) {
  CheckModeAllowsPainting(view);
  CheckCanPaint(view);
}

std::unique_ptr<TImageCommand> NewGradientFillCommand(TImageView& view, const Gradient& gradient,
                                                      const ToolBlendState& blend) {
  CheckCanFillWithGradient(view);
  return std::make_unique<TGradientFillCommand>(view, gradient, blend);
}

Gradient PresetGradient(const TImageDocument& document, GradientDirection direction) {
  const TSelection& selection = document.Selection();
  const LongRect rect = selection.HasSelection() ? selection.GetSelectionMask().rect : document.GetBounds();
  const LongPoint middle = {(rect.top + rect.bottom) / 2, (rect.left + rect.right) / 2};
  const LongRect square = SquareAround(rect);
  switch (direction) {
    using enum GradientDirection;
    case kOutward:
    // The end is a corner, so the radius is half the diagonal and the last colour is reached only
    // at the corners.
    case kInward: return {middle, rect.TopLeft(), {.shape = GradientShape::kRadial}};
    case kRightward: return {{middle.v, rect.left}, {middle.v, rect.right}};
    case kLeftward: return {{middle.v, rect.right}, {middle.v, rect.left}};
    // The diagonals use the square, so they run at 45 degrees whatever the proportions of the
    // rectangle.
    case kFromTopLeft: return {square.TopLeft(), square.BottomRight()};
    case kFromBottomLeft: return {{square.bottom, square.left}, {square.top, square.right}};
    case kDownward: return {{rect.top, middle.h}, {rect.bottom, middle.h}};
    case kUpward: break;
  }
  return {{rect.bottom, middle.h}, {rect.top, middle.h}};
}
