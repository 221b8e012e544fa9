/*
 * Runs a piece of work behind a modal dialog that can cancel it. RunWork starts the work from a
 * timer, so that it runs inside the dialog's modal loop. The work calls Poll, which serves events
 * and raises a failure once CloseRequested has set the flag.
 */
#include "print/dialogs/abort_dialog.h"

#include "codes/print/job.h"
#include "framework/application/application_base.h"
#include "framework/controls/static_text.h"
#include "platform/cursor.h"

void TPrintAbortDialog::RunWork(const std::string& text, const Work& work) {
  const auto dialog = CreateWindowFromResource<TPrintAbortDialog>(kViewPrintAbort);
  dialog->RequireSubView<TStaticText>("text"_code).SetText(text);

  // It stays so if the program ends before the work begins.
  std::optional<Failure> failure = Failure(kErrSilent);
  platform::Timer start([&] {
    // Stopped first: Poll runs the event loop again, and the work must not be started a second
    // time from there.
    start.Stop();
    const ModalState::Scope busy(ModalKind::kBusy);
    const auto noIdling = Application().SuspendIdleTimer();
    // A failure is held here and thrown after the modal loop has ended.
    failure = Protect([&] { work([&] { dialog->Poll(); }); });
    dialog->EndModal(kOkItem);
  });
  start.Start({});
  dialog->PoseModally();
  if (failure) throw *failure;
}

void TPrintAbortDialog::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  if (number == kEventDismiss) return CloseRequested();
  TKVDialog::DoEvent(number, source, event);
}

void TPrintAbortDialog::Poll() const {
  platform::HideBusyCursor();
  // A timer has its turn after all input and painting.
  bool isServed = false;
  platform::Timer last([&] { isServed = true; });
  last.Start({});
  platform::RunUntil([&] { return isServed || isCancelled_; });
  if (isCancelled_ || platform::IsQuitting()) RaiseFailure(kErrSilent);
}
