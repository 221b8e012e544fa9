/*
 * Sends failures through the reporting functions and looks at the alerts that come out.
 * RecordedAlerts or a replaced service takes the place of real alerts, so no test waits for a
 * user.
 */
#include "foundation/failure_report.h"

#include <gmock/gmock.h>

#include "codes/foundation.h"
#include "codes/foundation/files.h"
#include "codes/foundation/preferences.h"
#include "foundation/resources/resources.h"
#include "foundation/testing/recorded_alerts.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

TEST(FailureReportTest, TheMessageChoosesTheAlertAndItsOperation) {
  // Only command 30 has a name. Command 31 gives an empty text, so its case expects the alert
  // without an operation.
  const ScopedValue menus(GetServices().commandText,
                          [](CommandNumber command) { return command == 30 ? "Save" : ""; });
  const struct {
    FailureMessage message;
    AlertNumber alert;
    std::string operation;
  } cases[] = {
      {{}, kAlertFailed, ""},
      {FailureMessage::ForCommand(30), kAlertFailedCommand, "Save"},
      {FailureMessage::ForCommand(31), kAlertFailed, ""},
      {kTextReadingPreferences, kAlertFailedOperation, "read your preferences"},
  };
  for (const auto& test : cases) {
    RecordedAlerts alerts;
    EXPECT_FALSE(ReportFailures([&] { RaiseFailure(kErrDiskFull, test.message, "beach.jpg"); }));
    ASSERT_EQ(alerts.shown.size(), 1u);
    EXPECT_EQ(alerts.shown[0].number, test.alert);
    EXPECT_EQ(alerts.shown[0].value, kErrDiskFull);
    EXPECT_THAT(alerts.shown[0].texts,
                ElementsAre("The disk is full.", HasSubstr("Delete"), test.operation, "beach.jpg"));
  }
}

TEST(FailureReportTest, ACodeWithoutTextsGetsTheGeneralOnes) {
  RecordedAlerts alerts;
  // A number without entries in the error tables, so the lookup must fall back.
  ReportFailure(Failure(12345));
  EXPECT_EQ(alerts.shown.at(0).texts[0], LookUpErrorText(kErrGeneral, kErrorTableReasons));
}

TEST(FailureReportTest, CancellingShowsNothing) {
  RecordedAlerts alerts;
  // Any answer but the first button cancels, so ConfirmOrCancel raises a silent failure. The one
  // alert recorded is its question; neither failure adds another.
  alerts.answer = 2;
  EXPECT_FALSE(ReportFailures([] { RaiseFailure(kErrUserCancelled); }));
  EXPECT_FALSE(ReportFailures([] { ConfirmOrCancel(kAlertReplaceFile); }));
  EXPECT_THAT(alerts.shown, ElementsAre(testing::Field(&AlertRequest::number, kAlertReplaceFile)));
}

TEST(FailureReportTest, AnAlertThatFailsItselfEndsTheReport) {
  const ScopedValue broken(GetServices().showAlert, [](const AlertRequest&) -> int {
    EXPECT_TRUE(FailureReportPending());
    // ReportFailure must catch this, as it is noexcept and would otherwise end the program. The
    // flag must be down again afterward.
    throw std::bad_alloc();
  });
  ReportFailure(Failure(kErrDiskFull));
  EXPECT_FALSE(FailureReportPending());
}

}  // namespace
