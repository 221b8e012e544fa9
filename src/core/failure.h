#pragma once

#include <algorithm>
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
    kCommand,   // the menu text of Command()
    kListItem,  // the string Item()
  };

  constexpr FailureMessage() = default;
  constexpr FailureMessage(ListItem text) : item_(text) {}

  // Items of generated menus have negative numbers and no text that would name an operation.
  static constexpr FailureMessage ForCommand(CommandNumber command) {
    FailureMessage message;
    message.command_ = std::max(command, 0);
    return message;
  }

  constexpr Kind GetKind() const {
    if (command_ != 0) return Kind::kCommand;
    return item_ == ListItem() ? Kind::kNone : Kind::kListItem;
  }
  constexpr bool IsEmpty() const { return GetKind() == Kind::kNone; }
  constexpr CommandNumber Command() const { return command_; }
  constexpr ListItem Item() const { return item_; }

  friend constexpr bool operator==(FailureMessage, FailureMessage) = default;

private:
  CommandNumber command_ = 0;
  ListItem item_;
};

// The one exception of the program. It unwinds to the nearest event loop, which shows one alert.
class Failure : public std::exception {
public:
  explicit Failure(FailureCode code, FailureMessage message = {}, std::string detail = {});

  // Cancelling unwinds like a failure. It ends whatever the user has asked for, and not only the present
  // step.
  bool IsCancel() const { return code == kErrSilent || code == kErrUserCancelled; }
  // Nobody needs to be told.
  bool IsSilent() const { return IsCancel() || code == kErrReported; }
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
