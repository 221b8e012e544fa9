/*
 * Builds layered documents out of seeded noise for tests, and compares documents down to their
 * pixels. The builders add layers through PutOnTop, which changes a layer stack and hands it back
 * to the image. The comparisons descend from the document to its layers, their channel sets and
 * the bytes of a single channel. On the way back up, FirstDifference puts its label before the
 * message from below, so a failure reads like a path to the spot.
 */
#include "document/testing/layered_documents.h"

#include <string>
#include <vector>

#include "pixels/flat_buffer.h"
#include "pixels/testing/test_pixels.h"

namespace {

// Packs the rows without gaps, with two bytes a pixel at 16 bits and one at any other depth.
// AreChannelsEqual relies on this when it turns a byte's position back into a row and column.
std::vector<uint8_t> BytesOfChannel(const TPixelBuffer& channel) {
  const LongPoint size = channel.Bounds().Size();
  const int step = channel.Depth() == 16 ? 2 : 1;
  std::vector<uint8_t> bytes(size_t(size.v) * size.h * step);
  LoadPlaneFromPixelBuffer(channel, channel.Bounds(), Plane{bytes.data(), size.h * step, step});
  return bytes;
}

// Keeps the first of the differences that it is shown.
class FirstDifference {
public:
  void Check(const std::string& what, bool isEqual) { Check(what, testing::AssertionResult(isEqual)); }
  void Check(const std::string& what, const testing::AssertionResult& result) {
    // Later checks are still evaluated by the caller, but their outcome is dropped. Nested labels
    // add up to messages such as "layer 1: pixels: channel 0: 5 and 7 in row 3, column 4".
    if (result_ && !result) result_ = testing::AssertionFailure() << what << ": " << result.message();
  }
  testing::AssertionResult Result() const { return result_; }

private:
  testing::AssertionResult result_ = testing::AssertionSuccess();
};

testing::AssertionResult AreLayersEqual(const LayerEntry& a, const LayerEntry& b) {
  FirstDifference first;
  first.Check("grouping", a.grouping == b.grouping);
  first.Check("name, mode, opacity or ranges", a.layer->info == b.layer->info);
  first.Check("attributes", a.layer->Attributes() == b.layer->Attributes());
  first.Check("pixels", AreChannelsEqual(a.layer->channels, b.layer->channels));
  first.Check("mask", AreChannelsEqual(a.layer->mask, b.layer->mask));
  first.Check("alternate", AreChannelsEqual(a.layer->alternate.channels, b.layer->alternate.channels));
  first.Check("alternate mask", AreChannelsEqual(a.layer->alternate.mask, b.layer->alternate.mask));
  return first.Result();
}

testing::AssertionResult AreFloatingImagesEqual(const FloatingState& a, const FloatingState& b) {
  // Two documents without a floating image are equal. The text is attached then too, but Check
  // reads it only from a failure.
  if (!a.image || !b.image) return testing::AssertionResult(!a.image && !b.image) << "only one has one";
  FirstDifference first;
  first.Check("blend", a.image->blend == b.image->blend && a.image->pastedBehind == b.image->pastedBehind);
  first.Check("pixels", AreChannelsEqual(a.image->channels, b.image->channels));
  first.Check("shape", AreChannelsEqual(a.image->shapeMask, b.image->shapeMask));
  first.Check("second mask", AreChannelsEqual(a.image->secondMask, b.image->secondMask));
  first.Check("under it", AreChannelsEqual(a.under, b.under));
  return first.Result();
}

TLayer& PutOnTop(TImageDocument& document, const LayerRef& layer, Grouping grouping) {
  LayerStack stack = document.ImageData()->GetLayerStack();
  // A flat image has no layer yet, so its colours become the bottom one first; the new layer then
  // gets index 1.
  if (stack.layers.empty()) {
    stack.layers.push_back({MakeCounted<TLayer>()});
    stack.layers[0].layer->channels = stack.flatColors;
  }
  // Taken before the layer is added, so the old count is the new layer's index.
  stack.target = static_cast<int>(stack.layers.size());
  stack.layers.push_back({layer, grouping});
  document.ImageData()->ExchangeLayerList(stack);
  document.RefreshLayerDisplays();
  // The stack holds a reference of its own by now, so the layer outlives the caller's temporary
  // one.
  return *layer;
}

}  // namespace

TLayer& AddNoiseLayer(TImageDocument& document, uint32_t seed, Grouping grouping) {
  return PutOnTop(document, NewNoiseLayer(*document.ImageData(), seed), grouping);
}

TLayer& AddSolidLayer(TImageDocument& document, uint8_t value, const LongRect& rect, Grouping grouping) {
  const auto layer = MakeCounted<TLayer>();
  for (const int slot : SlotsInMask(CompositeMaskForMode(document.Mode()))) {
    layer->channels[slot] = NewConstantPixelBuffer(document.GetBounds(), 8, value);
  }
  // The colours fill the whole canvas and only the transparency is limited to `rect`, so the
  // pixels outside it hold `value` as well, though hidden.
  layer->channels[kTransparencySlot] = NewConstantPixelBuffer(document.GetBounds(), 8, 0);
  layer->channels[kTransparencySlot]->FillRect(rect, 255);
  return PutOnTop(document, layer, grouping);
}

std::unique_ptr<TImageDocument> NewLayeredDocument(LongPoint size, uint32_t seed,
                                                   const ChannelLayout& layout) {
  auto document = NewNoiseDocument(size, seed, layout);
  // With the default layout 4 channels exceed the 3 colours, and slot 3 gets this record. A layout
  // without an extra channel skips it.
  if (layout.channelCount > document->CountColorChannels()) {
    document->SetChannelInfo(document->CountColorChannels(), {.name = "Sky", .opacity = 30});
  }

  // The layers must be added in the order of TestLayer, whose names serve as indexes. Every part
  // has its own seed: starting from 1, the layers take 101, 201, 301 and 401, and the mask 151.
  TLayer& masked = AddNoiseLayer(*document, seed + 100);
  masked.info = {.name = "Masked", .opacity = 200};
  masked.mask = NewBufferOf(document->GetBounds(), Noise(seed + 150));

  // Groups with the masked layer, because that one was added just before.
  AddNoiseLayer(*document, seed + 200, Grouping::kWithLayerBelow).info = {"Clipped", BlendMode::kMultiply};

  TLayer& hidden = AddNoiseLayer(*document, seed + 300);
  hidden.info.name = "Hidden";
  hidden.visible = false;

  TLayer& overhanging = AddNoiseLayer(*document, seed + 400);
  overhanging.info.name = "Overhanging";
  overhanging.info.ranges.channels[0].source = {20, 60, 255, 255};
  overhanging.info.ranges.channels[0].destination = {0, 0, 200, 240};
  overhanging.TrimToContent();
  // At the default size of 20 by 30 this moves the layer 5 rows up and 10 columns to the right,
  // past two edges of the canvas.
  overhanging.MoveBy({-size.v / 4, size.h / 3}, layout.mode);

  // Each added layer made itself the target, so this has to come last.
  document->ImageData()->SetTargetLayer(kMaskedLayer);
  return document;
}

std::unique_ptr<TImageDocument> CopyOfDocument(const TImageDocument& document) {
  auto copy = document.Duplicate(TImageDocument::Duplication::kKeepLayers);
  // The mask is cloned, as is the floating image below, so that later edits of the original can't
  // reach the copy.
  if (const PixelBufferRef& mask = document.Selection().Mask()) copy->Selection().SetSelection(mask->Clone());
  if (const FloatingState& floating = document.ImageData()->Floating(); floating.image) {
    // AreLayersEqual also compares the alternate channels, so the target's are copied along with
    // the floating image.
    if (const LayerRef target = document.ImageData()->GetTargetLayerRef())
      copy->ImageData()->GetTargetLayerRef()->alternate.channels = target->alternate.channels.Clone();
    FloatingState state = {floating.image->Clone(), floating.under.Clone(), floating.changed};
    copy->Selection().ExchangeFloating(state);
  }
  return copy;
}

testing::AssertionResult AreChannelsEqual(const PixelBufferRef& a, const PixelBufferRef& b) {
  if (!a || !b) return testing::AssertionResult(!a && !b) << "only one is there";
  // Bounds and depth come first, so that the two byte lists below have the same length and differ
  // only in content.
  if (a->Bounds() != b->Bounds()) return testing::AssertionFailure() << "other bounds";
  if (a->Depth() != b->Depth()) return testing::AssertionFailure() << "another depth";
  const std::vector<uint8_t> first = BytesOfChannel(*a);
  const std::vector<uint8_t> second = BytesOfChannel(*b);
  if (first == second) return testing::AssertionSuccess();

  const auto [mine, theirs] = std::ranges::mismatch(first, second);
  // At 16 bits, byte 47 belongs to pixel 23, which in a channel 20 wide is row 1, column 3,
  // counted from the top left of the bounds. The message gives the one differing byte, not the
  // whole sample.
  const ptrdiff_t pixel = (mine - first.begin()) / (a->Depth() == 16 ? 2 : 1);
  const LongRect& bounds = a->Bounds();
  return testing::AssertionFailure() << int{*mine} << " and " << int{*theirs} << " in row "
                                     << bounds.top + pixel / bounds.Width() << ", column "
                                     << bounds.left + pixel % bounds.Width();
}

testing::AssertionResult AreChannelsEqual(const ChannelSet& a, const ChannelSet& b) {
  FirstDifference first;
  for (int slot = 0; slot < kChannelSlots; ++slot) {
    first.Check("channel " + std::to_string(slot), AreChannelsEqual(a[slot], b[slot]));
  }
  return first.Result();
}

testing::AssertionResult AreDocumentsEqual(const TImageDocument& a, const TImageDocument& b) {
  const TImageData& imageA = *a.ImageData();
  const TImageData& imageB = *b.ImageData();
  FirstDifference first;
  first.Check("size", a.GetBounds() == b.GetBounds());
  // Compares the shared lists by pointer, so equal words in a list built separately count as a
  // difference.
  first.Check("words", a.Properties().paths == b.Properties().paths);
  first.Check("mode, depth or channel count", imageA.Layout() == imageB.Layout());
  first.Check("number of layers", imageA.Layers().size() == imageB.Layers().size());
  // The loop over the layers uses one index for both documents, so it must not be reached with
  // different counts.
  if (!first.Result()) return first.Result();

  first.Check("target layer", imageA.GetTargetLayer() == imageB.GetTargetLayer());
  first.Check("own channels", AreChannelsEqual(imageA.GetAlphaChannels(), imageB.GetAlphaChannels()));
  for (size_t index = 0; index < imageA.Layers().size(); ++index) {
    first.Check("layer " + std::to_string(index),
                AreLayersEqual(imageA.Layers()[index], imageB.Layers()[index]));
  }
  for (int slot = a.CountColorChannels(); slot <= a.MaskSlot(); ++slot) {
    first.Check("record of channel " + std::to_string(slot),
                a.GetChannelInfo(slot) == b.GetChannelInfo(slot));
  }
  first.Check("colour table", a.Properties().colorTable == b.Properties().colorTable);
  first.Check("print settings", a.Properties().printSettings == b.Properties().printSettings);
  first.Check("quick mask", a.Properties().quickMask == b.Properties().quickMask);
  first.Check("selection", AreChannelsEqual(a.Selection().Mask(), b.Selection().Mask()));
  first.Check("floating image", AreFloatingImagesEqual(imageA.Floating(), imageB.Floating()));
  return first.Result();
}

// Merges a clone afresh and compares, which shows whether an edit left the kept image out of date.
testing::AssertionResult IsMergedImageFresh(const TImageDocument& document) {
  return AreChannelsEqual(document.ImageData()->GetMergedChannels(),
                          document.ImageData()->Clone()->GetMergedChannels());
}
