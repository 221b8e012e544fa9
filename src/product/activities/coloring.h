#pragma once

#include "graphics/colors/color_spec.h"
#include "product/activities/activity.h"

class TImageView;

// Paints on a layer of its own, which it makes when that is first needed, and which goes again if it is left
// without paint. All else is done to the photo.
class TQLWorkingLayerActivity : public TQLActivity {
public:
  TQLWorkingLayerActivity(const ActivityRow& row, ListItem layerName)
      : TQLActivity(row), layerName_(layerName) {}

  bool DoCommand(ButtonNumber button) override;
  void End() override;

private:
  bool NeedsSingleLayer() const override { return true; }
  void StepChanged(int from) override;
  bool HasPaint(const TImageView& view) const;
  void RemoveEmptyLayer() const;

  ListItem layerName_;
};

template <const ListItem& kLayerName>
std::unique_ptr<TQLActivity> MakeWorkingLayerActivity(const ActivityRow& row) {
  return std::make_unique<TQLWorkingLayerActivity>(row, kLayerName);
}

// The tone that is offered first.
ColorSpec Sepia();

// Tones the photo in one colour.
class TQLColorizeActivity : public TQLActivity {
public:
  using TQLActivity::TQLActivity;

  bool DoCommand(ButtonNumber button) override;
  void AdjustButton(PageButton& button) const override;

private:
  ColorSpec tone_ = Sepia();
};

// Tones the photo, and lets all around an oval fade into the same tone.
class TQLSoftEdgeActivity : public TQLWorkingLayerActivity {
public:
  explicit TQLSoftEdgeActivity(const ActivityRow& row);

  bool DoCommand(ButtonNumber button) override;
  void AdjustButton(PageButton& button) const override;

private:
  ColorSpec tone_ = Sepia();
  bool hasProposedEdge_ = false;
};

// Gives what is selected another colour and keeps its light and shade, as the brush does afterwards.
class TQLBrushActivity : public TQLActivity {
public:
  using TQLActivity::TQLActivity;

  bool DoCommand(ButtonNumber button) override;
  void AdjustButton(PageButton& button) const override;
  void End() override;

private:
  void StepChanged(int from) override;
  void MergeTouchUps();
};

// Fills a copy of what is selected, so that the eraser can bring the photo back.
class TQLSelectionToLayerActivity : public TQLActivity {
public:
  using TQLActivity::TQLActivity;

  bool DoCommand(ButtonNumber button) override;
  void AdjustButton(PageButton& button) const override;

private:
  void StepChanged(int from) override;
  bool NeedsSingleLayer() const override { return true; }

  bool hasFilled_ = false;
};
