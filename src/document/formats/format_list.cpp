/*
 * Keeps the one list of formats and answers questions about it. BuildFileFormatList has to fill it
 * first; until then the searches find nothing. They follow the order of the list, so its sorting
 * decides which of two matching formats wins. The pointers handed out belong to the list and last
 * until it is built again. Detection goes by the bytes of a file, and its extension only settles
 * who is asked first.
 */
#include "document/formats/format_list.h"

#include <algorithm>
#include <array>
#include <functional>

#include "codes/document/formats.h"
#include "core/failure.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/paths.h"
#include "foundation/text/text.h"

namespace {

constexpr size_t kShortestFile = 10;

// Static, since thumbnails are read on other threads.
FileFormats& Formats() {
  static FileFormats formats;
  return formats;
}

// Keeps the order of the list. The test may be a pointer to a member function, and a virtual one
// still reaches the override of each format.
std::vector<const TFileFormat*> FormatsThat(const std::function<bool(const TFileFormat&)>& can) {
  std::vector<const TFileFormat*> able;
  for (const auto& format : Formats()) {
    if (can(*format)) able.push_back(format.get());
  }
  return able;
}

bool Confirms(const TFileFormat& format, const TDiskFile& file) {
  bool confirmed = false;
  return !Protect([&] { confirmed = format.ConfirmByContent(file); }) && confirmed;
}

// The visible name decides last. Formats that are equal in all three stay as they came, because
// the sort is stable.
bool SortsBefore(const std::unique_ptr<TFileFormat>& a, const std::unique_ptr<TFileFormat>& b) {
  if (const auto order = CompareIgnoringCase(a->GetSortName(), b->GetSortName()); order != 0)
    return order < 0;
  if (a->GetSortPriority() != b->GetSortPriority()) return a->GetSortPriority() > b->GetSortPriority();
  return CompareIgnoringCase(a->GetName(), b->GetName()) < 0;
}

}  // namespace

// The fixed formats go in after the sorting, which would otherwise move them, and the numbering
// comes last. With four fixed ones, the first of the sorted formats gets number 4.
void BuildFileFormatList(FileFormats formats, FileFormats fixed) {
  std::ranges::stable_sort(formats, SortsBefore);
  formats.insert(formats.begin(), std::move_iterator(fixed.begin()), std::move_iterator(fixed.end()));
  for (int index = 0; const auto& format : formats) format->formatId_ = index++;
  Formats() = std::move(formats);
}

int CountFileFormats() {
  return static_cast<int>(Formats().size());
}

// An index of -1, the id of a format that was never numbered, gives null as well.
TFileFormat* GetFileFormatAt(int index) {
  return index >= 0 && index < CountFileFormats() ? Formats()[index].get() : nullptr;
}

const TFileFormat* FindFileFormatByName(std::string_view name) {
  const auto named = FormatsThat(
      [&](const TFileFormat& format) { return CompareIgnoringCase(format.GetName(), name) == 0; });
  return named.empty() ? nullptr : named.front();
}

std::vector<const TFileFormat*> FormatsForOpening() {
  return FormatsThat(&TFileFormat::ListInOpenDialog);
}

std::vector<const TFileFormat*> FormatsForSaving(SaveKind kind) {
  return FormatsThat([&](const TFileFormat& format) { return format.ListInSaveDialog(kind); });
}

std::string FileTypeMenuText(const TFileFormat& format) {
  std::string patterns;
  for (const ExtensionCode extension : format.GetExtensions()) {
    patterns += (patterns.empty() ? "*." : ";*.") + extension.LowerCaseText();
  }
  return patterns.empty() ? format.GetName() : format.GetName() + " (" + patterns + ")";
}

const TFileFormat* FileFormatForExtension(ExtensionCode extension) {
  const auto found =
      std::ranges::find_if(Formats(), [&](auto& format) { return format->HasExtension(extension); });
  return found == Formats().end() ? nullptr : found->get();
}

const TFileFormat* FileFormatForName(const std::filesystem::path& path) {
  return FileFormatForExtension(ExtensionCode::OfFileName(path));
}

const TFileFormat* DetectFileFormat(const TDiskFile& file) {
  const ExtensionCode extension = ExtensionCode::OfFileName(file.Path());
  std::vector<const TFileFormat*> candidates = FormatsThat(&TFileFormat::CanRead);
  // Stable, so that both groups keep the order of the list: if formats 2 and 4 of 0 to 4 claim the
  // extension, they are asked in the order 2, 4, 0, 1, 3.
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
    // A file of 9 bytes counts as empty, too.
    if (file.ReadUpTo(0, start) < start.size()) RaiseFailure(kErrFileIsEmpty);
    const TFileFormat* format = DetectFileFormat(file);
    if (!format) RaiseFailure(kErrUnknownFormat);
    return format;
  });
}
