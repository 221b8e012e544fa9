#pragma once

#include <cstdint>
#include <memory>

#include "framework/events/event_target.h"

// Lower values leave the queue first.
using EventPriority = int8_t;
inline constexpr EventPriority kPriorityNormal = 64;

// What travels with an event number, or waits in the application's queue. An event whose target has gone
// by the time it is dispatched does nothing.
class TEvent {
public:
  explicit TEvent(EventNumber number = 0, TEventTarget* source = nullptr, TEventTarget* target = nullptr)
      : number_(number), source_(source), target_(target) {}
  virtual ~TEvent() = default;
  TEvent(const TEvent&) = delete;
  TEvent& operator=(const TEvent&) = delete;

  EventNumber Number() const { return number_; }
  TEventTarget* Source() const { return source_.Get(); }
  TEventTarget* GetTarget() const { return target_.Get(); }

  // An event that is not ready stays in the queue, and those behind it pass it.
  virtual bool IsReady() const { return true; }
  // `self` owns this event, so that it can outlive its dispatch, as a command that may be undone does.
  virtual void Dispatch(std::unique_ptr<TEvent> self);

  EventPriority priority = kPriorityNormal;
  // Progress is displayed for this event even when idle work performs the queue.
  bool showsProgress = false;

private:
  EventNumber number_;
  TWeakRef<TEventTarget> source_;
  TWeakRef<TEventTarget> target_;
};

// Queues the event or command; it is dispatched when the current handler has returned.
void PostEvent(std::unique_ptr<TEvent> event);
// Dispatches it now.
void DispatchEvent(std::unique_ptr<TEvent> event);
