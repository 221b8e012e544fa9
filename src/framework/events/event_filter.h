#pragma once

#include "framework/events/event_target.h"

class TInputEventRecord;

// Sees what is sent to a target before the target does. An override calls the inherited operation to let
// the later filters and the owner see it too, or consumes it by not doing so.
class TEventFilter : public TRootObject {
public:
  explicit TEventFilter(FourCharCode identifier) : identifier_(identifier) {}

  FourCharCode Identifier() const { return identifier_; }
  // Null while the filter is not attached.
  TEventTarget* Owner() const { return owner_; }
  bool IsEnabled() const { return enabled_; }
  void SetEnabled(bool enabled) { enabled_ = enabled; }
  void SetIdleFrequency(uint32_t ticks) { idleSchedule_.SetFrequency(ticks); }

  virtual void PassEvent(EventNumber number, TEventTarget* source, TEvent* event);
  virtual void PassCommand(CommandNumber number);
  // Also reaches a disabled filter that stands behind an enabled one.
  virtual void PassSetupMenus();
  // Presses and releases, before any window sees them; only the current target's filters are asked. True
  // consumes the input.
  virtual bool FilterInputEvent(TInputEventRecord& input);

protected:
  // The first filter of a target idles even while it is disabled.
  virtual void OwnIdle(IdlePhase /*phase*/) {}

private:
  friend class TEventTarget;

  TEventFilter* GetNext() const;
  TEventFilter* NextEnabled() const;

  FourCharCode identifier_;
  TEventTarget* owner_ = nullptr;
  IdleSchedule idleSchedule_;
  bool enabled_ = true;
};
