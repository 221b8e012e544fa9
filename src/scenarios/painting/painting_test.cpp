// Brushes, eraser, copy stamp and line, as the user goes about them.

#include "app/testing/editor_fixture.h"
#include "commands/canvas/crop_command.h"
#include "document/formats/format_list.h"
#include "document/image/paint_colors.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "framework/palettes/palette_manager.h"
#include "paint/brushes/brush_set.h"
#include "paint/brushes/brush_tool.h"
#include "pixels/testing/test_pixels.h"
#include "platform/testing/screen.h"
#include "testing/printers.h"
#include "tools/base/tool_box.h"

namespace {

// The photos are written as rows of letters, one for each cell, and strokes go from cell to cell.
// Expected results can then be written in the same letters.
class PaintingTest : public EditorFixture {
protected:
  static constexpr int kCell = 40;

  // The middle of a cell: row 1, column 2 gives {60, 100}.
  static platform::Spot InCell(int row, int column) {
    return InPhoto({row * kCell + kCell / 2, column * kCell + kCell / 2});
  }
  static uint8_t Sample(int slot, LongPoint pixel) { return Photo().GetChannelRef(slot)->GetPixel(pixel); }
  // Goes through the menu and the brush list as a user does, so it sets both the tool and its
  // brush.
  static void TakeFromMenu(const std::string& tool, const std::string& brush) {
    Play(Script().ChooseMenu({"Tools", tool}).Click(brush));
  }
  // Changes the tool but not its brush, unlike TakeFromMenu.
  static void TakeUp(ToolId tool) {
    SetCurrentTool(tool);
    Settle();
  }
};

TEST_F(PaintingTest, TheBrushPaintsJoinsWithShiftAndGivesUpOnEscape) {
  OpenPhoto({"....", "....", "...."}, kCell);
  PaintColors().SetPaintColor(PaintColor::kForeground, ColorSpec::FromRGB8(255, 0, 0));
  TakeFromMenu("Brush", "Hard, 12 pixels");
  ExpectUndoAndRedo("Brush", Script().ExpectChecked({"Tools", "Brush"}).Drag(InCell(0, 0), InCell(0, 2)));
  // With Shift, the click is joined to the end of the last stroke, which was in cell (0, 2). The
  // line therefore runs down column 2 and also colours cell (1, 2).
  ExpectUndoAndRedo("Brush", Script().Click(InCell(2, 2), kShift));
  // The brush is 12 pixels wide in cells of 40, so the letters speak for the middle of a cell, not
  // for its whole area.
  ExpectPhoto({"rrr.", "..r.", "..r."});

  ExpectNoChange(Script().MouseDown(InCell(2, 0)).MoveTo(InCell(1, 0)).Press(Key::kEscape).MouseUp());
  // Takes back the stroke with Shift. The one given up with Escape must have left no undo step of
  // its own.
  Play(Script().ChooseMenu({"Edit", "Undo Brush"}));
  ExpectPhoto({"rrr.", "....", "...."});

  // The key 5 sets half strength. Red paint takes the green channel from 255 to 127, and the
  // second click takes it from 127 to 63.
  Play(Script().Type("5").Click(InCell(2, 0)));
  EXPECT_EQ(Sample(1, {100, 20}), 127);
  Play(Script().Click(InCell(2, 0)));
  EXPECT_EQ(Sample(1, {100, 20}), 63) << "a second stroke adds to the first";
}

TEST_F(PaintingTest, EveryToolKeepsToTheSelectionAndToALockedTransparencyAndIsUndoneExactly) {
  const std::pair<ToolId, std::string> tools[] = {
      {ToolId::kPaintbrush, "Brush"}, {ToolId::kPencil, "Pencil"}, {ToolId::kAirbrush, "Airbrush"},
      {ToolId::kEraser, "Eraser"},    {ToolId::kLine, "Line"},     {ToolId::kStamp, "Copy Stamp"},
      {ToolId::kSmudge, "Smudge"},    {ToolId::kBlur, "Blur"},     {ToolId::kSharpen, "Sharpen"},
      {ToolId::kDodge, "Lighten"},    {ToolId::kBurn, "Darken"},   {ToolId::kSponge, "Sponge"}};
  // The border at column 60 is crossed by the first drag, which goes from column 20 to column 140.
  constexpr LongRect kSelected = {0, 0, 120, 60};
  constexpr LongRect kNotSelected = {0, 60, 120, 160};
  OpenPhoto(NewNoiseDocument({120, 160})->ImageData());
  TLayer& layer = AddNoiseLayer(Photo(), 5);
  Photo().RefreshLayerDisplays();
  Photo().Selection().SetSelection(NewConstantPixelBuffer(kSelected, 8, 255));

  for (const auto& [tool, name] : tools) {
    SCOPED_TRACE(name);
    TakeUp(tool);
    // The previous tool's pass left the layer locked.
    layer.preserveTransparency = false;
    for (const int slot : SlotsInMask(layer.channels.PresenceMask())) {
      // Fills the layer's existing buffers with the same noise for each tool, so no tool starts
      // from what another left behind.
      NewBufferOf(Photo().GetBounds(), Noise(slot))->CopyAllTo(*layer.channels[slot]);
    }
    // The pixels were written directly, so the document has to be told that its merged image is
    // out of date.
    Photo().InvalidateAll();
    const ChannelSet before = layer.channels.Clone();
    ExpectUndoAndRedo(name, Script().Drag(InCell(0, 0), InCell(0, 3)));
    // Compares just the part outside the selection, in each channel the layer has, transparency
    // included.
    for (const int slot : SlotsInMask(before.PresenceMask())) {
      EXPECT_TRUE(AreChannelsEqual(layer.channels[slot]->CloneRect(kNotSelected),
                                   before[slot]->CloneRect(kNotSelected)));
    }

    layer.preserveTransparency = true;
    const ChannelSet unlocked = layer.channels.Clone();
    Play(Script().Drag(InCell(2, 0), InCell(1, 0)));
    EXPECT_TRUE(AreChannelsEqual(layer.channels[kTransparencySlot], unlocked[kTransparencySlot]));
    // The transparency was found equal one line above, so what differs here must be colour.
    // Without this check, a tool that did nothing would pass.
    EXPECT_FALSE(AreChannelsEqual(layer.channels, unlocked));
    // A stroke has to bring the merged image up to date itself, with no InvalidateAll from the
    // test.
    EXPECT_TRUE(IsMergedImageFresh(Photo()));
  }
}

TEST_F(PaintingTest, APenPaintsByItsPressureAndErasesWithItsOtherEnd) {
  OpenPhoto({"....", "....", "...."}, kCell);
  TakeFromMenu("Brush", "Hard, 32 pixels");
  // Pressure goes up to 255. At 32 the brush of 32 pixels shrinks to 32 * 32 / 255, about 4, and
  // at 255 it has its full width.
  Play(Script().Stroke({{InCell(1, 0), 32}, {InCell(1, 1), 32}, {InCell(1, 2), 255}, {InCell(1, 3), 255}}));
  const auto widthAt = [](int column) {
    // Looks at a strip one column wide and counts white as empty, so the height of what is left is
    // the width of the stroke.
    return Photo().GetChannelRef(0)->GetContentBoundsInRect({0, column, 120, column + 1}, 255).Height();
  };
  // Column 30 lies between the two light points and column 125 between the two heavy ones, both
  // away from the stretch where the width changes.
  EXPECT_NEAR(widthAt(30), 4, 1);
  EXPECT_NEAR(widthAt(125), 32, 1);
  EXPECT_EQ(Sample(0, {60, 125}), 0);

  ExpectUndoAndRedo(
      "Eraser", Script().Stroke({{InCell(0, 3), 128}, {InCell(2, 3), 128}}, {}, platform::PenTip::kEraser));
  // Column 125 is 15 pixels from the eraser's path at column 140, within the full radius of 16.
  // The pressure of 128 thus halves the eraser's strength and not its size, and black becomes a
  // middle grey.
  EXPECT_NEAR(Sample(0, {60, 125}), 128, 1);
  // Turning the pen round must not change the tool in hand.
  EXPECT_EQ(Tools().Current().Id(), ToolId::kPaintbrush);
}

TEST_F(PaintingTest, TheEraserClearsALayerAndBringsBackWhatWasSaved) {
  OpenPhoto({"rgb"}, kCell);
  TakeFromMenu("Eraser", "Hard, 32 pixels");
  // The photo was never saved, so there is nothing to bring back. The user gets a message and the
  // photo stays.
  ExpectNoChange(Script().Click(InCell(0, 0), kAlt).ExpectText("bring back the saved photo").Click("OK"));

  // From here on the photo has a saved state, which Alt can paint from.
  Photo().GetFileHandler().SaveTo(home.Path() / "flag", GetFileFormatAt(kNativeFormatId)->CloneFormat(),
                                  SaveKind::kSaveAs);
  Play(Script().Drag(InCell(0, 0), InCell(0, 1)));
  ExpectPhoto({"..b"});
  ExpectUndoAndRedo("Erase to Saved", Script().Click(InCell(0, 1), kAlt));
  ExpectPhoto({".gb"});

  AddSolidLayer(Photo(), 0, Photo().GetBounds());
  Photo().RefreshLayerDisplays();
  // The new layer is opaque black. Rubbing it out makes it clear, so the blue of the photo below
  // shows instead of white.
  Play(Script().Click(InCell(0, 2)));
  ExpectPhoto({"kkb"});
}

TEST_F(PaintingTest, TheCopyStampCoversAFlawWithWhatIsAtItsMarker) {
  OpenPhoto({"gy...", ".....", "...kk"}, kCell);
  TakeFromMenu("Copy Stamp", "Hard, 32 pixels");
  // The marker begins in the middle of the photo, which is cell (1, 2) here. Dragging it to the
  // green cell moves the marker and paints nothing.
  ExpectNoChange(Script().Drag(InCell(1, 2), InCell(0, 0)));
  ExpectNoChange(Script().MouseDown(InCell(1, 4)).MoveTo(InCell(2, 4)).Press(Key::kEscape).MouseUp());
  // This first finished stroke fixes the distance between marker and brush. Had the press given up
  // with Escape fixed it, cell (2, 3) would be read from (1, -1), outside the photo.
  ExpectUndoAndRedo("Copy Stamp", Script().Click(InCell(2, 3)));
  // One cell further right, so it reads one cell to the right of the green one and gets yellow.
  Play(Script().Click(InCell(2, 4)));
  ExpectPhoto({"gy...", ".....", "...gy"});

  Play(Script()
           .ChooseMenu({"View", "Palettes", "Show Tool Options"})
           .Click("Copies")
           .Click("Always from the marker"));
  // The marker went along with the last stroke and is now on the yellow cell. With the new setting
  // both clicks start from there, so both give yellow.
  Play(Script().Click(InCell(2, 0)).Click(InCell(1, 3)));
  ExpectPhoto({"gy...", "...y.", "y..gy"});
}

TEST_F(PaintingTest, InATrimmedPhotoTheCopyStampStartsAnewAtItsMarker) {
  OpenPhoto({"gy...", ".....", "...kk"}, kCell);
  TakeFromMenu("Copy Stamp", "Hard, 32 pixels");
  Play(Script().Drag(InCell(1, 2), InCell(0, 0)).Click(InCell(2, 3)));
  DispatchEvent(NewCropCommand(Photo(), LongRect::OfSize({3 * kCell, 3 * kCell})));
  // At the old distance this cell would be read from (0, -2), outside the photo. After the trim
  // the stamp has to begin at the marker again, on green.
  Play(Script().Click(InCell(2, 1)));
  ExpectPhoto({"gy.", "...", ".g."});
}

TEST_F(PaintingTest, RetouchingDoesWhatItsNameSays) {
  // Two pixels to the grey side of the border at column 80, where mixing with the white next to it
  // can be measured.
  const LongPoint left = {60, 78};
  const auto afterRubbing = [&](ToolId tool, platform::Modifiers keys = {}) {
    TakeUp(tool);
    // Rubs from the white side to the grey one, reads the value and then undoes the stroke, so
    // that each tool meets the same photo.
    Play(Script().Drag(InCell(1, 3), InCell(1, 0), keys));
    const int value = Sample(0, left);
    Play(Script().Press(platform::KeyFor('z'), kControl));
    return value;
  };
  OpenPhoto({"++..", "++..", "++.."}, kCell);
  const int grey = Sample(0, left);
  // The first two bring white into the grey and the third lightens it. Sharpening goes the other
  // way at an edge and makes the darker side darker still.
  for (const ToolId tool : {ToolId::kSmudge, ToolId::kBlur, ToolId::kDodge})
    EXPECT_GT(afterRubbing(tool), grey);
  for (const ToolId tool : {ToolId::kSharpen, ToolId::kBurn}) EXPECT_LT(afterRubbing(tool), grey);
  // Alt turns these two tools into their opposites.
  for (const ToolId tool : {ToolId::kBlur, ToolId::kDodge}) EXPECT_LT(afterRubbing(tool, kAlt), grey);
}

TEST_F(PaintingTest, TheOptionsOfEachToolHaveTheirEffect) {
  OpenPhoto({"rgb", "rgb"}, kCell);
  Photo().GetFileHandler().SaveTo(home.Path() / "flag", GetFileFormatAt(kNativeFormatId)->CloneFormat(),
                                  SaveKind::kSaveAs);
  Tools().Current().ShowOptions();
  // The script passed in may be a temporary: it lives until the whole call is over, and it is
  // played within it.
  const auto use = [](ToolId tool, Script& script) {
    TakeUp(tool);
    Play(script.Click("Hard, 32 pixels"));
  };

  use(ToolId::kPencil, Script().Click("Rub out when begun on its colour"));
  // The drag blackens three cells. The click then begins on black, the pencil's own colour, so it
  // rubs out and leaves white.
  Play(Script().Drag(InCell(0, 0), InCell(0, 2)).Click(InCell(0, 1)));
  ExpectPhoto({"k.k", "rgb"});

  use(ToolId::kStamp, Script().Click("Copies").Click("The saved photo"));
  // The second click is at column 70 with a radius of 16, so the dab reaches over the border at 80
  // into the next cell.
  Play(Script().Click(InCell(0, 0)).Click("Copies").Click("Its colours, as dabs").Click(InPhoto({20, 70})));
  ExpectPhoto({"rgk", "rgb"});
  EXPECT_EQ(Sample(1, {20, 83}), 255) << "the green of the dab's middle, where the saved photo is blue";

  use(ToolId::kSmudge, Script().Click("Start with the colour on the finger"));
  Play(Script().Click(InCell(1, 0)));
  ExpectPhoto({"rgk", "kgb"});

  use(ToolId::kEraser, Script().Click("Works like").Click("A block"));
  Play(Script().Click(InCell(1, 2)));
  // The cell is blue, so its red channel is 0 until it is rubbed out to white. The block measures
  // 16 by 16 whatever brush was chosen.
  EXPECT_EQ(Photo().GetChannelRef(0)->GetContentBoundsInRect({40, 80, 80, 120}, 0).Size(),
            (LongPoint{16, 16}));

  use(ToolId::kDodge, Script().Click("Tool").Click("Sponge"));
  Play(Script().Drag(InCell(1, 1), InCell(0, 1)));
  EXPECT_GT(Sample(0, {40, 60}), 0) << "the green is paler";
  EXPECT_LT(Sample(1, {40, 60}), 255);

  // The pen's boxes come with its first stroke.
  use(ToolId::kPaintbrush, Script().Stroke({{InCell(0, 0), 255}}));
  Play(Script().Click("Size").Stroke({{InCell(1, 0), 128}}));
  // With "Size" switched off, a light stroke keeps its full width and covers column 32, which is
  // 12 from its middle. With "Colour" on, a pressure of 64 gives a shade between black and white,
  // 255 - 64 = 191.
  Play(Script().Click(platform::Named("Colour", "Brush Options")).Stroke({{InCell(1, 0), 64}}));
  EXPECT_NEAR(Sample(0, {60, 32}), 191, 1);
}

TEST_F(PaintingTest, LookingAtAllLayersRetouchesIntoAnEmptyOne) {
  for (const ToolId tool : {ToolId::kStamp, ToolId::kSmudge, ToolId::kBlur}) {
    SCOPED_TRACE(int(tool));
    OpenPhoto({"k..", "kkk", "k.."}, kCell);
    // An empty rectangle makes a layer with nothing on it, and the tools work on that layer.
    AddSolidLayer(Photo(), 0, {});
    Photo().RefreshLayerDisplays();
    TakeUp(tool);
    Tools().Current().ShowOptions();
    Play(Script().Drag(InCell(0, 0), InCell(0, 2)));
    // Looking at its own layer alone, a tool finds nothing to copy or smear and must leave the
    // layer clear.
    EXPECT_TRUE(Photo().GetChannelRef(kTransparencySlot)->GetContentBounds(0).IsEmpty());
    Play(Script().Click("Look at all layers").Drag(InCell(0, 0), InCell(0, 2)));
    EXPECT_GT(Sample(kTransparencySlot, {20, 42}), 0);
    // Column 40 is the first white one beside the black cell, so it has to have become darker in
    // the merged picture.
    EXPECT_LT(Photo().GetMergedChannels()[0]->GetPixel({20, 40}), 255);
  }
}

TEST_F(PaintingTest, AStrokeDepositsWhatFloatsAndUndoLetsItFloatAgain) {
  OpenPhoto({"rgb"}, kCell);
  TakeUp(ToolId::kMarquee);
  Play(Script().Drag(InPhoto({5, 5}), InPhoto({35, 75})).ChooseMenu({"Selections", "Float"}));
  TakeFromMenu("Brush", "Hard, 12 pixels");
  // Giving up the stroke must also give up the deposit, so the piece goes on floating.
  ExpectNoChange(Script().MouseDown(InCell(0, 0)).Press(Key::kEscape).MouseUp());
  ExpectUndoAndRedo("Brush", Script().Drag(InCell(0, 1), InCell(0, 2)));
  // The stroke ends in cell (0, 2), but the selection reaches only to column 75, so the blue there
  // stays.
  ExpectPhoto({"rkb"});
}

TEST_F(PaintingTest, WithoutShadesTheToolsPaintHardOrSayWhyNot) {
  // For each layout, whether hard painting is possible. Smudge is refused in all three cases, as
  // the condition below shows.
  const struct {
    ChannelLayout layout;
    bool paints;
  } cases[] = {{{ImageMode::kBitmap, 1, 1}, true},
               {{ImageMode::kIndexed, 8, 1}, true},
               {{ImageMode::kGreyscale, 16, 1}, false}};
  for (const auto& [layout, paints] : cases) {
    SCOPED_TRACE(int(layout.mode));
    const ImageDataRef image = MakeCounted<TImageData>(LongRect{0, 0, 120, 160}, layout);
    // One bit has room for 0 and 1 only, so the blank value of 200 is for the deeper layouts.
    const uint8_t blank = layout.depth == 1 ? 0 : 200;
    image->SetChannelRef(0, NewConstantPixelBuffer(image->Bounds(), layout.depth, blank));
    OpenPhoto(image);
    for (const auto& [tool, row] :
         {std::pair{ToolId::kPaintbrush, 0}, {ToolId::kLine, 2}, {ToolId::kSmudge, 1}}) {
      TakeUp(tool);
      Script drag;
      drag.Drag(InCell(row, 0), InCell(row, 3));
      if (!paints || tool == ToolId::kSmudge) {
        ExpectNoChange(drag.Click("OK"));
        continue;
      }
      Play(drag);
      std::set<int> values;
      // Reads a whole column across the stroke. Exactly two values mean blank and paint, with no
      // shades at the edges.
      for (int v = 0; v < 120; ++v) values.insert(Sample(0, {v, 80}));
      EXPECT_EQ(values.size(), 2u);
      EXPECT_NE(Sample(0, {row * kCell + kCell / 2, 80}), blank);
    }
  }
}

TEST_F(PaintingTest, ALineHasItsWidthAndItsArrow) {
  OpenPhoto({".....", ".....", "....."}, kCell);
  Play(Script()
           .ChooseMenu({"Tools", "Line"})
           .DoubleClick(platform::Named("Width"))
           .Type("10\n")
           .Click("Arrow at the end"));
  // A click without a drag has no length, so it makes no line and no undo step.
  ExpectNoChange(Script().Click(InCell(1, 0)));
  ExpectUndoAndRedo("Line", Script().Drag(InCell(1, 0), InCell(1, 4)));
  const PixelBufferRef red = Photo().GetChannelRef(0);
  // Centred on the middle of pixel row 60, a width of 10 reaches from 55.5 to 65.5 and so touches
  // the 11 rows from 55 to 65. The search stops at column 70 to keep the arrow head out.
  EXPECT_EQ(red->GetContentBoundsInRect({0, 0, 120, 70}, 255), (LongRect{55, 20, 66, 70}));
  // Over the whole photo the arrow head is the highest part, five times the line's width of 10.
  EXPECT_NEAR(red->GetContentBounds(255).Height(), 50, 1);
}

TEST_F(PaintingTest, TheOutlineIsAsLargeAsTheBrushAndLeavesWithThePointer) {
  OpenPhoto({"....", "....", "...."}, kCell);
  TakeFromMenu("Brush", "Hard, 32 pixels");
  ActiveImageView()->SetMagnification(2, WindowSizing::kFitToImage);
  const auto isDark = [](int32_t right) {
    // Looks beside the pointer on the screen, so its distances are screen pixels, not pixels of
    // the photo.
    return platform::ScreenColorAt(InCell(1, 1).OnScreen() + LongPoint{0, right}) == 0;
  };
  Play(Script().MoveTo(InCell(1, 1)));
  // At double size 32 pixels take 64 on the screen, from -31 to 32. The checks at 30 and 33 make
  // sure that the outline is a single pixel wide.
  EXPECT_TRUE(isDark(32) && isDark(-31));
  EXPECT_FALSE(isDark(33) || isDark(30));
  Play(Script().MoveTo(platform::Named("Soft, 700 pixels")));
  EXPECT_FALSE(isDark(32));
}

TEST_F(PaintingTest, ABrushFollowsThePhotosSizeUntilOneIsPicked) {
  const auto diameter = [] { return kBrushes[CurrentBrushTool()->GetBrushIndex().value()].diameter; };
  OpenPhoto({"."}, kCell);
  Play(Script().ChooseMenu({"Tools", "Brush"}));
  // The photo's size decides here: 40 pixels get a brush of 48 and 3000 get one of 160. After
  // SetBrushIndex the small photo no longer changes the choice.
  EXPECT_EQ(diameter(), 48);
  OpenPhoto({"."}, 3000);
  EXPECT_EQ(diameter(), 160);
  CurrentBrushTool()->SetBrushIndex(6);
  OpenPhoto({"."}, kCell);
  EXPECT_EQ(diameter(), 8);
}

TEST_F(PaintingTest, TheStatusLineTellsWhatTheKeysDoAndTheOptionsWhereSettingsAre) {
  OpenPhoto({"."}, kCell);
  TakeUp(ToolId::kEraser);
  Script script;
  script.MoveTo(InCell(0, 0)).ExpectText("Drag to rub out");
  // The key has to be let go again, or the following steps would run with it held down.
  script.KeyDown(Key::kAlt).ExpectText("Drag to paint from the photo").KeyUp(Key::kAlt);
  Play(script.KeyDown(Key::kShift).ExpectText("a straight line from the end").KeyUp(Key::kShift));

  script.ChooseMenu({"View", "Palettes", "Show Tool Options"}).ChooseMenu({"Tools", "Move"});
  // The place is worked out when the step runs, because this same script is what opens the panel.
  const platform::Spot text([] {
    return Palettes().FindPanelById("opts"_code)->LocalToScreenPoint({18, 40});
  });
  script.ExpectText("Move has nothing to set.")
      .Click(text)
      .ExpectText("Other tools show their settings here.");
  Play(script.Click(text).ExpectText("Move has nothing to set."));
}

TEST_F(PaintingTest, EachToolKeepsItsSettingsUntilTheNextRun) {
  OpenPhoto({"."}, kCell);
  TakeFromMenu("Brush", "Soft, 160 pixels");
  CurrentBrushTool()->SetBlendMode(BlendMode::kMultiply);
  TakeFromMenu("Eraser", "Hard, 4 pixels");
  // Strength belongs to the eraser's present way of working. After the alternate click it reads
  // 50, and the 30 turns up again in the next run.
  CurrentBrushTool()->SetStrength(30);
  CurrentBrushTool()->AlternateClick();
  EXPECT_EQ(CurrentBrushTool()->GetStrength(), 50) << "as an airbrush";
  // Ends the run, so whatever the next part finds must have been stored.
  End();

  OpenPhoto({"."}, kCell);
  Play(Script().ExpectChecked("Hard, 4 pixels"));
  EXPECT_EQ(CurrentBrushTool()->GetBrushIndex(), 1);
  CurrentBrushTool()->AlternateClick();
  EXPECT_EQ(CurrentBrushTool()->GetStrength(), 30);
  Play(Script().ChooseMenu({"Tools", "Brush"}).ExpectChecked("Soft, 160 pixels"));
  EXPECT_EQ(CurrentBrushTool()->GetBlendMode(), BlendMode::kMultiply);
}

}  // namespace
