// Cut Out, Soft Edge, Shadow and Colour Blend.

#include "app/testing/editor_fixture.h"
#include "document/view/image_view.h"
#include "framework/menus/menu_commands.h"
#include "product/effects/selection_effects.h"
#include "testing/printers.h"

namespace {

class SelectionEffects : public EditorFixture {
protected:
  static constexpr LongRect kMiddleCell = {40, 40, 80, 80};

  void OpenWithSelection(const LongRect& rect = kMiddleCell) {
    OpenPhoto({"ggg", "grg", "ggg"}, 40);
    Photo().Selection().SetSelection(NewConstantPixelBuffer(rect, 8, 255));
    InvalidateMenuState();
  }

  static int SampleOfPhoto(int channel, LongPoint pixel) {
    return Photo().GetChannels()[channel]->GetPixel(pixel);
  }
  static LongRect Selected() { return Photo().Selection().GetSelectionMask().rect; }
};

TEST_F(SelectionEffects, CutOutLeavesOnlyWhatIsSelectedAndThatStaysSelected) {
  OpenWithSelection();
  ExpectUndoAndRedo("Cut Out", Script().ChooseMenu({"Effects", "Cut Out"}));
  ExpectPhoto({"...", ".r.", "..."});
  EXPECT_EQ(Selected(), kMiddleCell);
}

TEST_F(SelectionEffects, SoftEdgeDeletesOrFillsOnEitherSideAlsoOfWhatFloats) {
  const std::pair<std::string, Sketch> cases[] = {{"Delete the selected part", {"ggg", "g.g", "ggg"}},
                                                  {"Delete all around it", {"...", ".r.", "..."}},
                                                  {"Fill the selected part", {"ggg", "gbg", "ggg"}},
                                                  {"Fill all around it", {"bbb", "brb", "bbb"}}};
  for (const bool floats : {false, true}) {
    for (const auto& [choice, result] : cases) {
      SCOPED_TRACE(choice + (floats ? ", floating" : ""));
      OpenWithSelection();
      if (floats) Play(Script().ChooseMenu({"Selections", "Float"}));
      SetFeatherDefaults({.color = ColorSpec::FromRGB8(0, 0, 255)});
      ExpectUndoAndRedo("Soft Edge",
                        Script().ChooseMenu({"Effects", "Soft Edge"}).Click(choice).Click("Apply"));
      ExpectPhoto(result);
      EXPECT_THAT(SketchOf(Photo(), 1)[60].substr(36, 8), testing::HasSubstr("????")) << "the edge is soft";
    }
  }
}

TEST_F(SelectionEffects, ColourBlendRunsTheChosenWayAndOnTheChosenSide) {
  const struct {
    std::string way;
    std::string where;
    LongPoint reddest;
    LongPoint bluest;
  } cases[] = {{"Left to right", "Inside the selection", {60, 41}, {60, 78}},
               {"Bottom to top", "Outside the selection", {118, 60}, {1, 60}},
               {"From the middle out", "Inside the selection", {60, 60}, {41, 41}},
               {"From the edge in", "Inside the selection", {41, 41}, {60, 60}}};
  for (const auto& [way, where, reddest, bluest] : cases) {
    SCOPED_TRACE(way);
    OpenWithSelection();
    SetGradientFillDefaults({.start = ColorSpec::FromRGB8(255, 0, 0), .end = ColorSpec::FromRGB8(0, 0, 255)});
    ExpectUndoAndRedo("Colour Blend",
                      Script().ChooseMenu({"Effects", "Colour Blend"}).Click(way).Click(where).Click("Fill"));
    EXPECT_GT(SampleOfPhoto(0, reddest), 220);
    EXPECT_GT(SampleOfPhoto(2, bluest), 220);
    EXPECT_EQ(SketchOf(Photo(), 40)[where[0] == 'I' ? 0 : 1][1], where[0] == 'I' ? 'g' : 'r');
    EXPECT_EQ(Selected(), kMiddleCell);
  }
}

TEST_F(SelectionEffects, APickedLayerCountsAsSelected) {
  OpenWithSelection();
  Play(Script().ChooseMenu({"Edit", "Copy"}).ChooseMenu({"Edit", "Paste"}));
  ASSERT_FALSE(Photo().Selection().HasSelection());
  Play(Script().ChooseMenu({"Effects", "Shadow"}).Click("Down").Click("Add shadow"));
  EXPECT_EQ(Photo().ImageData()->GetLayerRef(2)->GetBounds(), (kMiddleCell + LongPoint{2, 0}));
}

TEST_F(SelectionEffects, NothingLiesOutsideOfEverythingBeItSelectedOrFloating) {
  for (const bool floats : {false, true}) {
    OpenWithSelection({0, 0, 120, 120});
    if (floats) Play(Script().ChooseMenu({"Selections", "Float"}));
    ExpectNoChange(Script()
                       .ChooseMenu({"Effects", "Soft Edge"})
                       .Click("Delete all around it")
                       .Click("Apply")
                       .ExpectText("The whole photo is selected")
                       .Click("OK")
                       .Click("Cancel"));
  }
}

TEST_F(SelectionEffects, AShadowFallsFurtherFromALargerPartAndItsSettingsOutliveTheRun) {
  const struct {
    LongRect part;
    std::string size;
    std::string way;
    LongPoint offset;
  } cases[] = {{{40, 40, 41, 41}, "Small", "Right", {0, 1}},
               {{10, 10, 110, 110}, "Large", "Up left", {-12, -12}},
               {{40, 0, 60, 80}, "Medium", "Down left", {3, -3}}};
  for (const auto& [part, size, way, offset] : cases) {
    OpenWithSelection(part);
    ExpectUndoAndRedo("Shadow",
                      Script().ChooseMenu({"Effects", "Shadow"}).Click(size).Click(way).Click("Add shadow"));
    EXPECT_EQ(Photo().ImageData()->GetLayerRef(1)->GetBounds(), part + offset) << way;
  }
  End();
  OpenWithSelection();
  Play(Script()
           .ChooseMenu({"Effects", "Shadow"})
           .ExpectChecked("Medium")
           .ExpectChecked("Down left")
           .Click("Cancel"));
}

}  // namespace
