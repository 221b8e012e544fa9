#pragma once

#include <optional>
#include <vector>

#include "framework/controls/color_controls.h"
#include "graphics/colors/color_spec.h"

// Colours in rows of sixteen squares. It sends kEventListColorChosen for each one that a press or a drag
// selects, and kEventListColorReleased if the button comes up over one.
class TColorListView : public TView, public ShowsColors {
public:
  using TView::TView;

  const std::vector<RGB8>& Colors() const { return colors_; }
  void SetColors(std::vector<RGB8> colors);
  // Lets a click with Ctrl delete a colour, which sends kEventListColorDeleted.
  void AllowDeleting() { allowsDeleting_ = true; }

  std::optional<RGB8> SelectedColor() const;
  // The first that is the same, unless the selected one is; else none.
  void SelectColor(RGB8 color);
  void SelectOrAddColor(RGB8 color);
  // One must be selected.
  void ReplaceSelected(RGB8 color);
  void DeleteSelected();

  std::optional<RGB16Color> ColorAt(LongPoint point) const override;
  void SetCursor(LongPoint point) override;
  void TrackMousePhase(const TrackStep& step) override;

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DescribeParts(std::vector<platform::NamedPart>& parts) const override;
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override;

private:
  LongRect CellRect(size_t index) const;
  std::optional<size_t> IndexAt(LongPoint point) const;
  void SetSelectedIndex(std::optional<size_t> index);

  std::vector<RGB8> colors_;
  std::optional<size_t> selected_;
  bool allowsDeleting_ = false;
};
