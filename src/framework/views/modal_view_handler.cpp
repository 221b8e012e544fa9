#include "framework/views/modal_view_handler.h"

#include <utility>

#include "codes/framework.h"
#include "framework/application/application_base.h"
#include "framework/menus/menu_commands.h"
#include "framework/views/view.h"
#include "framework/windows/input_routing.h"

namespace {

using platform::Key;
using platform::KeyEvent;

bool Accepts(const KeyEvent& key) {
  return key.key == Key::kReturn || key.key == Key::kEnter;
}

bool Cancels(const KeyEvent& key) {
  return key.key == Key::kEscape || (key.key == platform::KeyFor('.') && key.modifiers.control);
}

}  // namespace

void InstallModalViewHandler(TView& view, std::unique_ptr<TModalViewHandler> handler) {
  view.AddDependent(view.AddFilter(std::move(handler)));
}

void TModalViewHandler::Remove() {
  TEventTarget* view = Owner();
  if (!view) return;
  view->RemoveDependent(*this);
  Application().FreeLater(view->RemoveFilter(*this));
}

void TModalViewHandler::PassEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  TInputEventRecord* input = KeyRecordOf(event);
  if (input && TakeKey(*input->Key())) {
    input->taken = true;
    return;
  }
  if (!input || !(Accepts(*input->Key()) || Cancels(*input->Key()))) {
    return TEventFilter::PassEvent(number, source, event);
  }
  input->taken = true;
  // A key that has just ended a dialog is still to repeat, or to come up.
  if (input->Key()->action != KeyEvent::Action::kDown) return;
  Accepts(*input->Key()) ? Accept() : CancelledByUser();
}

void TModalViewHandler::PassCommand(CommandNumber number) {
  if (View().DoViewCommand(number)) return;
  switch (number) {
    case kCmdAcceptModalView:
    case kCmdCancelModalView:
      number == kCmdAcceptModalView ? Accept() : CancelledByUser();
      Application().Hooks().defaultToolRequested.Emit();
      break;
    case kCmdClose:
    case kCmdQuit: EndBefore(number); break;
    default: TEventFilter::PassCommand(number);
  }
}

void TModalViewHandler::PassSetupMenus() {
  View().SetupViewMenus();
  EnableCommand(kCmdAcceptModalView);
  EnableCommand(kCmdCancelModalView);
  EnableCommand(kCmdClose, !Application().Modal().InModalState());
  EnableCommand(kCmdQuit, !Application().Modal().InModalState());
}

void TModalViewHandler::Changed(ChangeNumber change, TRootObject&, TCommand*) {
  if (change == kChangeClosing) Cancel();
}

TView& TModalViewHandler::View() const {
  return static_cast<TView&>(*Owner());
}

void TModalViewHandler::EndBefore(CommandNumber number) {
  const TWeakRef<TView> view = &View();
  EndModalView(number);
  if (Owner()) Cancel();
  Remove();
  // The document must have its change before it asks about saving.
  Application().PerformQueuedCommands();
  if (view) view->HandleCommand(number);
}
