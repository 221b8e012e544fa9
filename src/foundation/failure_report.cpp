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
  return LookUpErrorText(kErrGeneral, table).value_or("");
}

std::string OperationText(FailureMessage message) {
  switch (message.GetKind()) {
    case Kind::kCommand: return GetServices().commandText(message.Number());
    case Kind::kOperation:
    case Kind::kOperationWithRecovery:
      return LookUpErrorText(message.Number(), kErrorTableOperations).value_or("");
    case Kind::kListItem: return GetIndexedString(message.Item());
    case Kind::kNone:
    case Kind::kOwnReport: break;
  }
  return {};
}

AlertRequest ComposeAlert(const Failure& failure) {
  const Kind kind = failure.message.GetKind();
  const std::string operation = OperationText(failure.message);
  const FailureCode adviceCode =
      kind == Kind::kOperationWithRecovery ? failure.message.Number() : failure.code;

  AlertNumber number = kind == Kind::kCommand ? kAlertFailedCommand : kAlertFailedOperation;
  if (operation.empty()) number = kAlertFailed;
  if (failure.code == kErrScratchFull || failure.code == kErrSecondScratchFull) number = kAlertScratchFull;
  return {.number = number,
          .texts = {ErrorText(failure.code, kErrorTableReasons), ErrorText(adviceCode, kErrorTableRecoveries),
                    operation, failure.detail},
          .value = failure.code};
}

}  // namespace

void ShowFailureAlert(const Failure& failure) {
  if (failure.IsCancel()) return;
  const ScopedValue pending(reportPending, true);
  if (failure.message.GetKind() == Kind::kOwnReport) {
    GetServices().reportOwnFailure(failure);
  } else {
    GetServices().showAlert(ComposeAlert(failure));
  }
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
  const bool interruptsOperation = IsOperationRunning();
  EndTimedOperation();
  if (GetServices().showAlert({.number = alert}) != kFirstButton) RaiseFailure(kErrSilent);
  if (interruptsOperation) CheckForAbort();
}
