/*
 * Turns the description of a stored image, which the readers of the layouts have filled in, into a
 * document. Blank buffers are made first for the channels and layers, and then all their rows are
 * read in one go. Sources come next, and last the layers get their canvas part and join the
 * document. Damaged rows or sources make the result false, while a failure of memory or disk is
 * raised.
 */
#include "formats/native/stored_image.h"

#include <algorithm>

#include "codes/formats/native.h"
#include "codes/pixels.h"
#include "document/formats/jpeg_streams.h"
#include "document/image/image_document.h"
#include "foundation/files/disk_file.h"
#include "foundation/progress/progress.h"

namespace native {
namespace {

constexpr uint8_t kOpaque = 255;
constexpr double kShareOfLayers = 0.3;  // the rest is for their sources

// An empty layer takes a few bytes in a file, but in memory a table of tiles as large as the canvas.
void RefuseTooManyLayers(const StoredImage& image) {
  // 4194304 tiles. On a canvas of 64 by 64 tiles, 1024 layers are still taken and 1025 refused.
  constexpr int64_t kMostTiles = 1 << 22;
  const LongPoint tiles = TileGrid::For(image.Bounds(), 8).Counts();
  if (std::ssize(image.layers) * tiles.v * tiles.h > kMostTiles) RaiseFailure(kErrOutOfMemory);
}

bool ReachesBeyond(const LongRect& rect, const LongRect& canvas) {
  return !rect.IsEmpty() && !canvas.ContainsRect(rect);
}

// Gives the state that holds wherever no rows are read: white, and transparent unless the layer is
// a whole canvas, which gets no transparency channel at all.
ChannelSet NewBlankChannels(const StoredLayer& stored, const LongRect& bounds, ImageMode mode) {
  ChannelSet channels;
  for (int slot = 0; slot < ColorChannelCountForMode(mode); ++slot) {
    channels[slot] = NewConstantPixelBuffer(bounds, 8, WhiteInChannel(mode, slot));
  }
  if (stored.shape != StoredLayer::Shape::kWholeCanvas)
    channels[kTransparencySlot] = NewConstantPixelBuffer(bounds, 8, 0);
  // The file has no transparency for such a layer, so its rect is made opaque here. Where
  // transparency is stored, the rows read later fill it in.
  if (stored.shape == StoredLayer::Shape::kItsRect)
    channels[kTransparencySlot]->FillRect(stored.rect, kOpaque);
  return channels;
}

// Beyond an alternate mask all shows. So one with another value around it takes in the whole canvas.
LongRect AlternateMaskBounds(const StoredLayer& stored, const LongRect& canvas) {
  const LongRect both = stored.maskRect.Union(canvas);
  // Where both together would be too large to store, the mask's own rect has to do.
  return stored.aroundMask != kOpaque && IsStorable(both) ? both : stored.maskRect;
}

LayerRef NewBlankLayer(const StoredLayer& stored, const LongRect& canvas, ImageMode mode) {
  auto layer = MakeCounted<TLayer>();
  layer->Attributes() = stored.attributes;
  layer->channels = NewBlankChannels(stored, canvas, mode);
  // A layer that reaches beyond the canvas gets a second set of buffers in its full size. Its rows
  // are read into those, and CopyAlternateToCanvas later brings over the visible part.
  if (ReachesBeyond(stored.rect, canvas))
    layer->alternate.channels = NewBlankChannels(stored, stored.rect, mode);
  if (!stored.hasMask) return layer;
  // Rows cover just the mask's rect, so the value around it must be in place before.
  layer->mask = NewConstantPixelBuffer(canvas, 8, stored.aroundMask);
  if (ReachesBeyond(stored.maskRect, canvas)) {
    layer->alternate.mask = NewConstantPixelBuffer(AlternateMaskBounds(stored, canvas), 8, stored.aroundMask);
  }
  return layer;
}

// So few bytes can't be the colours of so many pixels.
void RefuseBlownUpSource(const StoredSource& stored, LongPoint size) {
  constexpr int64_t kMostPixelsPerByte = 256;
  // Multiplied in 64 bits, as the sides could overflow 32. With 1000 bytes, 256000 pixels is the
  // most.
  Demand(int64_t{size.v} * size.h <= stored.length * kMostPixelsPerByte);
}

std::shared_ptr<const LayerSource> LoadSource(const TDiskFile& file, StoredSource& stored, ImageMode mode) {
  std::vector<uint8_t> bytes(stored.length);
  file.ReadData(stored.position, bytes);
  TJPEGInputStream stream(bytes);
  const LongRect bounds = LongRect::OfSize(stream.StoredSize());
  // The channels are allocated by the colour mode, so the JPEG image must have just as many
  // components.
  Demand(stream.GetHeader().info.components == ColorChannelCountForMode(mode));
  Demand(!stored.transparency || stored.transparency->rect == bounds);
  // Stands before the allocation, so that a few bytes can't claim a huge buffer.
  RefuseBlownUpSource(stored, bounds.Size());

  ChannelSet channels = ChannelSet::Allocate(CompositeMaskForMode(mode), bounds);
  stream.ReadImage(channels, {});
  channels[kTransparencySlot] = NewConstantPixelBuffer(bounds, 8, 255);
  if (stored.transparency) {
    const RowTransfer transfer = {&*stored.transparency, channels[kTransparencySlot]};
    // Damage is raised as a failure here, not returned, so that LoadSources drops the whole
    // source.
    Demand(ReadRows(file, {&transfer, 1}));
  }
  return std::make_shared<const LayerSource>(LayerSource{channels, stored.corners});
}

// And not of the memory, the disk or the user.
bool IsFaultOfFile(const Failure& failure) {
  constexpr FailureCode kOthers[] = {kErrOutOfMemory, kErrScratchFull, kErrSecondScratchFull,
                                     kErrScratchWrite, kErrScratchRead};
  return !failure.IsSilent() && std::ranges::count(kOthers, failure.code) == 0;
}

// A damaged source is left out: the layer has its pixels.
bool LoadSources(const TDiskFile& file, StoredImage& image, const std::vector<LayerRef>& layers) {
  // Damage found while the description was read counts as well.
  bool isSound = !image.areSourcesDamaged;
  for (size_t index = 0; index < layers.size(); ++index) {
    const auto step = BeginProgressStep(index, layers.size());
    std::optional<StoredSource>& stored = image.layers[index].source;
    // A layer without transparency is loaded without its source.
    if (!stored || !layers[index]->HasTransparency()) continue;
    const auto failure =
        Protect([&] { layers[index]->alternate.source = LoadSource(file, *stored, image.layout.mode); });
    // Lack of memory or a full disk would hit the next source too, so it goes up to the caller and
    // is not taken for damage.
    if (failure && !IsFaultOfFile(*failure)) throw *failure;
    isSound &= !failure;
  }
  return isSound;
}

bool HasSources(const StoredImage& image) {
  return std::ranges::any_of(image.layers, [](const StoredLayer& layer) { return layer.source.has_value(); });
}

// Does nothing for layers within the canvas, as they have no alternate buffers. Where there is
// one, the part over the canvas is copied, and a layer wholly outside keeps its blank channels.
void CopyAlternateToCanvas(TLayer& layer, const LongRect& canvas) {
  const auto copy = [&](const PixelBufferRef& from, const PixelBufferRef& to) {
    if (from && from->Bounds().Overlaps(canvas)) from->CopyToRect(*to, from->Bounds().Intersect(canvas));
  };
  for (int slot = 0; slot < kChannelSlots; ++slot) copy(layer.alternate.channels[slot], layer.channels[slot]);
  copy(layer.alternate.mask, layer.mask);
}

}  // namespace

void StoredImage::SetChannelCount(int count) {
  // The header keeps the stored count; just the layout is cut to what a document can hold.
  // AddChannel goes by the layout, so this must be called first.
  layout = header.layout;
  layout.channelCount = std::min(count, kMaxChannelCount);
  Demand(IsFormatValid(header.size, layout));
  // Too many channels are no failure: the surplus is left out and the user gets a notice.
  if (count > kMaxChannelCount) notices.insert(kAlertTooManyChannels);
}

void StoredImage::AddChannel(int slot, StoredRows rows) {
  if (slot < layout.channelCount) channels.push_back({slot, std::move(rows)});
}

bool LoadImage(const TDiskFile& file, StoredImage& image, TImageDocument& document) {
  // Stands before anything is allocated, or the refusal would come too late.
  RefuseTooManyLayers(image);
  document.SetFormat(image.header.size, image.layout, kErrDamagedData);
  document.AllocateChannels();
  document.Properties().colorTable = image.header.colorTable;
  if (image.maskDisplay) document.Properties().channelInfos[document.MaskSlot()] = *image.maskDisplay;

  std::vector<RowTransfer> transfers;
  for (auto& [slot, rows] : image.channels) transfers.push_back({&rows, document.GetChannelRef(slot)});
  std::vector<LayerRef> layers;
  for (StoredLayer& stored : image.layers) {
    layers.push_back(NewBlankLayer(stored, image.Bounds(), image.layout.mode));
    // The full buffers are those beyond the canvas where there are any, so the rows keep the parts
    // that lie outside.
    const AlternateSet full = layers.back()->GetFullPixels();
    for (auto& [slot, rows] : stored.channels) {
      transfers.push_back({&rows, slot == kLayerMaskSlot ? full.mask : full.channels[slot]});
    }
  }
  bool isSound = true;
  {
    const auto part = BeginProgressPart(HasSources(image) ? kShareOfLayers : 1);
    // Each transfer points at rows within `image`, whose lists must stay as they are until this
    // returns.
    isSound = ReadRows(file, transfers);
  }
  // Sources are loaded even after damaged rows, as the one says nothing about the other.
  isSound &= LoadSources(file, image, layers);

  for (int index = 0; index < std::ssize(layers); ++index) {
    // Has to wait until the rows are read; before that the alternate buffers are blank.
    CopyAlternateToCanvas(*layers[index], image.Bounds());
    if (image.header.version == kSheetsVersion) layers[index]->CompactHiddenPixels();
    // Layers join the document only here, with their pixels complete, and in stored order, so each
    // index is the next free one.
    document.ImageData()->AddLayer(index, layers[index], image.layers[index].grouping);
  }
  return isSound;
}

}  // namespace native
