#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

// Names that the program makes up are at most this many characters long.
inline constexpr size_t kLongestMadeName = 31;

// A text with a place that is to be filled in, written "before<<<place>>>after".
struct MarkedText {
  std::string before;
  std::string place;
  std::string after;

  std::string With(std::string_view filling) const { return before + std::string(filling) + after; }
};

// Nothing if there is no "<<<". Without ">>>" the place runs to the end; an empty text is all place.
std::optional<MarkedText> ExtractMarkedRange(std::string_view text);
// Leaves a text without a marked place as it is.
std::string ReplaceNumberPlaceholder(std::string_view text, int64_t number);

// A template takes its number at the marked place, or else at its end.
std::string InsertNumberInTemplate(std::string_view nameTemplate, int64_t number);
std::optional<int64_t> ParseNumberedName(std::string_view name, std::string_view nameTemplate);

enum class Numbering { kFirstFree, kAfterHighest };

// "Layer 3": the template with a number from `first` on that makes it differ from all existing names.
std::string MakeUniqueFromTemplate(std::string_view nameTemplate, std::span<const std::string> existing,
                                   int64_t first, Numbering numbering);
// "Beach copy", then "Beach copy 2" and so on, also when `name` is one of these already.
std::string MakeUniqueNumberedName(std::string_view name, std::span<const std::string> existing,
                                   int64_t first = 1);
// The name for a new document, given the titles of the open ones.
std::string NextUniqueUntitledName(std::span<const std::string> existing);

// A title or any other text, so that it names one file: a slash would lead to another folder.
std::string AsFileName(std::string text);

// Takes the dots off the end of a menu text.
std::string RemoveNameSuffixes(std::string text);
std::string AppendEllipsis(std::string_view text);

// Whole kilobytes below one megabyte, then megabytes with three digits or more.
std::string FormatMemorySize(int64_t bytes);
