/*
 * Plays scripted clicks, drags and keys against the sample panels and checks where palettes end
 * up, which page is in front and which window gets the keys. The fixture installs the sample
 * panels and shows two of them, so each test starts from the same layout. Store and Restart
 * together imitate leaving the program and starting it again, with the stored bytes in between
 * open to damage. Expected places are mostly derived from outlines measured in the test itself.
 */
#include <gtest/gtest.h>

#include "framework/application/framework_classes.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "framework/palettes/float_palette.h"
#include "framework/palettes/palette_manager.h"
#include "framework/palettes/testing/sample_panels.h"
#include "framework/palettes/thumbnail_size.h"
#include "framework/testing/application_fixture.h"
#include "framework/views/scroller.h"
#include "platform/image.h"
#include "resource_compiler/testing/test_resources.h"

namespace {

using platform::Key;
using platform::Script;
using platform::Spot;

constexpr platform::Modifiers kControl{.control = true};
constexpr Key kToPalettes = platform::KeyFor('j');

// Stands in for a photo: a document window that counts the key presses that reach it and then
// passes each event on. Comparing the count with the keys typed shows which of them went to a
// palette instead.
class TKeyCountingWindow : public TWindow {
public:
  TKeyCountingWindow() : TWindow({.kind = platform::WindowKind::kDocument}, {200, 200}) {}

  int keys = 0;

protected:
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override {
    if (number == kEventKeyDown) ++keys;
    TWindow::DoEvent(number, source, event);
  }
};

class PalettesTest : public ApplicationFixture {
protected:
  // Rows shares its palette with Also, while Fields has one of its own. Settle lets the pending
  // work finish before a test measures anything.
  PalettesTest() {
    Install({InstallSamplePanels});
    Rows().ShowPanel();
    Fields().ShowPanel();
    Settle();
  }

  // Looked up by code at each call, so that no reference is held across a Restart.
  static TPalettePanel& Rows() { return *Palettes().FindPanelById("rows"_code); }
  static TPalettePanel& Also() { return *Palettes().FindPanelById("also"_code); }
  static TPalettePanel& Fields() { return *Palettes().FindPanelById("form"_code); }
  static TSampleListView& List() { return Rows().RequireSubView<TSampleListView>("list"_code); }

  // A height of 9 is the middle of the bare title, which is 18 high; h picks a tab or the empty
  // part.
  static LongPoint InTitle(const TPalettePanel& panel, int32_t h) {
    return panel.Palette()->LocalToScreenPoint({9, h});
  }
  // Gives a screen point for the scroll position at the time of the call; scrolling later does not
  // move it along.
  static LongPoint InRow(int row, int32_t v = 20, int32_t h = 120) {
    return List().LocalToScreenPoint({List().RowRect(row).top + v, h});
  }
  // Puts order and visibility into one string, with a plus for a shown row and a minus for a
  // hidden one.
  static std::string RowNames() {
    std::string names;
    for (const auto& row : List().rows) names += (row.shown ? "+" : "-") + row.name;
    return names;
  }

  using Stored = std::map<FourCharCode, std::vector<uint8_t>>;

  // Writes each panel's section into bytes of its own, keyed by the panel's identifier, which is
  // also the code of its section.
  static Stored Store() {
    Stored stored;
    for (const TPalettePanel* panel : Palettes().Panels()) {
      TByteWriter writer(stored[panel->Identifier()]);
      GetFeatures().SectionWithCode(panel->Identifier()).Write(writer);
    }
    return stored;
  }

  // The sections are read after the panels are installed, since it is the installed features that
  // are asked for them, and before Start, so that the start finds the stored state.
  static void Restart(const Stored& stored) {
    Features& features = GetFeatures();
    features.End();
    RegisterFrameworkClasses();
    InstallSamplePanels(features);
    features.LoadPreferences({});
    for (const auto& [code, bytes] : stored) {
      TByteReader reader(bytes);
      features.SectionWithCode(code).ReadFrom(&reader, 1);
    }
    features.Start();
    Settle();
  }

  // As a member it is built before the body of the constructor, which needs the resources to
  // install and show the panels.
  TestResources resources{kSamplePanelResources};
};

TEST_F(PalettesTest, TheCommandAndTheButtonsShowHideAndCollapse) {
  EXPECT_FALSE(Rows().Palette()->Outline().Overlaps(Fields().Palette()->Outline()));
  EXPECT_LE(GetDocumentArea().right, Rows().Palette()->Outline().left);
  const LongRect open = Rows().Palette()->Outline();

  Play(Script().Click("Collapse Layers"));
  // Folding keeps the top left corner and the width, and leaves a height of 30.
  EXPECT_EQ(Rows().Palette()->Outline(), LongRect::At(open.TopLeft(), {30, open.Width()}));
  Play(Script().Click("Close Layers"));
  EXPECT_FALSE(Rows().IsPanelShown());
  application.DispatchMenuCommand(kCmdShowSampleRows);
  // The palette was folded when it was closed, but ShowPanel opens a collapsed one, so the full
  // outline is back.
  EXPECT_EQ(Rows().Palette()->Outline(), open);

  Play(Script().Click("Layers menu").ChooseMenu({"Add a Row"}).Click("Channels"));
  EXPECT_EQ(List().rows.size(), 4u);
  EXPECT_TRUE(Also().IsPanelShown());
  // With Channels in front, Rows counts as not shown: the first command brings it forward and just
  // the second one hides it.
  application.DispatchMenuCommand(kCmdShowSampleRows);
  EXPECT_TRUE(Rows().IsPanelShown());
  application.DispatchMenuCommand(kCmdShowSampleRows);
  EXPECT_FALSE(Rows().Palette()->IsShown());
}

TEST_F(PalettesTest, AButtonThatIsGreyedOrEnabledIsDrawnAgain) {
  List().canDelete = true;
  InvalidateMenuState();
  Settle();
  platform::Window& window = Rows().Palette()->PlatformWindow();
  const platform::Image shown = window.Content();
  // Redraws the whole window and compares it with what was there. A button whose state changed
  // without being invalidated would make the two pictures differ.
  window.Invalidate(Region(LongRect::OfSize(window.Size())));
  window.UpdateNow();
  EXPECT_TRUE(std::ranges::equal(shown.Pixels(), window.Content().Pixels()));
}

TEST_F(PalettesTest, ADraggedPaletteSnapsAndStaysInReach) {
  const LongRect other = Rows().Palette()->Outline();
  TFloatPalette& palette = *Fields().Palette();
  // Both edges are 3 away from where they should snap: the top is 3 too low, and the right edge
  // lies 4 before the other palette instead of 1.
  const LongPoint beside = LongPoint{other.top + 3, other.left - palette.Outline().Width() - 4};
  const LongPoint grip = InTitle(Fields(), 100);
  Play(Script().Drag(grip, grip + beside - palette.Outline().TopLeft()));
  EXPECT_EQ(palette.Outline().top, other.top);
  EXPECT_EQ(palette.Outline().right, other.left - 1);

  // A point 2 above the title is on the window's own top border, which has to drag the palette as
  // well.
  const LongPoint rim = palette.LocalToScreenPoint({-2, 100});
  Play(Script().Drag(rim, rim + LongPoint{2000, -2000}));
  EXPECT_EQ(palette.Outline().left, 0);
  EXPECT_EQ(palette.Outline().bottom, WorkAreaBounds().bottom);
}

TEST_F(PalettesTest, PagesAreTornOffAndJoined) {
  const LongPoint tab = InTitle(Rows(), 20);
  // The move is far beyond the slack of 10, so the press tears the page off instead of selecting
  // it.
  Play(Script().Drag(tab, tab + LongPoint{60, -300}));
  EXPECT_NE(Rows().Palette(), Also().Palette());
  EXPECT_TRUE(Rows().IsPanelShown() && Also().IsPanelShown());

  Play(Script().Drag(InTitle(Fields(), 20), InTitle(Rows(), 100)));
  EXPECT_EQ(Fields().Palette(), Rows().Palette());
  EXPECT_TRUE(Fields().IsPanelShown());
  EXPECT_EQ(Palettes().ShownPalettes().size(), 2u);

  // Brings back the first grouping: Rows with Also, and Fields apart.
  Palettes().ResetPaletteLocations();
  EXPECT_EQ(Rows().Palette(), Also().Palette());
  EXPECT_NE(Fields().Palette(), Rows().Palette());
  EXPECT_TRUE(Fields().IsPanelShown());
}

TEST_F(PalettesTest, AllComesBackAfterARestartAlsoInASmallerFrame) {
  // Lies 3 below the content, on the lower border, so that the drag makes the palette 50 higher.
  const LongPoint corner =
      Rows().Palette()->LocalToScreenPoint(Rows().Palette()->Size() + LongPoint{3, -100});
  Play(Script().Drag(corner, corner + LongPoint{50, 0}));
  EXPECT_EQ(Rows().Size().v, Rows().GetStandardSize().v + 50);
  Palettes().MovePage(Also(), *Fields().Palette());
  Fields().Palette()->SelectPanel(Also());
  Fields().Palette()->Zoom(PaletteZoom::kTitleOnly);
  Fields().Palette()->MoveOutlineTo({450, 400});
  // Finds the palettes anew at each call, so the same lambda serves before and after a restart.
  const auto outlines = [] { return std::pair(Rows().Palette()->Outline(), Also().Palette()->Outline()); };
  const auto before = outlines();
  const Stored stored = Store();

  Restart(stored);
  EXPECT_EQ(outlines(), before);
  EXPECT_EQ(Fields().Palette(), Also().Palette());
  EXPECT_TRUE(Rows().IsPanelShown() && Also().IsPanelShown());

  const LongPoint size = frame.Bounds().Size();
  Play(Script().ResizeFrame({420, 640}));
  // The same bytes are read in a smaller frame, where the palettes must be brought into the work
  // area. Once the frame has its old size again, the old outlines must return, so the squeezed
  // places must not replace the remembered ones.
  Restart(stored);
  for (const TFloatPalette* palette : Palettes().ShownPalettes()) {
    EXPECT_TRUE(WorkAreaBounds().ContainsRect(palette->Outline()));
  }
  Play(Script().ResizeFrame(size));
  EXPECT_EQ(outlines(), before);
}

TEST_F(PalettesTest, DamagedStateCostsOnlyItsOwnPanel) {
  const Stored sound = Store();
  // Damages one position in each round, on a fresh copy. At 3, 7, 11 and so on the bytes are cut
  // off there; elsewhere the lower seven bits of one byte are flipped. Whatever comes of it,
  // Fields must still appear, Rows must open within the work area, and no alert may be reported.
  for (size_t at = 0; at < sound.at("rows"_code).size(); ++at) {
    Stored stored = sound;
    std::vector<uint8_t>& bytes = stored["rows"_code];
    at % 4 == 3 ? bytes.resize(at) : void(bytes[at] ^= 0x7f);
    Restart(stored);
    EXPECT_TRUE(Fields().IsPanelShown()) << at;
    Rows().ShowPanel();
    EXPECT_TRUE(WorkAreaBounds().ContainsRect(Rows().Palette()->Outline())) << at;
  }
  EXPECT_TRUE(reportedAlerts.empty());
}

TEST_F(PalettesTest, OnlyAFieldTakesTheKeysFromThePhoto) {
  TKeyCountingWindow photo;
  photo.Show();
  // Clicks on a check box, a button or a tab leave the keys with the photo, so a, b and c make 3.
  Play(Script().Click("Paper").Type("a").Click("Apply").Type("b").Click("Channels").Type("c"));
  EXPECT_EQ(photo.keys, 3);
  Play(Script().Click("Size").Type("1").Press(Key::kReturn).Type("d"));
  // The digits go into the field. Return and a click on a tab each end the editing, so d and e
  // bring the count to 5.
  Play(Script().Click("Size").Type("2").Click("Layers").Type("e"));
  EXPECT_EQ(photo.keys, 5);
}

TEST_F(PalettesTest, AKeyGoesToTheFieldsAndBackToThePhoto) {
  TKeyCountingWindow photo;
  photo.Show();
  // The shortcut leads to a field and back again, so the 7 stays out of the count and the a goes
  // into it.
  Play(Script().Press(kToPalettes, kControl).Type("7").Press(kToPalettes, kControl).Type("a"));
  EXPECT_EQ(photo.keys, 1);
  Play(Script().Press(kToPalettes, {.shift = true, .control = true}).Type("8").Press(Key::kEscape).Type("b"));
  EXPECT_EQ(photo.keys, 2);
}

TEST_F(PalettesTest, WithControlTheKeysGoThroughThePhotosInstead) {
  TKeyCountingWindow first, second, third;
  for (TWindow* photo : {&first, &second, &third}) photo->Show();
  first.Select();
  Play(Script().Press(Key::kF6, kControl).Type("a"));
  Play(Script().Press(Key::kTab, {.control = true}).Type("aa").Press(Key::kTab, {.control = true}));
  EXPECT_TRUE(first.IsActive());
  Play(Script().Press(Key::kTab, {.shift = true, .control = true}).Type("a"));
  // The first step reaches the second photo, which gets one key. The next reaches the third, which
  // gets two, and one more after the step back from the first.
  EXPECT_EQ(std::vector({first.keys, second.keys, third.keys}), std::vector({0, 1, 3}));
}

TEST_F(PalettesTest, APhotoMakesRoomForAPaletteThatGrows) {
  TKeyCountingWindow photo;
  const LongRect palette = Fields().Palette()->Outline();
  // Leaves a gap of 4 between photo and palette, so 60 more in width is enough to overlap.
  photo.SetLocation({palette.top, palette.left - photo.Size().h - 4});
  photo.Show();
  ASSERT_FALSE(photo.GetFrame().Overlaps(Fields().Palette()->Outline()));
  Fields().SetStandardSize(Fields().GetStandardSize() + LongPoint{0, 60});
  EXPECT_FALSE(photo.GetFrame().Overlaps(Fields().Palette()->Outline()));
  EXPECT_LT(photo.GetFrame().right, palette.left - 4);
}

TEST_F(PalettesTest, APaletteThatGrowsOverAnotherGoesToAFreePlace) {
  const LongRect rows = Rows().Palette()->Outline();
  // Too high to stay where it is without covering Rows. The palette that grows has to move, and
  // the other must keep its outline.
  Fields().SetStandardSize({WorkAreaBounds().Height() - 80, Fields().GetStandardSize().h});
  EXPECT_FALSE(Fields().Palette()->Outline().Overlaps(rows));
  EXPECT_EQ(Rows().Palette()->Outline(), rows);
}

TEST_F(PalettesTest, UnderADialogOnlyTheTitleWorks) {
  ThumbnailKind kind = ThumbnailKind::kSmall;
  Script script;
  // The click on a row must do nothing, so row 1 stays selected, while the click on a tab still
  // changes the page. The dialog goes on working after both.
  script.ExpectText("Medium").Click(InRow(0)).Click(InTitle(Rows(), 90)).Click("Medium").Click("OK");
  script.Run([&] { EXPECT_TRUE(PaletteOptionsDialog(Rows(), kind)); });
  EXPECT_EQ(kind, ThumbnailKind::kMedium);
  EXPECT_EQ(List().selected, 1);
  EXPECT_TRUE(Also().IsPanelShown());
}

TEST_F(PalettesTest, AFieldThatIsFoldedAwayUnderADialogGivesTheKeysBack) {
  TKeyCountingWindow photo;
  photo.Show();
  Play(Script().Click("Size").Type("1"));
  ThumbnailKind kind = ThumbnailKind::kSmall;
  Script script;
  script.ExpectText("Medium").DoubleClick(InTitle(Fields(), 20)).Click("OK");
  script.Run([&] { PaletteOptionsDialog(Rows(), kind); });
  // The field was being edited when its palette was folded. The photo is to get a, and b as well,
  // although the shortcut was pressed in between.
  Play(Script().Type("a").Press(kToPalettes, kControl).Type("b"));
  EXPECT_EQ(photo.keys, 2);
}

TEST_F(PalettesTest, RowsAreClickedHiddenReorderedAndDropped) {
  // A move of 3 is still within the slack, so the first drag counts as a click.
  Play(Script().Drag(InRow(0), InRow(0, 23)).DoubleClick(InRow(2)).Click("New row"));
  EXPECT_EQ(List().selected, 2);
  EXPECT_EQ(List().doubleClicks, 1);
  Play(Script().Drag(InRow(0), InRow(1, 30)).Drag(InRow(3), InRow(2, 30)));
  EXPECT_EQ(RowNames(), "+Photo+Happy summer-Paper+New");
  // The last row goes to the top. The drag at 15 from the left runs down the indicators and hides
  // two rows, and the button then shows Paper again.
  Play(Script().Drag(InRow(3), InRow(0, 5)).Drag(InRow(1, 20, 15), InRow(2, 20, 15)).Click("Show Paper"));
  EXPECT_EQ(RowNames(), "+New-Photo-Happy summer+Paper");
  // The first drag ends below the four rows and removes Photo. The second ends far to the left,
  // where nothing accepts a row, so New stays.
  Play(Script().Drag(InRow(1), InRow(4, 15, 180)).Drag(InRow(0), InRow(0, 20, -200)));
  EXPECT_EQ(RowNames(), "+New-Happy summer+Paper");
}

TEST_F(PalettesTest, ALongListDrawsOnlyWhatComesIntoSightAndScrollsUnderADrag) {
  List().rows.resize(99, {"More"});
  List().Refresh();
  Settle();
  List().thumbnailsDrawn = 0;
  Play(Script().Wheel(InRow(1), -1));
  EXPECT_EQ(List().GetVisibleRect().top, 3 * List().RowHeight());
  // One step of the wheel scrolls three rows, and just the three that come into sight may be
  // drawn.
  EXPECT_EQ(List().thumbnailsDrawn, 3);

  List().rows[5].name = "Dragged";
  Script script;
  // The pointer rests 20 above the first visible row, and the list has to go on scrolling without
  // further moves until its top is reached.
  script.MouseDown(InRow(5)).MoveTo(InRow(3, -20));
  script.WaitUntil([] { return List().GetVisibleRect().top == 0; }).MouseUp();
  Play(script);
  EXPECT_EQ(List().rows[0].name, "Dragged");
}

}  // namespace
