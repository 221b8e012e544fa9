#include "document/new_image/new_image_dialog.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>
#include <vector>

#include "codes/document/new_image.h"
#include "document/image/image_document.h"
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
constexpr int kPixelUnit = 1;
constexpr double kFinestNewResolution = 10000;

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

// The width or the height. It is kept as it was entered, so a length on paper stays when the resolution
// changes.
class SideOfNewImage {
public:
  SideOfNewImage(Fixed pixels, int unit, const Fixed& resolution) : resolution_(resolution), unit_(unit) {
    length_ = FixedToReal(pixels) / PixelsPerLength();
  }

  void BindTo(Form& form, FourCharCode item) {
    auto& field = form.Get<TImageSizeUnit>(item);
    field.SetLeadingUnits(TImageSizeUnit::LeadingUnits::kPixels);
    const auto type = [this](double length) {
      length_ = length;
      isTyped_ = true;
    };
    form.Measure(item,
                 Bound<double>(
                     length_, [this] { return length_; }, type),
                 Bound<int>(
                     unit_, [this] { return unit_; }, [this, &field](int unit) { SetUnit(unit, field); }));
  }

  void SetPixels(int32_t pixels) {
    length_ = pixels / PixelsPerLength();
    isTyped_ = false;
  }

  int16_t Unit() const { return static_cast<int16_t>(unit_); }
  // One of the two is 0.
  int32_t EnteredPixels() const { return unit_ == kPixelUnit ? RealToLong(length_) : 0; }
  double EnteredInches() const { return unit_ == kPixelUnit ? 0 : length_; }
  Fixed Pixels() const {
    return RoundToFixed(std::clamp<double>(std::round(length_ * PixelsPerLength()), 1, kMaxImageSide));
  }

private:
  double PixelsPerLength() const { return unit_ == kPixelUnit ? 1 : FixedToReal(resolution_); }

  // A number that was just typed is meant in the unit that follows it; any other is converted.
  void SetUnit(int unit, const TImageSizeUnit& field) {
    const double pixels = length_ * PixelsPerLength();
    unit_ = unit;
    const bool keepsDigits = std::exchange(isTyped_, false) && field.GetNumberField().IsValid();
    length_ = keepsDigits ? field.GetValueInUnits() : pixels / PixelsPerLength();
  }

  const Fixed& resolution_;
  int unit_;
  double length_ = 0;  // pixels or inches
  bool isTyped_ = false;
};

// No side may get too many pixels, nor too long on paper.
void LimitResolution(TImageResUnit& field, const SideOfNewImage& width, const SideOfNewImage& height) {
  const double inches = std::max(width.EnteredInches(), height.EnteredInches());
  field.SetResolutionLimits(std::max(width.EnteredPixels(), height.EnteredPixels()), 0,
                            inches > 0 ? std::min(kMaxImageSide / inches, kFinestNewResolution) : 0);
}

}  // namespace

LongPoint SizeOfNewImage(const NewImageSettings& settings) {
  return {settings.height / kFixedOne, settings.width / kFixedOne};
}

ChannelLayout LayoutOfNewImage(const NewImageSettings& settings) {
  return {settings.mode, settings.mode == ImageMode::kBitmap ? 1 : 8,
          ColorChannelCountForMode(settings.mode)};
}

bool IsNewImageValid(const NewImageSettings& settings) {
  return std::ranges::count(kNewImageModes, settings.mode) > 0 && IsResolutionAccepted(settings.resolution) &&
         IsFormatValid(SizeOfNewImage(settings), LayoutOfNewImage(settings)) &&
         BytesOfNewImage(settings) <= std::numeric_limits<int32_t>::max();
}

void RunNewImageDialog(NewImageSettings& settings, std::string& title, TSettingsRecord& position) {
  SideOfNewImage width(settings.width, settings.widthUnit, settings.resolution);
  SideOfNewImage height(settings.height, settings.heightUnit, settings.resolution);
  const auto entered = [&] {
    NewImageSettings all = settings;
    all.width = width.Pixels();
    all.widthUnit = width.Unit();
    all.height = height.Pixels();
    all.heightUnit = height.Unit();
    return all;
  };

  Form form(kViewNewImage);
  form.Text("name"_code, title);
  width.BindTo(form, "colU"_code);
  height.BindTo(form, "rowU"_code);
  form.Measure("resU"_code, settings.resolution, settings.resolutionUnit);
  form.Choice("mode"_code, settings.mode, kNewImageModes);
  form.Label("size"_code, [&] { return DescribeNewImage(entered()); });
  form.AcceptIf([&] {
    if (IsNewImageValid(entered())) return true;
    AlertNotice(kAlertNewImageNotValid);
    form.Get<TFixedPoint>("cols"_code).SelectAll();
    return false;
  });
  auto& resolution = form.Get<TImageResUnit>("resU"_code);
  LimitResolution(resolution, width, height);
  form.OnChange([&] {
    const int32_t before = resolution.GetNumberField().GetValue();
    LimitResolution(resolution, width, height);
    if (resolution.GetNumberField().GetValue() != before) settings.resolution = resolution.GetFixedValue();
  });
  const SizeTaker taker(form, [&](const TImageDocument& photo) {
    resolution.SetResolutionLimits(0, 0, 0);  // they were those of the former size
    settings.resolution = photo.Resolution();
    settings.resolutionUnit = static_cast<int16_t>(photo.Properties().printSettings.resolutionUnit);
    if (std::ranges::count(kNewImageModes, photo.Mode()) > 0) settings.mode = photo.Mode();
    width.SetPixels(photo.GetBounds().Width());
    height.SetPixels(photo.GetBounds().Height());
  });
  form.AllowReset().Run(position);
  settings = entered();
}
