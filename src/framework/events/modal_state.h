#pragma once

#include <vector>

#include "framework/events/event_target.h"

enum class ModalKind {
  kDialog,
  kAlert,
  kBusy,  // no window of ours: a host dialog is up, or posted commands are being flushed
};

// What keeps the user from the rest of the program, innermost last.
class ModalState {
public:
  // One level, for as long as it lives.
  class [[nodiscard]] Scope {
  public:
    explicit Scope(ModalKind kind, TEventTarget* window = nullptr);
    ~Scope();
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;
  };

  bool InModalState() const { return !levels_.empty(); }
  // 0 when nothing is modal.
  int Depth() const { return static_cast<int>(levels_.size()); }
  bool IsInside(ModalKind kind) const;
  bool IsInnermost(ModalKind kind) const { return !levels_.empty() && levels_.back().kind == kind; }
  // The window of the innermost level that has one.
  TEventTarget* FrontWindow() const;

private:
  struct Level {
    ModalKind kind;
    TWeakRef<TEventTarget> window;
  };

  std::vector<Level> levels_;
};
