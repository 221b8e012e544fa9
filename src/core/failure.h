#pragma once

#include <cstdint>
#include <exception>
#include <optional>
#include <source_location>
#include <string>
#include <utility>

#include "codes/core.h"

// Names the operation that failed, so that the alert can say "Could not save ...".
class FailureMessage {
public:
  enum class Kind {
    kNone,
    kCommand,                // the menu text of command Number()
    kOwnReport,              // the application makes the whole report
    kOperation,              // code Number() in the error table of operations
    kOperationWithRecovery,  // the same, and Number() chooses the advice too
    kListItem,               // the string Item()
  };

  constexpr FailureMessage() = default;
  constexpr FailureMessage(ListItem text) : high_(text.list), low_(text.item) {}

  // Items of generated menus have negative numbers and no text that would name an operation.
  static constexpr FailureMessage ForCommand(CommandNumber command) {
    return command > 0 ? FailureMessage(0, static_cast<int16_t>(command)) : FailureMessage();
  }
  static constexpr FailureMessage OwnReport(int16_t number) { return {kOwnReportMark, number}; }
  static constexpr FailureMessage Operation(FailureCode code) { return {kOperationMark, code}; }
  static constexpr FailureMessage OperationWithRecovery(FailureCode code) { return {kRecoveryMark, code}; }

  constexpr Kind GetKind() const {
    switch (high_) {
      case 0: return low_ == 0 ? Kind::kNone : Kind::kCommand;
      case kOwnReportMark: return Kind::kOwnReport;
      case kOperationMark: return Kind::kOperation;
      case kRecoveryMark: return Kind::kOperationWithRecovery;
      default: return Kind::kListItem;
    }
  }
  constexpr bool IsEmpty() const { return GetKind() == Kind::kNone; }
  constexpr int16_t Number() const { return low_; }
  constexpr ListItem Item() const { return {high_, low_}; }

  friend constexpr bool operator==(FailureMessage, FailureMessage) = default;

private:
  static constexpr int16_t kOwnReportMark = -1;
  static constexpr int16_t kOperationMark = -2;
  static constexpr int16_t kRecoveryMark = -3;

  constexpr FailureMessage(int16_t high, int16_t low) : high_(high), low_(low) {}

  int16_t high_ = 0;
  int16_t low_ = 0;
};

// The one exception of the program. It unwinds to the nearest event loop, which shows one alert.
class Failure : public std::exception {
public:
  explicit Failure(FailureCode code, FailureMessage message = {}, std::string detail = {});

  // Cancelling unwinds like a failure, but nobody needs to be told.
  bool IsCancel() const { return code == kErrSilent || code == kErrUserCancelled; }
  const char* what() const noexcept override { return summary_; }

  FailureCode code;
  FailureMessage message;
  std::string detail;  // the file or item that the alert names

private:
  char summary_[16];
};

[[noreturn]] void RaiseFailure(FailureCode code, FailureMessage message = {}, std::string detail = {});
// Prints the place to standard error.
[[noreturn]] void FailProgramError(std::source_location where = std::source_location::current());

template <typename Pointer>
Pointer FailIfNull(Pointer pointer) {
  if (!pointer) RaiseFailure(kErrOutOfMemory);
  return pointer;
}

// Inside a catch block: the exception in flight as a failure. The standard library's become "out of
// memory" or "program error", whose text goes to standard error.
Failure CurrentFailure();

// Runs `body` and answers the failure that ended it, for code that must clean up and then decide.
template <typename Body>
[[nodiscard]] std::optional<Failure> Protect(Body&& body) {
  try {
    std::forward<Body>(body)();
    return std::nullopt;
  } catch (const std::exception&) {
    return CurrentFailure();
  }
}

// Runs `body`; a failure that names no operation or no item yet gets these. The innermost name wins.
template <typename Body>
decltype(auto) WithFailureMessage(FailureMessage message, const std::string& detail, Body&& body) {
  try {
    return std::forward<Body>(body)();
  } catch (const std::exception&) {
    Failure failure = CurrentFailure();
    if (failure.message.IsEmpty()) failure.message = message;
    if (failure.detail.empty()) failure.detail = detail;
    throw failure;
  }
}

template <typename Body>
decltype(auto) WithFailureMessage(FailureMessage message, Body&& body) {
  return WithFailureMessage(message, {}, std::forward<Body>(body));
}
