#include "framework/windows/alert.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <vector>

#include "codes/framework/windows.h"
#include "core/failure.h"
#include "foundation/progress/abort.h"
#include "foundation/resources/resources.h"
#include "framework/events/event_loop.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/alert_content.h"
#include "framework/windows/window.h"
#include "framework/windows/window_list.h"
#include "graphics/drawing/drawing.h"
#include "graphics/drawing/pictures.h"
#include "graphics/ports/window_port.h"
#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/cursor.h"
#include "platform/desktop.h"
#include "platform/font.h"
#include "platform/look.h"
#include "platform/window.h"

namespace {

namespace look = platform::look;

constexpr int kMargin = 20;
constexpr int kIconSize = 40;
constexpr int kHeadlineSize = 15;
constexpr int kHeadlineLineHeight = 21;
constexpr int kNarrowestText = 280;
constexpr int kWidestText = 400;
// Keeps the buttons on the screen whatever a parameter holds.
constexpr size_t kMostLines = 12;

platform::Font FontOf(const AlertContent::Paragraph& paragraph) {
  if (paragraph.headline)
    return platform::Font({.size = kHeadlineSize, .weight = platform::FontWeight::kSemibold});
  return platform::Font({.size = paragraph.small ? look::kSmallFontSize : look::kFontSize});
}

int LineHeightOf(const AlertContent::Paragraph& paragraph) {
  if (paragraph.headline) return kHeadlineLineHeight;
  return paragraph.small ? look::kSmallLineHeight : look::kLineHeight;
}

int WidthOf(const AlertContent::Button& button) {
  const platform::Font font({.weight = platform::FontWeight::kSemibold});
  return std::max(font.Width(StripMenuItemText(button.caption)) + 2 * look::kButtonPadding,
                  look::kButtonMinimumWidth);
}

std::vector<std::string> LinesOf(const AlertContent::Paragraph& paragraph, int width) {
  std::vector<std::string> lines = FontOf(paragraph).Wrap(paragraph.text, width);
  if (lines.size() > kMostLines) {
    const auto cut = lines.erase(lines.begin() + kMostLines / 2, lines.end() - kMostLines / 2);
    *cut = "…";
  }
  return lines;
}

// The icon at the left, the paragraphs beside it, the buttons at the lower right; as large as they need.
class AlertWindow : public platform::Window {
public:
  explicit AlertWindow(const AlertContent& content) : Window({.kind = platform::WindowKind::kAlert}) {
    if (content.icon) icon_ = GetIconResource(*content.icon);
    const int left = kMargin + (icon_ ? kIconSize + look::kGroupGap : 0);
    const int right = std::max(left + TextWidth(content), kMargin + ButtonRowWidth(content));
    const int textBottom = AddParagraphs(content, left, right);
    const int buttonTop = std::max(textBottom, icon_ ? kMargin + kIconSize : 0) + kMargin;
    AddButtons(content, buttonTop, right);

    const TWindow* dialog = PosedWindow();
    SetTitle(dialog ? dialog->GetTitle() : GetString(kStringFrameTitle));
    SetBackground(look::kFace);
    SetSize({buttonTop + look::kButtonHeight + kMargin, right + kMargin});
  }

  int Pose() {
    const ModalState::Scope level(ModalKind::kAlert);
    // What was typed before it came is no answer to it.
    while (platform::TakeInput({platform::InputKind::kKeyDown})) {
    }
    Show();
    if (defaultButton_) defaultButton_->TakeFocus();
    EventLoop().RunLoopUntil([this] { return answer_.has_value(); });
    return answer_.value_or(kAnswerCancel);
  }

  void OnPaint(const Region&) override {
    WindowPort port(*this);
    EraseRectToBackColor(port, LongRect::OfSize(Size()));
    if (icon_) DrawPicture(port, *icon_, LongRect::At({kMargin, kMargin}, {kIconSize, kIconSize}));
  }

  void OnCloseRequest() override { Answer(kAnswerCancel); }

private:
  static int TextWidth(const AlertContent& content) {
    int width = kNarrowestText;
    for (const auto& paragraph : content.paragraphs) {
      for (const std::string& line : LinesOf(paragraph, kWidestText)) {
        width = std::max(width, FontOf(paragraph).Width(line));
      }
    }
    return width;
  }

  static int ButtonRowWidth(const AlertContent& content) {
    int width = -look::kGap;
    for (const auto& button : content.buttons) width += look::kGap + WidthOf(button);
    return width;
  }

  // Answers where they end.
  int AddParagraphs(const AlertContent& content, int left, int right) {
    int top = kMargin;
    for (const auto& paragraph : content.paragraphs) {
      const std::vector<std::string> lines = LinesOf(paragraph, right - left);
      const int height = static_cast<int>(lines.size()) * LineHeightOf(paragraph);
      if (content.paragraphs.size() == 1 && icon_) top += std::max((kIconSize - height) / 2, 0);

      std::string text = lines.front();
      for (size_t i = 1; i < lines.size(); ++i) text += '\n' + lines[i];
      auto label = std::make_unique<platform::Label>(text);
      label->SetFont(FontOf(paragraph).Spec());
      label->SetColor(paragraph.soft ? look::kSoft : look::kText);
      // With room to spare, so that the label finds no reason to break the lines again.
      Place(std::move(label), {top, left, top + height, right + kMargin});
      top += height + look::kGap;
    }
    return top - look::kGap;
  }

  void AddButtons(const AlertContent& content, int top, int right) {
    int left = right - ButtonRowWidth(content);
    for (const auto& description : content.buttons) {
      auto button = std::make_unique<platform::PushButton>(description.caption);
      button->onClick = [this, answer = description.answer] { Answer(answer); };
      button->SetDefault(description.isDefault);
      if (description.isDefault) defaultButton_ = button.get();

      const int width = WidthOf(description);
      Place(std::move(button), LongRect::At({top, left}, {look::kButtonHeight, width}));
      left += width + look::kGap;
    }
  }

  void Place(std::unique_ptr<platform::Control> control, const LongRect& bounds) {
    control->SetBounds(bounds);
    control->SetWindow(this);
    controls_.push_back(std::move(control));
  }

  void Answer(int answer) {
    if (!answer_) answer_ = answer;
  }

  std::optional<platform::Image> icon_;
  std::vector<std::unique_ptr<platform::Control>> controls_;
  platform::PushButton* defaultButton_ = nullptr;
  std::optional<int> answer_;
};

}  // namespace

int ShowAlert(AlertNumber id, const ParamText& params, int value) {
  EndTimedOperation();
  platform::HideBusyCursor();

  std::optional<AlertWindow> window;
  if (Protect([&] { window.emplace(ReadAlert(id, params, value)); })) {
    // The resources may be what is broken, so this text is not among them.
    const ModalState::Scope level(ModalKind::kAlert);
    platform::ShowMessageBox(GetString(kStringFrameTitle), "Could not load alert resource!");
    return kAnswerNotShown;
  }
  return window->Pose();
}

int AlertWithAnswer(AlertNumber id, const ParamText& params) {
  const int answer = ShowAlert(id, params);
  if (answer == kAnswerNotShown) FailProgramError();
  return answer;
}

void AlertNotice(AlertNumber id, const ParamText& params) {
  AlertWithAnswer(id, params);
}

void RefuseWithNotice(AlertNumber reason, const ParamText& params) {
  AlertNotice(reason, params);
  RaiseFailure(kErrSilent);
}
