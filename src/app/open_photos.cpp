#include "app/open_photos.h"

#include <memory>
#include <utility>

#include "codes/app.h"
#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "document/saving/file_dialogs.h"
#include "document/view/image_window.h"
#include "foundation/failure_report.h"
#include "foundation/files/paths.h"
#include "foundation/settings/recent_files.h"
#include "framework/application/application_base.h"
#include "framework/windows/window_list.h"

namespace {

namespace fs = std::filesystem;

void OpenOrBringForward(const fs::path& path, const TFileFormat* format) {
  TDocumentList& documents = Application().Documents();
  if (const TDocument* open = documents.FindOpenDocument(path)) return open->Windows().front()->Select();
  if (!HasRoomForDocumentWindow()) RaiseFailure(kErrTooManyFiles);

  auto document =
      std::make_unique<TImageDocument>((format ? *format : CheckAndDetectFile(path)).CloneFormat());
  document->ReadDocument(path);
  MakeViews(*document);
  document->ShowWindows();
  documents.Add(std::move(document));
}

}  // namespace

void OpenPhotos(std::span<const fs::path> paths, const std::function<void(const fs::path&)>& afterEach,
                const TFileFormat* format) {
  for (const fs::path& path : paths) {
    Application().UpdateMenusIfStale();  // the frame's title must keep up: this photo may bring an alert
    const auto failure = Protect([&] {
      WithFailureMessage(kTextOpenOperation, ReduceToFileName(path),
                         [&] { OpenOrBringForward(path, format); });
    });
    if (!failure) {
      if (afterEach) afterEach(path);
      continue;
    }
    ReportFailure(*failure);
    if (failure->IsCancel() || failure->code == kErrTooManyFiles || platform::IsQuitting()) return;
  }
}

void ChooseAndOpenPhotos() {
  OpenPhotos(AskOpenDocuments(), AddRecentFile);
}

void ChooseAndOpenPhotosAs() {
  const OpenAsChoice choice = AskOpenDocumentsAs();
  OpenPhotos(choice.paths, AddRecentFile, &choice.format);
}
