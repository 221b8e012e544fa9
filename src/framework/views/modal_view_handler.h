#pragma once

#include <memory>

#include "framework/events/event_filter.h"

class TView;
namespace platform {
struct KeyEvent;
}

// What an operation does with a command that comes while it is under way.
enum class Meanwhile {
  kTake,      // carries it out itself, and goes on
  kEndFirst,  // ends, and the command runs after it
  kRefuse,    // has greyed it. Unless it has given a reason, a button ends it all the same
};

// Keeps the user in an operation that runs inside a document's view: a trim frame, handles, picked words.
// Return accepts it; Escape, Ctrl+period and the view's closing cancel it. Commands that reach under dialogs,
// such as zooming and help, run beside it. As long as nothing is overridden, it greys all others but Close
// and Quit.
class TModalViewHandler : public TEventFilter {
public:
  static constexpr FourCharCode kIdentifier = "modv"_code;

  TModalViewHandler() : TEventFilter(kIdentifier) {}

  // Each ends the operation, and so calls Remove.
  virtual void Accept() = 0;
  virtual void Cancel() = 0;
  virtual Meanwhile AnswerTo(CommandNumber number) const;
  // Whether the photo will be another one after EndFirst, so that there is something to save.
  virtual bool HasChanges() const { return false; }

  // For a command, a button or whatever else comes before it: ends it as MakeWay says, and performs what that
  // has posted.
  void EndFirst();
  // Takes it off its view. It is freed once the running handlers have returned.
  void Remove();

  void PassEvent(EventNumber number, TEventTarget* source, TEvent* event) override;
  void PassCommand(CommandNumber number) override;
  void PassSetupMenus() override;

protected:
  // Is asked before the keys that accept and cancel; answers whether it has taken this one.
  virtual bool TakeKey(const platform::KeyEvent&) { return false; }
  // By the key or the button that says so.
  virtual void CancelledByUser() { Cancel(); }
  // For something else: by accepting or by cancelling.
  virtual void MakeWay() { Accept(); }
  // A command that it takes.
  virtual void Take(CommandNumber) {}
  // One that had to wait for its end.
  virtual void PerformAfterEnd(CommandNumber number, TView& view);

  void Changed(ChangeNumber change, TRootObject& sender, TCommand* cause) override;

private:
  TView& View() const;
};

// `view` is the target of its window.
void InstallModalViewHandler(TView& view, std::unique_ptr<TModalViewHandler> handler);
// The one under way in the active view, or null.
TModalViewHandler* RunningOperation();
