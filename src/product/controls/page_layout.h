#pragma once

#include <string>
#include <vector>

#include "core/geometry.h"
#include "product/controls/page.h"

inline constexpr int kPageHeight = 72;
inline constexpr int kPageMargin = 16;

// The text stands left, the buttons right of it: in one row if there is room, else smaller in two, and at
// last without their icons.
struct PageArrangement {
  struct Line {
    std::string text;
    bool isPromise = false;
    LongRect box = {};
  };
  struct Button {
    LongRect box;
    LongRect ring;  // empty unless it is a choice
    LongRect icon;  // empty without one
    LongRect title;
  };

  LongRect icon;
  std::vector<Line> lines;
  std::vector<Button> buttons;
  bool isWhole = true;  // false where even that does not fit: the text is left out, and titles may be cut
};

PageArrangement LayOutPage(const Page& page, int width);
