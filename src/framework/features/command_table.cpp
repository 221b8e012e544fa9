/*
 * Keeps one register of claimed command numbers, shared by all tables whatever their context, and
 * passes a CommandState on to the menus. An alias takes its number just as an owner does, so
 * either clashes with a second claim.
 */
#include "framework/features/command_table.h"

#include <map>
#include <stdexcept>

#include "foundation/resources/resources.h"
#include "framework/features/features.h"
#include "framework/features/installed_commands.h"
#include "framework/menus/menu_commands.h"

namespace {

struct ClaimedCommands {
  std::map<CommandNumber, CommandNumber> meanings;  // itself, unless it is an alias
};

}  // namespace

CommandState& CommandState::Unless(bool holds, AlertNumber why) {
  // The first reason that holds also clears enabled_, so later ones leave whyNot_ alone. A state
  // that began as false keeps the reason 0.
  if (holds && enabled_) whyNot_ = why;
  enabled_ = enabled_ && !holds;
  return *this;
}

CommandState& CommandState::Checked(bool checked) {
  checked_ = checked;
  return *this;
}

CommandState& CommandState::Text(std::string text) {
  text_ = std::move(text);
  return *this;
}

CommandState& CommandState::Text(ListItem text) {
  return Text(GetIndexedString(text));
}

void CommandState::ApplyTo(CommandNumber number) const {
  SetCommandState(number, enabled_, checked_);
  if (!enabled_) GreyCommand(number, whyNot_);
  if (text_) SetCommandText(number, *text_);
}

void ClaimCommand(CommandNumber number) {
  ClaimAlias(number, number);
}

void ClaimAlias(CommandNumber number, CommandNumber command) {
  // emplace leaves an existing entry as it was and answers false.
  if (!GetFeatures().Shared<ClaimedCommands>().meanings.emplace(number, command).second) {
    throw std::logic_error("command " + std::to_string(number) + " is installed twice");
  }
}

bool IsCommandInstalled(CommandNumber number) {
  return GetFeatures().Shared<ClaimedCommands>().meanings.contains(number);
}

CommandNumber CommandMeantBy(CommandNumber number) {
  const auto& meanings = GetFeatures().Shared<ClaimedCommands>().meanings;
  const auto found = meanings.find(number);
  // A number that nobody has claimed stands for itself.
  return found == meanings.end() ? number : found->second;
}

template class CommandTable<>;
