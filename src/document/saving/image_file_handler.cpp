#include "document/saving/image_file_handler.h"

#include <string>
#include <utility>
#include <vector>

#include "codes/document.h"
#include "core/scope_guard.h"
#include "document/formats/format_list.h"
#include "document/image/document_preferences.h"
#include "document/image/image_document.h"
#include "foundation/files/paths.h"
#include "foundation/progress/timed_section.h"
#include "foundation/resources/resources.h"
#include "foundation/settings/recent_files.h"

namespace {

// "beach copy.jpg" or, if that is taken, "beach copy 2.jpg" and so on.
std::filesystem::path FreePathForCopy(const std::filesystem::path& path) {
  const std::string name = path.stem().native() + " " + GetIndexedString(kTextCopyWord);
  for (int number = 1;; ++number) {
    const std::string numbered = number == 1 ? name : name + " " + std::to_string(number);
    std::filesystem::path copy = path.parent_path() / (numbered + path.extension().native());
    if (!FileExistsAsFile(copy) && !FolderExists(copy)) return copy;
  }
}

}  // namespace

TImageFileHandler::TImageFileHandler(TImageDocument& document) : TFileHandler(document), image_(document) {}

void TImageFileHandler::DoRead(TDiskFile& file) {
  if (!image_.FileFormat()) FailProgramError();
  ResetTimedSectionTotals();
  const TTimedSection timed;

  // Nobody sees this one, so that what was read so far can simply be dropped.
  TImageDocument fresh(image_.FileFormat()->CloneFormat());
  fresh.FileFormat()->ReadDocument(fresh, file);
  image_.TakeContentsOf(fresh);
}

void TImageFileHandler::Save(SaveKind kind) {
  if (kind == SaveKind::kCopy) return AskAndSave(SaveKind::kCopy);
  if (kind == SaveKind::kSaveAs || !CanSaveWithoutAsking()) return AskAndSave(SaveKind::kSaveAs);
  ConfirmIfChangedOnDisk(kTextIfYouSave, kTextSaveAnyway);
  SaveTo(Path(), image_.FileFormat()->CloneFormat(), SaveKind::kSave);
}

bool TImageFileHandler::CanSaveWithoutAsking() const {
  return HasFile() && image_.FileFormat()->CanWriteDocument(image_, SaveKind::kSave);
}

void TImageFileHandler::AskAndSave(SaveKind kind) {
  const std::optional<SaveChoice> choice = AskSaveDocument()(image_, kind, ProposeChoice(kind));
  if (!choice) RaiseFailure(kErrSilent);

  // The document's own format knows the options of its file.
  const TFileFormat* own = image_.FileFormat();
  const bool isOwn = own && own->GetFormatId() == choice->format->GetFormatId();
  std::unique_ptr<TFileFormat> format = (isOwn ? own : choice->format)->CloneFormat();
  format->OptionsDialog(image_);
  SaveTo(choice->path, std::move(format), kind, choice->alphaChannels);

  if (IsForFile(choice->path)) AddRecentFile(Path());
  if (kind == SaveKind::kCopy) {
    GetDocumentPreferences().copyFormatId = choice->format->GetFormatId();
    GetDocumentPreferences().alphaChannelsOfCopy = choice->alphaChannels;
  }
}

SaveChoice TImageFileHandler::ProposeChoice(SaveKind kind) const {
  const std::filesystem::path path = HasFile() ? Path() : std::filesystem::path(image_.GetTitle());
  if (kind != SaveKind::kCopy) return {path, &ProposeFormat(kind)};
  return {FreePathForCopy(path), &ProposeFormat(kind), GetDocumentPreferences().alphaChannelsOfCopy};
}

const TFileFormat& TImageFileHandler::ProposeFormat(SaveKind kind) const {
  std::vector<const TFileFormat*> candidates = {image_.FileFormat()};
  const std::optional<int> lastCopyFormat = GetDocumentPreferences().copyFormatId;
  if (kind == SaveKind::kCopy && lastCopyFormat) candidates.push_back(GetFileFormatAt(*lastCopyFormat));
  for (const TFileFormat* format : FormatsForSaving()) candidates.push_back(format);

  for (const TFileFormat* format : candidates) {
    if (format && format->CanWriteDocument(image_, kind)) return *format;
  }
  RaiseFailure(kErrFormatCannotHoldImage);
}

void TImageFileHandler::SaveTo(const std::filesystem::path& path, std::unique_ptr<TFileFormat> format,
                               SaveKind kind, AlphaChannels alphaChannels) {
  WithFailureMessage(SaveOperationOf(kind), ReduceToFileName(path), [&] {
    // What can't be opened again is no home for the document.
    const SaveKind effect = format->CanRead() ? kind : SaveKind::kCopy;
    Write(path, *format, effect, kind == SaveKind::kCopy ? alphaChannels : AlphaChannels::kIncluded);
    if (effect != SaveKind::kCopy) image_.fileFormat_ = std::move(format);
    image_.CommitLastCommand();
  });
}

void TImageFileHandler::Write(const std::filesystem::path& path, TFileFormat& format, SaveKind kind,
                              AlphaChannels alphaChannels) {
  ResetTimedSectionTotals();
  const TTimedSection timed;
  const ScopedValue channels(image_.alphaChannels_, alphaChannels);
  if (!format.CanWriteDocument(image_, kind)) RaiseFailure(kErrFormatCannotHoldImage);
  WriteSafely(path, kind, [&](TDiskFile& file) { format.WriteDocument(image_, file); });
}
