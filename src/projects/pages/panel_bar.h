#pragma once

#include <vector>

#include "document/image/project_pages.h"
#include "product/controls/button_bar.h"

class TImageView;

// The buttons beside a card, one for each of its sides. It keeps the view on the side that is current, which
// is the same in all windows of the card.
class TProjectPanelBar : public TQLButtonBar {
public:
  explicit TProjectPanelBar(TImageView& view);

private:
  std::vector<Button> LayOutButtons() override;
  void DrawButton(GraphicsPort& port, int index, Touch touch) const override;
  void Choose(int index) const;
  void FollowDocument();

  TImageView& view_;
  TProjectPageList shown_;
  std::vector<Connection> connections_;
};
