// The eyedropper, the bucket, the gradient and painted lettering.

#include "app/testing/editor_fixture.h"
#include "commands/convert/mode_change.h"
#include "commands/selection/selection_commands.h"
#include "document/image/channel_values.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "framework/palettes/palette_manager.h"
#include "shell/preferences_record.h"
#include "testing/printers.h"
#include "tools/base/tool_box.h"
#include "tools/fill/gradient_fill.h"

namespace {

// Drives the tools that fill and letter. A photo is drawn as rows of letters, one for each square,
// 10 pixels wide unless a size is given. Points are row, then column, and rectangles are top,
// left, bottom, right. One script serves a whole test: each call that plays it uses up the steps
// gathered so far.
class FillToolsTest : public EditorFixture {
protected:
  static constexpr RGB8 kRed = {255, 0, 0};
  static constexpr RGB8 kBlue = {0, 0, 255};
  static constexpr RGB8 kWhite = {255, 255, 255};
  static constexpr RGB8 kBlack = {0, 0, 0};

  static void UseColors(RGB8 paint, RGB8 background = kWhite) {
    PaintColors().SetPaintColors({ColorSpec::FromRGB8(paint[0], paint[1], paint[2]),
                                  ColorSpec::FromRGB8(background[0], background[1], background[2])});
  }
  static RGB8 Paint() { return GetPaintColor(PaintColor::kForeground).GetRGB8(); }
  // Takes the composite and converts it to RGB, so the same check works in every colour mode. The
  // conversion can round, which is why many callers go through ExpectNear.
  static RGB8 ColorAt(LongPoint pixel) {
    return SampleAverageColor(Photo(), LongRect::At(pixel, {1, 1}), CompositeMaskForMode(Photo().Mode()))
        ->color.GetRGB8();
  }
  static void ExpectNear(RGB8 color, RGB8 expected, int levels) {
    for (size_t at = 0; at < 3; ++at) EXPECT_NEAR(color[at], expected[at], levels) << "component " << at;
  }
  // Selects the rectangle fully, as 255 in the mask is all and 0 is nothing.
  static void Select(const LongRect& rect) {
    PixelBufferRef mask = NewConstantPixelBuffer(rect, 8, 255);
    Photo().Selection().SetSelection(mask);
  }
  static void ShowOptionsOf(ToolId tool) {
    SetCurrentTool(tool);
    Tools().Current().ShowOptions();
  }

  Script script;
};

TEST_F(FillToolsTest, TheEyedropperSetsEitherColourAndItsSampleSizeIsKept) {
  OpenPhoto({"rb"}, 30);
  ShowOptionsOf(ToolId::kEyedropper);
  // The drag ends in the red square, which gives the paint colour; the click with Alt takes blue
  // for the background.
  ExpectNoChange(script.Drag(InPhoto({5, 50}), InPhoto({5, 5})).Click(InPhoto({5, 50}), kAlt));
  EXPECT_EQ(Paint(), kRed);
  EXPECT_EQ(GetPaintColor(PaintColor::kBackground).GetRGB8(), kBlue);
  // Escape during the press must bring back red, though the pointer is on blue.
  Play(script.MouseDown(InPhoto({5, 50})).Press(Key::kEscape).MouseUp());
  EXPECT_EQ(Paint(), kRed);

  Play(script.Click("Takes").Click("The mean of 3 × 3"));
  End();
  OpenPhoto({"rb"}, 30);
  // With Alt, a tool other than the eyedropper takes colours too, and by the same sample size.
  SetCurrentTool(ToolId::kType);
  for (const int magnification : {1, 8}) {
    ActiveImageView()->SetMagnification(magnification, WindowSizing::kFitToImage);
    UseColors(kBlack);
    Play(script.Click(InPhoto({5, 29}), kAlt));
    // Around column 29 the sample covers columns 28 to 30, two red and one blue: 255 × 2 / 3 = 170
    // and 255 / 3 = 85. Getting this at both magnifications shows that pixels of the photo are
    // counted, not of the screen.
    ExpectNear(Paint(), {170, 0, 85}, 1);
  }
}

TEST_F(FillToolsTest, OnTheLockedScratchPadEveryToolTakesAColour) {
  OpenPhoto({"."});
  UseColors(kBlue);
  Play(script.ChooseMenu({"Tools", "Bucket"}).ChooseMenu({"Tools", "Show Scratch Pad"}).Click("Locked"));
  TView& hole = Palettes().FindPanelById("scra"_code)->RequireSubView<TView>("iscr"_code);
  auto& pad = dynamic_cast<TImageView&>(*hole.SubViews().front());
  const auto before = CopyOfDocument(pad.Document());
  // The bucket is the current tool, yet on the locked pad the click only takes the reddish colour
  // there and paints nothing.
  Play(script.Click(pad.LocalToScreenPoint(pad.GetZoom().ImageToViewPoint({70, 0}))));
  ExpectNear(Paint(), kRed, 12);
  EXPECT_TRUE(AreDocumentsEqual(pad.Document(), *before));
}

TEST_F(FillToolsTest, TheBucketFillsWhatIsConnectedAndSelected) {
  OpenPhoto({"..k.", ".k..", "k.k.", "...."});
  UseColors(kRed);
  Play(script.ChooseMenu({"Tools", "Bucket"}).ExpectChecked({"Tools", "Bucket"}));
  ExpectUndoAndRedo("Bucket", script.Click(InPhoto({5, 5})));
  // Squares that touch only at a corner are not connected: the fill does not slip from the second
  // row to the white square diagonally below it.
  ExpectPhoto({"rrk.", "rk..", "k.k.", "...."});

  UseColors(kBlue);
  Select({20, 0, 40, 40});
  // The click is outside the selection, in the white at the top right. The region is followed from
  // there through unselected rows, but only its part in rows 20 to 39 is painted.
  Play(script.Click(InPhoto({5, 35})));
  ExpectPhoto({"rrk.", "rk..", "kbkb", "bbbb"});
  Select({30, 0, 40, 40});
  // The red region clicked has no pixel in the selection, so there must be no step to undo either.
  ExpectNoChange(script.Click(InPhoto({5, 5})));
}

TEST_F(FillToolsTest, TheBucketFillsWithThePattern) {
  OpenPhoto({"rb"});
  Play(script.ChooseMenu({"Edit", "Select All"}).ChooseMenu({"Effects", "Use as Pattern"}));
  OpenPhoto({"...k."});
  ShowOptionsOf(ToolId::kBucket);
  ExpectUndoAndRedo("Bucket", script.Click("Fill with").Click("The pattern").Click(InPhoto({5, 5})));
  // The pattern is two squares wide and repeats from the left edge, so the third square is red
  // again. The last one lies beyond the black and keeps its white.
  ExpectPhoto({"rbrk."});
}

TEST_F(FillToolsTest, TheBucketWorksInEveryModeAndNeverMixesIndexes) {
  using enum ImageMode;
  for (const ImageMode mode : {kBitmap, kGreyscale, kIndexed, kCMYK, kLab}) {
    SCOPED_TRACE(int(mode));
    OpenPhoto({"k.k", "ggg"});
    // The threshold has to turn green into white in a bitmap. As black it would join the two black
    // squares, and the one at column 25 would be filled as well.
    ConvertDocumentMode(Photo(), {.mode = mode, .bitmap = {BitmapMethod::kThreshold}});
    SetCurrentTool(ToolId::kBucket);
    UseColors(kWhite);
    // At half strength a mix of two indexes would name some unrelated entry, so an indexed image
    // must take the paint in full.
    Tools().Current().SetStrength(mode == kIndexed ? 50 : 100);
    const RGB8 neighbour = ColorAt({10, 5});
    ExpectUndoAndRedo("Bucket", script.Click(InPhoto({5, 5})));
    ExpectNear(ColorAt({5, 5}), kWhite, 1);
    ExpectNear(ColorAt({5, 25}), kBlack, 1);
    // Column 10 is the first pixel beyond the filled square. A softened edge there would be a
    // mixed index, so in an indexed image it must stay exactly as it was.
    EXPECT_TRUE(mode != kIndexed || ColorAt({10, 5}) == neighbour);
  }
}

TEST_F(FillToolsTest, TheBucketCanGoByAllLayersAndFillsTheTarget) {
  OpenPhoto({".k."});
  // The layer holds a single black pixel and is otherwise clear, so only by looking at all layers
  // does the fill find the black square and stop at it.
  AddSolidLayer(Photo(), 0, {0, 10, 1, 11});
  Photo().RefreshLayerDisplays();
  UseColors(kRed);
  ShowOptionsOf(ToolId::kBucket);
  ExpectUndoAndRedo("Bucket", script.Click("Look at all layers").Click(InPhoto({5, 5})));
  ExpectPhoto({"rk."});
  // The paint went to the layer, which was clear here, and not to the picture below.
  EXPECT_EQ(Photo().GetChannelRef(kTransparencySlot)->GetPixel({5, 5}), 255);
}

TEST_F(FillToolsTest, TheBucketFillsBehindTheSoftEdgeOfACutOut) {
  OpenPhoto({"..."});
  AddSolidLayer(Photo(), 0, {0, 10, 10, 30});
  // Half of the black shape is made about half opaque, to stand for a soft edge.
  Photo().GetChannelRef(kTransparencySlot)->FillRect({0, 10, 10, 20}, 128);
  Photo().RefreshLayerDisplays();
  UseColors(kRed);
  SetCurrentTool(ToolId::kBucket);
  ExpectUndoAndRedo("Bucket", script.Click(InPhoto({5, 5})));
  ExpectNear(ColorAt({5, 5}), kRed, 0);
  // Paint goes behind what is there: black covers 128 of 255, which leaves 127 for the red. The
  // opaque part shows none of it.
  ExpectNear(ColorAt({5, 15}), {127, 0, 0}, 1);
  ExpectNear(ColorAt({5, 25}), kBlack, 0);
}

TEST_F(FillToolsTest, AGradientRunsAlongTheDragWithinTheSelection) {
  OpenPhoto({"ggg", "ggg"}, 100);
  UseColors(kRed, kBlue);
  SetCurrentTool(ToolId::kGradient);
  ExpectNoChange(script.Click(InPhoto({50, 50})));
  ExpectNoChange(script.MouseDown(InPhoto({5, 5})).MoveTo(InPhoto({90, 90})).Press(Key::kEscape).MouseUp());

  Select({0, 0, 100, 300});
  // The gradient goes from column 50 to 290, a length of 240. Column 170 is halfway, and column
  // 280 has 10 / 240 of the red left, about 11. Before the start and past the end the end colours
  // go on, and rows away from the drag get the same colours.
  ExpectUndoAndRedo("Colour Blend", script.Drag(InPhoto({50, 50}), InPhoto({50, 290})));
  EXPECT_EQ(ColorAt({10, 49}), kRed);
  ExpectNear(ColorAt({90, 170}), {128, 0, 128}, 1);
  ExpectNear(ColorAt({90, 280}), {11, 0, 244}, 1);
  EXPECT_EQ(ColorAt({10, 295}), kBlue);
  // Row 100 is the first below the selection and is still green.
  EXPECT_EQ(ColorAt({100, 170}), (RGB8{0, 255, 0}));
}

TEST_F(FillToolsTest, ARoundGradientToClearGivesALayerItsShapeAndItsOptionsAreKept) {
  OpenPhoto({"."}, 200);
  ShowOptionsOf(ToolId::kGradient);
  Play(script.Click("Colours").Click("Paint to clear").Click("Shape").Click("Round").Click("Avoid stripes"));
  End();

  OpenPhoto({"."}, 200);
  AddSolidLayer(Photo(), 0, {0, 0, 1, 1});
  Photo().RefreshLayerDisplays();
  UseColors(kRed);
  ExpectUndoAndRedo("Colour Blend", script.Drag(InPhoto({100, 100}), InPhoto({100, 180})));
  const PixelBufferRef opacity = Photo().GetChannelRef(kTransparencySlot);
  EXPECT_EQ(opacity->GetPixel({100, 100}), 255);
  // The drag gives a radius of 80. This pixel is 60 from the middle, so a quarter of the opacity
  // is left: 255 / 4, rounded to 64. The next is 90 away, outside the circle.
  EXPECT_EQ(opacity->GetPixel({40, 100}), 64);
  EXPECT_EQ(opacity->GetPixel({10, 100}), 0);
  EXPECT_EQ(ColorAt({100, 100}), kRed);
}

TEST_F(FillToolsTest, AHueGradientHasTheSameColoursInEveryColourMode) {
  for (const ImageMode mode : {ImageMode::kRGB, ImageMode::kCMYK, ImageMode::kLab}) {
    SCOPED_TRACE(int(mode));
    OpenPhoto({"."}, 100);
    ConvertDocumentMode(Photo(), {mode});
    UseColors({200, 100, 100}, {100, 100, 200});
    Gradient gradient = PresetGradient(Photo(), GradientDirection::kRightward);
    gradient.settings.kind = GradientKind::kHueUpward;
    PostEvent(NewGradientFillCommand(*ActiveImageView(), gradient));
    Settle();
    ExpectNear(ColorAt({0, 0}), {200, 100, 100}, 3);
    // The hues are 0 and 240 degrees. Going upward, halfway is 120, a green that a plain mix of
    // the two colours would never give.
    ExpectNear(ColorAt({0, 50}), {100, 200, 100}, 3);
  }
}

TEST_F(FillToolsTest, PresetGradientsSpanTheSelection) {
  using enum GradientDirection;
  OpenPhoto({"."}, 100);
  Select({10, 20, 30, 80});
  // The selection is 20 high and 60 wide around {20, 50}. Diagonals run between the corners of a
  // square of the longer side, 30 either way from the middle, so rows go from -10 to 50 and ends
  // may lie outside the selection.
  const struct {
    GradientDirection direction;
    LongPoint start, end;
  } cases[] = {{kOutward, {20, 50}, {10, 20}},
               {kLeftward, {20, 80}, {20, 20}},
               {kFromTopLeft, {-10, 20}, {50, 80}},
               {kFromBottomLeft, {50, 20}, {-10, 80}},
               {kUpward, {30, 50}, {10, 50}}};
  for (const auto& [direction, start, end] : cases) {
    const Gradient gradient = PresetGradient(Photo(), direction);
    EXPECT_EQ(std::pair(gradient.start, gradient.end), std::pair(start, end));
    EXPECT_EQ(gradient.settings.shape == GradientShape::kRadial, direction == kOutward);
  }
}

TEST_F(FillToolsTest, AToolThatCannotWorkInAModeSaysSoOnce) {
  const struct {
    ToolId tool;
    ChannelLayout layout;
    std::string reason;
  } cases[] = {{ToolId::kGradient, {ImageMode::kBitmap, 1, 1}, "pure black"},
               {ToolId::kGradient, {ImageMode::kIndexed, 8, 1}, "256 colours"},
               {ToolId::kGradient, {ImageMode::kGreyscale, 16, 1}, "16 bits"},
               {ToolId::kBucket, {ImageMode::kGreyscale, 16, 1}, "16 bits"},
               {ToolId::kType, {ImageMode::kGreyscale, 16, 1}, "16 bits"}};
  for (const auto& [tool, layout, reason] : cases) {
    const auto image = MakeCounted<TImageData>(LongRect{0, 0, 40, 40}, layout);
    // Each of these layouts has a single channel, so filling slot 0 completes the image.
    image->SetChannelRef(0, NewConstantPixelBuffer(image->Bounds(), layout.depth, 0));
    OpenPhoto(image);
    SetCurrentTool(tool);
    ExpectNoChange(script.Click(InPhoto({5, 5})).ExpectText(reason).Click("OK"));
  }
}

class LetteringTest : public FillToolsTest {
protected:
  // A capital I so large that its stem is on this pixel, when it is set at kPoint.
  static constexpr LongPoint kPoint = {150, 50};
  static constexpr LongPoint kOnStem = {120, 64};

  // Expects the lettering dialog to be opened by a step already in the script. The double click
  // selects the old size, so that 100 replaces it.
  Script& TypeLargeI() {
    return script.Type("I").DoubleClick(platform::Named("Size")).Type("100").Click("Paint");
  }
};

TEST_F(LetteringTest, WordsFloatOnALayerOfTheirOwnWhichIsUsedAgain) {
  OpenPhoto({"."}, 200);
  UseColors(kRed);
  SetCurrentTool(ToolId::kType);
  ExpectNoChange(script.Click(InPhoto(kPoint)).Type("I").Click("Cancel"));
  // The "I" that was cancelled must not come back: with no words, Paint does nothing.
  ExpectNoChange(script.Click(InPhoto(kPoint)).Click("Paint"));

  script.Click(InPhoto(kPoint));
  ExpectUndoAndRedo("Painted Lettering", TypeLargeI());
  const TImageData& image = *Photo().ImageData();
  EXPECT_EQ(image.GetLayerName(1), "Lettering");
  EXPECT_EQ(ColorAt(kOnStem), kRed);

  // The words still float, so the drag moves them 100 columns to the right, and the click
  // elsewhere puts them down.
  Play(script.Drag(InPhoto(kOnStem), InPhoto(kOnStem + LongPoint{0, 100})).Click(InPhoto({5, 5})));
  EXPECT_FALSE(Photo().Selection().HasSelection());
  EXPECT_EQ(ColorAt(kOnStem), kWhite);
  EXPECT_EQ(ColorAt(kOnStem + LongPoint{0, 100}), kRed);

  const LayerRef layer = image.GetLayerRef(1);
  // Cut down to the moved letters, the layer no longer reaches kOnStem. Lettering again must find
  // it though it is not the target, and enlarge it.
  layer->TrimToContent();  // as when it is moved
  Photo().ImageData()->SetTargetLayer(0);
  // Nothing is typed this time: the words and the size last painted are offered again.
  ExpectUndoAndRedo("Painted Lettering", script.Click(InPhoto(kPoint)).Click("Paint"));
  EXPECT_EQ(Photo().ImageData()->CountLayers(), 2);
  EXPECT_EQ(layer->GetFullPixels().channels[kTransparencySlot]->GetPixel(kOnStem), 255);
}

TEST_F(LetteringTest, TheMenuItemDeselectsAndHandsOverToTheMoveToolAndTheStyleIsKept) {
  const std::vector<std::string> item = {"Tools", "Painted Lettering"};
  OpenPhoto({"."}, 200);
  // A small selection in the far corner, which must affect neither where the words go nor how much
  // of them is seen.
  Select({190, 190, 200, 200});
  ExpectUndoAndRedo("Painted Lettering",
                    script.ChooseMenu(item).Type("Hi\nyou").Click("Bold").Click("Right").Click("Paint"));
  EXPECT_EQ(Tools().Current().Id(), ToolId::kMove);
  const LongRect letters = Photo().Selection().GetFloatingImage()->Bounds();
  // Top and bottom add up to 200 when the words are centred in 200 pixels; the 2 allows the middle
  // to be off by one.
  EXPECT_NEAR(letters.top + letters.bottom, 200, 2);
  EXPECT_NEAR(letters.left + letters.right, 200, 2);

  End();
  OpenPhoto({"."}, 200);
  Play(script.ChooseMenu(item).ExpectChecked("Bold").Click("Cancel"));
  ConvertDocumentMode(Photo(), {ImageMode::kIndexed});
  ExpectNoChange(script.ChooseMenu(item).ExpectText("needs a layer").Click("OK"));
}

TEST_F(LetteringTest, WhereThereCanBeNoLayerTheToolPaintsHardLettersIntoThePicture) {
  for (const ImageMode mode : {ImageMode::kBitmap, ImageMode::kIndexed}) {
    OpenPhoto({"k.", ".."}, 100);
    ConvertDocumentMode(Photo(), {mode});
    SetCurrentTool(ToolId::kType);
    script.Click(InPhoto(kPoint)).ExpectGreyed("Smooth the edges");
    ExpectUndoAndRedo("Painted Lettering", TypeLargeI());
    EXPECT_TRUE(Photo().IsFlat());
    // This pixel is in the lower left square, which was white, so the black can come only from the
    // letter. Being exact, it also rules out a softened tone.
    EXPECT_EQ(ColorAt(kOnStem), kBlack);
    EXPECT_EQ(ColorAt({120, 90}), kWhite);
  }
}

}  // namespace
