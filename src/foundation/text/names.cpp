/*
 * Makes names that are not yet taken, by counting up a number in a template or behind a copy word,
 * and prepares names and sizes for display. A template marks the place of its number with <<< and
 * >>>; ExtractMarkedRange splits it there, and the functions that insert, parse or count build on
 * the parts. Each candidate is first cut to kLongestMadeName and then compared with the existing
 * names, so the result is free as it stands. The words themselves come from the resources.
 */
#include "foundation/text/names.h"

#include <algorithm>
#include <utility>

#include "codes/foundation/text.h"
#include "foundation/resources/resources.h"
#include "foundation/text/text.h"
#include "platform/locale.h"

namespace {

constexpr std::string_view kOpeningMark = "<<<";
constexpr std::string_view kClosingMark = ">>>";

// A template without marks becomes the part before the number as a whole, so its number belongs at
// the end.
MarkedText FindNumberPlace(std::string_view nameTemplate) {
  return ExtractMarkedRange(nameTemplate).value_or(MarkedText{.before = std::string(nameTemplate)});
}

// Longer runs of digits are no numbers that we count on from.
std::optional<int64_t> ParseDigits(std::string_view text) {
  // Any 18 digits fit into int64_t with room to add one; 19 digits may not.
  constexpr size_t kMostDigits = 18;
  if (text.empty() || text.size() > kMostDigits) return std::nullopt;
  if (text.find_first_not_of("0123456789") != std::string_view::npos) return std::nullopt;
  return ParseLong(text);
}

std::string JoinWithinLimit(std::string_view head, const std::string& tail) {
  // Only the head is cut, so the number survives. The minimum keeps the room from falling below
  // zero: a tail over the limit leaves no head and is itself not cut.
  return FirstCharacters(head, kLongestMadeName - std::min(CountCharacters(tail), kLongestMadeName)) + tail;
}

// nameOf must give a new name sooner or later as the number grows, or the search would not end.
template <typename NameOfNumber>
std::string FirstFreeName(std::span<const std::string> existing, int64_t number, NameOfNumber nameOf) {
  while (std::ranges::find(existing, nameOf(number)) != existing.end()) ++number;
  return nameOf(number);
}

// A text of one word has no last word.
std::pair<std::string_view, std::string_view> SplitOffLastWord(std::string_view text) {
  const size_t space = text.rfind(' ');
  if (space == std::string_view::npos) return {text, {}};
  // Several spaces before the last word go together: "Map  copy" gives "Map" and "copy". If only
  // spaces stand before it, npos + 1 is 0 and the front is empty.
  return {text.substr(0, text.find_last_not_of(' ', space) + 1), text.substr(space + 1)};
}

struct CopyName {
  std::string_view base;
  int64_t number = 0;
};

// With the word "copy", "Map copy 3" gives "Map" and 3, and "Map copy" gives "Map" and 0. "Map 3"
// has no copy word and stays whole as the base, as does "copy" alone.
CopyName ParseCopyName(std::string_view name, std::string_view copyWord) {
  const auto [front, lastWord] = SplitOffLastWord(name);
  const int64_t number = ParseDigits(lastWord).value_or(0);
  const auto [base, word] = SplitOffLastWord(number > 0 ? front : name);
  return word == copyWord ? CopyName{base, number} : CopyName{name};
}

}  // namespace

std::optional<MarkedText> ExtractMarkedRange(std::string_view text) {
  // Empty text counts as marked, with three empty parts, and not as text without a mark.
  if (text.empty()) return MarkedText();
  const size_t opening = text.find(kOpeningMark);
  if (opening == std::string_view::npos) return std::nullopt;

  const std::string_view rest = text.substr(opening + kOpeningMark.size());
  const size_t closing = rest.find(kClosingMark);
  // "Item <<<1>>> b" gives "Item ", "1" and " b". Without a closing mark, the place takes the
  // whole rest and nothing comes after it.
  MarkedText marked{.before = std::string(text.substr(0, opening)),
                    .place = std::string(rest.substr(0, closing))};
  if (closing != std::string_view::npos) marked.after = rest.substr(closing + kClosingMark.size());
  return marked;
}

std::string ReplaceNumberPlaceholder(std::string_view text, int64_t number) {
  const std::optional<MarkedText> marked = ExtractMarkedRange(text);
  // Unlike InsertNumberInTemplate, this leaves a nonempty text without marks as it is.
  return marked ? marked->With(std::to_string(number)) : std::string(text);
}

std::string InsertNumberInTemplate(std::string_view nameTemplate, int64_t number) {
  return FindNumberPlace(nameTemplate).With(std::to_string(number));
}

// With "Item <<<1>>>", "Item 12" gives 12 and "Item x" nothing. The end is looked for only behind
// the beginning, so the two can't share characters in a short name.
std::optional<int64_t> ParseNumberedName(std::string_view name, std::string_view nameTemplate) {
  const MarkedText marked = FindNumberPlace(nameTemplate);
  if (!name.starts_with(marked.before)) return std::nullopt;
  name.remove_prefix(marked.before.size());
  if (!name.ends_with(marked.after)) return std::nullopt;
  name.remove_suffix(marked.after.size());
  return ParseDigits(name);
}

std::string MakeUniqueFromTemplate(std::string_view nameTemplate, std::span<const std::string> existing,
                                   int64_t first, Numbering numbering) {
  const MarkedText marked = FindNumberPlace(nameTemplate);
  const auto nameOf = [&](int64_t number) {
    return JoinWithinLimit(marked.before, std::to_string(number) + marked.after);
  };
  // A free zero is used even if higher numbers exist, so that counting can start there.
  const bool takesZero = first == 0 && std::ranges::find(existing, nameOf(0)) == existing.end();
  if (numbering == Numbering::kAfterHighest && !takesZero) {
    // With "Item 2" and "Item 5" there, a first number of 1 becomes 6. Otherwise it stays 1, and
    // FirstFreeName fills the gap.
    for (const std::string& name : existing) {
      if (const auto number = ParseNumberedName(name, nameTemplate)) first = std::max(first, *number + 1);
    }
  }
  // Still needed after the highest number: names whose beginning was cut to the limit don't parse,
  // but may be taken.
  return FirstFreeName(existing, first, nameOf);
}

std::string MakeUniqueNumberedName(std::string_view name, std::span<const std::string> existing,
                                   int64_t first) {
  const std::string copyWord = GetIndexedString(kTextCopyWord);
  const CopyName parsed = ParseCopyName(name, copyWord);
  // From 1 on, "Map" gives "Map copy" and then "Map copy 2", since the number 1 is not written.
  // "Map copy 3" goes on with "Map copy 4".
  return FirstFreeName(existing, first < parsed.number ? parsed.number + 1 : first, [&](int64_t number) {
    return JoinWithinLimit(parsed.base, " " + copyWord + (number > 1 ? " " + std::to_string(number) : ""));
  });
}

std::string NextUniqueUntitledName(std::span<const std::string> existing) {
  return MakeUniqueFromTemplate(GetIndexedString(kTextUntitled), existing, 1, Numbering::kAfterHighest);
}

std::string AsFileName(std::string text) {
  // Without unsigned, the bytes of UTF-8 letters beyond ASCII could be negative, and so count as
  // less than a space.
  std::ranges::replace_if(
      text, [](unsigned char letter) { return letter == '/' || letter < ' '; }, '-');
  return text;
}

std::string RemoveNameSuffixes(std::string text) {
  // Each suffix is removed at most once, in this order.
  for (const ListItem item : {kTextEllipsis, kTextPlainEllipsis}) {
    const std::string suffix = GetIndexedString(item);
    if (text.ends_with(suffix)) text.resize(text.size() - suffix.size());
  }
  return text;
}

std::string AppendEllipsis(std::string_view text) {
  return std::string(text) + GetIndexedString(kTextEllipsis);
}

std::string FormatMemorySize(int64_t bytes) {
  // Rounded up, so a single byte already shows as 1.
  const int64_t kilobytes = (bytes + 1023) / 1024;
  if (kilobytes < 1024) return std::to_string(kilobytes) + GetIndexedString(kTextKilobytes);

  // Rounded to the nearest hundredth: 1536 kilobytes give 150, shown as 1.50. From 10 megabytes on
  // one decimal is enough: 12800 give 1250, then 125, shown as 12.5.
  const int64_t hundredths = (kilobytes * 100 + 512) / 1024;
  const bool inTenths = hundredths >= 1000;
  std::string digits = std::to_string(inTenths ? (hundredths + 5) / 10 : hundredths);
  // At least three digits are there, since 1024 kilobytes already give 100, so a digit stands
  // before the separator.
  digits.insert(digits.end() - (inTenths ? 1 : 2), platform::GetNumberSeparators().decimal);
  return digits + GetIndexedString(kTextMegabytes);
}
