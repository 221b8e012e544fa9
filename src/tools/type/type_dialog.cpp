/*
 * Shows the type settings in a form and hands them back once it is accepted. The controls are
 * bound to the fields of a working copy, which is made before the form and outlives it. The
 * helpers first bring font and lengths into the ranges on offer, then bind them. Since a cancelled
 * run fails before the copy is written back, the caller's settings change completely or not at
 * all.
 */
#include "tools/type/type_dialog.h"

#include <algorithm>
#include <cmath>

#include "codes/tools/type.h"
#include "foundation/resources/resources.h"
#include "framework/controls/edit_text.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "graphics/text/fonts.h"
#include "tools/type/typing_box.h"

namespace {

// In pixels.
constexpr int kSmallestLetters = 4;
constexpr int kLargestLetters = 1000;
constexpr int kLargestLettersWithShift = 3200;
// Beyond these one could not read what one types.
constexpr int kSmallestShownLetters = 10;
constexpr int kLargestShownLetters = 48;

// Lets one check box own one bit: setting or clearing bold leaves italic, underline and outline
// alone. The style is held by reference, so it must outlive the form.
Bound<bool> StyleBit(TextFace& style, TextFace bit) {
  return {[&style, bit] { return (style & bit) != 0; },
          [&style, bit](bool isOn) { style = TextFace(isOn ? style | bit : style & ~bit); }};
}

// Zero and an empty field are the same thing here, which suits leading, where 0 leaves the
// distance to the font.
Bound<std::optional<int32_t>> BlankForZero(int& number) {
  return {[&number] { return number == 0 ? std::nullopt : std::optional(number); },
          [&number](std::optional<int32_t> entry) { number = entry.value_or(0); }};
}

void BindFont(Form& form, std::string& name) {
  const std::vector<std::string> faces = EnumerateFontFaces();
  for (const std::string& face : faces) form.Get<TPopup>("font"_code).AppendItem(face);
  // A remembered font may not be installed here. The first face takes its place before the
  // binding, so that the name is among the choices.
  if (std::ranges::find(faces, name) == faces.end()) name = faces.front();
  form.Choice("font"_code, name, faces);
}

// The limits must serve both units, as the user can switch while the form is open. At 300 pixels
// per inch a point is about 4.17 pixels: 1000 pixels make 240 points, so sizes run from 4 to 240
// and leading up to 1000. At half a pixel per point they run from 8 to 2000.
void BindLengths(Form& form, TypeSettings& settings, double pixelsPerPoint) {
  const auto inPoints = [=](int pixels) {
    return int32_t(std::min<double>(std::round(pixels / pixelsPerPoint), TypeSettings::kMostLength));
  };
  const int largest = platform::CurrentModifiers().shift ? kLargestLettersWithShift : kLargestLetters;
  const int32_t least = std::max(kSmallestLetters, inPoints(kSmallestLetters));
  const int32_t most = std::max(least, inPoints(largest));
  const int32_t mostLeading = std::max(most, largest);
  // Settings from another photo may lie outside this photo's range, so they are brought in before
  // the fields show them.
  settings.size = std::clamp(settings.size, least, most);
  settings.leading = std::min(settings.leading, mostLeading);

  form.Number("size"_code, settings.size, {.range = {least, most}});
  form.Choice("sizU"_code, settings.inPoints, {true, false});
  form.NumberOrBlank("lead"_code, BlankForZero(settings.leading), {.range = {0, mostLeading}});
  form.NumberOrBlank(
      "spac"_code, BlankForZero(settings.spacing),
      {.range = {TypeSettings::kLeastSpacing, TypeSettings::kMostLength}, .format = {.decimals = 1}});
  // The unit is chosen once, beside the size; these labels read it again to follow that choice.
  for (const FourCharCode label : {"ledU"_code, "spcU"_code}) {
    form.Label(label,
               [&] { return GetIndexedString(settings.inPoints ? kTextTypePoints : kTextTypePixels); });
  }
}

void BindStyle(Form& form, TypeSettings& settings, AntiAlias allowed) {
  using enum TypeAlignment;
  form.Check("bold"_code, StyleBit(settings.style, kFaceBold));
  form.Check("ital"_code, StyleBit(settings.style, kFaceItalic));
  form.Check("undr"_code, StyleBit(settings.style, kFaceUnderline));
  form.Check("outl"_code, StyleBit(settings.style, kFaceOutline));
  form.Choice("algn"_code, settings.alignment, {kLeft, kCentre, kRight, kTop, kMiddle, kBottom});

  const bool canSmooth = allowed == AntiAlias::kYes;
  // Shows as off where smoothing is impossible, yet leaves the stored choice alone, so that it
  // counts again in the next photo.
  form.Check("anti"_code, {[&settings, canSmooth] { return canSmooth && settings.antiAlias; },
                           [&settings](bool isOn) { settings.antiAlias = isOn; }})
      .EnabledIf([=] { return canSmooth; });
}

// Only the box in which one types looks like this. Outline is left out, and a size of 200 is shown
// as 48.
TextStyle ShownStyle(const TypeSettings& settings) {
  return {.font = FindFontNumber(settings.showsFont ? settings.fontName : platform::kInterfaceFace),
          .face = TextFace(settings.style & (kFaceBold | kFaceItalic | kFaceUnderline)),
          .size = std::clamp(settings.size, kSmallestShownLetters, kLargestShownLetters)};
}

}  // namespace

void RunTypeDialog(TypeSettings& settings, double pixelsPerPoint, AntiAlias allowed,
                   TSettingsRecord& position) {
  TypeSettings edited = settings;
  Form form(kViewType);
  BindFont(form, edited.fontName);
  BindLengths(form, edited, pixelsPerPoint);
  BindStyle(form, edited, allowed);
  form.Check("sfon"_code, edited.showsFont);

  // Reads the font name at each call, so the line about missing letters follows the font that is
  // chosen at the moment.
  BindTypedWords(form, edited.text,
                 [&] { return platform::Typeface(edited.fontName, platform::FontWeight::kRegular, false); });

  auto& words = form.Get<TTEView>("text"_code);
  const auto showStyle = [&] { words.SetViewFont(ShownStyle(edited)); };
  // Needed once by hand, because OnChange covers only what changes later.
  showStyle();
  form.OnChange(showStyle).Run(position);
  settings = edited;
}
