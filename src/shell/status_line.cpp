/*
 * Feeds the line at the bottom of the frame with menu help, tool hints, notes on saving and the
 * progress of work. The constructor puts two of the object's methods into the services, through
 * which a title and then percentages arrive. The hint is shared by the features, so it outlasts
 * the help that covers it.
 */
#include "shell/status_line.h"

#include <chrono>
#include <optional>

#include "codes/shell.h"
#include "foundation/files/paths.h"
#include "foundation/resources/resources.h"
#include "foundation/services.h"
#include "foundation/settings/settings.h"
#include "framework/features/features.h"
#include "framework/windows/alert.h"
#include "platform/clock.h"
#include "platform/event_loop.h"
#include "platform/frame.h"

namespace {

constexpr std::string_view kVisibleKey = "STATUSVISIBLE";
constexpr std::chrono::milliseconds kBarDelay{500};

struct StatusHint {
  std::string text;
};

// Without a frame nothing is displayed, but the hint stays stored for a later call.
void ShowHint() {
  if (platform::Frame* frame = platform::Frame::Current())
    frame->SetStatusText(GetFeatures().Shared<StatusHint>().text);
}

}  // namespace

// The services hold functions bound to this address, so the object must stay where it is. Without
// a stored setting the line is shown.
TStatusLine::TStatusLine(platform::Frame& frame)
    : frame_(frame),
      titleService_(GetServices().showProgressTitle,
                    std::bind_front(&TStatusLine::ShowStatusLineTitle, this)),
      percentService_(GetServices().showProgressPercent,
                      std::bind_front(&TStatusLine::ShowStatusLineProgress, this)) {
  frame_.ShowStatusLine(GetAppSettingInt(kVisibleKey, 1) != 0);
}

bool TStatusLine::IsShown() const {
  return frame_.IsStatusLineShown();
}

void TStatusLine::ToggleStatusLine() {
  frame_.ShowStatusLine(!IsShown());
}

void TStatusLine::SaveVisibility() const {
  WriteAppSettingInt(kVisibleKey, IsShown());
}

void TStatusLine::ShowMenuHelpText(const std::string& text) {
  text.empty() ? ShowHint() : frame_.SetStatusText(text);
}

void TStatusLine::ShowStatusText(const std::string& text) {
  frame_.SetStatusInfo(text);
}

void TStatusLine::ShowStatusLineTitle(std::string_view title) {
  title_ = title;
  // The delay of the bar counts from here, so a new title starts it afresh.
  titleTick_ = GetServices().ticks();
  if (title_.empty()) return frame_.HideProgress();
  frame_.ShowProgress(title_, std::nullopt);
}

void TStatusLine::ShowStatusLineProgress(int percent) {
  const auto elapsed = (GetServices().ticks() - titleTick_) * platform::kTickLength;
  // Without a title a late percentage can't bring back a display that has ended.
  if (!title_.empty() && elapsed > kBarDelay) frame_.ShowProgress(title_, percent);
}

void SetStatusHint(const std::string& text) {
  std::string& shown = GetFeatures().Shared<StatusHint>().text;
  // The same hint again leaves the line alone, and with it a message that may stand there.
  if (text == shown) return;
  shown = text;
  ShowHint();
}

void ShowWhereSaved(const std::filesystem::path& file) {
  // The text is made at once but shown from the event loop, by which time the frame may have gone,
  // so it is looked up again.
  if (!platform::Frame::Current()) return;
  // The help of a button that comes to lie under the pointer when the dialog closes must not hide it.
  platform::Post([text = ExpandParamText(GetString(kStringWhereSaved),
                                         {ReduceToFileName(file), ReduceToFileName(file.parent_path())})] {
    if (platform::Frame* frame = platform::Frame::Current()) frame->SetStatusText(text);
  });
}
