#pragma once

#include <vector>

#include "framework/windows/window.h"
#include "product/controls/button_bar.h"
#include "product/controls/page.h"

// The big buttons of the sections, one above the other.
class TQLSectionButtons : public TQLButtonBar {
public:
  using TQLButtonBar::TQLButtonBar;

  const std::vector<PageButton>& Sections() const { return sections_; }
  void SetSections(std::vector<PageButton> sections);

private:
  std::vector<Button> LayOutButtons() override;
  void DrawButton(GraphicsPort& port, int index, Touch touch) const override;

  std::vector<PageButton> sections_;
};

// The column at the left of the frame.
class TQLMainButtonPalette : public TWindow {
public:
  TQLMainButtonPalette();

  TQLSectionButtons& Buttons() { return buttons_; }

private:
  TQLSectionButtons& buttons_;
};
