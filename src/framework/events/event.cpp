/*
 * Sends an event to its target, either at once or by way of the loop's queue.
 */
#include "framework/events/event.h"

#include <utility>

#include "framework/events/event_loop.h"

void TEvent::Dispatch(std::unique_ptr<TEvent> /*self*/) {
  if (target_) target_->HandleEvent(number_, Source(), this);
}

void PostEvent(std::unique_ptr<TEvent> event) {
  EventLoop().Queue().Insert(std::move(event));
}

void DispatchEvent(std::unique_ptr<TEvent> event) {
  // The reference keeps the event reachable once its owning pointer has been moved into the call.
  TEvent& dispatched = *event;
  dispatched.Dispatch(std::move(event));
}
