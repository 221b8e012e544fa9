#pragma once

#include <optional>
#include <string>
#include <vector>

#include "codes/types.h"
#include "core/signal.h"
#include "framework/views/view.h"

class TFloatPalette;
class TPalettePanel;

// The top of a palette: a tab for each page, and the buttons for the page's menu, for zooming and for
// closing. The window's own top border is the upper rim of it.
class TPaletteTitle : public TView {
public:
  static constexpr int32_t kHeight = 24;
  // Without the lower rim and the line under it, for a palette that shows nothing else.
  static constexpr int32_t kBareHeight = 18;

  explicit TPaletteTitle(TFloatPalette& palette);

  bool WantsHover() const override { return true; }
  void DoMouseOver(LongPoint point, HoverPhase phase) override;
  void DescribeParts(std::vector<platform::NamedPart>& parts) const override;

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override;

private:
  enum class Action { kClose, kZoom, kMenu };

  struct Button {
    Action action;
    IconNumber icon;
    ListItem name;
    LongRect box = {};
  };

  struct Tab {
    TPalettePanel* page;
    LongRect box;
  };

  // From right to left.
  std::vector<Button> Buttons() const;
  std::optional<Button> ButtonAt(LongPoint point) const;
  std::string NameOf(const Button& button) const;
  std::vector<Tab> ComputeTabs() const;

  void DrawTab(GraphicsPort& port, const Tab& tab) const;
  void PressButton(const Button& button);
  void PopUpPanelMenu(const LongRect& anchor);
  void PressTab(TPalettePanel& page, const platform::MouseEvent& press);

  // What the palette shows may have got longer or shorter, and with it what a press would do.
  void FollowMenus();

  TFloatPalette& palette_;
  IconNumber drawnZoomIcon_ = 0;
  Connection menusSetUp_;
  std::optional<Action> hovered_;
  std::optional<Action> pressed_;
};
