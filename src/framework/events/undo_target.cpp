#include "framework/events/undo_target.h"

#include <utility>

#include "framework/application/application_base.h"
#include "framework/events/command_watch.h"
#include "framework/menus/menu_commands.h"

Signal<const TCommand&>& CommandStarts() {
  static Signal<const TCommand&> starts;
  return starts;
}

void TUndoTarget::PerformCommand(std::unique_ptr<TCommand> command) {
  if (command->CanUndo() || command->CausesChange()) CommitLastCommand();
  CommandStarts().Emit(*command);
  InvalidateMenuState();

  const TWeakRef<TUndoTarget> self = this;  // a command may close its own context
  command->DoIt();
  command->SetDone(true);
  if (!self || !command->CanUndo()) return;

  // A command may have performed others here while it ran.
  if (lastCommand_) CommitLastCommand();
  lastCommand_ = std::move(command);
  InvalidateMenuState();
}

void TUndoTarget::CommitLastCommand() {
  const auto command = std::move(lastCommand_);
  if (!command) return;
  InvalidateMenuState();
  command->Commit();
}

void TUndoTarget::SetupMenus() {
  TEventTarget::SetupMenus();
  if (!CanUndoOrRedo()) return;
  EnableCommand(kCmdUndo);
  Application().SetUndoText(lastCommand_.get());
}

void TUndoTarget::DoCommand(CommandNumber number) {
  if (number == kCmdUndo && CanUndoOrRedo()) return UndoOrRedo();
  TEventTarget::DoCommand(number);
}

bool TUndoTarget::CanUndoOrRedo() const {
  return lastCommand_ && lastCommand_->CanUndo() && lastCommand_->Context() == this;
}

void TUndoTarget::UndoOrRedo() {
  // It, or a dependent that hears of it, may have it committed meanwhile.
  const std::shared_ptr<TCommand> command = lastCommand_;
  const bool wasDone = command->IsDone();
  InvalidateMenuState();
  if (wasDone) {
    command->UndoIt();
  } else {
    command->RedoIt();
  }
  command->SetDone(!wasDone);
}
