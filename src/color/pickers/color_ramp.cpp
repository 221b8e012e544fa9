/*
 * Works out each colour from its position, with no stored picture. FillPixels asks ColorAt for
 * every pixel, and both ColorAt and a drag rely on NearestColorTo, so that what is picked matches
 * what is shown. Each tracking step stores its colour before it sends the event, so that the
 * handler can read PickedColor.
 */
#include "color/pickers/color_ramp.h"

#include <algorithm>
#include <cmath>

#include "codes/color/pickers.h"
#include "framework/views/track_command.h"
#include "graphics/drawing/pictures.h"
#include "platform/look.h"

namespace {

double ShareOfWay(int32_t at, int32_t first, int32_t end) {
  // The end is exclusive, so the last pixel gets the full share: from 1 to 101, 100 gives 99 / 99
  // = 1, and 34 gives 33 / 99, a third. The max prevents a division by zero in a field one pixel
  // wide.
  return std::clamp(double(at - first) / std::max(end - 1 - first, 1), 0.0, 1.0);
}

uint16_t ComponentBetween(uint16_t from, uint16_t to, double share) {
  return uint16_t(std::lround(std::lerp(double(from), double(to), share)));
}

RGB16Color ColorBetween(RGB16Color from, RGB16Color to, double share) {
  return {ComponentBetween(from.red, to.red, share), ComponentBetween(from.green, to.green, share),
          ComponentBetween(from.blue, to.blue, share)};
}

}  // namespace

void TColorRamp::SetKind(RampKind kind) {
  kind_ = kind;
  InvalidateAll();
}

void TColorRamp::SetEnds(RGB16Color left, RGB16Color right) {
  left_ = left;
  right_ = right;
  // The ends are kept whatever the kind, but only this one shows them.
  if (kind_ == RampKind::kBetween) InvalidateAll();
}

std::optional<RGB16Color> TColorRamp::ColorAt(LongPoint point) const {
  return Field().ContainsPoint(point) ? std::optional(NearestColorTo(point)) : std::nullopt;
}

RGB16Color TColorRamp::NearestColorTo(LongPoint point) const {
  const LongRect field = Field();
  const double across = ShareOfWay(point.h, field.left, field.right);
  switch (kind_) {
    case RampKind::kGreys: return ColorBetween(kWhiteColor, kBlackColor, across);
    case RampKind::kBetween: return ColorBetween(left_, right_, across);
    case RampKind::kColors: break;
  }
  return ConvertHSLToRGB(
      {.hue = ComponentBetween(0, 0xFFFF, across),
       .saturation = 0xFFFF,
       .lightness = ComponentBetween(0xFFFF, 0, ShareOfWay(point.v, field.top, field.bottom))});
}

void TColorRamp::FillPixels(const LongRect& area, platform::Image& pixels) const {
  for (int32_t v = 0; v < area.Height(); ++v) {
    for (int32_t h = 0; h < area.Width(); ++h) {
      // Points outside the field have no colour, which leaves a border one pixel wide in the edge
      // colour.
      const std::optional<RGB16Color> color = ColorAt(area.TopLeft() + LongPoint{v, h});
      pixels.Row(v)[h] = ToPixel(color.value_or(ToRGB16Color(platform::look::kEdge)));
    }
  }
}

void TColorRamp::SetCursor(LongPoint) {
  SetCursorById(kCursorEyedropper);
}

void TColorRamp::DoMouseCommand(LongPoint point, const platform::MouseEvent& event) {
  TView::DoMouseCommand(point, event);
}

void TColorRamp::TrackMousePhase(const TrackStep& step) {
  // As it is shown: with eight bits.
  picked_ = ToRGB16Color(ToPixel(NearestColorTo(step.next)));
  HandleEvent(kEventRampColorPicked, this);
}
