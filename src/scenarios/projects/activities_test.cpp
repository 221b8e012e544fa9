// Cards, calendars and labels, as the guided pages lead through them.

#include <set>

#include "app/testing/editor_fixture.h"
#include "codes/commands/layers.h"
#include "codes/product/buttons.h"
#include "codes/product/tips.h"
#include "codes/projects/cards.h"
#include "commands/canvas/resize_commands.h"
#include "document/formats/format_list.h"
#include "document/image/project_pages.h"
#include "document/shapes/draw_words.h"
#include "document/shapes/path_list.h"
#include "document/view/image_view.h"
#include "document/view/image_window.h"
#include "document/view/top_bar.h"
#include "exchange/transfer/drops.h"
#include "foundation/files/disk_file.h"
#include "framework/features/features.h"
#include "platform/testing/screen.h"
#include "product/activities/activity_table.h"
#include "product/controller/photo_operations.h"
#include "product/controller/product_app.h"
#include "product/controller/product_hooks.h"
#include "product/controls/strip.h"
#include "product/galleries/design_picker.h"
#include "product/hold/hold_folder.h"
#include "product/placing/place_photo.h"
#include "projects/labels/sheet_grid.h"
#include "projects/templates/open_project.h"
#include "projects/templates/template_data.h"
#include "scenarios/testing/print_server.h"
#include "scenarios/testing/printed_sheet.h"
#include "testing/printers.h"
#include "text/editing/picked_words.h"

namespace {

// Plays the guided pages for cards, calendars, labels and frames by script, and checks the
// documents, the shown sides and the print jobs that come of it. Helpers that return the shared
// script only queue steps, which run at the next Play. The others play what they need and are done
// when they return. A typical test begins an activity, moves on with Next, chooses a design or
// drops a photo, and then looks at Photo(). RedPhoto comes before Begin, because it opens and
// closes a document of its own.
class ProjectActivities : public EditorFixture {
protected:
  void SetUp() override {
    Start();
    Play(script.ResizeFrame({768, 1366}));
  }

  // Leaves the activity one page past the one it opens with, so tests go on from there. Settle
  // stands before the Next, because that step needs the activity which the command has begun.
  void Begin(ButtonNumber activity) {
    ProductApp().ShowSection(FindSection(kButtonCards));
    ProductApp().DoCommand(activity);
    Settle();
    Play(Next());
  }

  // Presses the tab whose index is the number of the current step. That number is read when the
  // step runs and not when it is queued, so two calls in a row move on by two pages. Nothing
  // happens until the script is played.
  Script& Next() {
    return script.Do(
        [] { ProductApp().Strip().Tabs().pressed.Emit(ProductApp().CurrentActivity()->Step()); });
  }

  Script& ChooseDesign(const std::string& name, const std::string& button = "Show designs") {
    return script.Click(button).DoubleClick(platform::Named(name, "Choose a design"));
  }

  // Takes the path that a dropped file takes. It plays a script of its own, so steps still queued
  // in the shared one stay there. The lambda refers to the parameter, which lives until Play has
  // returned.
  static void OpenFile(const std::filesystem::path& file) {
    Play(Script().Do([&] { GetFeatures().Shared<DropSignals>().filesDropped.Emit({&file, 1}); }));
  }

  // The photo is closed again, so that only its held copy on disk is left. Tests that afterwards
  // count the open documents rely on this.
  std::filesystem::path RedPhoto() {
    const std::filesystem::path file = WriteHeldCopy(OpenPhoto({"rrr", "rrr"}, 500), "red");
    Photo().CloseUnasked();
    Settle();
    return file;
  }

  // Sides count from 0 in the order front, inside left, inside right, back. The panel is stored in
  // points and converted with the document as it is now, so a rectangle fetched before a resize is
  // out of date after it.
  static LongRect Side(int index) {
    return ConvertPointRectToPixels(ProjectOf(Photo()).Panels()[index].rect, Photo());
  }

  // Steps still queued in the shared script are played first, so a caller may queue the click that
  // prints and leave the playing to this. The wait is for the job's file to exist, with up to 60
  // seconds of patience.
  PrintedSheet AwaitJob(const PrintServer& server, int job) {
    const std::filesystem::path file = server.JobFile(job);
    Play(script.Patience(std::chrono::seconds(60))
             .WaitUntil([=] { return std::filesystem::exists(file); }, "the job"));
    return PrintedSheet(file);
  }

  // As a member it is set before SetUp starts the program, which therefore runs with British
  // settings throughout.
  ScopedEnvironment locale{"LC_ALL", "en_GB.UTF-8"};
  Script script;
};

TEST_F(ProjectActivities, ACardTakesAPhotoAndShowsOneSideAtATime) {
  const std::filesystem::path photo = RedPhoto();
  Begin(kButtonGreetingCard);
  // Neither fold nor size has been chosen yet, so asking for designs must bring a message instead
  // of the picker.
  Play(Next().Click("Show designs").ExpectText("still a choice").Click("OK"));
  Play(script.Click("Fold").Click("Small, like a book").ExpectChecked("Small, like a book"));
  Play(Next().DoubleClick(platform::Named("Birthday", "Choose a design")).ExpectChecked("Front"));
  EXPECT_FALSE(IsDesignPickerShown());
  Play(script.Click("Show designs").ExpectText("chosen a design already").Click("OK"));

  Next();
  Play(Next());
  // The resolution of the bare design. A photo with more detail must raise it without opening a
  // second document, and Undo must bring back exactly this value while the same side stays in
  // view.
  const Fixed coarse = Photo().Resolution();
  OpenFile(photo);
  ASSERT_EQ(Application().Documents().All().size(), 1u);
  EXPECT_GT(Photo().Resolution(), coarse);
  const TImageView& view = *ActiveImageView();
  EXPECT_EQ(view.ShownPart(), Side(0));
  Play(script.Press(Key{'Z'}, kControl));
  EXPECT_EQ(Photo().Resolution(), coarse);
  EXPECT_EQ(view.ShownPart(), Side(0));

  for (int index = 0; const char* side : {"Front", "Inside left", "Inside right", "Back"}) {
    Play(script.Click(side).ExpectChecked(side));
    // The visible part must equal the side exactly, so nothing of a neighbouring side shows. The
    // index moves on inside the macro, which evaluates its arguments once.
    EXPECT_EQ(view.GetVisibleRect(), view.GetZoom().ImageToViewRect(Side(index++))) << side;
  }
}

TEST_F(ProjectActivities, ACardIsMadeAndItsGreetingRetypedWithTheKeyboard) {
  // Keys alone lead through the pages here; the first click is the OK that ends the typing of the
  // greeting.
  script.Press(platform::KeyFor('4'), kAlt).Press(Key::kReturn).ExpectText("a folded card");
  Play(script.Press(Key::kReturn).ExpectText("Small, like a book").Press(Key::kReturn));
  Play(script.Press(Key::kTab).Type("d").Press(Key::kReturn).ExpectText("Birthday"));
  Play(script.Press(Key::kReturn).ExpectChecked("Front"));
  Play(
      script.Press(Key::kTab).Press(Key::kReturn).ExpectText("Type your words").Type("Dear Ann").Click("OK"));
  ASSERT_TRUE(TPickedWords::Running());
  EXPECT_EQ(TPickedWords::Running()->Item()->Fields().wording.text, "Dear Ann");
}

TEST_F(ProjectActivities, TheSidesOfACardFollowItsSize) {
  Play(script.Do([] {
    OpenTemplateProject({{CardFolder(CardPurpose::kGreeting, CardKind::kSideFoldedOnce) / "Birthday.qn"}});
  }));
  const LongRect page = Photo().GetBounds();
  const LongRect back = Side(3);
  ImageSize size = {{page.Height() / 4, page.Width() / 4}, IntToFixed(72)};
  // Panels are kept in points, so their size in pixels also depends on the resolution. Had the
  // resolution shrunk to a quarter like the pixels, the sides would come out right even if the
  // panels had not been scaled, and the test would prove nothing.
  ASSERT_NE(FixedToReal(Photo().Resolution()) / 4, 72);
  Play(script.Do([&] { PostEvent(NewResizeCommand(Photo(), size)); }).Click("Back"));
  // The new size comes from whole-number division, so a side may be off by a pixel.
  EXPECT_NEAR(Side(3).right, back.right / 4.0, 1);
  EXPECT_NEAR(Side(3).bottom, back.bottom / 4.0, 1);
  Play(script.Press(Key{'Z'}, kControl).ExpectChecked("Back"));
  EXPECT_EQ(Side(3), back);
}

TEST_F(ProjectActivities, ASelectionLeavesNoEdgesAroundTheShownSide) {
  Play(script.Do([] {
    OpenTemplateProject(
        {{ListTemplates(CardFolder(CardPurpose::kGreeting, CardKind::kSideFoldedTwice)).at(0).path}});
  }));
  const TImageView& view = *ActiveImageView();
  const auto colorsBelowTheSide = [&] {
    std::set<uint32_t> colors;
    const LongRect sheet = view.GetZoom().ImageToViewRect(Photo().GetBounds());
    // Walks down a column 20 to the right of the side's left edge, from 4 below the side to the
    // bottom of the whole sheet. A horizontal edge drawn anywhere across that strip would add its
    // colour to the set.
    for (LongPoint at = {view.GetExtent().bottom + 4, view.GetExtent().left + 20}; at.v <= sheet.bottom;
         ++at.v)
      colors.insert(platform::ScreenColorAt(view.LocalToScreenPoint(at)));
    return colors;
  };
  const std::set<uint32_t> before = colorsBelowTheSide();
  // Without any sheet below the shown side both sets would be empty, and the comparison would hold
  // whatever was drawn.
  ASSERT_FALSE(before.empty());
  Play(script.Press(Key{'A'}, kControl));
  EXPECT_EQ(colorsBelowTheSide(), before);
}

TEST_F(ProjectActivities, ASavedCardOpensWithItsSidesItsPlaceAndItsDrawing) {
  const TemporaryFolder folder;
  Play(script.Do([] {
    OpenTemplateProject({{CardFolder(CardPurpose::kGreeting, CardKind::kSideFoldedOnce) / "Birthday.qn"}});
  }));
  const std::optional<int> place = FindPlaceholderLayer(Photo());
  // The format writes to a scratch file, whose bytes are then copied to a file with a proper name,
  // since opening goes by path.
  TDiskFile file = TDiskFile::NewScratchFile(folder.Path());
  GetFileFormatAt(kNativeFormatId)->CloneFormat()->WriteDocument(Photo(), file);
  std::vector<uint8_t> bytes(file.GetDataSize());
  file.ReadData(0, bytes);
  PutFile(folder / "card.kqd", bytes);
  Photo().CloseUnasked();
  Settle();

  OpenFile(folder / "card.kqd");
  EXPECT_EQ(FindPlaceholderLayer(Photo()), place);
  EXPECT_EQ(Photo().ImageData()->GetTargetLayer(), place);
  EXPECT_TRUE(Photo().ImageData()->Layers().back().layer->projectData);
  EXPECT_EQ(CountPrintPages(Photo()), 2);
  Play(script.ExpectChecked("Front").Click("Inside right"));
  EXPECT_EQ(ActiveImageView()->ShownPart(), Side(2));
  Play(script.Press(platform::KeyFor('0'), kAlt).Type("b").Press(Key::kReturn));
  EXPECT_EQ(ActiveImageView()->ShownPart(), Side(3));
}

TEST_F(ProjectActivities, ACardIsSavedForOthersAsTheSideThatIsSeenOrAsItsPages) {
  const TemporaryFolder folder;
  OpenFile(CardFolder(CardPurpose::kGreeting, CardKind::kSideFoldedOnce) / "Birthday.qn");
  Play(script.Click("Front"));
  ASSERT_TRUE(HasTextItems(Photo()));
  const LongRect front = Side(0);
  const std::string size = std::to_string(front.Width()) + " × " + std::to_string(front.Height()) + " pixels";
  EXPECT_EQ(ActiveImageView()->ImageWindow().TopBar().SizeText(), size);
  // Taken before saving, with the words turned into pixels, as the picture that the PNG has to
  // match. It covers the whole sheet, so the comparison below is limited to the front.
  const ChannelSet seen = CopyWithWordsAsPixels(Photo())->GetFlattenedChannels();
  for (const char* name : {"card.png", "card.pdf"}) {
    const TFileFormat& format = *FileFormatForName(name);
    EXPECT_FALSE(format.CanSaveDocument(Photo(), SaveKind::kSaveAs));
    Photo().GetFileHandler().SaveTo(folder / name, format.CloneFormat(), SaveKind::kCopy);
  }

  Play(script.Do([&] { Photo().CloseUnasked(); }));
  OpenFile(folder / "card.png");
  ASSERT_EQ(Photo().GetBounds().Size(), front.Size());
  EXPECT_FALSE(HasProjectPages(Photo()));
  // The opened PNG begins at 0, 0, while the front lies elsewhere on the sheet. Moving the pixels
  // to the front's corner lets both be compared in the coordinates of the sheet.
  const PixelBufferRef opened = NewMovedPixelBuffer(*Photo().GetFlattenedChannels()[0], front.TopLeft());
  EXPECT_TRUE(opened->HasSamePixels(*seen[0], front));

  const std::filesystem::path pages = folder / "card.pdf";
  Play(script
           .Do([&] {
             // Posted, so that Do returns before the file is opened. The script can then go on and
             // answer the message that the opening brings up.
             platform::Post([&] { GetFeatures().Shared<DropSignals>().filesDropped.Emit({&pages, 1}); });
           })
           .ExpectText("has several pages")
           .Click("OK"));
}

TEST_F(ProjectActivities, AGreyCopyStaysGreyAndItsWordsCanBeRetyped) {
  const std::filesystem::path card = CardFolder(CardPurpose::kGreeting, CardKind::kSideFoldedOnce);
  Play(script.Do([&] { OpenTemplateProject({{card / "Birthday.qn"}}); }));
  const size_t words = PathsOf(Photo()).size();
  const std::filesystem::path copy = home.Path() / "grey";
  Play(script.ChooseMenu({"File", "Export", "Grey Copy"}).Type(copy.native()).Press(Key::kReturn));
  Photo().CloseUnasked();
  Settle();

  // The name was typed without an extension, so the export has to add this one.
  OpenFile(copy.native() + ".kqd");
  EXPECT_EQ(Photo().Mode(), ImageMode::kRGB);
  EXPECT_EQ(PathsOf(Photo()).size(), words);
  for (const TPathRef& path : PathsOf(Photo())) {
    // The copy is still an RGB document, so a grey shows itself by equal red and blue.
    EXPECT_EQ(path->GetColor()[0], path->GetColor()[2]);
  }
  for (const LayerEntry& entry : Photo().ImageData()->Layers())
    EXPECT_FALSE(entry.layer->projectData) << "it would print in colours";
}

TEST_F(ProjectActivities, TheSheetIsTurnedBetweenTwoSides) {
  PrintServer server;
  Play(script.Do([] {
    OpenTemplateProject(
        {{ListTemplates(CardFolder(CardPurpose::kGreeting, CardKind::kTallPostcard)).at(0).path}});
  }));
  script.ChooseMenu({"File", "Print Without Preview"}).ExpectNoText("at its long edge");
  Play(script.Click("Print to a PDF file").ExpectText("at its long edge").Click("Cancel"));
  // The return type has to be spelled out. Without it the lambda would return a copy of the
  // script, and steps added to that copy would never reach the member that AwaitJob plays.
  const auto printFirstSide = [&]() -> Script& {
    return script.Patience(std::chrono::seconds(60))
        .ChooseMenu({"File", "Print Without Preview"})
        .Click("Print")
        .ExpectText("with the same edge going in first");
  };
  Play(printFirstSide().Press(Key::kEscape));
  EXPECT_EQ(server.CountJobs(), 1);
  printFirstSide().Click("Print the other side");
  // The first side was printed and then left with Escape, which is job 1. Printing it again is job
  // 2, so the other side arrives as job 3.
  AwaitJob(server, 3);
}

TEST_F(ProjectActivities, ACalendarIsForTheChosenMonthAndYear) {
  using namespace std::chrono;
  // Two years ahead, so that the calendar cannot be right merely by taking the current year.
  const year next = year_month_day(floor<days>(system_clock::now())).year() + years(2);
  Begin(kButtonCalendar);
  script.Click(CalendarLanguages().at(0)).Click("Language").Click("Deutsch").Click("Choose");
  Next().Click("One month").Click("February").Click("Choose").ExpectChecked("One month");
  Next().Click(std::to_string(int{next}));
  Next();
  Play(ChooseDesign("Tiles"));
  const TImageDocument& made = Photo();
  const int layers = made.ImageData()->CountLayers();
  const auto drawings = [](const TImageDocument& calendar) {
    return calendar.ImageData()->Layers().back().layer->projectData->Files();
  };
  EXPECT_EQ(drawings(made),
            JoinTemplateFiles(MonthCalendarFiles(TemplateFolder() / "Calendar/Lang3/Tiles", next / 2).files)
                ->Files());

  Next();
  for (const char* ornament : {"Stars", "Corners"}) {
    Play(ChooseDesign(ornament, "Show artwork"));
    // The second ornament has to replace the first: the count stays at one more than the bare
    // calendar both times.
    EXPECT_EQ(made.ImageData()->CountLayers(), layers + 1);
  }

  // Its artwork is for no other photo.
  Play(script.Click("Show artwork"));
  Photo().CloseUnasked();
  OpenPhoto({"r"});
  Play(script.DoubleClick(platform::Named("Stars", "Choose a design"))
           .ExpectText("still a choice")
           .Click("OK"));
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 1);
}

TEST_F(ProjectActivities, EveryFolderHasDesigns) {
  for (const ActivityRow& row : AllActivities()) {
    // The test for no steps has to come first, because the next one reads the first step.
    if (row.steps.empty() || row.steps[0] != kPageStepDesign) continue;
    Begin(row.button);
    Play(script.Click("Show designs"));
    EXPECT_TRUE(IsDesignPickerShown()) << row.button;
    ProductApp().EndCurrentActivity();
    EXPECT_FALSE(IsDesignPickerShown());
  }
}

TEST_F(ProjectActivities, AFrameWithAShadowEndsAsOneLargerLayer) {
  const std::filesystem::path photo = RedPhoto();
  Begin(kButtonFrameWithShadow);
  ChooseDesign("Gold");
  Play(Next());
  OpenFile(photo);
  // Measured with the photo in the frame but before the shadow, which needs room and so must widen
  // the finished photo.
  const int32_t width = Photo().GetBounds().Width();
  Play(Next().Click("Shadow…").Press(Key::kReturn));
  Play(script.Click("Done"));
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 1);
  EXPECT_GT(Photo().GetBounds().Width(), width);
}

TEST_F(ProjectActivities, APhotoThatIsNoFrameKeepsItsLayers) {
  const std::filesystem::path photo = RedPhoto();
  Begin(kButtonFrameWithShadow);
  OpenFile(photo);
  Application().DispatchMenuCommand(kCmdDuplicate);
  Settle();
  Next();
  Play(Next().Click("Shadow…").Press(Key::kReturn));
  // The count is taken before and after Done. In the test above Done merges everything into one
  // layer; here, where no design was chosen, it must leave all four.
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 4);
  Play(script.Click("Done"));
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 4);
}

TEST_F(ProjectActivities, OnlyAPhotoThatTheStepIsForIsAnnounced) {
  const std::filesystem::path photo = RedPhoto();
  std::vector<TipNumber> tips;
  // The comma expression notes the tip and then answers true.
  GetProductHooks().showTip = [&](TipNumber tip) { return tips.push_back(tip), true; };
  Begin(kButtonTurnTrimFix);
  Play(Next());
  OpenFile(photo);
  EXPECT_THAT(tips, testing::Contains(kTipPhotoArrived));

  Begin(kButtonGreetingCard);
  // Tips from beginning the activity are dropped, because the list below must match exactly. A
  // design that opens must not be announced as a photo that has arrived.
  tips.clear();
  Play(script.Click("Small, like a book"));
  Next();
  Play(ChooseDesign("Birthday"));
  EXPECT_THAT(tips, testing::ElementsAre(kTipChoiceMade, kTipCardSides));
}

TEST_F(ProjectActivities, APhotoIsPrintedOnEveryLabelOfTheChosenSheet) {
  PrintServer server;
  OpenPhoto({"r"}, 600).SetResolution(IntToFixed(72));
  Begin(kButtonPhotoLabels);
  script.Click("Choose sheet").Click("Kind of sheet").Click("Labels");
  script.Click("Round - 12 per sheet (63.50mm x 63.50mm)").Click("Choose");
  Next().Click("Print labels").ExpectText("Labels Round 63.50mm x 63.50mm").Click("Across").Click("2");
  script.Click("Print").Click("Print Anyway").Click("Print");
  // Bounds are top, left, bottom and right in millimetres on A4. Four rows of 63.5 with three gaps
  // of 4.5 make 267.5, and half of what is left of 297 is 14.75. Two columns with one gap make
  // 131.5, from 5.25 to 136.75, so the third column has to stay empty.
  AwaitJob(server, 1).ExpectInkWithin({14.75, 5.25, 282.25, 136.75});
}

TEST_F(ProjectActivities, APlainSheetTakesAsManyCopiesAsFit) {
  const PrinterPage page =
      PrinterPage::For({platform::kLetterSize, {635, 635, 635, 635}}, {300, 300}, PageOrientation::kPortrait);
  struct Case {
    int pixelsPerInch;
    LongPoint largest, usual;
  };
  TImageDocument& photo = OpenPhoto({"rrr", "rrr"}, 100);
  // Letter less its margins leaves 8 by 10.5 inches. At 100 pixels per inch the photo is 3 inches
  // wide and 2 high, so 5 rows of 2 fit. At 1000 far more would fit, and 20 each way is the limit.
  // At 20 it is larger than the page, so copies have to be reduced and the usual choice is 2 by 2.
  for (const Case& each : {Case{100, {5, 2}, {5, 2}}, {1000, {20, 20}, {20, 20}}, {20, {20, 20}, {2, 2}}}) {
    photo.SetResolution(IntToFixed(each.pixelsPerInch));
    const GridChoices choices = ComputeMaxGrid(photo, page, {});
    EXPECT_EQ(choices.largest, each.largest);
    EXPECT_EQ(choices.usual, each.usual);
  }

  // A copy counts for no more than its dots.
  const PageLayout many =
      ComputePrintPageLayout(photo, page, {.grid = GridForAnyPage(photo, {}, {20, 20}, false)});
  // With 20 columns a copy is 8 / 20 = 0.4 inches wide, which is 120 dots at 300 per inch, and 80
  // dots high by its shape. The photo has more pixels than that, but they must not count.
  EXPECT_EQ(EstimateJobBytes(photo, many), 400 * (80 * 120 * 3) * 3);
}

}  // namespace
