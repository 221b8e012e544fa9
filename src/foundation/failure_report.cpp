/*
 * Turns a failure into an alert: the code picks the texts for reason and recovery, the message
 * picks the operation and the kind of alert. ReportFailure also catches a failure of the alert
 * itself. A flag is set while the alert is up, for callers of FailureReportPending.
 */
#include "foundation/failure_report.h"

#include <cstdio>
#include <string>

#include "codes/foundation.h"
#include "codes/pixels.h"
#include "core/scope_guard.h"
#include "foundation/progress/abort.h"
#include "foundation/resources/resources.h"
#include "foundation/services.h"

namespace {

using Kind = FailureMessage::Kind;

bool reportPending = false;

std::string ErrorText(FailureCode code, ErrorTableNumber table) {
  if (const auto text = LookUpErrorText(code, table)) return *text;
  // A code without a text borrows the general one, and an empty text is the last resort.
  return LookUpErrorText(kErrGeneral, table).value_or("");
}

std::string OperationText(FailureMessage message) {
  switch (message.GetKind()) {
    case Kind::kCommand: return GetServices().commandText(message.Command());
    case Kind::kListItem: return GetIndexedString(message.Item());
    case Kind::kNone: break;
  }
  return {};
}

AlertRequest ComposeAlert(const Failure& failure) {
  const std::string operation = OperationText(failure.message);

  const bool isCommand = failure.message.GetKind() == Kind::kCommand;
  AlertNumber number = isCommand ? kAlertFailedCommand : kAlertFailedOperation;
  // A command without a name counts as no operation. The scratch codes are tested last, so they
  // win over either choice.
  if (operation.empty()) number = kAlertFailed;
  if (failure.code == kErrScratchFull || failure.code == kErrSecondScratchFull) number = kAlertScratchFull;
  return {.number = number,
          .texts = {ErrorText(failure.code, kErrorTableReasons),
                    ErrorText(failure.code, kErrorTableRecoveries), operation, failure.detail},
          .value = failure.code};
}

}  // namespace

void ShowFailureAlert(const Failure& failure) {
  if (failure.IsSilent()) return;
  // Falls back to its old value even when the alert throws.
  const ScopedValue pending(reportPending, true);
  GetServices().showAlert(ComposeAlert(failure));
}

void ReportFailure(const Failure& failure) noexcept {
  if (const auto second = Protect([&] { ShowFailureAlert(failure); })) {
    std::fprintf(stderr, "%s %s (its alert ended in %s)\n", failure.what(), failure.detail.c_str(),
                 second->what());
  }
}

bool FailureReportPending() {
  return reportPending;
}

void ConfirmOrCancel(AlertNumber alert) {
  // Asked before the timed operation is ended, since that may change the answer.
  const bool interruptsOperation = IsOperationRunning();
  EndTimedOperation();
  if (GetServices().showAlert({.number = alert}) != kFirstButton) RaiseFailure(kErrSilent);
  if (interruptsOperation) CheckForAbort();
}
