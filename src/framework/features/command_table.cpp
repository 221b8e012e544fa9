#include "framework/features/command_table.h"

#include <set>
#include <stdexcept>

#include "foundation/resources/resources.h"
#include "framework/features/features.h"
#include "framework/features/installed_commands.h"
#include "framework/menus/menu_commands.h"

namespace {

struct ClaimedCommands {
  std::set<CommandNumber> numbers;
};

}  // namespace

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
  if (text_) SetCommandText(number, *text_);
}

void ClaimCommand(CommandNumber number) {
  if (!GetFeatures().Shared<ClaimedCommands>().numbers.insert(number).second) {
    throw std::logic_error("command " + std::to_string(number) + " is installed twice");
  }
}

bool IsCommandInstalled(CommandNumber number) {
  return GetFeatures().Shared<ClaimedCommands>().numbers.contains(number);
}

template class CommandTable<>;
