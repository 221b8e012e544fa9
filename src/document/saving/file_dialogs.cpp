#include "document/saving/file_dialogs.h"

#include <algorithm>
#include <string>
#include <utility>

#include "codes/document.h"
#include "document/formats/format_list.h"
#include "document/image/image_document.h"
#include "foundation/files/disk_file.h"
#include "foundation/resources/resources.h"
#include "framework/files/file_dialog.h"
#include "framework/windows/alert.h"

namespace {

namespace fs = std::filesystem;

// Remembered for as long as the program runs.
std::optional<size_t> lastOpenType;

FileTypeItem ItemFor(const TFileFormat& format) {
  return {FileTypeMenuText(format), format.GetExtensions()};
}

platform::ChooserPreview PreviewPhoto(const fs::path& path, LongPoint largestSize) {
  TDiskFile file(path);
  const TFileFormat* format = DetectFileFormat(file);
  auto preview = format ? format->ReadDocumentPreview(file, largestSize) : std::nullopt;
  if (!preview) return {};
  const LongPoint size = preview->imageSize;
  return {
      std::move(preview->thumbnail),
      {ExpandParamText(GetString(kStringSizeInPixels), {std::to_string(size.h), std::to_string(size.v)})}};
}

}  // namespace

std::vector<fs::path> AskOpenDocuments() {
  FileDialogRequest request{.mode = platform::ChooserMode::kOpenSeveral,
                            .title = GetString(kStringOpenTitle),
                            .preview = PreviewPhoto};
  FileTypeItem allFormats{GetString(kStringAllFormats), {}};
  for (const TFileFormat* format : FormatsForOpening()) {
    const auto& extensions = request.types.emplace_back(ItemFor(*format)).extensions;
    allFormats.extensions.insert(allFormats.extensions.end(), extensions.begin(), extensions.end());
  }
  request.type = lastOpenType.value_or(request.types.size());
  request.types.push_back(std::move(allFormats));
  // Photos are known by what they hold, so one with any name can be opened.
  request.types.push_back(FileTypeItem::AllFiles());

  platform::FileChoice choice = RunFileDialog(request);
  lastOpenType = choice.type;
  return std::move(choice.paths);
}

std::optional<SaveChoice> RunSaveDialog(const TImageDocument& document, SaveKind kind,
                                        const SaveChoice& proposal) {
  const bool isCopy = kind == SaveKind::kCopy;
  FileDialogRequest request{.mode = platform::ChooserMode::kSave,
                            .title = GetString(isCopy ? kStringSaveCopyTitle : kStringSaveAsTitle),
                            .path = proposal.path,
                            .preview = PreviewPhoto};
  std::vector<const TFileFormat*> formats;
  for (const TFileFormat* format : FormatsForSaving()) {
    const bool isProposed = format->GetFormatId() == proposal.format->GetFormatId();
    if (!isProposed && !format->CanWriteDocument(document, kind)) continue;
    if (isProposed) request.type = formats.size();
    formats.push_back(isProposed ? proposal.format : format);
    request.types.push_back(ItemFor(*format));
  }

  const auto losesChannels = [&](size_t type) {
    return formats.at(type)->CountChannelsToSave(document) < document.CountChannels();
  };
  const bool offersChannels = isCopy && document.CountChannels() > document.CountColorChannels();
  if (offersChannels) {
    request.options = {{GetString(kStringLeaveOutChannels),
                        proposal.alphaChannels == AlphaChannels::kExcluded, losesChannels}};
  }

  platform::FileChoice choice;
  if (const auto failure = Protect([&] { choice = RunFileDialog(request); })) {
    if (!failure->IsCancel()) throw *failure;
    return std::nullopt;
  }
  const bool leavesOut = offersChannels && choice.options.front();
  return SaveChoice{choice.paths.front(), formats.at(choice.type),
                    leavesOut ? AlphaChannels::kExcluded : AlphaChannels::kIncluded};
}
