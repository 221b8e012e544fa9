#pragma once

#include <functional>
#include <memory>

#include "framework/events/event.h"

class TUndoTarget;

// A command that sets neither of the first two flags leaves the Undo of the command before it alive.
struct CommandTraits {
  bool canUndo = true;
  bool causesChange = true;
  // Gets NotifyChange after doing and redoing (the command's number) and undoing (kCmdUndo), if the
  // command causes change.
  TRootObject* objectToNotify = nullptr;
  // The user doesn't think of it as a step: Undo takes it back together with the step before it. Where there
  // is none, it becomes one if it causes change.
  bool joinsStep = false;
};

inline constexpr CommandTraits kChangesNothing = {.canUndo = false, .causesChange = false};

// Work that its context performs, and keeps for Undo until the next such command.
class TCommand : public TEvent, public TWeakTarget {
public:
  // No context means the application.
  TCommand(CommandNumber number, TUndoTarget* context, const CommandTraits& traits = {});

  // Null once the context has gone.
  TUndoTarget* Context() const;
  // True after doing and redoing, false after undoing.
  bool IsDone() const { return done_; }
  bool CanUndo() const { return canUndo_; }
  bool CausesChange() const { return causesChange_; }
  // DoIt may still change both, as when it finds that there is nothing to do.
  void SetCanUndo(bool canUndo) { canUndo_ = canUndo; }
  void SetCausesChange(bool causesChange) { causesChange_ = causesChange; }
  bool JoinsStep() const { return joinsStep_; }
  void JoinStep() { joinsStep_ = true; }

  void Dispatch(std::unique_ptr<TEvent> self) override;

  virtual void DoIt() {}
  // Asked after DoIt. One that found all as it wanted it is forgotten, and nobody hears of it.
  virtual bool HasEffect() const { return true; }
  virtual void UndoIt() {}
  virtual void RedoIt() { DoIt(); }
  // The command can no longer be undone or redone; IsDone says how it was left.
  virtual void Commit() {}

private:
  friend class TUndoTarget;

  void SetDone(bool done);

  TWeakRef<TRootObject> objectToNotify_;
  bool canUndo_;
  bool causesChange_;
  bool joinsStep_;
  bool done_ = false;
};

// For work that the caller has already done: Undo and Redo each call `toggle` once.
void PostSimpleCommand(CommandNumber number, TUndoTarget* context, std::function<void()> toggle);

// Queues work that has nothing to undo. It is dropped if `context` goes first.
void PostAction(TUndoTarget* context, std::function<void()> action);
