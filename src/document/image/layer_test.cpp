/*
 * Checks what layers keep when they are moved, copied into another document or taken out of the
 * image, and how they are classified and named. Noise gives every pixel a value that can be
 * predicted from its seed and place, so a shifted channel is compared with the same noise read at
 * shifted coordinates.
 */
#include "document/image/layer.h"

#include <gtest/gtest.h>

#include "document/image/new_layers.h"
#include "document/testing/layered_documents.h"
#include "pixels/testing/test_pixels.h"
#include "testing/printers.h"

namespace {

TEST(LayerTest, WhatIsMovedOffTheCanvasComesBack) {
  const auto document = NewNoiseDocument({20, 30}, 1, {ImageMode::kLab, 8, 3});
  TLayer& layer = AddNoiseLayer(*document, 10);
  layer.mask = NewBufferOf(document->GetBounds(), Noise(3));
  const auto before = CopyOfDocument(*document);

  layer.TrimToContent();
  // Points are {v, h} and rectangles {top, left, bottom, right}: 25 columns to the right leave 5
  // of the 30 on the canvas.
  layer.MoveBy({0, 25}, ImageMode::kLab);
  EXPECT_EQ(layer.GetBounds(), (LongRect{0, 25, 20, 55}));
  // Each row has a channel, its noise seed and the value that fills the columns left free: 128 is
  // neutral in a Lab colour channel, 0 is transparent, and 255 in the mask hides nothing.
  for (const auto& [channel, seed, empty] : {std::tuple{layer.channels[1], 11, 128},
                                             {layer.channels[kTransparencySlot], 10 + kTransparencySlot, 0},
                                             {layer.mask, 3, 255}}) {
    EXPECT_TRUE(Shows(*channel, [&](LongPoint at) {
      return at.h < 25 ? empty : Noise(seed)({at.v, at.h - 25});
    }));
  }

  layer.MoveBy({0, -25}, ImageMode::kLab);
  EXPECT_FALSE(AreDocumentsEqual(*document, *before));
  // The pixels are back already, but the alternates still make the documents differ until they are
  // dropped.
  layer.DropRedundantAlternates();
  EXPECT_TRUE(AreDocumentsEqual(*document, *before));
}

TEST(LayerTest, ACopyForAnotherDocumentKeepsWhatDoesNotFit) {
  const auto source = NewLayeredDocument();
  const auto target = NewNoiseDocument({10, 10}, 1, {ImageMode::kGreyscale, 8, 1});
  const auto takeGreen = [](const ChannelSet& colors) {
    ChannelSet grey;
    grey[0] = colors[1];
    return grey;
  };
  const LayerRef copy = CopyForDocument(*source->ImageData()->GetLayerRef(kBackgroundLayer), *target,
                                        {.offset = {0, 4}, .convert = takeGreen});
  EXPECT_EQ(copy->GetBounds(), (LongRect{0, 4, 20, 34}));
  // The source has no transparency, so the copy gets one that is opaque just where the moved
  // content lies.
  EXPECT_TRUE(Shows(*copy->channels[kTransparencySlot], [](LongPoint at) { return at.h < 4 ? 0 : 255; }));
  EXPECT_TRUE(Shows(*copy->alternate.channels[0], [](LongPoint at) { return Noise(2)({at.v, at.h - 4}); }));

  const auto large = NewNoiseDocument({40, 40});
  const LayerRef inside = CopyForDocument(*source->ImageData()->GetLayerRef(kMaskedLayer), *large, {});
  // The canvas of 40 by 40 holds the whole layer, so no alternate is needed.
  EXPECT_EQ(inside->alternate, AlternateSet{});
  EXPECT_EQ(inside->info.opacity, 200);
  EXPECT_EQ(inside->GetMaskBounds(), source->GetBounds());
}

TEST(LayerTest, AnEmptyPlaceHasOnlyTheColourOfItsCaption) {
  const auto document = NewNoiseDocument({20, 30});
  TLayer& layer = AddSolidLayer(*document, 0, {0, 0, 5, 5});
  // This spot lies outside the covered 5 by 5 pixels and so doesn't count; the next one changes a
  // covered pixel.
  layer.channels[2]->FillRect({10, 10, 12, 12}, 1);
  EXPECT_EQ(ClassifyColorFill(layer), ColorFill::kCaptionColor);
  layer.channels[2]->FillRect({4, 4, 5, 5}, 1);
  EXPECT_EQ(ClassifyColorFill(layer), ColorFill::kOther);
  EXPECT_EQ(ClassifyColorFill(*document->ImageData()->GetLayerRef(0)), ColorFill::kNone);
}

TEST(LayerTest, ExchangingTheStackFlattensAndBringsTheLayersBack) {
  const auto document = NewLayeredDocument();
  const auto before = CopyOfDocument(*document);
  LayerStack stack = {.flatColors = document->GetFlattenedChannels().Clone()};
  // The stack without layers goes in and the image's own layers come out into `stack`, so the same
  // call again restores them.
  document->ImageData()->ExchangeLayerList(stack);
  EXPECT_TRUE(AreDocumentsEqual(*document, *before->Duplicate(TImageDocument::Duplication::kFlatten)));
  document->ImageData()->ExchangeLayerList(stack);
  EXPECT_TRUE(AreDocumentsEqual(*document, *before));
}

TEST(LayerTest, DefaultNamesCountFromTheBackgroundIfThereIsOne) {
  const auto document = NewNoiseDocument({4, 4});
  TImageData& image = *document->ImageData();
  AddNoiseLayer(*document, 1);
  EXPECT_EQ(image.GetLayerName(0) + ", " + image.GetLayerName(1), "Background, Layer 1");
  image.RemoveLayerAt(0);
  // With the background gone the lowest layer counts as 1 instead of 0, and so keeps its name.
  EXPECT_EQ(GetChannelName(*document, document->MaskSlot()), "Mask of Layer 1");
}

}  // namespace
