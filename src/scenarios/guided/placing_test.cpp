// A photo from a file goes into the places of a page.

#include "app/testing/editor_fixture.h"
#include "commands/canvas/resize_commands.h"
#include "commands/clipboard/place_image.h"
#include "commands/layers/placeholder.h"
#include "document/image/new_layers.h"
#include "document/image/project_pages.h"
#include "document/shapes/draw_words.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "exchange/transfer/drops.h"
#include "foundation/files/file_replacement.h"
#include "foundation/settings/settings.h"
#include "platform/transfer/drag_and_drop.h"
#include "print/job/print_document.h"
#include "print/job/print_hooks.h"
#include "product/controller/photo_operations.h"
#include "product/hold/hold_folder.h"
#include "product/placing/place_photo.h"
#include "projects/templates/open_project.h"
#include "testing/printers.h"
#include "tools/base/tool_box.h"

namespace {

// Puts photos into the places of plain pages, cards and albums, by direct calls, drops, pastes,
// clicks and drags, and then checks bounds or pixels. FileOf writes the photo's file and closes
// the photo again, so it has to run before the page is opened. AddPlace gives an empty layer a
// placement, and on a page from OpenPage the first such layer has index 1. Tests that set
// UpsampleTemplates to "0" keep the page at its resolution, so their expected numbers are plain
// page pixels; without it a coarse page becomes finer when a photo arrives.
class PlacingPhotos : public EditorFixture {
protected:
  std::filesystem::path FileOf(const Sketch& sketch, int scale) {
    // The tray serves as a way to write a file. It never replaces one, so a test can call this
    // twice and get two files.
    const std::filesystem::path file = WriteHeldCopy(OpenPhoto(sketch, scale), "photo");
    Photo().CloseUnasked();
    Settle();
    return file;
  }

  // At 72 pixels to the inch.
  static TLayer& AddPlace(const LongRect& rect, int16_t degrees = 0) {
    TLayer& layer = AddSolidLayer(Photo(), 0, {});
    // Placements are fixed-point numbers that do not count pixels of the page. They agree with its
    // pixels only at 72 to the inch, as OpenPage sets it.
    layer.placement.rect = {IntToFixed(rect.top), IntToFixed(rect.left), IntToFixed(rect.bottom),
                            IntToFixed(rect.right)};
    layer.placement.rotation = degrees;
    return layer;
  }

  // Two squares of 100 each way make a page of 200 by 200 pixels.
  void OpenPage() { OpenPhoto({"..", ".."}, 100).SetResolution(IntToFixed(72)); }
  static void OpenCard() {
    const auto folder = CardFolder(CardPurpose::kInvitation, CardKind::kSideFoldedTwice);
    Play(Script().Do([&] { OpenTemplateProject({{folder / "Wedding.qn"}}); }));
  }
  static LongRect PlaceOf(int index) {
    return GetPlacementRect(*Photo().ImageData()->GetLayerRef(index), Photo());
  }
  // Points are written with the vertical part first, and rectangles as top, left, bottom, right.
  static LongPoint MiddleOf(const LongRect& rect) {
    return rect.TopLeft() + LongPoint{rect.Height() / 2, rect.Width() / 2};
  }
  static bool IsRedAt(LongPoint pixel) {
    // Channel 0 is red and channel 1 green. White is full in both, so red alone would not tell a
    // red photo from an empty page.
    const ChannelSet seen = Photo().GetMergedChannels();
    return seen[0]->GetPixel(pixel) == 255 && seen[1]->GetPixel(pixel) == 0;
  }
  static void DropAt(LongPoint pixel, const std::filesystem::path& file) {
    // The action runs after this function has returned, so it keeps copies of the point and the
    // path.
    PostAction(nullptr, [=] { TakeDrop({InPhoto(pixel).OnScreen(), {file}}); });
  }
  static LongRect BoundsOfLayer(int index) { return Photo().ImageData()->GetLayerRef(index)->GetBounds(); }
};

TEST_F(PlacingPhotos, FillFreePlacesFirstThenAskAndWithoutAPlaceTakeTheMiddle) {
  const auto file = FileOf({"rrr", "rrr"}, 100);
  WriteAppSettingString("UpsampleTemplates", "0");
  OpenPage();
  AddPlace({0, 0, 60, 60});
  AddPlace({100, 100, 160, 160});
  int placed = 0;
  const Connection counting = PhotoPlaced().Connect([&](TImageView&) { ++placed; });
  const auto place = [&] { PostAction(nullptr, [&] { PlacePhotoInProject(file); }); };

  ExpectUndoAndRedo("Add Photo", Script().Do(place));
  // The photo is 300 by 200. Fitted to a width of 60 it is 40 high, and centred in the place it
  // runs from 10 to 50.
  EXPECT_EQ(BoundsOfLayer(1), (LongRect{10, 0, 50, 60}));
  Play(Script().Do(place));
  EXPECT_EQ(BoundsOfLayer(2), (LongRect{110, 100, 150, 160}));
  // Both places are taken by now, so the third photo leads to a question.
  ExpectNoChange(Script().Do(place).Click("Cancel"));
  // Neither undo and redo nor the cancelled attempt may count as a placing.
  EXPECT_EQ(placed, 2);

  OpenPage();
  Play(Script().Do(place));
  // On a page without places the photo gets half the width, 100 pixels. Its height is then about
  // 67, which centred on 200 runs from 66 to 133.
  EXPECT_EQ(BoundsOfLayer(1), (LongRect{66, 50, 133, 150}));
}

TEST_F(PlacingPhotos, CoverATiltedWindow) {
  const auto file = FileOf({"rrr", "rrr"}, 100);
  WriteAppSettingString("UpsampleTemplates", "0");
  OpenPage();
  AddPlace({70, 70, 130, 130}, 45).mask = NewConstantPixelBuffer(Photo().GetBounds(), 8, 255);
  PlacePhotoInProject(file);
  // The four corners of a square of 60 that stands on one of them.
  const Sketch pixels = SketchOf(Photo(), 1);
  // Half the diagonal of the square is about 42, so its corners lie near 58 and 142 and these
  // samples just inside them. A photo merely fitted in, 60 by 40, would not reach them.
  EXPECT_EQ((std::string{pixels[62][100], pixels[138][100], pixels[100][62], pixels[100][138]}), "rrrr");
}

TEST_F(PlacingPhotos, AreAsSharpAsTheirFileWhenTheyAreEnlarged) {
  // Forty stripes, black and white in turn, each 20 pixels wide in a file of 800 by 800.
  std::string stripes;
  while (stripes.size() < 40) stripes += "k.";
  const auto file = FileOf(Sketch(40, stripes), 20);
  WriteAppSettingString("UpsampleTemplates", "0");
  OpenPage();
  // Thirty pixels cannot show forty stripes, so an enlargement made from the page's own pixels
  // would have lost them.
  AddPlace({0, 0, 30, 30});
  Play(Script().Do([&] { PlacePhotoInProject(file); }));
  const auto expectStripesOnScreen = [&] {
    for (int stripe = 0; stripe < 40; ++stripe) {
      // At a width of 200 each stripe takes 5 pixels, and adding 2 reads its middle, away from
      // softened edges.
      const uint32_t color = platform::ScreenColorAt(InPhoto({60, 5 * stripe + 2}).OnScreen());
      EXPECT_EQ(color, stripes[stripe] == 'k' ? 0u : 0xFFFFFFu) << stripe;
    }
  };
  // The click brings up the handles, and the corner at 30 is then pulled to 200. The colours are
  // read while the button is still down, so the view during the drag must be sharp too, not only
  // the final result.
  ExpectUndoAndRedo("Reshape", Script()
                                   .Click(InPhoto({15, 15}))
                                   .MouseDown(InPhoto({30, 30}))
                                   .MoveTo(InPhoto({200, 200}))
                                   .Do(expectStripesOnScreen)
                                   .MouseUp()
                                   .Press(Key::kReturn));
  // One character for every 5 pixels gives one for each stripe.
  EXPECT_EQ(SketchOf(Photo(), 5)[20], stripes);
}

TEST_F(PlacingPhotos, CanBeDraggedBehindTheirWindowAlsoOnceThePageIsFiner) {
  const auto file = FileOf({"rrbb"}, 100);
  WriteAppSettingString("UpsampleTemplates", "0");
  OpenPage();
  const LongRect window = {0, 140, 60, 200};
  TLayer& layer = AddPlace(window);
  // The mask is open only over the window, and it is unlinked so that it stays there while the
  // photo moves behind it.
  layer.mask = NewConstantPixelBuffer(Photo().GetBounds(), 8, 0);
  layer.mask->FillRect(window, 255);
  layer.maskLinked = false;
  Play(Script().Do([&] {
    PlacePhotoInProject(file);
    PostEvent(NewResizeCommand(Photo(), {{400, 400}, IntToFixed(144), DensityUnit::kPerInch}));
  }));
  const auto seen = [] {
    const Sketch all = SketchOf(Photo(), 10);
    // The resized page has 40 columns of 10 pixels and the window covers columns 28 to 39.
    // Starting at 27 also shows the empty column beside it.
    return all[2].substr(27);
  };
  EXPECT_EQ(seen(), ".rrrrrrbbbbbb");
  // The border between red and blue lies at 340, the middle of the window. Moving the photo 60 to
  // the left puts it on the window's edge at 280, and blue fills the rest only if the part beyond
  // the page's edge was kept.
  Play(Script().Click(InPhoto({60, 300})).Drag(InPhoto({60, 380}), InPhoto({60, 320})).Press(Key::kReturn));
  EXPECT_EQ(seen(), ".bbbbbbbbbbbb");
}

TEST_F(PlacingPhotos, MakeACoarsePageFinerAsFarAsThePhotoHasDetail) {
  const auto file = FileOf({"rrr", "rrr"}, 100);
  OpenPage();
  // The 200 rows of the photo over the height of the place give 480, 160, about 131 and about 76
  // pixels to the inch. The expected results are the steps at or below these, with 200 as the
  // highest and the page's own 72 as the lowest.
  const std::pair<LongPoint, double> cases[] = {
      {{30, 30}, 200}, {{90, 90}, 150}, {{110, 110}, 120}, {{190, 190}, 72}};
  for (const auto& [place, resolution] : cases)
    EXPECT_EQ(ChooseUpsampleResolution(Photo(), {200, 300}, place), resolution) << place.v;

  AddPlace({0, 0, 36, 36});
  ExpectUndoAndRedo("Add Photo", Script().Do([&] { PlacePhotoInProject(file); }));
  EXPECT_EQ(Photo().Resolution(), IntToFixed(200));
  // The place is half an inch wide, which is 100 pixels at the new resolution.
  EXPECT_EQ(BoundsOfLayer(1).Width(), 100);
}

TEST_F(PlacingPhotos, FillTheWindowOfACardAlsoInTheCopyForPrinting) {
  const auto file = FileOf({"rrr", "rrr"}, 500);
  OpenCard();
  const int index = FindPlaceholderLayer(Photo()).value();
  ExpectUndoAndRedo("Add Photo", Script().Do([&] { PlacePhotoInProject(file); }));

  const TLayer& layer = *Photo().ImageData()->GetLayerRef(index);
  const LongPoint middle = MiddleOf(PlaceOf(index));
  // The copy for printing is read as well as the page, since a photo that shows on screen could
  // still be missing on paper.
  const auto printed = CopyForPrinting(Photo());
  EXPECT_EQ(printed->GetMergedChannels()[0]->GetPixel(middle), 255);
  EXPECT_EQ(printed->GetMergedChannels()[1]->GetPixel(middle), 0);
  EXPECT_FALSE(GetPrintHooks().hasArtwork(layer));
}

TEST_F(PlacingPhotos, ADroppedFileFillsThePlaceUnderThePointerAsAChosenOneDoes) {
  const auto file = FileOf({"rrr", "rrr"}, 100);
  OpenPage();
  AddPlace({0, 0, 36, 36});
  AddPlace({108, 108, 144, 144});
  // The point lies in the second place while the first is free too, so the pointer must decide and
  // not the order.
  ExpectUndoAndRedo("Add Photo", Script().Do([&] { DropAt({120, 120}, file); }));
  EXPECT_EQ(Photo().Resolution(), IntToFixed(200));
  EXPECT_TRUE(BoundsOfLayer(1).IsEmpty());
  // From 72 to 200 pixels to the inch, 108 becomes 300 and 144 becomes 400. The photo is 100 wide
  // and about 67 high, centred on 350.
  EXPECT_EQ(BoundsOfLayer(2), (LongRect{316, 300, 383, 400}));
}

TEST_F(PlacingPhotos, ADropOnACardFillsItsWindowAndThenAsks) {
  const auto file = FileOf({"rrr", "rrr"}, 500);
  OpenCard();
  const int index = FindPlaceholderLayer(Photo()).value();
  const int layers = Photo().ImageData()->CountLayers();
  // The place is looked up anew for each drop, since placing a photo can change the page's
  // resolution.
  const auto drop = [&] { DropAt(MiddleOf(PlaceOf(index)), file); };
  ExpectUndoAndRedo("Add Photo", Script().Do(drop));
  EXPECT_TRUE(IsRedAt(MiddleOf(PlaceOf(index))));
  // The photo fills the layer of the window instead of adding one.
  EXPECT_EQ(Photo().ImageData()->CountLayers(), layers);

  ExpectNoChange(Script().Do(drop).Click("Cancel"));
  // The window is full now, so the photo becomes a new layer, whose index is the old count of
  // layers.
  Play(Script().Do(drop).Click("Lay on Top"));
  EXPECT_TRUE(ShownSide(Photo()).ContainsRect(BoundsOfLayer(layers)));
  // Half the width of the side, with 2 pixels to spare for rounding.
  EXPECT_LE(BoundsOfLayer(layers).Width(), ShownSide(Photo()).Width() / 2 + 2);
}

TEST_F(PlacingPhotos, APasteFillsThePickedWindowOfACardAndElseLiesOnTheSideThatIsShown) {
  OpenPhoto({"rr", "rr"}, 50);
  Play(Script().ChooseMenu({"Edit", "Select All"}).ChooseMenu({"Edit", "Copy"}));
  OpenCard();
  const int index = FindPlaceholderLayer(Photo()).value();
  const int layers = Photo().ImageData()->CountLayers();
  const LongPoint middle = MiddleOf(PlaceOf(index));
  // No window has been picked yet, so the paste must leave the free one alone and make a layer on
  // the shown side.
  Play(Script().ChooseMenu({"Edit", "Paste"}));
  EXPECT_TRUE(ShownSide(Photo()).ContainsRect(BoundsOfLayer(Photo().ImageData()->GetTargetLayer())));
  Play(Script().ChooseMenu({"Edit", "Undo Paste"}));

  // The click picks the window but also asks for a file. Escape ends that question, and the window
  // must stay picked for the paste.
  Play(Script().Click(InPhoto(middle)).Press(Key::kEscape).ChooseMenu({"Edit", "Paste"}));
  EXPECT_EQ(Photo().ImageData()->CountLayers(), layers);
  EXPECT_TRUE(IsRedAt(middle));
  Play(Script().ChooseMenu({"Edit", "Undo Paste"}));
  EXPECT_FALSE(IsRedAt(middle));
}

TEST_F(PlacingPhotos, AClickOnAnEmptyPlaceAsksForItsPhoto) {
  const auto file = FileOf({"rrr", "rrr"}, 500);
  Play(Script().Do([] { OpenTemplateProject({{TemplateFolder() / "Album/Four photos.qn"}}); }));
  const int first = FindPlaceholderLayer(Photo()).value();
  // Cancelling must leave the place empty and ready to ask again, which the next steps rely on.
  Play(Script().Click(InPhoto(MiddleOf(PlaceOf(first + 1)))).Click("Cancel"));
  const auto choose = [&](Script& script) -> Script& {
    return script.Click(InPhoto(MiddleOf(PlaceOf(first + 1)))).Type(file.native()).Click("Open");
  };
  ExpectUndoAndRedo("Add Photo", choose(Script().Press(Key::kEscape)));
  // The clicked place is filled, although the one before it is free as well.
  EXPECT_TRUE(IsRedAt(MiddleOf(PlaceOf(first + 1))));
  EXPECT_FALSE(IsRedAt(MiddleOf(PlaceOf(first))));
}

TEST_F(PlacingPhotos, AFileThatIsNoPhotoLeavesItsPlaceToTheNextOne) {
  const auto file = FileOf({"rrr", "rrr"}, 500);
  ReplaceFileContents(file.parent_path() / "broken.jpg", std::vector<uint8_t>(100, 'x'));
  // Makes the file dialog open in the folder that holds both files.
  WriteAppSettingString("LastFolder", file.parent_path().native());
  Play(Script().Do([] { OpenTemplateProject({{TemplateFolder() / "Album/Four photos.qn"}}); }));
  const int second = FindPlaceholderLayer(Photo()).value() + 1;
  // Shift with the arrow key adds the good photo to the broken file, so both are opened together.
  // The broken one is reported and must not use up the clicked place.
  Play(Script()
           .Click(InPhoto(MiddleOf(PlaceOf(second))))
           .Click("broken.jpg")
           .Press(Key::kRight, kShift)
           .Click("Open")
           .ExpectText("“Add Photo” could not be completed")
           .Press(Key::kReturn));
  EXPECT_TRUE(IsRedAt(MiddleOf(PlaceOf(second))));
}

TEST_F(PlacingPhotos, OnlyTheProgramShowsTheWordsOfAnEmptyPlace) {
  const auto file = FileOf({"rrr", "rrr"}, 500);
  Play(Script().Do([] { OpenTemplateProject({{TemplateFolder() / "Album/Four photos.qn"}}); }));
  const int index = FindPlaceholderLayer(Photo()).value();
  const auto darkPixels = [&](const TImageDocument& page) {
    // An empty rectangle at the middle of the place, grown by 20 up and down and by 80 to each
    // side. If it is white throughout, no content is found and no words are there.
    const LongRect words = LongRect::At(MiddleOf(PlaceOf(index)), {}).InsetByPoint({-20, -80});
    return page.GetFlattenedChannels()[0]->CloneRect(words)->GetContentBounds(255);
  };
  const auto expectPrompt = [&](bool isThere) {
    EXPECT_EQ(darkPixels(Photo()).IsEmpty(), !isThere);
    EXPECT_EQ(ClassifyColorFill(*Photo().ImageData()->GetLayerRef(index)) == ColorFill::kCaptionColor,
              isThere);
  };
  expectPrompt(true);
  // The words are only a prompt, so neither a copy with its words turned into pixels nor a merged
  // one may contain them.
  EXPECT_TRUE(darkPixels(*CopyWithWordsAsPixels(Photo())).IsEmpty());
  EXPECT_TRUE(darkPixels(*Photo().Duplicate(TImageDocument::Duplication::kMerge)).IsEmpty());

  Play(Script().Do([&] { PlacePhotoInProject(file, index); }));
  const auto removePhoto = [&](Script& script) -> Script& {
    return script.Click(InPhoto(MiddleOf(PlaceOf(index)))).Press(Key::kDelete);
  };
  // Deleting the photo must give back the empty place with its prompt, not remove the place
  // itself.
  ExpectUndoAndRedo("Delete", removePhoto(Script().Press(Key::kEscape)));
  expectPrompt(true);
}

TEST_F(PlacingPhotos, GoToTheNextFreePlaceOfAnotherSideAndShowThat) {
  const auto file = FileOf({"rrr", "rrr"}, 500);
  OpenCard();
  const LongRect front = ShownSide(Photo());
  Play(Script().Click("Inside left"));
  ASSERT_NE(ShownSide(Photo()), front);
  const int layers = Photo().ImageData()->CountLayers();
  Play(Script().Do([&] { PlacePhotoInProject(file); }));
  // An unchanged count shows that the photo went into an existing window and was not laid on the
  // side being shown.
  EXPECT_EQ(Photo().ImageData()->CountLayers(), layers);
  EXPECT_TRUE(ShownSide(Photo()).ContainsPoint(MiddleOf(PlaceOf(FindPlaceholderLayer(Photo()).value()))));
  EXPECT_EQ(ActiveImageView()->ShownPart(), ShownSide(Photo()));
}

TEST_F(PlacingPhotos, ChangePlacesWhenOneIsDraggedOntoAnother) {
  const auto red = FileOf({"r"}, 100);
  const auto blue = FileOf({"b"}, 100);
  WriteAppSettingString("UpsampleTemplates", "0");
  // Dragging one photo onto another has to work the same with either tool.
  for (const ToolId tool : {ToolId::kDefault, ToolId::kMove}) {
    OpenPage();
    AddPlace({0, 0, 40, 40});
    AddPlace({120, 120, 180, 180}, 20);
    AddPlace({0, 120, 80, 200});
    PlacePhotoInProject(red);
    PlacePhotoInProject(blue);
    Photo().InvalidateAll();
    SetCurrentTool(tool);
    const auto seen = [] {
      const Sketch all = SketchOf(Photo(), 1);
      // The first two samples are the middles of their places. The third is 4 pixels from a
      // corner, so a photo that is too small or still tilted would miss it.
      return std::string{all[20][20], all[150][150], all[4][124]};
    };
    ASSERT_EQ(seen(), "rb.");

    Play(Script().Drag(InPhoto({150, 150}), InPhoto({20, 20})));
    EXPECT_EQ(seen(), "br.");
    EXPECT_EQ(SketchOf(Photo(), 1)[2][2], 'b') << "it is upright again";
    // The third place is empty, so the photo moves there and leaves its old place free.
    Play(Script().Drag(InPhoto({20, 20}), InPhoto({40, 160})));
    EXPECT_EQ(seen(), ".rb");
    // The whole move is one step back, and it must not undo the exchange before it.
    Play(Script().ChooseMenu({"Edit", "Undo Move"}));
    EXPECT_EQ(seen(), "br.");
  }
}

}  // namespace
