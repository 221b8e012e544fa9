#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "resource_compiler/source_error.h"
#include "resource_compiler/syntax.h"

namespace resource_compiler {

struct Constant {
  Location where;
  std::string type;    // as C++ spells it: "AlertNumber"
  int64_t number = 0;  // of a ListItem: its list
  int64_t item = 0;    // only of a ListItem
};

// The names that resources/codes/ gives to numbers.
class Constants {
public:
  // Refuses lines of any other form, a name defined twice and a number with two names of one type.
  explicit Constants(const std::vector<SourceFile>& headers);

  // Refuses a name that is unknown or of another type; an empty `type` fits all.
  const Constant& Require(const std::string& name, std::string_view type, const Location& user) const;
  const std::map<std::string, Constant>& All() const { return byName_; }

private:
  struct Definition;
  static std::vector<Definition> ReadDefinitions(const SourceFile& header);
  void Add(const Definition& definition);

  std::map<std::string, Constant> byName_;
  std::map<std::tuple<std::string, int64_t, int64_t>, std::string> nameOfNumber_;
};

}  // namespace resource_compiler
