/*
 * Turns the arguments of a start into a request to open, print or acquire, and looks for
 * registration switches and for switches it does not know. Parsing and the check for unknown
 * switches see only what comes before "-Embedding"; the search for registration switches sees
 * every argument. The helpers pass spans, which are views into the caller's command line, so the
 * strings are copied only when paths or text are built.
 */
#include "shell/command_line.h"

#include <algorithm>
#include <optional>
#include <span>
#include <string_view>
#include <system_error>

#include "foundation/text/text.h"

namespace {

using Arguments = std::span<const std::string>;

// No value means that the switch is absent; an empty span means that it came last.
std::optional<Arguments> After(std::string_view name, Arguments arguments) {
  const auto place = std::ranges::find(arguments, name);
  if (place == arguments.end()) return std::nullopt;
  return Arguments(place + 1, arguments.end());
}

Arguments CutEmbeddingSwitch(Arguments arguments) {
  return {arguments.begin(), std::ranges::find(arguments, "-Embedding")};
}

// "-t" is not among them: ParseCommandLine has returned before it gathers paths, and
// FindUnknownSwitch tests for it itself.
bool IsSwitch(std::string_view argument) {
  return argument == "-p" || argument == "-u" || argument == "-a";
}

std::vector<std::filesystem::path> PathsOf(Arguments arguments, const std::filesystem::path& folder) {
  std::vector<std::filesystem::path> paths;
  for (const std::string& argument : arguments) {
    // An empty argument would become the folder itself. An absolute one replaces the folder, as
    // operator/ does.
    if (!argument.empty() && !IsSwitch(argument)) paths.push_back(folder / argument);
  }
  return paths;
}

std::string JoinWords(Arguments words) {
  std::string text;
  for (const std::string& word : words) text += text.empty() ? word : " " + word;
  return text;
}

}  // namespace

StartRequest ParseCommandLine(const platform::CommandLine& commandLine) {
  const std::filesystem::path& folder = commandLine.workingFolder;
  const Arguments arguments = CutEmbeddingSwitch(commandLine.arguments);
  if (After("-t", arguments)) return {};
  // The order of these tests decides, not the place on the line: "-u -p a.jpg" prints. Arguments
  // before the switch are dropped, so "b.jpg -p a.jpg" gives a.jpg alone.
  if (const auto rest = After("-p", arguments)) return {.paths = PathsOf(*rest, folder), .print = true};
  if (const auto rest = After("-u", arguments))
    return {.paths = PathsOf(*rest, folder), .skipsGuidance = true};
  if (const auto rest = After("-a", arguments)) return {.acquireSource = JoinWords(*rest)};
  return {.paths = PathsOf(arguments, folder)};
}

std::optional<RegistrationRequest> FindRegistrationSwitch(const platform::CommandLine& commandLine) {
  for (const std::string& argument : commandLine.arguments) {
    if (EqualIgnoringCase(argument, "-REGSERVER")) return RegistrationRequest::kRegister;
    if (EqualIgnoringCase(argument, "-UNREGSERVER")) return RegistrationRequest::kUnregister;
  }
  return std::nullopt;
}

std::optional<std::string> FindUnknownSwitch(const platform::CommandLine& commandLine) {
  for (const std::string& argument : CutEmbeddingSwitch(commandLine.arguments)) {
    // This has to come before the next test: IsSwitch knows "-a" too, and the loop would go on
    // into the words of the source's name.
    if (argument == "-a") break;
    if (!argument.starts_with('-') || argument == "-t" || IsSwitch(argument)) continue;
    // A lookup that fails counts as no file; with the error code it does not throw.
    if (std::error_code ignored; !std::filesystem::exists(commandLine.workingFolder / argument, ignored))
      return argument;
  }
  return std::nullopt;
}
