#include "document/formats/format_list.h"

#include <algorithm>
#include <array>

#include "codes/document/formats.h"
#include "core/failure.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/paths.h"
#include "foundation/text/text.h"

namespace {

constexpr size_t kShortestFile = 10;

std::vector<std::unique_ptr<TFileFormat>>& Formats() {
  static std::vector<std::unique_ptr<TFileFormat>> formats;
  return formats;
}

std::vector<const TFileFormat*> FormatsThat(bool (TFileFormat::*can)() const) {
  std::vector<const TFileFormat*> able;
  for (const auto& format : Formats()) {
    if ((*format.*can)()) able.push_back(format.get());
  }
  return able;
}

bool Confirms(const TFileFormat& format, const TDiskFile& file) {
  bool confirmed = false;
  return !Protect([&] { confirmed = format.ConfirmByContent(file); }) && confirmed;
}

}  // namespace

void BuildFileFormatList(std::vector<std::unique_ptr<TFileFormat>> formats) {
  std::ranges::stable_sort(
      formats, [](auto& a, auto& b) { return CompareIgnoringCase(a->GetName(), b->GetName()) < 0; });
  for (int index = 0; const auto& format : formats) format->formatId_ = index++;
  Formats() = std::move(formats);
}

int CountFileFormats() {
  return static_cast<int>(Formats().size());
}

TFileFormat* GetFileFormatAt(int index) {
  return index >= 0 && index < CountFileFormats() ? Formats()[index].get() : nullptr;
}

std::vector<const TFileFormat*> FormatsForOpening() {
  return FormatsThat(&TFileFormat::CanRead);
}

std::vector<const TFileFormat*> FormatsForSaving() {
  return FormatsThat(&TFileFormat::CanWrite);
}

std::string FileTypeMenuText(const TFileFormat& format) {
  std::string patterns;
  for (const ExtensionCode extension : format.GetExtensions()) {
    patterns += (patterns.empty() ? "*." : ";*.") + extension.LowerCaseText();
  }
  return patterns.empty() ? format.GetName() : format.GetName() + " (" + patterns + ")";
}

const TFileFormat* FileFormatForName(const std::filesystem::path& path) {
  const ExtensionCode extension = ExtensionCode::OfFileName(path);
  const auto found =
      std::ranges::find_if(Formats(), [&](auto& format) { return format->HasExtension(extension); });
  return found == Formats().end() ? nullptr : found->get();
}

const TFileFormat* DetectFileFormat(const TDiskFile& file) {
  const ExtensionCode extension = ExtensionCode::OfFileName(file.Path());
  std::vector<const TFileFormat*> candidates = FormatsForOpening();
  std::ranges::stable_partition(candidates, [&](auto* format) { return format->HasExtension(extension); });
  const auto found = std::ranges::find_if(candidates, [&](auto* format) { return Confirms(*format, file); });
  return found == candidates.end() ? nullptr : *found;
}

const TFileFormat& CheckAndDetectFile(const std::filesystem::path& path) {
  return *WithFailureMessage({}, ReduceToFileName(path), [&] {
    if (FolderExists(path)) RaiseFailure(kErrFileIsFolder);
    const TDiskFile file(path);
    // Really reads, so that a failing disk is not taken for an unknown format.
    std::array<uint8_t, kShortestFile> start;
    if (file.ReadUpTo(0, start) < start.size()) RaiseFailure(kErrFileIsEmpty);
    const TFileFormat* format = DetectFileFormat(file);
    if (!format) RaiseFailure(kErrUnknownFormat);
    return format;
  });
}
