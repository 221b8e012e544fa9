/*
 * Builds the requests for the dialogs that open and save photos, has RunFileDialog run them and
 * turns the answers back into paths, formats and a SaveChoice. The two dialogs for opening fill
 * their types from FormatsForOpening and remember the last one used as an index in the shared
 * LastTypes. For saving, the constructor of SaveQuestion prepares the request, and Ask runs it and
 * reads the answer by position, so the lists of types, formats, boxes and takers have to stay in
 * step. PhotoPictures supplies the previews while a dialog is open.
 */
#include "document/saving/file_dialogs.h"

#include <algorithm>
#include <functional>
#include <string>
#include <utility>

#include "codes/document.h"
#include "codes/document/saving.h"
#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "document/thumbnails/thumbnail_library.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/paths.h"
#include "foundation/resources/resources.h"
#include "framework/documents/document_safety.h"
#include "framework/features/features.h"
#include "framework/files/file_dialog.h"
#include "framework/windows/alert.h"
#include "platform/locale.h"
#include "shell/preferences_record.h"

namespace {

namespace fs = std::filesystem;

// Remembered for as long as the program runs.
struct LastTypes {
  // An index into the types of the open dialog. Empty stands for the entry of all formats.
  std::optional<size_t> toOpen;
  size_t toOpenAs = 0;
};

FileTypeItem ItemFor(const TFileFormat& format) {
  return {FileTypeMenuText(format), format.GetExtensions()};
}

// Without a version there is nothing to tell. An image size of zero by zero drops the line about
// pixels, so that only the file's size and date remain.
std::vector<std::string> FactsOf(const FileThumbnail& photo) {
  if (!photo.version) return {};
  const std::string sizeAndDate =
      ExpandParamText(GetString(kStringSizeAndDate),
                      {FileSizeText(photo.version->size), platform::DateText(photo.version->written)});
  const LongPoint size = photo.imageSize;
  if (size == LongPoint{}) return {sizeAndDate};
  return {ExpandParamText(GetString(kStringSizeInPixels), {std::to_string(size.h), std::to_string(size.v)}),
          sizeAndDate};
}

// What the dialogs show of photos comes from the program's library of thumbnails.
class PhotoPictures : public platform::ChooserPictures {
public:
  PhotoPictures() {
    ThumbnailLibrary().Doubt();
    // Passes the library's news on to the dialog. The connection is kept in a member because the
    // lambda captures this object.
    changed_ = ThumbnailLibrary().changed.Connect([this](const fs::path& file) { changed.Emit(file); });
  }

  std::optional<platform::ChooserPreview> Find(const fs::path& file, int side) override {
    const FileThumbnail* photo = ThumbnailLibrary().Find(file, side);
    if (!photo) return std::nullopt;
    return platform::ChooserPreview{photo->picture, photo->imageSize, FactsOf(*photo)};
  }

  void Ask(const void* asker, std::span<const fs::path> files, int side) override {
    ThumbnailLibrary().Ask(asker, files, side);
  }

private:
  Connection changed_;
};

// The check boxes are those that make a difference for this photo. One that its format sets is no choice of
// the user's, and leaves the proposal as it is.
class SaveQuestion {
public:
  SaveQuestion(const TImageDocument& document, SaveKind kind, const SaveChoice& proposal)
      : document_(document), choice_(proposal) {
    request_.title = GetString(kind == SaveKind::kCopy ? kStringSaveCopyTitle : kStringSaveAsTitle);
    request_.path = proposal.path;
    request_.check = [&document, kind](const fs::path& path) {
      WithFailureMessage(SaveOperationOf(kind), ReduceToFileName(path),
                         [&] { document.GetFileHandler().CheckSaveTarget(path); });
    };
    // Comes first, as the hints and boxes below look up formats_ by the index of a type.
    ListFormats(kind);
    if (kind != SaveKind::kCopy && std::ranges::all_of(formats_, &TFileFormat::HoldsLayers)) {
      request_.title = GetString(kStringSaveLayersTitle);
      request_.hint = [](size_t) { return GetString(kStringSaveLayersHint); };
    } else {
      request_.hint = [this](size_t type) { return HintFor(*formats_.at(type)); };
    }
    if (kind == SaveKind::kCopy && proposal.offersOtherFormats) AddBoxesOfCopy();
    if (GetPreferences().previewsOnSave != kPreviewsAlways) AddThumbnailBox();
    OfferGalleries();
  }

  SaveChoice Ask() {
    PhotoPictures pictures;
    // The request points at a local object, so the pointer is good only until Ask returns.
    request_.pictures = &pictures;
    const platform::FileChoice answer = RunFileDialog(request_);
    for (size_t box = 0; box < takers_.size(); ++box) {
      const auto& isForcedBy = request_.options[box].isForcedBy;
      // Only isForcedBy counts here. A box that is ruled out, like the one for thumbnails, still
      // hands over its answer, and AskAndSave ignores it for a format that holds no thumbnail.
      if (!isForcedBy || !isForcedBy(answer.type)) takers_[box](answer.options[box]);
    }
    choice_.path = answer.paths.front();
    choice_.format = formats_.at(answer.type);
    // Cleared first, so that a gallery from the proposal does not survive an answer without one.
    choice_.gallery.reset();
    if (answer.album) choice_.gallery = {answer.album->album, answer.album->name};
    return choice_;
  }

private:
  void ListFormats(SaveKind kind) {
    const TFileFormat* proposed = choice_.format;
    if (choice_.offersOtherFormats) formats_ = FormatsForSaving(kind);
    std::erase_if(formats_, [&](auto* format) { return !format->CanSaveDocument(document_, kind); });
    // Compared by id, since the proposal may be the document's own copy of a format and not the
    // object in the list.
    const auto place = std::ranges::find(formats_, proposed->GetFormatId(), &TFileFormat::GetFormatId);
    // If the proposal is not in the list, this index is the old size, the very place that
    // push_back gives it next: with five formats listed it becomes number 5, counted from zero.
    request_.type = place - formats_.begin();
    if (place == formats_.end()) formats_.push_back(proposed);
    for (const TFileFormat* format : formats_) request_.types.push_back(ItemFor(*format));
  }

  std::string HintFor(const TFileFormat& format) const {
    const std::vector<ListItem> missing = format.NotesLeftOut(document_);
    return missing.empty() ? "" : ExpandParamText(GetString(kStringTypeLeavesOut), {InWords(missing)});
  }

  void AddBoxesOfCopy() {
    if (!document_.IsFlat()) {
      AddBox({GetString(kStringFlattenCopy), choice_.layers == LayersOfCopy::kFlattened,
              [this](size_t type) { return !formats_.at(type)->HoldsLayers(); }},
             [this](bool on) { choice_.layers = on ? LayersOfCopy::kFlattened : LayersOfCopy::kKept; });
    }
    // With four channels, three of them for colour, the box appears. A format that would save only
    // three forces it, as 3 is less than 4.
    if (document_.CountChannels() > document_.CountColorChannels()) {
      AddBox({GetString(kStringLeaveOutChannels), choice_.alphaChannels == AlphaChannels::kExcluded,
              [this](size_t type) {
                return formats_.at(type)->CountChannelsToSave(document_) < document_.CountChannels();
              }},
             [this](bool on) {
               choice_.alphaChannels = on ? AlphaChannels::kExcluded : AlphaChannels::kIncluded;
             });
    }
  }

  void AddThumbnailBox() {
    AddBox({.caption = GetString(kStringStoreThumbnail),
            .checked = choice_.storesThumbnail,
            .isRuledOutBy = [this](size_t type) { return !formats_.at(type)->HoldsThumbnail(); }},
           [this](bool on) { choice_.storesThumbnail = on; });
  }

  // Whoever has the galleries open works with them. They list what can be opened.
  void OfferGalleries() {
    const auto& galleries = GetFeatures().Shared<GalleriesForSaving>();
    const std::vector<std::string> names = galleries.names();
    if (names.empty()) return;
    request_.albums = {.caption = GetString(kStringAddToGallery),
                       .nameCaption = GetString(kStringNameInGallery),
                       .makeCaption = GetString(kStringMakeGallery),
                       .names = names,
                       .chosen = galleries.current(),
                       .checked = galleries.areShown(),
                       .takesType =
                           [this](size_t type) {
                             // The answer comes from the format found for the first extension,
                             // which may be another than the one chosen for writing.
                             const ExtensionCode extension = formats_.at(type)->GetExtensions().front();
                             return FileFormatForExtension(extension)->ListInOpenDialog();
                           },
                       .make = galleries.make};
  }

  // Both lists grow together, because Ask pairs an option with its taker by their index.
  void AddBox(platform::ChooserOption box, std::function<void(bool)> take) {
    request_.options.push_back(std::move(box));
    takers_.push_back(std::move(take));
  }

  const TImageDocument& document_;
  SaveChoice choice_;
  FileDialogRequest request_{.mode = platform::ChooserMode::kSave};
  std::vector<const TFileFormat*> formats_;        // one for each type
  std::vector<std::function<void(bool)>> takers_;  // one for each box
};

}  // namespace

std::vector<fs::path> AskOpenDocuments() {
  PhotoPictures pictures;
  FileDialogRequest request{.mode = platform::ChooserMode::kOpenSeveral,
                            .title = GetString(kStringOpenTitle),
                            .pictures = &pictures};
  FileTypeItem allFormats{GetString(kStringAllFormats), {}};
  for (const TFileFormat* format : FormatsForOpening()) {
    // The reference points into request.types and is used up before the next emplace_back can move
    // the entries.
    const auto& extensions = request.types.emplace_back(ItemFor(*format)).extensions;
    allFormats.extensions.insert(allFormats.extensions.end(), extensions.begin(), extensions.end());
  }
  std::optional<size_t>& lastType = GetFeatures().Shared<LastTypes>().toOpen;
  // Worked out before the entry of all formats is added, so that the default is the index of that
  // entry: with 12 formats it is 12, and the entry for all files becomes 13.
  request.type = lastType.value_or(request.types.size());
  request.types.push_back(std::move(allFormats));
  // Photos are known by what they hold, so one with any name can be opened.
  request.types.push_back(FileTypeItem::AllFiles());

  platform::FileChoice choice = RunFileDialog(request);
  lastType = choice.type;
  return std::move(choice.paths);
}

ScopedValue<std::optional<size_t>> ProposeTypeToOpen(const TFileFormat* format) {
  const std::vector<const TFileFormat*> formats = FormatsForOpening();
  // The index fits only because AskOpenDocuments lists the same formats in the same order, ahead
  // of its two extra entries. If the format is not found, the present value is set once more.
  const auto found = std::ranges::find(formats, format);
  std::optional<size_t>& lastType = GetFeatures().Shared<LastTypes>().toOpen;
  return {lastType, found == formats.end() ? lastType : std::optional<size_t>(found - formats.begin())};
}

OpenAsChoice AskOpenDocumentsAs() {
  PhotoPictures pictures;
  size_t& lastType = GetFeatures().Shared<LastTypes>().toOpenAs;
  FileDialogRequest request{.mode = platform::ChooserMode::kOpenSeveral,
                            .title = GetString(kStringOpenAsTitle),
                            .type = lastType,
                            .pictures = &pictures};
  const std::vector<const TFileFormat*> formats = FormatsForOpening();
  // One type for each format and nothing besides, so that the index in the answer also fits
  // formats below.
  for (const TFileFormat* format : formats) request.types.push_back({format->GetName(), {}});

  platform::FileChoice choice = RunFileDialog(request);
  lastType = choice.type;
  return {std::move(choice.paths), *formats.at(choice.type)};
}

std::optional<SaveChoice> RunSaveDialog(const TImageDocument& document, SaveKind kind,
                                        const SaveChoice& proposal) {
  std::optional<SaveChoice> choice;
  // Cancelling becomes an empty answer; any other failure goes on to the caller.
  const auto failure = Protect([&] { choice = SaveQuestion(document, kind, proposal).Ask(); });
  if (failure && !failure->IsCancel()) throw *failure;
  return choice;
}
