/*
 * Joins a view tree to a window of the platform and keeps the two in step. Both constructors go
 * through Connect, which makes the link and the port before anything else can use them. Places and
 * sizes pass through SetFrame, which ends by taking over the bounds the platform really has. The
 * window target is remembered while the window is inactive; activation makes it the current
 * target, except in floating windows, where a view has to ask for the role.
 */
#include "framework/windows/window.h"

#include <algorithm>
#include <utility>

#include "core/scope_guard.h"
#include "foundation/resources/records.h"
#include "foundation/text/text.h"
#include "framework/events/event_loop.h"
#include "framework/menus/menu_commands.h"
#include "framework/views/view_registry.h"
#include "framework/windows/window_link.h"
#include "framework/windows/window_list.h"
#include "graphics/drawing/drawing.h"
#include "graphics/ports/window_port.h"
#include "platform/desktop.h"
#include "platform/look.h"

using platform::WindowKind;

namespace {

// Cuts the middle out of a very long title. What follows an '@' is the zoom, and stays.
std::string CaptionFor(const std::string& title) {
  constexpr size_t kLongest = 100;
  constexpr size_t kKept = 48;

  const std::u32string characters = DecodeUtf8(title);
  if (characters.size() <= kLongest) return title;
  // Without an '@' the search gives npos, and the last character is the tail: 120 characters
  // become the first 48, three dots and the last one.
  const size_t tail = std::min(characters.find(U'@'), characters.size() - 1);
  // A tail at 49 or before would save one character at most for three dots, or repeat some of the
  // text, so such a title stays whole.
  if (tail <= kKept + 1) return title;
  return EncodeUtf8(characters.substr(0, kKept) + U"..." + characters.substr(tail));
}

// If the current target is in this view, the active document gets the role back, or else the application.
void ReleaseCurrentTarget(const TView& view) {
  const auto* target = dynamic_cast<TView*>(&EventLoop().GetTarget());
  if (!target || !target->IsWithin(view)) return;

  TWindow* document = ActiveDocumentWindow();
  // The window that is losing the target must not get it straight back, hence the last test.
  const bool takesOver = document && document->IsActive() && document != view.GetWindow();
  EventLoop().SetTarget(takesOver ? &document->GetWindowTarget() : nullptr);
}

}  // namespace

TWindow::TWindow(const platform::WindowStyle& style, LongPoint size, TWindowOwner* owner)
    : TView(LongRect::OfSize(size)) {
  Connect(style, owner);
}

TWindow::TWindow(ViewRecord& record, WindowKind kind) : TView(record) {
  const uint16_t flags = record.fields.ReadUint16();
  firstTarget_ = record.fields.ReadCode();
  std::string title = record.fields.ReadCountedText();

  const bool closable = kind == WindowKind::kDialog || (flags & kWindowClosable) != 0;
  const bool resizable = (flags & kWindowResizable) != 0;
  closesWithoutDocument_ = (flags & kWindowCloseWithoutDocument) != 0;
  Connect({.kind = kind, .closable = closable, .resizable = resizable}, record.owner);
  SetTitle(std::move(title));
  // The layout of a resource is as tight as it can be.
  if (resizable) link_->SetSizeLimits(Size(), platform::MainScreen().usable.Size());
}

void TWindow::Connect(const platform::WindowStyle& style, TWindowOwner* owner) {
  link_ = std::make_unique<WindowLink>(style, *this);
  port_ = std::make_unique<WindowPort>(*link_);
  link_->SetBackground(platform::look::kFace);
  link_->SetSize(Size());
  frame_ = link_->Bounds();
  window_ = this;
  shown_ = false;
  closable_ = style.closable;
  owner_ = owner;
  SetNextHandler(owner ? static_cast<TEventTarget*>(owner) : &EventLoop());
  AddToWindowList(*this);
}

TWindow::~TWindow() {
  // The views go while the link, the port and the targets still exist; the base destructor would
  // run after those members are gone. Being marked closed keeps the window out of OpenWindows
  // meanwhile.
  closed_ = true;
  FreeSubViews();
}

void TWindow::DoPostCreate() {
  TView::DoPostCreate();
  // The constructor only keeps the code, because the views it could name are not yet attached
  // then.
  if (firstTarget_ != kBlankCode) SetWindowTarget(&RequireSubView(firstTarget_));
}

platform::Window& TWindow::PlatformWindow() const {
  return *link_;
}

bool TWindow::Floats() const {
  return link_->Kind() == WindowKind::kPalette || link_->Kind() == WindowKind::kColumn ||
         link_->Kind() == WindowKind::kStrip;
}

TUndoTarget* TWindow::GetContext() {
  return owner_ ? static_cast<TUndoTarget*>(owner_.Get()) : this;
}

void TWindow::SetTitle(std::string title) {
  title_ = std::move(title);
  link_->SetTitle(CaptionFor(title_));
  if (link_->Kind() == WindowKind::kDocument) link_->SetCaptionTip(title_);
}

void TWindow::SetFrame(const LongRect& frame) {
  // AdoptPlatformBounds passes the link's own bounds, which fail this test, so a move reported by
  // the platform is not sent back to it.
  if (frame != link_->Bounds() && frame != GetFrame()) {
    // A dialog that is only resized stays without a place, and so is centred when it is shown.
    const bool moves = frame.TopLeft() != GetFrame().TopLeft();
    moves ? link_->SetBounds(frame) : link_->SetSize(frame.Size());
  }
  TView::SetFrame(link_->Bounds());
}

void TWindow::AdoptPlatformBounds() {
  SetFrame(link_->Bounds());
}

void TWindow::SetShown(bool shown) {
  if (shown == IsShown()) return;
  if (!shown) {
    if (active_) SetActiveState(false);
    // Does nothing unless a pose is still without an answer, so hiding a posed dialog from a
    // handler ends its loop as a cancel.
    EndModal(kCancelItem);
    TView::SetShown(false);
    link_->Hide();
    return;
  }

  closed_ = false;
  Open();
  TView::SetShown(true);
  link_->Show();
  AdoptPlatformBounds();
  if (Floats()) {
    link_->Raise();
    SetActiveState(true);
  } else if (link_->Kind() == WindowKind::kDocument) {
    link_->Activate();
  }
}

void TWindow::Select() {
  if (link_->State() == platform::WindowState::kMinimized) link_->SetState(platform::WindowState::kNormal);
  link_->Activate();
}

void TWindow::Close() {
  // Closing again has no effect until SetShown(true) clears the mark.
  if (std::exchange(closed_, true)) return;
  TView::Close();
  SetShown(false);
  // SetShown returns early for a window that is already hidden, so the target has to be released
  // here too.
  ReleaseCurrentTarget(*this);
  InvalidateMenuState();
}

void TWindow::CommitAndClose() {
  CommitLastCommand();
  Close();
}

void TWindow::CloseRequested() {
  if (posed_) {
    EndModal(kCancelItem);
  } else if (link_->Kind() == WindowKind::kDocument && owner_) {
    // Goes by way of the window target, so that the views can handle Close before it reaches
    // DoCommand.
    GetWindowTarget().HandleCommand(kCmdClose);
  } else {
    CommitAndClose();
  }
}

bool TWindow::ComesForwardOnClick(const platform::MouseEvent& event) {
  const bool isOnPhoto = link_->Kind() == WindowKind::kDocument && GetExtent().ContainsPoint(event.point);
  return !isOnPhoto || !EventLoop().Hooks().toolClaimsClick(*this, event);
}

void TWindow::SetActiveState(bool active) {
  active_ = active;
  InvalidateMenuState();
  TView::SetActiveState(active);
  if (!active) {
    ReleaseCurrentTarget(*this);
  } else if (!Floats()) {
    EventLoop().SetTarget(&GetWindowTarget());
  }
}

TView& TWindow::GetWindowTarget() {
  return windowTarget_ ? *windowTarget_ : *this;
}

void TWindow::SetWindowTarget(TView* view) {
  TView& oldTarget = GetWindowTarget();
  TView& newTarget = view ? *view : *this;
  if (&newTarget == &oldTarget) return;

  // The old target hears of it while it still has the role, the new one once it has it.
  oldTarget.HandleEvent(kEventResignedWindowTarget, &oldTarget);
  windowTarget_ = &newTarget;
  if (active_ && !Floats()) EventLoop().SetTarget(&newTarget);
  newTarget.HandleEvent(kEventBecameWindowTarget, &newTarget);
}

void TWindow::ForgetTargetsIn(const TView& view) {
  // In an active window that does not float this moves the current target as well; the next line
  // serves the other cases.
  if (GetWindowTarget().IsWithin(view)) SetWindowTarget(nullptr);
  ReleaseCurrentTarget(view);
}

void TWindow::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  auto* view = dynamic_cast<TView*>(source);
  if (number == kEventWantsToBeTarget && view) {
    if (!active_) return;
    SetWindowTarget(view);
    // Needed besides SetWindowTarget, which leaves the current target alone in a palette and
    // returns early if the view already is the window target.
    EventLoop().SetTarget(view);
  } else if (number == kEventDismiss && view) {
    // Cancelling skips Validate. If another control fails it, no result is set and the pose goes
    // on.
    if (view->Identifier() == kCancelItem || Validate()) EndModal(view->Identifier());
  } else {
    TView::DoEvent(number, source, event);
  }
}

void TWindow::DoCommand(CommandNumber number) {
  if (number != kCmdClose || link_->Kind() != WindowKind::kDocument) {
    TView::DoCommand(number);
  } else if (owner_ && !closesWithoutDocument_) {
    owner_->WindowWantsToClose(*this);
  } else {
    CommitAndClose();
  }
}

void TWindow::DoSetupMenus() {
  // What lies behind a dialog must not be saved or undone under its feet.
  if (posed_) return;
  TView::DoSetupMenus();
  if (link_->Kind() == WindowKind::kDocument) EnableCommand(kCmdClose, closable_);
}

GraphicsPort& TWindow::FocusPort(const TView& view) {
  // This is the window's corner in the view's coordinates: (-20, -30) for an unscrolled view at
  // (20, 30). The update area is in window coordinates, so moving it by the origin brings it into
  // the view's.
  const LongPoint origin = view.WindowToLocalPoint({});
  SetPortOrigin(*port_, origin);
  SetClipRegion(*port_, view.IsShown() ? view.GetVisibleRect() : LongRect{});
  if (painting_) IntersectClip(*port_, painting_->MovedBy(origin));
  return *port_;
}

void TWindow::Paint(const Region& update) {
  const TPortStateSaver state(*port_);  // a paint may interrupt a drag or other drawing
  // While this is set, FocusPort confines each view it prepares to the update area.
  const ScopedValue painting(painting_, update);
  port_->State() = {};
  DrawRect(update.Bounds());
}

void TWindow::Draw(GraphicsPort& port, const LongRect& area) {
  EraseRectToBackColor(port, area);
}

std::unique_ptr<TWindow> CreateWindowFromResource(ViewNumber id, TWindowOwner* owner) {
  std::unique_ptr<TView> root = ReadViewTree(id, owner);
  // Connect makes a window its own GetWindow, so this proves the root is a TWindow before the cast
  // below.
  if (root->GetWindow() != root.get()) FailProgramError();
  FinishViewTree(*root);
  return std::unique_ptr<TWindow>(static_cast<TWindow*>(root.release()));
}
