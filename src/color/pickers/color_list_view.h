#pragma once

#include <optional>
#include <string>
#include <vector>

#include "framework/controls/color_controls.h"
#include "graphics/colors/color_spec.h"
#include "platform/controls/buttons.h"

// Colours in rows of sixteen squares. It sends kEventListColorChosen for each one that a press or a drag
// selects, and kEventListColorReleased if the button comes up over one. The arrow keys move a ring from
// square to square, and Enter or the space bar does what a click does.
class TColorListView : public TControlHost<TView>, public ShowsColors {
public:
  explicit TColorListView(ViewRecord& record);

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
  void SyncPlatformControls() override;

private:
  LongRect CellRect(size_t index) const;
  std::optional<size_t> IndexAt(LongPoint point) const;
  void SetSelectedIndex(std::optional<size_t> index);
  bool MoveRing(const platform::KeyEvent& key);
  void PressAtRing();
  std::string NameOf(size_t index) const;

  std::vector<RGB8> colors_;
  std::optional<size_t> selected_;
  bool allowsDeleting_ = false;
  platform::KeyboardButton& ring_;
  size_t ringIndex_ = 0;
};
