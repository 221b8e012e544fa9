#pragma once

#include <optional>

#include "framework/views/view.h"

// All brushes as a grid of pictures, each with its diameter. It sends kEventBrushChosen for a click on one.
class TBrushListView final : public TView {
public:
  using TView::TView;

  // An index of kBrushes.
  std::optional<int> GetChoice() const { return choice_; }
  void SetChoice(std::optional<int> index);
  // Without them all are shown hard, as they then paint.
  void SetSoftEdges(bool hasSoftEdges);

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override;
  void DescribeParts(std::vector<platform::NamedPart>& parts) const override;

private:
  LongRect CellRect(int index) const;

  std::optional<int> choice_;
  bool hasSoftEdges_ = true;
};
