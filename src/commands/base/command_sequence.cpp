/*
 * Runs a list of steps as one command, making each step's command only after the one before it is
 * done. Finished commands go to done_, which Undo walks backwards and Redo forwards. When a step
 * fails, or none has an effect that counts, Do takes back what was done.
 */
#include "commands/base/command_sequence.h"

#include <algorithm>
#include <ranges>
#include <utility>

#include "core/failure.h"

namespace {

class TCommandSequence final : public TImageCommand {
public:
  TCommandSequence(CommandNumber number, TImageView& view, std::vector<CommandStep> steps)
      : TImageCommand(number, view), steps_(std::move(steps)) {}

private:
  void Do() override {
    if (!View()) RaiseFailure(kErrSilent);
    const auto failure = Protect([this] {
      for (const CommandStep& step : std::exchange(steps_, {})) Perform(step(*View()));
    });
    if (!failure && HasOwnEffect()) return;
    Undo();
    if (failure) throw *failure;
    // With none left, HasOwnEffect answers no.
    done_.clear();
  }

  void Perform(std::unique_ptr<TImageCommand> command) {
    if (!command) return;
    command->DoIt();
    // Asked after DoIt, as a command may change its answer while it is done. One that cannot be
    // undone makes the whole sequence so.
    if (!command->CanUndo()) SetCanUndo(false);
    done_.push_back(std::move(command));
  }

  void Undo() override {
    if (const auto failure = Protect([this] { UndoAll(); })) {
      // If the third of three is undone and the second then fails, only the third needs its Redo;
      // the other two are still applied.
      RedoAll();
      throw *failure;
    }
  }
  void Redo() override {
    if (const auto failure = Protect([this] { RedoAll(); })) {
      UndoAll();
      throw *failure;
    }
  }
  // These pass over what is undone or redone already.
  void UndoAll() {
    for (const auto& command : done_ | std::views::reverse) command->UndoIt();
  }
  void RedoAll() {
    for (const auto& command : done_) command->RedoIt();
  }
  void DoCommit() override {
    for (const auto& command : done_) command->Commit();
  }

  bool HasOwnEffect() const override {
    return std::ranges::any_of(
        done_, [](const auto& command) { return !command->JoinsStep() && command->HasEffect(); });
  }

  std::vector<CommandStep> steps_;
  std::vector<std::unique_ptr<TImageCommand>> done_;
};

}  // namespace

std::unique_ptr<TImageCommand> NewCommandSequence(CommandNumber number, TImageView& view,
                                                  std::vector<CommandStep> steps) {
  return std::make_unique<TCommandSequence>(number, view, std::move(steps));
}
