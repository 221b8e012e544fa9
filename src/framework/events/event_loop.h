#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "core/scope_guard.h"
#include "framework/events/application_hooks.h"
#include "framework/events/event_queue.h"
#include "framework/events/modal_state.h"
#include "framework/events/undo_target.h"
#include "framework/menus/menu_list.h"
#include "platform/event_loop.h"

namespace platform {
class Frame;
}

// The end of every target chain: the part of the application that the framework itself needs. It owns the
// event queue, the current target, the menus, the modal state, and the loop that the program and all its
// dialogs run on.
class TEventLoop : public TUndoTarget {
public:
  // The frame must outlive it.
  TEventLoop(platform::Frame& frame, MenuBarNumber menuBar);
  ~TEventLoop() override;
  // Null while there is none.
  static TEventLoop* Instance();

  platform::Frame& Frame() const { return frame_; }
  TEventQueue& Queue() { return queue_; }
  TMenuList& Menus() { return menus_; }
  ModalState& Modal() { return modal_; }
  ApplicationHooks& Hooks();

  // The loop

  // Handles the platform's events until `done`; false when the program was told to end first. Between two
  // events it performs the queue (but not under an alert) and brings the menus up to date. A failure in any
  // of this gives one alert and goes no further.
  bool RunLoopUntil(const std::function<bool()>& done);
  // Dispatches the events that are ready. A failure ends it; the others stay queued.
  void PerformQueuedCommands();
  // The same with the menus greyed: for code that posts commands and needs their result at once.
  void FlushPostedCommands();
  // For a window or document that ends while its own handlers may be running: it is destroyed when the
  // outermost loop has its turn again.
  void FreeLater(std::unique_ptr<TRootObject> object);

  // Commands

  // The road of a command number, from a menu, a key or a button: to the current target, then the queue.
  // False when it is greyed, was cancelled, or failed; of a failure the user has been told.
  bool DispatchMenuCommand(CommandNumber number, platform::Modifiers held = {});
  // Both hold while a menu choice and what it posted are performed; else they are 0 and false.
  CommandNumber CurrentCommandNumber() const { return currentCommand_; }
  bool AltDownAtCommand() const { return altDownAtCommand_; }

  TEventTarget& GetTarget() const { return *target_; }
  // Null means the application.
  void SetTarget(TEventTarget* target);

  // While the application is closing the documents, to end.
  bool IsQuitInProgress() const { return quitInProgress_; }
  void Beep();

  // Idle time

  // From now on there is an idle turn every 50 ms, in whatever loop is running.
  void StartIdleTimer();
  // For work that was left for idle time and should go on as soon as the user has been served.
  void RequestIdleTurn();
  ScopedValue<bool> SuspendIdleTimer() { return {idleSuspended_, true}; }
  // These targets idle before the chain of the current target does, the newest first.
  void InstallIdleHandler(TEventTarget& handler);
  void RemoveIdleHandler(const TEventTarget& handler);
  // The user did something: the next idle turn is a first one.
  void ResetIdlePhase();

  // Menus

  void SetMenuBar(MenuBarNumber id);
  void UpdateMenusIfStale();
  // Names the command that the Undo item would undo or redo; null when there is none.
  void SetUndoText(const TCommand* command);

protected:
  // Before the menus are set up, unless something is modal.
  virtual void TargetActiveDocument() {}
  virtual void CommandsPerformed() {}

  ScopedValue<bool> QuitSection() { return {quitInProgress_, true}; }
  // For a derived destructor, if documents that wait for FreeLater still need its members.
  void FreePendingObjects();

private:
  friend class TEventTarget;

  void FinishTurn();
  void RunIdleTurn();
  bool MayIdle() const;
  void IdleAllTargets();
  void SetupMenuBar();
  bool MayRun(CommandNumber number);
  void TargetIsGoing(const TEventTarget& target);

  platform::Frame& frame_;
  TMenuList menus_;
  ModalState modal_;
  TEventQueue queue_;
  TEventTarget* target_ = this;
  std::vector<std::unique_ptr<TRootObject>> toBeFreed_;
  int turnDepth_ = 0;
  CommandNumber currentCommand_ = 0;
  bool altDownAtCommand_ = false;
  bool quitInProgress_ = false;

  platform::Timer idleTimer_;
  std::vector<TWeakRef<TEventTarget>> idleHandlers_;
  IdlePhase idlePhase_ = IdlePhase::kBegin;
  bool idleStarted_ = false;
  bool idleSuspended_ = false;
  bool idleHasFailed_ = false;
};

// The application, as the folders below it know it. It exists before the first window and outlives the last.
TEventLoop& EventLoop();
