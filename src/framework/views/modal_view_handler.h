#pragma once

#include <memory>

#include "framework/events/event_filter.h"

class TView;
namespace platform {
struct KeyEvent;
}

// Keeps the user in an operation that runs inside a document's view, such as a crop. Return accepts it;
// Escape, Ctrl+period and the view's closing cancel it. Of the menus only the view's own commands, Close and
// Quit remain.
class TModalViewHandler : public TEventFilter {
public:
  static constexpr FourCharCode kIdentifier = "modv"_code;

  TModalViewHandler() : TEventFilter(kIdentifier) {}

  // Each ends the operation, and so calls Remove.
  virtual void Accept() = 0;
  virtual void Cancel() = 0;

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
  // Close or Quit is on its way. An operation that this leaves running is cancelled.
  virtual void EndModalView(CommandNumber) { Accept(); }

  void Changed(ChangeNumber change, TRootObject& sender, TCommand* cause) override;

private:
  TView& View() const;
  void EndBefore(CommandNumber number);
};

// `view` is the target of its window.
void InstallModalViewHandler(TView& view, std::unique_ptr<TModalViewHandler> handler);
