/*
 * Ties the framework's application to this program's frame, menus and photos. The constructor sets
 * up shortcuts, commands and listeners; after that a command number is tried as a window item,
 * then as a recent file, and only then goes to the base class. A start request is posted as an
 * event that waits until the frame is painted and nothing else is under way, and then opens its
 * photos. Each setup of the menus also renews the lists in them, the frame's title and the status
 * box.
 */
#include "app/editor_application.h"

#include <functional>
#include <utility>

#include "app/open_photos.h"
#include "codes/app.h"
#include "codes/framework/windows.h"
#include "codes/product/buttons.h"
#include "codes/tools/navigation.h"
#include "core/scope_guard.h"
#include "document/image/image_document.h"
#include "document/info/status_box.h"
#include "document/new_image/size_taker.h"
#include "document/saving/open_hooks.h"
#include "document/view/image_view.h"
#include "document/view/image_window.h"
#include "exchange/transfer/drops.h"
#include "foundation/failure_report.h"
#include "foundation/resources/resources.h"
#include "foundation/text/names.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/alert.h"
#include "framework/windows/window.h"
#include "framework/windows/window_list.h"
#include "product/sources/photo_sources.h"
#include "shell/preferences_record.h"

namespace {

// Work from outside, which must not get in the way of a dialog or of a menu command.
// It also waits for the frame's first paint: only then has the desktop settled the size of the work area, to
// which a photo is fitted.
class TUninvitedCommand : public TCommand {
public:
  TUninvitedCommand(const TMainFrame& frame, std::function<void()> work)
      : TCommand(0, nullptr, kChangesNothing), frame_(frame), work_(std::move(work)) {}

  // Quitting holds the work back as well, so that no photo is opened in a program that is about to
  // end.
  bool IsReady() const override {
    return frame_.HasBeenPainted() && !Application().Modal().InModalState() &&
           Application().CurrentCommandNumber() == 0 && !platform::IsQuitting();
  }
  void DoIt() override { work_(); }

private:
  // Only a reference: the frame must outlive the command for as long as that waits in the queue.
  const TMainFrame& frame_;
  std::function<void()> work_;
};

void ChooseWindow(TWindow& window) {
  // While a SizeTaker is in front, choosing a window hands it that window's document and leaves
  // the window where it is. A window that shows no photo is then passed over.
  const SizeTaker* taker = SizeTaker::InFront();
  if (!taker) return window.Select();
  if (const auto* photo = dynamic_cast<TImageWindow*>(&window)) taker->Take(photo->ImageView().Document());
}

void AddShortcutsOf(const platform::Menu& menu, platform::Frame& frame) {
  for (const platform::MenuItem& item : menu.items) {
    if (item.shortcut.key != platform::Key::kNone) frame.AddShortcut(item.shortcut, item.command);
    if (item.submenu) AddShortcutsOf(*item.submenu, frame);
  }
}

}  // namespace

// The base comes first because Menus() is needed for the two lists. Each of them counts the fixed
// items of its menu when it is made, so this must happen before any Update adds items.
TEditorApplication::TEditorApplication(TMainFrame& frame)
    : TApplicationBase(frame, kMenuBarFull),
      mainFrame_(frame),
      recentFiles_(Menus().Get(kMenuFile)),
      windowItems_(Menus().Get(kMenuWindow)) {
  frame.SetWorkAreaHint(GetString(kStringWorkAreaHint));
  // The keys of the full menus also work while the short ones are shown.
  for (const platform::Menu* menu : Menus().Bar()) AddShortcutsOf(*menu, frame);
  // On many keyboards "+" needs Shift, and this is the same key without.
  frame.AddShortcut({platform::KeyFor('='), {.control = true}}, kCmdZoomIn);
  frame.AddShortcut({platform::Key::kF4, {.control = true}}, kCmdClose);
  InstallOwnCommands(GetFeatures());
  GetFeatures().Listen(Hooks().menusSetUp, [this] { FinishWindowMenu(); });
  GetFeatures().Listen(GetFeatures().Shared<DropSignals>().filesDropped,
                       [](std::span<const std::filesystem::path> files) { OpenPhotos(files); });
  GetServices().signalLongOperationEnd = [this] {
    // The preference is read at the end of each operation, so a change counts at once.
    if (GetPreferences().beepWhenDone) Beep();
  };
}

void TEditorApplication::InstallOwnCommands(Features& features) {
  CommandTable<>& commands = features.Commands();
  commands.Add(kCmdOpen, HasRoomForPhoto, [] { ChooseAndOpenPhotos(); });
  commands.Alias(kButtonOpen, kCmdOpen);
  commands.Add(kCmdOpenAs, HasRoomForPhoto, ChooseAndOpenPhotosAs);

  // The item names what choosing it would do: while the line is shown, it offers to hide it.
  const auto statusLineState = [this] {
    const bool isShown = mainFrame_.StatusLine().IsShown();
    return CommandState(true).Text(GetString(isShown ? kStringHideStatusLine : kStringShowStatusLine));
  };
  const auto toggleStatusLine = [this] { mainFrame_.StatusLine().ToggleStatusLine(); };
  commands.Add(kCmdToggleStatusLine, statusLineState, toggleStatusLine);
}

void TEditorApplication::PostStartRequest(StartRequest request) {
  // The advice to open a photo would only flash up before this one appears.
  if (!request.paths.empty()) mainFrame_.SetWorkAreaHint({});
  // The paths had to be looked at before this, since the request now moves into the command.
  PostEvent(std::make_unique<TUninvitedCommand>(mainFrame_,
                                                [this, request = std::move(request)] { CarryOut(request); }));
}

void TEditorApplication::CarryOut(const StartRequest& request) {
  // Runs however this function is left, also by a failure while acquiring, so the hint that
  // PostStartRequest may have cleared comes back.
  const ScopeExit showHint([this] { mainFrame_.SetWorkAreaHint(GetString(kStringWorkAreaHint)); });
  if (!request.acquireSource.empty()) RunAcquireByName(request.acquireSource);
  // Printing goes to the active document, so it has to follow each photo while that one is active;
  // a single call after the loop would print just the last.
  const auto print = [&](const std::filesystem::path&) {
    if (request.print) PrintActiveDocument();
  };
  OpenPhotos(request.paths, {.afterEach = print, .normalizes = !request.skipsGuidance});
}

void TEditorApplication::PrintActiveDocument() {
  DispatchMenuCommand(kCmdPrint);
}

bool TEditorApplication::IsSettled() const {
  return mainFrame_.HasBeenPainted() && !IsImageDrawingPending();
}

void TEditorApplication::CommitLastCommand() {
  if (isCommittingAll_) return;  // each document comes back to the application
  const ScopedValue committing(isCommittingAll_, true);
  TApplicationBase::CommitLastCommand();
  // A document with two windows is told twice, so committing must bear being repeated.
  for (TWindow* window : OpenWindows()) {
    window->CommitLastCommand();
    if (window->Owner()) window->Owner()->CommitLastCommand();
  }
}

// The order matters: the event goes out while the documents still exist, waiting events are
// dropped before the documents they may refer to, and objects whose freeing was put off go last.
void TEditorApplication::ShutDown() {
  ReportFailures([this] { HandleEvent(kEventShutdown, this); });
  Queue().Clear();
  Documents().Clear();
  FreePendingObjects();
}

void TEditorApplication::DoCommand(CommandNumber number) {
  if (TWindow* window = windowItems_.WindowOfCommand(number)) return ChooseWindow(*window);
  // The span covers the one local path, which lives until OpenPhotos has returned.
  if (const auto path = recentFiles_.PathOfCommand(number)) return OpenPhotos({&*path, 1});
  TApplicationBase::DoCommand(number);
}

void TEditorApplication::DoSetupMenus() {
  TApplicationBase::DoSetupMenus();
  const bool isFree = !Modal().InModalState();
  // Under a dialog the recent files stay in the menu but are greyed, while the window items are
  // left as they were.
  recentFiles_.Update(isFree && HasRoomForDocument() && IsDocumentOpenAllowed());
  if (isFree) windowItems_.Update();
  DescribeActivePhoto();
}

// Also under a dialog, which keeps DoSetupMenus from being called.
void TEditorApplication::FinishWindowMenu() {
  // DoSetupMenus leaves the window items alone in a modal state, but a SizeTaker needs current
  // ones for ChooseWindow.
  if (SizeTaker::InFront()) windowItems_.Update();
  if (IsDocumentOpenAllowed()) return;
  for (const CommandNumber arranging : {kCmdCascade, kCmdTile, kCmdArrangeIcons})
    EnableCommand(arranging, false);
}

// Whatever changes the active photo, its name or its size also makes the menus stale.
void TEditorApplication::DescribeActivePhoto() {
  const TImageView* view = ActiveImageView();
  std::string title = GetString(kStringFrameTitle);
  if (view)
    title = ExpandParamText(GetString(kStringFrameTitleWithPhoto), {view->Document().GetTitle(), title});
  mainFrame_.SetTitle(title);
  RefreshStatusBox();
}
