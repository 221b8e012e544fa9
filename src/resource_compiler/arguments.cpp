/*
 * Picks the values of one statement apart by kind and option and turns them into text, codes and
 * numbers. Apart from TakeBlock, the Take and Require methods all end in Take, which removes a
 * value from a private copy, so the statement itself stays unchanged. Where two values have the
 * same form, the order of calls decides who gets which. Finish comes last and refuses what is
 * left; a caller that wants only a part of the statement leaves it out.
 */
#include "resource_compiler/arguments.h"

#include <algorithm>

namespace resource_compiler {
namespace {

using enum Value::Kind;

auto OfKind(Value::Kind kind) {
  return [kind](const Value& value) { return value.kind == kind; };
}

void AppendToList(std::string& list, std::string_view separator, std::string_view item) {
  if (!list.empty()) list += separator;
  list += item;
}

}  // namespace

Arguments::Arguments(const Statement& statement, const Constants& constants)
    : statement_(statement), constants_(constants), rest_(statement.values) {}

// A value of the right option but the wrong kind is not taken; it stays in `rest_` for Finish to
// refuse.
template <typename Predicate>
std::optional<Value> Arguments::Take(std::string_view option, const std::string& form, Predicate fits) {
  const std::string wanted = option.empty() ? form : std::string(option) + "=" + form;
  // A form that is asked for again moves to the end: Finish lists it once, and RefuseMissing finds
  // the latest request at the back.
  std::erase(askedFor_, wanted);
  askedFor_.push_back(wanted);

  const auto found =
      std::ranges::find_if(rest_, [&](const Value& v) { return v.option == option && fits(v); });
  if (found == rest_.end()) return std::nullopt;
  Value value = std::move(*found);
  rest_.erase(found);
  return value;
}

std::optional<std::string> Arguments::TakeText(std::string_view option) {
  const auto value = Take(option, "\"text\"", OfKind(kText));
  if (!value) return std::nullopt;
  return value->text;
}

// The first character ends up in the highest byte: 'abcd' gives 0x61626364. Without the cast to
// uint8_t, a negative char would set all the bits above its own.
std::optional<FourCharCode> Arguments::TakeIdentifier(std::string_view option) {
  const auto value = Take(option, "'abcd'", OfKind(kIdentifier));
  if (!value) return std::nullopt;
  FourCharCode code = 0;
  for (const char c : value->text) code = code << 8 | static_cast<uint8_t>(c);
  return code;
}

std::optional<int32_t> Arguments::TakeNumber(const NumberKind& kind, std::string_view option) {
  const auto value = Take(option, "<" + std::string(kind.type.empty() ? "number" : kind.type) + ">",
                          [](const Value& v) { return v.kind == kNumber || v.kind == kConstant; });
  if (!value) return std::nullopt;

  // A literal number fits whatever type the place needs; a constant has to be of `kind.type`,
  // unless that is empty.
  const auto number = value->kind == kNumber ? ParseNumber(value->text)
                                             : constants_.Require(value->text, kind.type, Where()).number;
  // Checked before the cast below, while the number still has its full width: 300 is refused for a
  // range of 0 to 255, not cut down.
  if (!number || *number < kind.minimum || *number > kind.maximum) {
    Refuse(Where(), value->Spelling() + " does not fit here; it must be a number from " +
                        std::to_string(kind.minimum) + " to " + std::to_string(kind.maximum));
  }
  return static_cast<int32_t>(*number);
}

// A word that is not among the choices is left alone, so another call can still take it.
std::optional<int> Arguments::TakeChoice(std::initializer_list<Choice> choices, std::string_view option) {
  std::string form;
  for (const Choice& choice : choices) AppendToList(form, "|", choice.word);
  const auto find = [&](const Value& v) { return std::ranges::find(choices, v.text, &Choice::word); };
  const auto value =
      Take(option, form, [&](const Value& v) { return v.kind == kWord && find(v) != choices.end(); });
  if (!value) return std::nullopt;
  return find(*value)->value;
}

const std::vector<Statement>& Arguments::TakeBlock() {
  blockTaken_ = true;
  return statement_.block;
}

std::string Arguments::RequireText() {
  const auto text = TakeText();
  if (!text) RefuseMissing();
  return *text;
}

std::string Arguments::RequireWord(std::string_view what) {
  const auto word = Take({}, "<" + std::string(what) + ">", OfKind(kWord));
  if (!word) RefuseMissing();
  return word->text;
}

int32_t Arguments::RequireNumber(const NumberKind& kind, std::string_view option) {
  const auto number = TakeNumber(kind, option);
  if (!number) RefuseMissing();
  return *number;
}

// The kind of the first value left decides the form: `9 2` is item 2 of list 9, and anything else
// has to include a ListItem constant.
ListItem Arguments::RequireListItem() {
  if (!rest_.empty() && rest_.front().kind == kNumber) {
    return {static_cast<ListNumber>(RequireNumber(kCount)), static_cast<int16_t>(RequireNumber(kCount))};
  }
  const auto name = Take({}, "<ListItem>", OfKind(kConstant));
  if (!name) RefuseMissing();
  const Constant& constant = constants_.Require(name->text, "ListItem", Where());
  if (constant.item < 1) Refuse(Where(), name->text + " can have no text; the items of a list count from 1");
  return {static_cast<ListNumber>(constant.number), static_cast<int16_t>(constant.item)};
}

// Copies what is left, without marking it as taken. Calling Finish on these arguments afterwards
// would refuse the values and the block that the inner statement now has.
Statement Arguments::RequireInnerStatement(std::string_view what) {
  const std::string keyword = RequireWord(what);
  return {Where(), keyword, rest_, statement_.block};
}

void Arguments::Finish() const {
  if (!blockTaken_ && !statement_.block.empty()) {
    Refuse(Where(), "`" + statement_.keyword + "` can hold nothing; remove its block");
  }
  if (rest_.empty()) return;
  std::string fitting;
  for (const std::string& form : askedFor_) AppendToList(fitting, ", ", form);
  Refuse(Where(), "`" + statement_.keyword + "` has no use for " + rest_.front().Spelling() + "; it takes " +
                      (fitting.empty() ? "nothing" : fitting));
}

// Names the form asked for last, so it has to follow a failed Take directly.
void Arguments::RefuseMissing() const {
  Refuse(Where(), "`" + statement_.keyword + "` is not complete; it needs " + askedFor_.back());
}

void RefuseKeyword(const Statement& statement, std::string_view fitting) {
  Refuse(statement.where, "`" + statement.keyword + "` can't stand here; write " + std::string(fitting));
}

}  // namespace resource_compiler
