// Tips, the ways of selecting, and the about box.

#include "codes/product/tips.h"

#include "app/testing/editor_fixture.h"
#include "codes/product/about.h"
#include "document/view/image_view.h"
#include "framework/palettes/palette_manager.h"
#include "framework/windows/window_list.h"
#include "product/about/about_box.h"
#include "product/controller/product_hooks.h"
#include "product/tips/tip_manager.h"
#include "testing/printers.h"
#include "tools/base/tool_box.h"
#include "tools/move/transform_mode.h"

namespace {

// Plays scripts in an editor that starts with tips switched on, and checks when a tip comes, what
// closes it and whether it is still wanted afterwards. Some tests bring up a tip by the user's own
// steps, others post it directly and then act beside it. The later tests use the plain fixture,
// without this switch, for the selection palette, the tool palettes, the about box and the splash.
class Tips : public EditorFixture {
protected:
  // Set in the constructor, because it has to be in place before the program starts.
  Tips() { startsWithTips = true; }
};

TEST_F(Tips, OneThatIsSwitchedOffStaysOffUntilAllAreWantedAgain) {
  Script script;
  // Draws a trimming frame and gives it up with Escape, which is what calls for the tip. It adds
  // to the one script that all the steps of this test share.
  const auto giveUpFrame = [&]() -> Script& {
    return script.ChooseMenu({"Size", "Trim"}).Drag(InPhoto({2, 2}), InPhoto({15, 15})).Press(Key::kEscape);
  };
  OpenPhoto({"rg", "by"});
  Play(giveUpFrame().ExpectText("did not trim to is gone").Click("Don’t show this tip again").Click("OK"));
  // The program ends here and the next photo opens in a new run, so the choice must have been
  // stored.
  End();

  OpenPhoto({"rg", "by"});
  Play(giveUpFrame().ExpectNoText("is gone"));
  // Another tip about trimming is still wanted, so the box switched off one tip and not all of
  // them.
  EXPECT_TRUE(TipManager().IsTipWanted(kTipTrim));
  Play(Script().ChooseMenu({"Help", "Show All Tips"}));
  Play(giveUpFrame().ExpectText("is gone").Click("OK").ChooseMenu({"Help", "Show No Tips"}));
  EXPECT_FALSE(GetProductHooks().showTip(kTipTrim));
}

TEST_F(Tips, WhatIsDoneBesideOneClosesItAndHasItsEffectAndASecondIsNotShownMeanwhile) {
  OpenPhoto({"rgb", "ybr"});
  Play(Script().Click(platform::Named("Tools", "Sections")));
  // The place of the button is noted before a tip is up, and the later click goes to that spot on
  // the screen.
  const LongPoint turnLeft = platform::Named("Turn left", "Guide").OnScreen();
  // Plays what has been gathered, makes sure that the tip is gone, and returns the bounds of the
  // selection.
  const auto selects = [](Script& script) {
    Play(script.ExpectNoText("Drag a frame"));
    return Photo().Selection().GetSelectionMask().rect;
  };
  Script script;
  // Posts the tip at once, before the script plays. While it is shown, a second tip must be
  // refused.
  const auto withTip = [&]() -> Script& {
    PostTip(kTipTrim);
    return script.ExpectText("Drag a frame").Do([] { EXPECT_FALSE(GetProductHooks().showTip(kTipResize)); });
  };

  Play(script.ChooseMenu({"Selections", "Select With", "Rectangle"}));
  // A dragged frame includes its last pixel, so 12 and 20 give 13 and 21 as its ends.
  EXPECT_EQ(selects(withTip().Drag(InPhoto({3, 5}), InPhoto({12, 20}))), (LongRect{3, 5, 13, 21}));
  EXPECT_EQ(selects(withTip().Press(platform::KeyFor('a'), kControl)), Photo().GetBounds());
  EXPECT_TRUE(selects(withTip().ChooseMenu({"Edit", "Select Nothing"})).IsEmpty());
  selects(withTip().Click(platform::Spot(turnLeft)));
  // The photo was 20 high and 30 wide, so a quarter turn shows that the click reached the button.
  EXPECT_EQ(Photo().GetBounds().Size(), (LongPoint{30, 20}));
  // Escape belongs to the tip alone and must leave the photo as it is.
  ExpectNoChange(withTip().Press(Key::kEscape).ExpectNoText("Drag a frame"));
  // Closing a tip by going on with the work does not switch it off.
  EXPECT_TRUE(TipManager().IsTipWanted(kTipTrim));
}

TEST_F(Tips, ThoseThatOnlyTellHowToGoOnTakeThePlaceOfThePagesText) {
  OpenPhoto({"rg", "by"});
  Play(Script().Click(platform::Named("Improve", "Sections")).ExpectText("Try a quick fix"));
  PostTip(kTipHappyWithIt);
  Play(Script().ExpectText("Then carry on").ExpectNoText("Try a quick fix"));
  // Moving on to another page of the guide ends the tip, which has no button to close it here.
  Play(Script().Click(platform::Named("Mend", "Guide")).ExpectNoText("Then carry on"));
}

TEST_F(Tips, TheFramesCloseButtonClosesOneAndGoesOnToQuit) {
  OpenPhoto({"rg", "by"});
  PostTip(kTipTrim);
  Play(Script().ExpectText("Drag a frame").Do([&] { program->Frame().OnCloseRequest(); }));
  // Closing the tip comes first and quitting goes on from there, so the test waits before it
  // looks.
  Settle();
  EXPECT_TRUE(platform::IsQuitting());
}

TEST_F(Tips, OneClosesWhenTheUserTurnsToAnotherProgram) {
  OpenPhoto({"rg", "by"});
  PostTip(kTipTrim);
  Play(Script()
           .ExpectText("Drag a frame")
           .Do([] { Application().Frame().OnProgramActivate(false); })
           .ExpectNoText("Drag a frame"));
  EXPECT_TRUE(TipManager().IsTipWanted(kTipTrim));
}

TEST_F(Tips, HandlesFromTheMenuComeWithATipAndOutliveIt) {
  OpenPhoto({"rg", "by"}, 50);
  Play(Script().ChooseMenu({"Size", "Distort"}).ExpectText("Drag each corner").Press(Key::kReturn));
  // Return closed only the tip; had it reached the handles too, the distortion would have ended.
  EXPECT_TRUE(TTransformMode::Running());
}

using SelectionPalette = EditorFixture;

TEST_F(SelectionPalette, AddsAndTakesAwayWithoutKeysUntilAnotherToolIsTaken) {
  OpenPhoto({"rrr", "rrr"}, 40);
  const auto selected = [] { return Photo().Selection().GetSelectionMask().rect; };
  Play(Script()
           .ChooseMenu({"View", "Palettes", "Show Selection"})
           .Drag(InPhoto({0, 0}), InPhoto({40, 40}))
           .Click("Add")
           .Drag(InPhoto({0, 20}), InPhoto({40, 100})));
  // The second frame overlaps the first, and together they reach from 0 to 101.
  EXPECT_EQ(selected(), (LongRect{0, 0, 41, 101}));

  // Move does not select, so Take away must also bring back a tool that does. The frame covers the
  // full height of the selection and its columns 0 to 30, so 31 is the new left edge.
  Play(Script()
           .Click("Move")
           .ExpectChecked("Move")
           .Click("Take away")
           .Drag(InPhoto({0, 0}), InPhoto({60, 30})));
  EXPECT_EQ(selected(), (LongRect{0, 31, 41, 101}));

  // Taking a tool from the menu sets the way of selecting back to New, so this frame replaces the
  // selection instead of shrinking it.
  Play(Script()
           .ChooseMenu({"Selections", "Select With", "Rectangle"})
           .ExpectChecked("New")
           .Drag(InPhoto({50, 0}), InPhoto({70, 20}))
           .ChooseMenu({"View", "Palettes", "Hide Selection"}));
  EXPECT_EQ(selected(), (LongRect{50, 0, 71, 21}));
  // Hiding the palette also lays its tool aside.
  EXPECT_EQ(Tools().Current().Id(), ToolId::kDefault);
}

TEST_F(SelectionPalette, ItsButtonLeadsToAToolThatSelectsAlsoWhenItIsThereAlready) {
  OpenPhoto({"rrr", "rrr"}, 40);
  const auto button = platform::Named("Selection tools", "Guide");
  // The button shows the palette, and hides it only if a selecting tool is in hand. With the
  // pointer, which greys Take away, it fetches such a tool and leaves the palette open. The drag
  // in between proves that, and going to another section hides the palette as well.
  Play(Script()
           .Click(platform::Named("Tools", "Sections"))
           .Click(platform::Named("Select", "Guide"))
           .Click(button)
           .ExpectText("Take away")
           .Click("Select with")
           .Click("Pointer")
           .ExpectGreyed("Take away")
           .Click(button)
           .Drag(InPhoto({0, 0}), InPhoto({40, 40}))
           .Click(button)
           .ExpectNoText("Take away")
           .Click(button)
           .ExpectText("Take away")
           .Click(platform::Named("Cards & more", "Sections"))
           .Click(platform::Named("Greeting card", "Guide"))
           .ExpectNoText("Take away"));
  EXPECT_EQ(Photo().Selection().GetSelectionMask().rect, (LongRect{0, 0, 41, 41}));
}

TEST_F(SelectionPalette, WhatAToolHasBroughtUpGoesWhenThePagesMoveOn) {
  OpenPhoto({"r"}, 40);
  const size_t before = Palettes().ShownPalettes().size();
  for (const std::string tool : {"Brush", "Line", "Bucket"}) {
    Play(Script().ChooseMenu({"Tools", tool}));
    // Each tool brings exactly one palette, and the signal takes it away before the next tool is
    // chosen.
    EXPECT_EQ(Palettes().ShownPalettes().size(), before + 1) << tool;
    GetProductHooks().toolPaletteUnwanted.Emit();
    EXPECT_EQ(Palettes().ShownPalettes().size(), before) << tool;
  }
}

using AboutBox = EditorFixture;

TEST_F(AboutBox, ClosesAtAClickAndIsASplashOnlyWhileAStartDragsOn) {
  Start();
  Play(Script()
           .ChooseMenu({"Help", "About Quillamoren Brevanto"})
           .Click("Credits")
           .ExpectNoText("Version 1.0.1"));

  // Counted before the splash exists, to tell whether a window has been added or left behind.
  const size_t windows = platform::ShownWindows().size();
  {
    Splash splash;
    // With the clock stopped no time can pass on a slow machine, so the first status must not open
    // a window.
    platform::SetClockRunning(false);
    splash.SetSplashStatus(kTextStageOfPreferences);
    EXPECT_EQ(platform::ShownWindows().size(), windows);
    // Two seconds are enough for the start to count as slow, and the next status then brings up
    // the splash with its text.
    platform::AdvanceClock(std::chrono::seconds(2));
    platform::SetClockRunning(true);
    splash.SetSplashStatus(kTextPreparingScratch);
    EXPECT_THAT(platform::VisibleTexts(), testing::Contains("Making room for photos…"));
  }
  // The splash went out of scope above, and its window must have gone with it.
  EXPECT_EQ(platform::ShownWindows().size(), windows);
}

}  // namespace
