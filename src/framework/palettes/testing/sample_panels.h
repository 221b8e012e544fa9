#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "framework/palettes/row_list_view.h"

class Features;

// Three panels: 'rows' (resizable, with a list and a menu), 'also', which joins it, and 'form' with a field.
extern const std::string_view kSamplePanelResources;
void InstallSamplePanels(Features& features);

inline constexpr CommandNumber kCmdShowSampleRows = 30001;
inline constexpr CommandNumber kCmdShowSampleForm = 30002;
inline constexpr CommandNumber kCmdAddSampleRow = 30003;

// Its rows can be hidden, reordered and dropped on the second cell, which deletes them.
class TSampleListView : public TRowListView {
public:
  struct Row {
    std::string name;
    bool shown = true;
  };

  using TRowListView::TRowListView;

  std::vector<Row> rows = {{"Happy summer"}, {"Photo"}, {"Paper", false}};
  int selected = 1;
  bool canDelete = false;
  int doubleClicks = 0;
  int thumbnailsDrawn = 0;

protected:
  int RowCount() const override { return static_cast<int>(rows.size()); }
  ListRow DescribeRow(int row) const override;
  LongPoint GetSubItemSize() const override { return {24, 32}; }
  void DrawSubItem(GraphicsPort& port, RowPart part, const LongRect& box) override;
  std::vector<IconCell> Cells() const override;

  void ClickRow(RowPart part, const platform::MouseEvent&) override { selected = part.row; }
  void DoubleClickRow(RowPart) override { ++doubleClicks; }
  void ClickCell(int cell, const platform::MouseEvent&) override;
  bool ClickIndicator(int row, int column, const platform::MouseEvent&) override;
  void ApplyIndicatorRange(int firstRow, int row, int column) override;
  bool CanDrop(RowPart part, const RowDropTarget& target) const override;
  void DropRow(RowPart part, const RowDropTarget& target, const platform::MouseEvent&) override;
};
