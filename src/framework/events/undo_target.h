#pragma once

#include <memory>

#include "framework/events/command.h"

// A target that performs commands and holds one level of Undo: the application, a document, a window.
class TUndoTarget : public TEventTarget {
public:
  using TEventTarget::TEventTarget;

  // Who performs the commands that this target makes. A view answers its document or window.
  virtual TUndoTarget* GetContext() { return this; }

  // The step before it is committed only when the new command has changed something: not if it fails, nor if
  // it has no effect.
  void PerformCommand(std::unique_ptr<TCommand> command);
  virtual void CommitLastCommand();
  // The newest of the last step.
  TCommand* GetLastCommand() const;

  void SetupMenus() override;

protected:
  void DoCommand(CommandNumber number) override;

private:
  struct Step;

  void KeepForUndo(std::unique_ptr<TCommand> command);
  bool CanUndoOrRedo() const;
  void UndoOrRedo();

  std::shared_ptr<Step> lastStep_;  // shared with an Undo that is running
};
