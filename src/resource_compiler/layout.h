#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "core/geometry.h"
#include "platform/look.h"

namespace resource_compiler {

enum class Arrangement {
  kColumn,
  kRow,
  kGrid,      // a column whose rows share the widths of their cells
  kScrolled,  // the children lie at the top left, and may be larger than the box
};

enum class Alignment { kStart, kCenter, kEnd, kFill };

inline constexpr LongPoint kGroupSpacing{platform::look::kGroupGap, platform::look::kGroupGap};

// A rectangle to be placed. It knows nothing of views.
struct Box {
  // What it asks of its parent.
  LongPoint leastSize;
  std::function<int(int width)> heightForWidth;                   // for text that wraps
  LongPoint spacing{platform::look::kGap, platform::look::kGap};  // the larger wish of two neighbours counts
  Alignment inColumn = Alignment::kFill;
  Alignment inRow = Alignment::kCenter;
  Alignment inCell = Alignment::kFill;  // from left to right
  bool grows = false;
  bool isSpace = false;    // has no gaps of its own
  bool isGridRow = false;  // its children are cells of its parent
  int span = 1;

  // How it treats its children.
  Arrangement arrangement = Arrangement::kColumn;
  LongRect margins;
  std::optional<int> gap;  // instead of their own spacing
  std::vector<Box> children;

  // Told the frame, in the coordinates of the outermost box.
  std::function<void(const LongRect& frame)> onPlaced;
  LongRect frame;
};

// Makes `root` as small as it can be, at the origin, and places all that it holds.
void LayOut(Box& root);

}  // namespace resource_compiler
