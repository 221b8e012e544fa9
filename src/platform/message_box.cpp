/*
 * Shows an alert with a text and a row of buttons, and answers the index of the button that ended
 * it. The constructor derives the window's size from the wrapped text and then places the buttons
 * from right to left. Run keeps the event loop going until a click or a request to close has
 * stored an answer; closing counts as the last button.
 */
#include <algorithm>
#include <deque>
#include <optional>

#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/desktop.h"
#include "platform/event_loop.h"
#include "platform/font.h"
#include "platform/look.h"
#include "platform/window.h"

namespace platform {
namespace {

constexpr int kTextWidth = 400;
constexpr int kMargin = look::kDialogMargin + look::kGap;

int HeightOfText(const std::string& text) {
  return int(Font().Wrap(text, kTextWidth).size()) * look::kLineHeight;
}

class MessageBox : public Window {
public:
  MessageBox(const std::string& text, const std::vector<std::string>& captions)
      : Window({.kind = WindowKind::kAlert}), label_(text) {
    const LongRect textBounds = LongRect::At({kMargin, kMargin}, {HeightOfText(text), kTextWidth});
    label_.SetWindow(this);
    label_.SetBounds(textBounds);

    // One line of text ends at 24 + 18 = 42, which makes the window 42 + 24 + 28 + 16 = 110 high
    // and 448 wide.
    const LongPoint size{textBounds.bottom + kMargin + look::kButtonHeight + look::kDialogMargin,
                         textBounds.right + kMargin};
    SetSize(size);
    LongPoint corner = size - LongPoint{look::kDialogMargin, look::kDialogMargin};
    for (const std::string& caption : captions) corner.h = AddButton(caption, corner).left - look::kGap;
    // The first caption becomes the default button at the far right. There must be at least one,
    // since front() needs an element.
    buttons_.front().SetDefault(true);
    buttons_.front().TakeFocus();
  }

  int Run() {
    Show();
    RunUntil([this] { return answer_.has_value(); });
    return answer_.value_or(LastButton());
  }

  void OnCloseRequest() override { answer_ = LastButton(); }

private:
  int LastButton() const { return int(buttons_.size()) - 1; }

  LongRect AddButton(const std::string& caption, LongPoint bottomRight) {
    // Measured in semi-bold, the weight of the default button.
    const int textWidth = Font({.weight = FontWeight::kSemibold}).Width(caption);
    const LongPoint size{look::kButtonHeight,
                         std::max(textWidth + 2 * look::kButtonPadding, look::kButtonMinimumWidth)};
    PushButton& button = buttons_.emplace_back(caption);
    button.SetWindow(this);
    button.SetBounds(LongRect::At(bottomRight - size, size));
    // The button is already in the list, so LastButton is its own index, captured by value before
    // others follow.
    button.onClick = [this, index = LastButton()] { answer_ = index; };
    return button.Bounds();
  }

  Label label_;
  // A deque leaves its elements in place as it grows, so buttons already attached to the window do
  // not move.
  std::deque<PushButton> buttons_;
  std::optional<int> answer_;
};

}  // namespace

int ShowMessageBox(const std::string& title, const std::string& text,
                   const std::vector<std::string>& buttons) {
  MessageBox box(text, buttons);
  box.SetTitle(title);
  return box.Run();
}

}  // namespace platform
