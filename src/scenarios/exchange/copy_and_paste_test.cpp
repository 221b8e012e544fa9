// Cut, Copy and Paste inside the program.

#include "app/testing/editor_fixture.h"
#include "codes/commands/clipboard.h"
#include "codes/product/buttons.h"
#include "commands/clipboard/clipboard_image.h"
#include "commands/clipboard/drop_shadow.h"
#include "commands/clipboard/paste.h"
#include "document/new_image/new_image.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "product/controller/product_app.h"
#include "testing/printers.h"

namespace {

// Draws photos as sketches with one letter for a square of kCell pixels, so that expected pictures
// can be read in the tests. What was copied belongs to the program and not to a photo, which lets
// a test copy from one photo and go on in the next.
class CopyAndPasteTest : public EditorFixture {
protected:
  static constexpr int kCell = 20;

  // Turns cells into pixels, in the order top, left, bottom, right: {0, 1, 1, 2} becomes {0, 20,
  // 20, 40}.
  static LongRect Cells(const LongRect& cells) {
    return {cells.top * kCell, cells.left * kCell, cells.bottom * kCell, cells.right * kCell};
  }
  // The selection is set directly and not by a command, so the menus have to be told, or items
  // could stay grey from before.
  static void Select(const LongRect& cells) {
    Photo().Selection().SetSelection(NewConstantPixelBuffer(Cells(cells), 8, 255));
    InvalidateMenuState();
    Settle();
  }
  static void PlayEdit(const std::string& item) { Play(Script().ChooseMenu({"Edit", item})); }
  void CopyAllOf(const Sketch& sketch) {
    OpenPhoto(sketch, kCell);
    PlayEdit("Select All");
    PlayEdit("Copy");
  }

  static ClipboardImageRef Copied() { return Clipboard().Current<TClipboardImageView>(); }
  static Sketch CopiedSketch() { return SketchOf(Copied()->Document(), kCell); }
};

TEST_F(CopyAndPasteTest, APasteBecomesALayerOnTheSelectionAndIsUndoneInOneStep) {
  OpenPhoto({"rgb", "yyy"}, kCell);
  Select({0, 0, 1, 2});
  // Nothing has been copied yet, and the dispatch reports that by returning false.
  EXPECT_FALSE(Application().DispatchMenuCommand(kCmdPaste));
  PlayEdit("Copy");
  EXPECT_FALSE(Photo().NeedsSaving());
  EXPECT_EQ(GetFeatures().Shared<NewImageHooks>().clipboardImageSize()->size, (LongPoint{kCell, 2 * kCell}));

  // The copied "rg" lands on the last two cells of the lower row and turns "yyy" into "yrg".
  Select({1, 1, 2, 3});
  ExpectUndoAndRedo("Paste", Script().ChooseMenu({"Edit", "Paste"}));
  ExpectPhoto({"rgb", "yrg"});
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 2);
  EXPECT_FALSE(Photo().Selection().HasSelection());
}

// Cut changes both the photo and the clipboard, so its undo must bring back the "m" that was
// copied from the other photo.
TEST_F(CopyAndPasteTest, UndoGivesBackThePixelsAndWhatWasCopiedBefore) {
  CopyAllOf({"m"});
  OpenPhoto({"rgb"}, kCell);
  Select({0, 1, 1, 2});
  ExpectUndoAndRedo("Cut", Script().ChooseMenu({"Edit", "Cut"}));
  ExpectPhoto({"r.b"});
  EXPECT_EQ(CopiedSketch(), Sketch{"g"});
  EXPECT_FALSE(Photo().Selection().HasSelection());

  PlayEdit("Undo Cut");
  EXPECT_EQ(CopiedSketch(), Sketch{"m"});
}

TEST_F(CopyAndPasteTest, APasteLandsInTheMiddleAndInsideThePhoto) {
  OpenPhoto({"rrrr", "gggg", "bbbb"}, 100);
  Play(Script().ChooseMenu({"View", "Fit in Window"}));
  const TImageView& view = *ActiveImageView();
  // The photo is 300 high and 400 wide, so a piece of 60 by 100 is centred at (300 - 60) / 2 = 120
  // and (400 - 100) / 2 = 150.
  EXPECT_EQ(PlaceOfPaste(view, {60, 100}), (LongPoint{120, 150}));
  // Centred on this selection the piece would start at 265 and -45. It is moved inside the photo,
  // to 300 - 60 = 240 and to 0.
  EXPECT_EQ(PlaceOfPaste(view, {60, 100}, LongRect{290, 0, 300, 10}), (LongPoint{240, 0}));
  // A piece larger than the photo cannot fit inside, so it starts at the top left corner.
  EXPECT_EQ(PlaceOfPaste(view, {500, 500}), (LongPoint{0, 0}));
}

TEST_F(CopyAndPasteTest, WhatIsLargerThanThePhotoIsKeptWhole) {
  CopyAllOf({"rgb", "cmy"});
  OpenPhoto({"kk"}, kCell);
  PlayEdit("Paste");
  ExpectPhoto({"rg"});
  // The photo shows one row of two cells, but the layer keeps all six.
  EXPECT_EQ(Photo().ImageData()->GetTargetLayerRef()->GetBounds(), Cells({0, 0, 2, 3}));
}

TEST_F(CopyAndPasteTest, PasteIntoShowsInsideTheSelectionAndWithAltOutside) {
  CopyAllOf({"rgb"});
  OpenPhoto({"kkk"}, kCell);
  Select({0, 1, 1, 2});
  ExpectUndoAndRedo("Paste Into", Script().ChooseMenu({"Edit", "Paste Into"}));
  ExpectPhoto({"kgk"});
  EXPECT_TRUE(Photo().Selection().HasFloatingImage());

  PlayEdit("Undo Paste Into");
  // The undo above has restored the black photo and its selection, so the same paste can be tried
  // with Alt. Now the middle cell stays black and the outer ones show the copy.
  Application().DispatchMenuCommand(kCmdPasteInto, kAlt);
  ExpectPhoto({"rkb"});
}

TEST_F(CopyAndPasteTest, ACopyOfALayerHasItsShapeAndAnEmptyOneIsRefused) {
  OpenPhoto({"rrr", "rrr"}, kCell);
  AddSolidLayer(Photo(), 0, Cells({0, 1, 1, 2}));
  // The selection covers the whole photo at half strength. The copy still shrinks to the one cell
  // that the layer fills, and its mask carries the 128.
  Photo().Selection().SetSelection(NewConstantPixelBuffer(Photo().GetBounds(), 8, 128));
  Photo().RefreshLayerDisplays();
  InvalidateMenuState();
  PlayEdit("Copy");
  const ClipboardImageRef copied = Copied();
  ASSERT_EQ(copied->Size(), (LongPoint{kCell, kCell}));
  EXPECT_EQ(copied->Mask().GetPixel({5, 5}), 128);

  // The lower row holds nothing of the layer. The refused Cut must leave the earlier copy in
  // place, hence the comparison of the references.
  Select({1, 0, 2, 3});
  ExpectNoChange(Script().ChooseMenu({"Edit", "Cut"}).Click("OK"));
  EXPECT_EQ(Copied(), copied);
}

TEST_F(CopyAndPasteTest, SomeChannelsAreCopiedAsTheyAre) {
  OpenPhoto({"."}, kCell);
  // The bits choose channels, the lowest being red. Red and green of a white photo give yellow,
  // and 0b100 below leaves blue alone, which is copied as a single channel without colour.
  ActiveImageView()->SetTarget(0b011);
  EXPECT_EQ(SketchOf(NewClipboardImageView(*ActiveImageView())->Document(), kCell), Sketch{"y"});
  ActiveImageView()->SetTarget(0b100);
  const ClipboardImageRef blue = NewClipboardImageView(*ActiveImageView());
  EXPECT_EQ(blue->Document().ImageData()->Layout(), (ChannelLayout{ImageMode::kMultichannel, 8, 1}));

  // One channel can get no layer.
  Select({0, 0, 1, 1});
  PlayEdit("Copy");
  ExpectNoChange(Script().ChooseMenu({"Edit", "Paste"}).Click("OK"));
}

TEST_F(CopyAndPasteTest, APastedLayerHasHandlesAndCanBeMovedCopiedAndCut) {
  const Sketch square = {"rrr", "rrr", "rrr"};
  CopyAllOf(square);
  OpenPhoto({"kkk"}, kCell * 3);
  PlayEdit("Paste");
  // The photo is 60 high and 180 wide, and the pasted square of 60 lies in its middle. Dragging
  // from column 90 to column 30 moves it onto the first cell. With no selection, Copy and Cut then
  // take the whole layer.
  Play(Script().Drag(InPhoto({30, 90}), InPhoto({30, 30})).ChooseMenu({"Edit", "Copy"}));
  ExpectPhoto({"rkk"});
  PlayEdit("Cut");
  ExpectPhoto({"kkk"});
  EXPECT_EQ(CopiedSketch(), square);
}

TEST_F(CopyAndPasteTest, ANewPhotoFitsWhatWasCopiedAndTakesItIntoItsEmptyLayer) {
  CopyAllOf({"rgb", "cmy"});
  // Enter accepts the size that the dialog proposes, which is that of the copy. The paste fills
  // the empty layer of the new photo instead of adding a second one.
  Play(Script().ChooseMenu({"File", "New…"}).Press(Key::kEnter).ChooseMenu({"Edit", "Paste"}));
  ExpectPhoto({"rgb", "cmy"});
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 1);
}

TEST_F(CopyAndPasteTest, PasteAsLayerAsksForItsName) {
  CopyAllOf({"r"});
  // Leaving the name dialog with Escape must give up the paste as a whole.
  ExpectNoChange(Script().ChooseMenu({"Edit", "Paste as Layer…"}).Press(Key::kEscape));
  ExpectUndoAndRedo("Paste as Layer",
                    Script().ChooseMenu({"Edit", "Paste as Layer…"}).Type("Rose").Press(Key::kEnter));
  EXPECT_EQ(Photo().ImageData()->GetLayerName(1), "Rose");
}

TEST_F(CopyAndPasteTest, TheButtonsSayWhatIsMissing) {
  OpenPhoto({"rg"}, kCell);
  // The button is captured by value, since the returned action runs later, inside the script.
  const auto press = [](ButtonNumber button) { return [=] { ProductApp().DoCommand(button); }; };
  for (const auto& [button, missing] : {std::pair(kButtonCut, "Select a part"),
                                        {kButtonPaste, "nothing to paste"},
                                        {kButtonPasteInto, "nothing to paste"}})
    ExpectNoChange(Script().Do(press(button)).ExpectText(missing).Click("OK"));
  // Without a selection Cut asks for one, as checked above, while Copy takes the whole photo.
  Play(Script().Do(press(kButtonCopy)));
  EXPECT_EQ(CopiedSketch(), Sketch{"rg"});
  Play(Script().Do(press(kButtonPaste)));
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 2);
}

TEST_F(CopyAndPasteTest, AShadowFallsUnderTheSelectionAndAWholePhotoGetsRoomForIt) {
  const auto cast = [](LongPoint offset, uint8_t opacity) {
    return [=] { PostEvent(NewDropShadowCommand(*ActiveImageView(), offset, opacity)); };
  };
  OpenPhoto({"rg.", "..."}, kCell);
  Select({0, 0, 1, 2});
  // The offset is one cell down and one to the right, so the shadow of "rg" covers the last two
  // cells of the lower row in full black.
  ExpectUndoAndRedo("Shadow", Script().Do(cast({kCell, kCell}, 255)));
  ExpectPhoto({"rg.", ".kk"});

  OpenPhoto({"rg"}, kCell);
  PlayEdit("Select All");
  // With everything selected there is no free place for a shadow one cell to the left, so the
  // photo grows from two cells to four. At 127 of 255 the shadow is half as strong and appears as
  // "+" beside the red cell.
  ExpectUndoAndRedo("Shadow", Script().Do(cast({0, -kCell}, 127)));
  ExpectPhoto({".+rg"});
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 3);
}

}  // namespace
