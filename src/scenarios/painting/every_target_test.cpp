// Every tool that paints, on everything that can be painted on.

#include <ostream>

#include "app/testing/editor_fixture.h"
#include "commands/selection/selection_channels.h"
#include "document/image/paint_colors.h"
#include "document/testing/layered_documents.h"
#include "document/view/image_view.h"
#include "document/view/view_colors.h"
#include "framework/palettes/palette_manager.h"
#include "tools/base/tool_box.h"

namespace {

// What ExpectResult can demand of a stroke: the paint colour near its start, the background colour
// at its end, or merely that something is different.
enum class Leaves { kPaint, kBackground, kAChange };

// A tool and what it should do. With needsShades it cannot work where a channel has no
// intermediate tones, and there it must show an alert instead of painting.
struct PaintingTool {
  ToolId id;
  const char* undoName;
  Leaves leaves;
  bool needsShades = false;
};

// Lettering has to stay last: it can add a layer and turn the view to the composite, and any tool
// after it would then paint on something other than the target under test.
constexpr PaintingTool kPaintingTools[] = {{ToolId::kPaintbrush, "Brush", Leaves::kPaint},
                                           {ToolId::kPencil, "Pencil", Leaves::kPaint},
                                           {ToolId::kAirbrush, "Airbrush", Leaves::kAChange},
                                           {ToolId::kEraser, "Eraser", Leaves::kBackground},
                                           {ToolId::kStamp, "Copy Stamp", Leaves::kAChange},
                                           {ToolId::kSmudge, "Smudge", Leaves::kAChange, true},
                                           {ToolId::kBlur, "Blur", Leaves::kAChange, true},
                                           {ToolId::kSharpen, "Sharpen", Leaves::kAChange, true},
                                           {ToolId::kDodge, "Lighten", Leaves::kAChange, true},
                                           {ToolId::kBurn, "Darken", Leaves::kAChange, true},
                                           {ToolId::kSponge, "Sponge", Leaves::kAChange, true},
                                           {ToolId::kLine, "Line", Leaves::kPaint},
                                           {ToolId::kBucket, "Bucket", Leaves::kPaint},
                                           {ToolId::kGradient, "Colour Blend", Leaves::kPaint, true},
                                           {ToolId::kType, "Painted Lettering", Leaves::kAChange}};

// Lettering on the first three goes to a layer of its own.
enum class Surface { kPicture, kOneColor, kLayerMask, kAlphaChannel, kQuickMask, kScratchPad };

// One thing to paint on. The name also becomes part of the test's name, so it must be unique and
// made of letters, digits or underscores.
struct PaintTarget {
  friend void PrintTo(const PaintTarget& target, std::ostream* out) { *out << target.name; }

  const char* name;
  ChannelLayout layout = kRGBLayout;
  Surface surface = Surface::kPicture;
  const char* withoutShades = nullptr;  // what the alert says
};

// The quick mask of an indexed image has no alert text, unlike the indexed picture: the paint goes
// to the mask, which can hold every shade.
constexpr PaintTarget kPaintTargets[] = {
    {"Bitmap", {ImageMode::kBitmap, 1, 1}, Surface::kPicture, "pure black"},
    {"Indexed", {ImageMode::kIndexed, 8, 1}, Surface::kPicture, "256 colours"},
    {"Grey", {ImageMode::kGreyscale, 8, 1}},
    {"RGB"},
    {"CMYK", {ImageMode::kCMYK, 8, 4}},
    {"Lab", {ImageMode::kLab, 8, 3}},
    {"Green", kRGBLayout, Surface::kOneColor},
    {"AlphaChannel", {ImageMode::kRGB, 8, 4}, Surface::kAlphaChannel},
    {"LayerMask", kRGBLayout, Surface::kLayerMask},
    {"QuickMask", kRGBLayout, Surface::kQuickMask},
    {"QuickMaskOfIndexed", {ImageMode::kIndexed, 8, 1}, Surface::kQuickMask},
    {"ScratchPad", kRGBLayout, Surface::kScratchPad}};

// Opens one target per parameter and gives the means to prepare it, use a tool on it and judge the
// result. The view from OpenTarget is handed to all the others, because for the scratch pad it is
// not the view of the photo.
class EveryTargetTest : public EditorFixture, public testing::WithParamInterface<PaintTarget> {
protected:
  static constexpr LongPoint kSize = {100, 120};
  // On either side of an edge.
  static constexpr LongPoint kFrom = {30, 15};
  static constexpr LongPoint kTo = {30, 90};
  static constexpr LongPoint kNearStart = {30, 16};  // a line covers only half of its first pixel
  // The first column of the lighter tone. A stroke from column 15 to 90 crosses it, which gives
  // tools such as blur and smudge something to change.
  static constexpr int32_t kEdge = 45;

  // Opens a photo and turns a view to the surface under test. The caller gets a reference to that
  // view and must not keep it beyond the photo or the palette.
  TImageView& OpenTarget() {
    const auto newPhoto = GetParam().surface == Surface::kLayerMask ? NewLayeredDocument : NewNoiseDocument;
    OpenPhoto(newPhoto(kSize, 1, GetParam().layout)->ImageData());
    // Entry n becomes grey n, so that in an indexed image the numbers written by FillWithTwoTones
    // are also its shades.
    IndexedColorTable& table = Photo().Properties().colorTable;
    for (int entry = 0; entry < 256; ++entry)
      table.red[entry] = table.green[entry] = table.blue[entry] = entry;

    TImageView& view = *ActiveImageView();
    switch (GetParam().surface) {
      case Surface::kPicture: break;
      case Surface::kOneColor: view.SetTarget(ChannelMaskBit(1)); break;
      case Surface::kAlphaChannel: view.SetChannelState(ChannelMaskBit(3), ChannelMaskBit(3)); break;
      case Surface::kLayerMask: {
        // The bucket goes by what is shown.
        const ChannelMask mask = ChannelMaskBit(Photo().MaskSlot());
        // The mask alone is the target, while the channels that were shown stay shown beside it.
        view.SetChannelState(mask, view.ShownChannels() | mask);
        break;
      }
      case Surface::kQuickMask: PostEnterQuickMask(view); break;
      case Surface::kScratchPad: {
        Play(Script().ChooseMenu({"Tools", "Show Scratch Pad"}));
        // The pad is the view inside a panel of the palette, with a document of its own. Should
        // another kind of view be there, the cast to a reference throws and the test fails.
        TView& hole = Palettes().FindPanelById("scra"_code)->RequireSubView<TView>("iscr"_code);
        return dynamic_cast<TImageView&>(*hole.SubViews().front());
      }
    }
    // Entering the quick mask is only posted above, so it must be carried out before anyone asks
    // the view for its target.
    Settle();
    return view;
  }

  // Gives each target channel a dark left part and a light right part, different from slot to slot
  // so that a picture in colour is not neutral: slot 1 gets 102 and 178. A bitmap can hold only 0
  // and 255. The buffers are written directly, hence InvalidateAll at the end.
  static void FillWithTwoTones(const TImageView& view) {
    TImageDocument& document = view.Document();
    const bool isBitmap = document.Depth() == 1;
    for (const int slot : SlotsInMask(view.TargetChannels())) {
      const PixelBufferRef channel = document.GetChannelRef(slot);
      channel->Fill(isBitmap ? 255 : 170 + 8 * slot);
      channel->FillRect({0, 0, document.GetBounds().bottom, kEdge}, isBitmap ? 0 : 110 - 8 * slot);
    }
    document.InvalidateAll();
  }

  static void AddUseOf(ToolId tool, const TImageView& view, Script& script) {
    const auto at = [&view](LongPoint pixel) {
      // The place on the screen is worked out when the step is played. The view is held by
      // reference and so must outlive the script.
      return platform::Spot(
          [&view, pixel] { return view.LocalToScreenPoint(view.GetZoom().ImageToViewPoint(pixel)); });
    };
    if (tool == ToolId::kType) {
      script.Click(at(kFrom)).Type("H").Click("Paint");
    } else {
      script.Drag(at(kFrom), at(kTo));
    }
  }

  // Lettering makes a layer the target, so the view must have gone over to the composite even if
  // it began on one colour or a mask.
  static void ExpectWordsOnALayer(const TImageView& view) {
    const TImageData& image = *Photo().ImageData();
    EXPECT_EQ(image.GetLayerName(image.GetTargetLayer()), "Lettering");
    EXPECT_TRUE(view.TargetsComposite());
    EXPECT_FALSE(Photo().GetChannelRef(kTransparencySlot)->IsFilledWith(0));
  }

  // Compares with a copy taken before the stroke. Channels outside the target must be untouched;
  // those in it are checked as the tool's entry says, and for kAChange the first comparison is all
  // that is asked.
  static void ExpectResult(const PaintingTool& tool, const TImageView& view, const ChannelSet& before) {
    const ChannelSet after = view.Document().GetChannels();
    EXPECT_FALSE(AreChannelsEqual(after, before));
    for (const int slot : SlotsInMask(before.PresenceMask())) {
      if (!view.IsTargetChannel(slot)) {
        EXPECT_TRUE(AreChannelsEqual(after[slot], before[slot])) << "channel " << slot;
      } else if (tool.leaves == Leaves::kPaint) {
        EXPECT_NEAR(after[slot]->GetPixel(kNearStart), ForegroundValue(view, slot), 4) << "channel " << slot;
      } else if (tool.leaves == Leaves::kBackground) {
        EXPECT_EQ(after[slot]->GetPixel(kTo), BackgroundValue(view, slot)) << "channel " << slot;
      }
    }
    // The merged image must have been brought up to date with the paint as well.
    EXPECT_TRUE(IsMergedImageFresh(view.Document()));
  }
};

INSTANTIATE_TEST_SUITE_P(, EveryTargetTest, testing::ValuesIn(kPaintTargets),
                         testing::PrintToStringParamName());

TEST_P(EveryTargetTest, EachToolLeavesItsMarkThereAndNowhereElseOrSaysWhyNot) {
  const TImageView& view = OpenTarget();
  const char* withoutShades = GetParam().withoutShades;
  PaintColors().SetPaintColors({ColorSpec::FromRGB8(20, 40, 160), ColorSpec::FromRGB8(250, 240, 200)});

  for (const PaintingTool& tool : kPaintingTools) {
    SCOPED_TRACE(tool.undoName);
    // Wipes out the marks of the tool before, so that each starts from the same tones.
    FillWithTwoTones(view);
    SetCurrentTool(tool.id);
    // Where nothing can be faint, the strength must not keep the tool from painting.
    if (withoutShades) Tools().Current().SetStrength(30);
    Settle();
    Script script;
    AddUseOf(tool.id, view, script);
    if (withoutShades && tool.needsShades) {
      ExpectNoChange(script.ExpectText(withoutShades).Click("OK"));
      continue;
    }

    // A clone, as the stroke would otherwise change the very pixels it is to be compared with.
    const ChannelSet before = view.Document().GetChannels().Clone();
    const size_t layers = Photo().ImageData()->Layers().size();
    // Paint on the scratch pad must leave the photo and its undo alone; ExpectResult then finds
    // the mark in the pad's document.
    GetParam().surface == Surface::kScratchPad ? ExpectNoChange(script)
                                               : ExpectUndoAndRedo(tool.undoName, script);
    // The comparison relies on the order of Surface, whose first three are those where words get a
    // layer. In a bitmap or indexed picture they are painted into the picture itself, so those
    // take the other branch.
    if (tool.id == ToolId::kType && !withoutShades && GetParam().surface <= Surface::kLayerMask) {
      ExpectWordsOnALayer(view);
    } else {
      EXPECT_EQ(Photo().ImageData()->Layers().size(), layers);
      ExpectResult(tool, view, before);
    }
  }
}

}  // namespace
