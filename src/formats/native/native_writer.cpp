/*
 * Lists the channels to store for the layers, the merged image and the larger sources behind
 * reduced layers, then lays out the whole file before any channel rows go into it. Unless the
 * document is 16 bits deep, the rows are first measured, because the packed sizes settle the
 * lengths that the layer records state. The structure is then written front to back, with gaps
 * where rows belong and their positions noted in the channel lists. Last of all WriteRows fills
 * the gaps. Measuring, layout and filling must keep that order, and the lists must not grow or
 * move meanwhile, since the transfers point into them.
 */
#include "formats/native/native_writer.h"

#include <algorithm>
#include <functional>
#include <limits>

#include "codes/formats/native.h"
#include "commands/transform/quad.h"
#include "document/formats/jpeg_streams.h"
#include "document/image/image_document.h"
#include "formats/native/file_header.h"
#include "formats/native/stored_rows.h"
#include "foundation/files/disk_file.h"
#include "foundation/progress/progress.h"
#include "foundation/streams/byte_writer.h"

namespace native {
namespace {

constexpr double kShareOfMeasuring = 0.3;
constexpr double kShareOfSources = 0.5;
// No eye finds a difference, and a photo of 24 megapixels takes some 15 MB.
constexpr int kQualityOfSources = 7;
// Bytes taken by the compression code, and by each entry in the table of packed row sizes.
constexpr int kWordSize = 2;

struct ChannelToWrite {
  // Must match what LeaveRoomFor writes for a single channel: the compression word, one word for
  // each packed row, then the rows. With 100 packed rows that is 2 * (1 + 100) = 202 bytes before
  // the data; raw rows have no table and take 2.
  int64_t LengthInLayer() const { return kWordSize * (1 + std::ssize(rows.packedSizes)) + rows.Size(); }

  PixelBufferRef pixels;
  // Filled in stages: the rect at the start, the packed sizes by measuring, the position by
  // LeaveRoomFor.
  StoredRows rows;
  int16_t id = 0;  // in a layer
};
using ChannelsToWrite = std::vector<ChannelToWrite>;

struct SourceToWrite {
  int layer;
  // Borrowed from the document, which must keep its layers as they are while the image is written.
  const LayerSource* source;
  ChannelsToWrite transparency;  // none where all is opaque
};

// Whether the layer shows less than its source holds. Otherwise its own pixels do as well.
bool IsReduced(const LayerSource& source) {
  // A source must be over a tenth larger than it is shown to be worth storing: 1200 pixels shown
  // as 1000 pass, 1050 do not.
  constexpr double kLeastReduction = 1.1;
  const LongPoint size = source.channels.Bounds().Size();
  const RealPoint shown = LongerSides(RoundQuad(source.corners)) * kLeastReduction;
  // One direction is enough, as a layer may be squeezed in height alone.
  return size.v > shown.v || size.h > shown.h;
}

bool IsSourceStorable(const LayerSource& source, ImageMode mode) {
  constexpr int32_t kFarthest = 0x7FFF;
  // WriteSources stores the corners as fixed-point longs, so they have to stay within 32767 of the
  // origin.
  const bool isNear = LongRect{-kFarthest, -kFarthest, kFarthest, kFarthest}.ContainsRect(
      QuadBounds(RoundQuad(source.corners)));
  return isNear && CanQuadHoldPixels(source.corners) &&
         (mode == ImageMode::kRGB || mode == ImageMode::kGreyscale);
}

std::vector<SourceToWrite> SourcesOf(const TImageDocument& document) {
  std::vector<SourceToWrite> sources;
  const TLayerList& layers = document.ImageData()->Layers();
  for (int index = 0; index < std::ssize(layers); ++index) {
    const LayerSource* source = layers[index].layer->alternate.source.get();
    // A source that is passed over costs no more than the chance to scale the layer anew; its
    // pixels are stored with the layer in any case.
    if (!source || !IsReduced(*source) || !IsSourceStorable(*source, document.Mode())) continue;
    SourceToWrite& added = sources.emplace_back(SourceToWrite{index, source, {}});
    const PixelBufferRef& transparency = source->channels[kTransparencySlot];
    const LongRect& bounds = transparency->Bounds();
    if (!transparency->IsFilledWith(255)) {
      // Moved so that its top left corner is at the origin. The file holds just the size of this
      // channel, and on loading its rect must equal that of the JPEG image.
      added.transparency.push_back({NewMovedPixelBuffer(*transparency, LongPoint{} - bounds.TopLeft()),
                                    {LongRect::OfSize(bounds.Size())}});
    }
  }
  return sources;
}

// What lies too far out for a file is cut off at the canvas.
LongRect StorableRect(const LongRect& rect, const LongRect& canvas) {
  // An empty rect loses its place as well, so one lying far out does not count as unstorable.
  if (rect.IsEmpty()) return {};
  return IsStorable(rect) ? rect : IntersectLongRects(rect, canvas);
}

// The order matters to WriteLayerRecord: it takes the layer's rect from the first channel and the
// mask's rect from the last. So the mask, which has bounds of its own, must stay at the end.
ChannelsToWrite ChannelsOfLayer(const TLayer& layer, const TImageDocument& document) {
  const AlternateSet full = layer.GetFullPixels();
  const LongRect rect = StorableRect(layer.GetBounds(), document.GetBounds());
  ChannelsToWrite channels;
  if (layer.HasTransparency())
    channels.push_back({full.channels[kTransparencySlot], {rect}, kTransparencyId});
  for (int16_t slot = 0; slot < document.CountColorChannels(); ++slot) {
    channels.push_back({full.channels[slot], {rect}, slot});
  }
  if (layer.HasMask()) {
    channels.push_back({full.mask, {StorableRect(layer.GetMaskBounds(), document.GetBounds())}, kMaskId});
  }
  return channels;
}

ChannelsToWrite MergedChannels(const TImageDocument& document, MergedImage merged) {
  const LongRect& bounds = document.GetBounds();
  // A flat document has its pixels nowhere else in the file, so it gets them here even if a blank
  // image was asked for.
  const bool isBlank = merged == MergedImage::kBlank && !document.IsFlat();
  const ChannelSet pixels = isBlank ? document.GetChannels() : document.GetFlattenedChannels();
  ChannelsToWrite channels;
  for (int slot = 0; slot < document.CountChannels(); ++slot) {
    // Just the colours are blanked. Further channels belong to the document, not to a layer, and
    // this is the one place where they are stored.
    const bool isWhite = isBlank && slot < document.CountColorChannels();
    channels.push_back(
        {isWhite ? NewConstantPixelBuffer(bounds, 8, WhiteInChannel(document.Mode(), slot)) : pixels[slot],
         {bounds, document.Depth()}});
  }
  if (merged == MergedImage::kFlattenedWithTransparency) {
    const PixelBufferRef transparency = document.GetMergedChannels()[kTransparencySlot];
    // The transparency goes between the colours and the document's further channels. An RGB image
    // with one of those has five channels then, with the transparency in slot 3. Without merged
    // transparency to take, the image counts as opaque.
    channels.insert(channels.begin() + document.CountColorChannels(),
                    {transparency ? transparency : NewConstantPixelBuffer(bounds, 8, 255), {bounds}});
  }
  return channels;
}

// The rows are measured first. That settles where each of them goes, so all cores can pack and write at once.
class ImageWriter {
public:
  ImageWriter(const TImageDocument& document, MergedImage merged, TDiskFile& file)
      : document_(document), image_(*document.ImageData()), mergedKind_(merged), file_(file), writer_(file) {
    // Entry n here belongs to layer n of the document; WriteLayerRecord looks both up by the same
    // index.
    for (const LayerEntry& entry : image_.Layers())
      layers_.push_back(ChannelsOfLayer(*entry.layer, document));
    sources_ = SourcesOf(document);
    merged_ = MergedChannels(document, merged);
  }

  void Write(ImageResourceBlocks blocks) {
    // At a depth of 16 nothing is measured, the packed sizes stay empty, and so LeaveRoomFor marks
    // the rows as raw.
    if (document_.Depth() != 16) ChooseCompression();
    // The channel count is that of the merged list, so an added transparency is counted too.
    const FileHeader header{.size = document_.GetBounds().Size(),
                            .layout = {document_.Mode(), document_.Depth(), static_cast<int>(merged_.size())},
                            .colorTable = document_.Properties().colorTable,
                            .blocks = std::move(blocks)};
    header.Write(writer_);
    WriteSection([&] {
      // The section remains, with length 0, so that a reader can still step over it.
      if (layers_.empty()) return;
      WriteSection([&] { WriteLayers(); });
      WriteSection([&] { WriteMaskDisplay(); });
      if (!sources_.empty()) WriteSection([&] { WriteSources(); });
    });
    LeaveRoomFor(merged_);
    // The rows go to the file directly, past the writer, so what the writer still holds has to be
    // out before.
    writer_.Flush();
    WriteRows(file_, Transfers());
  }

private:
  // Points at the rows in the lists instead of copying them: MeasureRows leaves its sizes there,
  // and WriteRows finds the positions that LeaveRoomFor put there.
  std::vector<RowTransfer> Transfers() {
    std::vector<RowTransfer> transfers;
    for (ChannelsToWrite& layer : layers_) {
      for (ChannelToWrite& channel : layer) transfers.push_back({&channel.rows, channel.pixels});
    }
    for (SourceToWrite& source : sources_) {
      for (ChannelToWrite& channel : source.transparency)
        transfers.push_back({&channel.rows, channel.pixels});
    }
    for (ChannelToWrite& channel : merged_) transfers.push_back({&channel.rows, channel.pixels});
    return transfers;
  }

  void ChooseCompression() {
    const auto part = BeginProgressPart(kShareOfMeasuring);
    MeasureRows(Transfers());
    const auto saving = [](const StoredRows& rows) {
      // Rows made without packed sizes count as raw, so this is the raw size less the packed one.
      // It is negative where packing makes the data longer.
      return StoredRows{rows.rect, rows.depth}.Size() - rows.Size();
    };
    for (ChannelsToWrite& layer : layers_) {
      for (ChannelToWrite& channel : layer) {
        // Each channel of a layer has a compression word of its own and can be judged alone.
        // Clearing the sizes is what makes its rows raw.
        if (saving(channel.rows) <= 0) channel.rows.packedSizes.clear();
      }
    }
    // The merged channels share one compression word, so they are packed together or not at all.
    // The size table counts as a cost: for three channels of 100 rows that save 500, 300 and -100
    // bytes, 300 + 100 - 300 leaves 100, and all three stay packed.
    int64_t mergedSaving = 0;
    for (const ChannelToWrite& channel : merged_)
      mergedSaving += saving(channel.rows) - kWordSize * channel.rows.rect.Height();
    if (mergedSaving > 0) return;
    for (ChannelToWrite& channel : merged_) channel.rows.packedSizes.clear();
  }

  // With its length before it.
  void WriteSection(const std::function<void()>& writeContents) {
    // The length is known only after the contents, so a zero holds its place and is overwritten
    // later. Sections may be nested, as each call keeps its positions in its own locals.
    const int64_t lengthPosition = writer_.GetPosition();
    writer_.WriteLong(0);
    const int64_t start = writer_.GetPosition();
    writeContents();
    const int64_t end = writer_.GetPosition();
    // The length field has 32 bits and does not count itself. Room left for rows is included, so
    // too large a file fails here, before WriteRows has begun.
    if (end - start > std::numeric_limits<uint32_t>::max()) RaiseFailure(kErrTooLargeForFile);
    writer_.Seek(lengthPosition);
    writer_.WriteLong(static_cast<uint32_t>(end - start));
    // Back to the end, or the next section would overwrite the contents of this one.
    writer_.Seek(end);
  }

  void WriteLayers() {
    const int64_t start = writer_.GetPosition();
    const int count = static_cast<int>(layers_.size());
    // A negative count says that the merged image has a transparency channel after its colours. It
    // must go with the kind for which MergedChannels inserts one.
    writer_.WriteShort(mergedKind_ == MergedImage::kFlattenedWithTransparency ? -count : count);
    for (int index = 0; index < count; ++index) WriteLayerRecord(index);
    // All records come first, then the rows, layer by layer and in the channel order of the
    // records. A reader finds the rows by adding up the lengths stated there.
    for (ChannelsToWrite& layer : layers_) {
      for (ChannelToWrite& channel : layer) LeaveRoomFor({&channel, 1});
    }
    // Fills the section up to an even length.
    writer_.WriteZeros((writer_.GetPosition() - start) % 2);
  }

  void WriteLayerRecord(int index) {
    const TLayer& layer = *image_.GetLayerRef(index);
    const ChannelsToWrite& channels = layers_[index];
    // The first channel is the transparency or the first colour, and both have the layer's rect.
    writer_.WriteLongRect(channels.front().rows.rect);
    writer_.WriteShort(static_cast<uint16_t>(channels.size()));
    for (const ChannelToWrite& channel : channels) {
      writer_.WriteShort(channel.id);
      // Written ahead of the rows, so compression must have been chosen by now.
      writer_.WriteLong(static_cast<uint32_t>(channel.LengthInLayer()));
    }
    writer_.WriteCode(kBlendSignature);
    writer_.WriteCode(BlendModeKey(layer.info.blendMode));
    writer_.WriteByte(layer.info.opacity);
    writer_.WriteBoolean(image_.Layers()[index].IsGrouped());
    writer_.WriteByte((layer.preserveTransparency ? kLayerKeepsTransparency : 0) |
                      (layer.visible ? 0 : kLayerHidden));
    writer_.WriteZeros(1);
    WriteSection([&] {
      // Without a mask this section is empty but still present, since the ranges that follow are
      // found by stepping over it.
      WriteSection([&] {
        // ChannelsOfLayer puts the mask last, and its rect may have been cut to the canvas, so it
        // is taken from there and not from the layer.
        if (layer.HasMask()) WriteMask(layer, channels.back().rows.rect);
      });
      WriteSection([&] { WriteRanges(layer.info.ranges); });
      WriteName(image_.GetLayerName(index));
    });
  }

  void WriteMask(const TLayer& layer, const LongRect& rect) {
    constexpr uint8_t kAroundMask = 255;
    writer_.WriteLongRect(rect);
    writer_.WriteByte(kAroundMask);
    writer_.WriteByte((layer.maskLinked ? 0 : kMaskUnlinked) | (layer.maskDisabled ? kMaskDisabled : 0) |
                      (layer.maskInverted ? kMaskInverted : 0));
    // Brings the mask's data to 20 bytes: 16 for the rect, two single bytes and these two.
    writer_.WriteZeros(2);
  }

  void WriteRanges(const BlendRanges& ranges) {
    ForEachBlendRange(ranges, [&](const BlendRange& range) {
      for (const int16_t value : {range.lowA, range.lowB, range.highA, range.highB}) writer_.WriteByte(value);
    });
  }

  void WriteName(const std::string& name) {
    const int64_t start = writer_.GetPosition();
    writer_.WriteCountedString(name);
    // Pads to a multiple of four, counted from the start of the name. If the counted string takes
    // 6 bytes, -6 & 3 gives 2 zeros; if it takes 8, none.
    writer_.WriteZeros((start - writer_.GetPosition()) & 3);
  }

  void WriteMaskDisplay() {
    // Leaves the section around it empty when there is no mask whose display could matter.
    if (std::ranges::none_of(image_.Layers(), [](const LayerEntry& entry) { return entry.layer->HasMask(); }))
      return;
    const ChannelInfo& display = document_.Properties().channelInfos[image_.MaskSlot()];
    display.color.WriteTo(writer_);
    writer_.WriteShort(display.opacity);
    writer_.WriteByte(kMaskKindOfEachLayer);
    writer_.WriteZeros(1);
  }

  void WriteSources() {
    const auto part = BeginProgressPart(kShareOfSources);
    writer_.WriteCode(kSourcesSignature);
    writer_.WriteShort(static_cast<uint16_t>(sources_.size()));
    for (int done = 0; SourceToWrite & each : sources_) {
      const auto step = BeginProgressStep(done++, std::ssize(sources_));
      // The layer's index ties the source to its layer, because layers without a stored source are
      // left out of the list.
      writer_.WriteShort(static_cast<uint16_t>(each.layer));
      for (const RealPoint corner : each.source->corners) {
        writer_.WriteLong(RealToFixed(corner.v));
        writer_.WriteLong(RealToFixed(corner.h));
      }
      // The length of the JPEG data is not known until it has been compressed, hence a section of
      // its own.
      WriteSection([&] { WriteJPEG(each.source->channels); });
      // Tells the reader whether a size and rows follow. An opaque source ends here.
      writer_.WriteBoolean(!each.transparency.empty());
      if (each.transparency.empty()) continue;
      writer_.WriteLongPoint(each.transparency.front().rows.rect.Size());
      LeaveRoomFor(each.transparency);
    }
  }

  void WriteJPEG(const ChannelSet& channels) {
    const LongPoint size = channels.Bounds().Size();
    // Holds the colours alone; the transparency follows separately, stored without loss.
    TJPEGOutputStream stream(writer_, {.quality = kQualityOfSources,
                                       .columns = size.h,
                                       .rows = size.v,
                                       .components = document_.CountColorChannels()});
    stream.WriteImage(channels);
  }

  // Writes what the channels share, their compression and the sizes of their rows, and gives the rows a
  // place.
  void LeaveRoomFor(std::span<ChannelToWrite> channels) {
    // Speaks for all the channels handed in, so there must be at least one and they must agree.
    // ChooseCompression sees to that for the merged image; layers and sources pass one channel at
    // a time.
    const bool isPacked = !channels.front().rows.packedSizes.empty();
    writer_.WriteShort(static_cast<uint16_t>(isPacked ? Compression::kPacked : Compression::kRaw));
    // The size tables of all channels stand together before the first row.
    for (const ChannelToWrite& channel : channels) {
      for (const uint16_t size : channel.rows.packedSizes) writer_.WriteShort(size);
    }
    for (ChannelToWrite& channel : channels) {
      // Steps over the rows without writing them. From 1000 on, channels of 300 and 200 bytes are
      // placed at 1000 and 1300, and the writer goes on at 1500.
      channel.rows.position = writer_.GetPosition();
      writer_.Seek(channel.rows.position + channel.rows.Size());
    }
  }

  const TImageDocument& document_;
  const TImageData& image_;
  MergedImage mergedKind_;
  // Shared with the writer: the structure goes through the writer, the rows straight to the file.
  TDiskFile& file_;
  TByteWriter writer_;
  std::vector<ChannelsToWrite> layers_;
  std::vector<SourceToWrite> sources_;
  ChannelsToWrite merged_;
};

}  // namespace

void WriteImage(const TImageDocument& document, ImageResourceBlocks blocks, MergedImage merged,
                TDiskFile& file) {
  ImageWriter(document, merged, file).Write(std::move(blocks));
}

}  // namespace native
