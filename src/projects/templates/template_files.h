#pragma once

#include <chrono>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Where the templates lie, for the user's paper. What is missing gives an empty list.

// In the order of the commands that choose them.
enum class CardKind {
  kSideFoldedTwice,
  kTopFoldedTwice,
  kSideFoldedOnce,
  kTopFoldedOnce,
  kWidePostcard,
  kTallPostcard
};
enum class CardPurpose { kGreeting, kInvitation };
enum class CalendarKind { kYear, kMonth };

// It holds "Flyers", "Labels" and the other kinds that resources/projects/templates/README.md lists.
std::filesystem::path TemplateFolder();
std::filesystem::path CardFolder(CardPurpose purpose, CardKind kind);

struct TemplateEntry {
  std::string name;
  std::filesystem::path path;     // the drawing; of a calendar, the folder of its design
  std::filesystem::path preview;  // a JPEG of at most 256 pixels
};

// By name. A drawing without a preview is not listed.
std::vector<TemplateEntry> ListTemplates(const std::filesystem::path& folder);

// What a project is made from.
struct TemplateChoice {
  std::vector<std::filesystem::path> files;  // the lowest first; no more than eight count
  std::optional<int> year = {};              // stands for "{year}" in their words
};

// Language 1 comes first.
std::vector<std::string> CalendarLanguages();
std::vector<TemplateEntry> ListCalendarDesigns(int language, CalendarKind kind);
// For PlaceTemplateFilesInLayer.
std::vector<TemplateEntry> ListCalendarOrnaments(const std::filesystem::path& design, CalendarKind kind);
TemplateChoice MonthCalendarFiles(const std::filesystem::path& design, std::chrono::year_month month);
TemplateChoice YearCalendarFiles(const std::filesystem::path& design, std::chrono::year year);
