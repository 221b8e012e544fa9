/*
 * Binds the help commands and the application's requests for help to a single help window.
 * RequireHelpWindow makes it on first use and keeps it in the shared OpenHelp, so that its page
 * and history last from one command to the next.
 */
#include "shell/help/help_commands.h"

#include <algorithm>
#include <optional>

#include "codes/shell/help.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"
#include "shell/help/help_window.h"

namespace {

struct OpenHelp {
  std::optional<HelpWindow> window;
};

// A dialog lets no input through to other windows, unless they are alerts.
HelpWindow& RequireHelpWindow() {
  using platform::WindowKind;
  std::optional<HelpWindow>& help = GetFeatures().Shared<OpenHelp>().window;
  // The help window itself must not count, or once open it would take itself for another dialog
  // and turn into an alert.
  const auto isOtherDialog = [&](const platform::Window* window) {
    return (window->Kind() == WindowKind::kDialog || window->Kind() == WindowKind::kAlert) &&
           !(help && window == &*help);
  };
  const WindowKind kind =
      std::ranges::any_of(platform::ShownWindows(), isOtherDialog) ? WindowKind::kAlert : WindowKind::kDialog;
  // The kind goes in through the constructor, so a change of kind builds a new window in place of
  // the old one, whose history is lost with it.
  if (!help || help->Kind() != kind) help.emplace(kind);
  return *help;
}

}  // namespace

void ShowHelpTopic(int32_t topic) {
  RequireHelpWindow().ShowTopic(topic);
}

void InstallHelp(Features& features) {
  // Also while a trim frame is up.
  const auto add = [&](CommandNumber command, CommandTable<>::Action perform) {
    features.Commands().Add(command, kAlways, std::move(perform), CommandReach::kUnderDialogs);
  };
  add(kCmdHelp, [] { ShowHelpTopic(kHelpContents); });
  for (const CommandNumber alias : {kCmdHelpTopics, kCmdHelpFinder})
    features.Commands().Alias(alias, kCmdHelp);
  add(kCmdHelpOnKeys, [] { ShowHelpTopic(kHelpOnKeys); });
  add(kCmdSearchHelp, [] { RequireHelpWindow().StartSearch(); });
  features.Listen(Application().Hooks().helpRequested, ShowHelpTopic);
}
