/*
 * Plays a first start and later ones against each other in a temporary folder. The fixture makes
 * `first`; later starts come from a second thread, from the test's own thread with 1 ms of
 * patience, or from a forked process. Where the other side runs at the same time, the test waits
 * for the first's descriptor to become readable before it takes the command line or stops
 * listening.
 */
#include "platform/single_instance.h"

#include <gmock/gmock.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <unistd.h>

#include <future>

#include "testing/temporary_folder.h"

namespace platform {
namespace {

using namespace std::chrono_literals;
using Outcome = SingleInstance::Outcome;

// An empty argument, a line break and half a million characters would show a handover that skips,
// splits or cuts off what it sends.
const CommandLine kCommandLine = {"/home/ann", {"-p", "", "two words\n.jpg", std::string(500'000, 'x')}};
const CommandLine kShortCommandLine = {"/", {"beach.jpg"}, "files-1_TIME42"};

class SingleInstanceTest : public testing::Test {
protected:
  SingleInstanceTest() {
    create_directory(folder);
    first.emplace(folder, CommandLine());
  }

  // The thread refers to the argument, which must outlive it, as the two constants do.
  std::future<Outcome> StartAnother(const CommandLine& commandLine) const {
    return std::async(std::launch::async, [&] { return SingleInstance(folder, commandLine).GetOutcome(); });
  }
  void WaitForAStart() const {
    pollfd watch{.fd = first->Descriptor(), .events = POLLIN};
    ASSERT_EQ(poll(&watch, 1, 60'000), 1);
  }

  const TemporaryFolder root;
  const std::filesystem::path folder = root / std::string(200, 'f');  // too long for a socket's address
  std::optional<SingleInstance> first;
};

TEST_F(SingleInstanceTest, ALaterStartHandsOverItsArgumentsAsTheyAre) {
  EXPECT_EQ(first->GetOutcome(), Outcome::kOnlyInstance);
  EXPECT_EQ(first->TakeCommandLine(), std::nullopt);
  auto second = StartAnother(kCommandLine);
  WaitForAStart();
  EXPECT_TRUE(first->TakeCommandLine() == kCommandLine);
  EXPECT_EQ(second.get(), Outcome::kHandedOver);
}

TEST_F(SingleInstanceTest, ABusyInstanceFindsTheCommandLineLater) {
  // This start is over before the next line runs, so its command line outlasts it.
  EXPECT_EQ(SingleInstance(folder, kShortCommandLine, 1ms).GetOutcome(), Outcome::kLeftWaiting);
  EXPECT_EQ(first->TakeCommandLine(), kShortCommandLine);
}

TEST_F(SingleInstanceTest, AStartThatAnEndingInstanceDidNotTakeRunsByItself) {
  auto second = StartAnother(kShortCommandLine);
  WaitForAStart();
  first->StopListening();
  EXPECT_EQ(SingleInstance(folder, kShortCommandLine, 1ms).GetOutcome(), Outcome::kNoAnswer);
  // Until now `first` kept others out although it no longer listened; its end lets the second
  // start go on.
  first.reset();
  EXPECT_EQ(second.get(), Outcome::kOnlyInstance);
}

TEST_F(SingleInstanceTest, ACrashDoesNotBlockTheNextStart) {
  first.reset();
  const pid_t crashing = fork();
  if (crashing == 0) {
    first.emplace(folder, CommandLine());
    // Ends without running destructors, so nothing is tidied up.
    _exit(0);
  }
  waitpid(crashing, nullptr, 0);
  first.emplace(folder, CommandLine());
  EXPECT_EQ(first->GetOutcome(), Outcome::kOnlyInstance);
  EXPECT_GE(first->Descriptor(), 0);
}

TEST_F(SingleInstanceTest, AnotherUserIsNotHeard) {
  constexpr uid_t kNobody = 65534;
  permissions(folder / "QLUT 1.0.socket", std::filesystem::perms::all);
  const pid_t stranger = fork();
  if (stranger == 0) {
    const sockaddr_un address{AF_UNIX, "QLUT 1.0.socket"};
    const int connection = socket(AF_UNIX, SOCK_STREAM, 0);
    // The folder is entered before the user changes, and the relative name fits the address. The
    // two bytes are the slash and its closing zero.
    const bool sent = chdir(folder.c_str()) == 0 && getuid() != kNobody && setuid(kNobody) == 0 &&
                      connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0 &&
                      write(connection, "/", 2) == 2;
    _exit(sent ? 0 : 1);
  }
  int status = 0;
  waitpid(stranger, &status, 0);
  if (status != 0) GTEST_SKIP() << "only the superuser can act as somebody else";
  WaitForAStart();
  EXPECT_EQ(first->TakeCommandLine(), std::nullopt);
}

}  // namespace
}  // namespace platform
