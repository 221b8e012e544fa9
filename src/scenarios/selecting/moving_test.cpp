// Moving and reshaping by hand.

#include "app/testing/editor_fixture.h"
#include "commands/convert/mode_change.h"
#include "commands/transform/transform_content.h"
#include "document/formats/format_list.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_window.h"
#include "pixels/testing/test_pixels.h"
#include "testing/printers.h"
#include "tools/move/transform_mode.h"

namespace {

// Fixture for tests that play mouse, key and menu steps in an open photo and then compare its
// colours cell by cell. A photo is written as rows of letters, one letter for each square cell.
// Points and rectangles put the vertical value first, so {0, 420} as an offset means 420 to the
// right.
class MovingTest : public EditorFixture {
protected:
  // The side of a cell in pixels. Cell 1 spans 40 to 80, so its centre is the whole pixel 60.
  static constexpr int kCell = 40;

  // The centre of a cell: InCell(1, 2) lies 60 down and 100 across. A drag from centre to centre
  // shifts by whole cells, so its result can again be written in letters.
  static platform::Spot InCell(int row, int column) {
    return InPhoto({row * kCell + kCell / 2, column * kCell + kCell / 2});
  }
  // The top left corner of a cell. The bottom right handle of a box around cell (0, 0) is
  // therefore at AtCorner(1, 1).
  static platform::Spot AtCorner(int row, int column) { return InPhoto({row * kCell, column * kCell}); }

  // The rectangle counts cells, with bottom and right exclusive: {0, 0, 1, 2} becomes {0, 0, 40,
  // 80} in pixels, the first two cells of the top row.
  void OpenWithSelection(const Sketch& sketch, const LongRect& cells) {
    const LongRect rect = {cells.top * kCell, cells.left * kCell, cells.bottom * kCell, cells.right * kCell};
    OpenPhoto(sketch, kCell).Selection().SetSelection(NewConstantPixelBuffer(rect, 8, 255));
    Settle();
  }

  // A black square over the second cell of the second row.
  void OpenWithLayer() {
    OpenPhoto({"rrrr", "gggg", "bbbb", "yyyy"}, kCell);
    // The new layer lies above the background and has index 1, which the tests rely on when they
    // look it up.
    AddSolidLayer(Photo(), 0, {kCell, kCell, 2 * kCell, 2 * kCell});
    // The layer was put straight into the document without a command, so the merged display and
    // the window have to be renewed by hand before anything reads the screen.
    Photo().RefreshLayerDisplays();
    Photo().InvalidateAll();
    Settle();
  }

  // The first red cell, below that layer.
  void OpenWithSelectionBelowLayer() {
    OpenWithLayer();
    // The palette tests find the layer's row by this name.
    Photo().ImageData()->GetLayerRef(1)->info.name = "Square";
    // With the background as target, the selection takes hold of red pixels and not of the square
    // above them.
    Photo().ImageData()->SetTargetLayer(0);
    Photo().Selection().SetSelection(NewConstantPixelBuffer({0, 0, kCell, kCell}, 8, 255));
  }

  // Copies the content of the active window, row by row in device pixels. Handles and outlines
  // drawn there count too, so comparing two copies also finds marks that were left behind and
  // never reached the photo.
  static std::vector<uint32_t> WhatIsSeen() {
    std::vector<uint32_t> colors;
    const platform::Image& content = ActiveImageView()->ImageWindow().PlatformWindow().Content();
    for (int row = 0; row < content.DeviceSize().v; ++row) {
      colors.insert(colors.end(), content.Row(row), content.Row(row) + content.DeviceSize().h);
    }
    return colors;
  }
};

TEST_F(MovingTest, DragsOfASelectionAreSeenAtOnceAndUndoneAsOne) {
  OpenWithSelection({"rgb", "yyy"}, {0, 0, 1, 1});
  Play(Script().ChooseMenu({"Tools", "Move"}));
  // Checked while the button is still down: the red cell must have left white behind and already
  // show at the pointer.
  const auto expectPreview = [] {
    EXPECT_EQ(platform::ScreenColorAt(InCell(0, 0).OnScreen()), 0xFFFFFFu);
    EXPECT_EQ(platform::ScreenColorAt(InCell(1, 1).OnScreen()), 0xFF0000u);
  };
  // Two drags, one undo step. The yellow of cell (1, 1) must come back when the second drag
  // carries the red on to (1, 2), because what is moved floats above the photo until it is let go.
  ExpectUndoAndRedo("Move", Script()
                                .MouseDown(InCell(0, 0))
                                .MoveTo(InCell(1, 1))
                                .Do(expectPreview)
                                .MouseUp()
                                .Drag(InCell(1, 1), InCell(1, 2)));
  ExpectPhoto({".gb", "yyr"});
}

TEST_F(MovingTest, AltOnTheWayMovesACopyAndWithControlTheOutline) {
  OpenWithSelection({"rgb"}, {0, 0, 1, 1});
  Play(Script().ChooseMenu({"Tools", "Move"}));
  // Control and Alt together shift only the outline, so from here on the green cell is the
  // selected one.
  ExpectUndoAndRedo("Move the Outline",
                    Script().Drag(InCell(0, 0), InCell(0, 1), {.control = true, .alt = true}));
  // Alt goes down after the drag has begun and is still held when the button is released. Green
  // then stays in the middle and also covers blue; a plain move would have left the middle cell
  // white.
  ExpectUndoAndRedo("Move a Copy", Script()
                                       .MouseDown(InCell(0, 1))
                                       .MoveTo(InCell(0, 0))
                                       .KeyDown(Key::kAlt)
                                       .MoveTo(InCell(0, 2))
                                       .MouseUp()
                                       .KeyUp(Key::kAlt));
  ExpectPhoto({"rgg"});
}

TEST_F(MovingTest, ASelectionToolMovesWhatItHasSelectedAndAClickLetsGo) {
  OpenPhoto({"rgb", "yyy", "kkk"}, kCell);
  // The first drag draws the selection around the middle cell. The second begins inside it and so
  // moves the pixels, although the rectangle tool is still chosen. The click that follows drops
  // the selection.
  Play(Script()
           .ChooseMenu({"Selections", "Select With", "Rectangle"})
           .Drag(AtCorner(1, 1), AtCorner(2, 2))
           .Drag(InCell(1, 1), InCell(0, 2))
           .Click(InCell(0, 2)));
  ExpectPhoto({"rgy", "y.y", "kkk"});
  EXPECT_FALSE(Photo().Selection().HasSelection());
}

TEST_F(MovingTest, ArrowKeysAddUpToOneStep) {
  OpenWithSelection({"rgb"}, {0, 0, 1, 1});
  // An arrow key moves by 1 pixel and with Shift by 10, so the offset is 1 + 1 + 10 = 12 across
  // and 1 down. No tool is chosen beforehand.
  ExpectUndoAndRedo(
      "Move", Script().Press(Key::kRight).Press(Key::kRight).Press(Key::kRight, kShift).Press(Key::kDown));
  EXPECT_EQ(Photo().Selection().GetSelectionMask().rect, LongRect::At({1, 12}, {kCell, kCell}));
}

TEST_F(MovingTest, ArrowKeysThatWaitMoveALayerInOneStep) {
  OpenWithLayer();
  Play(Script().ChooseMenu({"Tools", "Move"}));
  // The second key is pressed while the first is held and its work is under way. Both have to
  // count, by one pixel each, and share a single undo step.
  ExpectUndoAndRedo("Move", Script().KeyDown(Key::kRight).PressDuringWork(Key::kDown).KeyUp(Key::kRight));
  EXPECT_EQ(Photo().ImageData()->GetLayerRef(1)->GetBounds().TopLeft(), (LongPoint{kCell + 1, kCell + 1}));
}

TEST_F(MovingTest, ALayerOrAFlatPhotoComesBackFromBeyondTheEdge) {
  OpenWithLayer();
  Play(Script().ChooseMenu({"Tools", "Move"}));
  // The first drag goes 120 to the left and puts the square at -80 to -40, wholly outside the
  // photo. The second adds 40 down and 120 across, so it ends at 40 across and 80 down, in cell
  // (2, 1). Pixels cut off at the edge could not return like this.
  ExpectUndoAndRedo("Move", Script().Drag(InCell(3, 3), InCell(3, 0)).Drag(InCell(0, 0), InCell(1, 3)));
  ExpectPhoto({"rrrr", "gggg", "bkbb", "yyyy"});

  OpenPhoto({"rgb"}, kCell);
  // Shifts by +80 and then -40. Green is outside after the first drag and must reappear in the
  // last cell after the second.
  ExpectUndoAndRedo("Move", Script().Drag(InCell(0, 0), InCell(0, 2)).Drag(InCell(0, 2), InCell(0, 1)));
  ExpectPhoto({".rg"});
}

TEST_F(MovingTest, AChannelOfThePhotosOwnIsMovedWithoutASelection) {
  OpenPhoto({"rg", "b."}, kCell);
  Play(Script().ChooseMenu({"Layers", "Channels", "New Channel"}).Click("OK"));
  // Channels 0 to 2 hold the colours, so the new channel is number 3. Only its first cell is given
  // the value 90, which marks what has to move.
  Photo().GetChannelRef(3)->FillRect({0, 0, kCell, kCell}, 90);
  ExpectUndoAndRedo("Move", Script().ChooseMenu({"Tools", "Move"}).Drag(InCell(0, 0), InCell(1, 1)));
  // The mark moved by one cell both ways: a pixel 9 inside cell (0, 0) is now 9 inside cell (1,
  // 1). The colours must not have moved along.
  EXPECT_EQ(Photo().GetChannelRef(3)->GetPixel({kCell + 9, kCell + 9}), 90);
  ExpectPhoto({"rg", "b."});
}

TEST_F(MovingTest, EscapeLeavesNoTrace) {
  OpenWithLayer();
  Play(Script().ChooseMenu({"Tools", "Move"}));
  // Taken after the tool is chosen, so that the later comparisons differ only by what the drags
  // drew.
  const std::vector<uint32_t> before = WhatIsSeen();
  // The button comes up after Escape has ended the drag, and this late release must not move
  // anything either.
  ExpectNoChange(Script().MouseDown(InCell(1, 1)).MoveTo(InCell(3, 3)).Press(Key::kEscape).MouseUp());
  EXPECT_TRUE(WhatIsSeen() == before);
  // Here the drag is finished and a turn is added, but both belong to the shape that is still
  // open. Escape drops them together, and Undo has to be grey because no step was recorded.
  ExpectNoChange(Script()
                     .ChooseMenu({"Size", "Distort"})
                     .Drag(AtCorner(2, 2), InCell(3, 3))
                     .ChooseMenu({"Orientation", "Turn Left"})
                     .Press(Key::kEscape)
                     .ExpectGreyed({"Edit", "Undo"}));
  EXPECT_TRUE(WhatIsSeen() == before);
}

// Each case drags one handle of the square that spans 40 to 80 both ways, compares the screen
// before Return and the photo after it with the same letters, and so ties the preview to the final
// pixels.
TEST_F(MovingTest, HandlesReshapeALayerAsThePreviewShowedIt) {
  const struct {
    std::vector<std::string> item;
    LongPoint from;
    LongPoint to;
    Sketch result;
  } cases[] = {
      {{"Size", "Resize by Hand"}, {80, 80}, {100, 140}, {"rrrr", "gkkg", "bkkb", "yyyy"}},
      {{"Size", "Stretch"}, {60, 80}, {0, 159}, {"rrrr", "gkkk", "bbbb", "yyyy"}},
      {{"Size", "Distort"}, {80, 80}, {159, 159}, {"rrrr", "gkgg", "bbkb", "yyyk"}},
      {{"Size", "Perspective"}, {80, 80}, {110, 159}, {"rrrk", "gkkk", "bbbk", "yyyy"}},
      {{"Size", "Reshape Freely"}, {60, 60}, {140, 20}, {"rrrr", "gggg", "bbbb", "kyyy"}},
  };
  for (const auto& [item, from, to, result] : cases) {
    SCOPED_TRACE(item[1]);
    OpenWithLayer();
    const auto expectPreview = [&] {
      for (int cell = 0; cell < 16; ++cell) {
        const bool isBlack = platform::ScreenColorAt(InCell(cell / 4, cell % 4).OnScreen()) == 0;
        EXPECT_EQ(isBlack, result[cell / 4][cell % 4] == 'k') << cell;
      }
    };
    // Only the perspective drag gets a bend, 8 pixels straight down, so that its first movement is
    // clearly vertical. For the others this point equals the start.
    const LongPoint onTheWay = from + LongPoint{item[1] == "Perspective" ? 8 : 0, 0};
    ExpectUndoAndRedo("Reshape", Script()
                                     .ChooseMenu(item)
                                     .Stroke({InPhoto(from), InPhoto(onTheWay), InPhoto(to)})
                                     .Do(expectPreview)
                                     .Press(Key::kReturn));
    ExpectPhoto(result);
  }
}

TEST_F(MovingTest, FineStripesThatAreMadeSmallerBecomeGreyAlreadyInThePreview) {
  OpenPhoto({"....", "....", "....", "...."}, kCell);
  const TLayer& layer = AddSolidLayer(Photo(), 0, Photo().GetBounds());
  // Black and white stripes, two pixels wide each, repeat every 4 pixels across.
  for (const int slot : {0, 1, 2})
    Paint(*layer.channels[slot], [](LongPoint at) { return at.h % 4 < 2 ? 0 : 255; });
  Photo().RefreshLayerDisplays();
  // At a quarter of the size, one pixel stands for a whole period of 4, whose average is about
  // 128. Picking single source pixels would give 0 or 255 instead.
  const auto expectGrey = [] {
    for (const int32_t h : {10, 11, 12, 13})
      EXPECT_NEAR(platform::ScreenColorAt(InPhoto({20, h}).OnScreen()) & 0xFF, 128, 2);
  };
  // The same check runs before and after Return, because the preview and the final pixels must
  // both average.
  Play(Script()
           .ChooseMenu({"Size", "Resize by Hand"})
           .Drag(InPhoto({159, 159}), InPhoto({39, 39}))
           .Do(expectGrey)
           .Press(Key::kReturn)
           .Do(expectGrey));
}

TEST_F(MovingTest, UndoTakesBackOneDragWhileThereAreHandlesAndAnotherCommandKeepsTheRest) {
  OpenWithSelection({"rg..", "....", "...."}, {0, 0, 1, 2});
  // The flip makes "gr", the corner drag doubles the height and the next drag moves all of it two
  // cells to the right. Undo takes back only that last drag. Choosing another tool then ends the
  // reshaping and keeps the flip and the height.
  Play(Script()
           .ChooseMenu({"Size", "Stretch"})
           .ChooseMenu({"Orientation", "Flip Left to Right"})
           .Drag(AtCorner(1, 2), AtCorner(2, 2))
           .Drag(InCell(0, 0), InCell(0, 2))
           .ChooseMenu({"Edit", "Undo Reshape"})
           .ChooseMenu({"Tools", "Move"}));
  ExpectPhoto({"gr..", "gr..", "...."});
}

TEST_F(MovingTest, AClickInAPaletteKeepsTheNewShape) {
  const std::pair<std::string, std::string> cases[] = {{"Layers", "Square"}, {"Channels", "Green"}};
  for (const auto& [palette, row] : cases) {
    SCOPED_TRACE(palette);
    OpenWithSelectionBelowLayer();
    // The red cell is stretched to two by two cells. Its lower right quarter lies beneath the
    // square, which is why black stays in cell (1, 1).
    Play(Script()
             .ChooseMenu({"View", "Palettes", "Show " + palette})
             .ChooseMenu({"Size", "Stretch"})
             .Drag(AtCorner(1, 1), AtCorner(2, 2))
             .Click(platform::Named(row, palette)));
    // The click must have ended the mode by itself, without Return.
    EXPECT_EQ(TTransformMode::Running(), nullptr);
    ExpectPhoto({"rrrr", "rkgg", "bbbb", "yyyy"});
  }
}

TEST_F(MovingTest, ALayerDraggedIntoTheTrashLeavesTheNewShapeAndCanBeUndone) {
  OpenWithSelectionBelowLayer();
  Play(Script()
           .ChooseMenu({"View", "Palettes", "Show Layers"})
           .ChooseMenu({"Size", "Stretch"})
           .Drag(AtCorner(1, 1), AtCorner(2, 2))
           .Drag(platform::Named("Square", "Layers"), platform::Named("Delete the layer", "Layers")));
  // With the square gone, the stretched red shows in cell (1, 1). So the open shape was kept
  // before the layer was deleted.
  ExpectPhoto({"rrrr", "rrgg", "bbbb", "yyyy"});
  // One undo brings back only the layer; the stretched red is a step of its own and stays.
  Play(Script().ChooseMenu({"Edit", "Undo Delete Layer"}));
  ExpectPhoto({"rrrr", "rkgg", "bbbb", "yyyy"});
}

TEST_F(MovingTest, TurningByHandTakesAllOfAPhotoWithoutASelection) {
  OpenPhoto({"rgb", "yyy", "kkk"}, kCell);
  // Without a turn, Return has nothing to record, even if an arrow key was pressed in between.
  ExpectNoChange(Script().ChooseMenu({"Orientation", "Turn by Hand"}).Press(Key::kRight).Press(Key::kReturn));
  // Seen from the centre at (60, 60), the pointer goes from the upper left to the upper right, a
  // little less than 90 degrees. Shift rounds this to a quarter turn clockwise, so the left column
  // becomes the top row.
  ExpectUndoAndRedo("Reshape", Script()
                                   .ChooseMenu({"Orientation", "Turn by Hand"})
                                   .Drag(InPhoto({-8, -8}), InPhoto({-8, 125}), kShift)
                                   .Press(Key::kReturn));
  ExpectPhoto({"kyr", "kyg", "kyb"});
  EXPECT_FALSE(Photo().Selection().HasSelection());
}

TEST_F(MovingTest, TrimmingAPhotoThatWasTurnedByHandBeginsInsideItsEmptyCorners) {
  OpenPhoto({"r"}, 300);
  // Return is pressed at once, so the photo is cut to the very frame that Trim proposes.
  const auto trim = [] { Play(Script().ChooseMenu({"Size", "Trim"}).Press(Key::kReturn)); };
  const auto share = [] { return Photo().GetBounds().Height() / 300.0; };
  Script turns;
  // A drag inside the frame turns, too. The first turn is too wide.
  turns.ChooseMenu({"Orientation", "Turn by Hand"}).Drag(InPhoto({150, 250}), InPhoto({180, 250}));
  turns.Press(Key::kReturn).ChooseMenu({"Orientation", "Turn by Hand"});
  // Goes back from 16.7 to atan(10 / 100), about 5.7 degrees, so this turn alone measures 11
  // degrees.
  turns.Drag(InPhoto({180, 250}), InPhoto({160, 250})).Press(Key::kReturn);
  Play(turns);
  trim();
  ExpectPhoto({"r"});
  // A square turned by 11 degrees within its own frame has room for an upright square of 1 / (cos
  // 11 + sin 11), about 0.85 of its side.
  EXPECT_THAT(share(), testing::AllOf(testing::Gt(0.8), testing::Lt(0.9)));
}

TEST_F(MovingTest, ThePhotoIsShownSmallerUntilAllHandlesCanBeReached) {
  OpenPhoto({"rg", "by"}, 300);
  // The photo is 600 pixels wide and the window keeps its size, so at this magnification the
  // corners of the box are far outside.
  ActiveImageView()->SetMagnification(8, WindowSizing::kKeep);
  Play(Script().ChooseMenu({"Orientation", "Turn by Hand"}));
  EXPECT_TRUE(ActiveImageView()->VisibleRectWithPasteboard().ContainsRect(
      TTransformMode::Running()->Box().BoundsInView()));
}

TEST_F(MovingTest, TheOrientationMenuActsOnTheSelectionAlone) {
  const struct {
    std::string item;
    std::string name;
    Sketch result;
  } cases[] = {
      {"Flip Left to Right", "Flip Left to Right", {"kkkk", "bgrk", "kkkk"}},
      {"Turn Right", "Turn", {"krkk", ".g.k", "kbkk"}},
  };
  for (const auto& [item, name, result] : cases) {
    OpenWithSelection({"kkkk", "rgbk", "kkkk"}, {1, 0, 2, 3});
    ExpectUndoAndRedo(name, Script().ChooseMenu({"Orientation", item}));
    ExpectPhoto(result);
  }
}

TEST_F(MovingTest, ThePointerPicksALayerAndDragsIt) {
  OpenWithLayer();
  // The background is made the target, so the square moves only if the press itself picks the
  // layer under the pointer.
  Photo().ImageData()->SetTargetLayer(0);
  Play(Script().Drag(InCell(1, 1), InCell(2, 2)).Click(InCell(0, 0)));
  ExpectPhoto({"rrrr", "gggg", "bbkb", "yyyy"});
}

TEST_F(MovingTest, APickedLayerIsArrangedAndDuplicatedWithItsHandles) {
  OpenWithLayer();
  AddSolidLayer(Photo(), 255, Photo().GetBounds());
  Photo().ImageData()->SetTargetLayer(1);
  Photo().RefreshLayerDisplays();
  Photo().InvalidateAll();
  // The handles must stay with the square while its index goes from 1 to 2, back to 1 and to 2
  // again. The drag in between moves it to the top left cell.
  Play(Script()
           .ChooseMenu({"Size", "Reshape Freely"})
           .ChooseMenu({"Layers", "Bring to Front"})
           .Drag(InCell(1, 1), InCell(0, 0))
           .ChooseMenu({"Layers", "Send Backward"})
           .ChooseMenu({"Layers", "Bring Forward"})
           .ChooseMenu({"Edit", "Duplicate"}));
  const TImageData& image = *Photo().ImageData();
  ASSERT_EQ(image.CountLayers(), 4);
  EXPECT_EQ(image.GetLayerRef(2)->GetBounds(), (LongRect{0, 0, kCell, kCell}));
  // The duplicate lies 12 pixels down and to the right of the layer it came from, directly above
  // it.
  EXPECT_EQ(image.GetLayerRef(3)->GetBounds(), (LongRect{12, 12, kCell + 12, kCell + 12}));
  // The handles have passed to the copy, so the next drag would move that one.
  EXPECT_EQ(TTransformMode::Running()->Layer(), image.GetLayerRef(3));
}

TEST_F(MovingTest, APasteIntoAPickedLayerNeedsNoSelection) {
  OpenWithLayer();
  const std::vector<std::string> pasteInto = {"Edit", "Paste Into"};
  // With handles around the layer, Copy and Paste Into work on it without a selection. After
  // Escape nothing is picked, and Paste Into goes grey.
  Play(Script()
           .ChooseMenu({"Size", "Reshape Freely"})
           .ChooseMenu({"Edit", "Copy"})
           .ExpectEnabled(pasteInto)
           .ChooseMenu(pasteInto)
           .Press(Key::kEscape)
           .ExpectGreyed(pasteInto));
  // Background, square and pasted layer: Escape ends the handles but does not take back the paste.
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 3);
}

TEST_F(MovingTest, ClosingKeepsTheNewShapeAndAsksAboutSaving) {
  OpenWithLayer();
  const platform::Window& window = ActiveImageView()->ImageWindow().PlatformWindow();
  // A drag from inside the box moves it even under Stretch. Closing keeps that shape first and
  // then asks; Cancel leaves the window open with the square in its new place.
  Play(Script()
           .ChooseMenu({"Size", "Stretch"})
           .Drag(InCell(1, 1), InCell(0, 0))
           .Close(window)
           .Click("Cancel"));
  ExpectPhoto({"krrr", "gggg", "bbbb", "yyyy"});
}

TEST_F(MovingTest, ANewShapeIsSavedAndRevertedWithoutEnter) {
  OpenWithLayer();
  // Gives the photo a file and leaves nothing to save, so Save and Revert can turn grey below.
  Photo().GetFileHandler().SaveTo(home.Path() / "own.kqd", GetFileFormatAt(kNativeFormatId)->CloneFormat(),
                                  SaveKind::kSaveAs);
  const std::vector<std::string> save = {"File", "Save"};
  const std::vector<std::string> revert = {"File", "Revert"};
  // Handles alone are no change, and both items stay grey until a drag has altered the shape. Save
  // then has to include that shape without Return.
  Play(Script()
           .ChooseMenu({"Size", "Stretch"})
           .ExpectGreyed(save)
           .ExpectGreyed(revert)
           .Drag(InCell(1, 1), InCell(0, 0))
           .ChooseMenu(save));
  EXPECT_FALSE(Photo().NeedsSaving());
  // A second open shape is thrown away by Revert. That the square returns to the top left cell
  // shows that the first shape did reach the file.
  Play(Script()
           .ChooseMenu({"Size", "Stretch"})
           .Drag(InCell(0, 0), InCell(2, 2))
           .ChooseMenu(revert)
           .Click("Revert"));
  ExpectPhoto({"krrr", "gggg", "bbbb", "yyyy"});
}

TEST_F(MovingTest, TheWindowMayCloseUnderADrag) {
  for (const std::vector<std::string>& item :
       {std::vector<std::string>{"Tools", "Move"}, {"Size", "Stretch"}}) {
    OpenWithLayer();
    // The window goes away between press and release, so the release arrives when the view of the
    // drag no longer exists.
    Play(Script()
             .ChooseMenu(item)
             .MouseDown(InCell(1, 1))
             .MoveTo(InCell(2, 2))
             .Do([] { ActiveImageView()->ImageWindow().Close(); })
             .MouseUp());
    EXPECT_EQ(ActiveImageView(), nullptr);
  }
  // And the program may end while there are handles.
  OpenWithLayer();
  Play(Script().ChooseMenu({"Size", "Stretch"}));
}

TEST_F(MovingTest, ASelectionOrALayerIsCopiedIntoAnotherPhoto) {
  for (const bool selects : {true, false}) {
    TImageView& other = *OpenPhoto({"ccc", "ccc", "ccc"}, kCell).Views().front();
    // Moves this window 420 to the right so that the next one does not cover the spot where the
    // drag ends.
    other.ImageWindow().SetFrame(other.ImageWindow().GetFrame() + LongPoint{0, 420});
    selects ? OpenWithSelection({"kr"}, {0, 0, 1, 1}) : OpenWithLayer();
    // Held by reference, because Photo() means the other photo once the drag has ended there.
    const TImageDocument& source = Photo();
    const auto before = CopyOfDocument(source);
    const platform::Spot inOther([&] { return other.LocalToScreenPoint({100, 100}); });
    // The drag starts at the centre of the black cell and ends at 100, 100, the centre of cell (2,
    // 2), so the piece lands exactly on that cell.
    Play(Script().ChooseMenu({"Tools", "Move"}).Drag(selects ? InCell(0, 0) : InCell(1, 1), inOther));
    EXPECT_EQ(ActiveImageView(), &other);
    ExpectPhoto({"ccc", "ccc", "cck"});
    // Between photos a move only copies; the source must stay as it was.
    EXPECT_TRUE(AreDocumentsEqual(source, *before));
  }
}

TEST_F(MovingTest, AWholeChannelIsCopiedIntoAnotherPhotoAsGrey) {
  TImageView& other = *OpenPhoto({"cc", "cc"}, kCell).Views().front();
  const auto before = CopyOfDocument(Photo());
  other.ImageWindow().SetFrame(other.ImageWindow().GetFrame() + LongPoint{0, 420});
  const TImageDocument& source = OpenPhoto({"rg", "by"}, kCell);
  const auto sourceBefore = CopyOfDocument(source);
  // Only channel 1, green, is active and shown, so the drag takes that channel and not the
  // colours.
  ActiveImageView()->SetChannelState(ChannelMaskBit(1), ChannelMaskBit(1));
  const platform::Spot inOther([&] { return other.LocalToScreenPoint({20, 20}); });
  Play(Script().ChooseMenu({"Tools", "Move"}).Drag(InCell(0, 0), inOther));
  ASSERT_EQ(ActiveImageView(), &other);
  // Green is 0 in the red and blue cells and 255 in the green and yellow ones, which gives a black
  // and a white column.
  ExpectPhoto({"k.", "k."});
  EXPECT_TRUE(AreDocumentsEqual(source, *sourceBefore));
  Play(Script().Press(platform::KeyFor('z'), kControl));
  EXPECT_TRUE(AreDocumentsEqual(Photo(), *before));
}

TEST_F(MovingTest, WhatIsCopiedIntoAnotherPhotoTakesItsMode) {
  for (const ImageMode mode :
       {ImageMode::kGreyscale, ImageMode::kCMYK, ImageMode::kIndexed, ImageMode::kBitmap}) {
    TImageView& other = *OpenPhoto({"..k", "...", "..."}, kCell).Views().front();
    // The receiving photo is converted before the copy is taken, so the undo below is compared
    // with the converted state.
    ConvertDocumentMode(Photo(), {.mode = mode});
    const auto before = CopyOfDocument(Photo());
    other.ImageWindow().SetFrame(other.ImageWindow().GetFrame() + LongPoint{0, 420});
    OpenWithSelection({"kr"}, {0, 0, 1, 1});
    const platform::Spot inOther([&] { return other.LocalToScreenPoint({100, 100}); });
    Play(Script().ChooseMenu({"Tools", "Move"}).Drag(InCell(0, 0), inOther));
    ASSERT_EQ(ActiveImageView(), &other);
    // InCell now refers to the photo that received the piece, which the assertion above has made
    // sure of.
    Play(Script().Do([] { EXPECT_EQ(platform::ScreenColorAt(InCell(2, 2).OnScreen()) & 0xFFFFFF, 0u); }));
    Play(Script().Press(platform::KeyFor('z'), kControl));
    EXPECT_TRUE(AreDocumentsEqual(Photo(), *before));
  }
}

TEST_F(MovingTest, WhatIsCopiedIntoALayerMaskBecomesGrey) {
  TImageView& other = *OpenPhoto({"ccc", "ccc", "ccc"}, kCell).Views().front();
  TLayer& layer = AddSolidLayer(Photo(), 255, Photo().GetBounds());
  layer.mask = NewConstantPixelBuffer(Photo().GetBounds(), 8, 255);
  Photo().ImageData()->SetTargetLayer(1);
  Photo().RefreshLayerDisplays();
  // The mask is what gets changed while the colours stay visible, so the drop must go into the
  // mask.
  other.SetChannelState(ChannelMaskBit(Photo().MaskSlot()), CompositeMaskForMode(Photo().Mode()));
  other.ImageWindow().SetFrame(other.ImageWindow().GetFrame() + LongPoint{0, 420});
  const auto before = CopyOfDocument(Photo());
  OpenWithLayer();
  Photo().ImageData()->SetTargetLayer(1);
  Photo().Selection().SetSelection(NewConstantPixelBuffer({kCell, kCell, 2 * kCell, 2 * kCell}, 8, 255));
  const platform::Spot inOther([&] { return other.LocalToScreenPoint({100, 100}); });
  Play(Script().ChooseMenu({"Tools", "Move"}).Drag(InCell(1, 1), inOther));
  // Black in the mask hides the white layer in cell (2, 2) and lets the cyan beneath show through.
  ExpectPhoto({"...", "...", "..c"});
  Play(Script().Press(platform::KeyFor('z'), kControl));
  EXPECT_TRUE(AreDocumentsEqual(Photo(), *before));
}

TEST_F(MovingTest, APhotoDroppedOnAKeptPlaceFillsItAfterAsking) {
  OpenWithLayer();
  TImageView& page = *ActiveImageView();
  page.ImageWindow().SetFrame(page.ImageWindow().GetFrame() + LongPoint{0, 420});
  TLayer& place = AddSolidLayer(Photo(), 128, {0, 0, kCell, 2 * kCell});
  // The placement is given in fixed-point numbers and covers the first two cells of the top row,
  // like the layer's pixels.
  place.placement.rect = {0, 0, IntToFixed(kCell), IntToFixed(2 * kCell)};
  const auto before = CopyOfDocument(Photo());
  TImageDocument& photo = OpenPhoto({"ccmm", "ccmm"}, kCell);
  const platform::Spot onPlace([&] { return page.LocalToScreenPoint({20, 20}); });
  // The photo measures 160 by 80 and the place 80 by 40, so it is halved and "ccmm" becomes "cm".
  // The place decides the position, not the exact spot of the drop.
  Play(Script().ChooseMenu({"Tools", "Move"}).Drag(AtCorner(1, 2), onPlace).Click("Replace"));
  ExpectPhoto({"cmrr", "gkgg", "bbbb", "yyyy"});
  Play(Script().ChooseMenu({"Edit", "Undo Copy Layer"}));
  EXPECT_TRUE(AreDocumentsEqual(Photo(), *before));

  photo.Views().front()->ImageWindow().Select();
  // Now only the two magenta cells of the top row are taken. They have just the size of the place
  // and fill it unscaled.
  photo.Selection().SetSelection(NewConstantPixelBuffer({0, 2 * kCell, kCell, 4 * kCell}, 8, 255));
  Settle();
  Play(Script().Drag(InPhoto({kCell / 2, 3 * kCell}), onPlace).Click("Replace"));
  ExpectPhoto({"mmrr", "gkgg", "bbbb", "yyyy"});
}

TEST_F(MovingTest, AReducedViewShowsTheDragAmongTheOtherLayers) {
  OpenWithLayer();
  AddSolidLayer(Photo(), 255, {3 * kCell, 0, 4 * kCell, 4 * kCell});
  Photo().ImageData()->SetTargetLayer(1);
  ActiveImageView()->SetMagnification(-3, WindowSizing::kKeep);
  // Returns a check to be run later in the script. It captures by copy, since the list of colours
  // passed in is gone by then.
  const auto expectColumn = [](int column, const std::vector<uint32_t>& colors) {
    return [=] {
      for (int row = 0; row < 4; ++row)
        EXPECT_EQ(platform::ScreenColorAt(InCell(row, column).OnScreen()), colors[row]);
    };
  };
  // The square has to show below the white bar in the bottom row, as in the finished photo. In the
  // second half, the right side opens from -40 to 160; at column 2 that leaves 0 to 120, three
  // black cells.
  ExpectNoChange(Script()
                     .ChooseMenu({"Tools", "Move"})
                     .MouseDown(InCell(1, 1))
                     .MoveTo(InCell(2, 1))
                     .Do(expectColumn(1, {0xFF0000, 0x00FF00, 0, 0xFFFFFF}))
                     .Press(Key::kEscape)
                     .MouseUp()
                     .ChooseMenu({"Size", "Perspective"})
                     .Stroke({AtCorner(2, 2), AtCorner(3, 2), AtCorner(4, 4)})
                     .Do(expectColumn(2, {0, 0, 0, 0xFFFFFF}))
                     .Press(Key::kEscape));
}

TEST_F(MovingTest, AMaskGoesWithItsLayerOnlyWhileItIsLinked) {
  for (const bool linked : {true, false}) {
    OpenWithLayer();
    TLayer& layer = AddSolidLayer(Photo(), 255, {0, 0, kCell, 4 * kCell});
    layer.mask = NewConstantPixelBuffer(Photo().GetBounds(), 8, 255);
    // The mask hides the layer's first cell, so red shows there. The layer is plain white, and
    // only the mask can reveal a flip.
    layer.mask->FillRect({0, 0, kCell, kCell}, 0);
    layer.maskLinked = linked;
    Photo().RefreshLayerDisplays();
    ExpectUndoAndRedo("Reshape", Script()
                                     .ChooseMenu({"Size", "Stretch"})
                                     .ChooseMenu({"Orientation", "Flip Left to Right"})
                                     .Press(Key::kReturn));
    // A linked mask is flipped too and the red gap goes to the last cell. An unlinked one stays
    // where it is.
    ExpectPhoto({linked ? "...r" : "r...", "gkgg", "bbbb", "yyyy"});
  }
}

TEST_F(MovingTest, AMaskThatIsLargerThanItsLayerStillHidesItAfterATurn) {
  OpenPhoto({"rrrr", "rrrr", "rrrr", "rrrr"}, kCell);
  const LongRect content = {kCell, kCell, 2 * kCell, 3 * kCell};
  TLayer& layer = AddSolidLayer(Photo(), 255, content);
  // The mask hides the whole layer and reaches far beyond its pixels on every side.
  layer.mask = NewConstantPixelBuffer(Photo().GetBounds(), 8, 0);
  layer.maskLinked = true;
  const RealQuad turned = TurnedQuad(QuadFromRect(content), 0.3);
  NewTransformLayerCommand(*ActiveImageView(), Photo().ImageData()->GetLayerRef(1), turned)->DoIt();
  // The photo is pure red, so its green channel is 0 throughout. Any white of the layer at the
  // turned edges would show up here as a value above 0.
  EXPECT_EQ(Photo().GetFlattenedChannels()[1]->GetContentBounds(0), LongRect{}) << "a fringe is seen";
  // This pixel lies below the layer's own pixels, where the mask must go on hiding.
  EXPECT_EQ(layer.mask->GetPixel({3 * kCell, 2 * kCell}), 0);
}

TEST_F(MovingTest, DeleteTakesAwayWhatHasHandles) {
  OpenWithLayer();
  // The click picks the square, so Delete removes the layer rather than pixels.
  ExpectUndoAndRedo("Delete Layer", Script().Click(InCell(1, 1)).Press(Key::kDelete));
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 1);

  OpenWithSelection({"rgb"}, {0, 0, 1, 1});
  // The red piece floats above green when it is deleted. Green must be whole, and the cell the red
  // came from stays white.
  Play(Script().ChooseMenu({"Size", "Stretch"}).Drag(InCell(0, 0), InCell(0, 1)).Press(Key::kDelete));
  ExpectPhoto({".gb"});
}

}  // namespace
