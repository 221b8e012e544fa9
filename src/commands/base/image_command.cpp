/*
 * Drives a command and its sub-commands through doing, undoing, redoing and committing. DoIt leads
 * to DoTimed, which prepares, does the chain and then the command's own Do; UndoIt takes the
 * opposite way. Each command in the chain keeps its own applied_, so that a repeated call passes
 * over what is in the wanted state already, and a run that failed halfway can be taken back.
 */
#include "commands/base/image_command.h"

#include <utility>

#include "core/failure.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/timed_section.h"
#include "framework/features/features.h"

namespace {

struct WholeImageSignals {
  Signal<TImageDocument&> willChange;
};

}  // namespace

TImageCommand::TImageCommand(CommandNumber number, TImageView& view, CommandTraits traits)
    : TImageCommand(number, view.Document(), traits) {
  view_ = &view;
}

TImageCommand::TImageCommand(CommandNumber number, TImageDocument& document, CommandTraits traits)
    : TImageCommand(number, *document.GetContext(), document, traits) {}

TImageCommand::TImageCommand(CommandNumber number, TUndoTarget& context, TImageDocument& document,
                             CommandTraits traits)
    : TCommand(number, &context, {traits.canUndo, traits.causesChange, &document, traits.joinsStep}),
      document_(document) {}

Signal<TImageDocument&>& TImageCommand::ImageWillChange() {
  return GetFeatures().Shared<WholeImageSignals>().willChange;
}

TImageView* TImageCommand::View() const {
  return view_.Get();
}

void TImageCommand::ChainCommand(std::unique_ptr<TImageCommand> subCommand) {
  if (!subCommand) return;
  subCommand->isSubCommand_ = true;
  // If A is chained, and then B with a sub-command C of its own, the links run B, C, A. As each
  // does its chain before itself, the order of doing is A, C, B.
  TImageCommand* last = subCommand.get();
  while (last->chain_) last = last->chain_.get();
  last->chain_ = std::exchange(chain_, std::move(subCommand));
  TakeTraitsOfChain();
}

void TImageCommand::Abandon() {
  if (prepared_) UndoIt();
  prepared_ = false;
}

void TImageCommand::DoIt() {
  if (resetsTiming_) ResetTimedSectionTotals();
  // The user knows only the whole by name.
  const FailureMessage name = isSubCommand_ ? FailureMessage() : FailureMessage::ForCommand(Number());
  WithFailureMessage(name, document_.GetTitle(), [this] { DoTimed(); });
  AnnounceTimedSectionTotals();
}

bool TImageCommand::HasEffect() const {
  bool hasEffect = true;  // also where the disk fails while pixels are compared: the Undo must not be lost
  std::ignore = Protect([&] { hasEffect = HasOwnEffect() || (chain_ && chain_->HasEffect()); });
  return hasEffect;
}

void TImageCommand::UndoIt() {
  const TTimedSection timed;
  const TNoAbortSection noAbort;
  const bool wasApplied = applied_;
  if (wasApplied) Undo();
  // Cleared only after Undo has succeeded; if that throws, the command still counts as applied.
  applied_ = false;
  const auto failure = Protect([this] {
    if (chain_) chain_->UndoIt();
  });
  if (!failure) return;
  // The chain has put itself back by now, so this command must be redone to match it.
  if (wasApplied) Redo();
  applied_ = wasApplied;
  throw *failure;
}

void TImageCommand::RedoIt() {
  const TTimedSection timed;
  const TNoAbortSection noAbort;
  if (chain_) chain_->RedoIt();
  if (applied_) return;
  if (const auto failure = Protect([this] { Redo(); })) {
    if (chain_) chain_->UndoIt();
    throw *failure;
  }
  applied_ = true;
}

void TImageCommand::Commit() {
  const TNoAbortSection noAbort;
  if (chain_) chain_->Commit();
  DoCommit();
}

void TImageCommand::DoTimed() {
  const TTimedSection timed;
  // Prepare may chain further commands, so it has to come before the chain is done. If it throws,
  // prepared_ stays false and the next DoIt tries again.
  if (!prepared_) Prepare();
  prepared_ = true;
  if (chain_) chain_->DoIt();

  if (!applied_) {
    if (const auto failure = Protect([this] { Do(); })) {
      if (chain_ && chain_->CanUndo()) chain_->UndoIt();
      throw *failure;
    }
    // Set after Do, so that its first run still finds WasEverApplied false. Undoing clears
    // applied_ but not everApplied_.
    applied_ = everApplied_ = true;
  }
  // A sub-command may have changed its mind while it was done.
  if (chain_) TakeTraitsOfChain();
}

void TImageCommand::TakeTraitsOfChain() {
  // This goes one way only: a part can take away the Undo or add a change, never the reverse.
  if (!chain_->CanUndo()) SetCanUndo(false);
  if (chain_->CausesChange()) SetCausesChange(true);
}
