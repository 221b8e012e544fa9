/*
 * Reads constant definitions from C++ headers with a small reader of its own, which knows just two
 * forms: a plain number, and a list with an item. Definitions of all headers are collected first,
 * then added with the list items last, so that the list an item names is already known. Two maps
 * keep names and numbers unique, and Require answers lookups, including those made while items are
 * added.
 */
#include "resource_compiler/constants.h"

#include <algorithm>
#include <iterator>
#include <sstream>
#include <utility>

namespace resource_compiler {
namespace {

[[noreturn]] void RefuseForm(const Location& where) {
  Refuse(where, "this is no constant; write `inline constexpr Type kName = 1;` or `... = {kList, 1};`");
}

// Turns punctuation into spaces and splits there: `inline constexpr ListItem kName = {kList, 2};`
// gives inline, constexpr, ListItem, kName, kList and 2.
std::vector<std::string> WordsOf(std::string text) {
  std::ranges::replace_if(
      text, [](char c) { return std::string_view("={},;").find(c) != std::string_view::npos; }, ' ');
  std::istringstream stream(text);
  return {std::istream_iterator<std::string>(stream), {}};
}

}  // namespace

struct Constants::Definition {
  Location where;
  std::string type;
  std::string name;
  std::vector<std::string> values;

  bool IsListItem() const { return type == "ListItem"; }
};

Constants::Constants(const std::vector<SourceFile>& headers) {
  std::vector<Definition> definitions;
  ForEachGatheringErrors(headers, [&](const SourceFile& header) {
    std::ranges::move(ReadDefinitions(header), std::back_inserter(definitions));
  });
  // An item may name a list of any file.
  std::ranges::stable_sort(definitions, {}, &Definition::IsListItem);
  // The sort puts false before true, so list items come last. It is stable, so among the others
  // the later of two clashing definitions is the one refused.
  ForEachGatheringErrors(definitions, [this](const Definition& definition) { Add(definition); });
}

std::vector<Constants::Definition> Constants::ReadDefinitions(const SourceFile& header) {
  std::vector<Definition> definitions;
  std::istringstream lines(header.text);
  Location where{header.path};
  std::string code;
  for (std::string line; std::getline(lines, line);) {
    ++where.line;
    if (line.starts_with('#')) continue;
    // Lines are joined until a semicolon turns up, so a definition can span several; the space
    // keeps their words apart. `where` then names the line with the semicolon.
    code += " " + line.substr(0, line.find("//"));
    if (code.find(';') == std::string::npos) continue;

    const auto words = WordsOf(std::exchange(code, {}));
    // Five words is the least that leaves a value after the name; Add relies on `values` not being
    // empty.
    if (words.size() < 5 || words[0] != "inline" || words[1] != "constexpr") RefuseForm(where);
    definitions.push_back({where, words[2], words[3], {words.begin() + 4, words.end()}});
  }
  return definitions;
}

void Constants::Add(const Definition& definition) {
  const auto& [where, type, name, values] = definition;
  const auto last = ParseNumber(values.back());
  if (!last || values.size() != (definition.IsListItem() ? 2 : 1)) RefuseForm(where);

  Constant constant{where, type, *last};
  if (definition.IsListItem()) {
    // The list has to be given by name: Require looks it up among the constants added so far, so a
    // literal number is refused here.
    constant.number = Require(values.front(), "ListNumber", where).number;
    constant.item = *last;
  }

  if (const auto [other, isNew] = byName_.emplace(name, constant); !isNew) {
    Refuse(where, name + " is already defined at " + other->second.where.Text() + "; use that one");
  }
  // The type is part of the key, so an AlertNumber and a MenuNumber can both be 5, but two
  // AlertNumbers can't. For plain constants the item is 0.
  const auto [other, isNew] = nameOfNumber_.emplace(std::tuple(type, constant.number, constant.item), name);
  if (!isNew) {
    Refuse(where, name + " has the number of " + other->second + " (" +
                      byName_.at(other->second).where.Text() + "); use that name, or a free number");
  }
}

const Constant& Constants::Require(const std::string& name, std::string_view type,
                                   const Location& user) const {
  const auto found = byName_.find(name);
  if (found == byName_.end()) {
    Refuse(user, name + " is unknown; mend its spelling, or define it in resources/codes/");
  }
  if (!type.empty() && found->second.type != type) {
    Refuse(user, name + " has the type " + found->second.type + "; this place needs " + std::string(type));
  }
  return found->second;
}

}  // namespace resource_compiler
