/*
 * Finds templates on disk by fixed folder and file names and lists those that have a preview. The
 * paper in use picks the root folder, and the other paths are built below it. Cards and ordinary
 * templates are drawings in a folder, while a calendar design is itself a folder whose parts are
 * put together for a given month or year.
 */
#include "projects/templates/template_files.h"

#include <algorithm>

#include "core/failure.h"
#include "formats/artwork/drawing/recorded_artwork.h"
#include "foundation/files/disk_file.h"
#include "foundation/settings/user_folders.h"
#include "foundation/text/text.h"
#include "projects/paper/papers.h"

namespace {

namespace fs = std::filesystem;

constexpr std::string_view kPreviewExtension = ".jpg";

fs::path LanguageFolder(int language) {
  return TemplateFolder() / "Calendar" / ("Lang" + std::to_string(language));
}

std::string FolderOfKind(CalendarKind kind) {
  return kind == CalendarKind::kMonth ? "Month" : "Year";
}

// Those that `describe` gives a preview that is there.
template <typename Describe>
std::vector<TemplateEntry> ListEntries(const fs::path& folder, Describe describe) {
  // A missing folder gives an iterator already at its end, hence an empty list. `describe` answers
  // with an empty entry for what it does not want, and the test of the preview then drops it.
  std::vector<TemplateEntry> entries;
  std::error_code missing;
  for (const fs::path& path : fs::directory_iterator(folder, missing)) {
    TemplateEntry entry = describe(path);
    if (fs::is_regular_file(entry.preview, missing)) entries.push_back(std::move(entry));
  }
  std::ranges::sort(entries,
                    [](const auto& a, const auto& b) { return CompareIgnoringCase(a.name, b.name) < 0; });
  return entries;
}

// Weekdays count from Sunday as 0 and the files from 1, so Sunday is Cal1 and Saturday Cal7.
fs::path GridFile(const fs::path& folder, unsigned days, std::chrono::weekday first) {
  return folder / ("Days" + std::to_string(days)) / ("Cal" + std::to_string(first.c_encoding() + 1) + ".qn");
}

}  // namespace

fs::path TemplateFolder() {
  return InstalledDataFolder("templates") / (UsesLetterPaper() ? "letter" : "a4");
}

fs::path CardFolder(CardPurpose purpose, CardKind kind) {
  // Must keep the order of CardKind, whose value is the index: a wide postcard, 4, gives
  // "PostWide".
  constexpr std::string_view kFolders[] = {"Side2F1S", "Top2F1S",  "Side1F2S",
                                           "Top1F2S",  "PostWide", "PostTall"};
  return TemplateFolder() / (purpose == CardPurpose::kGreeting ? "Card" : "Invites") /
         kFolders[static_cast<int>(kind)];
}

std::vector<TemplateEntry> ListTemplates(const fs::path& folder) {
  return ListEntries(folder, [](const fs::path& path) -> TemplateEntry {
    if (path.extension() != kDrawingExtension) return {};
    return {path.stem(), path, fs::path(path).replace_extension(kPreviewExtension)};
  });
}

// Stops at the first language whose name cannot be read, so that entry 0 is language 1, entry 1 is
// language 2 and so on. Skipping a gap instead would shift the numbers that ListCalendarDesigns is
// given.
std::vector<std::string> CalendarLanguages() {
  constexpr int kMostLanguages = 9;
  std::vector<std::string> names;
  for (int language = 1; language <= kMostLanguages; ++language) {
    std::vector<uint8_t> name;
    if (Protect([&] { name = ReadFileContents(LanguageFolder(language) / "Lang.txt"); })) break;
    names.push_back(TrimSpaces(MakeValidUtf8(std::string(name.begin(), name.end()))));
  }
  return names;
}

std::vector<TemplateEntry> ListCalendarDesigns(int language, CalendarKind kind) {
  // The folder also holds Lang.txt, which drops out because no preview can lie beneath a file.
  return ListEntries(LanguageFolder(language), [&](const fs::path& design) -> TemplateEntry {
    return {design.filename(), design, design / FolderOfKind(kind).append(kPreviewExtension)};
  });
}

std::vector<TemplateEntry> ListCalendarOrnaments(const fs::path& design, CalendarKind kind) {
  return ListTemplates(design / FolderOfKind(kind));
}

TemplateChoice MonthCalendarFiles(const fs::path& design, std::chrono::year_month month) {
  const fs::path folder = design / FolderOfKind(CalendarKind::kMonth);
  const std::string letter(1, static_cast<char>('A' + unsigned{month.month()} - 1));
  return {
      {folder / "Layout.qn",
       GridFile(folder, unsigned{(month / std::chrono::last).day()}, std::chrono::weekday(month / 1)),
       folder / "Monthnms" / ("Monthnm" + letter + ".qn"), folder / "Weekdays.qn", folder / "Years/Year.qn"},
      int{month.year()}};
}

TemplateChoice YearCalendarFiles(const fs::path& design, std::chrono::year year) {
  const fs::path folder = design / FolderOfKind(CalendarKind::kYear);
  // 2024 is a leap year that starts on a Monday: Days366/Cal2.qn.
  return {
      {folder / "Layout.qn", GridFile(folder, year.is_leap() ? 366 : 365, std::chrono::weekday(year / 1 / 1)),
       folder / "Years/Year.qn", folder / "MnthWeek.qn"},
      int{year}};
}
