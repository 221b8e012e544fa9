/*
 * Gives the colouring activities their own answers to buttons. A press first gets the layer,
 * selection or colour that it needs, and then mostly goes on to the base class or to
 * PerformButton. A tone is applied by turning the photo grey and shifting its colour balance in
 * one sequence. Layers for paint are found again by name, and most of these activities remove an
 * empty one or merge a used one when the step changes or the activity ends. End calls the base
 * first, so that the tool is down and its posted commands are done before layers go.
 */
#include "product/activities/coloring.h"

#include <algorithm>

#include "codes/color/adjustments.h"
#include "codes/commands/fill.h"
#include "codes/commands/selection.h"
#include "codes/product/activities.h"
#include "codes/product/buttons.h"
#include "codes/product/controller.h"
#include "codes/product/tips.h"
#include "color/adjustments/adjustments.h"
#include "color/adjustments/tone_tables.h"
#include "commands/base/command_sequence.h"
#include "commands/fill/fill_commands.h"
#include "commands/layers/layer_commands.h"
#include "commands/preview/filter_command.h"
#include "document/image/image_document.h"
#include "document/image/paint_colors.h"
#include "document/view/image_view.h"
#include "document/view/view_menu_state.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/windows/alert.h"
#include "paint/brushes/brush_tool.h"
#include "product/activities/layer_work.h"
#include "product/controller/button_commands.h"
#include "product/controller/photo_operations.h"
#include "product/controller/product_hooks.h"
#include "product/effects/selection_effects.h"

namespace {

constexpr int kStepFillPart = 3;
constexpr int kEdgesPerSide = 25;
constexpr int kWidestSoftEdge = 250;

bool PaintsOnLayer(ButtonNumber button) {
  return button == kButtonClearSheet || button == kButtonBrush || button == kButtonSmudge ||
         button == kButtonEraser || button == kButtonFill || button == kButtonSeeThrough;
}

// It becomes the colour to paint with. Cancel fails silently.
ColorSpec AskForPaintColor(ListItem prompt, const ColorSpec& initial) {
  const std::optional<ColorSpec> color = PickColor(GetIndexedString(prompt), initial);
  if (!color) RaiseFailure(kErrSilent);
  PaintColors().SetPaintColor(PaintColor::kForeground, *color);
  return *color;
}

// The numbers matter: BalanceOf multiplies by them, so a strong tone shifts twice as far as a
// plain one.
enum class ToneStrength { kPlain = 1, kStrong };

// Turns the high byte of each channel into a share of 100, rounded down. Bytes of 112, 66 and 20
// give 43, 25 and 7, or 86, 50 and 14 when strong. No value is negative, so a tone raises channels
// and never lowers them.
Values BalanceOf(const ColorSpec& tone, ToneStrength strength) {
  const RGB16Color rgb = tone.GetScreenRGB();
  Values balance;
  for (const int part : {rgb.red, rgb.green, rgb.blue})
    balance.numbers.push_back(static_cast<int>(strength) * ((part >> 8) * 100 / 256));
  return balance;
}

// What a grey that is as light as the tone becomes.
ColorSpec GreyInTone(const ColorSpec& tone, ToneStrength strength) {
  // Uses the same balance as the filter does, so that the result matches a photo toned with the
  // same colour and strength.
  const Values balance = BalanceOf(tone, strength);
  const ToneTables tables = ColorBalanceTables({balance[0], balance[1], balance[2]});
  const RGB8 rgb = tone.GetRGB8();
  const uint8_t light = RGBLuminance(rgb[0], rgb[1], rgb[2]);
  return ColorSpec::FromRGB8(tables[0][light], tables[1][light], tables[2][light]);
}

// It starts from grey, so that a second tone takes the place of the first.
void ColorizeWithColor(TImageView& view, const ColorSpec& color, ToneStrength strength) {
  const auto filter = [](const Filter& which, const Values& values) -> CommandStep {
    // The values are copied because the step may run after this function has returned. The filter
    // is held by reference and has to outlive the sequence.
    return [&which, values](TImageView& photo) {
      return std::make_unique<TFilterCommand>(photo, which, values);
    };
  };
  DispatchEvent(
      NewCommandSequence(kCmdColorBalance, view,
                         {filter(kBlackAndWhite, {}), filter(kColorBalance, BalanceOf(color, strength))}));
}

void AskForTone(TImageView& view, ColorSpec& tone, ToneStrength strength) {
  // Checked before the colour is asked for, so that nobody picks one in vain.
  if (!CanRunFilter(kColorBalance, MenuStateOf(view))) RefuseWithNotice(kAlertNotForThisPhoto);
  // Cancelling fails before the assignment, so the earlier tone stays.
  tone = AskForPaintColor(kTextPickTone, tone);
  ColorizeWithColor(view, tone, strength);
}

void ShowOnColorButton(PageButton& button, const ColorSpec& color) {
  if (button.number == kButtonPickColor) button.patch = color.GetScreenRGB();
}

void RecolorSelection(TImageView& view) {
  // Without a selection the fill would recolour the whole photo.
  if (!HasSelection(view)) AskToSelectFirst();
  AskForPaintColor(kTextPickNewColor, GetPaintColor(PaintColor::kForeground));
  DispatchEvent(NewFillCommand(kCmdFill, view, {.mode = BlendMode::kColor}, FillKind::kForeground));
}

// Paint on this layer changes the colour of the photo, and not how light it is.
void TargetTouchUps(TImageView& view) {
  const std::string name = GetIndexedString(kTextTouchUpsLayer);
  // An existing layer is used again, so that several strokes and presses share one.
  if (const auto index = FindLayerByName(view.Document(), name)) return TargetLayer(view, *index);
  TidyUp(NewAddLayerCommand(view, {LayerInfo{name, BlendMode::kColor}}));
}

}  // namespace

ColorSpec Sepia() {
  return ColorSpec::FromRGB8(112, 66, 20);
}

bool TQLWorkingLayerActivity::DoCommand(ButtonNumber button) {
  TImageView* view = ActiveImageView();
  // Called for its failure alone: without a photo, the press ends here.
  if (button == kButtonClearSheet) PhotoToWorkOn();
  // Smudging and erasing need something to work on, so this is checked before a working layer
  // would be made for them.
  if (view && (button == kButtonSmudge || button == kButtonEraser) && !HasPaint(*view))
    RefuseWithNotice(kAlertPaintFirst);
  if (view && PaintsOnLayer(button) && !EnsureWorkingLayer(*view, GetIndexedString(layerName_))) return true;
  // These two change the photo itself and not the paint above it.
  if (view && (button == kButtonBlackAndWhite || button == kButtonSoftEdge)) TargetLayer(*view, kPhotoLayer);
  // The fresh sheet needs nothing beyond the working layer, so the press is not passed on.
  return button == kButtonClearSheet || TQLActivity::DoCommand(button);
}

void TQLWorkingLayerActivity::StepChanged(int) {
  RemoveEmptyLayer();
}

void TQLWorkingLayerActivity::End() {
  TQLActivity::End();
  RemoveEmptyLayer();
}

// A layer that is missing and one with empty bounds both count as having no paint.
bool TQLWorkingLayerActivity::HasPaint(const TImageView& view) const {
  const auto index = FindLayerByName(view.Document(), GetIndexedString(layerName_));
  return index && !view.Document().ImageData()->GetLayerRef(*index)->GetBounds().IsEmpty();
}

void TQLWorkingLayerActivity::RemoveEmptyLayer() const {
  TImageView* view = ActiveImageView();
  const auto index = view ? FindLayerByName(view->Document(), GetIndexedString(layerName_)) : std::nullopt;
  if (index && !HasPaint(*view)) TidyUp(NewDeleteLayerCommand(*view, *index));
}

bool TQLColorizeActivity::DoCommand(ButtonNumber button) {
  if (button != kButtonPickColor) return TQLActivity::DoCommand(button);
  AskForTone(PhotoToWorkOn(), tone_, ToneStrength::kPlain);
  return true;
}

void TQLColorizeActivity::AdjustButton(PageButton& button) const {
  ShowOnColorButton(button, tone_);
}

TQLSoftEdgeActivity::TQLSoftEdgeActivity(const ActivityRow& row)
    : TQLWorkingLayerActivity(row, kTextTouchUpsLayer) {
  SetFeatherDefaults({.color = ColorSpec::FromRGB8(0, 0, 0)});
}

bool TQLSoftEdgeActivity::DoCommand(ButtonNumber button) {
  TImageView* view = ActiveImageView();
  if (button == kButtonSoftEdge && view) {
    if (!HasSelection(*view)) RefuseWithNotice(kAlertDrawOvalFirst);
    const LongRect bounds = view->Document().GetBounds();
    // A twenty-fifth of the shorter side: 3000 by 2000 pixels give 80. A side of 20 would give 0
    // and is raised to 1, and one of 10000 would give 400 and is held at 250.
    const int edge =
        std::clamp(std::min(bounds.Width(), bounds.Height()) / kEdgesPerSide, 1, kWidestSoftEdge);
    // The exchange sets the flag as it reads it, so the edge is proposed once and a later press
    // leaves the width as it is.
    if (!std::exchange(hasProposedEdge_, true)) SetFeatherDefaults({.edge = edge});
    SetFeatherDefaults({.operation = FeatherOperation::kFillBackground});
  }
  if (button != kButtonPickColor) return TQLWorkingLayerActivity::DoCommand(button);
  // This fails if there is no photo, which is why the view can be used unchecked on the next line.
  TargetLayer(PhotoToWorkOn(), kPhotoLayer);
  AskForTone(*view, tone_, ToneStrength::kStrong);
  // The soft edge fades into the grey of the toned photo, so it needs the same strength as the
  // tone above.
  SetFeatherDefaults({.color = GreyInTone(tone_, ToneStrength::kStrong)});
  return true;
}

void TQLSoftEdgeActivity::AdjustButton(PageButton& button) const {
  ShowOnColorButton(button, tone_);
}

bool TQLBrushActivity::DoCommand(ButtonNumber button) {
  if (button != kButtonPickColor && button != kButtonBrush) return TQLActivity::DoCommand(button);
  TImageView& view = PhotoToWorkOn();
  if (button == kButtonPickColor) {
    RecolorSelection(view);
    return true;
  }
  // The order counts: the selection goes first, then the touch-up layer becomes the target, and
  // only then is the brush taken up.
  DropSelection(view);
  TargetTouchUps(view);
  if (!PerformButton(button)) RaiseFailure(kErrSilent);
  // The layer already blends as colour, so the brush itself paints normally. This has to follow
  // PerformButton, which makes the brush the current tool.
  CurrentBrushTool()->SetBlendMode(BlendMode::kNormal);
  return true;
}

void TQLBrushActivity::AdjustButton(PageButton& button) const {
  ShowOnColorButton(button, GetPaintColor(PaintColor::kForeground));
}

void TQLBrushActivity::StepChanged(int) {
  MergeTouchUps();
}

void TQLBrushActivity::End() {
  TQLActivity::End();
  MergeTouchUps();
}

// Does nothing on the first page or without a touch-up layer, so other layers are not merged by
// chance.
void TQLBrushActivity::MergeTouchUps() {
  TImageView* view = ActiveImageView();
  if (view && Step() > 1 && FindLayerByName(view->Document(), GetIndexedString(kTextTouchUpsLayer)))
    MergeVisibleLayers(*view);
}

bool TQLSelectionToLayerActivity::DoCommand(ButtonNumber button) {
  if (button != kButtonFill && button != kButtonColorBlend) return TQLActivity::DoCommand(button);
  // Elsewhere, filling without a selection fills all.
  if (!HasSelection(PhotoToWorkOn())) AskToSelectFirst();
  if (!PerformButton(button)) RaiseFailure(kErrSilent);
  // Reached only if the fill succeeded, and it is what lights the eraser in AdjustButton.
  hasFilled_ = true;
  return true;
}

void TQLSelectionToLayerActivity::AdjustButton(PageButton& button) const {
  if (button.number == kButtonEraser) button.dimmed = !hasFilled_;
}

void TQLSelectionToLayerActivity::StepChanged(int) {
  TImageView* view = ActiveImageView();
  if (!view) return;
  // Outside the filling step the photo is the target. Within it, a selection is needed: its layer
  // is made on the first visit and found by name on a later one. Without a selection the target
  // stays as it was.
  if (Step() != kStepFillPart) return TargetLayer(*view, kPhotoLayer);
  if (!HasSelection(*view)) return PostTip(kTipSelectFirst);
  const std::string name = GetIndexedString(kTextPaintedPartLayer);
  if (const auto index = FindLayerByName(view->Document(), name)) return TargetLayer(*view, *index);
  DispatchEvent(NewAddLayerCommandWithLayer(*view, NewLayerOfSelection(*view, name)));
}
