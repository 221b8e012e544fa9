/*
 * Leads what reaches a target through its filters and then to its Do operation, whose default
 * hands it to the next handler. That handler starts again with its own filters, so a call climbs
 * the chain until something consumes it or no handler is left. Idle time is different: it stays
 * with one target and its filters, each on its own schedule.
 */
#include "framework/events/event_target.h"

#include <algorithm>
#include <utility>

#include "foundation/progress/background_work.h"
#include "framework/events/event_filter.h"
#include "framework/events/event_loop.h"
#include "framework/menus/menu_commands.h"

TEventTarget::TEventTarget(TEventTarget* nextHandler) : nextHandler_(nextHandler) {}

TEventTarget::~TEventTarget() {
  ClearWeakRefs();
  // Objects destroyed in background work leave the loop's target alone.
  TEventLoop* loop = IsBackgroundWork() ? nullptr : TEventLoop::Instance();
  if (loop) loop->TargetIsGoing(*this);
  // The filters are destroyed after this body; without an owner they no longer reach into the list
  // that holds them.
  for (const auto& filter : filters_) filter->owner_ = nullptr;
}

void TEventTarget::HandleEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  if (TEventFilter* filter = FirstEnabledFilter()) return filter->PassEvent(number, source, event);
  DoEvent(number, source, event);
}

void TEventTarget::HandleCommand(CommandNumber number) {
  if (TEventFilter* filter = FirstEnabledFilter()) return filter->PassCommand(number);
  DoCommand(number);
}

void TEventTarget::SetupMenus() {
  if (TEventFilter* filter = FirstEnabledFilter()) return filter->PassSetupMenus();
  DoSetupMenus();
}

void TEventTarget::Idle(IdlePhase phase) {
  // A filter's idle turn may destroy this target, so self is checked before any member is used
  // again.
  const TWeakRef<TEventTarget> self = this;
  // Starts with the first filter, enabled or not; the later ones come from NextEnabled. If the
  // next filter is destroyed during a turn, the walk ends there.
  TWeakRef<TEventFilter> filter = filters_.empty() ? nullptr : filters_.front().get();
  while (filter) {
    // Asked first: a filter may end itself in its idle turn.
    const TWeakRef<TEventFilter> next = filter->NextEnabled();
    if (filter->idleSchedule_.TakeTurn()) filter->OwnIdle(phase);
    filter = next;
  }
  if (self && idleSchedule_.TakeTurn()) DoIdle(phase);
}

TEventFilter& TEventTarget::AddFilter(std::unique_ptr<TEventFilter> filter) {
  filter->owner_ = this;
  InvalidateMenuState();
  return *filters_.emplace_back(std::move(filter));
}

std::unique_ptr<TEventFilter> TEventTarget::RemoveFilter(const TEventFilter& filter) {
  const auto place = std::ranges::find(filters_, &filter, &std::unique_ptr<TEventFilter>::get);
  if (place == filters_.end()) return nullptr;
  // Moved out before the erase, which would otherwise destroy the filter.
  auto removed = std::move(*place);
  filters_.erase(place);
  removed->owner_ = nullptr;
  InvalidateMenuState();
  return removed;
}

TEventFilter* TEventTarget::FindFilter(FourCharCode identifier) const {
  const auto place = std::ranges::find(filters_, identifier, &TEventFilter::Identifier);
  return place == filters_.end() ? nullptr : place->get();
}

TEventFilter* TEventTarget::FirstEnabledFilter() const {
  const auto place = std::ranges::find_if(filters_, &TEventFilter::IsEnabled);
  return place == filters_.end() ? nullptr : place->get();
}

bool TEventTarget::IsTarget() const {
  return &EventLoop().GetTarget() == this;
}

void TEventTarget::ResignTarget() {
  // Takes the usual road, so filters may consume it and the next handlers may see it.
  HandleEvent(kEventResignTarget, this);
}

void TEventTarget::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  if (nextHandler_) nextHandler_->HandleEvent(number, source, event);
}

void TEventTarget::DoCommand(CommandNumber number) {
  if (nextHandler_) nextHandler_->HandleCommand(number);
}

void TEventTarget::DoSetupMenus() {
  if (nextHandler_) nextHandler_->SetupMenus();
}
