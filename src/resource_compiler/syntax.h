#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "resource_compiler/source_error.h"

namespace resource_compiler {

struct SourceFile {
  std::filesystem::path path;
  std::string text;
};

struct Value {
  enum class Kind { kWord, kConstant, kNumber, kText, kIdentifier };

  Kind kind = Kind::kWord;
  std::string text;    // without its quotes
  std::string option;  // what stood before `=`, if anything

  // As the source has it.
  std::string Spelling() const;
};

struct Statement {
  Location where;
  std::string keyword;
  std::vector<Value> values;
  std::vector<Statement> block;
};

// Knows no keywords: it only refuses what is not UTF-8, or not made of statements.
std::vector<Statement> Parse(const SourceFile& source);

// Decimal, 0x hexadecimal or 0b binary, perhaps negative.
std::optional<int64_t> ParseNumber(std::string_view text);

}  // namespace resource_compiler
