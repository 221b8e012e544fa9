// The column, the strip and the activities, as a new user meets them.

#include "app/testing/editor_fixture.h"
#include "codes/product/buttons.h"
#include "codes/product/tips.h"
#include "commands/layers/layer_commands.h"
#include "document/formats/format_list.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "formats/testing/photo_files.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/file_replacement.h"
#include "foundation/files/paths.h"
#include "framework/palettes/palette_manager.h"
#include "framework/windows/window_list.h"
#include "product/controller/button_commands.h"
#include "product/controller/photo_operations.h"
#include "product/controller/product_app.h"
#include "product/controller/product_hooks.h"
#include "product/controls/section_column.h"
#include "product/controls/strip.h"
#include "product/hold/hold_folder.h"
#include "testing/printers.h"

namespace {

class GuidedFace : public EditorFixture {
protected:
  // Set in the constructor, so that it holds before any test calls Begin, and again when a test
  // begins a second time.
  GuidedFace() { startsWithFullMenus = false; }

  // Tips are noted instead of shown.
  void Begin(std::vector<std::string> arguments = {}) {
    Start(std::move(arguments));
    // The hook returns true to say that the tip has been dealt with, so none opens a window that
    // the scripts would have to close.
    GetProductHooks().showTip = [this](TipNumber tip) { return tips.push_back(tip), true; };
    Settle();
  }

  static platform::Spot Section(const std::string& name) { return platform::Named(name, "Sections"); }
  static platform::Spot InStrip(const std::string& name) { return platform::Named(name, "Guide"); }

  // "Turn* Trim Light-": the current one, and one that refuses a click.
  static std::string StateOfTabs() {
    // The star goes before the minus: a tab that is checked gets only the star, even if it is
    // disabled as well.
    std::string text;
    for (const auto& [tab, help] : ProductApp().Strip().Tabs().Buttons())
      text += (text.empty() ? "" : " ") + tab.name + (tab.checked ? "*" : tab.enabled ? "" : "-");
    return text;
  }

  // Empty when no section is open, which the tests use to see that one has closed.
  static std::string LitSection() {
    for (const auto& [section, help] : ProductApp().Column().Buttons().Buttons()) {
      if (section.checked) return section.name;
    }
    return "";
  }

  // The Layers menu stands only in the full menu bar, so its presence tells the two bars apart.
  static bool HasFullMenus() {
    return std::ranges::count(Application().Menus().Bar(), "&Layers", &platform::Menu::title) == 1;
  }

  static void AddLayerToPhoto() {
    PostEvent(NewAddLayerCommand(*ActiveImageView()));
    // The command is only posted above; without settling, the layer would not be there yet when
    // the test goes on.
    Settle();
  }

  std::vector<TipNumber> tips;
};

TEST_F(GuidedFace, APhotoIsOpenedTurnedTrimmedFixedAndSavedWithoutTheMenus) {
  const std::vector<uint8_t> original = jpeg::Encode(jpeg::MakePhoto(300, 200));
  ReplaceFileContents(home.Path() / "beach.jpg", original);
  Begin();
  Script script;
  script.ExpectText("What would you like to do?").Click("Open or scan a photo").Click(InStrip("Open"));
  Play(script.Type((home.Path() / "beach.jpg").string() + "\n").ExpectText("beach.jpg"));
  EXPECT_TRUE(WorkAreaBounds().ContainsRect(ActiveDocumentWindow()->GetFrame()));

  Play(script.Click(Section("Tools")).Click("Turn left"));
  // Sizes are vertical first. The photo is 300 wide and 200 high, so after a quarter turn it is
  // 300 high and 200 wide.
  EXPECT_EQ(Photo().GetBounds().Size(), (LongPoint{300, 200}));
  Play(script.Click("Trim").Drag(InPhoto({50, 40}), InPhoto({250, 140})).Click("Trim"));
  // Both ends of the drag belong to the frame: 250 - 50 + 1 = 201 and 140 - 40 + 1 = 101.
  EXPECT_EQ(Photo().GetBounds().Size(), (LongPoint{201, 101}));
  Play(script.Click("Fix automatically").ExpectEnabled({"Edit", "Undo Automatic Correction"}));
  // The list must match exactly, so this also shows that no other tip came up on the way and that
  // none came twice.
  EXPECT_THAT(tips, testing::ElementsAre(kTipTrim, kTipCorrected));

  script.Click(Section("Print & share"))
      .Click("Save as JPEG")
      .ExpectText("beach copy.jpg")
      .Press(Key::kReturn);
  Play(script.ExpectText("A JPEG file is small").Press(Key::kReturn).ExpectText("“beach copy.jpg” is saved"));
  EXPECT_TRUE(FileExistsAsFile(home.Path() / "beach copy.jpg"));
  // The whole path ends in a new file, while the one that was opened keeps its bytes.
  EXPECT_EQ(ReadFileContents(home.Path() / "beach.jpg"), original);
}

TEST_F(GuidedFace, APhotoStaysInSightWhenTheFrameShrinksAndIsBackWhenThereIsRoom) {
  Begin();
  Play(Script().ResizeFrame({900, 1500}));
  // Three squares by two at 250 pixels each make a photo 750 wide and 500 high.
  OpenPhoto({"rgb", "bgr"}, 250);
  ActiveDocumentWindow()->SetLocation({60, 250});
  const LongRect place = ActiveDocumentWindow()->GetFrame();
  // In a frame 1300 wide the window can be moved into sight at full size; at 900 the photo has to
  // be shown smaller as well. The rounds build on each other, the frame shrinking twice.
  for (const auto& [width, magnification] : {std::pair{1300, 1}, std::pair{900, -2}}) {
    Play(Script().ResizeFrame({900, width}));
    Settle();
    EXPECT_TRUE(GetDocumentArea().ContainsRect(ActiveDocumentWindow()->GetFrame())) << width;
    EXPECT_EQ(ActiveImageView()->GetVisibleRect(), ActiveImageView()->GetExtent());
    EXPECT_EQ(ActiveImageView()->Magnification(), magnification);
  }
  using enum platform::FrameLayout;
  // Going to full screen and back must not make the program forget the place from before the
  // shrinking.
  for (const auto layout : {kFullScreen, kWindow}) {
    Application().Frame().SetFrameLayout(layout);
    Settle();
  }
  Play(Script().ResizeFrame({900, 1500}));
  Settle();
  // Both the place and the magnification return, though they were changed in separate steps.
  EXPECT_EQ(ActiveDocumentWindow()->GetFrame(), place);
  EXPECT_EQ(ActiveImageView()->Magnification(), 1);
}

TEST_F(GuidedFace, ASectionOpensClosesAndRemembersItsTabAndTheToolsBringTheFullMenus) {
  Begin();
  EXPECT_FALSE(HasFullMenus());
  Script script;
  Play(script.Click(Section("Tools")).Click(InStrip("Effects")).ExpectText("Pencil sketch"));
  EXPECT_EQ(LitSection(), "Tools");
  // Closing the section and opening its tab from the first page leads to the full menus, and Short
  // Menus is greyed as long as the tools need them.
  Play(script.Click(InStrip("Close")).Click(InStrip("Shape")).ExpectGreyed({"View", "Short Menus"}));
  EXPECT_TRUE(HasFullMenus());
  // A click on the section that is lit closes it, and the short menus return with it.
  Play(script.Click(Section("Tools")).ExpectText("What would you like to do?"));
  EXPECT_EQ(LitSection(), "");
  EXPECT_FALSE(HasFullMenus());
  // The section was left at Shape, so it opens there and not at its first tab.
  Play(script.Click(Section("Tools")).ExpectChecked("Shape"));

  Play(script.Click(Section("Help")).Click(InStrip("Layers")).ExpectText("clear sheets"));
  EXPECT_EQ(StateOfTabs(), "Layers* Close");
  // Chosen by the user, the full menus outlast a restart, unlike those that the tools bring along.
  Play(script.ChooseMenu({"View", "Full Menus"}));
  End();
  Begin();
  EXPECT_TRUE(HasFullMenus());
}

TEST_F(GuidedFace, AButtonSaysWhatItDoesAndWhatItLacks) {
  Begin();
  Script script;
  script.Click(Section("Tools")).MoveTo(InStrip("Turn left")).ExpectText("a quarter turn anticlockwise");
  script.ExpectGreyed("Undo").Click("Turn left").ExpectText("No photo is open").Click("OK");
  Play(script.Click(Section("Improve")).Click("Fix automatically"));
  // Of the two presses without a photo, the first is answered by an alert and the second by a tip,
  // so the list holds a single entry.
  EXPECT_THAT(tips, testing::ElementsAre(kTipNoPhoto));

  OpenPhoto({"rg", "b."});
  script.Click(Section("Tools"))
      .Click(InStrip("Select"))
      .Click("Swap")
      .ExpectText("Select a part")
      .Click("OK");
  // Swapping a selection of everything would leave nothing selected, so the button gives that as
  // its reason.
  script.Click("Everything").Click("Swap").ExpectText("The whole photo is selected").Click("OK");
  // Pressing on one button and letting go over another must trigger neither of them.
  ExpectNoChange(script.Click("Nothing")
                     .Click(InStrip("Turn"))
                     .MouseDown(InStrip("Mirror"))
                     .MoveTo(InStrip("Flip over"))
                     .MouseUp());
}

TEST_F(GuidedFace, ADoubleClickCountsTwiceOnlyOnAButtonThatStays) {
  Begin();
  OpenPhoto({"rg", "b."});
  // The first click on "Turn or trim it" replaces the page, and the second must not hit what now
  // lies there. "Turn left" stays in place and acts twice, so the photo ends up turned by half:
  // "rg", "b." becomes ".b", "gr".
  Play(Script().DoubleClick(InStrip("Turn or trim it")).DoubleClick(InStrip("Turn left")));
  ExpectPhoto({".b", "gr"});
  Play(Script().DoubleClick(Section("Help")));
  // Had the second click counted, it would have closed the section again.
  EXPECT_EQ(LitSection(), "Help");
}

TEST_F(GuidedFace, TheKeyboardReachesEveryButton) {
  Begin();
  OpenPhoto({"rg", "b."});
  Script script;
  // Alt and a digit moves the keyboard to a section, Tab goes on to the next button and Return
  // presses it: here a quarter turn clockwise.
  Play(script.Press(platform::KeyFor('3'), kAlt).Press(Key::kTab).Press(Key::kReturn));
  ExpectPhoto({"br", ".g"});
  Play(script.Press(platform::KeyFor('0'), kAlt).Type("u").Press(Key::kSpace));
  ExpectPhoto({"rg", "b."});
  // Escape gives the keyboard back, so the Return after it presses no button.
  ExpectNoChange(script.Press(platform::KeyFor('0'), kAlt).Press(Key::kEscape).Press(Key::kReturn));
  Play(script.Press(Key::kTab).Press(Key::kTab).Press(Key::kReturn));
  ExpectPhoto({"br", ".g"});

  script.Press(platform::KeyFor('2'), kAlt)
      .Type("t")
      .Press(Key::kReturn)
      .ExpectText("give it the look and size");
  // The letter picks the Turn tab; the two Returns open it and press its first button, which
  // undoes the clockwise turn with an anticlockwise one.
  Play(script.Type("t").Press(Key::kReturn).Press(Key::kReturn));
  ExpectPhoto({"rg", "b."});
}

TEST_F(GuidedFace, AnActivityGoesStepByStepAndDoneEndsItAnywhere) {
  Begin();
  OpenPhoto({"rgb", "k.y"}, 50);
  Script script;
  Play(script.Click(Section("Improve")).Click("Turn, trim and fix").ExpectText("give it the look and size"));
  // A minus marks the steps that cannot be reached yet: from the first page only the next one,
  // Turn, is open.
  EXPECT_EQ(StateOfTabs(), "Get it ready* Turn Trim- Light- Colours- Size- Done");
  Play(script.Click("Turn").Click("Turn right").Click("Trim").ExpectGreyed("Drop frame"));
  // Once left, the first page is closed for good, while the steps already taken and the next one
  // can be chosen.
  EXPECT_EQ(StateOfTabs(), "Get it ready- Turn Trim* Light Colours- Size- Done");
  ExpectPhoto({"kr", ".g", "yb"});

  script.Click("Draw frame").Drag(InPhoto({0, 0}), InPhoto({100, 50})).ExpectEnabled("Drop frame");
  // Leaving the page with a frame still drawn drops the frame and does not trim.
  ExpectNoChange(script.Click("Light").Click("Trim").ExpectGreyed("Drop frame"));
  Play(script.Click("Draw frame").Drag(InPhoto({0, 0}), InPhoto({100, 50})).Click("Trim"));
  // The squares are 50 pixels wide, so a frame 100 high and 50 wide keeps the upper two of the
  // left column: "k" and ".".
  ExpectPhoto({"k", "."});
  EXPECT_THAT(tips, testing::IsEmpty());

  // During the activity other photos cannot be opened, and leaving for a section asks first, since
  // that would end it.
  script.ExpectGreyed({"File", "Open"}).Click(Section("Tools")).ExpectText("Finish this activity?");
  Play(script.Click("Carry on")
           .ChooseMenu({"Edit", "Select All"})
           .Click("Done")
           .ExpectEnabled({"File", "Open"}));
  EXPECT_EQ(LitSection(), "Improve");
  // Done also removes the selection made on the way, so it does not linger for later commands.
  EXPECT_FALSE(Photo().Selection().HasSelection());

  // On the first page nothing has been begun, so leaving it asks no question; from a later step it
  // does, as the next line shows.
  Play(script.Click("Turn, trim and fix").Click(Section("Improve")).ExpectText("Try a quick fix"));
  Play(script.Click("Turn, trim and fix").Click("Turn").Click(Section("Help")).Click("Finish"));
  EXPECT_EQ(LitSection(), "Help");
  EXPECT_FALSE(ProductApp().CurrentActivity());
}

TEST_F(GuidedFace, ThePointerDragsTheSelectedPartDuringAnActivity) {
  Begin();
  OpenPhoto({"rgb"}, 50);
  // Selects the first square and drags it one square, 50 pixels, to the right.
  const auto drag = [&] {
    Photo().Selection().SetSelection(NewConstantPixelBuffer({0, 0, 50, 50}, 8, 255));
    Play(Script().Drag(InPhoto({25, 25}), InPhoto({25, 75})));
  };
  drag();
  // Outside an activity the same drag leaves the pixels alone.
  ExpectPhoto({"rgb"});
  Play(Script().Click(Section("Improve")).Click("Turn, trim and fix").Click("Turn"));
  drag();
  // Here the red square moves over the green one and leaves the background where it was.
  ExpectPhoto({".rb"});
}

TEST_F(GuidedFace, LeavingTheFirstPagePutsOtherPhotosAwayAndLosesNothing) {
  Begin();
  // Three photos for three cases: one changed, one untouched, and one with a second layer that the
  // activity will merge.
  OpenPhoto({"r"}).Safety().Change();
  OpenPhoto({"g"});
  OpenPhoto({"b"});
  AddLayerToPhoto();

  Script script;
  script.Click(Section("Improve")).Click("Red eyes").Click("Eyes");
  // Escape at the question cancels the whole step: all windows and both layers are still there,
  // and the first page stays.
  Play(script.ExpectText("Keep your changes to “Photo 1”?").Press(Key::kEscape).ExpectChecked("Red eyes"));
  EXPECT_EQ(DocumentWindows().size(), 3u);
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 2);

  Play(script.Click("Eyes")
           .Click("Put in the Tray")
           .ExpectText("Keep a copy of “Photo 3” as it is?")
           .Click("Put in the Tray")
           .ExpectChecked("Eyes"));
  EXPECT_EQ(DocumentWindows().size(), 1u);
  std::vector<int> heldLayers;
  // The global OpenPhoto only reads a file, whereas the fixture's own opens it in a window.
  for (const auto& file : ListFolder(HoldFolder()))
    heldLayers.push_back(::OpenPhoto(file)->ImageData()->CountLayers());
  // Two files are held: the changed photo with its one layer, and the current one with both layers
  // from before the merge. The untouched photo is closed without a copy.
  EXPECT_THAT(heldLayers, testing::UnorderedElementsAre(1, 2));
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 1);
  ExpectPhoto({"b"});
  EXPECT_THAT(tips, testing::ElementsAre(kTipOthersClosed));
}

TEST_F(GuidedFace, RedEyesMendsOnlyTheEyeThatIsSelected) {
  Begin();
  Sketch face(21, std::string(41, '+'));
  for (const int eye : {10, 30}) {
    for (int v = -4; v <= 4; ++v) {
      // The limit of 17 gives a round spot: an offset of 4 and 1 makes 16 + 1 = 17 and is red, one
      // of 4 and 2 makes 20 and is not.
      for (int h = -4; h <= 4; ++h) face[10 + v][eye + h] = v * v + h * h <= 17 ? 'r' : '+';
    }
  }
  OpenPhoto(face, 3);
  Script script;
  ExpectNoChange(
      script.Click(Section("Improve")).Click("Red eyes").Click("Eyes").Click("Remove").Click("Remove red"));
  EXPECT_THAT(tips, testing::ElementsAre(kTipSelectFirst));

  // Each cell is 3 pixels wide. The left eye covers the columns 18 to 44 and lies within the oval
  // from 10 to 53; the right one begins at 78 and stays outside.
  script.Click("Eyes").Click("Oval").ExpectChecked("Oval").Drag(InPhoto({10, 10}), InPhoto({53, 53}));
  const auto removingStandsOut = [] {
    return ProductApp().Strip().Panel().ShownPage().buttons.front().standsOut;
  };
  Play(script.Click("Remove").Click("Remove red").ExpectText("Sensitivity").Press(Key::kEscape));
  // Cancelling the dialog does not count as having done the step, so the button still stands out.
  EXPECT_TRUE(removingStandsOut());
  Play(script.Click("Remove red").ExpectText("Sensitivity").Press(Key::kReturn));
  EXPECT_FALSE(removingStandsOut());
  Play(script.Click("Done"));
  EXPECT_NE(SketchOf(Photo(), 3)[10][10], 'r');
  EXPECT_EQ(SketchOf(Photo(), 3)[10][30], 'r');
}

TEST_F(GuidedFace, AJpegOpensUnchangedUnderItsNameAndItsFirstSaveAsks) {
  const std::filesystem::path beach = home.Path() / "beach.jpg";
  const std::vector<uint8_t> original = jpeg::Encode(jpeg::MakePhoto(60, 40));
  ReplaceFileContents(beach, original);
  // The same file is named twice on purpose: it must open in one window only.
  Begin({"beach.jpg", "beach.jpg"});
  EXPECT_EQ(DocumentWindows().size(), 1u);
  EXPECT_EQ(Photo().GetTitle(), "beach.jpg");
  EXPECT_FALSE(Photo().NeedsSaving());

  Script script;
  script.ChooseMenu({"Orientation", "Turn Left"}).ChooseMenu({"File", "Revert"}).Click("Revert");
  // Reverting leaves nothing to undo and nothing more to revert.
  Play(script.ExpectGreyed({"Edit", "Undo"}).ExpectGreyed({"File", "Revert"}));
  EXPECT_EQ(Photo().GetBounds().Size(), (LongPoint{40, 60}));
  EXPECT_FALSE(Photo().NeedsSaving());

  script.ChooseMenu({"Orientation", "Turn Left"}).ChooseMenu({"File", "Save"});
  // The first Cancel answers the question about replacing, the second closes the dialog for the
  // name. Until Replace is chosen, the file must not be touched.
  Play(script.ExpectText("beach.jpg")
           .Press(Key::kReturn)
           .ExpectText("Replace")
           .Click("Cancel")
           .Click("Cancel"));
  EXPECT_EQ(ReadFileContents(beach), original);

  script.ChooseMenu({"File", "Save"}).Press(Key::kReturn).Click("Replace").ExpectText("A JPEG file is small");
  Play(script.Press(Key::kReturn).ExpectGreyed({"File", "Save"}));
  EXPECT_NE(ReadFileContents(beach), original);
  EXPECT_TRUE(Photo().IsForFile(beach));
}

TEST_F(GuidedFace, OnlyAFileOfOursThatIsRgbAlreadyKeepsItsFile) {
  // keepsFile is false unless given, so the first layout is the only one that is expected to stay
  // with its file.
  const struct {
    ChannelLayout layout;
    bool keepsFile = false;
  } cases[] = {
      {{ImageMode::kRGB, 8, 3}, true}, {{ImageMode::kRGB, 16, 3}},    {{ImageMode::kGreyscale, 16, 1}},
      {{ImageMode::kBitmap, 1, 1}},    {{ImageMode::kCMYK, 8, 4}},    {{ImageMode::kIndexed, 8, 1}},
      {{ImageMode::kLab, 8, 3}},       {{ImageMode::kDuotone, 8, 1}}, {{ImageMode::kMultichannel, 8, 2}}};
  Begin();
  for (const auto& [layout, keepsFile] : cases) {
    SCOPED_TRACE(testing::Message() << int(layout.mode) << " with " << layout.depth << " bits");
    const std::filesystem::path path = home.Path() / "old photo";
    TImageDocument written;
    written.SetFormat({20, 30}, layout, kErrProgramError);
    written.AllocateChannels();
    written.FillChannels();
    written.GetFileHandler().SaveTo(path, GetFileFormatAt(kNativeFormatId)->CloneFormat(), SaveKind::kCopy);

    // Hands the file to the running program, as a second start of it would do.
    program->TakeOver({home.Path(), {"old photo"}});
    Settle();
    EXPECT_EQ(Photo().Mode(), ImageMode::kRGB);
    EXPECT_EQ(Photo().Depth(), 8);
    EXPECT_EQ(Photo().IsForFile(path), keepsFile);
    EXPECT_FALSE(Photo().NeedsSaving());

    Play(Script().ChooseMenu({"Orientation", "Turn Left"}).ChooseMenu({"File", "Revert"}).Click("Revert"));
    EXPECT_EQ(Photo().GetBounds().Size(), (LongPoint{20, 30}));
    // Reverting goes through the same conversion as opening, so the photo must not come back in
    // the mode of its file.
    EXPECT_EQ(Photo().Mode(), ImageMode::kRGB);
    EXPECT_EQ(Photo().IsForFile(path), keepsFile);
    // Every round writes to the same path, so the photo has to be closed before the next file is
    // opened under that name.
    Play(Script().ChooseMenu({"File", "Close"}));
  }
}

TEST_F(GuidedFace, AFileWithAHundredLayersOpensMergedAndIsLeftAsItIs) {
  const std::filesystem::path path = home.Path() / "pile";
  Begin();
  TImageDocument& pile = OpenPhoto({"rg"}, 2);
  // The photo has one layer to begin with, so the 99 added here make a hundred.
  for (int layer = 1; layer < 100; ++layer) AddNoiseLayer(pile, layer);
  pile.GetFileHandler().SaveTo(path, GetFileFormatAt(kNativeFormatId)->CloneFormat(), SaveKind::kCopy);
  pile.CloseUnasked();

  Script script;
  // Run as a step of the script, because the alert that it brings up has to be answered by the
  // steps after it.
  script.Do([&] { program->TakeOver({home.Path(), {"pile"}}); });
  Play(script.ExpectText("This photo has too many layers.").Click("OK"));
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 1);
  // Cut off from its file, the merged photo cannot be saved over the hundred layers without
  // asking.
  EXPECT_FALSE(Photo().IsForFile(path));
  EXPECT_FALSE(Photo().NeedsSaving());
}

TEST_F(GuidedFace, AGreyCopyAndOneWithFewColoursLeaveThePhotoAsItIs) {
  Begin();
  OpenPhoto({"rg", "b."})
      .GetFileHandler()
      .SaveTo(home.Path() / "flag.png", FileFormatForName("flag.png")->CloneFormat(), SaveKind::kSaveAs);
  // Added after saving, so the photo has a layer that its file lacks; both exports must leave that
  // layer and the unsaved change in place.
  AddLayerToPhoto();
  Script script;
  script.ChooseMenu({"File", "Export", "Grey Copy"}).ExpectText("flag copy.png").Press(Key::kReturn);
  script.ChooseMenu({"File", "Export", "256-Colour Copy"}).Click("As usual");
  ExpectNoChange(script.Press(Key::kReturn));
  // The names come from the photo's own: the grey copy stays a PNG and takes "copy" into its name,
  // while the one with few colours becomes a BMP.
  EXPECT_EQ(::OpenPhoto(home.Path() / "flag copy.png")->Mode(), ImageMode::kGreyscale);
  EXPECT_EQ(::OpenPhoto(home.Path() / "flag.bmp")->Mode(), ImageMode::kIndexed);
}

TEST_F(GuidedFace, TheOperationsOfActivitiesOnLayersAndSizes) {
  Begin();
  OpenPhoto({"rg", "b."}, 150).SetResolution(IntToFixed(216));
  TImageView& view = *ActiveImageView();
  ResizeForScreen(view);
  // Two squares of 150 pixels make 300, and at a resolution of 216 these come down to 100.
  EXPECT_EQ(Photo().GetBounds().Size(), (LongPoint{100, 100}));

  const std::string longName(40, 'a');
  for (const std::string& name : {longName, std::string("Drawing"), std::string(40, 'A')})
    EXPECT_TRUE(EnsureWorkingLayer(view, name));
  // The third name finds the first one's layer again: names are cut to 31 characters and compared
  // without regard to case. With the original layer that makes three, and the found one becomes
  // the target.
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 3);
  EXPECT_EQ(Photo().ImageData()->GetLayerName(Photo().ImageData()->GetTargetLayer()), std::string(31, 'a'));
}

TEST_F(GuidedFace, AButtonSaysThatItsLayerIsHidden) {
  Begin();
  OpenPhoto({"rg"}, 40);
  // The new layer is the one being worked on, and it is hidden before the button is pressed. The
  // selection below rules out a missing selection as the reason.
  AddSolidLayer(Photo(), 0, {0, 0, 40, 40}).visible = false;
  Photo().Selection().SetSelection(NewConstantPixelBuffer({5, 5, 25, 35}, 8, 255));
  Play(Script().Do([] { PerformButton(kButtonDelete); }).ExpectText("working on is hidden").Click("OK"));
}

}  // namespace
