/*
 * Builds the rows of buttons for the paint colors, the quick mask and the screen mode. Each slot
 * is a snapshot: whether it is enabled or chosen, and its color, are read when the row is made, so
 * the rows must be made again after a change. The click functions run later and look up the active
 * view or the paint color afresh.
 */
#include "tools/palette/mode_buttons.h"

#include "codes/commands/fill.h"
#include "codes/layers/channels.h"
#include "codes/tools/palette.h"
#include "commands/selection/selection_channels.h"
#include "document/image/image_document.h"
#include "document/image/paint_colors.h"
#include "document/view/image_window.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "platform/frame.h"

namespace {

using platform::FrameLayout;

void SetScreenMode(FrameLayout layout) {
  Application().Frame().SetFrameLayout(layout);
  // The windows of all photos are redrawn, not just the active one.
  for (const TImageView* view : AllImageViews()) view->ImageWindow().InvalidateAll();
}

ToolSlot ScreenModeSlot(ListItem name, IconNumber icon, FrameLayout layout) {
  // The window mode stays enabled without a photo, so that a full screen can be left after the
  // last one is closed.
  return {name, icon, layout == FrameLayout::kWindow || ActiveImageView(),
          layout == Application().Frame().Layout(),
          [=](const platform::MouseEvent&) { SetScreenMode(layout); }};
}

// A double click asks for the quick mask's options; Alt turns round what its veil covers.
ToolSlot MaskModeSlot(ListItem name, IconNumber icon, bool isChosen, void (*postChange)(TImageView&)) {
  return {name, icon, ActiveImageView() != nullptr, isChosen, [=](const platform::MouseEvent& click) {
            // A double click counts only on the mode that was already chosen when the slot was
            // made. The modifiers go along, so the command can tell Alt from a double click.
            if (click.modifiers.alt || (isChosen && click.clicks == 2)) {
              Application().DispatchMenuCommand(kCmdSetQuickMaskOptions, click.modifiers);
            }
            // The view is looked up after the options command, and the mode is posted in addition
            // to it, not in its place.
            if (TImageView* view = ActiveImageView()) postChange(*view);
          }};
}

ToolSlot PaintColorSlot(ListItem name, ListItem prompt, PaintColor which) {
  const auto pick = [=](const platform::MouseEvent&) {
    // No color comes back if none is picked, and the paint color then stays as it is.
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
  // Without a photo the selection mode is shown as chosen, though both buttons are disabled.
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
  // A full screen with menus is left alone, as the menus still offer a way out.
  if (Application().Frame().Layout() == FrameLayout::kFullScreen) SetScreenMode(FrameLayout::kWindow);
}
