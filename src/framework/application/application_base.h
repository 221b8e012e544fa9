#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "core/scope_guard.h"
#include "foundation/services.h"
#include "framework/application/application_hooks.h"
#include "framework/application/event_queue.h"
#include "framework/application/modal_state.h"
#include "framework/documents/document_list.h"
#include "framework/events/undo_target.h"
#include "framework/menus/menu_list.h"
#include "platform/event_loop.h"

class Features;

namespace platform {
class Frame;
}

// The end of every target chain. It owns the event queue, the current target, the menus, the modal state,
// the features and the loop that the program and all its dialogs run on.
class TApplicationBase : public TUndoTarget {
public:
  // The frame must outlive the application. Foundation's services are the application's meanwhile.
  TApplicationBase(platform::Frame& frame, MenuBarNumber menuBar);
  ~TApplicationBase() override;
  // Null while there is none.
  static TApplicationBase* Instance();

  platform::Frame& Frame() const { return frame_; }
  TEventQueue& Queue() { return queue_; }
  TMenuList& Menus() { return menus_; }
  ModalState& Modal() { return modal_; }
  ApplicationHooks& Hooks() { return hooks_; }
  TDocumentList& Documents() { return documents_; }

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

  // Ends the loops, unless a document stays open or work from outside has come meanwhile.
  void Quit();
  // While Quit is closing the documents.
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
  void MarkMenusStale() { menusStale_ = true; }
  void UpdateMenusIfStale();
  // Names the command that the Undo item would undo or redo; null when there is none.
  void SetUndoText(const TCommand* command);

protected:
  void DoCommand(CommandNumber number) override;
  void DoSetupMenus() override;

  // Whether opening a document may be offered now.
  bool HasRoomForDocument() const;
  // For a derived destructor, if documents that wait for FreeLater still need its members.
  void FreePendingObjects();

private:
  friend class TEventTarget;
  enum class ClosingOrder { kOldestFirst, kActiveFirst };

  void FinishTurn();
  void RunIdleTurn();
  bool MayIdle() const;
  void IdleAllTargets();
  platform::Verdict LookAtInput(const platform::InputEvent& event, const platform::InputTarget& target);
  void SetupMenuBar();
  bool MayRun(CommandNumber number);
  void TargetActiveDocument();
  void TargetIsGoing(const TEventTarget& target);
  bool CloseDocumentWindows(ClosingOrder order);
  void InstallServices();

  platform::Frame& frame_;
  ScopedValue<Services> services_;
  ApplicationHooks hooks_;
  TMenuList menus_;
  ModalState modal_;
  std::unique_ptr<Features> features_;
  TEventQueue queue_;
  TEventTarget* target_ = this;
  TDocumentList documents_;
  std::vector<std::unique_ptr<TRootObject>> toBeFreed_;
  platform::InputFilter inputFilter_;
  int turnDepth_ = 0;
  CommandNumber currentCommand_ = 0;
  bool altDownAtCommand_ = false;
  bool quitInProgress_ = false;
  bool menusStale_ = true;

  platform::Timer idleTimer_;
  std::vector<TWeakRef<TEventTarget>> idleHandlers_;
  IdlePhase idlePhase_ = IdlePhase::kBegin;
  bool idleStarted_ = false;
  bool idleSuspended_ = false;
  bool idleHasFailed_ = false;
};

// The one application. It exists before the first window and outlives the last.
TApplicationBase& Application();
