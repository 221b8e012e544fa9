// What holds for every adjustment and filter. The tests find them in the lists.

#include "codes/filters.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <thread>

#include "app/testing/editor_fixture.h"
#include "codes/product/buttons.h"
#include "color/adjustments/adjustments.h"
#include "commands/preview/filter_command.h"
#include "commands/preview/filter_dialog.h"
#include "core/scope_guard.h"
#include "document/image/paint_colors.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "filters/base/filter_list.h"
#include "foundation/services.h"
#include "framework/menus/menu_commands.h"
#include "framework/palettes/palette_manager.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/store/virtual_memory.h"
#include "pixels/testing/test_pixels.h"
#include "platform/testing/screen.h"
#include "platform/window.h"
#include "testing/temporary_folder.h"
#include "tools/base/tool_box.h"

namespace {

// Joins both lists into one, so that filters and adjustments go through the same tests. Its two
// iterators must come from one container, so AllAdjustments has to hand back the same list each
// time.
std::vector<const Filter*> EveryFilter() {
  std::vector<const Filter*> filters = AllFilters();
  filters.insert(filters.end(), AllAdjustments().begin(), AllAdjustments().end());
  return filters;
}

// Half way to the far end, so that it does something.
Values BoldValues(const Filter& filter) {
  Values values;
  for (const Parameter& each : filter.parameters) {
    // A control that starts at 0 and ends at 100 is set to 50, while one that starts at 10 keeps
    // its 10. An initial 0 is replaced because with it many filters would change nothing, and a
    // test would then prove little.
    values.numbers.push_back(each.initial != 0 ? each.initial : std::round(each.most / 2));
  }
  return values;
}

// Dull, tinted waves with some grain: every filter finds something to do.
ImageDataRef WavyImage(LongPoint size) {
  ImageDataRef image = NewNoiseDocument(size)->ImageData();
  for (int slot = 0; slot < 3; ++slot) {
    // The noise rule for a slot is made once and kept in the lambda, not built anew for each
    // pixel.
    Paint(*image->GetChannelRef(slot), [=, grain = Noise(slot)](LongPoint at) {
      const int speck = grain(at) == 0 ? 60 : 0;
      // The means of the slots are 120, 100 and 80, which gives the tint. The wave swings by 35
      // and a speck adds 60 only where the grain is 0, so the sum stays between 45 and 215 and the
      // cast to a byte can't wrap.
      return uint8_t(120 - 20 * slot + 35 * std::sin(at.v / 7.0 + slot / 3.0) * std::cos(at.h / 9.0) +
                     grain(at) / 32 + speck);
    });
  }
  return image;
}

// Tests that need transparency call MakeLayerOf on the result afterwards.
std::unique_ptr<TImageDocument> WavyDocument(LongPoint size) {
  auto document = std::make_unique<TImageDocument>();
  ImageDataRef image = WavyImage(size);
  document->ExchangeImageData(image);
  return document;
}

// Makes the photo a layer with this transparency.
void MakeLayerOf(TImageDocument& document, const PixelRule& transparency) {
  const auto layer = MakeCounted<TLayer>();
  // The layer keeps the photo's colours even where it will be clear. Those hidden colours are what
  // some tests are about.
  layer->channels = document.GetChannels();
  layer->channels[kTransparencySlot] = NewBufferOf(document.GetBounds(), transparency);
  document.ImageData()->AddLayer(0, layer);
}

// At a distance of 30 from the middle the value is 0, at 27 it is 120, and from about 23.6 inwards
// it is clamped to 255. This gives a selection with a full, a partial and an empty part, and it
// fits inside 80 by 100 pixels.
uint8_t SoftDisc(LongPoint at) {
  return uint8_t(std::clamp(40 * (30 - std::hypot(at.v - 40, at.h - 50)), 0.0, 255.0));
}

// How ResultOf has a run divided. The defaults pass on a side of 0 and set no limit to the pieces
// made in one call.
struct Cutting {
  int32_t pieceSide = 0;
  size_t piecesAtOnce = SIZE_MAX;
};

// `u` is that of a far larger photo, so that sizes come to some pixels.
ChannelSet ResultOf(const TImageDocument& document, const Filter& filter, const Values& values, double u,
                    Cutting cutting = {}) {
  // The mask 0b111 stands for colour slots 0 to 2. Whether transparency changes too is up to the
  // filter's moves.
  const FilterTarget target = FilterTarget::Of(document, 0b111, filter.moves);
  std::optional<SceneSample> sample;
  Scene scene = target.SceneAt(1, sample);
  // A u of 0 leaves the scene its own value, which is what a comparison with the real command
  // needs.
  if (u != 0) scene.u = u;
  // The loop below calls Make until the area it returns is empty, because a call limited by
  // piecesAtOnce may leave pieces to do. Result is read only after that.
  FilterRun run(target, filter.plan(values, scene), cutting.pieceSide);
  while (!run.Make(run.Area(), Progress::kSilent, cutting.piecesAtOnce).IsEmpty()) continue;
  return run.Result();
}

// GoogleTest wants unique names of letters, digits and underscores, so no two entries of the lists
// may share a command number.
std::string NumberOf(const testing::TestParamInfo<const Filter*>& info) {
  return std::to_string(info.param->command);
}

class EveryFilterTest : public testing::TestWithParam<const Filter*> {
protected:
  const Filter& filter = *GetParam();
};

// GoogleTest calls EveryFilter while it registers the tests, so the lists must be filled by then.
INSTANTIATE_TEST_SUITE_P(, EveryFilterTest, testing::ValuesIn(EveryFilter()), NumberOf);

TEST_P(EveryFilterTest, KeepsToTheSelectionHoweverTheWorkIsCut) {
  const auto document = WavyDocument({80, 100});
  // Clear up to column 30, 150 at column 35 and opaque from column 39, so that the filters meet a
  // soft edge of transparency inside the selected disc.
  MakeLayerOf(*document, [](LongPoint at) { return uint8_t(std::clamp(30 * (at.h - 30), 0, 255)); });
  document->Selection().SetSelection(NewBufferOf(document->GetBounds(), SoftDisc));
  // A deep copy, since it has to show at the end whether the document's own pixels were touched.
  const ChannelSet before = document->GetChannels().Clone();

  const ChannelSet whole = ResultOf(*document, filter, BoldValues(filter), 2.4);
  // A side of 37 divides neither 80 nor 100, so the last pieces are 6 rows high and 26 columns
  // wide. Seams between pieces would show up as a difference.
  EXPECT_TRUE(
      AreChannelsEqual(whole, ResultOf(*document, filter, BoldValues(filter), 2.4, {.pieceSide = 37})));
  // One piece for each call of Make, so the run has to carry its state from call to call.
  EXPECT_TRUE(AreChannelsEqual(whole, ResultOf(*document, filter, BoldValues(filter), 2.4, {51, 1})));

  EXPECT_EQ(bool(whole[kTransparencySlot]), filter.moves == Moves::kColorsAndTransparency);
  // Inside the disc a pixel is compared with itself. The check is about the pixels where the
  // selection is 0, which must still have their old values.
  for (const int slot : SlotsInMask(whole.PresenceMask())) {
    EXPECT_TRUE(Shows(*whole[slot],
                      [&](LongPoint at) { return (SoftDisc(at) ? whole : before)[slot]->GetPixel(at); }));
  }
  EXPECT_TRUE(AreChannelsEqual(document->GetChannels(), before));
}

TEST_P(EveryFilterTest, SurvivesOddPhotosAndBothEndsOfItsControls) {
  // Points give the vertical part first, so these are a single pixel, one row of 3000 and one
  // column of 3000. A filter that looks at neighbours finds none in at least one direction.
  for (const LongPoint size : {LongPoint{1, 1}, {1, 3000}, {3000, 1}}) {
    EXPECT_EQ(ResultOf(*WavyDocument(size), filter, BoldValues(filter), 0).Bounds().Size(), size);
  }

  const auto clear = WavyDocument({20, 30});
  // Nothing is visible here, so a filter may leave transparency out of its result or return it as
  // 0 throughout, but it may not make anything appear.
  MakeLayerOf(*clear, [](LongPoint) { return uint8_t{0}; });
  const PixelBufferRef transparency = ResultOf(*clear, filter, BoldValues(filter), 0)[kTransparencySlot];
  EXPECT_TRUE(!transparency || transparency->GetContentBounds(0).IsEmpty());

  if (filter.command == kCmdRemoveRedEyeFilter) return;  // the waves have no eyes
  const auto document = WavyDocument({40, 50});
  for (size_t index = 0; index < filter.parameters.size(); ++index) {
    // Both sets start from the bold values and differ from them in one control, so a change in the
    // result can be put down to that control.
    std::array<Values, 2> ends = {BoldValues(filter), BoldValues(filter)};
    ends[0].numbers[index] = filter.parameters[index].least;
    ends[1].numbers[index] = filter.parameters[index].most;
    const ChannelSet least = ResultOf(*document, filter, ends[0], 1),
                     most = ResultOf(*document, filter, ends[1], 1);
    const ChannelSet between = ResultOf(*document, filter, BoldValues(filter), 1);
    // One end may equal the middle. A control whose bold value is already its most gives the same
    // result there, and then its least has to differ.
    EXPECT_FALSE(AreChannelsEqual(least, between) && AreChannelsEqual(most, between)) << "control " << index;
  }
}

TEST(FilterRunTest, TakesFewerPiecesAtOnceWhenMemoryIsShort) {
  const TemporaryFolder scratch;
  InitVirtualMemory({.budget = 4 << 20, .scratchFolders = {scratch.Path()}});
  // Locals go in reverse order, so the run and the document are gone before the memory is set up
  // again, and the scratch folder is removed last.
  const ScopeExit roomAgain([] { InitVirtualMemory(ConfiguredVirtualMemory()); });
  const auto document = NewNoiseDocument({256, 256});
  // Each source takes 2 MB, and is held long enough for the other cores to ask for theirs.
  const auto copy = [](const Block& from, Block& to) {
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    // The source block is larger than the piece, so the copy starts at the piece's own corner
    // within it.
    for (int plane = 0; plane < Block::kColors; ++plane)
      rows::CopyRows(from.At(plane, to.Area().TopLeft()), to[plane], to.Size());
  };
  // A reach of 380 makes a piece of 64 need 64 + 2 * 380 = 824 pixels a side. With three planes of
  // one byte that is 2,036,928 bytes, so two sources fit into the budget of 4,194,304 and a third
  // doesn't.
  FilterRun run(FilterTarget::Of(*document, 0b111, Moves::kColors), {copy, Reaching(380)}, 64);
  // A single call without a limit has to finish the whole area, even when pieces must wait for
  // memory.
  run.Make(run.Area(), Progress::kSilent);
  EXPECT_TRUE(AreChannelsEqual(run.Result(), document->GetChannels()));
}

TEST(FilterRunTest, HiddenColoursOfWhatFloatsLeaveNoFringe) {
  constexpr int32_t kEdge = 30;
  const auto document = NewNoiseDocument({40, 60});
  for (int slot = 0; slot < 3; ++slot) {
    // The 255 to the right of the edge lies under clear pixels. A blur that mixed it in evenly
    // would lift the last visible column from 100 towards 177.
    Paint(*document->GetChannelRef(slot), [](LongPoint at) { return at.h < kEdge ? 100 : 255; });
  }
  MakeLayerOf(*document, [](LongPoint at) { return at.h < kEdge ? 255 : 0; });
  auto floating = MakeCounted<TFloatingImage>(document->GetChannels().Clone());
  floating->shapeMask = NewConstantPixelBuffer(document->GetBounds(), 8, 255);
  document->Selection().SwapFloating(floating);

  for (const CommandNumber command : {kCmdBlurFilter, kCmdSharpenFilter}) {
    const Filter& filter = *FilterForCommand(command);
    const ChannelSet result = ResultOf(*document, filter, BoldValues(filter), 2.4);
    // The visible part was an even 100, so a blur or a sharpening must leave it so up to column
    // 29, give or take 1 for rounding. One slot is enough, as the three were painted alike.
    for (int32_t h = 0; h < kEdge; ++h) EXPECT_NEAR(result[0]->GetPixel({20, h}), 100, 1) << command;
  }
}

// Serves TEST_P and TEST_F alike. The TEST_F cases must not call GetParam, because GoogleTest sets
// no parameter for them.
class FilterCommandTest : public EditorFixture, public testing::WithParamInterface<const Filter*> {
protected:
  // Only adds a step, which runs when the script is played. The filter is captured by reference,
  // so it has to live until then, as the entries of the lists do.
  Script& Choose(const Filter& filter) {
    return script.Do([&] { RunFilter(*ActiveImageView(), filter, BoldValues(filter)); });
  }
  static platform::Pixel ShownAt(LongPoint pixel) {
    TImageView& view = *ActiveImageView();
    // Draws what is still pending first, since otherwise the pixel read could be from before the
    // last change.
    view.UpdateNow();
    const LongPoint at = view.ImageRectOnDevice().TopLeft() + view.GetZoom().ImageToViewPoint(pixel);
    return view.GetWindow()->PlatformWindow().Content().At(at);
  }

  Script script;
};

INSTANTIATE_TEST_SUITE_P(, FilterCommandTest, testing::ValuesIn(EveryFilter()), NumberOf);

TEST_P(FilterCommandTest, CancelEscapeAndUndoLeaveThePhotoAsItWas) {
  const Filter& filter = *GetParam();
  const bool asks = !filter.parameters.empty();
  OpenPhoto(WavyImage({40, 600}));
  const auto before = CopyOfDocument(Photo());
  // A filter without controls opens no dialog, so there is no Cancel to click.
  if (asks) ExpectNoChange(Choose(filter).Click("Cancel"));

  // Posts the command itself, without the dialog, so that Escape arrives while the work is going
  // on.
  script.Do(
      [&] { PostEvent(std::make_unique<TFilterCommand>(*ActiveImageView(), filter, BoldValues(filter))); });
  ExpectNoChange(script.PressDuringWork(Key::kEscape));

  Play(asks ? Choose(filter).Click("OK") : Choose(filter));
  // Worked out from the copy with a u of 0, so the dialog has to give exactly what a direct run
  // gives at the photo's own scale.
  const ChannelSet wanted = ResultOf(*before, filter, BoldValues(filter), 0);
  EXPECT_TRUE(AreChannelsEqual(Photo().GetChannels(), wanted));
  // Some filters find nothing to do in this photo. Then there must be no undo step either, and the
  // menu item is grey.
  if (AreChannelsEqual(wanted, before->GetChannels())) return Play(script.ExpectGreyed({"Edit", "Undo"}));
  Play(script.ChooseMenu({"Edit", "Undo " + GetServices().commandText(filter.command)}));
  EXPECT_TRUE(AreDocumentsEqual(Photo(), *before));
}

TEST_F(FilterCommandTest, ThePreviewShowsWhatOkGivesAndTheDialogRemembers) {
  const std::vector<std::string> item = {"Quality", "Brightness and Contrast"};
  for (const int scale : {20, 1200}) {
    OpenPhoto({"+k"}, scale);
    const LongPoint grey = {scale / 2, scale / 2};
    script.ChooseMenu(item).Type("50");
    // The screen already shows the new grey while the document still holds the old one, so the
    // preview must not write to the photo.
    script.Do([&] { EXPECT_EQ(ShownAt(grey), 0xFFAAAAAAu); }).Do([&] { ExpectPhoto({"+k"}); });
    script.Click("Preview").Do([&] { EXPECT_EQ(ShownAt(grey), 0xFF808080u); });
    Play(script.Click("OK"));
    EXPECT_EQ(ShownAt(grey), 0xFFAAAAAAu);
  }
  // The 50 typed before OK is there again when the dialog opens. Reset followed by Cancel must not
  // touch the photo.
  ExpectNoChange(script.ChooseMenu(item).ExpectText("50").Click("Reset").Click("Cancel"));
}

TEST_F(FilterCommandTest, AtRestAlsoAReducedViewShowsWhatOkGives) {
  // Each row of the scratch falls into another row of a reduced copy, where that is too wide for a speck.
  const ImageDataRef image = NewNoiseDocument({1200, 1200})->ImageData();
  // Rows 599 and 600 lie on both sides of an even border. At half size, 598 and 599 make one row
  // and 600 and 601 the next, each about 191 and not 255.
  for (int slot = 0; slot < 3; ++slot) {
    Paint(*image->GetChannelRef(slot),
          [](LongPoint at) { return uint8_t(at.v == 599 || at.v == 600 ? 255 : 128); });
  }
  OpenPhoto(image);
  script.ChooseMenu({"Quality", "Dust and Scratches"}).Type("2.4");
  // Waits instead of looking once, as the view need only be right when it has come to rest.
  script.WaitUntil([] { return ShownAt({600, 600}) == 0xFF808080u; }, "the scratch to go");
  ExpectNoChange(script.Click("Cancel"));
}

TEST_F(FilterCommandTest, AWindowLeavesTheToolInHandAndItsColourAndPalettesAsTheyAre) {
  OpenPhoto({"rg"}, 40);
  SetCurrentTool(ToolId::kPaintbrush);
  TPalettePanel& palette = *Palettes().FindPanelById("brsh"_code);
  palette.HidePanel();
  const RGB16Color before = GetPaintColor(PaintColor::kForeground).GetScreenRGB();
  for (const char* item : {"Sharpen", "Colour Balance"}) {
    SCOPED_TRACE(item);
    // Both clicks hit the photo while the filter's window is open. Neither may paint, pick up a
    // colour or bring the hidden palette back.
    script.ChooseMenu({"Quality", item}).Click(InPhoto({20, 20})).Click(InPhoto({20, 20}), kAlt);
    ExpectNoChange(script.Press(platform::Key::kEscape));
    EXPECT_EQ(GetPaintColor(PaintColor::kForeground).GetScreenRGB(), before);
    EXPECT_FALSE(palette.IsPanelShown());
    EXPECT_EQ(Tools().Current().Id(), ToolId::kPaintbrush);
  }
}

TEST_F(FilterCommandTest, ClicksOnVariationsAddUp) {
  OpenPhoto({"+"}, 10);
  const auto before = CopyOfDocument(Photo());
  script.ChooseMenu({"Quality", "Colour Variations"}).Click("More blue").Click("Reset");
  Play(script.Click("More red").Click("Darker").Click("More red").Click("OK"));
  // A click is worth 10: twice "More red" gives 20 and "Darker" gives -10. The "More blue" from
  // before Reset must leave no trace.
  EXPECT_TRUE(AreChannelsEqual(Photo().GetChannels(),
                               ResultOf(*before, *FindFilter("Colour Variations"), {{20, 0, 0, -10}}, 0)));
}

TEST_F(FilterCommandTest, AButtonOpensItsFilterAndRippleAtItsKind) {
  OpenPhoto(WavyImage({40, 60}));
  const std::pair<CommandNumber, std::string> buttons[] = {
      {kButtonOilPainting, "Relief"}, {kButtonRipplesPond, "Pond"}, {kButtonRipplesZigzag, "Zigzag"}};
  for (const auto& [button, text] : buttons) {
    // Sends the button's command directly, so the toolbar need not be visible.
    script.Do([button] { Application().DispatchMenuCommand(button); });
    ExpectNoChange(script.ExpectText(text).Click("Cancel"));
  }
}

TEST_F(FilterCommandTest, OnlyWhatFloatsIsChanged) {
  OpenPhoto({"rg", "bk"}, 10);
  // Rectangles are top, left, bottom, right, so this selects the upper row of cells, the red and
  // the green one.
  Photo().Selection().SetSelection(NewConstantPixelBuffer({0, 0, 10, 20}, 8, 255));
  // The selection was set behind the menus' back, so they have to be told before "Float" can be
  // chosen.
  InvalidateMenuState();
  Play(script.ChooseMenu({"Selections", "Float"}));
  ExpectUndoAndRedo("Negative", script.ChooseMenu({"Effects", "Negative"}));
  ExpectPhoto({"cm", "bk"});
  script.ChooseMenu({"Quality", "Hue and Saturation"})
      .Click("Hue")
      .Press(platform::KeyFor('a'), {.control = true});
  // Turning the hue by 120 degrees takes cyan from 180 to 300, which is magenta, and magenta from
  // 300 to 420, that is 60, which is yellow. The lower row doesn't float and stays as it is.
  script.Type("120").Do([&] { EXPECT_EQ(ShownAt({5, 5}), 0xFFFF00FFu); });
  ExpectUndoAndRedo("Hue and Saturation", script.Click("OK"));
  ExpectPhoto({"my", "bk"});
}

}  // namespace
