/*
 * Turns colours and points of a view into values of the image behind it, with the view's target
 * channels deciding which channels count. The two sampling functions share PointToImageArea, so a
 * sample of the image and one of a preview are taken from the same pixels. No state is kept here;
 * what is needed comes from the view, its document and the preferences.
 */
#include "document/view/view_colors.h"

#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/stand_in.h"
#include "shell/preferences_record.h"

uint8_t ForegroundValue(const TImageView& view, int slot) {
  return ColorChannelValue(view.Document(), GetPaintColor(PaintColor::kForeground), view.TargetChannels(),
                           slot);
}

uint8_t BackgroundValue(const TImageView& view, int slot) {
  return ColorChannelValue(view.Document(), GetPaintColor(PaintColor::kBackground), view.TargetChannels(),
                           slot);
}

uint8_t FillValueForSelection(const TImageView& view, int slot) {
  return FillValueForSelection(view.Document(), view.TargetChannels(), slot);
}

ColorSpec DisplayedColor(const TImageView& view, const ColorSpec& color) {
  const TImageDocument& document = view.Document();
  const ImageMode mode = document.Mode();
  if ((mode == ImageMode::kIndexed || mode == ImageMode::kDuotone) && view.IsTargetChannel(0)) {
    const IndexedColorTable& table = document.Properties().colorTable;
    // The colour's value in channel 0 serves as an index, so the answer is the table's entry and
    // not the colour that was asked for.
    const uint8_t entry = ColorChannelValue(document, color, view.TargetChannels(), 0);
    return ColorSpec::FromRGB8(table.red[entry], table.green[entry], table.blue[entry]);
  }
  // Extra channels are masked out before the count: one colour channel together with an extra one
  // still gives grey.
  if (CountMaskBits(view.TargetChannels() & CompositeMaskForMode(mode)) > 1) return color;
  ColorSpec grey;
  grey.SetGrayByte(color.GetGrayByte());
  return grey;
}

std::optional<LongRect> PointToImageArea(const TImageView& view, LongPoint point) {
  const LongRect& bounds = view.Document().GetBounds();
  if (!bounds.ContainsPoint(view.GetZoom().ViewToImagePoint(point))) return std::nullopt;
  // Where the view is reduced, a pixel of it stands for several; where it is enlarged, for one.
  const LongRect seen = view.GetZoom().ViewToImageRect(LongRect::At(point, {1, 1}));
  const int32_t reach = GetPreferences().toolOptionsChoice;
  // Negative insets enlarge the area by `reach` times its own size on each side. With a reach of
  // 1, one pixel becomes 3 by 3, and at magnification -2 and ratio 1 a block of 2 by 2 becomes 6
  // by 6. The cut comes last, so near a border fewer pixels are averaged.
  return seen.InsetByPoint({-reach * seen.Height(), -reach * seen.Width()}).Intersect(bounds);
}

std::optional<ColorSample> SampleColor(const TImageView& view, LongPoint point) {
  const std::optional<LongRect> area = PointToImageArea(view, point);
  return area ? SampleAverageColor(view.Document(), *area, view.TargetChannels()) : std::nullopt;
}

std::optional<ColorSample> SamplePreviewedColor(const TImageView& view, LongPoint point) {
  const std::optional<LongRect> area = PointToImageArea(view, point);
  const ImageDataRef outcome =
      area && view.ActiveStandIn() ? view.ActiveStandIn()->OutcomeIn(*area) : nullptr;
  return outcome ? SampleAverageColor(view.Document(), *outcome, *area, view.TargetChannels()) : std::nullopt;
}
