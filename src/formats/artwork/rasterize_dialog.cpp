/*
 * Asks at what size, in which mode and how smoothly a drawing is to become pixels. The entries
 * start from the page at the remembered resolution, and the form edits them together with a copy
 * of the remembered choices. After the form has run, the copy is written back and the choice
 * returned.
 */
#include "formats/artwork/rasterize_dialog.h"

#include "codes/commands/resize.h"
#include "codes/formats/artwork.h"
#include "document/new_image/size_entries.h"
#include "foundation/text/names.h"
#include "framework/dialogs/form.h"
#include "framework/features/features.h"
#include "framework/windows/alert.h"
#include "shell/preferences_record.h"

namespace {

using Link = SizeEntries::Link;

constexpr FourCharCode kPosition = "pfmL"_code;
constexpr double kPointsPerInch = 72;

enum class RasterMode { kGreyscale, kRGB, kCMYK, kLab };
// Indexed by RasterMode, so both lists must keep the same order.
constexpr ImageMode kRasterModes[] = {ImageMode::kGreyscale, ImageMode::kRGB, ImageMode::kCMYK,
                                      ImageMode::kLab};

struct RasterizeMemory {
  RasterMode mode = RasterMode::kRGB;
  bool isSmooth = true;
  Fixed resolution = IntToFixed(72);
  DensityUnit resolutionUnit = DensityUnit::kPerInch;

  void Exchange(FieldExchange& fields) {
    fields.Short(mode, RasterMode::kGreyscale, RasterMode::kLab);
    fields.Boolean(isSmooth);
    // From 1 to 9999, as fixed-point numbers.
    fields.Long(resolution, kFixedOne, IntToFixed(9999));
    fields.Short(resolutionUnit, DensityUnit::kPerInch, DensityUnit::kPerCentimeter);
  }
};

ImageSize SizeOfPage(RealPoint page, const RasterizeMemory& memory) {
  // At a resolution of 300, a side of 144 points becomes 144 * 300 / 72 = 600 pixels.
  const double scale = FixedToReal(memory.resolution) / kPointsPerInch;
  return {Round(page * scale), memory.resolution, memory.resolutionUnit};
}

}  // namespace

RasterizeChoice AskHowToRasterize(RealPoint page) {
  auto& memory = GetFeatures().Shared<RasterizeMemory>();
  // The form changes this copy, so the remembered values stay as they were until Run has returned.
  RasterizeMemory chosen = memory;
  SizeEntries entries(SizeOfPage(page, memory), SizeEntries::LeadingUnits::kPercentAndPixels,
                      static_cast<LengthUnit>(GetPreferences().rulerUnit), Link::kProportions);
  // Looked up at each call, since the choice may change while the form is open.
  const auto mode = [&] { return kRasterModes[static_cast<int>(chosen.mode)]; };

  Form form(kViewRasterize);
  entries.BindTo(form);
  form.Check("prop"_code, {entries, [&] { return entries.GetLink() != Link::kNone; },
                           [&](bool isOn) { entries.SetLink(isOn ? Link::kProportions : Link::kNone); }});
  form.Choice("mode"_code, chosen.mode);
  form.Check("anti"_code, chosen.isSmooth);
  // Empty while the entries give no valid size. Otherwise one byte for each channel of each pixel,
  // so 600 by 600 in RGB counts 1,080,000; the product is taken in 64 bits.
  form.Label("size"_code, [&] {
    const auto size = entries.Result();
    return size
               ? FormatMemorySize(int64_t{size->pixels.v} * size->pixels.h * ColorChannelCountForMode(mode()))
               : "";
  });
  // The form cannot be accepted without a valid size, which is why the result can be taken below
  // without a test.
  form.AcceptIf([&] {
    if (!entries.Result()) ShowAlert(kAlertSizeTooLarge);
    return entries.Result().has_value();
  });
  form.Run(GetFeatures().SectionWithCode<TSettingsRecord>(kPosition));

  const ImageSize size = *entries.Result();
  chosen.resolution = size.resolution;
  chosen.resolutionUnit = size.resolutionUnit;
  // The width and height are not remembered, as they belong to this page.
  memory = chosen;
  return {size, mode(), chosen.isSmooth};
}

void InstallRasterizeDialog(Features& features) {
  features.Remember<RasterizeMemory>("pars"_code, 1);
  // Uses the same code by which AskHowToRasterize looks up the section it gives to the form.
  features.Section<TSettingsRecord>(kPosition);
}
