#pragma once

#include <string>
#include <vector>

#include "product/controls/button_bar.h"

struct PageTab {
  enum class State {
    kPlain,
    kCurrent,
    kNext,     // the step to take: it is the activity's only Next button
    kOff,      // it refuses a click
    kHeading,  // of a page that has no others beside it
  };

  std::string title;
  State state = State::kPlain;
  int step = 0;         // its number, if it is one
  bool isDone = false;  // it bears a tick
  std::string help = {};

  friend bool operator==(const PageTab&, const PageTab&) = default;
};

// The tabs along the top of the strip: the pages of a section, or the steps of an activity.
class TQLPaletteTitle : public TQLButtonBar {
public:
  static constexpr int kHeight = 36;

  using TQLButtonBar::TQLButtonBar;

  void SetTabs(std::vector<PageTab> tabs);

private:
  std::vector<Button> LayOutButtons() override;
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DrawButton(GraphicsPort& port, int index, Touch touch) const override;
  int WidthOf(const PageTab& tab) const;
  bool HasDisc(const PageTab& tab) const { return hasDiscs_ && (tab.step != 0 || tab.isDone); }

  std::vector<PageTab> tabs_;
  bool hasDiscs_ = true;  // they are the first to go when the tabs do not fit
};
