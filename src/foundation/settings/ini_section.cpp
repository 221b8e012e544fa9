/*
 * Splits the text of an INI file into three runs of lines, so that one section can change while
 * the rest passes through untouched. The constructor fills the runs once; after that Get, Set and
 * Remove find lines of the section through FindKey, and FileText joins the runs in their old
 * order.
 */
#include "foundation/settings/ini_section.h"

#include <algorithm>

#include "foundation/text/text.h"

namespace {

std::vector<std::string> SplitLines(std::string_view text) {
  constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
  if (text.starts_with(kByteOrderMark)) text.remove_prefix(kByteOrderMark.size());
  std::vector<std::string> lines;
  while (!text.empty()) {
    // Only the line feed is cut off, so a carriage return stays in its line and is written out
    // again with it.
    lines.emplace_back(text.substr(0, text.find('\n')));
    // A last line may lack its line feed: for "ab", size + 1 is 3, but only 2 characters are left
    // to remove.
    text.remove_prefix(std::min(lines.back().size() + 1, text.size()));
  }
  return lines;
}

bool IsQuoted(std::string_view value) {
  return value.size() >= 2 && value.front() == '"' && value.back() == '"';
}

}  // namespace

IniSection::IniSection(std::string_view name, std::string_view fileText) {
  const std::string heading = "[" + std::string(name) + "]";
  std::vector<std::string>* part = &before_;
  for (const std::string& line : SplitLines(fileText)) {
    const std::string trimmed = TrimSpaces(line);
    // Tested before the line is stored, so that the next heading goes to after_, while our own
    // heading is tested afterwards and stays in before_. A second section of the same name ends up
    // in after_ and is not searched.
    if (part == &own_ && trimmed.starts_with('[')) part = &after_;
    part->push_back(line);
    if (part == &before_ && EqualIgnoringCase(trimmed, heading)) part = &own_;
  }
  // No heading was found, so it goes to the end of the text, where keys that are set later will
  // follow it.
  if (part == &before_) before_.push_back(heading);
}

std::optional<std::string> IniSection::Get(std::string_view key) const {
  const std::optional<size_t> index = FindKey(key);
  if (!index) return std::nullopt;
  const std::string& line = own_[*index];
  const std::string value = TrimSpaces(line.substr(line.find('=') + 1));
  return IsQuoted(value) ? value.substr(1, value.size() - 2) : value;
}

void IniSection::Set(std::string_view key, std::string_view value) {
  // Get takes off one pair of quotes, so a value with quotes of its own needs a second pair around
  // it, and outer spaces need a pair to survive trimming.
  const std::string quote = IsQuoted(value) || TrimSpaces(value) != value ? "\"" : "";
  const std::string line = std::string(key) + "=" + quote + std::string(value) + quote;
  if (const std::optional<size_t> index = FindKey(key)) {
    own_[*index] = line;
  } else {
    own_.push_back(line);
  }
}

// An edited file may hold a key twice. Removing only the first would make Get answer the second.
void IniSection::Remove(std::string_view key) {
  while (const std::optional<size_t> index = FindKey(key)) own_.erase(own_.begin() + *index);
}

std::string IniSection::FileText() const {
  std::string text;
  for (const auto* part : {&before_, &own_, &after_}) {
    for (const std::string& line : *part) text += line + '\n';
  }
  return text;
}

std::optional<size_t> IniSection::FindKey(std::string_view key) const {
  for (size_t index = 0; index < own_.size(); ++index) {
    const std::string_view line = own_[index];
    const size_t sign = line.find('=');
    // A line such as "; Size=2" has the name "; Size" here and so does not match "Size".
    if (sign != std::string_view::npos && EqualIgnoringCase(TrimSpaces(line.substr(0, sign)), key))
      return index;
  }
  return std::nullopt;
}
