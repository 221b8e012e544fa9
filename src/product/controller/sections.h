#pragma once

#include <span>
#include <vector>

#include "product/controls/page.h"

// A row of tabs that a button brings into the strip.
struct Section {
  enum class Kind {
    kActivities,  // a button starts the activity of its number, if there is one
    kTools,       // every button acts at once, and the menus are the full ones
    kReading,     // its pages are shown for their text, even if none of their buttons works
  };

  ButtonNumber button;
  Kind kind;
  std::vector<PageNumber> pages;
  // Only of one that is not in the column: which is lit meanwhile, and where its last tab, Close, leads.
  ButtonNumber litInColumn = 0;
  ButtonNumber closesTo = 0;
};

std::span<const Section> AllSections();
// Null for any other button.
const Section* FindSection(ButtonNumber button);

// Whether what the button starts is there: a section, an activity or a command.
bool IsOffered(const PageButton& button);
// Without the buttons that are not.
Page OfferedPage(PageNumber number);
// Without the pages that this leaves nothing to do on.
std::vector<Page> OfferedPages(const Section& section);
