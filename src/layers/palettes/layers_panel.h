#pragma once

#include <optional>
#include <vector>

#include "layers/palettes/photo_list_view.h"

// A row for each layer, the top one first, and one for the floating image right above the target's.
class TLayerListView : public TPhotoListView {
public:
  using TPhotoListView::TPhotoListView;

private:
  enum Cell { kNewCell, kTrashCell };
  enum SubItem { kPicture, kMask };

  // What is shown: layers_panel.cpp

  static const TImageData& Image();
  static std::optional<int> FloatingRow();
  // For the floating row, the layer that it floats over.
  static int LayerAt(int row);
  static bool CanDeleteRow(int row);
  // The base of its group, if that is hidden and so hides the layer.
  static std::optional<int> HiddenBaseOf(int layer);
  static bool IsEyeDimmed(int layer);

  int RowCount() const override;
  int CurrentRow() const override;
  ListRow DescribeRow(int row) const override;
  std::vector<ThumbnailSubject> SubjectsOfRow(int row) const override;
  std::vector<IconCell> Cells() const override;

  // What the mouse does: layers_panel_mouse.cpp

  static void ClickThumbnail(int layer, int subItem, platform::Modifiers held);
  static bool CanMoveRow(int from, int to);
  static int LayerUnderMovedFloat(int to);

  void ClickRow(RowPart part, const platform::MouseEvent& event) override;
  void DoubleClickRow(RowPart part) override;
  void ClickCell(int cell, const platform::MouseEvent& event) override;
  bool ClickIndicator(int row, int column, const platform::MouseEvent& event) override;
  void ApplyIndicatorRange(int firstRow, int row, int column) override;
  void EndIndicatorTrack() override;
  bool CanDrop(RowPart part, const RowDropTarget& target) const override;
  void DropRow(RowPart part, const RowDropTarget& target, const platform::MouseEvent& release) override;

  // Of each layer, while the mouse is down in the column of eyes; the photo follows at the release.
  std::vector<bool> trackedEyes_;
};

void InstallLayersPalette(Features& features);
