#include "framework/application/browser.h"

#include <gmock/gmock.h>

#include "framework/testing/application_fixture.h"
#include "testing/expect_failure.h"

namespace {

using Browser = ApplicationFixture;

TEST_F(Browser, IsGivenNothingButWebPages) {
  for (const char* address : {"file:///bin/sh", "/bin/sh", "--help", "javascript:run()", ""}) {
    EXPECT_EQ(FailureCodeOf([&] { OpenInBrowser(address); }), kErrProgramError) << address;
  }
}

TEST_F(Browser, ThatIsMissingLeavesTheUserWithTheAddress) {
  const std::string address = "https://example.invalid/help";  // the offscreen display has no browser
  platform::Script().ExpectText(address).Click("OK").Run([&] { OpenInBrowser(address); });
}

}  // namespace
