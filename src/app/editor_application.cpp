#include "app/editor_application.h"

#include <functional>
#include <utility>

#include "codes/app.h"
#include "codes/tools.h"
#include "foundation/failure_report.h"
#include "foundation/files/paths.h"
#include "foundation/resources/resources.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/window.h"
#include "framework/windows/window_list.h"
#include "shell/preferences_record.h"

namespace {

// Work from outside, which must not get in the way of a dialog or of a menu command.
class TUninvitedCommand : public TCommand {
public:
  explicit TUninvitedCommand(std::function<void()> work)
      : TCommand(0, nullptr, kChangesNothing), work_(std::move(work)) {}

  bool IsReady() const override {
    return !Application().Modal().InModalState() && Application().CurrentCommandNumber() == 0 &&
           !platform::IsQuitting();
  }
  void DoIt() override { work_(); }

private:
  std::function<void()> work_;
};

}  // namespace

TEditorApplication::TEditorApplication(TMainFrame& frame, std::unique_ptr<PhotoOpener> opener)
    : TApplicationBase(frame, kMenuBarShort),
      mainFrame_(frame),
      opener_(std::move(opener)),
      recentFiles_(Menus().Get(kMenuFile)),
      windowItems_(Menus().Get(kMenuWindow)) {
  frame.SetWorkAreaHint(GetString(kStringWorkAreaHint));
  // On many keyboards "+" needs Shift, and this is the same key without.
  frame.AddShortcut({platform::KeyFor('='), {.control = true}}, kCmdZoomIn);
  GetServices().signalLongOperationEnd = [this] {
    if (GetPreferences().beepWhenDone) Beep();
  };
}

void TEditorApplication::SetPhotoOpener(std::unique_ptr<PhotoOpener> opener) {
  opener_ = std::move(opener);
  MarkMenusStale();
}

void TEditorApplication::PostStartRequest(StartRequest request) {
  PostEvent(std::make_unique<TUninvitedCommand>([this, request = std::move(request)] { CarryOut(request); }));
}

void TEditorApplication::CarryOut(const StartRequest& request) {
  if (!request.acquireSource.empty()) opener_->Acquire(request.acquireSource);
  for (const auto& path : request.paths) {
    const bool opened = ReportFailures([&] { OpenPath(path); });
    if (opened && request.print) PrintActiveDocument();
  }
}

void TEditorApplication::OpenPath(const std::filesystem::path& path) {
  WithFailureMessage(kTextOpenOperation, ReduceToFileName(path), [&] { opener_->OpenPath(path); });
}

void TEditorApplication::PrintActiveDocument() {
  MarkMenusStale();
  UpdateMenusIfStale();
  if (IsCommandEnabled(kCmdPrint)) DispatchMenuCommand(kCmdPrint);
}

bool TEditorApplication::IsSettled() const {
  return mainFrame_.HasBeenPainted();
}

void TEditorApplication::CommitLastCommand() {
  TApplicationBase::CommitLastCommand();
  for (TWindow* window : OpenWindows()) {
    window->CommitLastCommand();
    if (window->Owner()) window->Owner()->CommitLastCommand();
  }
}

void TEditorApplication::Quit() {
  CommitLastCommand();
  TApplicationBase::Quit();
}

void TEditorApplication::ShutDown() {
  ReportFailures([this] { HandleEvent(kEventShutdown, this); });
  Queue().Clear();
  Documents().Clear();
  FreePendingObjects();
}

void TEditorApplication::DoCommand(CommandNumber number) {
  if (TWindow* window = windowItems_.WindowOfCommand(number)) return window->Select();
  if (const auto path = recentFiles_.PathOfCommand(number)) return OpenPath(*path);
  switch (number) {
    case kCmdAbout: CreateWindowFromResource(kViewAbout)->PoseModally(); break;
    case kCmdOpen: opener_->ChooseAndOpen(); break;
    case kCmdToggleStatusLine: mainFrame_.StatusLine().ToggleStatusLine(); break;
    default: TApplicationBase::DoCommand(number);
  }
}

void TEditorApplication::DoSetupMenus() {
  TApplicationBase::DoSetupMenus();
  const bool isFree = !Modal().InModalState();
  const bool canOpen = opener_->CanOpen() && HasRoomForDocument();
  EnableCommand(kCmdAbout, isFree);
  EnableCommand(kCmdOpen, canOpen);
  recentFiles_.Update(canOpen && isFree);
  if (isFree) windowItems_.Update();

  const bool hasStatusLine = mainFrame_.StatusLine().IsShown();
  EnableCommand(kCmdToggleStatusLine, Modal().MenusAreAlive());
  SetCommandText(kCmdToggleStatusLine,
                 GetString(hasStatusLine ? kStringHideStatusLine : kStringShowStatusLine));
}
