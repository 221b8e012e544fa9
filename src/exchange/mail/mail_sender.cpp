/*
 * Asks the desktop which program handles mailto links, and has xdg-email open the message. The
 * query runs as a process in question_, and LookForAnswer collects its result, called by the timer
 * or by the waiting loop. The answer then stays in isAvailable_, so the query isn't repeated.
 */
#include "exchange/mail/mail_sender.h"

#include "codes/exchange/mail.h"
#include "core/failure.h"
#include "foundation/text/text.h"
#include "framework/menus/menu_commands.h"

namespace {

constexpr char kMailTool[] = "xdg-email";
constexpr std::chrono::milliseconds kLookForMailProgram{50};
constexpr std::chrono::seconds kPatienceWithDesktop{3};

}  // namespace

bool TMailSender::IsMailAvailable() {
  if (isAvailable_ || question_) return isAvailable_.value_or(false);
  question_.emplace(platform::ToolRequest{{"xdg-mime", "query", "default", "x-scheme-handler/mailto"}});
  look_.Start(kLookForMailProgram);
  return false;
}

bool TMailSender::WaitWhetherMailIsAvailable() {
  const auto end = std::chrono::steady_clock::now() + kPatienceWithDesktop;
  // After three seconds this gives up with false, but question_ lives on, and the timer can still
  // bring the answer.
  while (!IsMailAvailable() && question_ && std::chrono::steady_clock::now() < end) {
    question_->Wait(kLookForMailProgram);
    LookForAnswer();
  }
  return IsMailAvailable();
}

void TMailSender::LookForAnswer() {
  if (!question_ || !question_->ExitCode()) return;
  isAvailable_ = !TrimSpaces(question_->TakeOutput()).empty() && platform::IsToolInstalled(kMailTool);
  question_.reset();
  look_.Stop();
  if (*isAvailable_) InvalidateMenuState();
}

void TMailSender::Send(const std::filesystem::path& attachment) {
  platform::StartDesktopTool({kMailTool, "--utf8", "--attach", attachment}, [](int exitCode) {
    if (exitCode != 0) RaiseFailure(kErrMail, kTextSendByMail);
  });
}
