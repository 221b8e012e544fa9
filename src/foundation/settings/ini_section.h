#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// One section of the text of an INI file. Comments, other sections and the order of lines are kept.
class IniSection {
public:
  explicit IniSection(std::string_view name, std::string_view fileText = {});

  std::optional<std::string> Get(std::string_view key) const;
  // The value holds no line break.
  void Set(std::string_view key, std::string_view value);
  void Remove(std::string_view key);

  std::string FileText() const;

private:
  std::optional<size_t> FindKey(std::string_view key) const;

  // The lines of the file: those up to our heading, our own, and those from the next heading on.
  std::vector<std::string> before_;
  std::vector<std::string> own_;
  std::vector<std::string> after_;
};
