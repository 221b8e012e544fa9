/*
 * Turns what the desktop tells the frame into commands, menu updates and signals of the
 * application's hooks. Each handler first asks for TEventLoop::Instance() and does nothing without
 * it, since the frame can outlive the application or precede it. The close box takes the same way
 * as a menu item, through OnCommand.
 */
#include "framework/application/frame_base.h"

#include "framework/application/application_base.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/input_routing.h"

void TFrameBase::OnRefreshMenus() {
  if (TEventLoop::Instance()) Application().UpdateMenusIfStale();
}

void TFrameBase::OnCommand(CommandNumber command, platform::Modifiers held) {
  // The signal waits for a true answer from DispatchMenuCommand, so a command that was not carried
  // out is not reported.
  if (TEventLoop::Instance() && Application().DispatchMenuCommand(command, held)) itemPerformed.Emit(command);
}

platform::Verdict TFrameBase::OnKey(const platform::KeyEvent& key) {
  using platform::Verdict;
  if (!TEventLoop::Instance()) return Verdict::kPass;
  // The order is the priority: help, then the target, then the photos, and the first taker ends
  // the search.
  if (OfferKeyToHelp(key, 0) == Verdict::kTaken || SendKeyToTarget(key) == Verdict::kTaken ||
      OfferKeyToPhotos(key) == Verdict::kTaken)
    return Verdict::kTaken;
  // Shift is not tested, so Shift+Tab counts as a spare Tab too; with Control or Alt the key is
  // passed back.
  if (key.key != platform::Key::kTab || key.modifiers.control || key.modifiers.alt) return Verdict::kPass;
  // The release of the key is taken as well but not signalled, so one press does not act twice.
  if (key.action != platform::KeyEvent::Action::kUp) Application().Hooks().spareTabPressed.Emit(key);
  return Verdict::kTaken;
}

void TFrameBase::OnWorkAreaMouse(const platform::MouseEvent& event) {
  if (!TEventLoop::Instance() || Application().Modal().InModalState()) return;
  if (event.action == platform::MouseEvent::Action::kDown && event.button == platform::MouseButton::kRight) {
    Application().Hooks().commandsPopupRequested.Emit(event.screenPoint);
  }
}

void TFrameBase::OnWorkAreaResize() {
  if (TEventLoop::Instance()) Application().Hooks().workAreaResized.Emit();
}

void TFrameBase::OnProgramActivate(bool active) {
  if (!TEventLoop::Instance()) return;
  ApplicationHooks& hooks = Application().Hooks();
  active ? hooks.programActivated.Emit() : hooks.programLeft.Emit();
  InvalidateMenuState();  // another program may have deleted the file of a photo
}

void TFrameBase::OnCloseRequest() {
  if (!TEventLoop::Instance()) return;
  Application().Modal().InModalState() ? Application().Hooks().closingRefused.Emit()
                                       : OnCommand(kCmdQuit, {});
}
