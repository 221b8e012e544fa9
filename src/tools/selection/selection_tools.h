/*
 * The selection tools form three layers. The first decides between drawing and moving, the second
 * turns a press into a request and holds feather and smoothing, and the concrete tools supply the
 * tracker. A new outline tool has to implement NewTracker and, if it has settings of its own,
 * extend the binding, resetting and exchanging of options together.
 */
#pragma once

#include "tools/base/tool.h"
#include "tools/selection/selection_trackers.h"

class Features;

// Inside a selection it gives way to the tool that moves it, unless the keys say that the selection is to
// change.
class TSelectionTool : public TTool {
public:
  using TTool::TTool;

  bool IsSelectionTool() const override { return true; }
  ListItem Hint(const ModifierState& keys) const override;
  TTool& GetToolForView(TImageView& view, LongPoint point, const ModifierState& keys) override;
};

// The base of those with which the user draws an outline.
class TOutlineTool : public TSelectionTool {
public:
  // The command is the number under which the finished selection is posted.
  TOutlineTool(const ToolDescription& description, CommandNumber command)
      : TSelectionTool(description), command_(command) {}

  // Final, so that every outline tool builds its request in the same way and differs only through
  // NewTracker.
  void MouseDown(TImageView& view, LongPoint point, const platform::MouseEvent& event) final;
  // The fields 'fthr' and 'anti'.
  void BindOptions(Form& form) override;
  void ResetSettings() override;

protected:
  // In pixels. It bounds both the form and the stored value, so a setting read back cannot exceed
  // what the user could enter.
  static constexpr int32_t kMaxFeather = 250;

  // Called for each press; the caller hands the tracker on to PostEvent. The request comes by
  // value, so an override may change it freely.
  virtual std::unique_ptr<TTracker> NewTracker(TImageView& view, const TMouseSampleReader& start,
                                               SelectionRequest request) = 0;
  void ExchangeSettings(FieldExchange& fields) override;

  int32_t feather = 0;
  bool antiAlias = true;

private:
  CommandNumber command_;
};

// Stored.
enum class MarqueeShape { kRectangle = 1, kEllipse, kSingleRow, kSingleColumn };

class TMarqueeTool final : public TOutlineTool {
public:
  TMarqueeTool();

  MarqueeShape Shape() const { return shape_; }
  void SetShape(MarqueeShape shape);
  // From a single row or column this goes to the ellipse, because only the ellipse counts as
  // round.
  void ToggleShape() { SetShape(IsRound() ? MarqueeShape::kRectangle : MarqueeShape::kEllipse); }

  IconNumber Icon() const override;
  void AlternateClick() override { ToggleShape(); }
  void BindOptions(Form& form) override;
  void ResetSettings() override;

  // As if Shift were held.
  bool makesSquares = false;

private:
  bool IsRound() const { return shape_ == MarqueeShape::kEllipse; }
  MarqueeSettings SettingsInEffect() const;
  std::unique_ptr<TTracker> NewTracker(TImageView& view, const TMouseSampleReader& start,
                                       SelectionRequest request) override;
  void ExchangeSettings(FieldExchange& fields) override;

  // What the user entered, kept even while a single row or column makes it irrelevant; read it
  // through SettingsInEffect when drawing.
  MarqueeSettings settings_;
  MarqueeShape shape_ = MarqueeShape::kRectangle;
};

class TLassoTool final : public TOutlineTool {
public:
  TLassoTool();

  ListItem Hint(const ModifierState& keys) const override;

  // Read when a tracker is made, so a change does not affect an outline already being drawn.
  LassoManner manner = LassoManner::kFreehand;

private:
  std::unique_ptr<TTracker> NewTracker(TImageView& view, const TMouseSampleReader& start,
                                       SelectionRequest request) override;
};

TMarqueeTool& GetMarqueeTool();
TLassoTool& GetLassoTool();

// The marquee and the lassos.
void InstallOutlineTools(Features& features);
