/*
 * Keeps the events sorted by priority, so that the first ready one found from the front is the one
 * due.
 */
#include "framework/events/event_queue.h"

#include <algorithm>
#include <utility>

void TEventQueue::Insert(std::unique_ptr<TEvent> event) {
  // Goes behind its equals: into 10, 64, 64 a new 64 goes last and a 20 second.
  const auto place = std::ranges::upper_bound(events_, event->priority, {}, &TEvent::priority);
  events_.insert(place, std::move(event));
}

std::unique_ptr<TEvent> TEventQueue::NextReadyEvent() {
  const auto place = std::ranges::find_if(events_, &TEvent::IsReady);
  if (place == events_.end()) return nullptr;
  auto event = std::move(*place);
  events_.erase(place);
  return event;
}

void TEventQueue::Clear() {
  while (!events_.empty()) std::exchange(events_, {});  // a destructor may post more
}
