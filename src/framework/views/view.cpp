/*
 * Keeps the tree of views and carries geometry, drawing and clicks through it. Ownership runs down
 * through the subviews, while superView_ and window_ are plain pointers that Adopt and
 * RemoveSubView keep in step. Coordinates are converted one superview at a time, up to the root,
 * whose own coordinates are the window's. Changes of frame, visibility or state invalidate areas
 * and then call SyncTree, so that platform controls follow; painting comes back down through
 * DrawRect.
 */
#include "framework/views/view.h"

#include <algorithm>
#include <utility>

#include "codes/framework/views.h"
#include "framework/views/scroller.h"
#include "framework/views/track_command.h"
#include "framework/views/view_registry.h"
#include "framework/windows/window.h"
#include "graphics/drawing/drawing.h"
#include "platform/cursor.h"

namespace {

SizeDeterminer DeterminerAlong(SizeDeterminers determiners, Orientation along) {
  return along == Orientation::kVertical ? determiners.v : determiners.h;
}

// `action` may add and remove subviews.
template <typename Action>
void ForEachSubView(const TView& view, Action action) {
  // The walk goes over a copy of the list: subviews added meanwhile are not visited, and destroyed
  // ones are skipped.
  std::vector<TWeakRef<TView>> subViews;
  for (const auto& subView : view.SubViews()) subViews.emplace_back(subView.get());
  for (const auto& subView : subViews) {
    if (subView) action(*subView);
  }
}

}  // namespace

TView::TView(const LongRect& frame, SizeDeterminers determiners) : frame_(frame), determiners_(determiners) {}

TView::TView(ViewRecord& record)
    : name_(record.name),
      frame_(record.frame),
      determiners_(record.determiners),
      helpId_(record.helpId),
      shown_(record.shown) {
  SetIdentifier(record.identifier);
  TUndoTarget::SetEnabled(record.enabled);
}

TView::~TView() {
  FreeSubViews();
}

void TView::FreeSubViews() {
  // Each leaves the list before it is destroyed, so that nobody finds it half gone.
  while (!subViews_.empty()) {
    const std::unique_ptr<TView> front = std::move(subViews_.back());
    subViews_.pop_back();
  }
}

// The links to superview and window come first, because invalidating needs both to find the view's
// place. SyncTree waits until the whole subtree has been attached, so a control is made before it
// is placed.
TView& TView::Adopt(std::unique_ptr<TView> newView) {
  TView& view = *subViews_.emplace_back(std::move(newView));
  view.superView_ = this;
  if (!view.NextHandler()) view.SetNextHandler(this);
  view.SetWindow(window_);
  view.SyncTree();
  view.InvalidateAll();
  SubViewChangedFrame();
  return view;
}

std::unique_ptr<TView> TView::RemoveSubView(TView& view) {
  const auto place = std::ranges::find(subViews_, &view, &std::unique_ptr<TView>::get);
  if (place == subViews_.end()) FailProgramError();

  // Must precede the unlinking: without window and superview the area that the view leaves could
  // not be worked out.
  view.InvalidateAll();
  std::unique_ptr<TView> removed = std::move(*place);
  subViews_.erase(place);
  if (window_) window_->ForgetTargetsIn(view);
  view.superView_ = nullptr;
  if (view.NextHandler() == this) view.SetNextHandler(nullptr);
  view.SetWindow(nullptr);
  SubViewChangedFrame();
  return removed;
}

void TView::SetWindow(TWindow* window) {
  // Also stops at a subview that AttachToWindow has just added, since Adopt has given it the
  // window already.
  if (window == window_) return;
  window_ = window;
  AttachToWindow();
  ForEachSubView(*this, [window](TView& view) { view.SetWindow(window); });
}

void TView::SyncTree() {
  if (!window_) return;
  SyncPlatformControls();
  ForEachSubView(*this, [](TView& view) { view.SyncTree(); });
}

TView* TView::FindByIdentifier(FourCharCode identifier) {
  if (Identifier() == identifier) return this;
  // Searches the front-most branch first, so that one wins if an identifier occurs twice.
  for (auto view = subViews_.rbegin(); view != subViews_.rend(); ++view) {
    if (TView* found = (*view)->FindByIdentifier(identifier)) return found;
  }
  return nullptr;
}

bool TView::IsWithin(const TView& other) const {
  return this == &other || (superView_ && superView_->IsWithin(other));
}

TScroller* TView::GetScroller() const {
  if (!superView_) return nullptr;
  auto* scroller = dynamic_cast<TScroller*>(superView_);
  return scroller ? scroller : superView_->GetScroller();
}

TUndoTarget* TView::GetContext() {
  return window_ ? window_->GetContext() : this;
}

int32_t TView::GetHelpId() const {
  // 0 stands for no topic of its own, and the question goes up.
  return helpId_ == 0 && superView_ ? superView_->GetHelpId() : helpId_;
}

void TView::CollectNamedParts(std::vector<platform::NamedPart>& parts) const {
  if (!IsShown()) return;
  std::vector<platform::NamedPart> own;
  DescribeParts(own);
  for (platform::NamedPart& part : own) {
    // Clipping comes first, so a part that is scrolled out of sight ends up empty and is dropped
    // below.
    part.bounds = LocalToWindowRect(IntersectLongRects(part.bounds, GetVisibleRect()));
    part.enabled = part.enabled && IsEnabled();
    if (!part.name.empty() && !part.bounds.IsEmpty()) parts.push_back(std::move(part));
  }
  for (const auto& subView : subViews_) subView->CollectNamedParts(parts);
}

void TView::DescribeParts(std::vector<platform::NamedPart>& parts) const {
  parts.push_back({.name = name_, .role = platform::NamedPart::Role::kPicture, .bounds = GetExtent()});
}

void TView::Open() {
  AdjustFrame();
  InvalidateAll();
  ForEachSubView(*this, [](TView& view) { view.Open(); });
}

void TView::Close() {
  NotifyChange(kChangeClosing);
  ForEachSubView(*this, [](TView& view) { view.Close(); });
}

void TView::SetFrame(const LongRect& frame) {
  if (frame == frame_) return;
  const LongPoint oldSize = Size();
  if (!superView_ && frame.Size() == oldSize) {
    frame_ = frame;  // a window takes its pixels along
    return;
  }

  // Called before and after the change, to cover both the old place and the new one.
  InvalidateAll();
  frame_ = frame;
  InvalidateAll();
  // The superview hears of the new frame before the subviews adapt to it. A mere move does not
  // concern them, but their controls still have to follow through SyncTree.
  if (superView_) superView_->SubViewChangedFrame();
  if (Size() != oldSize) ForEachSubView(*this, [&](TView& view) { view.SuperViewResized(oldSize, Size()); });
  SyncTree();
}

void TView::AdjustFrame() {
  // From the top down, because a subview that is as large as its superview needs the final size of
  // that one.
  SetFrame(ComputeFrameFromDeterminers(frame_));
  ForEachSubView(*this, [](TView& view) { view.AdjustFrame(); });
}

LongRect TView::ComputeFrameFromDeterminers(LongRect frame) const {
  LongPoint size = frame.Size();
  for (const Orientation along : kOrientations) {
    // A root has nothing to follow and keeps its size, whatever its determiners say.
    if (superView_ && DeterminerAlong(determiners_, along) == SizeDeterminer::kSuperView) {
      size.Coordinate(along) = superView_->Size().Coordinate(along);
    }
  }
  return LongRect::At(frame.TopLeft(), size);
}

void TView::SuperViewResized(LongPoint oldSize, LongPoint newSize) {
  LongPoint size = Size();
  for (const Orientation along : kOrientations) {
    if (DeterminerAlong(determiners_, along) == SizeDeterminer::kRelative) {
      // A subview 50 high in a superview that grows from 100 to 130 becomes 80 high. Its top left
      // corner stays where it is.
      size.Coordinate(along) += (newSize - oldSize).Coordinate(along);
    }
  }
  SetFrame(ComputeFrameFromDeterminers(LongRect::At(frame_.TopLeft(), size)));
}

void TView::StoreTranslation(LongPoint translation) {
  translation_ = translation;
  SyncTree();
}

LongRect TView::GetVisibleRect() const {
  if (!superView_) return GetExtent();
  // Each level cuts off what its superview does not show. For a scroller of 300 by 200 scrolled to
  // {100, 0}, the extent to start from is {100, 0, 400, 200}.
  return IntersectLongRects(GetExtent(), SuperToLocalRect(superView_->GetVisibleRect()));
}

void TView::RevealRect(const LongRect& rect, LongPoint minimumToSee) {
  if (superView_) superView_->RevealRect(LocalToSuperRect(rect), minimumToSee);
}

LongPoint TView::LocalToWindowPoint(LongPoint point) const {
  return superView_ ? superView_->LocalToWindowPoint(LocalToSuperPoint(point)) : point;
}

LongPoint TView::LocalToScreenPoint(LongPoint point) const {
  if (!window_) FailProgramError();
  return window_->PlatformWindow().ToScreen(LocalToWindowPoint(point));
}

bool TView::IsShown() const {
  return shown_ && (!superView_ || superView_->IsShown());
}

bool TView::IsShownInWindow() const {
  return this == window_ || (shown_ && (!superView_ || superView_->IsShownInWindow()));
}

void TView::SetShown(bool shown) {
  if (shown == shown_) return;
  // Invalidate does nothing for a hidden view, so this call counts when hiding and the one after
  // the change when showing.
  InvalidateAll();
  shown_ = shown;
  InvalidateAll();
  SyncTree();
}

void TView::SetEnabled(bool enabled) {
  if (enabled == IsEnabled()) return;
  TUndoTarget::SetEnabled(enabled);
  InvalidateAll();
  SyncTree();
}

bool TView::IsActive() const {
  return window_ && window_->active_;
}

void TView::SetActiveState(bool active) {
  ForEachSubView(*this, [active](TView& view) { view.SetActiveState(active); });
}

GraphicsPort* TView::Focus() {
  return window_ ? &window_->FocusPort(*this) : nullptr;
}

void TView::DrawRect(const LongRect& wanted) {
  // From here on `area` is limited to what can be seen, and the subviews get no more than that. It
  // is empty for a view that is scrolled out of sight, which ends the descent there.
  const LongRect area = IntersectLongRects(wanted, GetVisibleRect());
  if (area.IsEmpty() || !window_ || !IsShown()) return;

  GraphicsPort& port = window_->Port();
  {
    const TPortStateSaver saver(port);  // the subviews do not inherit this view's colours
    Focus();
    // Subviews show only inside this view's visible part, so if nothing here is to be painted,
    // they can be left out too.
    if (!GetClipRegion(port).Overlaps(area)) return;
    DrawAdorned(port, area);
  }
  // From back to front, so that views in front cover those behind.
  ForEachSubView(*this, [&](TView& view) { view.DrawRect(view.SuperToLocalRect(area)); });

  const TPortStateSaver saver(port);
  // Needed again, as the subviews have focused the port on themselves.
  Focus();
  ResetPenState(port);
  HighlightHook(port, area);
}

void TView::DrawAdorned(GraphicsPort& port, const LongRect& area) {
  const auto drawAdornments = [&](auto first, auto last) {
    std::for_each(first, last, [&](const Adornment& adornment) {
      const TPortStateSaver saver(port);
      ResetPenState(port);
      adornment.adorner->DrawAdornment(port, *this, area);
    });
  };
  // Looked up anew for each use, so an adorner added during Draw, which may move the vector's
  // storage, leaves no stale iterator. An adorner with exactly the priority of Draw comes after
  // it.
  const auto firstAbove = [&] {
    return std::ranges::lower_bound(adornments_, kAdornerPriorityOfDraw, {}, &Adornment::priority);
  };

  drawAdornments(adornments_.begin(), firstAbove());
  {
    const TPortStateSaver saver(port);
    ResetPenState(port);
    Draw(port, area);
  }
  drawAdornments(firstAbove(), adornments_.end());
}

void TView::Invalidate(const Region& area) {
  if (!window_ || !IsShown()) return;
  // Clipped in the view's own coordinates first, then moved to the window's.
  window_->PlatformWindow().Invalidate((area & GetVisibleRect()).MovedBy(LocalToWindowPoint({})));
}

void TView::UpdateNow() {
  if (window_) window_->PlatformWindow().UpdateNow();
}

void TView::AddAdorner(std::unique_ptr<TAdorner> adorner, AdornerPriority priority) {
  // Keeps the list sorted, as the binary search in DrawAdorned requires. Among equal priorities
  // the one added last draws last.
  const auto place = std::ranges::upper_bound(adornments_, priority, {}, &Adornment::priority);
  adornments_.insert(place, Adornment{priority, std::move(adorner)});
  InvalidateAll();
}

void TView::RemoveAdornerById(FourCharCode identifier) {
  const auto matches = [=](const Adornment& entry) { return entry.adorner->Identifier() == identifier; };
  if (std::erase_if(adornments_, matches) > 0) InvalidateAll();
}

bool TView::ContainsPoint(LongPoint point) const {
  return IsShown() && GetVisibleRect().ContainsPoint(point);
}

TView& TView::ViewAt(LongPoint point) {
  // From front to back, the reverse of drawing, so the view that is seen at the point is found.
  // Disabled views count here, unlike in HandleMouseDown.
  for (auto view = subViews_.rbegin(); view != subViews_.rend(); ++view) {
    const LongPoint inner = (*view)->SuperToLocalPoint(point);
    if ((*view)->ContainsPoint(inner)) return (*view)->ViewAt(inner);
  }
  return *this;
}

bool TView::HandleMouseDown(LongPoint point, const platform::MouseEvent& event) {
  for (auto view = subViews_.rbegin(); view != subViews_.rend(); ++view) {
    const LongPoint inner = (*view)->SuperToLocalPoint(point);
    if ((*view)->ContainsPoint(inner) && (*view)->HandleMouseDown(inner, event)) return true;
  }
  // False sends the caller's loop on to the views behind, and in the end to the superview itself.
  // Subviews have had their turn by now, even if this view is disabled.
  if (!IsEnabled() || !window_) return false;
  DoMouseCommand(point, event);
  return true;
}

void TView::DoMouseCommand(LongPoint point, const platform::MouseEvent& event) {
  if (event.button != platform::MouseButton::kLeft) return;
  // The drag starts when the command is dispatched, not here; `point` becomes its anchor.
  PostEvent(std::make_unique<TTrackCommand>(kCmdTrackMouse, *this, point));
}

void TView::SetCursor(LongPoint) {
  platform::SetCursor(platform::StandardCursor::kArrow);
}

void TView::TakeKeyboardFocus() {
  if (window_) window_->PlatformWindow().FocusContent();
}

bool TView::Validate() {
  bool valid = true;
  // After the first refusal the remaining subviews are not asked, so the user is told of one
  // problem at a time.
  ForEachSubView(*this, [&](TView& view) { valid = valid && view.Validate(); });
  return valid;
}
