/*
 * Checks printing from the layout down to the pixels, mostly with a printer that records what it
 * is sent. The fixture holds a job for a Letter sheet at 300 dots to the inch; a test changes the
 * job, the photo's settings or the print hooks, prints, and looks at the recorded maps and their
 * places. Points are written row first and rectangles as top, left, bottom, right. The expected
 * numbers follow from inches: a photo's pixels divided by its resolution, times the dots of the
 * printer.
 */
#include "print/job/print_job.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>

#include "commands/convert/mode_change.h"
#include "document/shapes/path_list.h"
#include "document/testing/layered_documents.h"
#include "framework/features/features.h"
#include "pixels/testing/test_pixels.h"
#include "print/job/pdf_devices.h"
#include "print/testing/recording_printer.h"
#include "testing/expect_failure.h"
#include "testing/printers.h"
#include "testing/temporary_folder.h"

namespace {

using testing::Each;
using testing::ElementsAre;

constexpr RGB8 kInkBlack = {0, 0, 0};
constexpr RGB8 kBarePaper = {255, 255, 255};

// Letter, with a quarter of an inch all round and half an inch at the bottom.
PrinterPage LetterAt(int dotsPerInch, PageOrientation orientation = PageOrientation::kPortrait) {
  // Margins count 2540 to the inch, so 635 is a quarter and 1270, the third one, is the half inch
  // at the bottom.
  return PrinterPage::For({platform::kLetterSize, {635, 635, 1270, 635}}, {dotsPerInch, dotsPerInch},
                          orientation);
}

// The size is height first: {12, 72} is 72 pixels wide.
std::unique_ptr<TImageDocument> PlainPhoto(LongPoint size, int pixelsPerInch, RGB8 color = {200, 100, 50}) {
  auto photo = std::make_unique<TImageDocument>();
  photo->SetFormat(size, kRGBLayout, kErrGeneral);
  for (int slot = 0; slot < 3; ++slot)
    photo->ImageData()->SetChannelRef(slot,
                                      NewConstantPixelBuffer(photo->GetBounds(), 8, color[size_t(slot)]));
  photo->SetResolution(IntToFixed(pixelsPerInch));
  return photo;
}

class PrintJobTest : public testing::Test {
protected:
  RecordingPrinter Print(const TImageDocument& photo) const {
    RecordingPrinter printer;
    PrintPages(photo, job, printer, [] {});
    return printer;
  }
  // Uses at(), so a print without pages or maps throws instead of reading past the end.
  RecordingPrinter::Map PrintedMap(const TImageDocument& photo) const {
    return Print(photo).pages.at(0).maps.at(0);
  }
  PageLayout Layout(const TImageDocument& photo) const {
    return ComputePrintPageLayout(photo, job.page, job.layout);
  }
  // The project is captured by value, because the hook is called long after this has returned.
  void MakeProject(ProjectLayout project) {
    GetPrintHooks().describeProject = [=](const TImageDocument&) { return project; };
  }

  Features features;
  PrintJob job = {LetterAt(300)};
};

TEST_F(PrintJobTest, APageKnowsItsMarginsEitherWayRoundAndNeverHasTooManyDots) {
  // At 300 dots the sheet is 3300 by 2550. The margins take 225 rows and 150 columns, which leaves
  // 3075 by 2400. Dots are counted from the corner of the printable area, so the paper itself
  // starts at -75.
  EXPECT_EQ(job.page.pageRect, (LongRect{0, 0, 3075, 2400}));
  EXPECT_EQ(job.page.paperRect, (LongRect{-75, -75, 3225, 2475}));
  // Sideways, the half inch lies at the left, hence -150.
  EXPECT_EQ(LetterAt(300, PageOrientation::kLandscape).paperRect, (LongRect{-75, -150, 2475, 3150}));
  EXPECT_EQ(LetterAt(4800).resolution, (LongPoint{2400, 2400}));
}

TEST_F(PrintJobTest, APhotoIsCentredOnTheSheetOrGoesWhereItsProjectSays) {
  const auto photo = PlainPhoto({100, 100}, 72);
  // A hundred pixels at 72 to the inch make 416.67 dots. The photo is centred on the paper, whose
  // middle is near row 1575, and not on the printable area, whose middle is near 1537.
  EXPECT_EQ(Layout(*photo).whole.destRect, LongRect::At({1366, 992}, {416, 416}));
  job.page.isPostScript = true;
  // The same 416.67 dots are rounded up here.
  EXPECT_EQ(Layout(*photo).whole.destRect.Size(), (LongPoint{417, 417}));
  MakeProject({.placement = PagePlacement::kBottomRight});
  EXPECT_EQ(Layout(*photo).whole.destRect.BottomRight(), job.page.pageRect.BottomRight());
  MakeProject({.placement = PagePlacement::kTop});
  EXPECT_EQ(Layout(*photo).whole.destRect.TopLeft(), (LongPoint{0, 991}));
}

TEST_F(PrintJobTest, ACamerasPhotoIsFittedWholeOrCutAtItsTrueSize) {
  job.page = LetterAt(600);
  const auto photo = PlainPhoto({4000, 6000}, 72);
  const PageLayout fitted = Layout(*photo);
  EXPECT_FALSE(fitted.fits);
  // At 600 dots the printable area is 6150 by 4800. Fitting 6000 columns into 4800 dots scales by
  // 0.8, so 4000 rows become 3200, centred on the paper's middle at row 3150.
  EXPECT_EQ(fitted.whole, (PagePiece{photo->GetBounds(), {1550, 0, 4750, 4800}}));
  // This one is limited by its height. Centred on row 3150, a picture 6150 high would end at 6225,
  // below the printable area, so it has to give up the middle of the paper.
  EXPECT_TRUE(job.page.pageRect.ContainsRect(Layout(*PlainPhoto({6000, 2000}, 72)).whole.destRect));

  job.layout.overhang = Overhang::kCut;
  // At true size a pixel covers 600 / 72 = 8.33 dots, so the page shows 738 by 576 pixels. The cut
  // is 9 pixels above the photo's middle, because the printable area's middle is 75 dots above
  // that of the paper.
  EXPECT_EQ(Layout(*photo).whole, (PagePiece{{1622, 2712, 2360, 3288}, job.page.pageRect}));
}

TEST_F(PrintJobTest, ThePrinterGetsAsManyPixelsAsAreOfUse) {
  using enum ResolutionChoice;
  // The first photo is an inch wide and is enlarged to 150 pixels, half the printer's dots; with
  // kOwn its 72 go out as they are. Pixels beyond the dots are dropped, as in 900 to 300. The last
  // two photos are wider than the sheet and get fitted to its 8 printable inches, which are 4800
  // dots: 4000 pixels go unchanged and 6000 are reduced.
  const struct {
    int dotsPerInch, pixelsPerInch, width;
    ResolutionChoice choice;
    int sent;
  } cases[] = {
      {300, 72, 72, kFinest, 150},   {360, 72, 72, kFinest, 180},    {100, 72, 72, kFinest, 100},
      {300, 160, 160, kFinest, 200}, {300, 72, 72, kOwn, 72},        {600, 400, 400, kFinest, 400},
      {300, 900, 900, kFinest, 300}, {600, 72, 4000, kFinest, 4000}, {600, 72, 6000, kFinest, 4800},
  };
  for (const auto& [dotsPerInch, pixelsPerInch, width, choice, sent] : cases) {
    job.page = LetterAt(dotsPerInch);
    job.resolution = choice;
    EXPECT_EQ(PrintedMap(*PlainPhoto({12, width}, pixelsPerInch)).size.h, sent)
        << width << " on " << dotsPerInch;
  }
}

TEST_F(PrintJobTest, ResolutionsThatPrintTheSameAreOfferedOnce) {
  using enum ResolutionChoice;
  const auto offered = [](int pixelsPerInch) {
    const PrintResolutions resolutions(*PlainPhoto({10, 10}, pixelsPerInch), LetterAt(300), 1);
    std::vector<ResolutionChoice> choices = {kOwn, kNormal, kFiner, kFinest};
    // Erasing keeps the order of the list, which ElementsAre compares too.
    std::erase_if(choices, [&](ResolutionChoice choice) { return !resolutions.IsOffered(choice); });
    return choices;
  };
  EXPECT_THAT(offered(72), ElementsAre(kOwn, kNormal));
  EXPECT_THAT(offered(160), ElementsAre(kOwn, kFiner));
  EXPECT_THAT(offered(400), ElementsAre(kFinest));
}

TEST_F(PrintJobTest, AFileGetsThePhotosOwnPixelsHoweverCoarseOrFine) {
  // Without dots there is nothing to enlarge or reduce for, so 90 columns stay 90 at either
  // resolution.
  job.page.hasDots = false;
  for (const int pixelsPerInch : {72, 900}) {
    const auto photo = PlainPhoto({12, 90}, pixelsPerInch);
    EXPECT_EQ(PrintedMap(*photo).size.h, 90);
    EXPECT_EQ(PrintResolutions(*photo, job.page, 1).Usual(), ResolutionChoice::kOwn);
  }
}

TEST_F(PrintJobTest, PixelsArriveUnchangedAlsoAcrossBandsAndFromASelection) {
  // At 300 to the inch the photo has one pixel for each dot and fits the sheet, so nothing is
  // resampled and the noise must come through exactly.
  const auto photo = NewNoiseDocument({1300, 2300});
  photo->SetResolution(IntToFixed(300));
  const auto expectNoise = [](const RecordingPrinter::Map& map, LongPoint corner) {
    for (int32_t v = 0; v < map.size.v; ++v) {
      // Looks at one pixel in each row, moving a column to the right each time. That crosses the
      // border of each band without comparing all three million pixels.
      const LongPoint at = {v, v % map.size.h};
      ASSERT_EQ(map.At(at), (RGB8{Noise(1)(at + corner), Noise(2)(at + corner), Noise(3)(at + corner)}));
    }
  };
  expectNoise(PrintedMap(*photo), {});

  // Covers 30 rows and 70 columns from {10, 20}, the corner that is then added to find the
  // expected noise.
  photo->Selection().SetSelection(NewConstantPixelBuffer({10, 20, 40, 90}, 8, 255));
  job.layout.onlySelection = true;
  EXPECT_EQ(PrintedMap(*photo).size, (LongPoint{30, 70}));
  expectNoise(PrintedMap(*photo), {10, 20});
}

TEST_F(PrintJobTest, EveryModeKeepsItsColoursWhetherItIsResampledOrNot) {
  using enum ImageMode;
  for (const ImageMode mode : {kRGB, kIndexed, kCMYK, kLab, kGreyscale, kBitmap}) {
    // Each mode gets a colour that it can hold: a bitmap black, greyscale an even grey.
    const RGB8 color = mode == kBitmap      ? kInkBlack
                       : mode == kGreyscale ? RGB8{90, 90, 90}
                                            : RGB8{204, 102, 51};
    // On 300 dots these are enlarged, sent as they are and reduced, in this order.
    for (const int pixelsPerInch : {72, 300, 900}) {
      const auto photo = PlainPhoto({30, 30}, pixelsPerInch, color);
      if (mode != kRGB) ConvertDocumentMode(*photo, {mode});
      const RGB8 printed = PrintedMap(*photo).At({5, 5});
      for (size_t i = 0; i < 3; ++i)
        EXPECT_NEAR(printed[i], color[i], 3) << int(mode) << " at " << pixelsPerInch;
    }
  }
}

TEST_F(PrintJobTest, NegativeGreysAndBackgroundFollowTheSettings) {
  const auto photo = PlainPhoto({10, 10}, 300);
  // White is the paper's own colour, so the device is not asked to fill anything.
  EXPECT_FALSE(Print(*photo).pages[0].background);
  PrintSettings& settings = photo->Properties().printSettings;
  settings.negative = true;
  settings.backgroundColor = ColorSpec::FromRGB8(0, 0, 200);
  // Each value is taken from 255: 200, 100 and 50 become 55, 155 and 205. The background below
  // stays as it was set.
  EXPECT_EQ(PrintedMap(*photo).At({}), (RGB8{55, 155, 205}));
  EXPECT_EQ(Print(*photo).pages[0].background, (RGB8{0, 0, 200}));
  job.inGreys = true;
  EXPECT_EQ(PrintedMap(*photo).bytesPerPixel, 1);
}

TEST_F(PrintJobTest, APrinterWithoutGreysGetsAScreenAtItsOwnResolution) {
  job.page.isBlackAndWhite = true;
  const RecordingPrinter::Map map = PrintedMap(*PlainPhoto({72, 72}, 72, {64, 64, 64}));
  // An inch of photo gets all 300 dots, not the 150 that a printer with greys is sent, since the
  // screen is made of single dots.
  ASSERT_EQ(map.size, (LongPoint{300, 300}));
  EXPECT_THAT(map.bytes, Each(testing::AnyOf(0, 255)));
  // A grey of 64 out of 255 should leave about a quarter of the dots white.
  EXPECT_NEAR(double(std::ranges::count(map.bytes, 255)) / double(map.bytes.size()), 0.25, 0.03);
}

TEST_F(PrintJobTest, EmptyPlacesOfAPageAreNotPrintedAndStayInThePhoto) {
  const auto photo = PlainPhoto({20, 20}, 300, kBarePaper);
  AddSolidLayer(*photo, 70, {0, 0, 10, 20});
  // Covers the lower ten rows in black. If it were printed, row 15 would be black instead of bare.
  TLayer& place = AddSolidLayer(*photo, 0, {10, 0, 20, 20});
  place.placement.rect = {0, 0, 1, 1};
  const RecordingPrinter::Map map = PrintedMap(*photo);
  EXPECT_EQ(map.At({5, 5}), (RGB8{70, 70, 70}));
  EXPECT_EQ(map.At({15, 5}), kBarePaper);
  // The place is hidden in the copy that PrintPages makes, so the photo's own layer has to stay
  // visible.
  EXPECT_TRUE(place.visible);
}

TEST_F(PrintJobTest, ArtworkIsDrawnAfreshAndPrintsFromItsPixelsIfThatFails) {
  const auto photo = PlainPhoto({72, 72}, 72, kBarePaper);
  AddSolidLayer(*photo, 70, photo->GetBounds()).info.name = "Drawing";
  // Selects the right half, 36 columns or half an inch, so the print is 300 high and 150 wide.
  photo->Selection().SetSelection(NewConstantPixelBuffer({0, 36, 72, 72}, 8, 255));
  job.layout.onlySelection = true;
  GetPrintHooks().hasArtwork = [](const TLayer& layer) { return layer.info.name == "Drawing"; };
  GetPrintHooks().drawArtwork = [](const TLayer&, TLayer& print, const LongRect& scaledBounds, ImageMode) {
    // The whole image is twice as wide as the print, so its left half lies at -150 to 0.
    EXPECT_EQ(scaledBounds, (LongRect{0, -150, 300, 150}));
    for (const int slot : SlotsInMask(print.channels.PresenceMask())) print.channels[slot]->Fill(0);
    // Makes one row of black dots opaque. A line this thin with bare paper on both sides can only
    // come from drawing at the print's resolution, as a pixel of the photo is over four dots high.
    print.channels[kTransparencySlot]->FillRect({0, 7, 300, 8}, 255);
  };
  const RecordingPrinter::Map map = PrintedMap(*photo);
  EXPECT_THAT((std::array{map.At({9, 6}), map.At({9, 7}), map.At({9, 8})}),
              ElementsAre(kBarePaper, kInkBlack, kBarePaper));

  // Now the layer's own pixels must appear, in their grey of 70.
  GetPrintHooks().drawArtwork = [](auto&&...) { RaiseFailure(kErrGeneral); };
  EXPECT_EQ(PrintedMap(*photo).At({9, 7}), (RGB8{70, 70, 70}));
}

TEST_F(PrintJobTest, WordsAreDrawnAtThePrintsResolution) {
  struct Stem : TPath {
    const platform::Outline& GetOutline() const override { return outline; }
    RGB8 GetColor() const override { return kInkBlack; }
    TPathRef Mapped(const AffineMatrix&) const override { return nullptr; }
    platform::Outline outline;
  };
  const auto stem = std::make_shared<Stem>();
  // The outline is a stripe over the full height, from column 36 to 42.
  stem->outline.MoveTo({0, 36});
  for (const platform::Outline::Point corner : {platform::Outline::Point{0, 42}, {72, 42}, {72, 36}})
    stem->outline.LineTo(corner);
  const auto photo = PlainPhoto({72, 72}, 72, kBarePaper);
  photo->Properties().paths = SharePathList({stem});
  photo->Selection().SetSelection(NewConstantPixelBuffer({0, 24, 72, 72}, 8, 255));
  job.layout.onlySelection = true;
  const RecordingPrinter::Map map = PrintedMap(*photo);
  // The selection starts at column 24 and a pixel is 300 / 72 dots wide, so the stripe runs from
  // (36 - 24) * 300 / 72 = 50 to (42 - 24) * 300 / 72 = 75. Both edges must be sharp to the dot.
  EXPECT_THAT((std::array{map.At({99, 49}), map.At({99, 50}), map.At({99, 74}), map.At({99, 75})}),
              ElementsAre(kBarePaper, kInkBlack, kInkBlack, kBarePaper));
}

TEST_F(PrintJobTest, ACardPrintsItsPanelsPageByPageWhileTheUserGoesOn) {
  const auto card = PlainPhoto({200, 100}, 100);
  // The image is 200 rows high, and each page takes 100 of them. A pixel is three dots wide.
  MakeProject({.placement = PagePlacement::kTopLeft,
               .pages = {{0, 0, 100, 100}, {100, 0, 200, 100}},
               .panels = {{1, {0, 0, 50, 100}, true}, {1, {50, 50, 100, 100}}, {2, {100, 0, 200, 100}}}});
  // Counted after MakeProject, since the number of pages comes from the project.
  job.lastPage = CountPrintPages(*card);
  const RecordingPrinter printer = Print(*card);
  ASSERT_EQ(printer.pages.size(), 2U);
  EXPECT_THAT(printer.pages[0].maps.at(0).places, ElementsAre(MapPlace{{0, 0, 150, 300}, true, true}));
  EXPECT_THAT(printer.pages[0].maps.at(1).places, ElementsAre(MapPlace{{150, 150, 300, 300}}));
  // The panel starts at row 100 of the image, but its place is counted from the top of its own
  // page.
  EXPECT_THAT(printer.pages[1].maps.at(0).places, ElementsAre(MapPlace{{0, 0, 300, 300}}));

  GetPrintHooks().askToTurnPage = [] { return false; };
  job.layout.isMirrored = true;
  const RecordingPrinter stopped = Print(*card);
  ASSERT_EQ(stopped.pages.size(), 1U);
  // Mirrored within the 300 dots of the page, columns 150 to 300 become 0 to 150. The refusal
  // before page two leaves just the first page.
  EXPECT_THAT(stopped.pages[0].maps.at(1).places, ElementsAre(MapPlace{{150, 0, 300, 150}, true, false}));
}

TEST_F(PrintJobTest, SeveralCopiesAreCentredInTheirCellsOrLabels) {
  const auto corners = [this](const TImageDocument& photo) {
    std::vector<LongPoint> found;
    for (const MapPlace& place : PrintedMap(photo).places) found.push_back(place.rect.TopLeft());
    return found;
  };
  SheetGrid grid = {{2, 3}};
  // Captures the grid by reference, so that the changes below reach the layout without setting
  // this again.
  job.layout.grid = [&](const PrinterPage&) { return grid; };
  // Three columns of 800 dots each hold a photo of 300, which leaves (800 - 300) / 2 = 250 on
  // either side. The two rows are 1537.5 high, which leaves about 619 above.
  EXPECT_THAT(corners(*PlainPhoto({100, 100}, 100)),
              ElementsAre(LongPoint{619, 250}, LongPoint{619, 1050}, LongPoint{619, 1850},
                          LongPoint{2157, 250}, LongPoint{2157, 1050}, LongPoint{2157, 1850}));
  const auto large = PlainPhoto({1000, 2000}, 72);
  // The width of the cell decides: 2000 columns shrink to 800, and 1000 rows to 400.
  EXPECT_EQ(Layout(*large).whole.destRect.Size(), (LongPoint{400, 800}));

  grid = {{2, 2}, LabelCells{.size = {1, 3}, .margin = {0.5, 1}, .pitch = {1.5, 3.5}, .count = {7, 2}}};
  EXPECT_EQ(Layout(*large).whole.destRect.Size(), (LongPoint{300, 600}));
  // A label is 300 by 900 dots, so the photo fills its height and has 150 left on each side. The
  // first column is at 300 - 75 + 150 = 375, as margins count from the paper's edge. The pitch
  // adds 1050 across and 450 down.
  EXPECT_THAT(corners(*large), ElementsAre(LongPoint{75, 375}, LongPoint{75, 1425}, LongPoint{525, 375},
                                           LongPoint{525, 1425}));
  // Seven rows end at 0.5 + 6 * 1.5 + 1 = 10.5 inches, just where the printable area ends. An
  // eighth would end at 12, off the sheet. The label count decides this, though only two rows are
  // printed.
  EXPECT_TRUE(Layout(*large).fits);
  grid.labels->count.v = 8;
  EXPECT_FALSE(Layout(*large).fits);
}

TEST_F(PrintJobTest, OnlyAChosenScreenCanBeTooCoarse) {
  const auto photo = PlainPhoto({10, 10}, 200);
  HalftoneScreenSet& screens = photo->Properties().printSettings.colorScreens;
  screens.screens.back().frequency = IntToFixed(60);
  // The screen is set but still left to the printer, so there is nothing to compare with.
  EXPECT_FALSE(IsFinerThanScreen(*photo, 1));
  screens.flags.printerDefault = false;
  EXPECT_TRUE(IsFinerThanScreen(*photo, 1));
  photo->SetResolution(IntToFixed(150));
  EXPECT_FALSE(IsFinerThanScreen(*photo, 1));
}

TEST_F(PrintJobTest, ACancelAtAnyPollLeavesNoFile) {
  const TemporaryFolder folder;
  const auto photo = PlainPhoto({20, 20}, 72);
  // Each round cancels one poll later than the last, until a round has fewer polls than that and
  // the job ends.
  for (int polls = 0;; ++polls) {
    const auto failure = Protect([&, left = polls]() mutable {
      // The device is a temporary, so it is gone before the folder is looked at, also after a
      // failure.
      PrintPages(*photo, job, *NewFileDevice(folder / "page.pdf", job.page), [&] {
        if (left-- == 0) RaiseFailure(kErrSilent);
      });
    });
    // The folder must be empty exactly when the job failed; the last round has to leave its file.
    ASSERT_EQ(std::filesystem::is_empty(folder.Path()), failure.has_value());
    if (!failure) break;
  }
}

TEST_F(PrintJobTest, ACancelCountsAlsoWhenTheAnswerIsThere) {
  std::promise<int> service;
  // The answer is ready before the wait begins, so this fails if the poll is skipped for a ready
  // answer.
  service.set_value(1);
  std::future<int> answer = service.get_future();
  EXPECT_EQ(FailureCodeOf([&] { AwaitAnswer(answer, [] { RaiseFailure(kErrSilent); }); }), kErrSilent);
}

}  // namespace
