// Templates in the running program: opened, decorated, given a sheet and printed.

#include "app/testing/editor_fixture.h"
#include "commands/canvas/resize_commands.h"
#include "commands/layers/placeholder.h"
#include "document/image/project_pages.h"
#include "document/view/image_view.h"
#include "print/dialogs/printers.h"
#include "projects/paper/label_sheet_dialog.h"
#include "projects/paper/papers.h"
#include "projects/templates/open_project.h"
#include "scenarios/testing/print_server.h"
#include "scenarios/testing/printed_sheet.h"
#include "tools/base/tool_box.h"

namespace {

// Opens templates in the running program, works its menus and dialogs, then looks at what came of
// it: the document, the printed sheet, the chosen paper or the printer's settings. Steps gather in
// the shared script and take effect when it is played, so a check written after that sees the
// finished state. Drawings the tests write for themselves go into the fixture's temporary folder.
// LC_ALL is held at British English, since tests look for texts by their wording.
class TemplatesTest : public EditorFixture {
protected:
  void OpenTemplate(const TemplateChoice& choice) {
    // The start waits for the first call, so the locale member is already in force; a second
    // template opens in the same program.
    if (!program) Start();
    Play(script.Do([&] { OpenTemplateProject(choice); }));
  }

  // A second call with the same name writes to the same path.
  std::filesystem::path PutDrawing(const std::string& name, const std::string& text) const {
    PutFile(folder / name, std::vector<uint8_t>(text.begin(), text.end()));
    return folder / name;
  }

  ScopedEnvironment locale{"LC_ALL", "en_GB.UTF-8"};
  TemporaryFolder folder;
  Script script;
};

TEST_F(TemplatesTest, ACardPrintsWithItsFrontWhereTheFoldsWantIt) {
  PrintServer server;
  OpenTemplate({{CardFolder(CardPurpose::kInvitation, CardKind::kSideFoldedTwice) / "Wedding.qn"}});
  // A project counts as unsaved as soon as it is opened from a template.
  EXPECT_TRUE(Photo().NeedsSaving());
  // The path is known before anything is printed, so the script can wait for the file to appear.
  const std::filesystem::path job = server.JobFile(1);
  script.ChooseMenu({"File", "Print Without Preview"});
  // This printer leaves 12.7 mm at the bottom.
  Play(script.Click("Print Anyway")
           .Click("Print")
           .WaitUntil([=] { return std::filesystem::exists(job); }, "the job"));

  const PrintedSheet sheet(job);
  sheet.ExpectSize(297, 210);
  const auto green = testing::Each(testing::Lt(80));
  const auto white = testing::Each(testing::Gt(250));
  // These two points and the white ones below straddle the edges of the front: its top lies
  // between 155 and 156 mm, its left side between 111.4 and 112.5, its right between 202.4 and
  // 203.6. That is the lower right quarter of an upright A4 sheet.
  for (const auto& [down, across] : {std::pair(156.0, 112.5), std::pair(280.0, 202.4)})
    EXPECT_THAT(sheet.At(down, across), green);
  for (const auto& [down, across] :
       {std::pair(155.0, 150.0), std::pair(200.0, 111.4), std::pair(290.5, 150.0), std::pair(200.0, 203.6)})
    EXPECT_THAT(sheet.At(down, across), white);
  // Steps of 0.2 mm, some 225 points, are fine enough to meet the strokes of small letters.
  for (double across = 135; across < 180; across += 0.2)
    ASSERT_THAT(sheet.At(202, across), white) << "an empty window prints no prompt";
}

TEST_F(TemplatesTest, AnOrnamentTakesThePlaceOfTheLastOneAndIsUndone) {
  OpenTemplate(MonthCalendarFiles(ListCalendarDesigns(3, CalendarKind::kMonth).at(0).path,
                                  std::chrono::year(2028) / 2));
  // Counted after opening, so that the test does not depend on how the design is built.
  const int layers = Photo().ImageData()->CountLayers();
  const int target = Photo().ImageData()->GetTargetLayer();
  // The first round adds a layer and the second replaces it, so both must end with one more than
  // at the start. The red value tells which of the two drawings is showing.
  for (const std::string red : {"10", "20"}) {
    const auto file = PutDrawing("a.qn", "QN1 9 9\nrgb " + red + " 0 0\nm 0 9\nl 4 9\nl 0 5\nfill");
    ExpectUndoAndRedo("Decoration", script.Do([&] {
      PlaceTemplateFilesInLayer(*ActiveImageView(), {&file, 1}, "Ornament");
    }));
    EXPECT_EQ(Photo().GetMergedChannels()[0]->GetPixel({5, 5}), std::stoi(red));
    EXPECT_EQ(Photo().ImageData()->CountLayers(), layers + 1);
    EXPECT_EQ(Photo().ImageData()->GetTargetLayer(), target);
  }
}

TEST_F(TemplatesTest, APlaceForAPhotoFollowsTheSizeOfThePage) {
  // The place covers a quarter to three quarters of the height (24 and 72 of 96) and a sixth to
  // five sixths of the width (24 and 120 of 144). On 100 by 150 pixels that gives 25 to 75 down
  // and 25 to 125 across.
  OpenTemplate({{PutDrawing("a.qn",
                            "QN1 144 96\nwidth 0\nm 24 72\nl 120 72\nl 120 24\nl 24 24\nstroke\n"
                            "tag 0 <photo mask>")}});
  const auto place = [] { return GetPlacementRect(*Photo().ImageData()->GetLayerRef(1), Photo()); };
  ImageSize size = ImageSize::Of(Photo());
  size.pixels = {100, 150};
  Play(script.Do([&] { PostEvent(NewResizeCommand(Photo(), size)); }));
  EXPECT_EQ(place(), (LongRect{25, 25, 75, 125}));
  Play(script.Press(Key{'Z'}, kControl));
  EXPECT_EQ(place(), (LongRect{50, 50, 150, 250}));
}

TEST_F(TemplatesTest, TheSheetDialogStartsAtTheLabelsOwn) {
  OpenTemplate({{TemplateFolder() / "Labels/Jar.qn"}});
  // The clicks are queued before the dialog opens; Run then opens it, and they work it until it
  // closes.
  const auto choose = [&](Script& steps) {
    steps.Run([] { RunLabelSheetDialog(); });
    return GetPapers().Current() ? GetPapers().Current()->name : "none";
  };
  EXPECT_EQ(choose(script.Click("Choose")), "Round");
  // Nothing is played here: these steps wait for the next call of choose. A new kind of sheet
  // leaves nothing chosen, hence the grey button.
  script.Click("Kind of sheet")
      .Click("Cut by hand")
      .ExpectGreyed("Choose")
      .Click("Slip - 3 per sheet (90.00mm x 190.00mm)");
  EXPECT_EQ(choose(script.Click("Choose")), "Slip");
  EXPECT_EQ(choose(script.Click("Kind of sheet").Click("Plain paper").Click("Cancel")), "Slip");
  EXPECT_EQ(choose(script.Click("Kind of sheet").Click("Plain paper").Click("Choose")), "none");
}

TEST_F(TemplatesTest, AProjectTurnsThePaperForItselfAlone) {
  OpenTemplate({{TemplateFolder() / "Labels/Jar.qn"}});
  const PrinterChoice usual = {.orientation = PageOrientation::kLandscape, .isOrientationChosen = true};
  GetPrinters().chosen = usual;
  Play(script.ChooseMenu({"File", "Several on a Sheet"}).ExpectText("Labels Round").Click("Cancel"));
  EXPECT_EQ(GetPrinters().chosen, usual);
  Play(script.ChooseMenu({"File", "Several on a Sheet"})
           .Click("Print…")
           .ExpectText("Upright (portrait)")
           .Click("Cancel"));
  EXPECT_EQ(GetPrinters().chosen.orientation, PageOrientation::kLandscape);

  // The same the other way round, so that neither direction can pass just by being the usual one.
  OpenTemplate({{TemplateFolder() / "Cert/Laurel.qn"}});
  GetPrinters().chosen.orientation = PageOrientation::kPortrait;
  Play(script.ChooseMenu({"File", "Print Without Preview"})
           .ExpectText("Sideways (landscape)")
           .Click("Cancel"));
  EXPECT_EQ(GetPrinters().chosen.orientation, PageOrientation::kPortrait);
}

TEST_F(TemplatesTest, AProjectKeepsItsShapeAlsoWithTheTrimToolInHand) {
  OpenPhoto({"r"}, 50);
  ChooseTool("Trim");
  OpenTemplate({{TemplateFolder() / "Labels/Jar.qn"}});
  ASSERT_EQ(Tools().Current().Id(), ToolId::kCrop);
  EXPECT_FALSE(Tools().Current().IsEnabled());
  // The click is answered with a message and must leave the project as it was.
  ExpectNoChange(script.Click(InPhoto({9, 9})).ExpectText("keeps its shape").Click("OK"));
  Play(script.ChooseMenu({"File", "Close"}).Click("Don’t Save"));
  EXPECT_TRUE(Tools().Current().IsEnabled());
}

TEST_F(TemplatesTest, ThePreviewSpeaksOfFoldingOnlyWherePartOfItIsUpsideDown) {
  const std::string note = "once you fold the paper";
  OpenTemplate({{CardFolder(CardPurpose::kGreeting, CardKind::kTopFoldedOnce) / "Winter.qn"}});
  Play(script.Press(platform::KeyFor('p'), kControl).ExpectText(note).Click("Cancel"));
  OpenTemplate({{CardFolder(CardPurpose::kGreeting, CardKind::kWidePostcard) / "Greetings.qn"}});
  // The measurements are looked for first, so that the missing note is judged on a preview that
  // has been filled in.
  Play(script.Press(platform::KeyFor('p'), kControl)
           .ExpectText("The print measures")
           .ExpectNoText(note)
           .Click("Cancel"));
}

TEST_F(TemplatesTest, AMissingOrDamagedTemplateCostsOneAlert) {
  Start();
  for (const auto& [file, reason] : {std::pair(folder / "gone.qn", "is missing"),
                                     std::pair(PutDrawing("cut.qn", "QN1 9 9\nm 0"), "is damaged")}) {
    // Opening is posted, so this step is over before the alert comes up and the next ones can read
    // and close it. The path is copied because the call runs later.
    script.Do([file] { platform::Post([file] { OpenTemplateProject({{file}}); }); });
    Play(script.ExpectText("Could not open the template").ExpectText(reason).Click("OK"));
    EXPECT_FALSE(ActiveImageView());
  }
  // Two bad files, two alerts: one for each.
  EXPECT_EQ(reportedAlerts.size(), 2u);
}

}  // namespace
