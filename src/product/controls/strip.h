#pragma once

#include "framework/windows/window.h"
#include "product/controls/page_layout.h"
#include "product/controls/page_tabs.h"

// Shows one page: its text and its buttons.
class TQLGenericPanel : public TQLButtonBar {
public:
  using TQLButtonBar::TQLButtonBar;

  const Page& ShownPage() const { return page_; }
  void ShowPage(Page page);

private:
  std::vector<Button> LayOutButtons() override;
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DrawButton(GraphicsPort& port, int index, Touch touch) const override;
  void DescribeParts(std::vector<platform::NamedPart>& parts) const override;

  Page page_;
  PageArrangement layout_;
};

// The strip above the work area. It is as high for every page, so a photo never has to move.
class TQLPalette : public TWindow {
public:
  TQLPalette();

  TQLPaletteTitle& Tabs() { return tabs_; }
  TQLGenericPanel& Panel() { return panel_; }

private:
  template <typename Bar>
  Bar& AddBar(int top, int height);

  TQLPaletteTitle& tabs_;
  TQLGenericPanel& panel_;
};
