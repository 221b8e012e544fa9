/*
 * Reads, reverts and saves an image document. Reading fills a fresh document, whose contents
 * image_ takes over only when it is complete. Save and SaveInFormat prepare a proposal; AskAndSave
 * lets the user settle it, clones a format, shows its options and calls SaveTo, which tells the
 * listeners and calls Write. A plain save that needs no questions goes to SaveTo directly. The
 * document takes on the new format only once the file is written.
 */
#include "document/saving/image_file_handler.h"

#include <chrono>
#include <climits>
#include <string>
#include <utility>
#include <vector>

#include "codes/document.h"
#include "codes/document/formats.h"
#include "codes/document/saving.h"
#include "codes/foundation/text.h"
#include "codes/framework/documents.h"
#include "core/run_detached.h"
#include "core/scope_guard.h"
#include "document/formats/format_list.h"
#include "document/image/document_preferences.h"
#include "document/image/image_document.h"
#include "document/saving/file_events.h"
#include "document/saving/open_hooks.h"
#include "foundation/failure_report.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/paths.h"
#include "foundation/progress/timed_section.h"
#include "foundation/resources/resources.h"
#include "foundation/services.h"
#include "foundation/settings/recent_files.h"
#include "foundation/text/names.h"
#include "foundation/text/text.h"
#include "framework/features/features.h"
#include "shell/preferences_record.h"
#include "shell/status_line.h"

namespace {

constexpr size_t kThumbnailOption = 1;

// A folder that does not answer speaks against no name.
bool IsNameTaken(const std::filesystem::path& path) {
  constexpr std::chrono::milliseconds kPatience{150};
  return AskWithin(kPatience, [path] { return FileExistsAsFile(path) || FolderExists(path); })
      .value_or(false);
}

// "beach copy.jpg" or, if that is taken, "beach copy 2.jpg" and so on.
std::filesystem::path FreePathForCopy(const std::filesystem::path& path) {
  // A new photo may be called "St. Moritz".
  const bool hasExtension = ExtensionCode::OfFileName(path) != ExtensionCode();
  // For "St. Moritz" the standard library would call ". Moritz" the extension, and hasExtension
  // keeps that in the name. "beach.jpg" is split into "beach" and ".jpg".
  const std::string extension = hasExtension ? path.extension().native() : "";
  std::string name = path.filename().native();
  name.resize(name.size() - extension.size());
  for (int number = 1;; ++number) {
    std::string ending = " " + GetIndexedString(kTextCopyWord);
    if (number > 1) ending += " " + std::to_string(number);
    ending += extension;
    // NAME_MAX counts bytes, so whole characters are dropped until the name fits, and none is cut
    // in half. With a limit of 255 and the ending " copy.jpg" of 9 bytes, 246 are left for the
    // name.
    while (!name.empty() && name.size() + ending.size() > NAME_MAX)
      name = FirstCharacters(name, CountCharacters(name) - 1);
    std::filesystem::path copy = path.parent_path() / (name + ending);
    if (!IsNameTaken(copy)) return copy;
  }
}

// The extension of another format gives way; any other may be a part of the name.
std::filesystem::path PathInFormat(std::filesystem::path path, const TFileFormat& format) {
  if (format.HasExtension(ExtensionCode::OfFileName(path)) || !FileFormatForName(path)) return path;
  return path.replace_extension(format.GetExtensions().front().LowerCaseText());
}

// False if the user would rather have another name. A file that can't be read is not asked about.
bool MayReplace(const std::filesystem::path& path) {
  bool holdsMore = false;
  std::ignore = Protect([&] {
    if (!FileExistsAsFile(path)) return;
    const TDiskFile file(path);
    const TFileFormat* format = DetectFileFormat(file);
    holdsMore = format && format->HoldsMoreThanPhoto(file);
  });
  if (!holdsMore) return true;
  const int answer = GetServices().showAlert({kAlertFileHoldsMore, {ReduceToFileName(path)}});
  // There are three ways out: the first button gives false and so leads to another name, replacing
  // anyway gives true, and any other answer ends the saving silently.
  if (answer != kFirstButton && answer != kAnswerReplaceAnyway) RaiseFailure(kErrSilent);
  return answer == kAnswerReplaceAnyway;
}

// Nothing if the file can't be opened again.
std::optional<std::vector<ListItem>> MissingInFile(const TImageDocument& image, const TFileFormat& format,
                                                   bool isFlattened, AlphaChannels alphaChannels) {
  if (!format.CanReopen(image)) return std::nullopt;
  std::vector<ListItem> missing = format.LeavesOut(image);
  if (isFlattened) missing.push_back(kTextLostLayers);
  // With three colour channels and one alpha channel, a format that saves 4 could have kept the
  // selection, so excluding it is noted as a loss. One that saves 3 adds nothing here.
  const bool holdsAlphaChannels = format.CountChannelsToSave(image) > image.CountColorChannels();
  if (holdsAlphaChannels && alphaChannels == AlphaChannels::kExcluded) missing.push_back(kTextLostSelections);
  return missing;
}

SaveChoice AskWhereToSave(TImageDocument& image, SaveKind kind, SaveChoice proposal) {
  for (;;) {
    const std::optional<SaveChoice> choice =
        GetFeatures().Shared<SaveHooks>().askSaveDocument(image, kind, proposal);
    if (!choice) RaiseFailure(kErrSilent);
    if (MayReplace(choice->path)) return *choice;
    proposal.format = choice->format;
    proposal.path = FreePathForCopy(choice->path);
  }
}

}  // namespace

TImageFileHandler::TImageFileHandler(TImageDocument& document) : TFileHandler(document), image_(document) {}

void TImageFileHandler::DoRead(TDiskFile& file) {
  // ReadFresh raises before anything is taken over, so a file that fails to read leaves the
  // contents of image_ alone.
  image_.TakeContentsOf(*ReadFresh(file));
}

void TImageFileHandler::DoRevert(TDiskFile& file) {
  const auto fresh = ReadFresh(file);
  // Runs on the fresh document before it is taken over. Converted colours no longer match the
  // file, so the document is then detached from it.
  const bool isConverted = GetOpenHooks().convertColors(*fresh);
  image_.TakeContentsOf(*fresh);
  if (isConverted && HasFile()) DetachFromFile(Path());
}

// Nobody sees this one, so that what was read so far can simply be dropped.
std::unique_ptr<TImageDocument> TImageFileHandler::ReadFresh(TDiskFile& file) const {
  if (!image_.FileFormat()) FailProgramError();
  ResetTimedSectionTotals();
  const TTimedSection timed;
  auto fresh = std::make_unique<TImageDocument>(image_.FileFormat()->CloneFormat());
  fresh->FileFormat()->ReadDocument(*fresh, file);
  GetFileEvents().read.Emit(*fresh);
  return fresh;
}

void TImageFileHandler::Save(SaveKind kind) {
  // A plain save can go three ways. It writes over its file; or, if the user wants to spare what
  // else the file holds, it asks for another name in the same format; or, if it can't do without
  // questions, it becomes a Save As in the proposed format.
  if (kind == SaveKind::kSave && CanSaveWithoutAsking()) {
    ConfirmIfChangedOnDisk(kTextIfYouSave, kTextSaveAnyway);
    if (MayReplace(Path())) {
      SaveTo(Path(), image_.FileFormat()->CloneFormat(), SaveKind::kSave);
      return ShowWhereSaved(Path());
    }
    SaveChoice proposal = ProposeChoice(*image_.FileFormat(), SaveKind::kSaveAs);
    proposal.path = FreePathForCopy(Path());
    AskAndSave(SaveKind::kSaveAs, proposal);
    return;
  }
  if (kind == SaveKind::kSave) kind = SaveKind::kSaveAs;
  AskAndSave(kind, ProposeChoice(ProposeFormat(kind), kind));
}

std::filesystem::path TImageFileHandler::SaveInFormat(const TFileFormat& format, SaveKind kind) {
  return WithFailureMessage(SaveOperationOf(kind), image_.GetTitle(), [&] {
    if (!format.CanSaveDocument(image_, kind)) RaiseFailure(kErrFormatCannotHoldImage);
    SaveChoice proposal = ProposeChoice(format, kind);
    // Besides leaving only this format in the dialog, this drops the boxes of a copy and keeps
    // AskAndSave from storing the choice as the preferences for copies.
    proposal.offersOtherFormats = false;
    return AskAndSave(kind, proposal);
  });
}

bool TImageFileHandler::CanSaveWithoutAsking() const {
  const TFileFormat* own = image_.FileFormat();
  // The last condition accepts losses only if Safety() calls the document newer than its file.
  // Otherwise a format that leaves something out leads to the dialog.
  return HasFile() && own->CanSaveDocument(image_, SaveKind::kSave) && !own->SaveNeedsDialog(image_) &&
         !own->HasLeftBehind() && (image_.Safety().IsNewerThan(Path()) || own->LeavesOut(image_).empty());
}

std::filesystem::path TImageFileHandler::AskAndSave(SaveKind kind, SaveChoice proposal) {
  const SaveChoice choice = AskWhereToSave(image_, kind, proposal);

  // The document's own format knows the options of its file.
  const TFileFormat* own = image_.FileFormat();
  const int formatId = choice.format->GetFormatId();
  // Matched by id, because the dialog answers with an entry of its list. The options dialog works
  // on the clone, so the document's own format stays as it is if the user or the write gives up.
  std::unique_ptr<TFileFormat> format =
      (own && own->GetFormatId() == formatId ? own : choice.format)->CloneFormat();
  format->OptionsDialog(image_);

  DocumentPreferences& preferences = GetDocumentPreferences();
  // Has to come before SaveTo, because Write asks StoresThumbnail. A format without thumbnails
  // leaves both remembered values alone.
  if (format->HoldsThumbnail())
    storesThumbnail_ = preferences.saveOptions[kThumbnailOption] = choice.storesThumbnail;
  SaveTo(choice.path, std::move(format), kind, choice.alphaChannels, choice.layers);
  ShowWhereSaved(choice.path);
  // The photo is safe by now, whatever becomes of this.
  if (choice.gallery) {
    ReportFailures([&] { GetFeatures().Shared<GalleriesForSaving>().add(choice.path, *choice.gallery); });
  }

  if (IsForFile(choice.path)) AddRecentFile(Path());
  // Remembered only after the copy is written, and only if other formats were on offer.
  if (kind == SaveKind::kCopy && proposal.offersOtherFormats) {
    preferences.copyFormatId = formatId;
    preferences.alphaChannelsOfCopy = choice.alphaChannels;
    preferences.flattenCopy = choice.layers == LayersOfCopy::kFlattened;
  }
  return choice.path;
}

SaveChoice TImageFileHandler::ProposeChoice(const TFileFormat& format, SaveKind kind) const {
  const std::filesystem::path own =
      Origin().empty() ? std::filesystem::path(AsFileName(image_.GetTitle())) : Origin();
  const bool asksForThumbnail = GetPreferences().previewsOnSave == kPreviewsAlways ||
                                GetPreferences().previewsOnSave == kPreviewsAsDocumentSays;
  SaveChoice choice{.path = PathInFormat(own, format),
                    .format = &format,
                    .storesThumbnail = asksForThumbnail && StoresThumbnail()};
  const bool wouldReplaceMore = image_.FileFormat() && image_.FileFormat()->HasLeftBehind();
  if (kind != SaveKind::kCopy) {
    if (wouldReplaceMore && IsNameTaken(choice.path)) choice.path = FreePathForCopy(choice.path);
    return choice;
  }

  // The document's own path is compared first, as IsNameTaken says false when the folder does not
  // answer in time. A copy of "beach.jpg" is proposed as "beach copy.jpg" even then.
  if (choice.path == own || IsNameTaken(choice.path)) choice.path = FreePathForCopy(choice.path);
  choice.alphaChannels = GetDocumentPreferences().alphaChannelsOfCopy;
  choice.layers = GetDocumentPreferences().flattenCopy ? LayersOfCopy::kFlattened : LayersOfCopy::kKept;
  return choice;
}

// The native format is the first of those for saving, and holds any image.
const TFileFormat& TImageFileHandler::ProposeFormat(SaveKind kind) const {
  // In order of preference: the document's own format, that of the last copy, then the list. The
  // first is null for a document without a format, and the loop passes over it.
  std::vector<const TFileFormat*> candidates = {image_.FileFormat()};
  const std::optional<int> lastCopyFormat = GetDocumentPreferences().copyFormatId;
  if (kind == SaveKind::kCopy && lastCopyFormat) candidates.push_back(GetFileFormatAt(*lastCopyFormat));
  for (const TFileFormat* format : FormatsForSaving(kind)) candidates.push_back(format);

  for (const TFileFormat* format : candidates) {
    if (format && format->ListInSaveDialog(kind) && format->CanSaveDocument(image_, kind)) return *format;
  }
  RaiseFailure(kErrFormatCannotHoldImage);
}

bool TImageFileHandler::StoresThumbnail() const {
  if (GetPreferences().previewsOnSave == kPreviewsAlways)
    return GetPreferences().saveOptions[kThumbnailOption];
  // A choice made for this document goes before the general one.
  return storesThumbnail_.value_or(GetDocumentPreferences().saveOptions[kThumbnailOption]);
}

void TImageFileHandler::SaveTo(const std::filesystem::path& path, std::unique_ptr<TFileFormat> format,
                               SaveKind kind, AlphaChannels alphaChannels, LayersOfCopy layers) {
  // Only a copy may leave out channels or layers, so for the other kinds the arguments are
  // overruled.
  if (kind != SaveKind::kCopy) {
    alphaChannels = AlphaChannels::kIncluded;
    layers = LayersOfCopy::kKept;
  }
  WithFailureMessage(SaveOperationOf(kind), ReduceToFileName(path), [&] {
    GetFileEvents().willWrite.Emit(image_, *format, path);
    // What can't be opened again, or holds less, is no home for the document.
    const bool isHome = format->CanReopen(image_) && !image_.Safety().IsStandIn();
    // A Save As into a format that can't be reopened counts as a copy from here on: the document
    // keeps its old format, is not counted as in the file, and the listeners of saved are told
    // kCopy.
    const SaveKind effect = isHome ? kind : SaveKind::kCopy;
    Write(path, *format, effect, alphaChannels, layers);
    if (effect != SaveKind::kCopy) {
      image_.fileFormat_ = std::move(format);
      image_.CountAsInFile();
    }
    image_.CommitLastCommand();
    GetFileEvents().saved.Emit(image_, effect, path);
  });
}

void TImageFileHandler::Write(const std::filesystem::path& path, TFileFormat& format, SaveKind kind,
                              AlphaChannels alphaChannels, LayersOfCopy layers) {
  ResetTimedSectionTotals();
  const TTimedSection timed;
  if (!format.CanSaveDocument(image_, kind)) RaiseFailure(kErrFormatCannotHoldImage);

  // Any other format flattens by itself, and may keep what is see-through.
  const bool flattens = layers == LayersOfCopy::kFlattened && format.HoldsLayers() && !image_.IsFlat();
  const auto flattened = flattens ? image_.Duplicate(TImageDocument::Duplication::kFlatten) : nullptr;
  TImageDocument& written = flattened ? *flattened : image_;
  // Judged by image_ and not by the flattened duplicate, which no longer has the layers whose loss
  // is to be noted.
  const auto missing = MissingInFile(image_, format, flattens, alphaChannels);
  // Holds only for this scope, so the document gets its former setting back even if the writing
  // fails.
  const ScopedValue channels(written.alphaChannels_, alphaChannels);
  const WithThumbnail thumbnail = StoresThumbnail() ? WithThumbnail::kYes : WithThumbnail::kNo;
  WriteSafely(path, kind, missing, [&](TDiskFile& file) { format.WriteDocument(written, file, thumbnail); });
}
