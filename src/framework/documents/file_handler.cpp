#include "framework/documents/file_handler.h"

#include "codes/framework/documents.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/file_replacement.h"
#include "foundation/files/paths.h"
#include "foundation/resources/resources.h"
#include "foundation/services.h"
#include "framework/application/application_base.h"
#include "framework/documents/document.h"

FailureMessage SaveOperationOf(SaveKind kind) {
  switch (kind) {
    case SaveKind::kSave: return kTextSaveOperation;
    case SaveKind::kSaveAs: return kTextSaveAsOperation;
    case SaveKind::kCopy: return kTextSaveCopyOperation;
  }
  FailProgramError();
}

bool TFileHandler::IsForFile(const std::filesystem::path& path) const {
  return HasFile() && SameFileLocation(path_, path);
}

void TFileHandler::DetachFromFile(std::filesystem::path origin) {
  origin_ = std::move(origin);
  path_.clear();
}

bool TFileHandler::IsModifiedOnDisk() const {
  // An older file counts too: a backup may have been put back.
  const Stamp stamp = GetFileModTime(Source());
  return stamp && stamp != stamp_;
}

void TFileHandler::ConfirmIfChangedOnDisk(ListItem consequence, ListItem goOnButton) const {
  if (!IsModifiedOnDisk()) return;
  const AlertRequest question = {
      kAlertChangedOnDisk,
      {document_.GetTitle(), GetIndexedString(consequence), GetIndexedString(goOnButton)}};
  if (GetServices().showAlert(question) != kFirstButton) RaiseFailure(kErrSilent);
}

void TFileHandler::ReadDocument(const std::filesystem::path& path) {
  // Taken first, so that what is written while we read counts as a modification.
  const Stamp stamp = GetFileModTime(path);
  TDiskFile file(path);
  DoRead(file);
  AdoptFile(path, stamp);
}

void TFileHandler::Revert() {
  const Stamp stamp = GetFileModTime(Source());
  TDiskFile file(Source());
  DoRevert(file);
  stamp_ = stamp;
  document_.SetChangeCount(0);
}

void TFileHandler::WriteSafely(const std::filesystem::path& path, SaveKind kind,
                               const std::function<void(TDiskFile&)>& write) {
  CheckSaveTarget(path);
  TFileReplacement replacement(path);
  write(replacement.File());
  replacement.Commit();

  if (kind != SaveKind::kCopy) return AdoptFile(path, GetFileModTime(path));
  // A copy over the document's own file is not another program's doing.
  if (IsForFile(path)) stamp_ = GetFileModTime(path);
}

void TFileHandler::CheckSaveTarget(const std::filesystem::path& path) const {
  TApplicationBase* application = TApplicationBase::Instance();
  if (!application || IsForFile(path)) return;
  if (application->Documents().FindOpenDocument(path)) RaiseFailure(kErrFileOfOtherDocument);
}

void TFileHandler::AdoptFile(const std::filesystem::path& path, Stamp stamp) {
  path_ = source_ = std::filesystem::absolute(path);
  stamp_ = stamp;
  document_.SetChangeCount(0);
  document_.SetTitle(ReduceToFileName(path_));
}
