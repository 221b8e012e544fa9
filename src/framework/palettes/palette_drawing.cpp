/*
 * Draws the icons, buttons, labels and outlines that palettes share, in the colors of the
 * platform's look. Icons pass through a cache of tinted images, one for each pair of icon and
 * color asked for. Labels are measured and placed with the same font settings, so that a measured
 * width agrees with the font used for placing.
 */
#include "framework/palettes/palette_drawing.h"

#include <map>
#include <utility>

#include "graphics/drawing/pictures.h"
#include "graphics/drawing/smooth_shapes.h"
#include "graphics/ports/port.h"
#include "graphics/text/text.h"

namespace look = platform::look;

namespace {

// Keeps the alpha of each pixel and replaces its color, multiplied by that alpha. A channel of 128
// at alpha 128 becomes 128 * 128 / 255 = 64.
platform::Image Tinted(platform::Image icon, look::Color color) {
  for (platform::Pixel& pixel : icon.Pixels()) {
    const uint32_t alpha = pixel >> 24;
    const auto channel = [&](int shift) { return (((color >> shift) & 0xff) * alpha / 255) << shift; };
    pixel = alpha << 24 | channel(16) | channel(8) | channel(0);
  }
  return icon;
}

// A missing icon is kept as an empty image and not looked up again. References stay valid, since a
// map doesn't move its entries and none are erased.
const platform::Image& TintedIcon(IconNumber icon, look::Color color) {
  static std::map<std::pair<IconNumber, look::Color>, platform::Image> icons;
  const auto [entry, isNew] = icons.try_emplace({icon, color});
  if (isNew) entry->second = Tinted(GetIconResource(icon).value_or(platform::Image()), color);
  return entry->second;
}

// Hovered and pressed share the default; their fills tell them apart.
look::Color IconColorFor(ToolButtonState state) {
  switch (state) {
    case ToolButtonState::kPlain: return look::kSoft;
    case ToolButtonState::kDimmed: return look::kOff;
    case ToolButtonState::kChosen: return look::kAccent;
    default: return look::kText;
  }
}

platform::Font LabelFont(TextFace face) {
  return platform::Font(ToFontSpec(kSystemFont, face, look::kFontSize));
}

}  // namespace

void DrawSmallIcon(GraphicsPort& port, IconNumber icon, const LongRect& box, look::Color color) {
  const platform::Image& image = TintedIcon(icon, color);
  if (image.IsEmpty()) return;
  // Half of the spare room goes before the icon: 16 pixels in a box of 24 start at 4. For an icon
  // larger than the box it is negative, and the icon sticks out on both sides.
  const LongPoint spare = box.Size() - image.Size();
  DrawPicture(port, image, LongRect::At(box.TopLeft() + LongPoint{spare.v / 2, spare.h / 2}, image.Size()));
}

void DrawScaledIcon(GraphicsPort& port, IconNumber icon, const LongRect& box, look::Color color) {
  const platform::Image& image = TintedIcon(icon, color);
  if (!image.IsEmpty()) DrawPicture(port, image, box);
}

void DrawToolButton(GraphicsPort& port, IconNumber icon, const LongRect& box, ToolButtonState state) {
  // The fill comes first, or it would cover the icon.
  if (state != ToolButtonState::kPlain && state != ToolButtonState::kDimmed) {
    const look::Color fill = state == ToolButtonState::kPressed ? look::kLine : look::kTint;
    FillRoundedRect(port, box, look::kFieldCorner, ToRGB16Color(fill));
  }
  DrawSmallIcon(port, icon, box, IconColorFor(state));
}

int32_t MeasureLabel(const std::string& text, TextFace face) {
  return LabelFont(face).Width(text);
}

void DrawLabel(GraphicsPort& port, std::string text, const LongRect& box, LabelStyle style) {
  if (box.IsEmpty()) return;
  const TPortStateSaver saver(port);
  SetPortTextStyle(port, {.face = style.face, .color = ToRGB16Color(style.color)});
  // The style must be set by now, as the width of the text depends on it.
  TruncateTextToWidth(port, text, box.Width());
  const platform::FontMetrics metrics = LabelFont(style.face).Metrics();
  // The pen stands on the baseline. With a top of 10, a height of 20, a font height of 14 and an
  // ascent of 11 it is at 10 + 3 + 11 = 24.
  port.State().pen.location = {box.top + (box.Height() - metrics.Height()) / 2 + metrics.ascent, box.left};
  DrawTextRun(port, text);
}

Region OutlineBand(const LongRect& rect, int32_t thickness) {
  return Region(rect) - Region(rect.InsetByPoint({thickness, thickness}));
}
