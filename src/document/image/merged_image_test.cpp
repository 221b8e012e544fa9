/*
 * Checks the merged image from several sides: that it stays fresh after changes, that it redoes no
 * more than needed, and that blending, ranges, groups and sampling give the values worked out by
 * hand. The later tests cover what is built on it, reduced copies and thumbnails. Most use solid
 * layers or seeded noise, so that the expected numbers follow from simple arithmetic.
 */
#include "document/image/merged_image.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>

#include "document/image/channel_values.h"
#include "document/image/reduced_copy.h"
#include "document/image/thumbnail.h"
#include "document/testing/layered_documents.h"
#include "pixels/testing/test_pixels.h"
#include "testing/printers.h"

namespace {

// Two tiles across.
constexpr LongPoint kTwoTiles = {12, 520};
constexpr LongRect kOnFirstTile = {2, 3, 8, 40};

// One colour channel is enough here, as the solid layers have the same value in each.
uint8_t FlatValueAt(const TImageDocument& document, LongPoint at) {
  return document.GetFlattenedChannels()[1]->GetPixel(at);
}

TEST(MergedImageTest, AfterAnyChangeItEqualsOneMergedFromScratch) {
  const auto document = NewLayeredDocument(kTwoTiles);
  TImageData& image = *document->ImageData();
  const LayerRef masked = image.GetLayerRef(kMaskedLayer);
  const LayerRef top = image.GetLayerRef(kOverhangingLayer);
  // Paints and reports the change, the way that goes through Invalidate; other changes below leave
  // it to the image to notice.
  const auto paint = [&](int slot, uint8_t value) {
    document->GetChannelRef(slot)->FillRect({1, 250, 9, 270}, value);
    document->InvalidateRect(ChannelMaskBit(slot), {1, 250, 9, 270});
  };
  // Kept outside the list, since one change leaves the former layers in it and the next puts them
  // back.
  LayerStack stack;
  FloatingImageRef floating = MakeCounted<TFloatingImage>(ChannelSet());
  floating->channels[1] = NewBufferOf(kOnFirstTile, Noise(7));

  // They run in this order on one document, each on top of what the ones before it have done.
  const std::function<void()> changes[] = {
      [&] { paint(0, 3); },
      [&] { paint(kTransparencySlot, 255); },
      [&] { paint(document->MaskSlot(), 255); },
      [&] { masked->channels[2]->FillRect(kOnFirstTile, 9); },  // and nobody is told
      [&] { masked->mask = NewBufferOf(image.Bounds(), Noise(5)); },
      [&] { masked->maskInverted = true; },
      [&] { masked->maskDisabled = true; },
      [&] { masked->info.opacity = 90; },
      [&] { masked->info.blendMode = BlendMode::kDissolve; },
      [&] {
        top->info.ranges.brightness.destination = {100, 140, 255, 255};
      },
      [&] {
        top->MoveBy({1, -30}, ImageMode::kRGB);
      },
      [&] { image.GetLayerRef(kHiddenLayer)->visible = true; },
      [&] { image.SetLayerGrouped(kClippedLayer, Grouping::kAlone); },
      [&] { document->Selection().SwapFloating(floating); },
      [&] {
        // A clone is moved, so that the floating image in the selection stays as it was until the
        // swap.
        FloatingImageRef moved = document->Selection().GetFloatingImage()->Clone();
        moved->OffsetBy({0, 240});
        document->Selection().SwapFloating(moved);
      },
      [&] { document->Selection().SwapFloating(floating); },
      [&] {
        stack = image.GetLayerStack();
        std::swap(stack.layers[1], stack.layers[4]);
        image.ExchangeLayerList(stack);
      },
      [&] { image.ExchangeLayerList(stack); },
      [&] { image.RemoveLayerAt(kBackgroundLayer); },
  };
  for (const auto& change : changes) {
    SCOPED_TRACE(&change - changes);
    // The merged channels may be redone in place, so the earlier state has to be cloned.
    const ChannelSet before = document->GetMergedChannels().Clone();
    change();
    EXPECT_TRUE(IsMergedImageFresh(*document));
    // Guards the test itself: a change that altered no pixel would prove nothing about freshness.
    EXPECT_FALSE(AreChannelsEqual(before, document->GetMergedChannels()));
  }
}

TEST(MergedImageTest, HalfTransparentLayersAddUpAsTheFormulasSay) {
  const auto document = NewNoiseDocument(kTwoTiles);
  AddNoiseLayer(*document, 100).info.blendMode = BlendMode::kMultiply;
  AddNoiseLayer(*document, 200).info.blendMode = BlendMode::kScreen;
  AddNoiseLayer(*document, 300);
  const PixelBufferRef merged = document->GetMergedChannels()[0];
  for (LongPoint at = {5, 0}; at.h < kTwoTiles.h; at.h += 7) {
    // Scales a noise byte to 0 to 1; a layer's transparency has the layer's seed plus the slot as
    // its own.
    const auto value = [&](uint32_t seed) { return Noise(seed)(at) / 255.0; };
    double color = value(1);
    // Multiply at half coverage, for instance: 0.5 over 0.5 gives 0.25, and halfway there from 0.5
    // is 0.375.
    color = std::lerp(color, color * value(100), value(100 + kTransparencySlot));
    color = std::lerp(color, 1 - (1 - color) * (1 - value(200)), value(200 + kTransparencySlot));
    color = std::lerp(color, value(300), value(300 + kTransparencySlot));
    // Three layers are laid on in whole bytes, so rounding may add up to a difference of 2.
    ASSERT_NEAR(merged->GetPixel(at), 255 * color, 2) << at.h;
  }
}

TEST(MergedImageTest, OnlyWhatIsAskedForAndHasChangedIsMerged) {
  const auto document = NewLayeredDocument(kTwoTiles);
  const LongPoint onSecondTile = {0, kTwoTiles.h - 1};
  EXPECT_FALSE(document->GetMergedChannels(kOnFirstTile)[0]->IsTileDefined(onSecondTile));
  document->GetMergedChannels();

  document->GetChannelRef(0)->FillRect(kOnFirstTile, 0);
  document->InvalidateRect(0b001, kOnFirstTile);
  // The name, the choice of target layer and the displays don't affect the pixels, so these three
  // steps must not cost the second tile.
  document->ImageData()->GetTargetLayerRef()->info.name = "Renamed";
  document->ImageData()->SetTargetLayer(kBackgroundLayer);
  document->RefreshLayerDisplays();
  // An empty rectangle merges nothing, which lets the test see the tiles that are still there.
  const PixelBufferRef merged = document->GetMergedChannels({})[0];
  EXPECT_FALSE(merged->IsTileDefined({}));
  EXPECT_TRUE(merged->IsTileDefined(onSecondTile));
}

TEST(MergedImageTest, BlendRangesWeighTheLayerAndWhatLiesUnderIt) {
  const auto document = NewNoiseDocument({4, 30});
  AddSolidLayer(*document, 175, {0, 0, 4, 10});
  TLayer& top = AddSolidLayer(*document, 75, document->GetBounds());
  document->ImageData()->GetLayerRef(kBackgroundLayer)->visible = false;

  top.info.ranges.channels[2].source = {50, 100, 255, 255};
  // 75 lies halfway up the ramp from 50 to 100, and 175 - 100 * 130 / 255 is 124. The range is set
  // on channel 2 but read in channel 1: the weight holds for the whole layer.
  EXPECT_EQ(FlatValueAt(*document, {0, 0}), 124);  // 130 of 255 parts
  top.info.ranges = {};
  top.info.ranges.brightness.destination = {0, 0, 100, 100};
  // The layer may show over brightness up to 100, but 175 lies below it, so it vanishes here.
  EXPECT_EQ(FlatValueAt(*document, {0, 0}), 175);
  EXPECT_EQ(FlatValueAt(*document, {0, 20}), 75) << "what is transparent restricts nothing";
}

TEST(MergedImageTest, TheWeightsOfARangeRiseAndFall) {
  // A range rises between its first two values and falls between the last two. Either pair may be
  // given in reverse, as 100 and 50 are. Where the rise lies above the fall, as with 200, 220, 30
  // and 60, both ends of the scale show and the middle doesn't.
  const struct {
    BlendRange range;
    uint8_t value, weight;
  } cases[] = {{{50, 100, 255, 255}, 49, 0}, {{100, 50, 255, 255}, 75, 130}, {{50, 100, 255, 255}, 100, 255},
               {{0, 0, 200, 150}, 150, 255}, {{0, 0, 200, 150}, 175, 130},   {{0, 0, 200, 150}, 201, 0},
               {{200, 220, 30, 60}, 0, 255}, {{200, 220, 30, 60}, 61, 0},    {{200, 220, 30, 60}, 255, 255}};
  for (const auto& c : cases)
    EXPECT_EQ(BlendRangeWeight(c.range, c.value), c.weight) << "case " << &c - cases;
}

TEST(MergedImageTest, AGroupedLayerGoesWithItsBaseEvenIfItIsOpaque) {
  const auto document = NewNoiseDocument({4, 30});
  TLayer& base = AddSolidLayer(*document, 100, {0, 0, 4, 10});
  // Without its transparency the grouped layer covers the whole canvas, so what limits it is the
  // base.
  AddSolidLayer(*document, 7, {}, Grouping::kWithLayerBelow).channels[kTransparencySlot].Clear();
  document->ImageData()->GetLayerRef(kBackgroundLayer)->visible = false;
  EXPECT_EQ(FlatValueAt(*document, {0, 5}), 7);
  // Column 15 lies outside the base's ten columns, and with the background hidden the flattened
  // image is white there.
  EXPECT_EQ(FlatValueAt(*document, {0, 15}), 255);
  base.visible = false;
  EXPECT_EQ(FlatValueAt(*document, {0, 5}), 255);
}

TEST(MergedImageTest, ASampleCountsEachPixelByItsCoverage) {
  const auto document = NewNoiseDocument({4, 30}, 1, {ImageMode::kRGB, 8, 4});
  AddSolidLayer(*document, 100, {0, 0, 4, 3});
  AddSolidLayer(*document, 200, {0, 3, 4, 4});
  document->ImageData()->GetLayerRef(kBackgroundLayer)->visible = false;

  // The rows above the canvas don't count. Of the 8 columns left, 3 have 100 and 1 has 200: the
  // mean of the covered ones is 500 / 4 = 125, and the alpha 255 * 4 / 8, rounded to 128. The
  // third channel isn't in the mask and stays 0.
  const auto sample = SampleAverageColor(*document, {-3, 0, 4, 8}, 0b011);
  ASSERT_TRUE(sample);
  EXPECT_EQ(sample->color.GetRGB8(), (RGB8{125, 125, 0}));
  EXPECT_EQ(sample->alpha, 128);
  // Nothing covers these columns, so there is no colour to report.
  EXPECT_FALSE(SampleAverageColor(*document, {0, 10, 4, 20}, 0b111));
  // The extra channel is sampled although no layer covers this pixel.
  EXPECT_EQ(SampleAverageColor(*document, {1, 15, 2, 16}, 0b1000)->color.GetGrayByte(), Noise(4)({1, 15}));
}

TEST(ReducedCopyTest, BlocksLieTheSameWhereverTheChannelAndTheRectangleBegin) {
  const LongRect bounds = {-4, 2, 70, 13};
  const PixelBufferRef channel = NewBufferOf(bounds, [](LongPoint at) { return uint8_t(10 * at.h); });
  const PixelBufferRef means = ReduceChannel(channel, {-100, 0, 100, 100}, {3});
  // Blocks are counted from coordinate 0, not from the channel's edge: rows -4 to 69 fall in
  // blocks -2 to 23, columns 2 to 12 in blocks 0 to 4.
  EXPECT_EQ(means->Bounds(), (LongRect{-2, 0, 24, 5}));
  // The edge blocks average just the columns they have: column 2 alone gives 20, columns 3 to 5
  // give 40, column 12 alone gives 120.
  EXPECT_TRUE(Shows(*means, [](LongPoint at) { return std::array{20, 40, 70, 100, 120}[at.h]; }));
  EXPECT_TRUE(Shows(*ReduceChannel(channel, bounds, {3, Reduction::kFirstOfBlock}), [](LongPoint at) {
    return std::array{20, 30, 60, 90, 120}[at.h];
  }));
  // A rectangle that cuts through blocks still gets the means of the whole blocks.
  EXPECT_TRUE(AreChannelsEqual(ReduceChannel(channel, {1, 4, 2, 7}, {3}), means->CloneRect({0, 1, 1, 3})));
}

TEST(ReducedCopyTest, AtFullSizeItLooksLikeThatPartOfTheImage) {
  const auto document = NewLayeredDocument();
  const LongRect part = {3, 5, 15, 25};
  const ImageDataRef copy = MakeReducedCopy(*document->ImageData(), part, {1});
  EXPECT_EQ(copy->GetTargetLayer(), kMaskedLayer);
  EXPECT_TRUE(
      AreChannelsEqual(copy->GetMergedChannels(), ReduceChannels(document->GetMergedChannels(), part, {1})));
}

TEST(ThumbnailTest, ShowsItsSubjectOnWhiteAndKnowsWhenThatChanges) {
  const auto document = NewNoiseDocument({40, 600});
  document->FillChannels();
  document->GetChannelRef(2)->Fill(0);
  TLayer& layer = AddSolidLayer(*document, 100, {0, 0, 40, 300});
  const LongPoint size = ThumbnailSizeFor({40, 600}, {8, 8});
  // 40 * 8 / 600 is less than one pixel, yet the short side keeps one.
  ASSERT_EQ(size, (LongPoint{1, 8}));
  const auto pixelsOf = [&](TThumbnail& thumbnail, ThumbnailSubject subject) {
    thumbnail.Build(*document, subject, size);
    return std::vector{thumbnail.Pixels().front(), thumbnail.Pixels().back()};
  };

  TThumbnail whole, upper, blue;
  // The left half shows the layer's 100, which is 0x64, and the right half the background, yellow
  // since its blue is 0.
  EXPECT_EQ(pixelsOf(whole, {}), (std::vector{0xFF646464, 0xFFFFFF00}));
  EXPECT_EQ(pixelsOf(upper, {1}), (std::vector{0xFF646464, 0xFFFFFFFF}));
  EXPECT_EQ(pixelsOf(blue, {0, 2}), (std::vector{0xFF000000, 0xFF000000}));
  EXPECT_TRUE(whole.IsUpToDate(*document, {}, size));

  // Opacity changes the whole image but not the picture of the layer by itself.
  layer.info.opacity = 9;
  EXPECT_FALSE(whole.IsUpToDate(*document, {}, size));
  EXPECT_TRUE(upper.IsUpToDate(*document, {1}, size));
  // Replacing a channel of the upper layer outdates that layer's thumbnail, and leaves alone the
  // one of the background's blue.
  layer.channels[0] = NewConstantPixelBuffer(document->GetBounds(), 8, 5);
  EXPECT_FALSE(upper.IsUpToDate(*document, {1}, size));
  EXPECT_TRUE(blue.IsUpToDate(*document, {0, 2}, size));
}

}  // namespace
