/*
 * Shows the magnification, the size and the arrange buttons of one view from copies of their
 * state. Describe and FollowCommands refresh those copies and repaint only when something differs.
 * Drawing, hovering, clicking and the description of parts share the same rectangle methods, so
 * what is seen is also what is hit. Until Describe has supplied a view, there are no arrange
 * buttons and clicks on the magnification do nothing.
 */
#include "document/view/top_bar.h"

#include <utility>

#include "codes/document.h"
#include "codes/document/arrange.h"
#include "codes/document/view.h"
#include "document/image/image_document.h"
#include "document/shapes/path_list.h"
#include "document/view/image_window.h"
#include "foundation/resources/resources.h"
#include "foundation/services.h"
#include "framework/application/application_base.h"
#include "framework/menus/menu_commands.h"
#include "framework/palettes/palette_drawing.h"
#include "framework/windows/alert.h"
#include "graphics/drawing/drawing.h"
#include "graphics/text/text.h"
#include "platform/look.h"
#include "platform/menu.h"

namespace look = platform::look;

namespace {

constexpr LongPoint kTextStart = {16, 11};  // of the baseline, under the start of the window's title
constexpr int32_t kArrowWidth = 16;
// Negative numbers reduce, so -2 is 1:2. The menu is built in this order, and the index chosen in
// it is looked up here.
constexpr int kOfferedMagnifications[] = {-16, -8, -4, -3, -2, 1, 2, 4, 8, 16};

struct ArrangeButton {
  CommandNumber command;
  IconNumber icon;
};

// From left to right. The entries of canArrange_ and the button numbers used throughout go by this
// order.
constexpr ArrangeButton kArrangeButtons[] = {{kCmdSendToBack, kIconSendToBack},
                                             {kCmdSendBackward, kIconSendBackward},
                                             {kCmdBringForward, kIconBringForward},
                                             {kCmdBringToFront, kIconBringToFront}};
constexpr LongPoint kArrangeButtonSize = {20, 22};
constexpr int32_t kNarrowestBarWithButtons = 290;

std::string NameOfButton(size_t button) {
  return GetServices().commandText(kArrangeButtons[button].command);
}

std::string PercentText(int magnification) {
  return ExpandParamText(GetString(kStringMagnification),
                         {std::to_string(MagnificationPercent(magnification))});
}

}  // namespace

void TTopBar::Describe(TImageView& view) {
  using std::to_string;
  // Set before the early return, so that another view with the same texts is still taken over.
  view_ = &view;
  std::string magnification = PercentText(view.Magnification());
  std::string size = ExpandParamText(GetString(kStringSizeInPixels), {to_string(view.ShownPart().Width()),
                                                                      to_string(view.ShownPart().Height())});
  if (magnification == magnification_ && size == size_) return;
  magnification_ = std::move(magnification);
  size_ = std::move(size);
  InvalidateAll();
}

void TTopBar::FollowCommands() {
  std::vector<bool> canArrange;
  if (view_ &&
      (view_->Document().ImageData()->Layers().size() > 1 || PathsOf(view_->Document()).size() > 1)) {
    // With a single layer and at most one path the list stays empty, which means no buttons at
    // all. If the view is not the active one, they are there but dimmed.
    for (const ArrangeButton& button : kArrangeButtons)
      canArrange.push_back(view_ == ActiveImageView() && IsCommandEnabled(button.command));
  }
  // Comparing the lists also notices a change of length, when the buttons come or go.
  if (std::exchange(canArrange_, canArrange) != canArrange) InvalidateAll();
}

void TTopBar::Draw(GraphicsPort& port, const LongRect& area) {
  FillRectSolid(port, area, ToRGB16Color(look::kPanel));
  FillRectSolid(port, {kHeight - 1, 0, kHeight, Size().h}, ToRGB16Color(look::kLine));
  SetPortTextStyle(port, {.font = kSmallFont, .color = ToRGB16Color(look::kSoft)});
  MovePenTo(port, kTextStart);
  DrawTextRun(port, magnification_);
  // The size is placed after the magnification's button, so it shifts as that text grows or
  // shrinks.
  const int32_t end = MagnificationButton().right;
  MovePenTo(port, {kTextStart.v, end + look::kGap});
  DrawTextRun(port, size_);
  DrawSmallIcon(port, kIconMagnificationArrow, {0, end - kArrowWidth, kHeight, end}, look::kSoft);

  for (size_t button = 0; button < canArrange_.size(); ++button) {
    using enum ToolButtonState;
    // Dimmed wins over hovered. An empty hovered_ equals no button number.
    const ToolButtonState state = !canArrange_[button] ? kDimmed : hovered_ == button ? kHovered : kPlain;
    const LongRect box = ArrangeButtonRect(button);
    if (!box.IsEmpty()) DrawToolButton(port, kArrangeButtons[button].icon, box, state);
  }
}

LongRect TTopBar::ArrangeButtonRect(size_t button) const {
  if (Size().h < kNarrowestBarWithButtons) return {};
  // Counted from the right edge, so the buttons stay there as the window is resized: button 0
  // begins 4 * 22 = 88 pixels before the margin, button 3 only 22. On a narrow bar the rectangle
  // is empty, is not drawn and contains no point.
  const auto fromRight = static_cast<int32_t>(std::size(kArrangeButtons) - button);
  return LongRect::At({1, Size().h - look::kGap / 2 - fromRight * kArrangeButtonSize.h}, kArrangeButtonSize);
}

std::optional<size_t> TTopBar::ArrangeButtonAt(LongPoint point) const {
  for (size_t button = 0; button < canArrange_.size(); ++button) {
    if (ArrangeButtonRect(button).ContainsPoint(point)) return button;
  }
  return std::nullopt;
}

LongRect TTopBar::MagnificationButton() const {
  return {0, 0, kHeight, kTextStart.h + MeasureLabel(magnification_) + kArrowWidth};
}

void TTopBar::DescribeParts(std::vector<platform::NamedPart>& parts) const {
  parts.push_back({.name = GetString(kStringMagnificationButton),
                   .bounds = MagnificationButton(),
                   .value = magnification_});
  for (size_t button = 0; button < canArrange_.size(); ++button) {
    parts.push_back(
        {.name = NameOfButton(button), .bounds = ArrangeButtonRect(button), .enabled = canArrange_[button]});
  }
}

void TTopBar::DoMouseOver(LongPoint point, HoverPhase phase) {
  const auto button = phase == HoverPhase::kLeave ? std::nullopt : ArrangeButtonAt(point);
  // Moves within one button end here, so the tip and the picture change only on crossing a border.
  if (std::exchange(hovered_, button) == button) return;
  GetWindow()->PlatformWindow().SetContentTip(button ? NameOfButton(*button) : "");
  InvalidateAll();
}

void TTopBar::DoMouseCommand(LongPoint point, const platform::MouseEvent&) {
  if (view_ && MagnificationButton().ContainsPoint(point)) return OfferMagnifications();
  if (const auto button = ArrangeButtonAt(point))
    Application().DispatchMenuCommand(kArrangeButtons[*button].command);
}

// Needs a view, which DoMouseCommand has checked.
void TTopBar::OfferMagnifications() {
  platform::Menu menu;
  for (const int magnification : kOfferedMagnifications) {
    platform::MenuItem& item = menu.items.emplace_back();
    item.text = PercentText(magnification);
    item.checked = magnification == view_->Magnification();
  }
  // The view may go while the menu is open. After the menu closes, this local reference is used
  // instead of view_, and no member of the bar is touched.
  const TWeakRef<TImageView> view(view_);
  const auto choice = platform::PopUpMenu(menu, MagnificationButton() + LocalToScreenPoint({}));
  if (choice && view)
    view->SetMagnification(kOfferedMagnifications[choice->index], view->ImageWindow().SizingToRefit());
}
