#pragma once

#include <memory>

#include "core/signal.h"
#include "core/weak_ref.h"
#include "framework/events/command.h"

class TImageDocument;
class TImageView;

// The base of all that changes an image document. A subclass overrides Do and, unless its Do is an exchange
// that undoes itself, Undo and Redo.
//
// Sub-commands are done before their owner, in the order in which they were chained, and undone after it in
// the opposite one: to the user it is all one step.
class TImageCommand : public TCommand {
public:
  // Whatever the traits say, the document is who hears of the change.
  TImageCommand(CommandNumber number, TImageView& view, CommandTraits traits = {});
  TImageCommand(CommandNumber number, TImageDocument& document, CommandTraits traits = {});
  // For another context, which must commit the command before the document goes.
  TImageCommand(CommandNumber number, TUndoTarget& context, TImageDocument& document,
                CommandTraits traits = {});

  // Before all pixels of a document are exchanged at once, usually for an image of another size, and before
  // the work for that. A tool that holds on to places in the photo ends now.
  static Signal<TImageDocument&>& ImageWillChange();

  TImageDocument& Document() const { return document_; }
  // Null for a command that came from no view, and once the view has gone.
  TImageView* View() const;

  // In the constructor or in Prepare. The whole can be undone only if every part can. Null does nothing.
  void ChainCommand(std::unique_ptr<TImageCommand> subCommand);

  // Undoes the command, so that the next DoIt prepares it afresh.
  void Abandon();

  // Only this can be cancelled. After a failure the sub-commands are undone; the failure names the command
  // and the document. An override ends by calling this one.
  void DoIt() override;
  // If any part of it has one.
  bool HasEffect() const final;
  // These may find the disk full. Then they take back what they have done.
  void UndoIt() final;
  void RedoIt() final;
  void Commit() final;

protected:
  // Once, before anything of the command or its sub-commands is done.
  virtual void Prepare() {}
  // If one of these fails, it must leave the document as it found it.
  virtual void Do() {}
  virtual void Undo() { Do(); }
  virtual void Redo() { Do(); }
  virtual void DoCommit() {}
  // Whether what Do has done makes any difference. Without one the Undo of the step before is kept.
  virtual bool HasOwnEffect() const { return true; }

  // Whether Do has ever succeeded.
  bool WasEverApplied() const { return everApplied_; }
  // For a command whose time has begun before DoIt, as that of a stroke has.
  void KeepTimingTotals() { resetsTiming_ = false; }

private:
  void DoTimed();
  void TakeTraitsOfChain();

  TImageDocument& document_;
  TWeakRef<TImageView> view_;
  // The newest sub-command. Its own chain leads through its sub-commands on to the older ones.
  std::unique_ptr<TImageCommand> chain_;
  bool isSubCommand_ = false;
  bool resetsTiming_ = true;
  bool prepared_ = false;
  bool applied_ = false;
  bool everApplied_ = false;
};
