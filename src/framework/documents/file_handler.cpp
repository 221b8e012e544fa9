/*
 * Reads, reverts and writes around the steps that subclasses supply, and reports the outcome to
 * the document's safety. The work that can fail comes first; the record of the file, its path and
 * the title follow, so that a failure on the way leaves the former ones in place. Detaching clears
 * the path but not the home in the safety, which is why Revert and the check for foreign changes
 * go by the home.
 */
#include "framework/documents/file_handler.h"

#include "codes/framework/documents.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/file_replacement.h"
#include "foundation/files/paths.h"
#include "foundation/resources/resources.h"
#include "foundation/services.h"
#include "framework/documents/document.h"
#include "framework/documents/document_list.h"

FailureMessage SaveOperationOf(SaveKind kind) {
  switch (kind) {
    case SaveKind::kSave: return kTextSaveOperation;
    case SaveKind::kSaveAs: return kTextSaveAsOperation;
    case SaveKind::kCopy: return kTextSaveCopyOperation;
  }
  FailProgramError();
}

bool TFileHandler::IsForFile(const std::filesystem::path& path) const {
  // HasFile is needed because a detached document keeps its home.
  return HasFile() && document_.Safety().IsHome(path);
}

void TFileHandler::DetachFromFile(std::filesystem::path origin) {
  // The parameter is a copy, so a caller may pass Path() itself although that is cleared next.
  origin_ = std::move(origin);
  path_.clear();
}

bool TFileHandler::IsModifiedOnDisk() const {
  return document_.Safety().IsReplaced(document_.Safety().Home());
}

void TFileHandler::ConfirmIfChangedOnDisk(ListItem consequence, ListItem goOnButton) const {
  if (!IsModifiedOnDisk()) return;
  const AlertRequest question = {
      kAlertChangedOnDisk,
      {document_.GetTitle(), GetIndexedString(consequence), GetIndexedString(goOnButton)}};
  // Any other answer leaves by way of a failure, so what follows the call runs only with the
  // user's consent.
  if (GetServices().showAlert(question) != kFirstButton) RaiseFailure(kErrSilent);
}

void TFileHandler::ReadDocument(const std::filesystem::path& path) {
  // Taken first, so that what is written while we read counts as a modification.
  const FileTrace trace(path);
  TDiskFile file(path);
  DoRead(file);
  // Must come before NoteFile, which ties the file to the present state. The other way round, the
  // file would count as holding the former contents, and the document as changed right after
  // reading.
  document_.Safety().Change();
  document_.Safety().NoteFile(trace, DocumentSafety::Role::kHome);
  AdoptFile(path);
}

void TFileHandler::Revert() {
  const FileTrace trace(document_.Safety().Home());
  TDiskFile file(trace.Path());
  DoRevert(file);
  // Must come before NoteFile, which adds these gaps to the record; the file would then not count
  // as whole.
  document_.Safety().SetMissing({});  // it no longer stands for another
  document_.Safety().Change();
  document_.Safety().NoteFile(trace, DocumentSafety::Role::kHome);
}

void TFileHandler::WriteSafely(const std::filesystem::path& path, SaveKind kind,
                               const std::optional<std::vector<ListItem>>& missing,
                               const std::function<void(TDiskFile&)>& write) {
  // Comes before the replacement is begun, so a refused path is not touched.
  CheckSaveTarget(path);
  TFileReplacement replacement(path);
  write(replacement.File());
  replacement.Commit();

  using enum DocumentSafety::Role;
  // The trace is taken after Commit, when the new file lies at the path. One taken earlier would
  // describe the file that was replaced.
  if (missing) {
    document_.Safety().NoteFile(FileTrace(path), kind == SaveKind::kCopy ? kCopy : kHome, *missing);
  } else {
    // A record from an earlier save would speak of contents that this file no longer has.
    document_.Safety().ForgetFile(path);
  }
  if (kind != SaveKind::kCopy) AdoptFile(path);
}

void TFileHandler::CheckSaveTarget(const std::filesystem::path& path) const {
  const TDocumentList* documents = TDocumentList::Instance();
  if (!documents || IsForFile(path)) return;
  for (const TDocument* other : documents->All()) {
    if (other != &document_ && other->Safety().IsHome(path)) RaiseFailure(kErrFileOfOtherDocument);
  }
}

void TFileHandler::AdoptFile(const std::filesystem::path& path) {
  // Made absolute so that a later change of the working directory doesn't lead it elsewhere.
  path_ = std::filesystem::absolute(path);
  document_.SetTitle(ReduceToFileName(path_));
}
