/*
 * Sets up sample panels with a small working row list. The resource text describes the views,
 * InstallSamplePanels registers the list class and adds the panels, and TSampleListView answers
 * the questions of TRowListView from its `rows`. Clicks and drops change `rows` directly, and the
 * next DescribeRow shows the result.
 */
#include "framework/palettes/testing/sample_panels.h"

#include <algorithm>

#include "framework/features/features.h"
#include "framework/palettes/palette_manager.h"
#include "framework/views/view_registry.h"
#include "graphics/drawing/pictures.h"

// The numbers and four-letter codes here must agree with those in InstallSamplePanels, and the
// class name with the one registered there.
const std::string_view kSamplePanelResources = R"(
  class TSampleListView : TRowListView
  view 30000 TPalettePanel 'rows' gap=0 {
    TScroller v-bar width=226 height=160 h-size=relative v-size=relative { TSampleListView 'list' }
    TCellIconView 'ibar' height=30 align=fill
  }
  view 30001 TPalettePanel 'also' margin=8 { TCheckBox "Smooth the edges" width=224 }
  view 30002 TPalettePanel 'form' margin=8 {
    row { TStaticText "Size:"; TFixedPoint 'size' chars=4; TButton "Apply" }
    TAnglePicker 'angl' width=48 height=48
  }
  menu 30000 "Rows" popup { item 30003 "Add a Row" help="Adds a row." }
)";

void InstallSamplePanels(Features& features) {
  // Comes before the panels are added, since the view 30000 names this class.
  RegisterClass<TSampleListView>("TSampleListView");
  TPalettePanel& panel = AddPanel(features, {.view = 30000,
                                             .title = kTextLayersPanel,
                                             .command = kCmdShowSampleRows,
                                             .popoutMenu = 30000,
                                             .section = "rows"_code,
                                             .resizable = true});
  AddPanel(features,
           {.view = 30001, .title = kTextChannelsPanel, .section = "also"_code, .joins = "rows"_code});
  AddPanel(features,
           {.view = 30002, .title = kTextInfoPanel, .command = kCmdShowSampleForm, .section = "form"_code});

  features.Commands().Add(kCmdAddSampleRow, kAlways,
                          [&list = panel.RequireSubView<TSampleListView>("list"_code)] {
                            list.rows.push_back({"From the menu"});
                            // Needed here because the list refreshes itself only after its own
                            // clicks and drops.
                            list.Refresh();
                          });
}

ListRow TSampleListView::DescribeRow(int row) const {
  const auto& [name, shown] = rows.at(row);
  return {.text = name,
          .selection = row == selected ? RowSelection::kTarget : RowSelection::kNone,
          .indicators = {{"Show " + name, shown ? kIconRowShown : kIconRowHidden, shown}},
          .subItems = {{"Picture of " + name, row == selected}}};
}

void TSampleListView::DrawSubItem(GraphicsPort& port, RowPart, const LongRect& box) {
  ++thumbnailsDrawn;
  DrawPicture(port, GetPictureResource(kPictureSmallThumbnail).value(), box);
}

std::vector<IconCell> TSampleListView::Cells() const {
  return {{"New row", kIconNewRow}, {"Delete row", kIconDeleteRow, canDelete}};
}

void TSampleListView::ClickCell(int, const platform::MouseEvent&) {
  rows.push_back({"New"});
}

bool TSampleListView::ClickIndicator(int row, int, const platform::MouseEvent&) {
  rows.at(row).shown = !rows.at(row).shown;
  // True lets the drag go on to ApplyIndicatorRange over further rows.
  return true;
}

void TSampleListView::ApplyIndicatorRange(int firstRow, int row, int) {
  // Works upward as well as downward. Every row takes the state of the first, which ClickIndicator
  // has just switched; rows the pointer has left again are not set back.
  for (int at = std::min(firstRow, row); at <= std::max(firstRow, row); ++at) {
    rows.at(at).shown = rows.at(firstRow).shown;
  }
}

bool TSampleListView::CanDrop(RowPart, const RowDropTarget& target) const {
  // Accepts any place among the rows, but of the cells only number 1, "Delete row".
  return target.kind == RowDropTarget::Kind::kRow || target == RowDropTarget{RowDropTarget::Kind::kCell, 1};
}

void TSampleListView::DropRow(RowPart part, const RowDropTarget& target, const platform::MouseEvent&) {
  // A copy, because erase would leave a reference pointing at another row.
  const Row moved = rows.at(part.row);
  rows.erase(rows.begin() + part.row);
  // The index already counts without the dragged row, so it needs no correction: moving A of A, B,
  // C to 2 leaves B, C and then gives B, C, A. Dropped on the cell, the row is not put back and so
  // is deleted.
  if (target.kind == RowDropTarget::Kind::kRow) rows.insert(rows.begin() + target.index, moved);
}
