#include "framework/windows/window_link.h"

#include "framework/events/event_loop.h"
#include "framework/windows/input_routing.h"
#include "framework/windows/window.h"
#include "framework/windows/window_list.h"

void WindowLink::OnPaint(const Region& update) {
  window_.Paint(update);
}

void WindowLink::OnMove() {
  window_.AdoptPlatformBounds();
}

void WindowLink::OnResize() {
  window_.AdoptPlatformBounds();
  window_.AdjustFrame();  // for views whose size depends on the screen's ratio
}

// Dialogs are active while they are posed and palettes while they are shown, whatever the desktop thinks.
// Under a dialog no document is; the end of the pose activates the right one.
void WindowLink::OnActivate(bool active) {
  if (Kind() != platform::WindowKind::kDocument || (active && PosedWindow())) return;
  if (active != window_.IsActive()) window_.SetActiveState(active);
}

platform::Activation WindowLink::OnMouseActivate(const platform::MouseEvent& event) {
  const bool comesForward = !PosedWindow() && window_.ComesForwardOnClick(event);
  return comesForward ? platform::Activation::kActivate : platform::Activation::kStayBehind;
}

void WindowLink::OnCloseRequest() {
  window_.CloseRequested();
}

void WindowLink::OnMouseDown(const platform::MouseEvent& event) {
  // A field of a palette may have had the target since the window was activated.
  if (window_.IsActive() && !window_.Floats()) EventLoop().SetTarget(&window_.GetWindowTarget());
  window_.HandleMouseDown(event.point, event);
}

void WindowLink::OnMouseUp(const platform::MouseEvent& event) {
  AdjustCursor(event.screenPoint);
}

void WindowLink::OnMouseMove(const platform::MouseEvent& event) {
  AdjustCursor(event.screenPoint);
}

void WindowLink::OnMouseLeave() {
  EndHover();
}

platform::Verdict WindowLink::OnWheel(const platform::WheelEvent& event) {
  TView* view = &window_.ViewAt(event.point);
  while (view && !(view->IsEnabled() && view->DoWheel(view->WindowToLocalPoint(event.point), event)))
    view = view->SuperView();
  AdjustCursor(event.screenPoint);
  return view ? platform::Verdict::kTaken : platform::Verdict::kPass;
}

platform::Verdict WindowLink::OnKey(const platform::KeyEvent& key) {
  using platform::Verdict;
  if (Kind() == platform::WindowKind::kDocument) return Verdict::kPass;
  if (OfferKeyToHelp(key, window_.GetWindowTarget().GetHelpId()) == Verdict::kTaken) return Verdict::kTaken;
  return Kind() == platform::WindowKind::kDialog ? SendKeyToTarget(key) : Verdict::kPass;
}

std::vector<platform::NamedPart> WindowLink::NamedParts() const {
  std::vector<platform::NamedPart> parts;
  window_.CollectNamedParts(parts);
  return parts;
}
