#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "core/signal.h"
#include "document/image/image_document.h"

// The pixels of all channels of all layers: comparing takes the longer, the more there are.
int64_t CountSamples(const TImageDocument& photo);

// Compares a photo before a command with what Undo makes of it, and the command's result with that of Redo.
// Without a command nothing may change.
class UndoWatch {
public:
  UndoWatch();

  // At rest: remembers the active photo, unless it is large.
  void Begin();
  // At rest again: if just one command has followed, undoes and redoes it. Answers what is wrong, or nothing.
  std::string Check();
  // What the menu calls the command of the last check; empty if there was nothing to check.
  const std::string& Checked() const { return checked_; }

private:
  TWeakRef<TImageDocument> photo_;
  std::unique_ptr<TImageDocument> before_;
  TWeakRef<const TCommand> lastCommand_;  // the next one may lie where it lay
  bool wasDone_ = false;
  bool hadHandles_ = false;
  bool hadPickedWords_ = false;
  int commands_ = 0;
  int undoable_ = 0;
  std::string checked_;
  Connection connection_;
};
