#pragma once

#include <optional>

#include "paint/strokes/stroke_tracker.h"
#include "tools/base/blending_tool.h"
#include "tools/base/mouse_sample.h"

// What the pressure of a pen varies.
struct StylusFlags {
  bool size = false;
  bool color = false;
  bool opacity = false;
  bool pressure = false;  // a strength that is no opacity
};

struct BrushDescription {
  CommandNumber command = 0;  // of its strokes
  ListItem operation = {};    // for failures
  int brush = 0;  // an index of kBrushes: for a photo of one megapixel, until the user picks another
  StylusFlags stylus = {};
  bool paintsColor = false;
};

// A tool that makes strokes with a brush. A subclass says in PlanStroke what they do.
class TBrushTool : public TBlendingTool {
public:
  TBrushTool(const ToolDescription& tool, const BlendingDescription& blending, const BrushDescription& brush);

  // Nothing while it works without a brush.
  virtual std::optional<int> GetBrushIndex() const { return Owner().PickedOrFittingBrush(); }
  void SetBrushIndex(int index);
  bool PaintsColor() const { return brush_.paintsColor; }

  ListItem Hint(const ModifierState& keys) const override;
  void SetCursor(TImageView& view, LongPoint point) override;
  void MouseDown(TImageView& view, LongPoint point, const platform::MouseEvent& event) override;

  // Adds the fade, 'fbox', 'dist' and, for a tool that paints a colour, 'fpop'; and the pen's cluster 'styl'
  // with 'size', 'pres' and, for such a tool, 'colr'.
  void BindOptions(Form& form) override;
  // The brush stays.
  void ResetSettings() override;

protected:
  // `plan` has all that follows from the common settings, and wants a painter. It may fail.
  virtual void PlanStroke(TImageView& view, const TMouseSampleReader& press, StrokePlan& plan) = 0;
  void ExchangeSettings(FieldExchange& fields) override;

  // The outline, or this cursor, or the precise one, as the preferences and Caps Lock say.
  void SetBrushCursor(TImageView& view, LongPoint point, CursorNumber cursor) const;

  int fadeSteps = 0;  // 0: strokes never fade
  FadeTarget fadeTarget = FadeTarget::kNothing;
  StylusFlags stylus;

private:
  const TBrushTool& Owner() const { return static_cast<const TBrushTool&>(SettingsOwner()); }
  int PickedOrFittingBrush() const;
  DabSettings GetDabSettings() const;
  void BindFade(Form& form);
  void BindStylus(Form& form);

  BrushDescription brush_;
  std::optional<int> pickedBrush_;
};

// Null when the current tool is none.
TBrushTool* CurrentBrushTool();
