// Printing through the real dialogs, to a print service of the test's own. What arrives is judged by poppler.

#include <algorithm>
#include <atomic>
#include <fstream>
#include <thread>

#include "app/testing/editor_fixture.h"
#include "codes/product/buttons.h"
#include "commands/convert/mode_change.h"
#include "core/scope_guard.h"
#include "document/testing/layered_documents.h"
#include "formats/testing/photo_files.h"
#include "foundation/files/file_replacement.h"
#include "foundation/settings/settings.h"
#include "platform/printing/print_service.h"
#include "print/job/print_hooks.h"
#include "scenarios/testing/network_devices.h"
#include "scenarios/testing/print_server.h"
#include "scenarios/testing/printed_sheet.h"
#include "testing/printers.h"

namespace {

// Sends photos through the print dialogs to a print server that the fixture owns, and measures the
// sheets that arrive. OpenFlag opens a photo of six coloured squares, OpenPrintDialog adds the way
// to the dialog to the shared script, and Print clicks the last button, waits for the job's file
// and returns it as a PrintedSheet. Sizes, points and rectangles on a sheet are in millimetres
// with the vertical first. Which square lies at a point tells how the photo was turned, mirrored
// or cut.
class PrintingTest : public EditorFixture {
protected:
  static constexpr RGB8 kRed = {255, 0, 0};
  static constexpr RGB8 kBlue = {0, 0, 255};

  // At 127 pixels an inch it is 60 mm wide and 40 high.
  TImageDocument& OpenFlag(int pixelsPerInch = 127) {
    // Two rows of three squares, each 100 pixels wide: red, green and blue above the others. The
    // 300 by 200 pixels at 127 an inch give 300 / 127 × 25.4 = 60 mm by 40 mm.
    TImageDocument& photo = OpenPhoto({"rgb", "kcy"}, 100);
    photo.SetResolution(IntToFixed(pixelsPerInch));
    return photo;
  }

  static Script& OpenPrintDialog(Script& script) {
    return script.ChooseMenu({"File", "Print Without Preview"});
  }

  // Ends a script that has led to the print dialog.
  PrintedSheet Print(Script& script) {
    // Counts up before waiting, so the first job is number 1. The number has to match the server's
    // own, so a job sent to it by another way would put later calls out of step.
    const std::filesystem::path file = server.JobFile(++jobs);
    Play(script.Click("Print").WaitUntil([=] { return std::filesystem::exists(file); }, "the job"));
    return PrintedSheet(file);
  }

  // Declared before the server, so it is set before that starts and restored after it ends. The
  // tests count on A4 as the paper that comes with it.
  ScopedEnvironment locale{"LC_ALL", "en_GB.UTF-8"};
  PrintServer server;
  int jobs = 0;
  Script script;
};

TEST_F(PrintingTest, APhotoLiesInTheMiddleOfTheSheetUprightTurnedMirroredOrInPart) {
  OpenFlag();
  const PrintedSheet upright = Print(OpenPrintDialog(script).ExpectText("Copies").Type("3"));
  upright.ExpectSize(297, 210);
  // The sheet's middle is at 148.5 and 105. Half of 40 mm up and down and half of 60 mm to each
  // side give 128.5 to 168.5 and 75 to 135.
  upright.ExpectInkWithin({128.5, 75, 168.5, 135});
  EXPECT_EQ(upright.At(135, 80), kRed);
  EXPECT_THAT(
      server.JobOptions(1),
      testing::AllOf(testing::HasSubstr("copies=3"), testing::HasSubstr("media=A4"),
                     testing::HasSubstr("print-scaling=none"), testing::HasSubstr("sides=one-sided")));

  // The command is posted and not called, so that this step can end before the dialog opens and
  // the script can go on to click in it.
  const PrintedSheet mirrored =
      Print(script.Do([] { platform::Post([] { Application().DispatchMenuCommand(kButtonIronOn); }); }));
  mirrored.ExpectInkWithin({128.5, 75, 168.5, 135});
  EXPECT_EQ(mirrored.At(135, 80), kBlue);

  const PrintedSheet turned =
      Print(OpenPrintDialog(script).Click("Orientation").Click("Sideways (landscape)"));
  turned.ExpectSize(297, 210);
  turned.ExpectInkWithin({118.5, 85, 178.5, 125});
  // Red, the upper left square, is now at the lower left: the photo has been turned anticlockwise
  // on a sheet that stays upright.
  EXPECT_EQ(turned.At(175, 90), kRed);

  // The rectangle is top, left, bottom, right, and so covers the blue square at the upper right.
  // Its 100 pixels are 20 mm, printed in the middle of the sheet.
  Photo().Selection().SetSelection(NewConstantPixelBuffer({0, 200, 100, 300}, 8, 255));
  const PrintedSheet part = Print(OpenPrintDialog(script).Click("The selected part"));
  part.ExpectInkWithin({138.5, 95, 158.5, 115});
  EXPECT_EQ(part.At(148, 105), kBlue);
  EXPECT_FALSE(Photo().NeedsSaving());
}

TEST_F(PrintingTest, AWidePhotoIsPrintedSidewaysAsThePreviewShowsItAndCutOnlyOnRequest) {
  OpenFlag(20);
  // The printer's margins are 3.2 mm at the left, 6.4 at the right, 4.9 at the top and 12.7 at the bottom.
  script.Press(platform::KeyFor('p'), kControl).ExpectText("Fitted to the paper").Click("Print");
  const PrintedSheet fitted = Print(script);
  // At 20 pixels an inch the photo is 381 by 254 mm, too large for A4. Turned, its long side gets
  // 297 - 4.9 - 12.7 = 279.4 mm, and its short side two thirds of that, 186.3.
  fitted.ExpectInkWithin({4.9, 11.85, 284.3, 198.15});
  EXPECT_EQ(fitted.At(275, 20), kRed);

  OpenPrintDialog(script).Click("Print Only the Middle").Click("Orientation").Click("Upright (portrait)");
  const PrintedSheet cut = Print(script);
  // Printed at its own size, the photo keeps its 254 mm of height and is cut at the side margins.
  // It would begin at 105 - 190.5 = -85.5, so red ends 127 mm further on, at 41.5, between the two
  // points checked below.
  cut.ExpectInkWithin({21.5, 3.2, 275.5, 203.65});
  EXPECT_EQ(cut.At(90, 39), kRed);
  EXPECT_EQ(cut.At(90, 44), (RGB8{0, 255, 0}));

  // The user's orientation stays.
  const PrintedSheet upright = Print(OpenPrintDialog(script).Click("Fit to the Paper"));
  // The width between the margins is 210 - 3.2 - 6.4 = 200.4 mm, which makes the height 133.6:
  // from 81.7 to 215.3 around the middle.
  upright.ExpectInkWithin({81.7, 3.2, 215.3, 203.65});
  EXPECT_EQ(upright.At(90, 10), kRed);
}

TEST_F(PrintingTest, ATallSelectionOfAWidePhotoIsFittedUprightAndAskedAboutByItself) {
  OpenFlag(10).Selection().SetSelection(NewConstantPixelBuffer({0, 200, 200, 300}, 8, 255));
  // The selection is 100 by 200 pixels, twice as high as wide. Fitted upright it is 279.4 mm high
  // and 139.7 wide, although the whole photo would lie sideways.
  const BasicRect<double> upright = {4.9, 35.15, 284.3, 174.85};
  Print(OpenPrintDialog(script).Click("Fit to the Paper").Click("The selected part"))
      .ExpectInkWithin(upright);
  // The selected part is still chosen from the print before, so this time the question is about it
  // and not about the whole photo.
  Print(OpenPrintDialog(script).ExpectText("The selected part is larger").Click("Fit to the Paper"))
      .ExpectInkWithin(upright);
}

TEST_F(PrintingTest, ADesignTurnsThePaperForItsOwnPrintOnly) {
  OpenFlag();
  const BasicRect<double> upright = {128.5, 75, 168.5, 135};
  const BasicRect<double> sideways = {118.5, 85, 178.5, 125};
  {
    // The hook lasts only to the end of this block. The print after it has to be upright again,
    // which shows that the project's orientation did not stay with the photo.
    const ScopedValue project(GetPrintHooks().describeProject, [](const TImageDocument&) {
      return ProjectLayout{.orientation = PageOrientation::kLandscape};
    });
    Print(OpenPrintDialog(script)).ExpectInkWithin(sideways);
    // Also when something else is changed on the way.
    script.Press(platform::KeyFor('p'), kControl).Click("Page Set-up").Click("Negative").Click("OK");
    Print(script.Click("Print…").ExpectText("Sideways (landscape)"));
    // Takes the negative back, so that the last print starts from the settings that the photo had
    // at first.
    Play(script.ChooseMenu({"Edit", "Undo Page Set-up"}));
  }
  Print(OpenPrintDialog(script)).ExpectInkWithin(upright);
}

TEST_F(PrintingTest, SeveralOnASheetAreWorkedOutAgainWhenThePageIsTurned) {
  OpenFlag().Selection().SetSelection(NewConstantPixelBuffer({0, 200, 100, 300}, 8, 255));
  // Leaves "The selected part" chosen, so the sheet below repeats that part. Its ink spans the
  // whole width between the margins and is centred between those at the top and bottom: (9.9 +
  // 279.4) / 2 is 144.65, and so is (4.9 + 284.3) / 2.
  Print(OpenPrintDialog(script).Click("The selected part"));
  script.ChooseMenu({"File", "Several on a Sheet"}).Click("Print…");
  const PrintedSheet sheet = Print(script.Click("Orientation").Click("Sideways (landscape)"));
  // Four across and five down, each in the middle of its cell.
  sheet.ExpectInkWithin({9.9, 3.2, 279.4, 203.6});
}

TEST_F(PrintingTest, APrinterWithoutADriverGetsOneSidedPagesInTheirPlace) {
  if (const std::string missing = DriverlessPrinter::Missing(); !missing.empty()) GTEST_SKIP() << missing;
  const DriverlessPrinter printer;
  OpenFlag();
  // This printer numbers its jobs apart from the fixture's server, so Print and its counter cannot
  // be used here.
  int job = 0;
  for (const auto& [orientation, ink] :
       {std::pair("Upright (portrait)", BasicRect<double>{128.5, 75, 168.5, 135}),
        {"Sideways (landscape)", {118.5, 85, 178.5, 125}}}) {
    const std::filesystem::path file = printer.JobFile(++job);
    Play(OpenPrintDialog(script)
             .Click("Printer")
             .Click("Driverless")
             .Click("Orientation")
             .Click(orientation)
             .Click("Print")
             .WaitUntil([=] { return std::filesystem::exists(file); }, "the printer"));
    const PrintedSheet sheet(file);
    // The page is upright for both orientations; sideways turns the photo on it.
    sheet.ExpectSize(297, 210);
    sheet.ExpectInkWithin(ink);
    EXPECT_EQ(printer.SidesOfJob(job), "one-sided");
  }
}

TEST_F(PrintingTest, APhotoFinerThanItsScreenIsAskedAbout) {
  OpenFlag(300);
  WriteAppSettingInt("PRINTMODE", 1);
  Photo().Properties().printSettings.colorScreens.flags.printerDefault = false;
  const std::string question = "finer than its halftone screen";
  // Cancel at the question must not lead on to the print dialog, while Print Anyway in the next
  // script does.
  Play(OpenPrintDialog(script).ExpectText(question).Click("Cancel").ExpectNoText("Copies"));
  Play(OpenPrintDialog(script).Click("Print Anyway").ExpectText("Copies").Click("Cancel"));
}

TEST_F(PrintingTest, EachPrinterProposesItsOwnPaperAndTellsItsTrouble) {
  OpenFlag();
  Play(OpenPrintDialog(script)
           .ExpectText("A4")
           .ExpectNoText("is paused")
           .Click("Printer")
           .Click("Closed")
           .ExpectText("10 × 15 cm (4 × 6 in)")
           .Click("Printer")
           .Click("Paused")
           .ExpectText("This printer is paused")
           .Click("Cancel"));
}

TEST_F(PrintingTest, BorderlessPaperIsCoveredToItsEdgesAndPageSetupIsUndone) {
  // At 50 pixels an inch the photo is 6 by 4 inches, or 152.4 by 101.6 mm, exactly the size of the
  // borderless paper once it lies sideways.
  OpenFlag(50);
  script.ChooseMenu({"File", "Page Set-up"}).Click("Paper").Click("10 × 15 cm (4 × 6 in), borderless");
  script.ExpectText("Sideways (landscape)").Click("Corner crop marks");
  ExpectUndoAndRedo("Page Set-up", script.Click("OK"));
  const PrintedSheet sheet = Print(OpenPrintDialog(script));
  sheet.ExpectSize(152.4, 101.6);
  sheet.ExpectInkWithin({0, 0, 152.4, 101.6});
  EXPECT_THAT(server.JobOptions(1), testing::HasSubstr("media=4x6.Fullbleed"));

  // Undoing the page set-up brings back the paper as well, so the sheet is A4 again.
  Print(OpenPrintDialog(script.ChooseMenu({"Edit", "Undo Page Set-up"}))).ExpectSize(297, 210);
}

TEST_F(PrintingTest, GreyIndexedAndLayeredPhotosHaveTheirTrueColours) {
  ConvertDocumentMode(OpenFlag(), {ImageMode::kIndexed});
  EXPECT_EQ(Print(OpenPrintDialog(script)).At(135, 130), kBlue);

  ConvertDocumentMode(OpenFlag(), {ImageMode::kGreyscale});
  // The pixel at the origin lies in the square that was red, the same one that is looked at on the
  // sheet.
  const uint8_t grey = Photo().GetChannelRef(0)->GetPixel({});
  EXPECT_EQ(Print(OpenPrintDialog(script)).At(135, 80), (RGB8{grey, grey, grey}));

  // A black layer at 51 of 255, a fifth, covers the red square: 255 × 4 / 5 leaves 204.
  AddSolidLayer(OpenFlag(), 0, {0, 0, 100, 100}).info.opacity = 51;
  EXPECT_EQ(Print(OpenPrintDialog(script)).At(135, 80), (RGB8{204, 0, 0}));
}

TEST_F(PrintingTest, PageSetupKeepsItsOptionsOnlyOnOK) {
  OpenFlag();
  // Stops with Page Set-up still open, so that the caller decides between Cancel and OK. The
  // description has been confirmed in its own dialog by then, and Cancel has to drop it all the
  // same.
  const auto setBorder = [this]() -> Script& {
    return script.ChooseMenu({"File", "Page Set-up"})
        .Click("Border")
        .Type("10")
        .Click("OK")
        .Click("Edit Description")
        .Type("Sunset")
        .Click("OK")
        .Click("Negative");
  };
  ExpectNoChange(setBorder().Click("Cancel"));
  Play(setBorder().Click("Interpolate").Click("OK").ExpectText("need a PostScript printer").Click("OK"));
  // The 10 typed are points and the width is kept in inches, hence 10 / 72. The tolerance leaves
  // room for the rounding of a fixed-point number.
  EXPECT_NEAR(FixedToReal(Photo().Properties().printSettings.borderWidth), 10.0 / 72, 0.0001);
  EXPECT_TRUE(Photo().Properties().printSettings.negative);
  EXPECT_EQ(Photo().Properties().caption.value_or(TImageCaption()).text, "Sunset");
}

TEST_F(PrintingTest, ARefusedJobAndMissingPagesAreReported) {
  OpenFlag();
  // The double clicks select the old numbers, so that typing replaces them. Pages 5 to 2 are a
  // range with nothing in it.
  OpenPrintDialog(script).Click("Pages").DoubleClick(platform::Named("From")).Type("5");
  Play(script.DoubleClick(platform::Named("To"))
           .Type("2")
           .Click("Print")
           .ExpectText("no such pages")
           .Click("OK"));
  Play(OpenPrintDialog(script)
           .Click("Printer")
           .Click("Closed")
           .Click("Print")
           .ExpectText("did not accept")
           .Click("OK"));
  EXPECT_EQ(server.CountJobs(), 0);
}

TEST_F(PrintingTest, ACancelledJobLeavesNothingInTheQueue) {
  OpenFlag();
  Play(
      OpenPrintDialog(script).Click("Print").ExpectText("Printing").Click("Cancel").ExpectNoText("Printing"));
  EXPECT_EQ(server.CountJobs(), 0);

  // While it is sent, and just after.
  for (const bool waitsForEnd : {false, true}) {
    // Shared and atomic, because the upload calls read while the script polls the flag, and both
    // lambdas keep it alive.
    const auto reached = std::make_shared<std::atomic<bool>>();
    const auto read = [=](int64_t position, std::span<uint8_t>) -> size_t {
      *reached = position > 0;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      // Without waitsForEnd the data never ends, so the job is still being sent when it is
      // cancelled. With it, the second call returns 0, which ends the data after 100 bytes.
      return waitsForEnd && position > 0 ? 0 : 100;
    };
    std::optional<platform::JobUpload> upload;
    // A paused queue holds the job, so that it can still be counted after it has been sent
    // completely.
    upload.emplace(
        platform::QueueJob{.queue = "Paused", .title = "Photo", .paper = {platform::kA4Size}, .read = read});
    Play(script.WaitUntil([=] { return reached->load(); }));
    if (waitsForEnd) {
      EXPECT_EQ(upload->Result().get(), platform::JobUpload::Outcome::kQueued);
    }
    EXPECT_EQ(server.CountJobs(), 1);
    // Destroying the upload is what cancels the job, also when its result was already kQueued.
    upload.reset();
    Play(script.WaitUntil([this] { return server.CountJobs() == 0; }, "an empty queue"));
  }
}

TEST_F(PrintingTest, OnlyAPhotoWhosePixelsWillShowIsSaidToLookSoft) {
  OpenFlag(200);
  Play(OpenPrintDialog(script).ExpectText("Copies").ExpectNoText("may look soft").Click("Cancel"));
  Photo().SetResolution(IntToFixed(100));
  Play(OpenPrintDialog(script).ExpectText("may look soft").Click("Cancel"));
}

TEST_F(PrintingTest, ASilentServiceCanBeCancelledAndIsToldFromAMissingOne) {
  OpenFlag();
  server.Freeze();
  Play(OpenPrintDialog(script)
           .ExpectText("Looking for printers")
           .Press(Key::kEscape)
           .ExpectNoText("Looking for"));
  // This time the script waits until the dialog gives up on the frozen server. That message has to
  // differ from the one for a server that is not there, which CUPS_SERVER brings about below.
  Play(OpenPrintDialog(script).ExpectText("gives no answer").Click("Cancel"));

  const ScopedEnvironment nowhere("CUPS_SERVER", home.Path() / "none");
  Play(OpenPrintDialog(script).ExpectText("No printer was found").Click("Cancel"));
}

TEST_F(PrintingTest, TheCommandLinePrintsAndWithoutPrintersToAFileOnTheLocalPaper) {
  const ScopedEnvironment nowhere("CUPS_SERVER", home.Path() / "none");
  const ScopedEnvironment america("LC_ALL", "en_US.UTF-8");
  ReplaceFileContents(home.Path() / "beach 2.5", jpeg::Encode(jpeg::MakePhoto(144, 72)));
  Start({"-p", "beach 2.5"});
  // The name ends in ".5", which must not be taken for an extension: ".pdf" is added behind it and
  // replaces nothing.
  const std::filesystem::path file = home.Path() / "beach 2.5.pdf";
  script.Click("Orientation").Click("Sideways (landscape)").Click("Print").Click("Save");
  Play(script.WaitUntil([&] { return std::filesystem::exists(file); }, "the file"));
  const PrintedSheet sheet(file);
  // US Letter, from the American locale. In a file, sideways turns the page itself: it is 215.9
  // high and 279.4 wide, and the photo lies on it unturned, 25.4 by 50.8 mm.
  sheet.ExpectSize(215.9, 279.4);
  sheet.ExpectInkWithin({95.25, 114.3, 120.65, 165.1});
}

}  // namespace
