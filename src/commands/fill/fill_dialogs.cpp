/*
 * Runs the fill and stroke dialogs. Each binds its controls to a copy of the remembered choices,
 * and the memory, the foreground colour and the photo are left alone until the form's Run has
 * returned. Then the paint colours and the pattern are set first and the command is made after
 * them, because it reads them on construction. The background colour is the exception: picking one
 * changes it while the dialog is open.
 */
#include "commands/fill/fill_dialogs.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "codes/commands/fill.h"
#include "commands/base/photo_scale.h"
#include "commands/fill/blending_controls.h"
#include "commands/fill/color_fields.h"
#include "commands/fill/pattern_fields.h"
#include "commands/selection/selection_commands.h"
#include "document/image/image_document.h"
#include "document/image/paint_colors.h"
#include "document/view/image_view.h"
#include "foundation/preferences/field_exchange.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "framework/events/modifier_state.h"
#include "framework/windows/alert.h"

namespace {

constexpr int kWidestStroke = 16;  // in a photo of one megapixel

// A record for a FieldExchange.
struct StoredBlend {
  // A reference, so that reading fills the dialog's memory directly.
  BlendSettings& settings;

  void Read(TByteReader& reader) { settings = BlendSettings::Read(reader); }
  void Write(TByteWriter& writer) const { settings.Write(writer); }
};

BlendModeList OfferedModes() {
  return GetBlendModeList(BlendModeMenu::kLayer);
}

// Choosing one of the two colours with Alt held asks for it.
void BindFillSource(Form& form, const TImageView& view, FillKind& kind, ColorSpec& color) {
  using enum FillKind;
  // In the order of the pop-up's items. The loop below moves on by one kind for each item that is
  // no separator, so the menu and this list must be changed together.
  const std::vector<FillKind> kinds = {kForeground, kBackground, kPattern, kSavedVersion,
                                       kSnapshot,   kBlack,      kGray,    kWhite};
  TPopup& popup = form.Get<TPopup>("src "_code);
  auto next = kinds.begin();
  for (int item = 1; item <= popup.CountItems(); ++item) {
    if (!popup.IsSeparator(item)) popup.EnableItem(item, IsFillKindAvailable(view, *next++));
  }
  // The remembered kind may not suit this photo, as with a snapshot that it does not have.
  if (!IsFillKindAvailable(view, kind)) kind = kForeground;

  form.Choice("src "_code, kind, kinds).On(kEventPopupHit, [&] {
    if (!ModifierState::ReadKeyboard().option) return;
    // Without an answer from the picker the colour stays as it is.
    if (kind == kForeground) color = AskForColor(PaintColor::kForeground, color).value_or(color);
    if (kind != kBackground) return;
    const auto picked = AskForColor(PaintColor::kBackground, GetPaintColor(PaintColor::kBackground));
    // Takes effect at once and is not part of the copied choices, so leaving the dialog does not
    // take it back.
    if (picked) PaintColors().SetPaintColor(PaintColor::kBackground, *picked);
  });
  BindColor(form, "qlfc"_code, color).ShownIf([&] { return kind == kForeground; });
}

}  // namespace

// Not a plain test: on failure it also tells the user whether everything is selected or nothing.
bool HasOutside(const TSelection& selection) {
  if (selection.HasSelection() && !selection.CoversEverything()) return true;
  ShowAlert(selection.HasSelection() ? kAlertEverythingSelected : kAlertNeedsSelection);
  return false;
}

void FillMemory::Exchange(FieldExchange& fields) {
  // The loop copies the two records, but their references still lead to the members.
  for (StoredBlend blend : {StoredBlend{fillBlend}, StoredBlend{strokeBlend}}) fields.Record(blend);
  // The limits go by the enum's numbers, 1 to 8, and not by the pop-up's order, where white comes
  // last.
  fields.Short(kind, FillKind::kForeground, FillKind::kGray);
  // The upper limit is that of the largest photo scale; the dialog narrows it for the photo at
  // hand.
  fields.Short(strokeWidth, 1, kWidestStroke * kLargestPhotoScale);
  fields.Short(strokeLocation, StrokeLocation::kInside, StrokeLocation::kOutside);
  ExchangeColor(fields, fillColor);
  ExchangeColor(fields, strokeColor);
}

void RunFillDialog(TImageView& view, FillMemory& memory, TSettingsRecord& position) {
  FillMemory chosen = memory;
  // The copy always gets a colour, so the controls have something to refer to. The reference holds
  // as long as chosen.fillColor is not reset.
  ColorSpec& color = chosen.fillColor.emplace(OrForeground(memory.fillColor));
  int pattern = kOwnPattern;
  Form form(kViewFill);
  BindFillSource(form, view, chosen.kind, color);
  BindPatternFields(form, chosen.kind, pattern);
  form.Choice("clst"_code, chosen.fillsOutside);
  BindBlendingControls(form, view, OfferedModes(), chosen.fillBlend);
  // The order of the two tests matters: the alert may appear only if the outside is to be filled.
  form.AcceptIf([&] { return !chosen.fillsOutside || HasOutside(view.Document().Selection()); });
  form.Run(position);
  memory = chosen;

  if (chosen.kind == FillKind::kForeground) PaintColors().SetPaintColor(PaintColor::kForeground, color);
  // Must come before the posted steps run, since NewFillCommand copies the pattern that is current
  // then.
  if (chosen.kind == FillKind::kPattern) MakePatternCurrent(pattern);
  const ToolBlendState blend = chosen.fillBlend.ToToolState(OfferedModes(), ModeRules::kApply);
  // The step captures by value because it is called later, when the locals here may be gone.
  std::vector<CommandStep> steps = {
      [=, kind = chosen.kind](TImageView& photo) { return NewFillCommand(kCmdFill, photo, blend, kind); }};
  if (chosen.fillsOutside) steps = StepsOutsideSelection(kCmdFill, view.Document(), std::move(steps));
  PostEvent(NewCommandSequence(kCmdFill, view, std::move(steps)));
}

void RunStrokeDialog(TImageView& view, FillMemory& memory, TSettingsRecord& position) {
  const int widest = kWidestStroke * PhotoScale(view.Document().GetBounds().Size());
  FillMemory chosen = memory;
  // A width remembered from a larger photo may be too wide here. At a scale of 2 the limit is 16 *
  // 2 = 32, so a stored 48 opens as 32, and 32 is what the memory then keeps.
  chosen.strokeWidth = std::min(chosen.strokeWidth, widest);
  ColorSpec& color = chosen.strokeColor.emplace(OrForeground(memory.strokeColor));
  Form form(kViewStroke);
  form.Number("wide"_code, chosen.strokeWidth, {.range = {1, widest}});
  BindColor(form, "qlsc"_code, color);
  form.Choice(" loc"_code, chosen.strokeLocation,
              {StrokeLocation::kInside, StrokeLocation::kCentre, StrokeLocation::kOutside});
  BindBlendingControls(form, view, OfferedModes(), chosen.strokeBlend);
  form.Run(position);
  memory = chosen;

  // Has to precede the next statement: the stroke command takes its values from the foreground
  // colour in its constructor.
  PaintColors().SetPaintColor(PaintColor::kForeground, color);
  PostEvent(NewStrokeSelectionCommand(view, chosen.strokeWidth, chosen.strokeLocation,
                                      chosen.strokeBlend.ToToolState(OfferedModes(), ModeRules::kApply)));
}
