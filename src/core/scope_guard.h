#pragma once

#include <utility>

// Runs an action when the scope ends, however it ends. The action must not fail.
template <typename Action>
class [[nodiscard]] ScopeExit {
public:
  explicit ScopeExit(Action action) : action_(std::move(action)) {}
  ~ScopeExit() {
    if (armed_) action_();
  }
  ScopeExit(const ScopeExit&) = delete;
  ScopeExit& operator=(const ScopeExit&) = delete;

  void Dismiss() { armed_ = false; }

private:
  Action action_;
  bool armed_ = true;
};

// Gives a variable another value until the scope ends.
template <typename T>
class [[nodiscard]] ScopedValue {
public:
  template <typename Value>
  ScopedValue(T& variable, Value&& value)
      : variable_(variable), saved_(std::exchange(variable, std::forward<Value>(value))) {}
  ~ScopedValue() { variable_ = std::move(saved_); }
  ScopedValue(const ScopedValue&) = delete;
  ScopedValue& operator=(const ScopedValue&) = delete;

private:
  T& variable_;
  T saved_;
};
