#include "tools/palette/mode_buttons.h"

#include "codes/commands/fill.h"
#include "codes/layers/channels.h"
#include "codes/tools/palette.h"
#include "commands/selection/selection_channels.h"
#include "document/image/image_document.h"
#include "document/image/paint_colors.h"
#include "document/view/image_view.h"
#include "foundation/resources/resources.h"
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

// A double click asks for the quick mask's options; Alt turns round what its veil covers.
ToolSlot MaskModeSlot(ListItem name, IconNumber icon, bool isChosen, void (*postChange)(TImageView&)) {
  return {name, icon, ActiveImageView() != nullptr, isChosen, [=](const platform::MouseEvent& click) {
            if (click.modifiers.alt || (isChosen && click.clicks == 2)) {
              Application().DispatchMenuCommand(kCmdSetQuickMaskOptions, click.modifiers);
            }
            if (TImageView* view = ActiveImageView()) postChange(*view);
          }};
}

ToolSlot PaintColorSlot(ListItem name, ListItem prompt, PaintColor which) {
  const auto pick = [=](const platform::MouseEvent&) {
    if (const std::optional<ColorSpec> color = PickColor(GetIndexedString(prompt), GetPaintColor(which))) {
      PaintColors().SetPaintColor(which, *color);
    }
  };
  return {.name = name, .click = pick, .color = GetPaintColor(which).GetScreenRGB()};
}

}  // namespace

std::vector<ToolSlot> PaintColorSlots() {
  return {PaintColorSlot(kTextPaintColorSlot, kTextPickForeground, PaintColor::kForeground),
          PaintColorSlot(kTextBackgroundColorSlot, kTextPickBackground, PaintColor::kBackground)};
}

std::vector<ToolSlot> MaskModeSlots() {
  const TImageView* view = ActiveImageView();
  const bool isOn = view && view->Document().HasQuickMask();
  return {MaskModeSlot(kTextSelectionMode, kIconSelectionMode, !isOn, PostExitQuickMask),
          MaskModeSlot(kTextQuickMaskMode, kIconQuickMaskMode, isOn, PostEnterQuickMask)};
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
