/*
 * Turns the settings of a brush tool into strokes, cursors and option fields. On a press MouseDown
 * collects the dab settings, lets the subclass complete the plan in PlanStroke and then posts the
 * stroke. PickedOrFittingBrush decides which brush counts: the user's pick or, until there is one,
 * a brush fitted to the active photo. A stroke's brush, fade and pen flags are read through
 * Owner(), which need not be this tool.
 */
#include "paint/brushes/brush_tool.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "codes/paint.h"
#include "codes/tools/base.h"
#include "commands/base/photo_scale.h"
#include "commands/base/preconditions.h"
#include "core/failure.h"
#include "document/view/image_view.h"
#include "framework/dialogs/form.h"
#include "graphics/drawing/pictures.h"
#include "paint/brushes/brush_outline.h"
#include "paint/brushes/brush_set.h"
#include "shell/preferences_record.h"
#include "tools/base/tool_box.h"

namespace {

constexpr int kLongestFade = 9999;
// Given when the fade is switched on, and shown in the field while it is off.
constexpr int kFirstFade = 40;
// A pressure of 100 % lets a quarter of the paint flow with each dab.
constexpr int kFlowDivisor = 4;
// Stands for an empty pickedBrush_ where only a number can be exchanged.
constexpr int kNoBrushPicked = -1;

// The brush that looks in a larger photo as `index` does in one of one megapixel.
int BrushGrownBy(int scale, int index) {
  const auto [diameter, isSoft] = kBrushes[index];
  // Sizes are compared by ratio, so half as large is as far off as twice as large. For the hard 12
  // at scale 2 the goal is 24: 12 is off by log 2 = 0.69 and 32 by log 1.33 = 0.29, so 32 wins.
  const auto misfit = [&](const Brush& brush) {
    return std::abs(std::log(double(brush.diameter) / (scale * diameter)));
  };
  // False sorts before true, so the same softness comes first, however bad the fit. The hard 200
  // at scale 3 stays the hard 200, though the soft 700 is nearer to 600.
  const auto fitsBetter = [&](const Brush& one, const Brush& other) {
    return std::pair(one.isSoft != isSoft, misfit(one)) < std::pair(other.isSoft != isSoft, misfit(other));
  };
  return static_cast<int>(std::ranges::min_element(kBrushes, fitsBetter) - kBrushes.begin());
}

}  // namespace

TBrushTool::TBrushTool(const ToolDescription& tool, const BlendingDescription& blending,
                       const BrushDescription& brush)
    : TBlendingTool(tool, blending), stylus(brush.stylus), brush_(brush) {}

// `index` must be a place in kBrushes, since it later serves as a subscript without a check. From
// here on the photo's size no longer matters.
void TBrushTool::SetBrushIndex(int index) {
  pickedBrush_ = index;
  UpdateOptionsView();
}

// The fitted brush is worked out at each call and not stored, so it follows the active photo.
// Without a photo the scale is 1, which gives back brush_.brush itself.
int TBrushTool::PickedOrFittingBrush() const {
  const TImageView* view = ActiveImageView();
  return pickedBrush_.value_or(BrushGrownBy(view ? PhotoScale(view->ImageSize()) : 1, brush_.brush));
}

ListItem TBrushTool::Hint(const ModifierState& keys) const {
  return keys.shift ? kTextStraightStrokeHint : TBlendingTool::Hint(keys);
}

void TBrushTool::SetCursor(TImageView& view, LongPoint point) {
  SetBrushCursor(view, point, Description().cursor);
}

// Caps Lock turns the preference round: the outline then appears for kPrecise instead of
// kBrushSize, and the precise cursor for all but kPrecise. A tool that has no brush at the moment
// gets `cursor` in either case.
void TBrushTool::SetBrushCursor(TImageView& view, LongPoint point, CursorNumber cursor) const {
  const ToolCursor preference = GetPreferences().paintingToolsCursor;
  const bool capsLock = platform::IsCapsLockOn();
  const std::optional<int> index = GetBrushIndex();
  if (index && preference == (capsLock ? ToolCursor::kPrecise : ToolCursor::kBrushSize)) {
    if (!ShowBrushOutlineCursor(view, PlaceInImage(view, point), kBrushes[*index].diameter))
      SetCursorById(cursor);
    return;
  }
  // An outline left from an earlier call must not stay beside the cursor.
  HideBrushOutlineCursor();
  SetCursorById(index && capsLock != (preference == ToolCursor::kPrecise) ? kCursorPrecise : cursor);
}

void TBrushTool::MouseDown(TImageView& view, LongPoint, const platform::MouseEvent& event) {
  WithFailureMessage(brush_.operation, [&] {
    CheckCanPaint(view);
    const ToolBlendState blend = GetBlendState(view);
    StrokePlan plan = {
        .command = brush_.command,
        .operation = brush_.operation,
        .transparency = blend.preserveTransparency ? Transparency::kPreserved : Transparency::kMayChange,
        .dabs = GetDabSettings()};
    // Must come before PlanStroke, which is promised a plan with the common settings filled in.
    if (GetStrengthKind() == StrengthKind::kOpacity) plan.dabs.limit = blend.opacity;
    PlanStroke(view, TMouseSampleReader::FromEvent(view, event), plan);
    // Wrapped only after PlanStroke, so that a follower set there is kept. It is still called when
    // there is no place, while the outline then stays where it is.
    plan.follow = [follow = std::move(plan.follow)](std::optional<RealPoint> place) {
      if (place) MoveBrushOutlineCursor(*place);
      follow(place);
    };
    PostStroke(view, event, std::move(plan));
  });
}

DabSettings TBrushTool::GetDabSettings() const {
  const TBrushTool& owner = Owner();
  const Brush& brush = kBrushes[owner.PickedOrFittingBrush()];
  const StrengthKind kind = GetStrengthKind();
  const uint8_t strength = PercentToByte(GetStrength().value_or(100));
  // A pressure tool lets the coverage climb to 255 and puts the strength into the flow: a strength
  // of 255 gives (255 + 2) / 4 = 64, the 2 being there to round. Other tools flow fully and stop
  // at the strength.
  const bool flows = kind == StrengthKind::kPressure;
  // The pen has a flag of its own for opacity. Whichever it is, it acts on the one value that
  // carries the strength: the flow or the limit.
  const bool pressureCounts = kind == StrengthKind::kOpacity ? owner.stylus.opacity : owner.stylus.pressure;
  return {.shape = !UsesSoftEdges() ? TipShape::kJagged
                   : brush.isSoft   ? TipShape::kSoft
                                    : TipShape::kHard,
          .diameter = brush.diameter,
          .limit = flows ? uint8_t{255} : strength,
          .flow = static_cast<uint8_t>(flows ? (strength + kFlowDivisor / 2) / kFlowDivisor : 255),
          .pressure = {.size = owner.stylus.size,
                       .color = owner.stylus.color && PaintsColor(),
                       .limit = pressureCounts && !flows,
                       .flow = pressureCounts && flows},
          .fadeSteps = owner.fadeSteps,
          .fadeTarget = PaintsColor() ? owner.fadeTarget : FadeTarget::kNothing};
}

void TBrushTool::BindOptions(Form& form) {
  TBlendingTool::BindOptions(form);
  BindFade(form);
  BindStylus(form);
  form.OnChange([this] { UpdateOptionsView(); });
}

void TBrushTool::BindFade(Form& form) {
  const auto fades = [this] { return fadeSteps != 0 && GetBrushIndex(); };
  // Zero steps mean no fade, so the box needs no flag of its own. Switching it either way also
  // drops the fade to the background.
  const auto switchFade = [this](bool isOn) {
    fadeSteps = isOn ? kFirstFade : 0;
    fadeTarget = FadeTarget::kNothing;
  };
  form.Check("fbox"_code, {fades, switchFade}).EnabledIf([this] { return GetBrushIndex().has_value(); });
  const Bound<int32_t> steps = {[this] { return fadeSteps != 0 ? fadeSteps : kFirstFade; },
                                [this](int32_t count) { fadeSteps = count; }};
  // The range starts at 1 because a 0 typed here would switch the fade off.
  form.Number("dist"_code, steps, {.range = {1, kLongestFade}}).EnabledIf(fades);
  if (!PaintsColor()) return;
  form.Choice("fpop"_code, fadeTarget).EnabledIf(fades);
}

// Each box gets a function that finds its flag, not the flag itself, because 'pres' stands for one
// of two flags, depending on the strength kind at that moment.
void TBrushTool::BindStylus(Form& form) {
  // With Alt a box sets all of them.
  const auto bind = [&](FourCharCode item, std::function<bool&()> flag) {
    const auto set = [=, this](bool isOn) {
      flag() = isOn;
      // This also sets flags without a box here, such as the colour's in a tool that paints none;
      // GetDabSettings ignores that one.
      if (platform::CurrentModifiers().alt) stylus = {isOn, isOn, isOn, isOn};
    };
    form.Check(item, {[=] { return flag(); }, set});
  };
  bind("size"_code, [this]() -> bool& { return stylus.size; });
  bind("pres"_code, [this]() -> bool& {
    return GetStrengthKind() == StrengthKind::kOpacity ? stylus.opacity : stylus.pressure;
  });
  if (PaintsColor()) bind("colr"_code, [this]() -> bool& { return stylus.color; });
  form.Item("styl"_code).ShownIf(platform::IsTabletPresent).EnabledIf([this] {
    return GetBrushIndex().has_value();
  });
}

void TBrushTool::ResetSettings() {
  TBlendingTool::ResetSettings();
  fadeSteps = 0;
  fadeTarget = FadeTarget::kNothing;
  stylus = brush_.stylus;
}

// Serves both directions: each value goes out through a local variable, and whatever the exchange
// leaves in it is taken back.
void TBrushTool::ExchangeSettings(FieldExchange& fields) {
  TBlendingTool::ExchangeSettings(fields);
  int32_t picked = pickedBrush_.value_or(kNoBrushPicked);
  fields.Long(picked, kNoBrushPicked, std::ssize(kBrushes) - 1);
  // A -1 leaves pickedBrush_ as it was, so it does not clear an earlier pick.
  if (picked != kNoBrushPicked) pickedBrush_ = picked;
  // The sign carries the target: 40 steps to the background travel as -40 and come back as 40 and
  // kBackground. With 0 steps there is no sign, and the target becomes kNothing.
  int fade = fadeTarget == FadeTarget::kBackground ? -fadeSteps : fadeSteps;
  fields.Short(fade, -kLongestFade, kLongestFade);
  fadeSteps = std::abs(fade);
  fadeTarget = fade < 0 ? FadeTarget::kBackground : FadeTarget::kNothing;
  for (bool* flag : {&stylus.size, &stylus.color, &stylus.opacity, &stylus.pressure}) fields.Boolean(*flag);
}

TBrushTool* CurrentBrushTool() {
  return dynamic_cast<TBrushTool*>(&Tools().Current());
}
