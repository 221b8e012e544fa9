#pragma once

#include <functional>
#include <list>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "codes/types.h"

// A reason that needs no words, since what the command is for is the case already.
inline constexpr AlertNumber kDoneAlready = -1;

// What a command answers when it is asked whether it may run: yes, or why not. A plain bool will do.
//
//   return CommandState(true).Unless(!ClipboardHasImage(), kAlertNothingToPaste).Text(kTextPasteInto);
class CommandState {
public:
  CommandState(bool enabled) : enabled_(enabled) {}

  // Greys it while this holds. Of several that hold, a refused button tells the first (the alert's ^0 is the
  // name of the photo).
  CommandState& Unless(bool holds, AlertNumber why);
  CommandState& Checked(bool checked);
  // The item keeps it until it is given another.
  CommandState& Text(std::string text);
  CommandState& Text(ListItem text);

  bool IsEnabled() const { return enabled_; }
  void ApplyTo(CommandNumber number) const;

private:
  bool enabled_;
  AlertNumber whyNot_ = 0;
  bool checked_ = false;
  std::optional<std::string> text_;
};

// For a command that needs no more than its table does: a photo, or nothing.
inline constexpr auto kAlways = [](const auto&...) { return true; };

// Most commands wait while a dialog is up.
enum class CommandReach { kNoDialog, kUnderDialogs };

// Notes that the number has an owner. A second one is a program error.
void ClaimCommand(CommandNumber number);
void ClaimAlias(CommandNumber number, CommandNumber command);

// Commands by number: when each may run, and what it does. `Context` is what both are told.
template <typename... Context>
class CommandTable {
public:
  // Asked whenever the menus are set up, so it is quick and does not fail.
  using Condition = std::function<CommandState(Context...)>;
  // Usually asks the user and posts a command. A failure gives one alert, a silent one none.
  using Action = std::function<void(Context...)>;

  void Add(CommandNumber number, Condition when, Action perform,
           CommandReach reach = CommandReach::kNoDialog) {
    ClaimCommand(number);
    entries_.push_front({number, std::move(when), std::move(perform), reach, Role::kOwner});
  }

  // Another number that stands for the same command, such as a button's. No menu item has it: it is
  // translated when it is sent, and nobody else ever sees it.
  void Alias(CommandNumber number, CommandNumber command) { ClaimAlias(number, command); }

  // `count` numbers from `first` on. Both functions are also given the index, from 0, as their last argument.
  void AddRange(CommandNumber first, int count, auto when, auto perform) {
    for (int index = 0; index < count; ++index) {
      Add(
          first + index, [=](Context... context) { return when(context..., index); },
          [=](Context... context) { perform(context..., index); });
    }
  }

  // Takes a command from its owner for as long as `when` enables it. Of several, the latest wins.
  void Override(CommandNumber number, Condition when, Action perform) {
    entries_.push_back({number, std::move(when), std::move(perform), CommandReach::kNoDialog, Role::kGuest});
  }

  // Runs after each set-up of this table, in the order of installation: to fill a menu, or to grey what
  // belongs to others (framework/menus/menu_commands.h).
  void AfterSetUp(Action step) { steps_.push_back(std::move(step)); }

  // For the target that serves the table. Only commands that reach as far as `needed` take part.

  void SetUpMenus(CommandReach needed, Context... context) const {
    for (const Entry& entry : entries_) {
      if (entry.reach < needed) continue;
      const CommandState state = entry.when(context...);
      if (entry.role == Role::kOwner || state.IsEnabled()) state.ApplyTo(entry.number);
    }
    if (needed != CommandReach::kNoDialog) return;
    for (const Action& step : steps_) step(context...);
  }

  // Answers whether the matter is settled: the command has run, or its owner has refused it.
  bool Offer(CommandNumber number, CommandReach needed, Context... context) const {
    for (auto entry = entries_.rbegin(); entry != entries_.rend(); ++entry) {
      if (entry->number != number || entry->reach < needed) continue;
      const bool mayRun = entry->when(context...).IsEnabled();
      if (mayRun) entry->perform(context...);
      if (mayRun || entry->role == Role::kOwner) return true;
    }
    return false;
  }

private:
  enum class Role { kOwner, kGuest };

  struct Entry {
    CommandNumber number;
    Condition when;
    Action perform;
    CommandReach reach;
    Role role;
  };

  std::list<Entry> entries_;  // the last word is at the end
  std::vector<Action> steps_;
};

// Compiled once, in command_table.cpp.
extern template class CommandTable<>;
