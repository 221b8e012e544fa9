#pragma once

#include <memory>

#include "framework/events/command.h"

// A target that performs commands and holds one level of Undo: the application, a document, a window.
class TUndoTarget : public TEventTarget {
public:
  using TEventTarget::TEventTarget;

  // Who performs the commands that this target makes. A view answers its document or window.
  virtual TUndoTarget* GetContext() { return this; }

  // The last command is committed before the new one runs, so also when the new one fails.
  void PerformCommand(std::unique_ptr<TCommand> command);
  virtual void CommitLastCommand();
  TCommand* GetLastCommand() const { return lastCommand_.get(); }

  void SetupMenus() override;

protected:
  void DoCommand(CommandNumber number) override;

private:
  bool CanUndoOrRedo() const;
  void UndoOrRedo();

  std::shared_ptr<TCommand> lastCommand_;  // shared with an Undo that is running
};
