/*
 * Ties the controls for opacity, blend mode and blend ranges to values that the caller owns, so
 * that edits go straight into these. For the ranges, the chosen band decides which pair the
 * sliders and numbers read and write. It is looked up anew at each access, so a change of band
 * needs no new bindings, only a refresh and new ramp colours. The caller's values and the fields
 * object must last as long as the form is used, because the bindings refer to them.
 */
#include "layers/dialogs/blend_fields.h"

#include <algorithm>
#include <array>
#include <vector>

#include "codes/layers/dialogs.h"
#include "document/image/image_document.h"
#include "foundation/resources/resources.h"
#include "framework/controls/color_controls.h"
#include "framework/controls/popup.h"
#include "framework/controls/slider.h"
#include "framework/dialogs/form.h"

namespace {

// In the order of the thumbs: two for each edge.
constexpr std::array kRangeValues = {&BlendRange::lowA, &BlendRange::lowB, &BlendRange::highA,
                                     &BlendRange::highB};
constexpr int kThumbCount = static_cast<int>(kRangeValues.size());

bool IsModeOffered(BlendMode mode, const BlendModeChoice& choice) {
  return BlendModeAllowedForMode(mode, choice.target.mode, choice.target.reach) &&
         (choice.transparency == TargetTransparency::kEditable || !BlendModeNeedsTransparency(mode));
}

RGB16Color ColorOfLevel(ImageMode mode, ChannelCode band, uint8_t level) {
  // Only the band's own component follows the level, and the others stay at a fixed value: in RGB,
  // band 1 at level 200 gives (0, 200, 0). A negative band, or a mode without a case below, stays
  // grey.
  const auto in = [=](int slot, uint8_t other) { return band == slot ? level : other; };
  ColorSpec color = ColorSpec::FromRGB8(level, level, level);
  if (band >= 0 && mode == ImageMode::kRGB) color.SetRGB8(in(0, 0), in(1, 0), in(2, 0));
  if (band >= 0 && mode == ImageMode::kCMYK) color.SetCMYK8({in(0, 255), in(1, 255), in(2, 255), in(3, 255)});
  if (band >= 0 && mode == ImageMode::kLab) color.SetLab8({in(0, 160), in(1, 128), in(2, 128)});
  return color.GetScreenRGB();
}

}  // namespace

FormField& BindOpacity(Form& form, uint8_t& opacity) {
  // A byte is 2.55 times the percentage, or 51/20, and both ways round to the nearest: 50 is
  // stored as (2550 + 10) / 20 = 128 and read as 12928 / 255 = 50. Each percentage from 1 to 100
  // comes back as itself.
  const auto percent = [&opacity] { return (opacity * 100 + 128) / 255; };
  const auto setPercent = [&opacity](int32_t value) {
    opacity = static_cast<uint8_t>((value * 51 + 10) / 20);
  };
  return form.Number("opac"_code, {opacity, percent, setPercent}, {.range = {1, 100}});
}

FormField& BindBlendMode(Form& form, BlendMode& mode, const BlendModeChoice& choice) {
  auto& popup = form.Get<TPopup>("mode"_code);
  std::vector<BlendMode> modes;
  for (int item = 0; const BlendMode listed : GetBlendModeList(choice.menu)) {
    // The popup's items count from 1 and include the separators, which `modes` leaves out.
    ++item;
    if (listed == BlendMode::kSeparator) continue;
    popup.EnableItem(item, IsModeOffered(listed, choice));
    modes.push_back(listed);
  }
  // A mode that can't be chosen here is replaced in the caller's value at once, before the dialog
  // is answered. The extra item joins later, so it doesn't count as listed.
  if (std::ranges::find(modes, mode) == modes.end() || !IsModeOffered(mode, choice))
    mode = BlendMode::kNormal;
  if (choice.extraItem) modes.push_back(*choice.extraItem);
  return form.Choice("mode"_code, mode, modes);
}

struct BlendRangeFields::Side {
  BlendRange BlendRangePair::*range;
  FourCharCode slider;
  FourCharCode firstNumber;  // the other three follow it
};

BlendRangeFields::BlendRangeFields(Form& form, BlendRanges& ranges, const TImageDocument& document,
                                   ChannelMask channels)
    : form_(form), ranges_(ranges), mode_(document.Mode()) {
  const ChannelMask colors = CompositeMaskForMode(mode_);
  const bool hasBrightness =
      (channels & colors) == colors && (mode_ == ImageMode::kRGB || mode_ == ImageMode::kCMYK);
  auto& popup = form.Get<TPopup>("band"_code);
  if (hasBrightness) {
    popup.AppendItem(GetIndexedString(kTextBrightnessBand));
    bands_.push_back(kAnyComposite);
  }
  for (const int slot : SlotsInMask(channels & colors)) {
    popup.AppendItem(GetChannelName(document, slot));
    bands_.push_back(slot);
  }
  if (bands_.empty()) {  // an alpha channel takes the first pair
    popup.AppendItem(GetChannelName(document, FirstChannelInMask(channels)));
    bands_.push_back(0);
    // Makes the ramps grey, whatever the photo's mode.
    mode_ = ImageMode::kGreyscale;
  }
  band_ = bands_.front();
  form.Choice("band"_code, band_, bands_).OnChange([this] { ColorRamps(); });
  ColorRamps();

  for (const Side& side : {Side{&BlendRangePair::source, "ssld"_code, "src1"_code},
                           Side{&BlendRangePair::destination, "dsld"_code, "dst1"_code}}) {
    BindSlider(side);
    BindNumbers(side);
  }
}

// The channels count from 1, and 0 is the brightness.
platform::Verdict BlendRangeFields::ChooseBandByKey(const platform::InputEvent& event,
                                                    const platform::InputTarget& target) {
  const auto* key = std::get_if<platform::KeyEvent>(&event);
  if (!key || !key->modifiers.control || target.window != &form_.Dialog().PlatformWindow())
    return platform::Verdict::kPass;
  for (const ChannelCode band : bands_) {
    if (key->key != platform::KeyFor(band < 0 ? '0' : char('1' + band))) continue;
    band_ = band;
    ColorRamps();
    // The band was set past the popup, so the controls have to read their values again.
    form_.Refresh();
    return platform::Verdict::kTaken;
  }
  return platform::Verdict::kPass;
}

BlendRange& BlendRangeFields::RangeOf(const Side& side) const {
  BlendRangePair& pair = band_ < 0 ? ranges_.brightness : ranges_.channels.at(band_);
  return pair.*side.range;
}

void BlendRangeFields::ColorRamps() const {
  for (const FourCharCode ramp : {"srmp"_code, "drmp"_code}) {
    form_.Get<TBandRamp>(ramp).SetColoring(std::bind_front(ColorOfLevel, mode_, band_));
  }
}

void BlendRangeFields::BindSlider(const Side& side) {
  auto& view = form_.Get<TSlider>(side.slider);
  platform::Slider& slider = view.Model();
  slider.SetRange(0, 255);
  // The slider already has its first thumb, so three are added.
  for (int thumb = 1; thumb < kThumbCount; ++thumb) slider.AddThumb();
  slider.Pair(0, 1);
  slider.Pair(2, 3);

  const auto show = [&slider](const BlendRange& range) {
    for (int thumb = 0; thumb < kThumbCount; ++thumb) slider.SetValue(range.*kRangeValues[thumb], thumb);
  };
  const auto read = [&slider] {
    BlendRange range;
    for (int thumb = 0; thumb < kThumbCount; ++thumb)
      range.*kRangeValues[thumb] = int16_t(slider.Value(thumb));
    return std::optional(range);
  };
  // The side is captured by copy, since the constructor's list of sides is gone when the form
  // runs.
  form_.Bind<BlendRange>(
      view,
      {ranges_, [=, this] { return RangeOf(side); }, [=, this](BlendRange range) { RangeOf(side) = range; }},
      {show, read});
}

// An edge that is not split shows one number, which moves both of its thumbs.
void BlendRangeFields::BindNumbers(const Side& side) {
  for (int thumb = 0; thumb < kThumbCount; ++thumb) {
    const auto own = kRangeValues[thumb];
    // Flipping the lowest bit pairs 0 with 1 and 2 with 3.
    const auto partner = kRangeValues[thumb ^ 1];
    const bool isOuter = thumb == 0 || thumb == kThumbCount - 1;
    const auto isSplit = [=, this] { return RangeOf(side).*own != RangeOf(side).*partner; };
    const auto set = [=, this](int32_t value) {
      // The partner goes first, as isSplit still has to see the old values. With both at 10,
      // setting 30 moves both; with 10 and 40, only the outer value becomes 30.
      if (isOuter && !isSplit()) RangeOf(side).*partner = int16_t(value);
      RangeOf(side).*own = int16_t(value);
    };
    form_
        .Number(side.firstNumber + thumb, {ranges_, [=, this] { return RangeOf(side).*own; }, set},
                {.range = {0, 255}})
        .ShownIf([=] { return isOuter || isSplit(); });
  }
}
