/*
 * Sets up and takes down the application object and carries out its own commands, such as quitting
 * and closing all documents. Outside modal work a command is offered to the features first, then
 * tried here, then passed to TUndoTarget. Quit and Close All share CloseDocumentWindows, which
 * sends a window the close command, performs what that queued and then looks whether the window
 * has gone. Quit goes on only if all of them have.
 */
#include "framework/application/application_base.h"

#include <algorithm>
#include <functional>

#include "foundation/failure_report.h"
#include "framework/clipboard/clipboard_manager.h"
#include "framework/documents/document.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "framework/palettes/palette_manager.h"
#include "framework/windows/input_routing.h"
#include "framework/windows/window.h"
#include "framework/windows/window_list.h"
#include "platform/desktop.h"
#include "platform/frame.h"

namespace {

bool IsMinimized(const TWindow* window) {
  return window->PlatformWindow().State() == platform::WindowState::kMinimized;
}

// A window whose owner is no TDocument, or that has none, gives a null cast and counts as having
// nothing to save.
bool HasUnsavedDocument(const TWindow* window) {
  const auto* document = dynamic_cast<const TDocument*>(window->Owner());
  return document && document->NeedsSaving();
}

}  // namespace

TApplicationBase& Application() {
  // The cast is unchecked: the current event loop must be a TApplicationBase.
  return static_cast<TApplicationBase&>(EventLoop());
}

TApplicationBase::TApplicationBase(platform::Frame& frame, MenuBarNumber menuBar)
    : TEventLoop(frame, menuBar),
      services_(GetServices(), Services(GetServices())),
      features_(std::make_unique<Features>()),
      inputFilter_(std::bind_front(&TApplicationBase::LookAtInput, this)) {
  InstallServices();
}

TApplicationBase::~TApplicationBase() {
  // Commands and windows still use the application while they are destroyed.
  Queue().Clear();
  // A failure must not leave the destructor, which would end the program at once.
  ReportFailures([this] { TUndoTarget::CommitLastCommand(); });
  documents_.Clear();
  FreePendingObjects();
  features_->End();
  // Ending the features may have handed in more objects since the first call.
  FreePendingObjects();
}

void TApplicationBase::TargetActiveDocument() {
  TWindow* window = ActiveDocumentWindow();
  SetTarget(window ? &window->GetWindowTarget() : nullptr);
}

void TApplicationBase::DoCommand(CommandNumber number) {
  // A feature that accepts the offer ends the command here, even for the numbers listed below.
  if (!Modal().InModalState() && features_->Commands().Offer(number, CommandReach::kNoDialog)) return;
  switch (number) {
    case kCmdQuit: Quit(); break;
    case kCmdCloseAll: CloseDocumentWindows(ClosingOrder::kActiveFirst); break;
    case kCmdCascade: Frame().CascadeDocuments(GetDocumentArea()); break;
    case kCmdArrangeIcons: Frame().ArrangeMinimizedDocuments(); break;
    default: TUndoTarget::DoCommand(number);
  }
}

void TApplicationBase::DoSetupMenus() {
  if (Modal().InModalState()) return;
  const auto windows = DocumentWindows();
  EnableCommand(kCmdQuit);
  EnableCommand(kCmdCloseAll, !windows.empty());
  EnableCommand(kCmdCascade, !windows.empty());
  EnableCommand(kCmdArrangeIcons, std::ranges::any_of(windows, IsMinimized));
  features_->Commands().SetUpMenus(CommandReach::kNoDialog);
}

bool TApplicationBase::HasRoomForDocument() {
  return !Modal().InModalState() && HasRoomForDocumentWindow();
}

void TApplicationBase::Quit() {
  const auto quitting = QuitSection();
  if (!CloseDocumentWindows(ClosingOrder::kOldestFirst)) return;
  // Closing may have posted commands; they run first, so that what the next line finds is work
  // still waiting.
  PerformQueuedCommands();
  if (!Queue().IsEmpty()) return;  // while a question was up, another start has handed over a photo
  CommitLastCommand();             // not before: whoever cancels a question keeps the Undo
  CloseFreeWindows();
  // If the export answers false, the program stays up, by now without its documents.
  if (Clipboard().ExportClipboardAtQuit()) platform::Quit();
}

// Stops at the first window that stays open. One whose question is cancelled fails silently.
bool TApplicationBase::CloseDocumentWindows(ClosingOrder order) {
  // The list is fetched anew in each round, because closing one window may change which others
  // exist.
  for (auto windows = DocumentWindows(); !windows.empty(); windows = DocumentWindows()) {
    TWindow* active = order == ClosingOrder::kActiveFirst ? ActiveDocumentWindow() : nullptr;
    // The active window is then listed twice, which does no harm as one entry is picked per round.
    // With A and C unsaved and C active, C is asked first; by age it would be A.
    if (active) windows.insert(windows.begin(), active);
    // Questions come first, so that Cancel leaves the other documents open too.
    const auto asking = std::ranges::find_if(windows, HasUnsavedDocument);
    // Held weakly, since the close command may destroy the window before it is looked at again.
    const TWeakRef<TWindow> window = asking == windows.end() ? windows.front() : *asking;
    if (window->IsShown()) window->Select();  // so that the user sees what a question is about
    UpdateMenusIfStale();
    SetTarget(&window->GetWindowTarget());
    GetTarget().HandleCommand(kCmdClose);
    PerformQueuedCommands();
    // Without this return, a window that stays open would be picked again and again.
    if (window && !window->IsClosed()) return false;
  }
  return true;
}

platform::Verdict TApplicationBase::LookAtInput(const platform::InputEvent& event,
                                                const platform::InputTarget& target) {
  // The reset also lets idle work that had failed run again.
  if (target.window && StartsSomething(event)) ResetIdlePhase();
  return OfferToEventFilters(event);
}

void TApplicationBase::CommandsPerformed() {
  AdjustCursorNow();
}
