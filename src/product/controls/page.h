#pragma once

#include <optional>
#include <string>
#include <vector>

#include "codes/product/types.h"
#include "graphics/colors/color.h"

struct PageButton {
  ButtonNumber number = 0;
  std::string title;
  std::string help;
  IconNumber icon = 0;
  bool startsActivity = false;
  bool isDefault = false;  // one that its page is there for
  bool isChoice = false;   // one of several answers, with a ring that is filled when it is `lit`
  bool standsOut = false;  // the obvious next thing to do
  bool dimmed = false;
  bool lit = false;                      // the tool in hand, or a choice that was made
  std::optional<RGB16Color> patch = {};  // of a colour button, in the place of its icon

  friend bool operator==(const PageButton&, const PageButton&) = default;
};

// What the strip shows under one tab.
struct Page {
  std::string title;
  std::string text;
  std::vector<PageButton> buttons;
  // Of an activity's first page.
  std::string promise = {};
  IconNumber icon = 0;
  // Stands in the place of the texts for a while. The buttons stay where they are.
  std::string advice = {};

  friend bool operator==(const Page&, const Page&) = default;
};

// With all its buttons, whether they work or not. Both fail when there is no such resource.
Page ReadPage(PageNumber number);
// That page under the activity's title, with its icon and its promise.
Page ReadFirstPage(ButtonNumber activity, PageNumber number);
std::vector<PageNumber> ReadSteps(ButtonNumber activity);
