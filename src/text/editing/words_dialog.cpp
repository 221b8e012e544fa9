#include "text/editing/words_dialog.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "codes/text.h"
#include "commands/base/photo_scale.h"
#include "document/image/image_document.h"
#include "document/image/paint_colors.h"
#include "foundation/resources/resources.h"
#include "foundation/text/text.h"
#include "framework/controls/edit_text.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "framework/events/modifier_state.h"
#include "framework/features/features.h"
#include "framework/windows/alert.h"
#include "platform/look.h"
#include "text/editing/words_settings.h"

namespace {

constexpr FourCharCode kWordsDialogPlace = "prtl"_code;
constexpr int kPreviewTextSize = 18;
constexpr uint8_t kLightestOnWhite = 190;
constexpr NumberRange kPercentRange = {10, 1600};

struct TextSizes {
  int32_t usual;
  NumberRange range;
};

// A large photo at a low resolution is many inches wide, and its words must be as much larger.
TextSizes TextSizesFor(const TImageDocument& document) {
  constexpr int kSmallest = 4;
  constexpr int kLargest = 1000;
  constexpr int kLargestWithShift = 3200;
  constexpr int32_t kLargestEver = 9999;
  const int scale = PhotoScale(document.GetBounds().Size());
  const double factor = scale > 1 ? std::max(1.0, scale / PointsToPixels(document.Resolution()).a) : 1;
  const auto scaled = [&](int size) {
    return std::min(static_cast<int32_t>(std::lround(size * factor)), kLargestEver);
  };
  return {scaled(kUsualTextSize),
          {kSmallest, scaled(ModifierState::ReadKeyboard().shift ? kLargestWithShift : kLargest)}};
}

TextFields WithWidthInSize(TextFields fields, NumberRange range) {
  const long size = std::lround(fields.size * FixedToReal(fields.widthScale));
  fields.size = static_cast<int16_t>(std::clamp<long>(size, range.minimum, range.maximum));
  const Fixed height = DivideFixed(fields.heightScale, fields.widthScale);
  fields.heightScale = height != 0 ? height : kFixedOne;
  fields.widthScale = kFixedOne;
  if (size != fields.size)
    AlertNotice(kAlertWholeNumberOutOfRange, {std::to_string(range.minimum), std::to_string(range.maximum)});
  return fields;
}

// It stays mirrored if it is.
Bound<int32_t> PercentOf(Fixed& scale) {
  return {scale, [&scale] { return std::abs(PercentOfScale(scale)); },
          [&scale](int32_t percent) { scale = ScaleOfPercent(scale < 0 ? -percent : percent); }};
}

void RunRealTextOptionsDialog(TextFields& fields) {
  Form form(kViewWordsOptions);
  form.Number("wdth"_code, PercentOf(fields.widthScale), {kPercentRange});
  form.Number("hght"_code, PercentOf(fields.heightScale), {kPercentRange});
  form.Number("rota"_code, fields.rotation, {{0, 360}});
  form.Button("rstw"_code, [&] { fields.widthScale = kFixedOne; });
  form.Button("rsth"_code, [&] { fields.heightScale = fields.heightScale < 0 ? -kFixedOne : kFixedOne; });
  form.Button("rstr"_code, [&] { fields.rotation = 0; });
  form.Pose();
  fields.rotation %= 360;
}

ColorSpec SpecOfRGB8(RGB8 color) {
  return ColorSpec::FromRGB8(color[0], color[1], color[2]);
}

ColorSpec SpecOfScreenColor(RGB16Color color) {
  ColorSpec spec;
  spec.SetRGB16(color);
  return spec;
}

// It opens with all of it selected.
void BindText(Form& form, TTEView& box, std::string& text) {
  const auto show = [&box](const std::string& shown) {
    box.SetText(shown);
    box.SetSelection(0, std::numeric_limits<int>::max());
  };
  form.Bind<std::string>(box, text, {show, [&box] { return box.GetText(); }});
}

void BindColor(Form& form, RGB8& color) {
  form.Color("colr"_code,
             {color, [&color] { return SpecOfRGB8(color).GetScreenRGB(); },
              [&color](RGB16Color chosen) { color = SpecOfScreenColor(chosen).GetRGB8(); }},
             [](RGB16Color initial) -> std::optional<RGB16Color> {
               const auto picked =
                   PickColor(GetIndexedString(kTextPickWordsColor), SpecOfScreenColor(initial));
               return picked ? std::optional(picked->GetScreenRGB()) : std::nullopt;
             });
}

int PositionOfFace(const std::vector<Face>& faces, const std::string& name) {
  return static_cast<int>(&FaceOrDefault(name) - faces.data());
}

void BindFace(Form& form, const std::vector<Face>& faces, std::string& name) {
  auto& popup = form.Get<TPopup>("font"_code);
  for (const Face& face : faces) popup.AppendItem(face.title);
  form.Choice("font"_code, {name, [&] { return PositionOfFace(faces, name); },
                            [&](int position) { name = faces.at(position).name; }});
}

// Light words get a dark ground, or they would be typed blind.
void UpdateTextBoxFont(TTEView& box, const TextFields& fields) {
  const platform::Pixel color = ToPixel(SpecOfRGB8(fields.color).GetScreenRGB());
  const bool isLight = ComputeLuminance(color) > kLightestOnWhite;
  box.SetFont(platform::NearestFontSpec(FaceOrDefault(fields.wording.face).typeface, kPreviewTextSize));
  box.SetColors(color, isLight ? platform::look::kSoft : platform::look::kField);
}

TextFields FieldsOfNewWords(const TextFields& last, int32_t size) {
  return {.wording = last.wording, .color = last.color, .size = static_cast<int16_t>(size)};
}

}  // namespace

TextFields RunRealTextDialog(const TImageDocument& document, const TextFields* item) {
  auto& settings = GetFeatures().Shared<TRealTextSettings>();
  const std::vector<Face>& faces = BuildRealTextFontMenu();
  const TextSizes sizes = TextSizesFor(document);
  const TextFields opening =
      item ? WithWidthInSize(*item, sizes.range) : FieldsOfNewWords(settings.last, sizes.usual);
  TextFields fields = opening;

  using enum TextAlignment;
  Form form(kViewWords);
  auto& box = form.Get<TTEView>("text"_code);
  BindText(form, box, fields.wording.text);
  BindFace(form, faces, fields.wording.face);
  form.Number("size"_code, fields.size, {sizes.range});
  BindColor(form, fields.color);
  form.Choice("algn"_code, fields.wording.alignment, {kLeft, kCenter, kRight, kTop, kMiddle, kBottom});
  form.Button("opts"_code, [&] { RunRealTextOptionsDialog(fields); });
  form.Button("rset"_code, [&] {
    std::string typed = std::exchange(fields, opening).wording.text;
    fields.wording.text = std::move(typed);
    UpdateTextBoxFont(box, fields);
  });
  form.OnChange([&] { UpdateTextBoxFont(box, fields); });
  UpdateTextBoxFont(box, fields);
  form.Run(GetFeatures().SectionWithCode<TSettingsRecord>(kWordsDialogPlace));

  // New words in the colour of a design's might not be seen where they come to lie.
  const RGB8 colorOfNewWords = item ? settings.last.color : fields.color;
  settings = {fields, static_cast<int16_t>(PositionOfFace(faces, fields.wording.face) + 1)};
  settings.last.color = colorOfNewWords;
  if (TrimSpaces(fields.wording.text).empty()) RaiseFailure(kErrSilent);
  return item && fields == opening ? *item : fields;
}

void InstallWordsDialog(Features& features) {
  InstallWordsSettings(features);
  features.Section<TSettingsRecord>(kWordsDialogPlace);
}
