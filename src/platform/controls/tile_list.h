#pragma once

#include "platform/controls/lists.h"

namespace platform {

// A list that shows each row as a large picture with the name below it, in as many columns as there is room
// for.
class TileList : public ListBox {
public:
  // No picture should be higher or wider than `side`.
  TileList(Selection selection, int side);

  // Empty for none, as at first: then the row's icon is shown.
  void SetPicture(int row, const Image& picture);

  struct RowRange {
    int first = 0;
    int end = 0;
  };
  RowRange RowsInSight() const;

  // Other rows may have come into sight.
  std::function<void()> onScroll;
};

}  // namespace platform
