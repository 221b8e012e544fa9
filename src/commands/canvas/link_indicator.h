#pragma once

#include "framework/views/view.h"

// A bracket beside a column of three equal rows, which joins those whose values follow each other.
class TLinkIndicator : public TView {
public:
  using TView::TView;

  // From the top. One row alone shows nothing.
  void SetLinkedRows(int count);

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;

private:
  int linkedRows_ = 1;
};
