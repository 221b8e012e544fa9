#include "tools/palette/mode_buttons.h"

#include "codes/layers/channels.h"
#include "codes/tools/palette.h"
#include "commands/selection/selection_channels.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"
#include "platform/frame.h"

namespace {

using platform::FrameLayout;

struct ScreenMode {
  FrameLayout layout = FrameLayout::kWindow;
};

FrameLayout CurrentLayout() {
  return GetFeatures().Shared<ScreenMode>().layout;
}

void SetScreenMode(FrameLayout layout) {
  GetFeatures().Shared<ScreenMode>().layout = layout;
  Application().Frame().SetFrameLayout(layout);
}

ToolSlot ScreenModeSlot(ListItem name, IconNumber icon, FrameLayout layout) {
  return {name, icon, layout == FrameLayout::kWindow || ActiveImageView(), layout == CurrentLayout(),
          [=](const platform::MouseEvent&) { SetScreenMode(layout); }};
}

void ClickQuickMask(const platform::MouseEvent& click) {
  TImageView& view = *ActiveImageView();
  if (!view.Document().HasQuickMask()) return PostEnterQuickMask(view);
  if (click.clicks == 2 && view.IsTargetChannel(view.Document().QuickMaskIndex())) {
    Application().DispatchMenuCommand(kCmdChannelOptions);
  }
}

}  // namespace

std::vector<ToolSlot> MaskModeSlots() {
  const TImageView* view = ActiveImageView();
  const bool isOn = view && view->Document().HasQuickMask();
  return {{kTextSelectionMode, kIconSelectionMode, view != nullptr, !isOn,
           [](const platform::MouseEvent&) { PostExitQuickMask(*ActiveImageView()); }},
          {kTextQuickMaskMode, kIconQuickMaskMode, view != nullptr, isOn, ClickQuickMask}};
}

std::vector<ToolSlot> ScreenModeSlots() {
  return {
      ScreenModeSlot(kTextWindowMode, kIconWindowMode, FrameLayout::kWindow),
      ScreenModeSlot(kTextFullScreenWithMenus, kIconFullScreenWithMenus, FrameLayout::kFullScreenWithMenus),
      ScreenModeSlot(kTextFullScreen, kIconFullScreen, FrameLayout::kFullScreen)};
}

void BringBackMenuBar() {
  if (CurrentLayout() == FrameLayout::kFullScreen) SetScreenMode(FrameLayout::kWindow);
}
