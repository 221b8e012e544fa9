/*
 * Runs real programs such as printf, sh and cat, and checks their output and exit codes, first
 * through RunTool and then on a ToolProcess itself.
 */
#include "platform/desktop/tool_process.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace platform {
namespace {

using namespace std::chrono_literals;

TEST(ToolProcess, AnswersTheOutputAndHowTheToolEnded) {
  // Nine million bytes need more than two calls of TakeOutput, at 4 MiB each. cat ends because
  // RunTool ends its input, and the sleep holds the channel open after its shell has ended.
  const struct {
    ToolRequest request;
    int exitCode;
    std::string output;
  } cases[] = {
      {{{"printf", "%s|", "a&b; $HOME", "*"}}, 0, "a&b; $HOME|*|"},
      {{{"sh", "-c", "echo $HOME; pwd; exit 3"}, "/usr", {{"HOME", "there"}}}, 3, "there\n/usr\n"},
      {{{"head", "-c", "9000000", "/dev/zero"}}, 0, std::string(9000000, '\0')},
      {{{"cat"}}, 0, ""},
      {{{"sh", "-c", "sleep 20 & echo left"}}, 0, "left\n"},
      {{{"sh", "-c", "kill -9 $$"}}, kToolDidNotRun, ""},
      {{{"there-is-no-such-tool"}}, kToolDidNotRun, ""},
  };
  for (const auto& [request, exitCode, output] : cases) {
    const ToolResult result = RunTool(request);
    EXPECT_EQ(result.exitCode, exitCode) << request.arguments.back();
    // EXPECT_EQ would print both texts when they differ, here up to nine million bytes each.
    EXPECT_TRUE(result.output == output) << request.arguments.back();
  }
}

TEST(ToolProcess, IsGivenUpWhenTheTimeIsOverOrTheCallerFails) {
  EXPECT_EQ(RunTool({{"sleep", "1000"}}, 30ms).exitCode, kToolDidNotRun);
  EXPECT_THROW(RunTool({{"sleep", "1000"}}, 1000s, [] { throw std::runtime_error("Escape"); }),
               std::runtime_error);
}

TEST(ToolProcess, RunsUntilItIsKilled) {
  // Nobody ends the input, so cat goes on running after the greeting.
  ToolProcess tool({{"sh", "-c", "echo hello; exec cat"}});
  tool.Wait(60s);
  EXPECT_EQ(tool.TakeOutput(), "hello\n");
  EXPECT_EQ(tool.ExitCode(), std::nullopt);
  tool.Kill();
  EXPECT_EQ(tool.ExitCode(), kToolDidNotRun);
}

}  // namespace
}  // namespace platform
