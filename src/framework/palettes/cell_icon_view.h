#pragma once

#include <optional>
#include <vector>

#include "core/signal.h"
#include "framework/palettes/palette_drawing.h"
#include "framework/palettes/row_list_view.h"

// The strip of buttons under a row list, on which rows can also be dropped. It serves the view 'list' of its
// superview, which says what the cells are and do, and it stays at the superview's bottom.
class TCellIconView : public TView {
public:
  using TView::TView;

  LongRect CellRect(int cell) const;
  std::optional<int> CellAt(LongPoint point) const;

  void DoPostCreate() override;
  bool WantsHover() const override { return true; }
  void DoMouseOver(LongPoint point, HoverPhase phase) override;
  void DescribeParts(std::vector<platform::NamedPart>& parts) const override;
  void SetCursor(LongPoint point) override;

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override;
  void SuperViewResized(LongPoint oldSize, LongPoint newSize) override;

private:
  std::vector<IconCell> Cells() const { return list_ ? list_->Cells() : std::vector<IconCell>(); }
  ToolButtonState StateOf(int index, const IconCell& cell) const;
  std::optional<RowDropTarget> DropTargetAt(int cell, LongPoint screenPoint) const;

  // What enables a cell may change without a change of the list, as an activity that ends.
  void FollowMenus();

  TWeakRef<TRowListView> list_;
  std::vector<bool> drawnEnabled_;
  Connection menusSetUp_;
  std::optional<int> hovered_;
  std::optional<int> pressed_;
};
