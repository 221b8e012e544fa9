#pragma once

#include <optional>
#include <string>
#include <vector>

#include "codes/framework/palettes.h"
#include "framework/views/view.h"
#include "graphics/ports/port_state.h"

class TCellIconView;

// A small icon at the left of a row, such as the eye.
struct RowIndicator {
  std::string name;     // for screen readers: "Show Sky"
  IconNumber icon = 0;  // 0 for none
  bool on = false;
  bool dimmed = false;
};

enum class RowSelection { kNone, kSelected, kTarget };
enum class RowSeparator { kPlain, kDashed, kNone };

struct RowSubItem {
  std::string name;
  bool selected = false;  // it gets a frame
};

struct ListRow {
  std::string text;
  TextFace face = kFacePlain;
  std::string mark = {};  // at the right: a shortcut
  RowSelection selection = RowSelection::kNone;
  RowSeparator separator = RowSeparator::kPlain;  // under it
  std::vector<RowIndicator> indicators = {};
  std::vector<RowSubItem> subItems = {};  // its thumbnails; ignored while they have no size
  bool selectable = true;
};

// A button of the icon strip.
struct IconCell {
  std::string name;
  IconNumber icon = 0;
  bool enabled = true;
};

// What was pressed.
struct RowPart {
  int row = 0;
  std::optional<int> subItem = {};  // none: the name

  friend bool operator==(const RowPart&, const RowPart&) = default;
};

struct RowDropTarget {
  enum class Kind { kRow, kCell, kDocument };

  Kind kind = Kind::kRow;
  int index = 0;  // of the cell, or the one that the dragged row would have afterwards
  TWindow* document = nullptr;

  friend bool operator==(const RowDropTarget&, const RowDropTarget&) = default;
};

// Rows of indicators, thumbnails and a name, in a scroller. It keeps nothing of what it shows: a subclass
// answers questions, and calls Refresh when the answers have changed. Only rows in sight are asked for.
// Everything counts from 0.
class TRowListView : public TView {
public:
  using TView::TView;

  void Refresh();
  void InvalidateRow(int row) { Invalidate(RowRect(row)); }
  void RevealRow(int row);

  int32_t RowHeight() const;
  LongRect RowRect(int row) const;
  LongRect IndicatorRect(int row, int column) const;
  LongRect SubItemRect(int row, int subItem) const;
  // What shows all rows and their whole names.
  LongPoint GetPreferredSize() const;

  void DoPostCreate() override;
  void DescribeParts(std::vector<platform::NamedPart>& parts) const override;
  void SetCursor(LongPoint point) override;

protected:
  virtual int RowCount() const = 0;
  virtual ListRow DescribeRow(int row) const = 0;
  virtual int IndicatorColumns() const { return 1; }
  // Of every thumbnail; zero for none.
  virtual LongPoint GetSubItemSize() const { return {}; }
  // Clipped to `box`. It must not make the hand wait: draw what there is, and invalidate the row later.
  virtual void DrawSubItem(GraphicsPort&, RowPart, const LongRect& /*box*/) {}
  virtual std::vector<IconCell> Cells() const { return {}; }

  // The list refreshes itself after each of these. A click counts when the button is released.
  virtual void ClickRow(RowPart, const platform::MouseEvent&) {}
  virtual void DoubleClickRow(RowPart) {}
  virtual void ClickCell(int /*cell*/, const platform::MouseEvent&) {}

  // At the press. True has ApplyIndicatorRange follow the pointer over the rows; the end is told either way.
  virtual bool ClickIndicator(int /*row*/, int /*column*/, const platform::MouseEvent&) { return false; }
  virtual void ApplyIndicatorRange(int /*firstRow*/, int /*row*/, int /*column*/) {}
  virtual void EndIndicatorTrack() {}

  virtual bool CanDrop(RowPart, const RowDropTarget&) const { return false; }
  virtual void DropRow(RowPart, const RowDropTarget&, const platform::MouseEvent& /*release*/) {}
  // A cell can be dragged too: onto a row, which is then the one under the pointer, or onto another cell.
  virtual bool CanDropCell(int /*cell*/, const RowDropTarget&) const { return false; }
  virtual void DropCell(int /*cell*/, const RowDropTarget&, const platform::MouseEvent& /*release*/) {}

  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override;
  LongRect ComputeFrameFromDeterminers(LongRect frame) const override;

  // From the press on; a `press` that is its own release stands for a key.
  void TrackIndicator(int row, int column, const platform::MouseEvent& press);

private:
  friend class TCellIconView;

  struct Drag {
    RowPart part;
    std::optional<RowDropTarget> target;
  };

  // The first that meets the area, and the one after the last.
  std::pair<int, int> RowsIn(const LongRect& area) const;
  int SubItemCount(const ListRow& content) const;
  int32_t TextLeft(const ListRow& content) const;
  void DrawRow(GraphicsPort& port, int row);
  void DrawSubItems(GraphicsPort& port, int row, const ListRow& content);
  void DrawInsertionMark(GraphicsPort& port) const;

  void PressRow(int row, LongPoint point, const platform::MouseEvent& event);
  void TrackRow(RowPart part, const platform::MouseEvent& press);
  bool CanBeDragged(RowPart part) const;
  void DragRow(RowPart part, const platform::MouseEvent& press, platform::MouseEvent event);
  std::optional<RowDropTarget> HitTest(LongPoint screenPoint, int dragRow) const;
  void ScrollToward(LongPoint screenPoint);
  void ShowDrag(std::optional<Drag> drag);

  TWeakRef<TCellIconView> strip_;
  std::optional<int> lastClickedRow_;
  std::optional<Drag> drag_;
};
