/*
 * Performs commands and keeps the latest step that Undo can take back. PerformCommand does a
 * command and hands it to KeepForUndo, which joins it to the step or commits that step and begins
 * another. Undo and redo share one path, from DoCommand to Step::Toggle; the done flag of the
 * step's first command tells which way to go.
 */
#include "framework/events/undo_target.h"

#include <list>
#include <ranges>
#include <utility>

#include "core/failure.h"
#include "framework/events/command_watch.h"
#include "framework/events/event_loop.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"

namespace {

struct CommandSignals {
  Signal<const TCommand&> starts;
};

}  // namespace

Signal<const TCommand&>& CommandStarts() {
  return GetFeatures().Shared<CommandSignals>().starts;
}

// What one Undo takes back.
struct TUndoTarget::Step {
  using Commands = std::list<std::unique_ptr<TCommand>>;  // another may join while one is undone

  bool IsDone() const { return commands.front()->IsDone(); }
  void Join(std::unique_ptr<TCommand> command) {
    (IsDone() ? commands : joinedSinceUndo).push_back(std::move(command));
  }

  // All or nothing.
  void Toggle() {
    // If B is undone and A then fails, going back the other way redoes B and passes over A, which
    // is still done.
    const bool undoes = IsDone();
    if (const auto failure = Protect([&] { SetDone(!undoes); })) {
      SetDone(undoes);
      throw *failure;
    }
    // After a redo, the commands that had joined meanwhile are undone and are dropped for good.
    joinedSinceUndo.clear();
  }

  // Each passes over what is undone or redone already.
  void SetDone(bool done) {
    // Undoing goes first and backwards, so that each command finds the state it left behind.
    UndoAll(done ? joinedSinceUndo : commands);
    RedoAll(done ? commands : joinedSinceUndo);
  }
  static void UndoAll(const Commands& all) {
    for (const auto& command : all | std::views::reverse | std::views::filter(&TCommand::IsDone)) {
      command->UndoIt();
      command->SetDone(false);
    }
  }
  static void RedoAll(const Commands& all) {
    for (const auto& command : all) {
      if (command->IsDone()) continue;
      command->RedoIt();
      command->SetDone(true);
    }
  }

  Commands commands;  // the first gives the step its name
  Commands joinedSinceUndo;
};

void TUndoTarget::PerformCommand(std::unique_ptr<TCommand> command) {
  CommandStarts().Emit(*command);
  InvalidateMenuState();

  const TWeakRef<TUndoTarget> self = this;  // a command may close its own context
  command->DoIt();
  if (!command->HasEffect()) return;
  command->SetDone(true);
  if (self) KeepForUndo(std::move(command));
}

void TUndoTarget::KeepForUndo(std::unique_ptr<TCommand> command) {
  if (!command->CanUndo() && !command->CausesChange()) return;
  // With no step to join, a command that causes no change is dropped, while one that does begins a
  // step of its own.
  if (command->JoinsStep() && command->CanUndo()) {
    if (lastStep_) return lastStep_->Join(std::move(command));
    if (!command->CausesChange()) return;
  }

  // A change that cannot be undone also commits the step before it, and leaves nothing to undo.
  CommitLastCommand();
  if (!command->CanUndo()) return;
  lastStep_ = std::make_shared<Step>();
  lastStep_->commands.push_back(std::move(command));
  InvalidateMenuState();
}

void TUndoTarget::CommitLastCommand() {
  // Taken out first, so the target holds no step any more while the commands are committed.
  const auto step = std::move(lastStep_);
  if (!step) return;
  InvalidateMenuState();
  for (const auto& command : step->commands) command->Commit();
  for (const auto& command : step->joinedSinceUndo) command->Commit();
}

TCommand* TUndoTarget::GetLastCommand() const {
  if (!lastStep_) return nullptr;
  const auto& joined = lastStep_->joinedSinceUndo;
  return (joined.empty() ? lastStep_->commands : joined).back().get();
}

void TUndoTarget::SetupMenus() {
  TEventTarget::SetupMenus();
  if (!CanUndoOrRedo()) return;
  EnableCommand(kCmdUndo);
  EventLoop().SetUndoText(lastStep_->commands.front().get());
}

void TUndoTarget::DoCommand(CommandNumber number) {
  if (number == kCmdUndo && CanUndoOrRedo()) return UndoOrRedo();
  TEventTarget::DoCommand(number);
}

bool TUndoTarget::CanUndoOrRedo() const {
  if (!lastStep_) return false;
  const TCommand& command = *lastStep_->commands.front();
  return command.CanUndo() && command.Context() == this;
}

void TUndoTarget::UndoOrRedo() {
  // It, or a dependent that hears of it, may have it committed meanwhile.
  const std::shared_ptr<Step> step = lastStep_;
  InvalidateMenuState();
  step->Toggle();
}
