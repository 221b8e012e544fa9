/*
 * Runs the dialog for a new image and holds the rules for which settings are acceptable. While it
 * is open, the sizes, units and resolution live in a SizeEntries, and the `entered` lambda turns
 * them back into settings for the size label, the check on OK and the final result. The limits of
 * the resolution field follow the entered sizes, and a SizeTaker lets an open photo supply its
 * size and mode.
 */
#include "document/new_image/new_image_dialog.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "codes/document/new_image.h"
#include "document/image/image_document.h"
#include "document/new_image/size_entries.h"
#include "document/new_image/size_taker.h"
#include "foundation/resources/resources.h"
#include "foundation/text/names.h"
#include "foundation/text/text.h"
#include "framework/controls/number_field.h"
#include "framework/controls/units.h"
#include "framework/dialogs/form.h"
#include "framework/windows/alert.h"

namespace {

// In the order of their menu.
const std::vector kNewImageModes = {ImageMode::kBitmap, ImageMode::kGreyscale, ImageMode::kRGB,
                                    ImageMode::kCMYK, ImageMode::kLab};
constexpr double kFinestNewResolution = 10000;

// Rows are padded to whole bytes: a bitmap 10 pixels wide takes (10 + 7) / 8 = 2 bytes per row.
// The 64-bit start keeps large sizes from overflowing before IsNewImageValid() can refuse them.
int64_t BytesOfNewImage(const NewImageSettings& settings) {
  const LongPoint size = SizeOfNewImage(settings);
  const ChannelLayout layout = LayoutOfNewImage(settings);
  return (int64_t{size.h} * layout.depth + 7) / 8 * size.v * layout.channelCount;
}

std::string DescribeNewImage(const NewImageSettings& settings) {
  const LongPoint size = SizeOfNewImage(settings);
  return ExpandParamText(GetString(kStringNewImageSize), {std::to_string(size.h), std::to_string(size.v),
                                                          FormatMemorySize(BytesOfNewImage(settings))});
}

// No side may get too many pixels, nor too long on paper.
void LimitResolution(TImageResUnit& field, const SizeEntries& entries) {
  double pixels = 0;
  double inches = 0;
  for (const Orientation side : {Orientation::kVertical, Orientation::kHorizontal}) {
    // Sides in pixels and sides on paper are limited separately. Entry() gives any length in
    // inches, so two different paper units can still be compared.
    double& longest = entries.UnitOf(side) == LengthUnit::kPixels ? pixels : inches;
    longest = std::max(longest, entries.Entry(side));
  }
  field.SetResolutionLimits(RealToLong(pixels), 0,
                            inches > 0 ? std::min(kMaxImageSide / inches, kFinestNewResolution) : 0);
}

}  // namespace

// The height comes first, as LongPoint starts with v. The integer division drops any fraction of a
// pixel: 2.5 becomes 2.
LongPoint SizeOfNewImage(const NewImageSettings& settings) {
  return {settings.height / kFixedOne, settings.width / kFixedOne};
}

ChannelLayout LayoutOfNewImage(const NewImageSettings& settings) {
  return {settings.mode, settings.mode == ImageMode::kBitmap ? 1 : 8,
          ColorChannelCountForMode(settings.mode)};
}

bool IsNewImageValid(const NewImageSettings& settings) {
  // The byte count must fit 32 bits: RGB at 30000 by 30000 pixels would need 2,700,000,000 bytes,
  // above 2,147,483,647, and is refused.
  return std::ranges::count(kNewImageModes, settings.mode) > 0 && IsResolutionAccepted(settings.resolution) &&
         IsFormatValid(SizeOfNewImage(settings), LayoutOfNewImage(settings)) &&
         BytesOfNewImage(settings) <= std::numeric_limits<int32_t>::max();
}

// The form is bound to `title` and `settings.mode` themselves; the other settings are written only
// by the last line, which a Cancel skips.
void RunNewImageDialog(NewImageSettings& settings, std::string& title, TSettingsRecord& position) {
  const ImageSize proposed = {SizeOfNewImage(settings), settings.resolution,
                              static_cast<DensityUnit>(settings.resolutionUnit)};
  SizeEntries entries(proposed, SizeEntries::LeadingUnits::kPixels, LengthUnit::kPixels,
                      SizeEntries::Link::kNone);
  // Replaces the pixels that the constructor has set for both sides, so it has to follow it.
  entries.units = {settings.heightUnit, settings.widthUnit};
  const auto entered = [&] {
    NewImageSettings all = settings;
    // While a side is too long there is no result, and the proposed size stands in for it.
    const ImageSize size = entries.Result().value_or(proposed);
    all.width = IntToFixed(size.pixels.h);
    all.widthUnit = static_cast<int16_t>(entries.units.h);
    all.height = IntToFixed(size.pixels.v);
    all.heightUnit = static_cast<int16_t>(entries.units.v);
    all.resolution = size.resolution;
    all.resolutionUnit = static_cast<int16_t>(size.resolutionUnit);
    return all;
  };

  Form form(kViewNewImage);
  form.Text("name"_code, title);
  entries.BindTo(form);
  form.Choice("mode"_code, settings.mode, kNewImageModes);
  form.Label("size"_code, [&] { return DescribeNewImage(entered()); });
  form.AcceptIf([&] {
    // Result() is asked separately, since `entered` would otherwise pass off the proposed size as
    // the one that is too long.
    if (entries.Result() && IsNewImageValid(entered())) return true;
    AlertNotice(kAlertNewImageNotValid);
    form.Get<TFixedPoint>("cols"_code).SelectAll();
    return false;
  });
  auto& resolution = form.Get<TImageResUnit>("resU"_code);
  LimitResolution(resolution, entries);
  form.OnChange([&] {
    // New limits can change the number in the field without the user typing. Only then is it
    // handed on, so that the exact resolution in `entries` is not replaced for nothing.
    const int32_t before = resolution.GetNumberField().GetValue();
    LimitResolution(resolution, entries);
    if (resolution.GetNumberField().GetValue() != before) entries.SetResolution(resolution.GetValueInUnits());
  });
  const SizeTaker taker(form, [&](const TImageDocument& photo) {
    resolution.SetResolutionLimits(0, 0, 0);  // they were those of the former size
    const ImageSize size = ImageSize::Of(photo);
    // The resolution goes first because it rescales sides that are given as lengths. After
    // SetPixels(), a change from 72 to 300 would turn 300 pixels into 1250.
    entries.SetResolution(FixedToReal(size.resolution));
    entries.SetPixels(size.pixels);
    // A photo in a mode that the menu lacks leaves the chosen mode as it is.
    if (std::ranges::count(kNewImageModes, photo.Mode()) > 0) settings.mode = photo.Mode();
  });
  form.AllowReset().Run(position);
  settings = entered();
}
