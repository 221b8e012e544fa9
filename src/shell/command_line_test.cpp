/*
 * Checks how arguments become a StartRequest, with a table of cases, and which arguments with a
 * dash are reported as unknown. The first test needs no files, since parsing does not touch the
 * disk. The second puts a file in a temporary folder, because the check looks for it there.
 */
#include "shell/command_line.h"

#include <gtest/gtest.h>

#include "testing/temporary_folder.h"

namespace {

TEST(CommandLine, SwitchesAreWholeArguments) {
  // Longer than common file systems allow for one name, yet it must come through whole.
  const std::string longName(400, 'x');
  const struct {
    std::vector<std::string> arguments;
    StartRequest expected;
  } cases[] = {
      {{}, {}},
      {{"my-trip -t.jpg", "/a/-p b.jpg", ""}, {.paths = {"/here/my-trip -t.jpg", "/a/-p b.jpg"}}},
      {{"c:d\\e.jpg", longName}, {.paths = {"/here/c:d\\e.jpg", "/here/" + longName}}},
      {{"a.jpg", "-t"}, {}},
      {{"-p", "a.jpg", "b.jpg"}, {.paths = {"/here/a.jpg", "/here/b.jpg"}, .print = true}},
      {{"-p", "-u", "a.jpg"}, {.paths = {"/here/a.jpg"}, .print = true}},
      {{"-u", "a.jpg"}, {.paths = {"/here/a.jpg"}, .skipsGuidance = true}},
      {{"-a", "Flatbed", "Scanner"}, {.acquireSource = "Flatbed Scanner"}},
  };
  for (const auto& [arguments, expected] : cases) {
    EXPECT_EQ(ParseCommandLine({"/here", arguments}), expected) << testing::PrintToString(arguments);
  }
}

TEST(CommandLine, AFileOrASourceMayStartWithADash) {
  const TemporaryFolder folder;
  PutFile(folder / "-1.jpg", {});
  // "-1.jpg" passes because the file exists, "-front-" because it follows "-a".
  EXPECT_EQ(FindUnknownSwitch({folder.Path(), {"-t", "-u", "-p", "-1.jpg", "-a", "-front-"}}), std::nullopt);
  EXPECT_EQ(FindUnknownSwitch({folder.Path(), {"-1.jpg", "-2.jpg"}}), "-2.jpg");
}

}  // namespace
