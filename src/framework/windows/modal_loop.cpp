// The modal side of TWindow.

#include <functional>
#include <optional>
#include <variant>

#include "core/scope_guard.h"
#include "foundation/progress/abort.h"
#include "framework/events/event_loop.h"
#include "framework/windows/input_routing.h"
#include "framework/windows/window.h"
#include "framework/windows/window_link.h"
#include "framework/windows/window_list.h"
#include "platform/cursor.h"
#include "platform/repeat_input.h"

using platform::Verdict;

namespace {

// The window that is active, or would be if no newer dialog were up.
TWindow* FrontWindow() {
  TWindow* dialog = PosedWindow();
  return dialog ? dialog : ActiveDocumentWindow();
}

}  // namespace

FourCharCode TWindow::PoseModally() {
  if (posed_) FailProgramError();
  EndTimedOperation();
  platform::HideBusyCursor();
  EndHover();

  const TWeakRef<TEventTarget> formerTarget = &EventLoop().GetTarget();
  if (TWindow* front = FrontWindow(); front && front->IsActive()) front->SetActiveState(false);

  const std::optional<Failure> failure = Protect([this] { RunModalLoop(); });
  const FourCharCode result = modalResult_.value_or(kCancelItem);
  AdoptPlatformBounds();
  SetShown(false);

  if (TWindow* front = FrontWindow()) {
    if (!front->IsActive()) front->SetActiveState(true);
  } else {
    EventLoop().SetTarget(formerTarget.Get());
  }
  if (failure) throw *failure;
  return result;
}

void TWindow::RunModalLoop() {
  const ModalState::Scope level(ModalKind::kDialog, this);
  const platform::InputFilter filter(std::bind_front(&TWindow::JudgeModalInput, this));
  const ScopedValue posed(posed_, true);
  modalResult_.reset();

  Show();
  SetActiveState(true);
  if (windowTarget_) windowTarget_->TakeKeyboardFocus();
  EventLoop().RunLoopUntil([this] { return modalResult_.has_value(); });
}

void TWindow::EndModal(FourCharCode result) {
  if (posed_ && !modalResult_) modalResult_ = result;
}

bool TWindow::GetsMouse() const {
  const TWindow* dialog = PosedWindow();
  return !dialog || dialog == this || dialog->LetsMouseThroughTo(*this);
}

Verdict TWindow::JudgeModalInput(const platform::InputEvent& event, const platform::InputTarget& target) {
  using Part = platform::InputTarget::Part;

  // A click in a photo gives the keyboard to the frame.
  const auto* mouse = std::get_if<platform::MouseEvent>(&event);
  if (PosedWindow() == this && mouse && mouse->action == platform::MouseEvent::Action::kUp && target.window &&
      target.window->Kind() == platform::WindowKind::kDocument) {
    link_->Activate();
  }

  // Alerts and the toolkit's dialogs above this one look after themselves, and the menus grey what is not
  // possible now.
  if (PosedWindow() != this || target.window == link_.get()) return Verdict::kPass;
  if (target.part == Part::kNone || target.part == Part::kMenuBar) return Verdict::kPass;
  if (target.window && target.window->Kind() == platform::WindowKind::kAlert) return Verdict::kPass;

  // It was typed before the desktop gave this dialog the keyboard, or after a click took that away.
  if (std::holds_alternative<platform::KeyEvent>(event)) {
    if (!link_->IsActive()) link_->Activate();
    platform::RepeatKeyIn(*link_);
    return Verdict::kTaken;
  }

  if (!StartsSomething(event)) return Verdict::kPass;
  const TWindow* window = WindowOf(target.window);
  if (window && target.part != Part::kBorder && window->GetsMouse()) return Verdict::kPass;
  if (mouse && window && window->TakesMouseUnderDialog(mouse->point)) return Verdict::kPass;
  if (mouse) {
    EventLoop().Beep();
    link_->Activate();
  }
  return Verdict::kTaken;
}
