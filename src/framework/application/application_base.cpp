#include "framework/application/application_base.h"

#include <algorithm>
#include <functional>

#include "foundation/failure_report.h"
#include "foundation/progress/progress.h"
#include "framework/clipboard/clipboard_manager.h"
#include "framework/documents/document.h"
#include "framework/features/features.h"
#include "framework/features/installed_commands.h"
#include "framework/palettes/palette_manager.h"
#include "framework/windows/window.h"
#include "framework/windows/window_list.h"
#include "platform/desktop.h"
#include "platform/frame.h"

namespace {

TApplicationBase* theApplication = nullptr;

bool HasUnsavedDocument(const TWindow* window) {
  const auto* document = dynamic_cast<const TDocument*>(window->Owner());
  return document && document->NeedsSaving();
}

}  // namespace

TApplicationBase& Application() {
  return *theApplication;
}

TApplicationBase* TApplicationBase::Instance() {
  return theApplication;
}

TApplicationBase::TApplicationBase(platform::Frame& frame, MenuBarNumber menuBar)
    : frame_(frame),
      services_(GetServices(), Services(GetServices())),
      features_(std::make_unique<Features>()),
      inputFilter_(std::bind_front(&TApplicationBase::LookAtInput, this)),
      idleTimer_([this] { RunIdleTurn(); }) {
  SetMenuBar(menuBar);
  InstallServices();
  theApplication = this;
}

TApplicationBase::~TApplicationBase() {
  // Commands and windows still use the application while they are destroyed.
  queue_.Clear();
  ReportFailures([this] { TUndoTarget::CommitLastCommand(); });
  documents_.Clear();
  FreePendingObjects();
  features_->End();
  FreePendingObjects();
  frame_.SetMenuBar({});
  theApplication = nullptr;
}

void TApplicationBase::SetTarget(TEventTarget* target) {
  const TWeakRef<TEventTarget> next = target ? target : this;
  if (next == target_) return;
  target_->ResignTarget();
  target_ = next ? next.Get() : this;
  MarkMenusStale();
}

void TApplicationBase::TargetIsGoing(const TEventTarget& target) {
  if (&target != target_) return;
  target_ = target.NextHandler() ? target.NextHandler() : this;
  MarkMenusStale();
}

void TApplicationBase::TargetActiveDocument() {
  TWindow* window = ActiveDocumentWindow();
  SetTarget(window ? &window->GetWindowTarget() : nullptr);
}

bool TApplicationBase::DispatchMenuCommand(CommandNumber number, platform::Modifiers held) {
  number = CommandMeantBy(number);
  if (!MayRun(number)) return false;
  const ScopedValue depth(turnDepth_, turnDepth_ + 1);
  const ScopedValue command(currentCommand_, number);
  const ScopedValue alt(altDownAtCommand_, held.alt);
  const TShowProgressSection progress;

  const bool handled = ReportFailures([&] { target_->HandleCommand(number); });
  const bool performed = ReportFailures([this] { PerformQueuedCommands(); });
  MarkMenusStale();
  ResetIdlePhase();
  return handled && performed;
}

void TApplicationBase::DoCommand(CommandNumber number) {
  if (!modal_.InModalState() && features_->Commands().Offer(number, CommandReach::kNoDialog)) return;
  switch (number) {
    case kCmdQuit: Quit(); break;
    case kCmdCloseAll: CloseDocumentWindows(ClosingOrder::kActiveFirst); break;
    case kCmdCascade: frame_.CascadeDocuments(GetDocumentArea()); break;
    case kCmdArrangeIcons: frame_.ArrangeMinimizedDocuments(); break;
    default: TUndoTarget::DoCommand(number);
  }
}

void TApplicationBase::Quit() {
  const ScopedValue quitting(quitInProgress_, true);
  if (!CloseDocumentWindows(ClosingOrder::kOldestFirst)) return;
  PerformQueuedCommands();
  if (!queue_.IsEmpty()) return;  // while a question was up, another start has handed over a photo
  CommitLastCommand();            // not before: whoever cancels a question keeps the Undo
  CloseFreeWindows();
  Clipboard().ExportClipboardAtQuit();
  platform::Quit();
}

// Stops at the first window that stays open. One whose question is cancelled fails silently.
bool TApplicationBase::CloseDocumentWindows(ClosingOrder order) {
  for (auto windows = DocumentWindows(); !windows.empty(); windows = DocumentWindows()) {
    TWindow* active = order == ClosingOrder::kActiveFirst ? ActiveDocumentWindow() : nullptr;
    if (active) windows.insert(windows.begin(), active);
    // Questions come first, so that Cancel leaves the other documents open too.
    const auto asking = std::ranges::find_if(windows, HasUnsavedDocument);
    const TWeakRef<TWindow> window = asking == windows.end() ? windows.front() : *asking;
    if (window->IsShown()) window->Select();  // so that the user sees what a question is about
    UpdateMenusIfStale();
    SetTarget(&window->GetWindowTarget());
    target_->HandleCommand(kCmdClose);
    PerformQueuedCommands();
    if (window && !window->IsClosed()) return false;
  }
  return true;
}

void TApplicationBase::Beep() {
  platform::Beep();
}
