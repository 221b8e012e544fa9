/*
 * Checks the selection's answers and the pixels that a floating image leaves in a document. The
 * tests go through the selection's own calls: SwapFloating lays an image on and hands back the
 * previous one, while ExchangeFloating deposits it and lifts it again. Small patches of one grey
 * make the expected values easy to work out by hand. Copies of the document, or the file read
 * afresh, show whether every pixel came back.
 */
#include "document/selection/selection.h"

#include <gtest/gtest.h>

#include "document/testing/layered_documents.h"
#include "document/testing/plain_format.h"
#include "pixels/testing/test_pixels.h"
#include "testing/printers.h"
#include "testing/temporary_folder.h"

namespace {

// In the order top, left, bottom, right: rows 2 to 7 and columns 2 to 11.
constexpr LongRect kPatch = {2, 2, 8, 12};

FloatingImageRef NewGreyPatch(uint8_t grey, ChannelMask slots = 0b111) {
  const ChannelSet channels = ChannelSet::Allocate(slots, kPatch);
  for (const int slot : SlotsInMask(slots)) channels[slot]->Fill(grey);
  return MakeCounted<TFloatingImage>(channels);
}

void MoveFloating(TSelection& selection, LongPoint offset) {
  // The move is made on a clone, because the swap still needs the present image where it lies to
  // take it off. Afterwards `moved` holds that old image and lets it go.
  FloatingImageRef moved = selection.GetFloatingImage()->Clone();
  moved->OffsetBy(offset);
  selection.SwapFloating(moved);
}

TEST(SelectionTest, TellsWhatIsSelected) {
  const auto document = NewNoiseDocument({20, 30});
  TSelection& selection = document->Selection();
  int notices = 0;
  const Connection connection = document->Signals().selectionChanged.Connect([&] { ++notices; });
  EXPECT_FALSE(selection.HasSelection() || selection.IsSelectionEmpty() || selection.SelectsEverything());

  selection.SetSelection(NewConstantPixelBuffer(document->GetBounds(), 8, 255));
  EXPECT_TRUE(selection.SelectsEverything());
  // Reaches beyond the canvas of 20 rows and 30 columns: row 25 is cut to 20 and column -10 to 0.
  selection.SetSelection(NewConstantPixelBuffer({5, -10, 25, 20}, 8, 255));
  EXPECT_EQ(selection.GetClippedSelection().rect, (LongRect{5, 0, 20, 20}));

  // 254 is one short of fully selected but well above half; 127 lies just below half, so no pixel
  // counts.
  selection.SetSelection(NewConstantPixelBuffer(document->GetBounds(), 8, 254));
  EXPECT_FALSE(selection.SelectsEverything() || selection.IsSelectionEmpty());
  selection.SetSelection(NewConstantPixelBuffer(kPatch, 8, 127));
  EXPECT_TRUE(selection.IsSelectionEmpty());
  EXPECT_EQ(notices, 4);
}

TEST(SelectionTest, WhatFloatsLeavesNoTraceWhereverItHasBeen) {
  for (const ChannelMask slots : {0b111, 0b010, 0b1000, 0b10000}) {
    SCOPED_TRACE(slots);
    const auto document = NewLayeredDocument();
    const auto before = CopyOfDocument(*document);
    TSelection& selection = document->Selection();
    FloatingImageRef floating = NewGreyPatch(77, slots);
    selection.SwapFloating(floating);
    MoveFloating(selection, {10, 25});
    EXPECT_TRUE(selection.FloatingHasExactChannels(slots));
    // The patch has moved to {12, 27, 18, 37}, and the canvas ends at column 30.
    EXPECT_EQ(selection.GetClippedSelection().rect, (LongRect{12, 27, 18, 30}));
    EXPECT_EQ(document->GetChannelRef(FirstChannelInMask(slots))->GetPixel({12, 27}), 77);
    // Only the image in all three of the first slots changes the transparency here; the others
    // must leave it alone.
    EXPECT_EQ(static_cast<bool>(AreChannelsEqual(document->GetChannelRef(kTransparencySlot),
                                                 before->GetChannelRef(kTransparencySlot))),
              slots != 0b111);

    const auto whileFloating = CopyOfDocument(*document);
    FloatingState deposited;
    // The empty state deposits the image and receives what floated. Handing that back makes it
    // float again, with the same pixels throughout.
    selection.ExchangeFloating(deposited);
    EXPECT_FALSE(selection.HasSelection());
    selection.ExchangeFloating(deposited);
    EXPECT_TRUE(AreDocumentsEqual(*document, *whileFloating));

    // The first swap left `floating` null, since nothing floated before it. Swapping null in takes
    // the image off.
    selection.SwapFloating(floating);
    EXPECT_TRUE(AreDocumentsEqual(*document, *before));
  }
}

TEST(SelectionTest, AFloatingImageIsLaidOnAsItsMasksAndBlendSay) {
  // Two masks of 128 give 128 * 128 / 255 = 64. The curve turns a shape of 64 into 96 and one of
  // 255 into 150. In the last case black lies below the 9 at which the destination range begins,
  // so it stays black.
  const struct {
    FloatBlendInfo blend;
    uint8_t shape, second;
    uint8_t color, coverage;  // over an opaque black, and over nothing
  } cases[] = {
      {{}, 255, 255, 255, 255},
      {{}, 128, 128, 64, 64},
      {{.opacity = 0}, 255, 255, 0, 0},
      {{.maskCurve = true}, 64, 255, 96, 96},
      {{.maskCurve = true}, 255, 255, 150, 150},
      {{.preserveTransparency = true}, 255, 255, 255, 0},
      {{.mode = BlendMode::kBehind}, 255, 255, 0, 255},
      {{.ranges = {.channels = {}, .brightness = {.source = {}, .destination = {9, 9, 255, 255}}}},
       255,
       255,
       0,
       255},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(&c - cases);
    const auto document = NewNoiseDocument({20, 30});
    // Black fills columns 0 to 5 only. Of the two points read below, both inside the patch, {3, 3}
    // is over black and {3, 8} over nothing.
    const TLayer& layer = AddSolidLayer(*document, 0, {0, 0, 20, 6});
    FloatingImageRef floating = NewGreyPatch(255);
    floating->blend = c.blend;
    floating->shapeMask = NewConstantPixelBuffer(kPatch, 8, c.shape);
    floating->secondMask = NewConstantPixelBuffer(document->GetBounds(), 8, c.second);
    document->Selection().SwapFloating(floating);
    EXPECT_EQ(layer.channels[0]->GetPixel({3, 3}), c.color);
    EXPECT_EQ(layer.channels[kTransparencySlot]->GetPixel({3, 8}), c.coverage);
  }
}

TEST(SelectionTest, ALayerGrowsToTakeWhatFloatsBeyondTheCanvas) {
  const auto document = NewNoiseDocument({20, 30});
  const TLayer& layer = AddSolidLayer(*document, 10, {10, 10, 12, 12});
  FloatingImageRef floating = NewGreyPatch(77);
  document->Selection().SwapFloating(floating);
  const auto extend = [&] {
    return ExtendLayerWithFloatingImage(layer, *document->Selection().GetFloatingImage(), ImageMode::kRGB);
  };
  // The patch still lies within the canvas, so the answer is the layer's own alternate channels,
  // of which it has none.
  EXPECT_EQ(extend().CountPresent(), 0);

  constexpr LongPoint kAway = {-4, -5};
  MoveFloating(document->Selection(), kAway);
  const ChannelSet extended = extend();
  // The patch is now {-2, -3, 4, 7}; its union with the layer's content gives these bounds. What
  // lies between the two must stay transparent.
  ASSERT_EQ(extended.Bounds(), (LongRect{-2, -3, 12, 12}));
  EXPECT_TRUE(Shows(*extended[kTransparencySlot], [&](LongPoint at) {
    return (kPatch + kAway).ContainsPoint(at) || LongRect{10, 10, 12, 12}.ContainsPoint(at) ? 255 : 0;
  }));
  // The first point comes from the part composited beyond the canvas, the second from the layer's
  // own pixels copied over.
  EXPECT_EQ(extended[1]->GetPixel({-2, -3}), 77);
  EXPECT_EQ(extended[1]->GetPixel({11, 11}), 10);
}

TEST(SelectionTest, ReadingTheFileAgainForgetsAllThatIsNotInIt) {
  const TemporaryFolder folder;
  PutPlainPhoto(folder / "photo.pln", {20, 30}, 1);
  const auto document = ReadPlainPhoto(folder / "photo.pln");
  FloatingImageRef floating = NewGreyPatch(77);
  document->Selection().SwapFloating(floating);
  // A mask is set while an image floats, so Revert has both to drop, besides the quick mask and
  // the snapshot.
  document->Selection().SetSelection(NewConstantPixelBuffer(kPatch, 8, 255));
  document->AddQuickMask(NewConstantPixelBuffer(document->GetBounds(), 8, 255), {}, {});
  document->ImageData()->snapshot.emplace();

  document->Revert();
  EXPECT_TRUE(AreDocumentsEqual(*document, *ReadPlainPhoto(folder / "photo.pln")));
  EXPECT_FALSE(document->ImageData()->snapshot);
}

}  // namespace
