/*
 * Passes events, commands and menu set-up along the owner's filters in list order and at the end
 * to the owner's own Do operation. The steps recurse, so an override that does not call the
 * inherited one stops both the later filters and the owner.
 */
#include "framework/events/event_filter.h"

#include <algorithm>

void TEventFilter::PassEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  if (TEventFilter* next = NextEnabled()) return next->PassEvent(number, source, event);
  if (owner_) owner_->DoEvent(number, source, event);
}

void TEventFilter::PassCommand(CommandNumber number) {
  if (TEventFilter* next = NextEnabled()) return next->PassCommand(number);
  if (owner_) owner_->DoCommand(number);
}

void TEventFilter::PassSetupMenus() {
  if (TEventFilter* next = GetNext()) return next->PassSetupMenus();
  if (owner_) owner_->DoSetupMenus();
}

// At the end of the chain the input counts as not consumed.
bool TEventFilter::FilterInputEvent(TInputEventRecord& input) {
  TEventFilter* next = NextEnabled();
  return next && next->FilterInputEvent(input);
}

TEventFilter* TEventFilter::GetNext() const {
  if (!owner_) return nullptr;
  const auto& chain = owner_->filters_;
  // An attached filter must be in its owner's list, since one is added to the result unchecked.
  const auto next = std::ranges::find(chain, this, &std::unique_ptr<TEventFilter>::get) + 1;
  return next == chain.end() ? nullptr : next->get();
}

TEventFilter* TEventFilter::NextEnabled() const {
  TEventFilter* next = GetNext();
  while (next && !next->enabled_) next = next->GetNext();
  return next;
}
