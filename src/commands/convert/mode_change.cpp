/*
 * Builds a complete second image in the new mode next to the document's own, then exchanges the
 * two. The building half takes the document as const, so a failure or a cancel on the way leaves
 * its image and properties as they were. Colours are converted first, in one of three ways, and
 * the alpha channels are then copied in behind them. The exchange is its own inverse: the command
 * keeps whichever state is not in use in a single field, and Undo and Redo are the same swap.
 */
#include "commands/convert/mode_change.h"

#include <utility>

#include "codes/commands/convert.h"
#include "commands/convert/convert_channels.h"
#include "commands/selection/deposit_floating.h"
#include "document/image/image_document.h"
#include "document/saving/file_events.h"
#include "foundation/progress/progress.h"
#include "framework/features/features.h"

namespace {

// Transparency is no colour, so whatever the conversion leaves in its slot is replaced by the
// source's own channel.
ChannelSet ColorsIn(ImageMode mode, const ChannelSet& channels, const ColorModel& from) {
  ChannelSet colors = ConvertChannelSetMode(channels, from, {mode}, Progress::kShown);
  for (const int slot : SlotsInMask(colors.PresenceMask())) colors[slot] = ChannelAtDepth(*colors[slot], 8);
  colors[kTransparencySlot] = channels[kTransparencySlot];
  return colors;
}

// Works on a clone, because the old layer must stay whole for Undo.
LayerRef LayerIn(ImageMode mode, const TLayer& original, const ColorModel& from) {
  const LayerRef layer = original.Clone();
  if (mode != from.mode) layer->alternate.source = nullptr;
  if (layer->HasAlternate()) {
    // Two conversions share the progress here. This part ends with the block, and the next one
    // takes all that remains: the other half, or everything if there is no alternate.
    const auto half = BeginProgressPart(0.5);
    layer->alternate.channels = ColorsIn(mode, layer->alternate.channels, from);
  }
  const auto rest = BeginProgressPart(1);
  layer->channels = ColorsIn(mode, layer->channels, from);
  // The ranges survive only a conversion within the same mode, such as RGB with 16 bits to RGB
  // with 8.
  if (mode != from.mode) layer->info.ranges = {};
  if (!BlendModeAllowedForMode(layer->info.blendMode, mode, ColorReach::kFullColor)) {
    layer->info.blendMode = BlendMode::kNormal;
  }
  return layer;
}

// The stack comes by value, so putting new layers into its entries does not touch the document's
// list.
LayerStack LayersIn(ImageMode mode, LayerStack stack, const ColorModel& from) {
  for (int index = 0; LayerEntry & entry : stack.layers) {
    const auto step = BeginProgressStep(index++, std::ssize(stack.layers));
    entry.layer = LayerIn(mode, *entry.layer, from);
  }
  return stack;
}

// The part closes on return, before the caller's next step. With a share of 0.3 for a bitmap, the
// greyscale conversion gets 30% and the reduction to one bit the rest.
ChannelSet FlattenedIn(ImageMode mode, const TImageDocument& document, double shareOfProgress) {
  const auto part = BeginProgressPart(shareOfProgress);
  return ColorsIn(mode, document.GetFlattenedChannels(), ColorModel::Of(document));
}

void ConvertColorsInto(ImageInMode& result, const TImageDocument& document, const ModeChange& change) {
  TImageData& image = *result.image;
  if (change.mode == ImageMode::kBitmap) {
    const ChannelSet grey = FlattenedIn(ImageMode::kGreyscale, document, 0.3);
    const auto rest = BeginProgressPart(1);
    image.SetChannelRef(0, ConvertToBitmap(*grey[0], change.bitmap));
  } else if (change.mode == ImageMode::kIndexed) {
    const IndexedImage indexed =
        ConvertToIndexed(FlattenedIn(ImageMode::kRGB, document, 0.1), change.indexed);
    image.SetChannelRef(0, indexed.indexes);
    result.colorTable = indexed.table;
  } else if (document.IsFlat()) {
    image.SetChannels(FlattenedIn(change.mode, document, 1));
  } else {
    LayerStack stack = LayersIn(change.mode, document.ImageData()->GetLayerStack(), ColorModel::Of(document));
    image.ExchangeLayerList(stack);
  }
}

ImageInMode BuildImageInMode(const TImageDocument& document, const ModeChange& change) {
  const bool toBitmap = change.mode == ImageMode::kBitmap;
  const int oldColors = ColorModel::Of(document).CountChannels();
  const int newColors = ColorChannelCountForMode(change.mode);
  // Alpha channels lie between the colours and the mask slot. An RGB photo with mask slot 5 has 5
  // - 3 = 2 of them, and in greyscale it needs 1 + 2 = 3 channels.
  const int alphaCount = toBitmap ? 0 : document.MaskSlot() - oldColors;
  if (newColors == 0 || change.mode == ImageMode::kDuotone) FailProgramError();
  // Checked before anything is allocated. The limit can be passed by a mode with more colours, as
  // each alpha channel moves up to make room.
  if (newColors + alphaCount > kMaxChannelCount) RaiseFailure(kErrTooManyChannelsForMode);

  const ImageProperties& properties = document.Properties();
  const ChannelLayout layout = {change.mode, toBitmap ? 1 : 8, newColors + alphaCount};
  ImageInMode result = {MakeCounted<TImageData>(document.GetBounds(), layout),
                        properties.colorTable,
                        {},
                        toBitmap ? std::nullopt : properties.quickMask};
  ConvertColorsInto(result, document, change);

  // Every slot starts with the defaults, then the mask and the alphas get their old infos at their
  // new places. For RGB with two alphas turned to greyscale, the mask's info goes from slot 5 to
  // 3, and those of the alphas from 3 and 4 to 1 and 2.
  result.channelInfos.fill(GetChannelDefaults().alpha);
  result.channelInfos[layout.channelCount] = properties.channelInfos[document.MaskSlot()];
  for (int alpha = 0; alpha < alphaCount; ++alpha) {
    const PixelBufferRef channel = document.ImageData()->GetChannelRef(oldColors + alpha);
    result.image->SetChannelRef(newColors + alpha, ChannelAtDepth(*channel, 8));
    result.channelInfos[newColors + alpha] = properties.channelInfos[oldColors + alpha];
  }
  return result;
}

// Calling it twice with the same arguments restores the first state. Image and properties must
// change together, since the channel infos are indexed by the image's own slots.
void ExchangeImageInMode(TImageDocument& document, ImageInMode& other) {
  ImageProperties& properties = document.Properties();
  std::swap(properties.colorTable, other.colorTable);
  std::swap(properties.channelInfos, other.channelInfos);
  std::swap(properties.quickMask, other.quickMask);
  document.ExchangeImageData(other.image);
}

}  // namespace

TModeChangeCommand::TModeChangeCommand(TImageDocument& document, const ModeChange& change)
    : TImageCommand(kCmdChangeMode, document), change_(change) {
  ChainCommand(NewLayerCommand(document, OffCanvas::kKeep));
}

// The event goes out before the work, while the document still has its old mode. After the
// exchange, other_ holds the old image for Undo.
void TModeChangeCommand::Do() {
  ImageWillChange().Emit(Document());
  const TProgressTask task(Number());
  other_ = BuildImageInMode(Document(), change_);
  ExchangeImageInMode(Document(), other_);
}

void TModeChangeCommand::Swap() {
  ImageWillChange().Emit(Document());
  ExchangeImageInMode(Document(), other_);
}

// The old image is held by the local after the exchange and let go on return, which is why there
// is no way back.
void ConvertDocumentMode(TImageDocument& document, const ModeChange& change) {
  const TProgressTask task(kCmdChangeMode);
  ImageInMode converted = BuildImageInMode(document, change);
  ExchangeImageInMode(document, converted);
}

void ConvertHSLOrHSBToRGB(TImageDocument& document) {
  if (document.Mode() == ImageMode::kHSL || document.Mode() == ImageMode::kHSB) {
    ConvertDocumentMode(document, {ImageMode::kRGB});
  }
}

// The event is also emitted for the saved version that a fill reads, so that copy passes through
// the same conversion.
void InstallModeConversion(Features& features) {
  features.Listen(GetFileEvents().read, ConvertHSLOrHSBToRGB);
}
