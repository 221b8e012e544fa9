/*
 * Runs OpenInBrowser against a fake xdg-open, a shell script in a temporary folder that is the
 * whole PATH during a test. The tests cover refused addresses, the exact text that the opener
 * receives, and the alert when no opener works.
 */
#include "framework/application/browser.h"

#include <gmock/gmock.h>

#include <fstream>

#include "codes/foundation/files.h"
#include "core/scope_guard.h"
#include "framework/testing/application_fixture.h"
#include "platform/folders.h"
#include "testing/expect_failure.h"
#include "testing/temporary_folder.h"

namespace {

// The desktop's only tool is the one that a test writes.
class Browser : public ApplicationFixture {
protected:
  Browser() { setenv("PATH", tools.Path().c_str(), 1); }
  // The members outlive this body, so realPath can still be read.
  ~Browser() override { setenv("PATH", realPath.c_str(), 1); }

  void InstallOpener(const std::string& body) const {
    std::ofstream(tools / "xdg-open") << "#!/bin/sh\n" << body << '\n';
    std::filesystem::permissions(tools / "xdg-open", std::filesystem::perms::owner_all);
  }

  // Initialized before the constructor's body replaces PATH, so it holds the value to restore.
  const std::string realPath = std::getenv("PATH");
  const TemporaryFolder tools;
};

TEST_F(Browser, IsGivenNothingButWebPages) {
  const std::string folder = platform::ProgramFolder();
  // The last three each miss one condition: the wrong folder, no page extension, and a way out of
  // the folder through "..".
  const std::string addresses[] = {
      "file:///bin/sh",     "/bin/sh", "--help", "javascript:run()", "", "/tmp/a.html", folder + "/brevanto",
      folder + "/../a.html"};
  for (const std::string& address : addresses) {
    EXPECT_EQ(FailureCodeOf([&] { OpenInBrowser(address); }), kErrProgramError) << address;
  }
  EXPECT_EQ(FailureCodeOf([&] { OpenInBrowser(folder + "/lost.html"); }), kErrFileNotFound);
}

TEST_F(Browser, GetsTheAddressAsItStands) {
  const std::filesystem::path page = platform::ProgramFolder() / "browser test.html";
  std::ofstream(page) << "<p>";
  const ScopeExit tidy([&] { std::filesystem::remove(page); });
  // $0 is the script's own path, so the log lands beside it as xdg-open.log.
  InstallOpener("printf %s \"$1\" > \"$0.log\"");
  // A shell would change $(b), & and the blank, so equality in the log shows that none came
  // between.
  for (const std::string& address : {std::string("https://example.invalid/?a=$(b)&c d"), page.native()}) {
    OpenInBrowser(address);
    Play(platform::Script().WaitUntil([&] {
      std::string logged;
      std::getline(std::ifstream(tools / "xdg-open.log"), logged);
      return logged == address;
    }));
  }
}

TEST_F(Browser, ThatIsMissingLeavesTheUserWithTheAddress) {
  const std::string address = "https://example.invalid/help";
  // First there is no opener at all, then one that starts but exits with an error; both must lead
  // to the alert.
  for (const bool hasOpener : {false, true}) {
    if (hasOpener) InstallOpener("exit 3");
    OpenInBrowser(address);
    Play(platform::Script().ExpectText(address).Click("OK"));
  }
}

}  // namespace
