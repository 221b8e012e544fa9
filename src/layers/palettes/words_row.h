#pragma once

#include "layers/palettes/photo_list_view.h"

// One row for all words of the photo, with the eye that hides them. It stands above the list of layers, and
// takes its room from that only while there are words.
class TLayerRealTextView : public TPhotoListView {
public:
  using TPhotoListView::TPhotoListView;

  void DoPostCreate() override;

private:
  int RowCount() const override;
  int CurrentRow() const override { return 0; }
  ListRow DescribeRow(int row) const override;
  std::vector<ThumbnailSubject> SubjectsOfRow(int) const override { return {}; }
  void DrawSubItem(GraphicsPort& port, RowPart part, const LongRect& box) override;
  bool ClickIndicator(int row, int column, const platform::MouseEvent& event) override;

  void FollowWordsOfActivePhoto();
  void ShowWords();

  Connection switching_;
  Connection changing_;
};
