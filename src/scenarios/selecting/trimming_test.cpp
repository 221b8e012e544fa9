// Trimming a photo.

#include "app/testing/editor_fixture.h"
#include "commands/canvas/crop_command.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "framework/windows/window.h"
#include "testing/printers.h"
#include "tools/base/tool_box.h"
#include "tools/crop/crop_frame.h"
#include "tools/crop/crop_mode.h"

namespace {

// Draws, moves, resizes and turns the trimming frame with mouse and keys, then checks which cells
// are left. The photo is three rows by four columns of 60-pixel cells, each named by its colour
// letter, so a wrong edge shows as a wrong letter or size. DrawFrame chooses the tool and drags
// out a frame, adding its steps to the script it is given; the test goes on from there and ends by
// trimming or dropping the frame. Points and rectangles put the row first.
class TrimmingTest : public EditorFixture {
protected:
  static constexpr int kCell = 60;

  void SetUp() override {
    EditorFixture::SetUp();
    OpenPhoto({"rgby", "ykrg", "bygk"}, kCell);
  }

  // The rectangle's bottom and right are exclusive, but the pixel under the end of a drag is
  // included, hence the step back by one: {0, 0, 60, 60} is dragged from {0, 0} to {59, 59}.
  static Script& DrawFrame(Script& script, const LongRect& rect) {
    return script.ChooseMenu({"Size", "Trim"})
        .Drag(InPhoto(rect.TopLeft()), InPhoto(rect.BottomRight() - LongPoint{1, 1}));
  }

  Script script;
};

TEST_F(TrimmingTest, AFrameIsResizedAndMovedAndWhatIsCutAwayIsDimmed) {
  const auto expectDimming = [] {
    EXPECT_EQ(platform::ScreenColorAt(InPhoto({30, 30}).OnScreen()), 0x5E0000u);
    EXPECT_EQ(platform::ScreenColorAt(InPhoto({90, 150}).OnScreen()), 0xFF0000u);
  };
  // The corner drag makes the frame 120 by 120. The next one starts inside it and would move it
  // down by 140 rows, but it stops at the photo's edge, so rows 60 to 180 and columns 60 to 180
  // are kept: k r above y g.
  ExpectUndoAndRedo("Trim", DrawFrame(script, {0, 0, 60, 60})
                                .ExpectText("Enter trims")
                                .Drag(InPhoto({60, 60}), InPhoto({120, 120}))
                                .Drag(InPhoto({30, 30}), InPhoto({170, 90}))
                                .Do(expectDimming)
                                .Press(Key::kReturn));
  ExpectPhoto({"kr", "yg"});
}

TEST_F(TrimmingTest, TheArrowKeysBringAFrameMoveItAndResizeIt) {
  // It begins 18 and 24 pixels inside the photo.
  script.ChooseMenu({"Size", "Trim"}).Press(Key::kUp).Press(Key::kDown, kShift).Press(Key::kDown);
  // Thirty pixels to the left are more than the 24 there are, and the frame must stop at the edge
  // without getting narrower.
  for (int step = 0; step < 3; ++step) script.Press(Key::kLeft, kShift);
  // Control resizes instead of moving, by 1 pixel or by 10 with Shift. The frame began at 144 by
  // 192, so it ends at 143 by 182.
  script.Press(Key::kUp, kControl).Press(Key::kLeft, {.shift = true, .control = true});
  ExpectUndoAndRedo("Trim", script.Press(Key::kReturn));
  EXPECT_EQ(Photo().GetBounds().Size(), (LongPoint{143, 182}));
  EXPECT_EQ(Photo().GetChannelRef(2)->GetPixel({0, 0}), 0);
}

TEST_F(TrimmingTest, EscapeOrAnotherToolDropsTheFrameAndAClickTrims) {
  ChooseTool("Hand");  // opens the palette
  ExpectNoChange(DrawFrame(script, {60, 60, 120, 180}).Press(Key::kEscape));
  Play(DrawFrame(script, {60, 60, 120, 180}));
  ChooseTool("Hand");
  // This spot lies outside the frame and would be dimmed if the frame were still there.
  EXPECT_EQ(platform::ScreenColorAt(InPhoto({30, 30}).OnScreen()), 0xFF0000u);
  ExpectUndoAndRedo("Trim", DrawFrame(script, {60, 60, 120, 180}).Click(InPhoto({90, 120})));
  ExpectPhoto({"kr"});
}

TEST_F(TrimmingTest, ATurnedFrameLevelsAHorizon) {
  // It falls by 1 in 4, through the middle of the frame.
  for (const int slot : {0, 1, 2}) {
    Photo().GetChannelRef(slot)->Fill(255);
    // Black begins at row 60 + (h + 2) / 4, which is row 90 at column 120, the middle of the
    // frame.
    for (int h = 0; h < 240; ++h) Photo().GetChannelRef(slot)->FillRect({60 + (h + 2) / 4, h, 180, h + 1}, 0);
  }
  // The handle is at (54, 74) from the middle, and goes to where that is after 14 degrees.
  ExpectUndoAndRedo("Trim", DrawFrame(script, {50, 60, 130, 180})
                                .Drag(InPhoto({144, 194}), InPhoto({160, 179}))
                                .Press(Key::kReturn));
  ASSERT_EQ(Photo().GetBounds().Size(), (LongPoint{80, 120}));
  // The horizon should now lie level at row 40, half of 80. Three pixels either side leave room
  // for a drag in whole pixels and for the softened edge.
  for (const int h : {0, 60, 119}) {
    EXPECT_GT(Photo().GetChannelRef(0)->GetPixel({37, h}), 240) << h;
    EXPECT_LT(Photo().GetChannelRef(0)->GetPixel({43, h}), 15) << h;
  }
}

TEST_F(TrimmingTest, AFixedSizeShapesTheFrameAndUndoBringsTheResolutionBack) {
  const Fixed before = Photo().Resolution();
  Play(script.ChooseMenu({"Size", "Trim"}));
  // The options belong to the current tool, so the script that chooses Trim has to be played
  // before they are shown.
  Tools().Current().ShowOptions();
  Play(script.Click("Trim to a fixed size").Click("Width").Type("4").Click("Height").Type("2"));
  // The drag spans 171 rows by 120 columns. A shape of 4 by 2 fits the width and cuts the height
  // to 60, which leaves the first two cells of the top row.
  ExpectUndoAndRedo("Trim", script.Drag(InPhoto({0, 0}), InPhoto({170, 119})).Press(Key::kReturn));
  ExpectPhoto({"rg"});
  EXPECT_NE(Photo().Resolution(), before);
  Play(script.ChooseMenu({"Edit", "Undo Trim"}));
  EXPECT_EQ(Photo().Resolution(), before);
}

TEST_F(TrimmingTest, OnlyARectangleThatLeavesSomethingOutCanBeTrimmedTo) {
  // The item is greyed without a selection and with an oval one; a rectangle enables it.
  Play(script.ExpectGreyed({"Size", "Trim to Selection"})
           .ChooseMenu({"Selections", "Select With", "Oval"})
           .Drag(InPhoto({0, 0}), InPhoto({50, 50}))
           .ExpectGreyed({"Size", "Trim to Selection"})
           .ChooseMenu({"Selections", "Select With", "Rectangle"})
           .Drag(InPhoto({60, 120}), InPhoto({179, 239})));
  // The selection covers rows 60 to 179 and columns 120 to 239, the four cells at the bottom
  // right.
  ExpectUndoAndRedo("Trim", script.ChooseMenu({"Size", "Trim to Selection"}));
  ExpectPhoto({"rg", "gk"});
}

TEST_F(TrimmingTest, ATurnedFrameCanBeReducedALot) {
  // A frame of 120 pixels is reduced to 20, six to one. Output pixel {5, 15} comes from about {73,
  // 133} before the slight turn, well inside a red cell, and the other samples are as far from the
  // cell edges. The values must therefore be exactly 0 or 255, with nothing of a neighbour mixed
  // in.
  const CropFrame frame = {{100, 100}, -0.1, {120, 120}};
  Photo().PerformCommand(NewCropCommand(Photo(), frame.Corners(), {{20, 20}, IntToFixed(72)}));
  EXPECT_EQ(Photo().GetChannelRef(0)->GetPixel({5, 15}), 255);
  EXPECT_EQ(Photo().GetChannelRef(0)->GetPixel({15, 15}), 0);
  EXPECT_EQ(Photo().GetChannelRef(1)->GetPixel({15, 5}), 255);
  EXPECT_EQ(Photo().GetChannelRef(1)->GetPixel({5, 5}), 0);
}

TEST_F(TrimmingTest, LayersAndEveryDepthAreTrimmedAndComeBack) {
  OpenPhoto(NewLayeredDocument({180, 240})->ImageData());
  ExpectUndoAndRedo("Trim", DrawFrame(script, {50, 60, 130, 180})
                                .Drag(InPhoto({130, 180}), InPhoto({100, 190}), kAlt)
                                .Press(Key::kReturn));
  EXPECT_EQ(Photo().GetBounds().Size(), (LongPoint{80, 120}));

  for (const ChannelLayout& layout : {ChannelLayout{ImageMode::kBitmap, 1, 1}, {ImageMode::kRGB, 16, 3}}) {
    TImageDocument flat;
    flat.SetFormat({100, 100}, layout, FailureCode{});
    flat.AllocateChannels();
    flat.FillChannels();
    // The mark starts at the frame's top left corner and is 17 columns wide, so after trimming
    // column 16 is its last and column 17 is paper. Column 23 is not a multiple of 8, so one-bit
    // rows cannot be copied byte for byte.
    flat.GetChannelRef(0)->InvertRect({20, 23, 30, 40});
    const uint8_t paper = flat.GetChannelRef(0)->GetPixel({0, 0});
    OpenPhoto(flat.ImageData());
    ExpectUndoAndRedo("Trim", DrawFrame(script, {20, 23, 70, 80}).ExpectNoText("turns").Press(Key::kReturn));
    EXPECT_NE(Photo().GetChannelRef(0)->GetPixel({9, 16}), paper);
    EXPECT_EQ(Photo().GetChannelRef(0)->GetPixel({9, 17}), paper);
  }
}

TEST_F(TrimmingTest, RevertingInAnotherWindowDropsTheFrame) {
  // Reverting needs a saved file to go back to, and the trim after it gives Revert something to
  // undo.
  Play(script.ChooseMenu({"File", "Save As"}).Type((home.Path() / "photo").string() + "\n"));
  Play(DrawFrame(script, {0, 0, 100, 100}).Press(Key::kReturn));
  Play(script.ChooseMenu({"Window", "New View of This Photo"}));
  Play(DrawFrame(script, {20, 20, 60, 60}));
  // Without a frame in progress here, the last check would prove nothing.
  ASSERT_TRUE(TCropMode::Running());
  Play(script.Do([] { Photo().Windows().front()->Select(); }).ChooseMenu({"File", "Revert"}).Click("Revert"));
  EXPECT_EQ(Photo().GetBounds().Size(), (LongPoint{180, 240}));
  EXPECT_FALSE(TCropMode::Running());
}

TEST_F(TrimmingTest, ClosingThePhotoDropsTheFrame) {
  // The frame is still open when its photo closes, and must go with it so that a new one can be
  // drawn on the next photo.
  Play(DrawFrame(script, {60, 60, 120, 180}).ChooseMenu({"File", "Close"}));
  EXPECT_FALSE(ActiveImageView());
  OpenPhoto({"rg"}, kCell);
  Play(DrawFrame(script, {0, 0, 50, 50}));  // and so does the end of the program
}

}  // namespace
