#pragma once

#include <utility>

#include "core/failure.h"

// Composes the alert for a failure from the error tables and shows it. A cancel shows nothing.
void ShowFailureAlert(const Failure& failure);

// ShowFailureAlert for the border of an event loop: if the alert fails too, a line goes to standard error.
void ReportFailure(const Failure& failure) noexcept;

// Runs `body` and reports the failure that ends it, if one does. Answers whether it ran to its end.
template <typename Body>
bool ReportFailures(Body&& body) noexcept {
  const auto failure = Protect(std::forward<Body>(body));
  if (failure) ReportFailure(*failure);
  return !failure;
}

// True while a failure is being reported. Idle work must rest then, or it could fail again and again.
bool FailureReportPending();

// Asks with an alert. Any button but the first cancels the operation silently.
void ConfirmOrCancel(AlertNumber alert);
