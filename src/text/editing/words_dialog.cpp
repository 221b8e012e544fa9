/*
 * Runs the dialog for new or existing words and turns what was entered into TextFields. The form's
 * controls are bound straight to one local `fields`, while `opening` keeps the state at the start,
 * for the reset button and for telling whether anything changed. A stretch in width is folded into
 * the size before the form opens, and the exact proportions are put back afterwards if nobody
 * touched them. What the dialog ended with is remembered in the shared settings for the next new
 * words.
 */
#include "text/editing/words_dialog.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

#include "codes/text.h"
#include "commands/base/photo_scale.h"
#include "document/image/image_document.h"
#include "document/image/image_size.h"
#include "document/image/paint_colors.h"
#include "foundation/resources/resources.h"
#include "foundation/text/text.h"
#include "framework/controls/edit_text.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "framework/events/modifier_state.h"
#include "framework/features/features.h"
#include "platform/look.h"
#include "text/editing/words_settings.h"
#include "tools/type/typing_box.h"

namespace {

constexpr FourCharCode kWordsDialogPlace = "prtl"_code;
constexpr int kPreviewTextSize = 18;
constexpr uint8_t kLightestOnWhite = 190;
constexpr NumberRange kPercentRange = {10, 1600};
// Sizes end up in an int16_t, so scaled and folded sizes are cut off here, well below its limit of
// 32767.
constexpr int32_t kLargestEver = 9999;

struct TextSizes {
  int32_t usual;
  NumberRange range;

  // Words of a photo that was made smaller or larger may have any size, and keep it until another is typed.
  NumberRange RangeWith(int32_t size) const {
    // With a range of 4 to 1000, words of size 1500 open with 4 to 1500, and words of size 2 with
    // 2 to 1000.
    return {std::min(range.minimum, size), std::max(range.maximum, size)};
  }
};

TextSizes TextSizesFor(const TImageDocument& document) {
  constexpr int kSmallest = 4;
  constexpr int kLargest = 1000;
  constexpr int kLargestWithShift = 3200;
  const double factor = LetteringScale(document.GetBounds().Size(), PointsToPixels(document.Resolution()).a);
  const auto scaled = [&](int size) {
    return std::min(static_cast<int32_t>(std::lround(size * factor)), kLargestEver);
  };
  // Shift is read once, while the dialog is being prepared, so pressing it later doesn't raise the
  // limit. The smallest size isn't scaled with the photo.
  return {scaled(kUsualTextSize),
          {kSmallest, scaled(ModifierState::ReadKeyboard().shift ? kLargestWithShift : kLargest)}};
}

// Size 40 at 150% width and 75% height becomes size 60 at 100% width and 50% height, which looks
// the same. A negative height stays negative under a positive width, so mirrored words remain
// mirrored. A height that comes out as zero is replaced by 100%.
TextFields WithWidthInSize(TextFields fields) {
  const long size = std::lround(fields.size * FixedToReal(fields.widthScale));
  fields.size = static_cast<int16_t>(std::clamp<long>(size, 1, kLargestEver));
  const Fixed height = DivideFixed(fields.heightScale, fields.widthScale);
  fields.heightScale = height != 0 ? height : kFixedOne;
  fields.widthScale = kFixedOne;
  return fields;
}

// The dialog shows sizes in whole points. Where nobody changed them, the words stay exactly as large as they
// were.
void KeepExactSize(const TextFields& item, const TextFields& opening, TextFields& fields) {
  const auto shape = [](const TextFields& of) { return std::tuple(of.size, of.widthScale, of.heightScale); };
  // Size, width and height count as one: a change to any of them means that the entered values are
  // wanted as they are.
  if (shape(fields) != shape(opening)) return;
  // Size 15 at 125% width is really 18.75 and was shown as 19. Scaling the old stretches by 15/19
  // makes 19 times the new width 18.75 again.
  const double factor = double(item.size) / fields.size;
  fields.widthScale = RealToFixed(FixedToReal(item.widthScale) * factor);
  fields.heightScale = RealToFixed(FixedToReal(item.heightScale) * factor);
}

// Both functions keep a reference to `scale`, so it must outlive the form that uses the binding.
Bound<int32_t> PercentOf(Fixed& scale) {
  return {scale, [&scale] { return PercentOfScale(scale); },
          [&scale](int32_t percent) { scale = ScaleOfPercent(percent); }};
}

// Mirrored words have a negative height, so those that were flipped from left to right are also half turned.
// The user is told what one sees.
void RunRealTextOptionsDialog(TextFields& fields) {
  constexpr int kHalfTurn = 180;
  bool isMirrored = fields.heightScale < 0;
  Fixed height = std::abs(fields.heightScale);
  // A stored turn of 200 with negative height is shown as mirrored and turned by 20. The half turn
  // is added again on the way back, which restores 200, as two half turns cancel out.
  int turn = (fields.rotation + kHalfTurn * isMirrored) % 360;

  Form form(kViewWordsOptions);
  form.Number("wdth"_code, PercentOf(fields.widthScale), {kPercentRange});
  form.Number("hght"_code, PercentOf(height), {kPercentRange});
  form.Number("rota"_code, turn, {{0, 360}});
  form.Check("mirr"_code, isMirrored);
  form.Button("rstw"_code, [&] { fields.widthScale = kFixedOne; });
  form.Button("rsth"_code, [&] { height = kFixedOne; });
  form.Button("rstr"_code, [&] { turn = 0; });
  form.Pose();

  // The form worked on local copies of height, turn and mirroring, which only make sense together,
  // so they are joined again here. A turn entered as 360 is stored as 0.
  fields.heightScale = isMirrored ? -height : height;
  fields.rotation = static_cast<int16_t>((turn + kHalfTurn * isMirrored) % 360);
}

ColorSpec SpecOfRGB8(RGB8 color) {
  return ColorSpec::FromRGB8(color[0], color[1], color[2]);
}

ColorSpec SpecOfScreenColor(RGB16Color color) {
  ColorSpec spec;
  spec.SetRGB16(color);
  return spec;
}

void BindColor(Form& form, RGB8& color) {
  form.Color("colr"_code,
             {color, [&color] { return SpecOfRGB8(color).GetScreenRGB(); },
              [&color](RGB16Color chosen) { color = SpecOfScreenColor(chosen).GetRGB8(); }},
             [](RGB16Color initial) -> std::optional<RGB16Color> {
               // Without a colour from the picker, the empty result tells the form that there is
               // none to take over.
               const auto picked =
                   PickColor(GetIndexedString(kTextPickWordsColor), SpecOfScreenColor(initial));
               return picked ? std::optional(picked->GetScreenRGB()) : std::nullopt;
             });
}

int PositionOfFace(const std::vector<Face>& faces, const std::string& name) {
  // Subtracting addresses works only if `faces` is the very vector that holds the element
  // FaceOrDefault returns. A copy of the vector would give a meaningless position.
  return static_cast<int>(&FaceOrDefault(name) - faces.data());
}

void BindFace(Form& form, const std::vector<Face>& faces, std::string& name) {
  auto& popup = form.Get<TPopup>("font"_code);
  // The popup is filled in the order of `faces`, so that a position in it is also an index into
  // the vector.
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

// Only wording, colour and size are set. Turn and stretches keep their defaults, whatever the last
// words had.
TextFields FieldsOfNewWords(const TextFields& last, int32_t size) {
  return {.wording = last.wording, .color = last.color, .size = static_cast<int16_t>(size)};
}

}  // namespace

TextFields RunRealTextDialog(const TImageDocument& document, const TextFields* item) {
  auto& settings = GetFeatures().Shared<TRealTextSettings>();
  const std::vector<Face>& faces = BuildRealTextFontMenu();
  const TextSizes sizes = TextSizesFor(document);
  const TextFields opening = item ? WithWidthInSize(*item) : FieldsOfNewWords(settings.last, sizes.usual);
  TextFields fields = opening;

  using enum TextAlignment;
  Form form(kViewWords);
  auto& box = form.Get<TTEView>("text"_code);
  BindTypedWords(form, fields.wording.text,
                 [&] { return platform::Typeface(FaceOrDefault(fields.wording.face).typeface); });
  BindFace(form, faces, fields.wording.face);
  form.Number("size"_code, fields.size, {sizes.RangeWith(opening.size)});
  BindColor(form, fields.color);
  form.Choice("algn"_code, fields.wording.alignment, {kLeft, kCenter, kRight, kTop, kMiddle, kBottom});
  form.Button("opts"_code, [&] { RunRealTextOptionsDialog(fields); });
  form.Button("rset"_code, [&] {
    // Everything returns to the opening state except the typed text, which is taken out of the old
    // fields and put back.
    std::string typed = std::exchange(fields, opening).wording.text;
    fields.wording.text = std::move(typed);
    UpdateTextBoxFont(box, fields);
  });
  form.OnChange([&] { UpdateTextBoxFont(box, fields); });
  UpdateTextBoxFont(box, fields);
  form.Run(GetFeatures().SectionWithCode<TSettingsRecord>(kWordsDialogPlace));

  // New words in the colour of a design's might not be seen where they come to lie.
  const RGB8 colorOfNewWords = item ? settings.last.color : fields.color;
  // This comes before the check for blanks, so face and alignment are remembered even if no words
  // result. The position is stored counting from 1. `colorOfNewWords` had to be read earlier,
  // because this line overwrites the last colour.
  settings = {fields, static_cast<int16_t>(PositionOfFace(faces, fields.wording.face) + 1)};
  settings.last.color = colorOfNewWords;
  if (TrimSpaces(fields.wording.text).empty()) RaiseFailure(kErrSilent);
  // The item's own fields go back, not `opening`, whose size was rounded and whose stretch was
  // folded in.
  if (item && fields == opening) return *item;
  if (item) KeepExactSize(*item, opening, fields);
  return fields;
}

void InstallWordsDialog(Features& features) {
  InstallWordsSettings(features);
  // RunRealTextDialog looks this section up by the same code when it runs the form.
  features.Section<TSettingsRecord>(kWordsDialogPlace);
}
