#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "codes/types.h"
#include "core/four_char_code.h"
#include "resource_compiler/constants.h"
#include "resource_compiler/syntax.h"

namespace resource_compiler {

// The numbers that fit a place.
struct NumberKind {
  std::string_view type;  // of a constant; empty for any
  int32_t minimum = 1;
  int32_t maximum = INT16_MAX;
};

inline constexpr NumberKind kCount{};
inline constexpr NumberKind kPixels{.minimum = 0, .maximum = 8192};

// A word that stands for a number.
struct Choice {
  std::string_view word;
  int value = 0;
};

// Hands out the values of a statement, each once. It remembers what it was asked for, so that Finish can
// say what would have been right. An `option` is the name before `=`; without one, the first fitting value
// that stands by itself is meant.
class Arguments {
public:
  Arguments(const Statement& statement, const Constants& constants);

  const Location& Where() const { return statement_.where; }

  std::optional<std::string> TakeText(std::string_view option = {});
  std::optional<FourCharCode> TakeIdentifier(std::string_view option = {});
  std::optional<int32_t> TakeNumber(const NumberKind& kind, std::string_view option = {});
  std::optional<int> TakeChoice(std::initializer_list<Choice> choices, std::string_view option = {});
  bool TakeFlag(std::string_view flag) { return TakeChoice({{flag}}).has_value(); }
  const std::vector<Statement>& TakeBlock();

  std::string RequireText();
  std::string RequireWord(std::string_view what);
  int32_t RequireNumber(const NumberKind& kind, std::string_view option = {});
  // A constant, or the list and the item as two numbers.
  ListItem RequireListItem();
  // All that was not taken, as a statement whose keyword is the next word.
  Statement RequireInnerStatement(std::string_view what);

  // Refuses whatever was not taken.
  void Finish() const;

private:
  template <typename Predicate>
  std::optional<Value> Take(std::string_view option, const std::string& form, Predicate fits);
  [[noreturn]] void RefuseMissing() const;

  const Statement& statement_;
  const Constants& constants_;
  std::vector<Value> rest_;
  std::vector<std::string> askedFor_;
  bool blockTaken_ = false;
};

// For a statement that has no business where it stands.
[[noreturn]] void RefuseKeyword(const Statement& statement, std::string_view fitting);

}  // namespace resource_compiler
