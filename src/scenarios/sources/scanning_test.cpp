// Scanning through the real dialogs and the real scanner program, from SANE's test device and from our own
// (src/scanner/testing/fake_driver.cpp).

#include <fstream>
#include <set>

#include "codes/product/sources.h"
#include "codes/product/tips.h"
#include "core/scope_guard.h"
#include "foundation/services.h"
#include "jpeg/testing/picture.h"
#include "product/controller/photo_operations.h"
#include "product/controller/product_hooks.h"
#include "product/sources/photo_sources.h"
#include "product/sources/scanning/scan_activity.h"
#include "product/sources/scanning/straighten.h"
#include "scenarios/testing/network_devices.h"
#include "scenarios/testing/sources_fixture.h"
#include "scenarios/testing/test_scanner.h"
#include "testing/printers.h"

namespace {

using namespace std::chrono_literals;

// Scans from SANE's test device and from fake drivers through the program's own dialogs, and
// checks the photos, alerts and tips that come of it. A test sets the driver's options through
// device, picks a scanner with ChooseScanner, and plays BeginScan, which stops in the scan dialog
// before Scan is clicked. The arriving photos are then measured, mostly through LevelAt, against a
// grid, a page or a print whose levels are known. The last tests check the straightening and the
// choice of settings without any scan.
constexpr const char* kSaneTestDevice = "frontend-tester";

class Scanning : public SourcesFixture {
protected:
  void SetUp() override {
    Start();
    NoteTips();
    Settle();
  }

  // The clicks are only written down at first. Run then makes the call that opens the dialog, and
  // they are played inside it.
  static void ChooseScanner(const std::string& title) {
    Script().Click(title).Click("Choose").Run([] { ChooseAcquireSource(AcquireSlot::kScanner); });
  }

  // Leaves the scan dialog open at 100 pixels per inch, so sizes in the tests are hundredths of an
  // inch. The returned reference belongs to the temporary script and has to be used in the same
  // statement.
  static Script& BeginScan(Script&& script) {
    return script.ChooseMenu({"File", "Get Photo From", "Scanner"})
        .Click("Detail")
        .Click("100 pixels per inch");
  }

  static void CloseAllPhotos() {
    // Ends because CloseUnasked lowers the count at once, without a question about unsaved
    // changes. The cast throws if the last document is not a photo.
    while (CountPhotos() > 0)
      dynamic_cast<TImageDocument&>(*Application().Documents().All().back()).CloseUnasked();
    Settle();
  }
  static int LevelAt(LongPoint pixel, int slot = 0) {
    // Takes the pixel height first, and the slot has to be one the photo has, since neither is
    // checked here.
    return Photo().GetFlattenedChannels()[slot]->GetPixel(pixel);
  }

  // The fake print, with nothing of the lid in its corners.
  static void ExpectOnlyThePrint(int resolution) {
    // The print is 2.36 by 1.56 inches, so at 200 pixels per inch it has to be 472 by 312, give or
    // take 8. Its left half has the level 60 and its right half 140. The samples lie in the first
    // and last rows, at both ends and 4 pixels to either side of the middle, so a strip of the lid
    // along an edge would show.
    const LongPoint size = Photo().GetBounds().Size();
    EXPECT_NEAR(size.h, 2.36 * resolution, 0.04 * resolution);
    EXPECT_NEAR(size.v, 1.56 * resolution, 0.04 * resolution);
    for (const int32_t v : {0, size.v - 1}) {
      for (const int32_t h : {0, size.h / 2 - 4}) EXPECT_NEAR(LevelAt({v, h}), 60, 8) << v << " " << h;
      for (const int32_t h : {size.h / 2 + 4, size.h - 1})
        EXPECT_NEAR(LevelAt({v, h}), 140, 8) << v << " " << h;
    }
  }

  // Set up before SetUp starts the program, so the test drivers are in place by then.
  TestScanner device{home.Path()};
};

TEST_F(Scanning, AsksForTheScannerOnceAndRemembersIt) {
  Play(Script().ChooseMenu({"File", "Get Photo From", "Scanner"}).Click(kSaneTestDevice).Click("Cancel"));
  // Cancel must not store the scanner that was merely clicked. Below, the choice is stored
  // although the scan dialog that follows it is cancelled.
  EXPECT_EQ(SourceInSlot(AcquireSlot::kScanner), "");
  Play(Script()
           .ChooseMenu({"File", "Get Photo From", "Scanner"})
           .Click("frontend-tester (2)")
           .Click("Choose")
           .ExpectText("Detail")
           .Click("Cancel"));
  End();
  Start();
  Play(BeginScan(Script()).ExpectText("frontend-tester (2)").Click("Scan"));
  ASSERT_EQ(CountPhotos(), 1);
  EXPECT_EQ(Photo().GetBounds().Size(), (LongPoint{200, 200}));
  EXPECT_EQ(Photo().Resolution(), IntToFixed(100));
  EXPECT_EQ(Photo().Mode(), ImageMode::kRGB);
  EXPECT_TRUE(Photo().NeedsSaving());
}

TEST_F(Scanning, GivesTheSameGridHoweverTheDriverSendsIt) {
  const struct {
    const char* colors;
    const char* options;
    LongPoint size = {200, 200};
  } cases[] = {
      {"Colour", ""},
      {"Grey", ""},
      {"Only black and white", ""},
      {"Colour", "depth 16"},
      {"Grey", "depth 16\nread-limit true\nread-limit-size 777"},
      {"Colour", "three-pass true\nthree-pass-order GBR"},
      {"Colour", "ppl-loss 7", {200, 193}},
      {"Grey", "hand-scanner true", {669, 433}},
  };
  ChooseScanner(kSaneTestDevice);
  for (const auto& [colors, options, size] : cases) {
    SCOPED_TRACE(std::string(colors) + " " + options);
    // The limit of 777 bytes in one of the cases is odd, so a read can end between the two bytes
    // of a 16-bit sample.
    device.SetOptions(options);
    Play(BeginScan(Script()).Click("Colours").Click(colors).Click("Scan"));
    ASSERT_EQ(CountPhotos(), 1);
    ASSERT_EQ(Photo().GetBounds().Size(), size);
    // Squares of 10 mm, the first white.
    for (const LongPoint square : {LongPoint{0, 0}, {0, 1}, {3, 4}, {4, 4}}) {
      // A square of 10 mm is 39.4 pixels wide here, so 20 + 39 n lies near the middle of square n:
      // for {3, 4} that is row 137, column 176. There 3 + 4 is odd and the level 0. Grey scans are
      // read through all three slots too.
      for (const int slot : {0, 1, 2})
        EXPECT_EQ(LevelAt({20 + 39 * square.v, 20 + 39 * square.h}, slot),
                  (square.v + square.h) % 2 ? 0 : 255);
    }
    CloseAllPhotos();
  }
  // One tip for the whole loop: the other scans must not raise any.
  EXPECT_THAT(tips, testing::ElementsAre(kTipScanSizeUnknown));
}

TEST_F(Scanning, PutsEachPassIntoItsOwnColour) {
  ChooseScanner(kSaneTestDevice);
  std::set<std::vector<int>> pictures;
  for (const std::string options : {"", "three-pass true\nthree-pass-order BRG"}) {
    device.SetOptions("test-picture \"Color pattern\"\n" + options);
    Play(BeginScan(Script()).Click("Scan"));
    std::vector<int> samples;
    // Walks through 200 columns with three slots each while moving down a row every 15 samples, so
    // it meets each colour in many places: sample 599 is row 39, column 199, slot 2.
    for (int at = 0; at < 600; ++at) samples.push_back(LevelAt({at / 15, at / 3}, at % 3));
    // Without this, a flat picture would look the same in any order of the passes and prove
    // nothing.
    EXPECT_GT(std::set(samples.begin(), samples.end()).size(), 10);
    pictures.insert(samples);
  }
  // A set keeps equal pictures once, so one entry means that both ways of sending gave the same
  // samples.
  EXPECT_EQ(pictures.size(), 1);
}

TEST_F(Scanning, TakesAllSheetsOfTheFeeder) {
  ChooseScanner(kSaneTestDevice);
  Play(BeginScan(Script()).Click("Scan from").Click("Automatic Document Feeder").Click("Scan"));
  EXPECT_EQ(CountPhotos(), 10);
  // The empty feeder ends the scan in the ordinary way and must not count as trouble.
  EXPECT_THAT(reportedAlerts, testing::IsEmpty());
}

TEST_F(Scanning, KeepsTheSheetsThatWereWholeBeforeAJam) {
  ChooseScanner("Fake with a feeder that jams");
  Play(BeginScan(Script()).Click("Scan").ExpectText("Paper is stuck").Click("OK"));
  // The sheet that jammed leaves no photo behind, not even its upper part. The height below is
  // that of a whole sheet, 4 inches.
  ASSERT_EQ(CountPhotos(), 2);
  EXPECT_NEAR(Photo().GetBounds().Height(), 400, 4);
}

TEST_F(Scanning, AScannerWithoutOptionsScansButCannotBeGuided) {
  ChooseScanner("Fake without options");
  Play(Script()
           .Click(platform::Named("Get photo", "Sections"))
           .Click(InGuide("Scan a print"))
           .Click(Step(1))
           .ExpectGreyed("Ask me")
           .Click(InGuide("Scan"))
           .ExpectGreyed("Detail")
           .Press(Key::kReturn));
  ASSERT_EQ(CountPhotos(), 1);
  // Nothing can be set on this scanner, so the photo has to come out with 72 and not with a
  // resolution chosen in the dialog.
  EXPECT_EQ(Photo().Resolution(), IntToFixed(72));
  EXPECT_THAT(tips, testing::Contains(kTipScannerNotSettable));
}

TEST_F(Scanning, TroubleCostsOneAlertAndNoPhoto) {
  const struct {
    const char* scanner;
    const char* options;
    const char* alert;
  } cases[] = {
      {kSaneTestDevice, "read-status-code \"SANE_STATUS_JAMMED\"", "Paper is stuck"},
      {kSaneTestDevice, "read-status-code \"SANE_STATUS_COVER_OPEN\"", "cover is open"},
      {"Fake that crashes", "", "driver stopped working"},
      {"Fake with short rows", "", "can’t read"},
      {"Fake without an end", "", "can’t read"},
      {"Fake with empty frames", "", "can’t read"},
      {"Fake that never starts", "", "stopped answering"},
  };
  // Stays open through all cases, which is why the count is 1 after each, and shows at the end
  // that no failed scan touched it.
  OpenPhoto({"rg"});
  for (const auto& [scanner, options, alert] : cases) {
    SCOPED_TRACE(alert);
    device.SetOptions(options);
    ChooseScanner(scanner);
    // Cleared after the scanner was chosen, so that just the alerts of the scan are counted.
    reportedAlerts.clear();
    // Shortens the wait for the one scanner that never starts. It is the last case, so the short
    // patience cannot end another scan early, and it is set after the scan dialog has opened.
    const auto losePatience = [isStuck = std::string(scanner).ends_with("starts")] {
      if (isStuck) GetScannerService().patience = 300ms;
    };
    Play(BeginScan(Script()).Do(losePatience).Click("Scan").ExpectText(alert).Click("OK"));
    EXPECT_EQ(reportedAlerts.size(), 1);
    EXPECT_EQ(CountPhotos(), 1);
  }
  ExpectPhoto({"rg"});
}

TEST_F(Scanning, AScannerOnTheNetworkNeedsNoDriverOfItsOwn) {
  if (const std::string missing = NetworkScanner::Missing(); !missing.empty()) GTEST_SKIP() << missing;
  const jpeg::Picture page = jpeg::MakePhoto(850, 1169);
  PutFile(home.Path() / "page.jpg", jpeg::Encode(page));
  const NetworkScanner scanner(home.Path(), home.Path() / "page.jpg");
  ChooseScanner("Acme Scan 5");
  // BeginScan cannot be used here, since it clicks Detail, which is greyed for this scanner.
  Play(Script().ChooseMenu({"File", "Get Photo From", "Scanner"}).ExpectGreyed("Detail").Click("Scan"));
  ASSERT_EQ(CountPhotos(), 1);
  ASSERT_EQ(Photo().GetBounds().Size(), (LongPoint{1169, 850}));
  EXPECT_EQ(Photo().Resolution(), IntToFixed(100));
  for (const LongPoint at : {LongPoint{0, 0}, {300, 800}, {1168, 425}}) {
    // The page is a JPEG file, so the levels may differ a little from the picture it was made
    // from.
    for (const int slot : {0, 1, 2}) EXPECT_NEAR(LevelAt(at, slot), page.At(slot, at.v, at.h), 16);
  }
}

TEST_F(Scanning, AScannerMayReadAWholePageInSilence) {
  ChooseScanner("Slow Fake");
  // A patience as short as the one that gives up on a scanner that never starts, yet here the
  // photo has to arrive.
  Play(BeginScan(Script()).Do([] { GetScannerService().patience = 300ms; }).Click("Scan"));
  EXPECT_EQ(CountPhotos(), 1);
}

TEST_F(Scanning, EscapeEndsAScanThatHangsAndStopsTheScanner) {
  ChooseScanner("Fake that hangs");
  {
    // Before it has started there is nothing to stop.
    const ScopedValue escape(GetServices().isCancelRequested, [&, usual = GetServices().isCancelRequested] {
      // The file is looked for first, so the usual function is not even asked, and cannot report
      // the key, before the driver has begun to hang.
      return std::filesystem::exists(home.Path() / "hanging") && usual();
    });
    Play(BeginScan(Script()).Click("Scan").PressDuringWork(Key::kEscape));
  }
  EXPECT_EQ(CountPhotos(), 0);
  End();
  Start();
  // The scanner may take longer to stop than the scan takes to end, so its file is waited for
  // instead of looked up once.
  Play(Script().WaitUntil([&] { return std::filesystem::exists(home.Path() / "cancelled"); },
                          "the scanner to stop"));
  EXPECT_THAT(reportedAlerts, testing::IsEmpty());
}

TEST_F(Scanning, SaysWhatIsMissing) {
  ChooseScanner(kSaneTestDevice);
  // Empties SANE's list of drivers. This has to come after ChooseScanner, which could not find the
  // device otherwise.
  std::ofstream(home.Path() / "dll.conf") << "";
  const std::vector<std::string> scan = {"File", "Get Photo From", "Scanner"},
                                 camera = {"File", "Get Photo From", "Camera"};
  Play(Script().ChooseMenu(scan).ExpectText("no scanner or camera called “frontend-tester”").Click("OK"));
  // No camera was ever chosen, so this opens the list of devices, where a scanner that was chosen
  // gives an alert.
  Play(Script().ChooseMenu(camera).ExpectText("Nothing was found").ExpectGreyed("Choose").Click("Cancel"));
  GetScannerService().program = home.Path() / "gone";
  Play(Script().ChooseMenu(scan).ExpectText("could not be started").Click("OK"));
}

TEST_F(Scanning, TheCommandLineNamesADevice) {
  End();
  Start({"-a", "Fake with a print..."});
  Play(Script().Click("Scan"));
  EXPECT_EQ(CountPhotos(), 1);
}

TEST_F(Scanning, TheActivityFindsAndStraightensThePrint) {
  Play(Script()
           .Click(platform::Named("Get photo", "Sections"))
           .Click(InGuide("Scan a print"))
           .Click(Step(1))
           .Click(Step(2))
           .ExpectText("No scanner is chosen")
           .Click("OK")
           .Click(InGuide("Choose scanner"))
           .Click("Fake with a print")
           .Click("Choose")
           .Click(Step(2))
           .Click(InGuide("Ask me"))
           .ExpectChecked("Printing")
           .Click(Step(2))
           .ExpectText("What is the scan for?")
           .Click(Step(4))
           .Click(InGuide("Fine"))
           .Click(Step(5))
           .Click(Step(6))
           .Click(InGuide("Scan now")));
  ASSERT_EQ(CountPhotos(), 1);
  EXPECT_EQ(Photo().Resolution(), IntToFixed(200)) << "the nearest to 225";
  ExpectOnlyThePrint(200);
  EXPECT_THAT(tips, testing::ElementsAre(kTipGoOnAgain, kTipGoOn, kTipLeaveGap, kTipScanArrived));
}

TEST_F(Scanning, StraightenIsOneStepThatCanBeUndone) {
  ChooseScanner("Fake with a print");
  Play(BeginScan(Script()).Click("Scan"));
  const auto straighten = [] { Application().DispatchMenuCommand(kCmdStraighten); };
  // Turning and cropping have to be undone together, as a single step.
  ExpectUndoAndRedo("Straighten", Script().Do(straighten));
  ExpectOnlyThePrint(100);
  // The photo now holds nothing but the print, so a second try finds no edges to go by. The clicks
  // are played in the alert that this call raises.
  Script().ExpectText("could not be found").Click("OK").Run(straighten);
}

TEST_F(Scanning, StraighteningKeepsInsideThePhotoAndLeavesALevelPrintAlone) {
  TImageDocument& photo = OpenPhoto({"r"}, 100);
  // The print is 98 by 60 pixels and lies on the middle of a photo of 100 by 100. Places are
  // complex numbers, so multiplying by a number of length 1 turns them.
  const auto printTurnedBy = [](double degrees) {
    PrintCorners corners = {Place(-49, -30), {49, -30}, {49, 30}, {-49, 30}};
    for (Place& corner : corners) corner = Place(49.5, 49.5) + corner * std::polar(1.0, RadiansOf(degrees));
    return corners;
  };
  // No command is made for a print that is nearly level, nor for one without corners.
  EXPECT_FALSE(NewStraightenAndCropCommand(photo, printTurnedBy(0.4), 50));
  EXPECT_FALSE(NewStraightenAndCropCommand(photo, {}, 0));
  PostEvent(NewStraightenAndCropCommand(photo, printTurnedBy(-15), 50));
  Settle();
  // At 15 degrees the print's corners stand out of the photo. Along its long edges the photo
  // reaches (50 - 30 sin 15°) / cos 15° = 43.7 pixels to either side, so the crop is 87 wide
  // instead of 98.
  EXPECT_NEAR(photo.GetBounds().Width(), 87, 1);
  EXPECT_NEAR(photo.GetBounds().Height(), 60, 1);
}

TEST(ScanAnswers, ChooseTheResolutionAndTheColours) {
  using enum scan::Colors;
  // These are the resolutions the answers ask for. What a scanner delivers is the nearest it
  // offers, as with 225 and 200 above.
  const std::tuple<TQLScanActivity::Answers, int, scan::Colors> cases[] = {
      {{kButtonScanForPrinting, kButtonScanEveryday, kButtonScanColorPhoto}, 150, kColor},
      {{kButtonScanForScreen, kButtonScanEveryday, kButtonScanGreyPhoto}, 72, kGrey},
      {{kButtonScanForPrinting, kButtonScanFinest, kButtonScanWriting}, 600, kBlackAndWhite},
  };
  for (const auto& [answers, resolution, colors] : cases) {
    EXPECT_EQ(TQLScanActivity::SettingsFor(answers).resolution, resolution);
    EXPECT_EQ(TQLScanActivity::SettingsFor(answers).colors, colors);
  }
}

TEST_F(Scanning, OneTypeOfFileStartsTheOpenDialogWithThatType) {
  // The chosen type holds for one opening: the next Open dialog must not show it. The expected
  // text stops before the bracket closes, so further patterns may follow.
  Play(Script()
           .ChooseMenu({"File", "Get Photo From", "One Type of File"})
           .Click("PNG")
           .Click("Choose")
           .ExpectText("PNG (*.png")
           .Click("Cancel")
           .ChooseMenu({"File", "Open"})
           .ExpectNoText("PNG (*.png")
           .Click("Cancel"));
}

}  // namespace
