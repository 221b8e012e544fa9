/*
 * Runs four effects on the selection from menu commands. InstallSelectionEffects sets up the
 * remembered settings and ties each command to a test and a handler. A dialog handler binds a form
 * to its settings, runs it, hands the chosen colours to PaintColors and posts the work as an
 * event. Gradient, feather and cut out go through PostEffect, which joins their steps into one
 * sequence and turns it to the outside of the selection when asked; the shadow posts a single
 * command of its own.
 */
#include "product/effects/selection_effects.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "codes/commands/clipboard.h"
#include "codes/commands/fill.h"
#include "codes/product/effects.h"
#include "commands/base/command_sequence.h"
#include "commands/clipboard/clipboard_image.h"
#include "commands/clipboard/drop_shadow.h"
#include "commands/fill/color_fields.h"
#include "commands/fill/fill_commands.h"
#include "commands/fill/fill_dialogs.h"
#include "commands/layers/layer_rules.h"
#include "commands/selection/clear.h"
#include "commands/selection/modify_selection.h"
#include "commands/selection/selection_commands.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "framework/dialogs/form.h"
#include "framework/windows/alert.h"

namespace {

constexpr int kWidestEdge = 250;
constexpr double kShadowShare = 0.04;  // of the part that casts it, for each size
constexpr int kLayersOfShadow = 2;

// Stored.
enum class ShadowSize { kSmall = 1, kMedium, kLarge };
// The numbers also pick the entry of kWays in ShadowOffset, so a new direction goes at the end of
// both.
enum class ShadowDirection { kRight = 1, kLeft, kUp, kDown, kRightDown, kRightUp, kLeftDown, kLeftUp };

struct ShadowMemory {
  ShadowSize size = ShadowSize::kSmall;
  ShadowDirection direction = ShadowDirection::kRight;
  int32_t opacity = 50;  // per cent
  std::optional<ColorSpec> color = ColorSpec::FromRGB8(0, 0, 0);

  // The limits name the first and last enumerators, so an addition at the end of an enum has to
  // move the upper one.
  void Exchange(FieldExchange& fields) {
    fields.Short(size, ShadowSize::kSmall, ShadowSize::kLarge);
    fields.Short(direction, ShadowDirection::kRight, ShadowDirection::kLeftUp);
    fields.Short(opacity, 0, 100);
    ExchangeColor(fields, color);
  }
};

struct GradientMemory {
  GradientDirection shape = GradientDirection::kOutward;
  EffectArea area = EffectArea::kSelection;
  std::optional<ColorSpec> start;
  std::optional<ColorSpec> end = ColorSpec::FromRGB8(255, 255, 255);

  void Exchange(FieldExchange& fields) {
    fields.Short(shape, GradientDirection::kOutward, GradientDirection::kUpward);
    fields.Short(area, EffectArea::kSelection, EffectArea::kBackground);
    ExchangeColor(fields, start);
    ExchangeColor(fields, end);
  }
};

struct FeatherMemory {
  int32_t edge = 3;
  FeatherOperation operation = FeatherOperation::kDeleteSelection;
  std::optional<ColorSpec> color;

  // Relies on both fill operations being numbered after both delete operations.
  bool Fills() const { return operation >= FeatherOperation::kFillSelection; }
  EffectArea Area() const {
    const bool isOutside =
        operation == FeatherOperation::kDeleteBackground || operation == FeatherOperation::kFillBackground;
    return isOutside ? EffectArea::kBackground : EffectArea::kSelection;
  }

  void Exchange(FieldExchange& fields) {
    fields.Short(edge, 1, kWidestEdge);
    fields.Short(operation, FeatherOperation::kDeleteSelection, FeatherOperation::kFillBackground);
    ExchangeColor(fields, color);
  }
};

// Puts a value into the optional before the field is bound to it, so the callers may dereference
// the colour after the dialog. The field works on that value in place, so the settings have to
// outlive the form.
FormField& BindRememberedColor(Form& form, FourCharCode item, std::optional<ColorSpec>& color) {
  return BindColor(form, item, color.emplace(OrForeground(color)));
}

// The selection itself needs no test here, as the commands already ask for one before they run.
bool HasArea(const TImageView& view, EffectArea area) {
  return area == EffectArea::kSelection || HasOutside(view.Document().Selection());
}

void PostEffect(CommandNumber number, TImageView& view, EffectArea area, std::vector<CommandStep> steps) {
  if (area == EffectArea::kBackground)
    steps = StepsOutsideSelection(number, view.Document(), std::move(steps));
  PostEvent(NewCommandSequence(number, view, std::move(steps)));
}

std::unique_ptr<TImageCommand> NewClearStep(TImageView& view) {
  return NewClearCommand(view.Document(), view.TargetChannels());
}

std::unique_ptr<TImageCommand> NewFillStep(TImageView& view) {
  return NewFillCommand(kCmdSoftEdge, view, {}, FillKind::kForeground);
}

// The distance grows with the geometric mean of the sides, so a long thin part casts a moderate
// shadow. A part of 200 by 200 with kLarge gives 0.04 * 3 * 200 = 24, and kLeftUp turns that into
// {-24, -24}. A tiny part still gets 1, or the shadow would lie right under it.
LongPoint ShadowOffset(LongPoint part, const ShadowMemory& shadow) {
  constexpr LongPoint kWays[] = {{0, 1}, {0, -1}, {-1, 0}, {1, 0}, {1, 1}, {-1, 1}, {1, -1}, {-1, -1}};
  const double share = kShadowShare * static_cast<int>(shadow.size);
  const int distance = std::max(1, static_cast<int>(std::lround(share * std::sqrt(double(part.v) * part.h))));
  const LongPoint way = kWays[static_cast<int>(shadow.direction) - 1];
  return {way.v * distance, way.h * distance};
}

// Room for the layers and the target are checked before the form opens, so a refusal comes before
// a setting can change.
void RunDropShadowDialog(const ViewMenuState& state, TSettingsRecord& position) {
  if (state.layerCount + kLayersOfShadow > kMaxLayerCount ||
      !CanAddLayer(&state.view, TargetNeeded::kComposite))
    return AlertNotice(kAlertCannotAddLayer);

  using enum ShadowDirection;
  auto& shadow = GetFeatures().Shared<ShadowMemory>();
  Form form(kViewDropShadow);
  // The values follow the places around a centre, row by row, and not their stored numbers.
  form.Choice("dire"_code, shadow.direction,
              {kLeftUp, kUp, kRightUp, kLeft, kRight, kLeftDown, kDown, kRightDown});
  form.Choice("size"_code, shadow.size, {ShadowSize::kSmall, ShadowSize::kMedium, ShadowSize::kLarge});
  form.Number("opac"_code, shadow.opacity, {.range = {0, 100}});
  BindRememberedColor(form, "QLCS"_code, shadow.color);
  // Nothing tests the outcome of Run, so the lines below rely on it not returning when the user
  // cancels.
  form.Run(position);

  PaintColors().SetPaintColor(PaintColor::kForeground, *shadow.color);
  // Turns per cent into 0 to 255, rounded: 50 gives 12800 / 100 = 128, and 100 gives 255.
  const auto opacity = static_cast<uint8_t>((shadow.opacity * 255 + 50) / 100);
  const LongPoint part = CollectCopySource(state.document, state.view.TargetChannels()).mask->Bounds().Size();
  PostEvent(NewDropShadowCommand(state.view, ShadowOffset(part, shadow), opacity));
}

void RunGradientFillDialog(TImageView& view, TSettingsRecord& position) {
  using enum GradientDirection;
  auto& memory = GetFeatures().Shared<GradientMemory>();
  // The form edits a copy, which reaches the shared settings after Run. If Run ends by an
  // exception, the shared ones stay as they were.
  GradientMemory chosen = memory;
  Form form(kViewColorBlend);
  BindRememberedColor(form, "qlsc"_code, chosen.start);
  BindRememberedColor(form, "qlec"_code, chosen.end);
  form.Choice("shap"_code, chosen.shape,
              {kRightward, kLeftward, kDownward, kUpward, kFromTopLeft, kFromBottomLeft, kOutward, kInward});
  form.Choice("area"_code, chosen.area, {EffectArea::kSelection, EffectArea::kBackground});
  // Holds back the background while the selection leaves nothing outside it.
  form.AcceptIf([&] { return HasArea(view, chosen.area); });
  form.Run(position);
  memory = chosen;

  // The step below passes no colours, so they must be set before it is posted. An inward blend
  // gets the pair swapped.
  PaintColors().SetPaintColors(chosen.shape == kInward ? ColorPair{*chosen.end, *chosen.start}
                                                       : ColorPair{*chosen.start, *chosen.end});
  // Copies the shape, as the step may run after this function has returned.
  const auto blend = [shape = chosen.shape](TImageView& photo) {
    return NewGradientFillCommand(photo, PresetGradient(photo.Document(), shape));
  };
  PostEffect(kCmdColorBlend, view, chosen.area, {blend});
}

void RunFeatherDialog(TImageView& view, TSettingsRecord& position) {
  using enum FeatherOperation;
  auto& memory = GetFeatures().Shared<FeatherMemory>();
  FeatherMemory chosen = memory;
  Form form(kViewSoftEdge);
  form.Choice("oper"_code, chosen.operation,
              {kDeleteSelection, kDeleteBackground, kFillSelection, kFillBackground});
  form.Number("edge"_code, chosen.edge, {.range = {1, kWidestEdge}});
  BindRememberedColor(form, "qlfc"_code, chosen.color).EnabledIf([&] { return chosen.Fills(); });
  form.AcceptIf([&] { return HasArea(view, chosen.Area()); });
  form.Run(position);
  memory = chosen;

  if (chosen.Fills()) PaintColors().SetPaintColor(PaintColor::kForeground, *chosen.color);
  const auto feather = [edge = chosen.edge](TImageView& photo) {
    return NewFeatherSelectionCommand(photo, edge);
  };
  // The selection has to be feathered before it is cleared or filled, or the edge would stay hard.
  // NewFillStep takes the foreground colour, set just above.
  PostEffect(kCmdSoftEdge, view, chosen.Area(), {feather, chosen.Fills() ? NewFillStep : NewClearStep});
}

// With nothing outside the selection there is nothing to remove, and no command is posted.
void CutOut(const ViewMenuState& state) {
  if (HasArea(state.view, EffectArea::kBackground))
    PostEffect(kCmdCutOut, state.view, EffectArea::kBackground, {NewClearStep});
}

CommandState CanCutOut(const ViewMenuState& state) {
  return CommandState(state.depth != 16 && state.canEditTarget)
      .Unless(!state.hasSelection, kAlertNeedsSelection)
      .Unless(state.document.Selection().HasFloatingImage(), kAlertEverythingSelected);
}

CommandState CanBlendOverSelection(const ViewMenuState& state) {
  return CommandState(state.depth == 8 && state.canEditTarget && state.canBlend)
      .Unless(!state.hasSelection, kAlertNeedsSelection);
}

}  // namespace

void SetGradientFillDefaults(const GradientFillDefaults& defaults) {
  auto& memory = GetFeatures().Shared<GradientMemory>();
  memory.area = defaults.area.value_or(memory.area);
  memory.shape = defaults.shape.value_or(memory.shape);
  // The remembered colour is an optional too, so a plain assignment would wipe it when the caller
  // left it out.
  if (defaults.start) memory.start = defaults.start;
  if (defaults.end) memory.end = defaults.end;
}

void SetFeatherDefaults(const FeatherDefaults& defaults) {
  auto& memory = GetFeatures().Shared<FeatherMemory>();
  memory.edge = defaults.edge.value_or(memory.edge);
  memory.operation = defaults.operation.value_or(memory.operation);
  if (defaults.color) memory.color = defaults.color;
}

void InstallSelectionEffects(Features& features) {
  features.Remember<ShadowMemory>("qlds"_code, 1);
  features.Remember<GradientMemory>("qlgf"_code, 1);
  features.Remember<FeatherMemory>("qlfp"_code, 1);
  // The handlers below capture these references and run long after this function, so the sections
  // must live as long as the commands.
  auto& shadowPosition = features.Section<TSettingsRecord>("qldL"_code);
  auto& gradientPosition = features.Section<TSettingsRecord>("qlgL"_code);
  auto& featherPosition = features.Section<TSettingsRecord>("qlfL"_code);

  PhotoCommands& commands = PhotoCommandsOf(features);
  commands.Add(kCmdCutOut, CanCutOut, CutOut);
  commands.Add(kCmdDropShadow, CanBlendOverSelection,
               [&](const ViewMenuState& state) { RunDropShadowDialog(state, shadowPosition); });
  commands.Add(kCmdColorBlend, CanBlendOverSelection,
               [&](const ViewMenuState& state) { RunGradientFillDialog(state.view, gradientPosition); });
  commands.Add(kCmdSoftEdge, CanBlendOverSelection,
               [&](const ViewMenuState& state) { RunFeatherDialog(state.view, featherPosition); });
}
