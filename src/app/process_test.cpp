/*
 * Tests the life of the process from outside and from within. Some tests start the binary as a
 * child and look at its exit code and error output; others call ProgramMain in this process while
 * a script plays the user. The last two kill the program while it starts and while it saves, and
 * then check that preferences and settings are still what RunOnce left.
 */
#include "app/process.h"

#include <gmock/gmock.h>

#include <chrono>
#include <climits>
#include <csignal>
#include <stdexcept>
#include <thread>

#include "app/testing/program_fixture.h"
#include "app/testing/program_process.h"
#include "codes/commands/canvas.h"
#include "foundation/files/file_replacement.h"
#include "foundation/preferences/preferences.h"
#include "foundation/resources/resources.h"
#include "foundation/settings/settings.h"
#include "foundation/testing/hostile_disk.h"
#include "framework/application/application_base.h"
#include "framework/windows/window_list.h"
#include "jpeg/testing/picture.h"
#include "platform/folders.h"
#include "shell/preferences_record.h"

namespace {

namespace fs = std::filesystem;
using testing::HasSubstr;

class ProcessTest : public ProgramFixture {
protected:
  // Leaves preferences and settings that differ from the defaults.
  void RunOnce() {
    // Two stores are filled, the preferences and the settings file, so StartAndExpectThem notices
    // the loss of either.
    Start();
    ApplyPreferences({.hintsHidden = true});
    WriteAppSettingString("Mark", "kept");
    End();
  }

  void StartAndExpectThem() {
    Start();
    EXPECT_TRUE(GetPreferences().hintsHidden);
    EXPECT_EQ(GetAppSettingString("Mark"), "kept");
  }
};

TEST_F(ProcessTest, ASecondStartHandsOverAndEnds) {
  ProgramProcess first;
  // The second start must find an instance that is ready, or it could become the first one itself.
  ASSERT_TRUE(first.WaitUntilReady());
  ProgramProcess second({"beach.jpg"});
  EXPECT_EQ(second.WaitForExit(), 0);
  EXPECT_EQ(second.ErrorOutput(), "");
  EXPECT_FALSE(first.HasEnded());
}

TEST_F(ProcessTest, AnUnknownSwitchIsAnsweredWithThoseThatExist) {
  ProgramProcess process({"beach.jpg", "--help"});
  // ProgramMain answers kFailedStart here, so this also pins that code to 2.
  EXPECT_EQ(process.WaitForExit(), 2);
  EXPECT_THAT(process.ErrorOutput(), testing::AllOf(HasSubstr("--help"), HasSubstr("-p PHOTO")));
}

TEST_F(ProcessTest, ShowsWhatWasHandedOverAndEndsWithZero) {
  std::optional<ProgramProcess> second;
  platform::Script()
      .Do([&] { second.emplace(std::vector<std::string>{"handed over.jpg"}); })
      .ExpectText("handed over.jpg")
      .Press(platform::Key::kReturn)
      .Close()
      .Run([&] {
        EXPECT_EQ(ProgramMain({home.Path(), {}}), ExitCode::kEnded);
      });
  EXPECT_TRUE(fs::exists(GetPreferencesFilePath()));
  // Four whole numbers in brackets, such as [10,20,300,400].
  EXPECT_THAT(GetAppSettingString("Window_Pos"), testing::MatchesRegex(R"(\[[0-9]+(,[0-9]+){3}\])"));
}

TEST_F(ProcessTest, ToldToEndItSavesItsStateFirst) {
  SetUpSettingsFile();
  ProgramProcess process;
  // A signal sent earlier could arrive before the program is able to handle it.
  ASSERT_TRUE(process.WaitUntilReady());
  process.Signal(SIGTERM);
  EXPECT_EQ(process.WaitForExit(), static_cast<int>(ExitCode::kEnded));
  EXPECT_TRUE(fs::exists(GetPreferencesFilePath()));
}

// Unless it were caught again, the second signal would end this test.
TEST_F(ProcessTest, WhoeverCancelsTheQuestionIsAskedAgainAtTheNextSignal) {
  ReplaceFileContents(home.Path() / "a.jpg", jpeg::Encode(jpeg::MakePhoto(40, 30)));
  // ProgramMain runs in this very process, so raising the signal here reaches its handler. The
  // flip before it gives the photo a change to ask about.
  const auto interrupt = [] { raise(SIGINT); };
  platform::Script()
      .WaitUntil([] { return ActiveDocumentWindow() != nullptr; })
      .Do([] { Application().DispatchMenuCommand(kCmdFlipHorizontal); })
      .Do(interrupt)
      .ExpectText("before leaving")
      .Click("Cancel")
      .Do(interrupt)
      .ExpectText("before leaving")
      .Click("Don’t Save")
      .Run([&] {
        EXPECT_EQ(ProgramMain({home.Path(), {"-u", "a.jpg"}}), ExitCode::kEnded);
      });
}

TEST_F(ProcessTest, AMissingOrDamagedLibraryIsNamed) {
  // With the variable removed the child finds no display, which the last refusal below depends on.
  const ScopedEnvironment noDisplay("QT_QPA_PLATFORM", std::nullopt);
  // The binary runs from a folder of its own, so that it finds just the libraries which the test
  // has put beside it.
  const fs::path binary = home.Path() / "brevanto";
  const auto expectRefusal = [&](const std::string& message) {
    ProgramProcess process({}, binary);
    EXPECT_EQ(process.WaitForExit(), static_cast<int>(ExitCode::kFailedStart));
    EXPECT_THAT(process.ErrorOutput(), HasSubstr(message));
  };
  const auto install = [&](std::string_view name) {
    fs::copy_file(platform::ProgramFolder() / name, home.Path() / name, fs::copy_options::overwrite_existing);
  };

  // Each step gets the start one check further: first no library at all, then both but the second
  // cut to 1000 bytes, then both whole, so that only the display is missing. The second library is
  // copied twice, which is why install overwrites.
  install("brevanto");
  expectRefusal("Cannot Load KQ1.DLL");
  install(kFirstLibraryName);
  install(kSecondLibraryName);
  fs::resize_file(home.Path() / kSecondLibraryName, 1000);
  expectRefusal("Cannot Load KQ2.DLL");
  install(kSecondLibraryName);
  expectRefusal("no display");
}

TEST_F(ProcessTest, KilledWhileStartingItLosesNothing) {
  RunOnce();
  // Fifteen starts, cut off after 0 to 140 milliseconds as each process object goes out of scope.
  for (int milliseconds = 0; milliseconds < 150; milliseconds += 10) {
    const ProgramProcess process;
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));  // any moment must do
  }
  EXPECT_TRUE(ProgramProcess().WaitUntilReady());
  StartAndExpectThem();
}

// Each run is a child of its own. One that is forked from a running program lacks all threads but one, and
// may wait for ever for what another held, or fail on what it left half done.
TEST_F(ProcessTest, KilledAtAnyMomentOfSavingItLosesNothing) {
  // No run makes that many system calls, so this one goes to its end. It leaves the state that the
  // later runs look for, and shows whether tracing is allowed at all.
  const ChildFate firstRun = KillAtSystemCall(
      INT_MAX, [] {}, [&] { RunOnce(); });
  if (firstRun == ChildFate::kCannotBeTraced) GTEST_SKIP() << "Processes may not be traced here.";
  ASSERT_EQ(firstRun, ChildFate::kFinished);

  ChildFate fate = ChildFate::kKilled;
  // Saving is cut off at call 0, then 1, and so on, until a run has fewer calls than the limit and
  // finishes. Each start checks what the killed run before it left behind.
  for (int call = 0; fate == ChildFate::kKilled; ++call) {
    const auto start = [&] {
      StartAndExpectThem();
      // A failed expectation in a child is not counted in this process, so it has to end the child
      // in another way.
      if (HasFailure()) throw std::runtime_error("the run before has lost something");
      program->Frame().StatusLine().ToggleStatusLine();  // so that there is something to write
    };
    fate = KillAtSystemCall(
        call, [&] { program->SaveState(); }, start);
  }
  EXPECT_EQ(fate, ChildFate::kFinished);
  // Looks at what the last, finished run has saved, this time in the test's own process, where a
  // failed expectation counts.
  StartAndExpectThem();
}

}  // namespace
