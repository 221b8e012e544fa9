/*
 * Keeps a document's windows, its title and its record of unsaved changes, and takes it through
 * saving and closing. Closing asks first, then commits and closes the windows, and last takes the
 * document out of the list. A cancelled question raises a silent failure, which leaves the rest of
 * the closing undone.
 */
#include "framework/documents/document.h"

#include <algorithm>
#include <utility>

#include "codes/framework/documents.h"
#include "foundation/failure_report.h"
#include "foundation/files/paths.h"
#include "foundation/progress/progress.h"
#include "foundation/resources/resources.h"
#include "foundation/services.h"
#include "framework/documents/document_list.h"
#include "framework/events/event_loop.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/alert.h"

namespace {

constexpr int kAnswerDoNotSave = 3;

}  // namespace

TDocument::TDocument() : TWindowOwner(TEventLoop::Instance()) {}

TDocument::~TDocument() {
  FreeWindowsAndCommands();
}

// A failure while committing is reported here and not passed on, since destructors call this. The
// list is emptied before the windows are destroyed, so nothing they call can find them in it. A
// second call finds no windows left.
void TDocument::FreeWindowsAndCommands() {
  ReportFailures([this] { TUndoTarget::CommitLastCommand(); });
  std::exchange(windows_, {}).clear();
}

void TDocument::SetTitle(std::string title) {
  title_ = std::move(title);
  InvalidateMenuState();
}

void TDocument::Changed(ChangeNumber change, TRootObject& sender, TCommand* cause) {
  // The document's own closing notice arrives here too and must not count as an edit.
  if (&sender != this || change == kChangeClosing) return;
  safety_.Change(change, cause);
  InvalidateMenuState();
}

TWindow& TDocument::AddWindow(std::unique_ptr<TWindow> window) {
  if (window->Owner() != this) FailProgramError();
  return *windows_.emplace_back(std::move(window));
}

std::vector<TWindow*> TDocument::Windows() const {
  std::vector<TWindow*> windows;
  for (const auto& window : windows_) windows.push_back(window.get());
  return windows;
}

void TDocument::ShowWindows() {
  for (TWindow* window : Windows()) window->Show();
}

void TDocument::WindowWantsToClose(TWindow& window) {
  const auto isThatWindow = [&](const auto& own) { return own.get() == &window; };
  if (std::ranges::none_of(windows_, isThatWindow)) return;
  if (windows_.size() == 1) return Close();

  window.CommitAndClose();
  // Looked up only now, since an earlier iterator might not outlast CommitAndClose. The window is
  // freed later because its own handler may still be running.
  const auto place = std::ranges::find_if(windows_, isThatWindow);
  EventLoop().FreeLater(std::move(*place));
  windows_.erase(place);
}

void TDocument::Close() {
  if (TEventLoop* loop = TEventLoop::Instance()) loop->Hooks().documentCloses.Emit(*this);
  // Cancelling throws out of OfferToSave, so the document stays open.
  if (NeedsSaving()) OfferToSave();
  CloseUnasked();
}

void TDocument::CloseUnasked() {
  NotifyChange(kChangeClosing);
  TUndoTarget::CommitLastCommand();  // the Undo of other photos stays
  // Windows() answers a copy, so the loop holds even if closing one changes the list.
  for (TWindow* window : Windows()) window->CommitAndClose();

  TDocumentList* documents = TDocumentList::Instance();
  if (!documents) return;
  // The list gives up ownership, but this object is still running, so the event loop frees it
  // afterwards. Without a list, freeing is left to the owner.
  if (auto self = documents->Remove(*this)) EventLoop().FreeLater(std::move(self));
}

int TDocument::AskSaveChanges() const {
  const TEventLoop* loop = TEventLoop::Instance();
  const bool quitting = loop && loop->IsQuitInProgress();
  const DocumentSafety::Loss loss = safety_.DescribeLoss(title_);
  return GetServices().showAlert(
      {kAlertSaveChanges,
       {loss.what, GetIndexedString(quitting ? kTextBeforeQuitting : kTextBeforeClosing), loss.why}});
}

void TDocument::OfferToSave() {
  const int answer = AskSaveChanges();
  if (answer == kAnswerDoNotSave) return;
  // Any answer but these two counts as Cancel.
  if (answer != kAnswerYes) RaiseFailure(kErrSilent);
  const TShowProgressSection progress;  // the close box is no menu command
  SaveDocument(SaveKind::kSave);
  if (NeedsSaving()) RaiseFailure(kErrSilent);  // it was only exported
}

void TDocument::AskAndRevert() {
  if (GetServices().showAlert({kAlertRevert, {title_}}) == kAnswerYes) Revert();
}

void TDocument::DoCommand(CommandNumber number) {
  switch (number) {
    // Saving and reverting are posted as actions, while Close runs at once.
    case kCmdSave: return PostAction(this, [this] { SaveDocument(SaveKind::kSave); });
    case kCmdSaveAs: return PostAction(this, [this] { SaveDocument(SaveKind::kSaveAs); });
    case kCmdSaveCopy: return PostAction(this, [this] { SaveDocument(SaveKind::kCopy); });
    case kCmdRevert: return PostAction(this, [this] { AskAndRevert(); });
    case kCmdClose: return Close();
    default: TWindowOwner::DoCommand(number);
  }
}

void TDocument::DoSetupMenus() {
  TWindowOwner::DoSetupMenus();
  EnableCommand(kCmdClose);
  // Asks IsChanged and not NeedsSaving, because a subclass may tell the two apart. The greyed
  // command is given a text as its reason.
  IsChanged() ? EnableCommand(kCmdSave) : GreyCommand(kCmdSave, kAlertSavedAlready);
  EnableCommand(kCmdSaveAs);
  EnableCommand(kCmdSaveCopy);
}
