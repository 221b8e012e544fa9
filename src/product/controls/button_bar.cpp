/*
 * Runs a set of buttons whose places and looks a derived class supplies. LayOutButtons fills one
 * list, and drawing, hit testing, help texts and the parts named to the platform work from it. The
 * hovered, held and focused buttons are kept as indexes into that list, so the hovered and focused
 * ones are checked again after a new layout. A click runs its own loop until the mouse button is
 * up, and then emits the index.
 */
#include "product/controls/button_bar.h"

#include <utility>

#include "framework/windows/window.h"
#include "graphics/drawing/drawing.h"
#include "graphics/drawing/smooth_shapes.h"
#include "platform/look.h"
#include "shell/main_frame.h"

namespace look = platform::look;

void TQLButtonBar::Rearrange() {
  buttons_ = LayOutButtons();
  // An empty optional compares less than a number, so it passes here untouched. With three
  // buttons, index 2 stays and 3 is dropped.
  if (hovered_ >= std::ssize(buttons_)) hovered_.reset();
  if (focused_ >= std::ssize(buttons_)) focused_.reset();
  InvalidateAll();
}

void TQLButtonBar::SetFrame(const LongRect& frame) {
  // Compared before the base class takes over the new frame; the layout comes after that, since it
  // is made for the view's present size.
  const bool isResized = frame.Size() != Size();
  TView::SetFrame(frame);
  if (isResized) Rearrange();
}

void TQLButtonBar::FocusButton(std::optional<int> index) {
  if (std::exchange(focused_, index) == index) return;
  Explain(index);
  InvalidateAll();
}

std::optional<int> TQLButtonBar::ButtonAt(LongPoint point) const {
  for (int index = 0; index < std::ssize(buttons_); ++index) {
    if (buttons_[index].part.bounds.ContainsPoint(point)) return index;
  }
  return std::nullopt;
}

TQLButtonBar::Touch TQLButtonBar::TouchOf(int index) const {
  if (!buttons_[index].part.enabled) return Touch::kNone;
  if (held_ == index) return Touch::kPressed;
  return hovered_ == index ? Touch::kHovered : Touch::kNone;
}

void TQLButtonBar::Explain(std::optional<int> index) const {
  const std::string help = index ? buttons_[*index].help : "";
  GetWindow()->PlatformWindow().SetContentTip(help);
  if (TStatusLine* line = GetStatusLine()) line->ShowMenuHelpText(help);
}

void TQLButtonBar::Draw(GraphicsPort& port, const LongRect& area) {
  FillRectSolid(port, area, ToRGB16Color(look::kPanel));
  if (focused_) {
    constexpr int kRing = look::kFocusRingWidth;
    const LongRect& box = buttons_[*focused_].part.bounds;
    // The panel colour painted over this leaves a ring kRing wide, one pixel away from the button.
    FillRoundedRect(port, box.InsetByPoint({-kRing - 1, -kRing - 1}), look::kButtonCorner + kRing + 1,
                    ToRGB16Color(look::kAccent));
    FillRoundedRect(port, box.InsetByPoint({-1, -1}), look::kButtonCorner + 1, ToRGB16Color(look::kPanel));
  }
  for (int index = 0; index < std::ssize(buttons_); ++index) DrawButton(port, index, TouchOf(index));
}

void TQLButtonBar::DescribeParts(std::vector<platform::NamedPart>& parts) const {
  for (const Button& button : buttons_) parts.push_back(button.part);
}

void TQLButtonBar::DoMouseOver(LongPoint point, HoverPhase phase) {
  const std::optional<int> index = phase == HoverPhase::kLeave ? std::nullopt : ButtonAt(point);
  if (std::exchange(hovered_, index) == index) return;
  Explain(index);
  InvalidateAll();
}

// Many people click everything twice. That must not close the section again, nor press what has come to lie
// under the pointer.
bool TQLButtonBar::RepeatsOnDoubleClick(int index) const {
  const platform::NamedPart& part = buttons_[index].part;
  return part.role == platform::NamedPart::Role::kButton && part.name == lastClicked_;
}

void TQLButtonBar::DoMouseCommand(LongPoint point, const platform::MouseEvent& press) {
  const std::optional<int> index = ButtonAt(point);
  if (press.button != platform::MouseButton::kLeft || !index || !buttons_[*index].part.enabled) return;
  // The second click of a pair counts only on a push button that bears the name last clicked; a
  // tab takes just the first.
  if (press.clicks > 1 && !RepeatsOnDoubleClick(*index)) return;
  lastClicked_ = buttons_[*index].part.name;

  platform::MouseEvent event = press;
  while (true) {
    // Leaving the button empties held_ and coming back sets it again, so a release elsewhere
    // presses nothing.
    const auto under = ButtonAt(ScreenToLocalPoint(event.screenPoint)) == index ? index : std::nullopt;
    if (std::exchange(held_, under) != under) InvalidateAll();
    if (event.action == platform::MouseEvent::Action::kUp) break;
    UpdateNow();
    event = platform::NextDragEvent();
  }
  InvalidateAll();
  if (!std::exchange(held_, std::nullopt)) return;
  // The help line gives way to what the button has to say, as the hint of a tool.
  Explain(std::nullopt);
  pressed.Emit(*index);
}
