/*
 * Joins a document's file commands to its file handler. Reading, saving and reverting run inside
 * WithFailureMessage, which is given the operation and the name to report. Whether there is
 * something to save or to revert to is asked of the document's safety.
 */
#include "framework/documents/file_based_document.h"

#include "codes/framework/documents.h"
#include "foundation/files/paths.h"
#include "framework/menus/menu_commands.h"

namespace {

// No format has smaller files.
constexpr int64_t kSmallestFileSize = 10;

}  // namespace

void TFileBasedDocument::ReadDocument(const std::filesystem::path& path) {
  WithFailureMessage({}, ReduceToFileName(path), [&] { GetFileHandler().ReadDocument(path); });
}

bool TFileBasedDocument::IsChanged() const {
  // Without a file the path is empty, and IsWholeIn then tells whether the state needs none.
  return NeedsSaving() || !Safety().IsWholeIn(GetFileHandler().Path());
}

bool TFileBasedDocument::IsForFile(const std::filesystem::path& path) const {
  return GetFileHandler().IsForFile(path);
}

void TFileBasedDocument::SaveDocument(SaveKind kind) {
  WithFailureMessage(SaveOperationOf(kind), GetTitle(), [&] { GetFileHandler().Save(kind); });
}

void TFileBasedDocument::Revert() {
  WithFailureMessage(kTextRevertOperation, GetTitle(), [this] {
    TFileHandler& handler = GetFileHandler();
    // Asks for the home and not for the handler's path, which is empty once the document is
    // detached.
    if (!FileExistsAsFile(Safety().Home())) RaiseFailure(kErrNoFileToRevertTo);
    handler.ConfirmIfChangedOnDisk(kTextIfYouRevert, kTextRevertAnyway);
    handler.Revert();
  });
}

void TFileBasedDocument::DoSetupMenus() {
  TDocument::DoSetupMenus();
  const std::filesystem::path& file = Safety().Home();
  // Without a home IsNewerThan is true, and it is the missing size, taken as 0, that keeps Revert
  // off. The same goes for a file that has gone.
  EnableCommand(kCmdRevert,
                Safety().IsNewerThan(file) && Safety().SizeOf(file).value_or(0) >= kSmallestFileSize);
  const bool isDetached = !GetFileHandler().HasFile() && !GetFileHandler().Origin().empty();
  if (isDetached) EnableCommand(kCmdSave);
}
