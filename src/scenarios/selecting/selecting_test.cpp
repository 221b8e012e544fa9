// The selection tools, as the user goes about them.

#include "app/testing/editor_fixture.h"
#include "codes/tools/base.h"
#include "document/view/image_view.h"
#include "framework/application/application_base.h"
#include "platform/frame.h"
#include "testing/printers.h"

namespace {

// Drives the selection tools with scripted clicks, drags and keys, then reads the outcome from the
// photo's selection. The photo has cells of 100 pixels, blue blue red above red green blue, and
// several checks depend on those colours. Points are row then column, and rectangles are top,
// left, bottom, right with the last two exclusive, so {190, 290} is a spot near the bottom right
// corner. SelectWith has to pick a tool before a script draws with it, and the choice holds for
// the scripts that follow.
class SelectingTest : public EditorFixture {
protected:
  void SetUp() override {
    EditorFixture::SetUp();
    OpenPhoto({"bbr", "rgb"}, 100);
  }

  void SelectWith(const std::string& item) { Play(Script().ChooseMenu({"Selections", "Select With", item})); }
  static LongRect Selected() { return Photo().Selection().GetClippedSelection().rect; }

  // The rectangle is tested first because the mask is read only for a pixel inside it, and only
  // when the area is not solid. A soft edge counts as selected from 128 upwards, about half.
  static bool IsSelected(LongPoint pixel) {
    const SelectedArea area = Photo().Selection().GetClippedSelection();
    return area.rect.ContainsPoint(pixel) && (area.isSolid || area.mask->GetPixel(pixel) >= 128);
  }

  // The triangle has its corners at {20, 20}, {20, 160} and {160, 20}, so its slanting side runs
  // where row plus column is 180. {25, 140} adds up to 165 and is inside; {110, 110} adds up to
  // 220 and is outside.
  static void ExpectTriangle() {
    EXPECT_TRUE(IsSelected({25, 25}) && IsSelected({25, 140}) && IsSelected({140, 25}));
    EXPECT_FALSE(IsSelected({110, 110}) || IsSelected({15, 25}));
  }

  // The modifier goes with the first corner alone, since that click decides whether the outline
  // adds or takes away. The outline is left open for the caller to end or give up.
  static Script& ClickCorners(Script& script, platform::Modifiers first = {}) {
    return script.Click(InPhoto({20, 20}), first).Click(InPhoto({20, 160})).Click(InPhoto({160, 20}));
  }
};

// The pixel under the end of the drag belongs to the shape, so 10 to 90 gives a bottom of 91.
// Square and Circle take the shorter side, 81 pixels, for both directions: 20 + 81 = 101. {12, 22}
// is within the bounds of all four shapes but outside the curve of the round ones.
TEST_F(SelectingTest, EveryMarqueeSelectsItsShape) {
  const struct {
    std::string item;
    LongRect bounds;
    bool hasCorners;
  } cases[] = {{"Square", {10, 20, 91, 101}, true},
               {"Oval", {10, 20, 91, 151}, false},
               {"Circle", {10, 20, 91, 101}, false},
               {"Rectangle", {10, 20, 91, 151}, true}};
  for (const auto& [item, bounds, hasCorners] : cases) {
    SCOPED_TRACE(item);
    SelectWith(item);
    ExpectUndoAndRedo("Select", Script().Drag(InPhoto({10, 20}), InPhoto({90, 150})));
    EXPECT_EQ(Selected(), bounds);
    EXPECT_EQ(IsSelected({12, 22}), hasCorners);
    // A plain click without a drag drops the selection, which leaves the next case a clean start.
    Play(Script().ExpectChecked({"Selections", "Select With", item}).Click(InPhoto({190, 290})));
    EXPECT_FALSE(Photo().Selection().HasSelection());
  }
}

TEST_F(SelectingTest, ShiftAddsWithoutSquaringAndControlTakesAway) {
  SelectWith("Rectangle");
  // The second drag is 20 rows by 150 columns. Were Shift to square it, the right edge would be
  // 120 and not 250.
  Play(Script()
           .Drag(InPhoto({10, 10}), InPhoto({49, 49}))
           .Drag(InPhoto({100, 100}), InPhoto({119, 249}), kShift));
  EXPECT_EQ(Selected(), (LongRect{10, 10, 120, 250}));
  ExpectNoChange(Script().Click(InPhoto({190, 290}), kShift));
  // This covers rows and columns 5 to 60 and so swallows the first rectangle whole, leaving the
  // bounds of the second.
  Play(Script().Drag(InPhoto({5, 5}), InPhoto({60, 60}), kControl));
  EXPECT_EQ(Selected(), (LongRect{100, 100, 120, 250}));
}

TEST_F(SelectingTest, TheLassoFollowsTheHandOrTheDots) {
  SelectWith("Freehand");
  Play(Script().Stroke({InPhoto({20, 20}), InPhoto({20, 160}), InPhoto({160, 20})}));
  ExpectTriangle();

  // The old selection has to go first, or the second triangle would pass on the strength of the
  // first.
  Play(Script().Click(InPhoto({190, 290})));
  SelectWith("Dot to Dot");
  Play(Script().Click(InPhoto({20, 20})).Click(InPhoto({20, 160})).DoubleClick(InPhoto({160, 20})));
  ExpectTriangle();
}

TEST_F(SelectingTest, APolygonEndsInThreeWaysAndItsCornersCanBeTakenBack) {
  SelectWith("Polygon");
  // Each ending places the last corner at {160, 20} and closes the outline: by a click one pixel
  // from the first corner, by a double click, or by a click with Control.
  const std::function<void(Script&)> endings[] = {[](Script& script) {
                                                    script.Click(InPhoto({160, 20})).Click(InPhoto({21, 21}));
                                                  },
                                                  [](Script& script) {
                                                    script.DoubleClick(InPhoto({160, 20}));
                                                  },
                                                  [](Script& script) {
                                                    script.Click(InPhoto({160, 20}), kControl);
                                                  }};
  for (const auto& end : endings) {
    Photo().Selection().DropSelection();
    Script script;
    // Backspace takes back the corner at {160, 160}. If it stayed, {110, 110} would be selected
    // and ExpectTriangle would fail.
    end(script.Click(InPhoto({20, 20}))
            .Click(InPhoto({20, 160}))
            .Click(InPhoto({160, 160}))
            .Press(Key::kBackspace));
    Play(script);
    ExpectTriangle();
  }
}

TEST_F(SelectingTest, APolygonBegunWithControlTakesAwayAndEscapeGivesOneUp) {
  SelectWith("Rectangle");
  Play(Script().Drag(InPhoto({30, 30}), InPhoto({180, 180})));
  SelectWith("Polygon");
  Script script;
  ExpectNoChange(ClickCorners(script).Press(Key::kEscape));
  // Control on the first corner means taking away, whereas on a later corner it would end the
  // outline. The triangle removes {40, 40} from the rectangle but does not reach {150, 150}.
  Play(ClickCorners(script, kControl).Click(InPhoto({20, 20})));
  EXPECT_FALSE(IsSelected({40, 40}));
  EXPECT_TRUE(IsSelected({150, 150}));
}

TEST_F(SelectingTest, AMovedPieceIsCutByControlAndSetDownByAClickBesideIt) {
  SelectWith("Rectangle");
  // The first drag selects the red cell at the top right; the second starts inside it and moves it
  // 200 columns to the left, over blue.
  Play(Script().Drag(InPhoto({0, 200}), InPhoto({99, 299})).Drag(InPhoto({50, 250}), InPhoto({50, 50})));
  ASSERT_TRUE(Photo().Selection().HasFloatingImage());
  const auto redAt = [](LongPoint pixel) { return Photo().GetChannelRef(0)->GetPixel(pixel); };

  // Control cuts columns 50 to 120 off the floating piece. After the click sets it down, column 25
  // is red, while column 75 shows the blue below, so the cut part was not set down with the rest.
  ExpectUndoAndRedo("Select", Script().Drag(InPhoto({0, 50}), InPhoto({120, 120}), kControl));
  EXPECT_EQ(Selected(), (LongRect{0, 0, 100, 50}));
  Play(Script().Click(InPhoto({190, 290})));
  EXPECT_FALSE(Photo().Selection().HasSelection());
  EXPECT_EQ(redAt({50, 25}), 255);
  EXPECT_EQ(redAt({50, 75}), 0);
}

TEST_F(SelectingTest, AnOutlineSurvivesAZoomButNotItsWindow) {
  SelectWith("Polygon");
  Script script;
  // The zoom comes between the second and third corners, so the triangle is right only if the
  // earlier corners still mean the same pixels of the photo.
  script.Click(InPhoto({20, 20})).Click(InPhoto({20, 160})).Wheel(InPhoto({20, 20}), -1, kControl);
  Play(script.Click(InPhoto({160, 20})).Click(InPhoto({20, 20})));
  EXPECT_EQ(ActiveImageView()->Magnification(), -2);
  ExpectTriangle();

  // A new outline is begun and left open, so that closing the window has one to drop; its hint
  // must go too.
  script.Click(InPhoto({180, 280})).MoveTo(InPhoto({100, 200}));
  Play(script.Do([] { Application().DispatchMenuCommand(kCmdClose); }).ExpectNoText("Click at each corner"));
}

TEST_F(SelectingTest, TheWandTakesWhatTouchesAndSimilarColoursTheRest) {
  SelectWith("By Colour");
  // The click takes the two blue cells that share a side. The third, at {150, 250}, meets them at
  // a corner only and waits for Similar Colours. Shift then adds the green cell, and the red one
  // below the first stays out.
  ExpectUndoAndRedo("Select by Colour", Script().Click(InPhoto({50, 50})));
  EXPECT_TRUE(IsSelected({50, 150}));
  EXPECT_FALSE(IsSelected({150, 250}) || IsSelected({150, 50}));

  Play(Script().ChooseMenu({"Selections", "Similar Colours"}).Click(InPhoto({150, 150}), kShift));
  EXPECT_TRUE(IsSelected({150, 250}) && IsSelected({150, 150}) && IsSelected({50, 50}));
  EXPECT_FALSE(IsSelected({150, 50}));
}

TEST_F(SelectingTest, TheToolsPaletteTurnsASelectionIntoAMaskAndBack) {
  const LongRect selected = {10, 20, 30, 60};
  Photo().Selection().SetSelection(NewConstantPixelBuffer(selected, 8, 255));
  ChooseTool("Paint the Selection");
  EXPECT_TRUE(Photo().HasQuickMask());
  EXPECT_FALSE(Photo().Selection().HasSelection());
  // Leaving the mask must give back the very rectangle that went in, and as a step that can be
  // undone.
  ExpectUndoAndRedo("End Painting the Selection", Script().Click("Selection as an Outline"));
  EXPECT_EQ(Photo().Selection().GetSelectionMask().rect, selected);
}

TEST_F(SelectingTest, TheFullScreenEndsWithThePaletteThatLeadsBack) {
  const LongRect workArea = Application().Frame().WorkArea();
  ChooseTool("Full Screen");
  // A negative column lies to the left of the photo, so this spot shows what surrounds it, which
  // is black in full screen.
  const platform::Spot besideThePhoto = InPhoto({10, -10});
  Play(Script().WaitUntil([&] { return platform::ScreenColorAt(besideThePhoto.OnScreen()) == 0; }, "black"));
  EXPECT_NE(Application().Frame().WorkArea(), workArea);
  Application().DispatchMenuCommand(kCmdShowAllTools);
  Play(Script().WaitUntil([&] { return Application().Frame().WorkArea() == workArea; }, "the window"));
}

}  // namespace
