// The layout that the program writes.

#include <algorithm>
#include <cstdlib>

#include "codes/formats/native.h"
#include "commands/transform/quad.h"
#include "document/file_contents/document_resources.h"
#include "document/image/image_document.h"
#include "formats/native/stored_image.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/text/names.h"
#include "foundation/text/text.h"

namespace native {
namespace {

// A part of the section may be missing. Its length is read only if there are still this many
// bytes.
constexpr int kLengthSize = 4;

// An entry in a layer's record. The channel's pixels come later, behind the records of all layers.
struct ListedChannel {
  int16_t id;
  uint32_t length;
};

struct LayerRecord {
  StoredLayer layer;
  std::vector<ListedChannel> channels;
  bool adjustsColors = false;  // such a layer is left out
};

// Goes through the file once, from the layers to the merged image. The order matters beyond the
// position of the reader: the mask display and the sources change layers that were read before
// them, and the merged image needs to know from the layer count whether it has transparency.
class LayersReader {
public:
  LayersReader(TByteReader& reader, StoredImage& image) : reader_(reader), image_(image) {}

  void Read() {
    const int64_t end = EnterSection(reader_, reader_.GetLength());
    if (Before(end) >= kLengthSize) ReadLayers(EnterSection(reader_, end));
    if (Before(end) >= kLengthSize) ReadMaskDisplay(EnterSection(reader_, end));
    if (Before(end) >= kLengthSize) ReadSources(end);
    LeaveSection(reader_, end);
    ReadMergedImage();
  }

private:
  int64_t Before(int64_t end) const { return end - reader_.GetPosition(); }

  void ReadLayers(int64_t end) {
    if (Before(end) == 0) return;
    // The sign is a flag: -3 stands for three layers, and says that the first channel behind the
    // colours of the merged image is its transparency.
    const int count = reader_.ReadShort();
    hasMergedTransparency_ = count < 0;
    Demand(count == 0 || (image_.header.layout.depth == 8 && image_.CountColorChannels() > 0));

    // The file has the records of all layers first and then the pixels of all layers, in the same
    // order, hence two loops.
    std::vector<LayerRecord> records;
    while (std::ssize(records) < std::abs(count)) records.push_back(ReadRecord(end));
    for (LayerRecord& record : records) {
      // Also for a layer that is left out, as the reader has to get past its pixels to those of
      // the next.
      for (const ListedChannel& channel : record.channels) ReadChannel(record, channel, end);
      if (!record.adjustsColors) image_.layers.push_back(std::move(record.layer));
    }
    LeaveSection(reader_, end);
  }

  LayerRecord ReadRecord(int64_t layersEnd) {
    LayerRecord record;
    StoredLayer& layer = record.layer;
    layer.rect = ReadRect();
    for (int count = reader_.ReadUnsignedShort(); count > 0; --count) {
      const ListedChannel channel{reader_.ReadShort(), reader_.ReadUnsignedLong()};
      // An early test against the whole rest. ReadChannel tests again, when the channels before it
      // have used up their part.
      Demand(channel.length <= Before(layersEnd));
      if (channel.id == kTransparencyId) layer.shape = StoredLayer::Shape::kItsTransparency;
      if (channel.id == kMaskId) layer.hasMask = true;
      record.channels.push_back(channel);
    }
    layer.attributes.info.blendMode = ReadBlendMode();
    layer.attributes.info.opacity = reader_.ReadByte();
    layer.grouping = reader_.ReadByte() == 1 ? Grouping::kWithLayerBelow : Grouping::kAlone;
    layer.attributes.visible = (reader_.ReadByte() & kLayerHidden) == 0;
    reader_.Skip(1);

    // Mask, ranges, name and adjustment mark share this section, and it may stop after any of
    // them. What is missing keeps its default.
    const int64_t end = EnterSection(reader_, layersEnd);
    if (Before(end) >= kLengthSize) ReadMask(layer, EnterSection(reader_, end));
    if (Before(end) >= kLengthSize) ReadRanges(layer.attributes.info.ranges, EnterSection(reader_, end));
    if (Before(end) > 0) layer.attributes.info.name = ReadName();
    record.adjustsColors = ReadAdjustmentMark(end);
    LeaveSection(reader_, end);
    return record;
  }

  LongRect ReadRect() {
    const LongRect rect = reader_.ReadLongRect();
    Demand(IsStorable(rect));
    return rect;
  }

  BlendMode ReadBlendMode() {
    // Both codes are read before either is judged, so the reader is at the opacity even if the
    // mode is unknown. Such a layer gets the first mode on offer, with a notice.
    const FourCharCode signature = reader_.ReadCode();
    const std::optional<BlendMode> mode = BlendModeForKey(reader_.ReadCode());
    const BlendModeList offered = GetBlendModeList(BlendModeMenu::kLayer);
    if (signature == kBlendSignature && mode && (BlendModeMenuIndex(*mode, offered) || IsSheetMode(*mode)))
      return *mode;
    image_.notices.insert(kAlertUnknownBlendMode);
    return offered.front();
  }

  void ReadMask(StoredLayer& layer, int64_t end) {
    constexpr int kRectSize = 16;
    const int64_t length = Before(end);
    // The section may be cut short: 16 bytes hold just the rectangle, 17 also the value around the
    // mask, and from 18 on the flags too.
    if (length >= kRectSize) layer.maskRect = ReadRect();
    if (length > kRectSize) layer.aroundMask = reader_.ReadByte();
    if (length > kRectSize + 1) {
      const uint8_t flags = reader_.ReadByte();
      layer.attributes.maskLinked = (flags & kMaskUnlinked) == 0;
      layer.attributes.maskDisabled = (flags & kMaskDisabled) != 0;
      layer.attributes.maskInverted = (flags & kMaskInverted) != 0;
    }
    LeaveSection(reader_, end);
  }

  void ReadRanges(BlendRanges& ranges, int64_t end) {
    constexpr int kRangeSize = 4;
    // There may be fewer ranges in the file than here; the remaining ones stay as they are.
    ForEachBlendRange(ranges, [&](BlendRange& range) {
      if (Before(end) < kRangeSize) return;
      range = {reader_.ReadByte(), reader_.ReadByte(), reader_.ReadByte(), reader_.ReadByte()};
    });
    LeaveSection(reader_, end);
  }

  std::string ReadName() {
    const int64_t start = reader_.GetPosition();
    const std::string name = reader_.ReadCountedString();
    // Pads what was read to a multiple of four. After 6 bytes, -6 & 3 gives 2 more, which makes 8;
    // after 8 it gives 0.
    reader_.Skip((start - reader_.GetPosition()) & 3);
    return FirstCharacters(name, kLongestMadeName);
  }

  bool ReadAdjustmentMark(int64_t end) {
    // Signature, key and length, of four bytes each. Just the first block behind the name is
    // looked at. If it is another one, the reader may stop inside it, as ReadRecord then seeks to
    // the end of the section.
    constexpr int kMarkSize = 12;
    if (Before(end) < kMarkSize) return false;
    const FourCharCode signature = reader_.ReadCode();
    if (!IsAdjustmentLayerKey(reader_.ReadCode()) || signature != kBlendSignature) return false;
    EnterSection(reader_, end);
    image_.notices.insert(kAlertAdjustmentLayer);
    return true;
  }

  // Without a slot the channel is passed over. With three colours, ids 0 to 2 are their own slots,
  // while 3 has none and causes no notice unless it reaches the limit.
  std::optional<int> SlotFor(int16_t id) {
    if (id == kTransparencyId) return kTransparencySlot;
    if (id == kMaskId) return kLayerMaskSlot;
    if (id < 0) image_.notices.insert(kAlertUnknownChannel);
    if (id >= kMaxChannelCount) image_.notices.insert(kAlertTooManyChannels);
    if (id >= 0 && id < image_.CountColorChannels()) return id;
    return std::nullopt;
  }

  void ReadChannel(LayerRecord& record, const ListedChannel& channel, int64_t layersEnd) {
    Demand(channel.length <= Before(layersEnd));
    const int64_t end = reader_.GetPosition() + channel.length;
    // SlotFor is not asked about a layer that is left out, as it could add notices about channels
    // that nobody will miss.
    const std::optional<int> slot = record.adjustsColors ? std::nullopt : SlotFor(channel.id);
    // The mask has a rectangle of its own, which may differ from the layer's.
    const LongRect& rect = channel.id == kMaskId ? record.layer.maskRect : record.layer.rect;
    if (slot && !rect.IsEmpty()) {
      StoredRows rows = std::move(ReadRowTable(reader_, {&rect, 1}, 8).front());
      PlaceRows(rows, reader_, end);
      // Of a channel that is listed twice the later counts; two cores must not fill the same tiles.
      std::erase_if(record.layer.channels, [&](const StoredChannel& known) { return known.slot == *slot; });
      record.layer.channels.push_back({*slot, std::move(rows)});
    }
    // Also gets past channels that were not read, and fails if the row table went beyond the
    // stated length.
    LeaveSection(reader_, end);
  }

  void ReadMaskDisplay(int64_t end) {
    if (Before(end) == 0) return;
    ChannelInfo& display = image_.maskDisplay.emplace();
    display.color.ReadFrom(reader_);
    display.opacity = reader_.ReadPinnedShort(1, 100);
    if (const uint8_t kind = reader_.ReadByte(); kind != kMaskKindOfEachLayer) {
      // Overrides the flag that ReadMask took from each layer's record, so the layers must have
      // been read.
      for (StoredLayer& layer : image_.layers) layer.attributes.maskInverted = kind == 0;
    }
    LeaveSection(reader_, end);
  }

  // The layers are whole without them, and others may have put anything here.
  void ReadSources(int64_t end) {
    bool areThere = false;
    // A failure ends the reading of sources but not of the file. The layers that had theirs by
    // then keep them.
    const auto failure = Protect([&] {
      const int64_t sourcesEnd = EnterSection(reader_, end);
      areThere = reader_.ReadCode() == kSourcesSignature;
      for (int count = areThere ? reader_.ReadUnsignedShort() : 0; count > 0; --count) {
        const int layer = reader_.ReadUnsignedShort();
        Demand(layer < std::ssize(image_.layers));
        image_.layers[layer].source = ReadSource(sourcesEnd);
      }
    });
    // Without the signature this is someone else's data, and a failure in it says nothing about
    // sources.
    image_.areSourcesDamaged = areThere && failure;
    // A plain seek, as after a failure the reader may be anywhere, even where LeaveSection would
    // fail.
    reader_.Seek(end);
  }

  StoredSource ReadSource(int64_t sourcesEnd) {
    StoredSource source;
    for (RealPoint& corner : source.corners)
      corner = {FixedToReal(reader_.ReadLong()), FixedToReal(reader_.ReadLong())};
    Demand(CanQuadHoldPixels(source.corners));

    const int64_t end = EnterSection(reader_, sourcesEnd);
    // Notes where the source's bytes are and passes over them, without reading them.
    source.position = reader_.GetPosition();
    source.length = Before(end);
    LeaveSection(reader_, end);
    // Tells whether a size and the rows of a transparency follow.
    if (!reader_.ReadBoolean()) return source;

    const LongRect bounds = LongRect::OfSize(reader_.ReadLongPoint());
    Demand(IsStorable(bounds));
    source.transparency = std::move(ReadRowTable(reader_, {&bounds, 1}, 8).front());
    PlaceRows(*source.transparency, reader_, sourcesEnd);
    return source;
  }

  // The layers make its colours and its transparency anew.
  void ReadMergedImage() {
    const int stored = image_.header.layout.channelCount;
    const int colors = image_.CountColorChannels();
    image_.SetChannelCount(stored - hasMergedTransparency_);
    if (hasMergedTransparency_) RemoveTransparencyEntries(image_.header.blocks);

    // The table covers every stored channel, and so do the rows behind it. Those of the
    // transparency are placed as well, before its entry is dropped.
    auto table = ReadRowTable(reader_, std::vector(stored, image_.Bounds()), image_.layout.depth);
    for (StoredRows& rows : table) PlaceRows(rows, reader_, reader_.GetLength());
    // With three colours and five stored channels, entry 3 is the transparency. Once it is gone,
    // the extra channel moves from 4 to 3, which matches the channel count set above.
    if (hasMergedTransparency_) table.erase(table.begin() + colors);
    // Without layers the colours are needed too, so it starts at 0; otherwise just the channels
    // behind them are added.
    for (int slot = image_.layers.empty() ? 0 : colors; slot < std::ssize(table); ++slot) {
      image_.AddChannel(slot, std::move(table[slot]));
    }
  }

  TByteReader& reader_;
  StoredImage& image_;
  bool hasMergedTransparency_ = false;
};

}  // namespace

void ReadLayersLayout(TByteReader& reader, StoredImage& image) {
  LayersReader(reader, image).Read();
}

}  // namespace native
