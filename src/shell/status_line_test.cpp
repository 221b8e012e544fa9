/*
 * Drives real progress calls against a clock that the test moves by hand, and reads the texts on
 * the screen.
 */
#include "shell/status_line.h"

#include <gmock/gmock.h>

#include "foundation/progress/progress.h"
#include "framework/testing/application_fixture.h"

namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

using StatusLine = ApplicationFixture;

TEST_F(StatusLine, ProgressShowsItsBarOnlyAfterHalfASecond) {
  const TStatusLine statusLine(frame);
  int64_t now = 1000;
  GetServices().ticks = [&] { return now; };
  {
    const TShowProgressSection shown;
    const TProgressTask task("Turning");
    UpdateProgress(0, 100);
    // The bar is still missing after 20 ticks but must be there after 220. Leaving the block ends
    // the work and clears the title.
    now += 20;
    UpdateProgress(10, 100);
    EXPECT_THAT(platform::VisibleTexts(), Not(Contains(HasSubstr("%"))));
    now += 100;
    UpdateProgress(30, 100);
    now += 100;
    UpdateProgress(50, 100);
    EXPECT_THAT(platform::VisibleTexts(), Contains("Turning 50 %"));
  }
  EXPECT_THAT(platform::VisibleTexts(), Not(Contains(HasSubstr("Turning"))));
}

}  // namespace
