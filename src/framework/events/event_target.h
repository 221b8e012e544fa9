#pragma once

#include <memory>
#include <vector>

#include "codes/framework.h"
#include "core/four_char_code.h"
#include "framework/events/idle_schedule.h"
#include "framework/events/root_object.h"

class TEvent;
class TEventFilter;

// Whatever receives events, command numbers, menu set-up and idle time. Targets form chains: view,
// superview, window, document, application. Callers use Handle...; subclasses override Do..., and call the
// inherited operation for what they leave to the next handler.
class TEventTarget : public TRootObject {
public:
  explicit TEventTarget(TEventTarget* nextHandler = nullptr);
  // If this was the current target, its next handler takes over.
  ~TEventTarget() override;

  TEventTarget* NextHandler() const { return nextHandler_.Get(); }
  void SetNextHandler(TEventTarget* handler) { nextHandler_ = handler; }
  FourCharCode Identifier() const { return identifier_; }
  void SetIdentifier(FourCharCode identifier) { identifier_ = identifier; }
  bool IsEnabled() const { return enabled_; }
  virtual void SetEnabled(bool enabled) { enabled_ = enabled; }

  // Each goes through the filters first.
  void HandleEvent(EventNumber number, TEventTarget* source, TEvent* event = nullptr);
  void HandleCommand(CommandNumber number);
  virtual void SetupMenus();
  void Idle(IdlePhase phase);

  // In ticks, or kIdleAlways. A new target never idles.
  void SetIdleFrequency(uint32_t ticks) { idleSchedule_.SetFrequency(ticks); }

  // A new filter comes last.
  TEventFilter& AddFilter(std::unique_ptr<TEventFilter> filter);
  // Null when it is not one of this target's.
  std::unique_ptr<TEventFilter> RemoveFilter(const TEventFilter& filter);
  TEventFilter* FindFilter(FourCharCode identifier) const;
  TEventFilter* FirstEnabledFilter() const;

  // The current target is the head of the chain that the user's commands and keys enter.
  bool IsTarget() const;
  // Sends kEventResignTarget to this target.
  void ResignTarget();

protected:
  virtual void DoEvent(EventNumber number, TEventTarget* source, TEvent* event);
  virtual void DoCommand(CommandNumber number);
  // All items start greyed. Call the inherited operation first, so that inner targets have the last word.
  virtual void DoSetupMenus();
  virtual void DoIdle(IdlePhase /*phase*/) {}

private:
  friend class TEventFilter;

  TWeakRef<TEventTarget> nextHandler_;
  std::vector<std::unique_ptr<TEventFilter>> filters_;
  IdleSchedule idleSchedule_;
  FourCharCode identifier_ = kBlankCode;
  bool enabled_ = true;
};
