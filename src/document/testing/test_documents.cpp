/*
 * Fills images with noise for tests and checks them channel by channel. A channel's noise is
 * seeded with the given seed plus its slot, so two channels that have changed places fail the
 * check, and painting and checking agree as long as both get the same seed. A repaint goes through
 * a command, so that tests can undo it.
 */
#include "document/testing/test_documents.h"

#include <utility>

#include "codes/commands/canvas.h"
#include "framework/events/command.h"
#include "pixels/testing/test_pixels.h"

namespace {

void PaintNoise(const ChannelSet& channels, uint32_t seed) {
  for (const int slot : SlotsInMask(channels.PresenceMask())) Paint(*channels[slot], Noise(seed + slot));
}

class TExchangeImageCommand : public TCommand {
public:
  TExchangeImageCommand(TImageDocument& document, ImageDataRef image)
      : TCommand(kCmdFlipHorizontal, &document, {.objectToNotify = &document}),
        document_(document),
        other_(std::move(image)) {}

  // The document's former image has to come back in `other_`, since undoing is the same exchange a
  // second time.
  void DoIt() override { document_.ExchangeImageData(other_); }
  void UndoIt() override { DoIt(); }

private:
  TImageDocument& document_;
  ImageDataRef other_;
};

}  // namespace

std::unique_ptr<TImageDocument> NewNoiseDocument(LongPoint size, uint32_t seed, const ChannelLayout& layout) {
  auto document = std::make_unique<TImageDocument>();
  document->SetTitle("Photo");
  document->SetFormat(size, layout, kErrBadParameter);
  document->AllocateChannels();
  PaintNoise(document->GetChannels(), seed);
  document->Safety().NeedsNoFile();
  return document;
}

testing::AssertionResult ShowsNoise(const TImageDocument& document, uint32_t seed) {
  for (int slot = 0; slot < document.CountChannels(); ++slot) {
    testing::AssertionResult result = Shows(*document.GetChannelRef(slot), Noise(seed + slot));
    if (!result) return result << " in channel " << slot;
  }
  return testing::AssertionSuccess();
}

void PerformRepaint(TImageDocument& document, uint32_t seed) {
  // The copy is painted before the command runs, so the document keeps its old pixels until the
  // exchange.
  ImageDataRef image = document.ImageData()->CloneEmpty(document.GetBounds());
  PaintNoise(image->GetChannels(), seed);
  document.PerformCommand(std::make_unique<TExchangeImageCommand>(document, std::move(image)));
}

LayerRef NewNoiseLayer(const TImageData& image, uint32_t seed) {
  auto layer = MakeCounted<TLayer>();
  // Transparency is noise as well, seeded with `seed + kTransparencySlot`.
  const ChannelMask slots = CompositeMaskForMode(image.Layout().mode) | ChannelMaskBit(kTransparencySlot);
  layer->channels = ChannelSet::Allocate(slots, image.Bounds());
  PaintNoise(layer->channels, seed);
  return layer;
}
