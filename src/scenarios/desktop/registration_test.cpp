/*
 * Registers the program with the desktop and checks the result with the desktop's own tools
 * instead of reading the entry itself. Small shell scripts stand in for the program where its
 * arguments matter, and the real program is run for its switches and for mending an old entry.
 * Everything is written below the data folder of a private home.
 */
#include "shell/registration.h"

#include <gmock/gmock.h>

#include <fstream>
#include <thread>

#include "app/testing/private_home.h"
#include "app/testing/program_process.h"
#include "platform/desktop/tool_process.h"
#include "platform/folders.h"

namespace {

namespace fs = std::filesystem;
using platform::RunTool;

// Tries for at least a minute, 6000 times 10 ms. The condition is asked once more at the end, so
// it must stay true once it is.
bool ComesTrue(auto condition) {
  for (int tries = 0; tries < 6000 && !condition(); ++tries)
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
  return condition();
}

class Registration : public testing::Test {
protected:
  static fs::path Entry() { return platform::DataFolder() / "applications/brevanto.desktop"; }

  PrivateHome home;
};

TEST_F(Registration, TheDesktopStartsTheProgramWithOneOfOurFiles) {
  // Spaces, percent signs, quotes, dollars, backticks and backslashes have a meaning in a desktop
  // entry and must arrive unchanged.
  for (const char* name : {"plain", "100% my photos", R"(a "b" $c `d` \e)"}) {
    SCOPED_TRACE(name);
    const fs::path folder = home.Path() / name;
    const fs::path program = folder / "program";
    fs::create_directory(folder);
    // Each argument is logged with a | after it, so a path split at its spaces would show. The log
    // gets its final name only when complete, which makes its existence enough to wait for.
    std::ofstream(program) << "#!/bin/sh\nprintf '%s|' \"$@\" >\"$0.new\"; mv \"$0.new\" \"$0.log\"\n";
    fs::permissions(program, fs::perms::owner_all);
    std::ofstream(folder / "50%f off.kqd") << "7QPS";

    // From the second round on the entry of the previous program is still there, so being
    // registered must depend on the exact path.
    EXPECT_FALSE(IsServerRegistered(program));
    RegisterServer(program);
    EXPECT_TRUE(IsServerRegistered(program));
    const platform::ToolResult validation = RunTool({{"desktop-file-validate", Entry()}});
    EXPECT_EQ(validation.exitCode, 0);
    EXPECT_EQ(validation.output, "");

    ASSERT_EQ(RunTool({{"gio", "open", folder / "50%f off.kqd"}}).exitCode, 0);
    ASSERT_TRUE(ComesTrue([&] { return fs::exists(folder / "program.log"); }));
    EXPECT_EQ(RunTool({{"cat", folder / "program.log"}}).output, (folder / "50%f off.kqd|").string());
  }
  EXPECT_THAT(RunTool({{"gio", "mime", "image/jpeg"}}).output, testing::Not(testing::HasSubstr("brevanto")));
}

TEST_F(Registration, TheSwitchesNeedNoDisplayAndLeaveOthersAlone) {
  const ScopedEnvironment noDisplay("QT_QPA_PLATFORM", std::nullopt);
  EXPECT_EQ(ProgramProcess({"-RegServer"}).WaitForExit(), 0);
  EXPECT_TRUE(IsServerRegistered(fs::canonical(BuiltProgram())));

  const fs::path other = Entry().replace_filename("other.desktop");
  std::ofstream(other) << "[Desktop Entry]\nType=Application\nName=Other\nExec=true\n";
  // The switches are understood in capitals as well as in mixed case.
  EXPECT_EQ(ProgramProcess({"-UNREGSERVER"}).WaitForExit(), 0);
  EXPECT_TRUE(fs::exists(other));
  EXPECT_EQ(RunTool({{"grep", "-rli", "brevanto", platform::DataFolder()}}).output, "");
  EXPECT_EQ(RunTool({{"find", platform::DataFolder(), "-name", "*brevanto*"}}).output, "");
}

TEST_F(Registration, AFailureIsTold) {
  // A plain file in the place of the data folder makes it impossible to create anything below it.
  std::ofstream(platform::DataFolder()) << "no folder";
  ProgramProcess program({"-REGSERVER"});
  EXPECT_THAT(program.ErrorOutput(), testing::HasSubstr("brevanto.svg"));
  EXPECT_NE(program.WaitForExit(), 0);
}

TEST_F(Registration, AStartMendsTheEntryOfAProgramThatHasMoved) {
  // No program is at this path any more, and a start with unrelated switches must still replace
  // it.
  RegisterServer("/old/place/brevanto");
  ProgramProcess program({"-Embedding", "-anything"});
  ASSERT_TRUE(program.WaitUntilReady());
  EXPECT_TRUE(ComesTrue([] { return IsServerRegistered(fs::canonical(BuiltProgram())); }));
}

}  // namespace
