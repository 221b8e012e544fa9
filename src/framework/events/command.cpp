/*
 * Takes commands from the event queue to the context that performs them, and tells an interested
 * object when one was done or undone. Dispatch hands the command over to its context, which owns
 * it from then on. The two classes below wrap plain functions, so that small jobs need no command
 * class of their own.
 */
#include "framework/events/command.h"

#include <utility>

#include "framework/events/event_loop.h"

namespace {

TUndoTarget* OrApplication(TUndoTarget* context) {
  return context ? context : &EventLoop();
}

class TSimpleCommand : public TCommand {
public:
  // DoIt stays empty because the caller has done the work. The same function serves Undo and Redo,
  // so calling it twice must restore what was there.
  TSimpleCommand(CommandNumber number, TUndoTarget* context, std::function<void()> toggle)
      : TCommand(number, context, {.causesChange = false}), toggle_(std::move(toggle)) {}

  void UndoIt() override { toggle_(); }
  void RedoIt() override { toggle_(); }

private:
  std::function<void()> toggle_;
};

class TActionCommand : public TCommand {
public:
  TActionCommand(TUndoTarget* context, std::function<void()> action)
      : TCommand(0, context, kChangesNothing), action_(std::move(action)) {}

  void DoIt() override { action_(); }

private:
  std::function<void()> action_;
};

}  // namespace

TCommand::TCommand(CommandNumber number, TUndoTarget* context, const CommandTraits& traits)
    : TEvent(number, context, OrApplication(context)),
      objectToNotify_(traits.objectToNotify),
      canUndo_(traits.canUndo),
      causesChange_(traits.causesChange),
      joinsStep_(traits.joinsStep) {}

TUndoTarget* TCommand::Context() const {
  // The cast relies on the constructor, which gives TEvent nothing but a TUndoTarget.
  return static_cast<TUndoTarget*>(GetTarget());
}

void TCommand::Dispatch(std::unique_ptr<TEvent> self) {
  // If the context has gone, the command is freed here without being performed.
  if (TUndoTarget* context = Context()) {
    context->PerformCommand(std::unique_ptr<TCommand>(static_cast<TCommand*>(self.release())));
  }
}

void TCommand::SetDone(bool done) {
  done_ = done;
  // done_ is set by now, so a listener that asks IsDone gets the new answer. Undo goes out as
  // kCmdUndo with the same command, which is how DocumentSafety::Change tells the directions
  // apart.
  if (causesChange_ && objectToNotify_) objectToNotify_->NotifyChange(done ? Number() : kCmdUndo, this);
}

void PostSimpleCommand(CommandNumber number, TUndoTarget* context, std::function<void()> toggle) {
  PostEvent(std::make_unique<TSimpleCommand>(number, context, std::move(toggle)));
}

void PostAction(TUndoTarget* context, std::function<void()> action) {
  PostEvent(std::make_unique<TActionCommand>(context, std::move(action)));
}
