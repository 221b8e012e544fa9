/*
 * Opens photos one after the other and keeps the failure of one from stopping the rest. For each
 * path a hook may take the file over, or a photo that is already open comes forward; otherwise the
 * file is read into a new document, which gets its views, is normalized if asked, shown and added
 * to the application's list. The two functions with dialogs only choose the paths and have each
 * opened one noted as a recent file.
 */
#include "app/open_photos.h"

#include <memory>
#include <utility>

#include "codes/app.h"
#include "codes/exchange.h"
#include "codes/foundation/files.h"
#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "document/saving/file_dialogs.h"
#include "document/saving/open_hooks.h"
#include "document/view/image_window.h"
#include "foundation/failure_report.h"
#include "foundation/files/paths.h"
#include "foundation/settings/recent_files.h"
#include "framework/application/application_base.h"
#include "framework/windows/alert.h"
#include "framework/windows/window_list.h"

namespace {

namespace fs = std::filesystem;

// A photo that was detached from its file stands for that only until either of them is changed. One whose
// layers an activity has merged has another name.
const TDocument* FindPhotoOfFile(const fs::path& path) {
  // The list's own search by path comes first. The loop then looks for a detached photo and wants
  // all three: the title still equal to the home file's name, the same file, and the whole photo
  // still in it.
  const TDocumentList& documents = Application().Documents();
  if (const TDocument* open = documents.FindOpenDocument(path)) return open;
  for (const TDocument* document : documents.All()) {
    const DocumentSafety& safety = document->Safety();
    const bool hasItsName = document->GetTitle() == ReduceToFileName(safety.Home());
    if (hasItsName && safety.IsHome(path) && safety.IsWholeIn(safety.Home())) return document;
  }
  return nullptr;
}

// Answers whether the photo is now in the active window.
bool OpenOrBringForward(const fs::path& path, const OpenOptions& options) {
  OpenHooks& hooks = GetOpenHooks();
  if (hooks.takeOverFile(path)) return false;
  if (const TDocument* open = FindPhotoOfFile(path)) {
    open->Windows().front()->Select();
    return true;
  }
  if (!IsDocumentOpenAllowed()) {
    AlertNotice(kAlertOnePhotoOnly);
    // The notice has already been shown, so the failure carries a code of its own for that.
    RaiseFailure(kErrSilent);
  }
  if (!HasRoomForDocumentWindow()) RaiseFailure(kErrTooManyFiles);

  const TFileFormat& format = options.format ? *options.format : CheckAndDetectFile(path);
  auto document = std::make_unique<TImageDocument>(format.CloneFormat());
  TImageDocument& photo = *document;
  photo.ReadDocument(path);
  MakeViews(photo);
  // Until Add, this function owns the document, so a refusal here or a failure in reading frees it
  // before it can enter the list.
  if (options.normalizes && !hooks.normalize(photo)) return false;
  photo.ShowWindows();
  Application().Documents().Add(std::move(document));
  hooks.opened.Emit(photo);
  return true;
}

}  // namespace

void OpenPhotos(std::span<const fs::path> paths, const OpenOptions& options) {
  for (const fs::path& path : paths) {
    Application().UpdateMenusIfStale();  // the frame's title must keep up: this photo may bring an alert
    // Stays false if opening fails, so afterEach runs only for a photo that is in the active
    // window.
    bool isOpen = false;
    const auto failure = Protect([&] {
      WithFailureMessage(kTextOpenOperation, ReduceToFileName(path),
                         [&] { isOpen = OpenOrBringForward(path, options); });
    });
    if (isOpen && options.afterEach) options.afterEach(path);
    if (!failure) continue;
    ReportFailure(*failure);
    // After these there is no point in trying the next file; any other failure costs just the one
    // photo.
    if (failure->IsCancel() || failure->code == kErrTooManyFiles || platform::IsQuitting()) return;
  }
}

void ChooseAndOpenPhotos() {
  OpenPhotos(AskOpenDocuments(), {.afterEach = AddRecentFile});
}

void ChooseAndOpenPhotosAs() {
  const OpenAsChoice choice = AskOpenDocumentsAs();
  // The format is passed as a pointer into the local choice, which outlives the call.
  OpenPhotos(choice.paths, {.afterEach = AddRecentFile, .format = &choice.format});
}
