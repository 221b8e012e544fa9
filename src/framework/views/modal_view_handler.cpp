/*
 * Filters the events, commands and menu set-up of a view while an operation runs in it. Keys go to
 * TakeKey first, then to the accept and cancel keys, and the rest pass on. Commands are offered to
 * the view and to the features that reach under dialogs, and only then does AnswerTo decide.
 */
#include "framework/views/modal_view_handler.h"

#include <utility>

#include "codes/framework.h"
#include "framework/events/event_loop.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "framework/views/view.h"
#include "framework/windows/input_routing.h"
#include "framework/windows/window.h"
#include "framework/windows/window_list.h"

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
  // It is a filter to get events, and a dependent to hear in Changed that the view is closing.
  view.AddDependent(view.AddFilter(std::move(handler)));
}

void TModalViewHandler::Remove() {
  TEventTarget* view = Owner();
  // Without an owner it has been removed already, so a second call does nothing.
  if (!view) return;
  view->RemoveDependent(*this);
  // Often called from within PassEvent or PassCommand, so the handler must live until those
  // return.
  EventLoop().FreeLater(view->RemoveFilter(*this));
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

Meanwhile TModalViewHandler::AnswerTo(CommandNumber number) const {
  return number == kCmdClose || number == kCmdQuit ? Meanwhile::kEndFirst : Meanwhile::kRefuse;
}

void TModalViewHandler::EndFirst() {
  MakeWay();
  EventLoop().PerformQueuedCommands();
}

void TModalViewHandler::PassCommand(CommandNumber number) {
  if (number == kCmdAcceptModalView || number == kCmdCancelModalView) {
    number == kCmdAcceptModalView ? Accept() : CancelledByUser();
    // Runs after Remove has been called, which the deferred freeing allows.
    return EventLoop().Hooks().defaultToolRequested.Emit();
  }
  if (View().DoViewCommand(number) || GetFeatures().Commands().Offer(number, CommandReach::kUnderDialogs))
    return;
  const Meanwhile answer = AnswerTo(number);
  if (answer == Meanwhile::kTake) return Take(number);
  if (answer == Meanwhile::kRefuse) return;
  // The commands performed in EndFirst may close the view, so it is held weakly and tested before
  // use.
  const TWeakRef<TView> view = &View();
  EndFirst();
  if (view) PerformAfterEnd(number, *view);
}

void TModalViewHandler::PerformAfterEnd(CommandNumber number, TView& view) {
  view.HandleCommand(number);
}

void TModalViewHandler::PassSetupMenus() {
  // What is enabled here should match what PassCommand carries out.
  View().SetupViewMenus();
  GetFeatures().Commands().SetUpMenus(CommandReach::kUnderDialogs);
  EnableCommand(kCmdAcceptModalView);
  EnableCommand(kCmdCancelModalView);
  EnableCommand(kCmdClose, !EventLoop().Modal().InModalState());
  EnableCommand(kCmdQuit, !EventLoop().Modal().InModalState());
}

void TModalViewHandler::Changed(ChangeNumber change, TRootObject&, TCommand*) {
  if (change == kChangeClosing) Cancel();
}

TView& TModalViewHandler::View() const {
  // The cast holds because the handler is installed on a TView. After Remove there is no owner, so
  // this must not be called.
  return static_cast<TView&>(*Owner());
}

TModalViewHandler* RunningOperation() {
  TWindow* window = ActiveDocumentWindow();
  // The cast relies on the identifier being used by this class and those derived from it.
  return window ? static_cast<TModalViewHandler*>(
                      window->GetWindowTarget().FindFilter(TModalViewHandler::kIdentifier))
                : nullptr;
}
