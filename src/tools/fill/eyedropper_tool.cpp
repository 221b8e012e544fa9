/*
 * Picks a paint colour from the image under the mouse. A press posts a tracker, which takes a
 * sample at once and again at each change of position, and sets the foreground or background
 * colour directly. Escape puts back the colour from before the press. The size of the sample is
 * not kept in the tool but in the general preferences, which the options form reads and writes
 * through two functions.
 */
#include "tools/fill/eyedropper_tool.h"

#include "codes/color/pickers.h"
#include "codes/tools/fill.h"
#include "document/view/image_view.h"
#include "document/view/view_colors.h"
#include "framework/dialogs/form.h"
#include "shell/preferences_record.h"
#include "tools/base/tool_box.h"
#include "tools/base/tracker.h"

namespace {

class TColorSampleTracker final : public TTracker {
public:
  // The old colour is fetched here, before TrackBegin replaces it, or Escape would have nothing to
  // go back to.
  TColorSampleTracker(TImageView& view, const platform::MouseEvent& press, PaintColor which)
      : TTracker(view, press), which_(which), before_(GetPaintColor(which)) {
    // With no distance to overcome, the smallest drag already takes a new sample.
    hysteresis = 0;
  }

private:
  Tracking TrackBegin(const TMouseSampleReader& sample) override { return Take(sample); }
  Tracking TrackMove(const TrackSamples& step) override {
    // A mouse at rest would only set the same colour again.
    return step.changed ? Take(step.current) : Tracking::kGoesOn;
  }
  void TrackEscape() override { PaintColors().SetPaintColor(which_, before_); }

  Tracking Take(const TMouseSampleReader& at) {
    const std::optional<ColorSample> sample = SampleColor(View(), at.localPoint);
    // Where there is no sample the last colour stays, and the drag goes on.
    if (sample) PaintColors().SetPaintColor(which_, sample->color);
    return Tracking::kGoesOn;
  }

  PaintColor which_;
  ColorSpec before_;
};

int SampleReach() {
  return GetPreferences().toolOptionsChoice;
}

void SetSampleReach(int reach) {
  // Starts from the current record, so that applying it leaves the other preferences as they are.
  PreferencesRecord record = GetPreferences();
  record.toolOptionsChoice = int16_t(reach);
  ApplyPreferences(record);
}

class TEyedropperTool final : public TTool {
public:
  TEyedropperTool()
      : TTool({.id = ToolId::kEyedropper,
               .code = "eyed"_code,
               .name = kTextEyedropperTool,
               .hint = kTextEyedropperHint,
               .icon = kIconEyedropperTool,
               .cursor = kCursorEyedropper,
               .preciseCursor = kCursorPreciseEyedropper,
               .options = kViewEyedropperOptions,
               .reach = ToolReach::kAnyWindow,
               .controlGivesPointer = true}) {}

  ListItem Hint(const ModifierState& keys) const override {
    // Alt picks the background only while this is the chosen tool, so only then does the hint say
    // so; MouseDown makes a further exception for locked views.
    return keys.option && IsCurrent() ? kTextPickBackgroundHint : TTool::Hint(keys);
  }

  void MouseDown(TImageView& view, LongPoint, const platform::MouseEvent& event) override {
    // Where Alt has called it up in place of another tool, Alt means nothing more.
    const bool isBackground = (IsCurrent() || view.IsLocked()) && event.modifiers.alt;
    PostEvent(std::make_unique<TColorSampleTracker>(
        view, event, isBackground ? PaintColor::kBackground : PaintColor::kForeground));
  }

  void BindOptions(Form& form) override { form.Choice("eyed"_code, {SampleReach, SetSampleReach}); }

  // Goes through the preferences too, so this reset takes effect there immediately.
  void ResetSettings() override { SetSampleReach(0); }

private:
  // Its one setting is stored with the general preferences.
  void ResetStoredSettings() override {}
};

}  // namespace

void InstallEyedropper(Features& features) {
  AddTool<TEyedropperTool>(features);
}
