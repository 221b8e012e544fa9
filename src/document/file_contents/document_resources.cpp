/*
 * Turns the resource blocks of an image file into document properties and back. On reading,
 * ApplyImageResources walks a fixed table of known ids, each served by a BlockReaders method that
 * writes straight into the document; registered hooks follow, and the remaining blocks are kept as
 * foreign. On writing, CollectImageResources builds blocks from the properties within the limits
 * of a ResourceScope, lets the hooks add theirs and appends the foreign ones. The table's order
 * matters, because some readers depend on what earlier ones set. Channel and layer entries carry
 * no index and are matched by position.
 */
#include "document/file_contents/document_resources.h"

#include <algorithm>
#include <functional>
#include <span>

#include "codes/document/formats.h"
#include "document/file_contents/document_thumbnail.h"
#include "document/formats/resource_ids.h"
#include "document/image/image_document.h"
#include "foundation/resources/resources.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "foundation/text/names.h"
#include "foundation/text/text.h"
#include "shell/preferences_record.h"

namespace {

// In their stored order. Older files lack the last.
constexpr bool PrintSettings::*kPrintFlags[] = {
    &PrintSettings::printLabel,        &PrintSettings::cornerCropMarks, &PrintSettings::calibrationBars,
    &PrintSettings::registrationMarks, &PrintSettings::negative,        &PrintSettings::emulsionDown,
    &PrintSettings::interpolate,       &PrintSettings::printCaption};

// The four extra bytes are two of opacity, one for the indicator and one of padding. AlphaDisplay,
// AddAlphaChannels and RemoveTransparencyEntries all rely on this layout and must change together.
constexpr size_t kDisplayRecordSize = ColorSpec::kStoredSize + 4;
constexpr int16_t kCropAndBleedVersion = 1;
constexpr int16_t kVersionWithoutBleed = 121;
constexpr int64_t kLongestPlainCaption = 32767;
constexpr int64_t kKeptOfPlainCaption = 2000;

// The records of the alpha channels among the first `channelCount`.
template <typename Document>
auto AlphaChannelInfos(Document& document, int channelCount) {
  const int first = document.CountColorChannels();
  // With 3 color channels and a count of 5 this covers entries 3 and 4. The lower limit of 0
  // matters because subspan takes an unsigned length, and a negative one would turn huge.
  return std::span(document.Properties().channelInfos).subspan(first, std::max(channelCount - first, 0));
}

// The short is consumed even if it names no known unit. The unit then keeps its earlier value, so
// no value outside the enum's range gets in.
void ReadWidthUnit(TByteReader& reader, WidthUnit& unit) {
  const auto stored = static_cast<WidthUnit>(reader.ReadShort());
  if (stored >= WidthUnit::kInches && stored <= WidthUnit::kPoints) unit = stored;
}

// Beside names in the single-byte text that older programs read, where that lacks some of their letters.
void AddWholeNames(ImageResourceBlocks& blocks, uint16_t id, const std::vector<std::string>& names) {
  const auto isWhole = [](const std::string& name) { return FromWindows1252(ToWindows1252(name)) == name; };
  // A single name that does not survive the round trip causes all of them to be written, since
  // they are read back by position. An empty list adds no block.
  if (std::ranges::all_of(names, isWhole)) return;
  TByteWriter writer(blocks.emplace_back(ImageResourceBlock{.id = id}).data);
  for (const std::string& name : names) {
    // The length counts bytes, not characters, and ReadWholeName takes back as many bytes.
    writer.WriteShort(static_cast<uint16_t>(name.size()));
    writer.WriteText(name);
  }
}

// An older program may have changed the name that stands beside it.
void ReadWholeName(TByteReader& reader, std::string& name) {
  const std::vector<uint8_t> bytes = reader.ReadBytes(reader.ReadUnsignedShort());
  const std::string whole =
      FirstCharacters(MakeValidUtf8(std::string(bytes.begin(), bytes.end())), kLongestMadeName);
  // The names are compared in single-byte form, so the plain names must have been read before. If
  // an older program renamed "Sky" to "Sea", the whole name "Sky" no longer matches and is
  // dropped.
  if (ToWindows1252(whole) == ToWindows1252(name)) name = whole;
}

// Reads one block each.
class BlockReaders {
public:
  // Keeps references into the document, which must outlive the readers and hold on to the same
  // image data while they run.
  explicit BlockReaders(TImageDocument& document)
      : document_(document),
        image_(*document.ImageData()),
        properties_(document.Properties()),
        print_(properties_.printSettings) {}

  void Caption(TByteReader& reader) {
    if (!properties_.caption) properties_.caption.emplace().Read(reader);
  }

  void PlainCaption(TByteReader& reader) {
    // A caption of 5000 bytes gives its first 2000, one of 40000 is ignored whole, and an empty
    // one leaves the place free for the counted caption.
    if (properties_.caption || reader.Remaining() == 0 || reader.Remaining() > kLongestPlainCaption) return;
    const std::vector<uint8_t> text = reader.ReadBytes(std::min(reader.Remaining(), kKeptOfPlainCaption));
    properties_.caption.emplace().text = FromWindows1252(text);
  }

  void CountedCaption(TByteReader& reader) {
    if (!properties_.caption) properties_.caption.emplace().text = reader.ReadCountedString();
  }

  void Printer(TByteReader& reader) {
    properties_.printRecord = PrintRecord::FromBytes(reader.ReadBytes(reader.Remaining()));
  }

  void Resolution(TByteReader& reader) {
    const Fixed resolution = reader.ReadLong();
    print_.resolutionUnit = ReadDensityUnit(reader);
    // Only the first of the two directions that AddResolution writes is read. A resolution of zero
    // or less gives way to the default.
    document_.SetResolution(resolution > 0 ? resolution : kDefaultResolution);
  }

  void AlphaNames(TByteReader& reader) {
    for (ChannelInfo& info : AlphaChannelInfos(document_, document_.CountChannels())) {
      // A block may name fewer channels than there are; the rest keep the names they have.
      if (reader.Remaining() == 0) return;
      info.name = FirstCharacters(reader.ReadCountedString(), kLongestMadeName);
    }
  }

  void WholeAlphaNames(TByteReader& reader) {
    for (ChannelInfo& info : AlphaChannelInfos(document_, document_.CountChannels()))
      ReadWholeName(reader, info.name);
  }

  void AlphaDisplay(TByteReader& reader) {
    for (ChannelInfo& info : AlphaChannelInfos(document_, document_.CountChannels())) {
      if (reader.Remaining() == 0) return;
      info.color.ReadFrom(reader);
      info.opacity = reader.ReadPinnedShort(1, 100);
      info.indicates = static_cast<ChannelIndicates>(reader.ReadBoolean());
      reader.Skip(1);
    }
  }

  void Dots(TByteReader& reader) {
    const DotRange range{reader.ReadByte(), reader.ReadByte()};
    // The braces above fix the order of evaluation, so the first byte is black and the second
    // white. They must lie in the lower and the upper half: 12 and 243 are taken, while 200 and
    // 250 leave the range as it was.
    if (range.black < 128 && range.white >= 128) properties_.dotRange = range;
  }

  void QuickMaskState(TByteReader& reader) {
    const int slot = reader.ReadShort();
    // A block that ends after the slot counts as false.
    const bool wholeImage = reader.Remaining() > 0 && reader.ReadBoolean();
    const bool isLastChannel = slot == document_.CountChannels() - 1;
    // Only the last channel can be the quick mask: of five channels, slot 4. Testing that first
    // keeps a slot beyond the channels from reaching IsExtraChannel.
    if (isLastChannel && document_.IsExtraChannel(slot)) properties_.quickMask = QuickMask{wholeImage};
  }

  void LayerNames(TByteReader& reader) {
    for (const LayerEntry& entry : image_.Layers()) {
      // The name is read even for a layer that does not use it, so that the reader stays in step
      // with the layers. A layer with neither transparency nor a mask keeps its own name.
      const std::string name = FirstCharacters(reader.ReadCountedString(), kLongestMadeName);
      if (entry.layer->HasTransparency() || entry.layer->HasMask()) entry.layer->info.name = name;
    }
  }

  void WholeLayerNames(TByteReader& reader) {
    for (const LayerEntry& entry : image_.Layers()) ReadWholeName(reader, entry.layer->info.name);
  }

  void TargetLayer(TByteReader& reader) {
    if (image_.HasNoLayers()) return;
    // An index that fits no layer leaves the target as it is.
    if (const int index = reader.ReadShort(); image_.GetLayerRef(index)) image_.SetTargetLayer(index);
    // The visibility flags are optional: AddLayerState writes only the index, and the layers then
    // keep their own visibility.
    if (reader.Remaining() == 0) return;
    for (const LayerEntry& entry : image_.Layers()) entry.layer->visible = reader.ReadBoolean();
  }

  void LayerLinks(TByteReader& reader) {
    for (const LayerEntry& entry : image_.Layers()) entry.layer->linkGroup = reader.ReadShort();
  }

  void LayerGrouping(TByteReader& reader) {
    for (int index = 0; index < std::ssize(image_.Layers()); ++index) {
      const uint16_t isGrouped = reader.ReadUnsignedShort();
      // Only 0 and 1 are valid. Anything else fails the block, and its kFail in the table then
      // fails the whole reading.
      if (isGrouped > 1) RaiseFailure(kErrDamagedData);
      image_.SetLayerGrouped(index, isGrouped ? Grouping::kWithLayerBelow : Grouping::kAlone);
    }
  }

  void Border(TByteReader& reader) {
    print_.borderWidth = reader.ReadLong();
    ReadWidthUnit(reader, print_.borderUnit);
  }

  void PrintFlags(TByteReader& reader) {
    // Seven of the eight flags are enough, and the eighth then keeps its value. A shorter block is
    // ignored whole instead of being applied in part.
    if (reader.Remaining() < std::ssize(kPrintFlags) - 1) return;
    for (const auto flag : kPrintFlags) {
      if (reader.Remaining() > 0) print_.*flag = reader.ReadBoolean();
    }
  }

  void CropAndBleed(TByteReader& reader) {
    if (reader.GetLength() < 3) return;
    const int16_t version = reader.ReadShort();
    print_.centerCropMarks = reader.ReadBoolean();
    // The version and the flag take 3 bytes; the padding, width and unit add 1 + 4 + 2, which
    // makes the 10 required here.
    if (version == kVersionWithoutBleed || reader.GetLength() < 10) return;
    reader.Skip(1);
    print_.bleedWidth = reader.ReadLong();
    ReadWidthUnit(reader, print_.bleedUnit);
  }

  void BackgroundColor(TByteReader& reader) { print_.backgroundColor.ReadFrom(reader); }
  void GrayScreen(TByteReader& reader) { print_.grayScreen.Read(reader); }
  void ColorScreens(TByteReader& reader) { print_.colorScreens.Read(reader); }
  void DuotoneScreens(TByteReader& reader) { print_.duotoneScreens.Read(reader); }

private:
  TImageDocument& document_;
  TImageData& image_;
  ImageProperties& properties_;
  PrintSettings& print_;
};

// Running out of memory is not subject to this choice: ApplyImageResources passes it on in both
// cases.
enum class IfDamaged { kIgnore, kFail };

// The rows are read in the order of the table, so whole names have to stand after the plain names
// against which ReadWholeName checks them.
struct KnownBlock {
  uint16_t id;
  void (BlockReaders::*read)(TByteReader&);
  IfDamaged ifDamaged;
};

// Of the three captions the first that is there counts.
constexpr KnownBlock kKnownBlocks[] = {
    {resource_id::kCaption, &BlockReaders::Caption, IfDamaged::kIgnore},
    {resource_id::kPlainCaption, &BlockReaders::PlainCaption, IfDamaged::kFail},
    {resource_id::kCountedCaption, &BlockReaders::CountedCaption, IfDamaged::kFail},
    {resource_id::kPrintRecord, &BlockReaders::Printer, IfDamaged::kFail},
    {resource_id::kResolution, &BlockReaders::Resolution, IfDamaged::kIgnore},
    {resource_id::kAlphaNames, &BlockReaders::AlphaNames, IfDamaged::kFail},
    {resource_id::kWholeAlphaNames, &BlockReaders::WholeAlphaNames, IfDamaged::kIgnore},
    {resource_id::kAlphaDisplay, &BlockReaders::AlphaDisplay, IfDamaged::kFail},
    {resource_id::kDotRange, &BlockReaders::Dots, IfDamaged::kFail},
    {resource_id::kBorder, &BlockReaders::Border, IfDamaged::kFail},
    {resource_id::kBackgroundColor, &BlockReaders::BackgroundColor, IfDamaged::kIgnore},
    {resource_id::kPrintFlags, &BlockReaders::PrintFlags, IfDamaged::kFail},
    {resource_id::kCropAndBleed, &BlockReaders::CropAndBleed, IfDamaged::kFail},
    {resource_id::kGrayScreen, &BlockReaders::GrayScreen, IfDamaged::kIgnore},
    {resource_id::kColorScreens, &BlockReaders::ColorScreens, IfDamaged::kIgnore},
    {resource_id::kDuotoneScreens, &BlockReaders::DuotoneScreens, IfDamaged::kIgnore},
    {resource_id::kQuickMask, &BlockReaders::QuickMaskState, IfDamaged::kIgnore},
    {resource_id::kLayerNames, &BlockReaders::LayerNames, IfDamaged::kFail},
    {resource_id::kWholeLayerNames, &BlockReaders::WholeLayerNames, IfDamaged::kIgnore},
    {resource_id::kTargetLayer, &BlockReaders::TargetLayer, IfDamaged::kFail},
    {resource_id::kLayerLinks, &BlockReaders::LayerLinks, IfDamaged::kFail},
    {resource_id::kLayerGrouping, &BlockReaders::LayerGrouping, IfDamaged::kFail},
};

void AddBlock(ImageResourceBlocks& blocks, uint16_t id, const std::function<void(TByteWriter&)>& write) {
  // The writer works on the data of the block just added, so write must not add to blocks itself:
  // growth could move that block.
  TByteWriter writer(blocks.emplace_back(ImageResourceBlock{.id = id}).data);
  write(writer);
}

void AddResolution(ImageResourceBlocks& blocks, const PrintSettings& print) {
  AddBlock(blocks, resource_id::kResolution, [&](TByteWriter& writer) {
    // Both directions get the same values. Each round writes 4 + 2 + 2 bytes, 16 in all.
    for (int direction = 0; direction < 2; ++direction) {
      writer.WriteLong(print.resolution);
      writer.WriteShort(static_cast<uint16_t>(print.resolutionUnit));
      writer.WriteShort(static_cast<uint16_t>(GetPreferences().rulerUnit) + 1);
    }
  });
}

void AddAlphaChannels(ImageResourceBlocks& blocks, const TImageDocument& document,
                      const ResourceScope& scope) {
  std::vector<ChannelInfo> infos;
  // The extra entry goes first and pushes the real alpha channels back by one.
  // RemoveTransparencyEntries is its counterpart and cuts it from both blocks.
  if (scope.firstAlphaIsTransparency) {
    infos.push_back({.name = GetIndexedString(kTextTransparencyChannel), .opacity = 100});
  }
  std::ranges::copy(AlphaChannelInfos(document, scope.channelCount), std::back_inserter(infos));
  if (infos.empty()) return;
  // One name is enough for the block. Empty names are then written as well, since the reader
  // matches them by position.
  if (std::ranges::any_of(infos, [](const ChannelInfo& info) { return !info.name.empty(); })) {
    AddBlock(blocks, resource_id::kAlphaNames, [&](TByteWriter& writer) {
      for (const ChannelInfo& info : infos) writer.WriteCountedString(info.name);
    });
  }
  AddBlock(blocks, resource_id::kAlphaDisplay, [&](TByteWriter& writer) {
    for (const ChannelInfo& info : infos) {
      info.color.WriteTo(writer);
      writer.WriteShort(info.opacity);
      writer.WriteByte(static_cast<uint8_t>(info.indicates));
      writer.WriteZeros(1);
    }
  });
  // The transparency entry is left out here, because RemoveTransparencyEntries does not touch this
  // block and its names must line up with the real alpha channels.
  std::vector<std::string> names;
  for (const ChannelInfo& info : AlphaChannelInfos(document, scope.channelCount)) names.push_back(info.name);
  AddWholeNames(blocks, resource_id::kWholeAlphaNames, names);
}

void AddPageMarks(ImageResourceBlocks& blocks, const PrintSettings& print) {
  // A border of zero width and the default background add no block. When a block is absent,
  // ApplyImageResources leaves the setting as it finds it.
  if (print.borderWidth != 0) {
    AddBlock(blocks, resource_id::kBorder, [&](TByteWriter& writer) {
      writer.WriteLong(print.borderWidth);
      writer.WriteShort(static_cast<uint16_t>(print.borderUnit));
    });
  }
  if (print.backgroundColor != PrintSettings::DefaultBackgroundColor()) {
    AddBlock(blocks, resource_id::kBackgroundColor,
             [&](TByteWriter& writer) { print.backgroundColor.WriteTo(writer); });
  }
  AddBlock(blocks, resource_id::kPrintFlags, [&](TByteWriter& writer) {
    for (const auto flag : kPrintFlags) writer.WriteBoolean(print.*flag);
  });
  // This has to match CropAndBleed: 2 + 1 + 1 + 4 + 2 bytes make 10, the least length at which the
  // bleed is read.
  AddBlock(blocks, resource_id::kCropAndBleed, [&](TByteWriter& writer) {
    writer.WriteShort(kCropAndBleedVersion);
    writer.WriteBoolean(print.centerCropMarks);
    writer.WriteZeros(1);
    writer.WriteLong(print.bleedWidth);
    writer.WriteShort(static_cast<uint16_t>(print.bleedUnit));
  });
}

void AddScreens(ImageResourceBlocks& blocks, const PrintSettings& print, ImageMode mode) {
  switch (mode) {
    case ImageMode::kGreyscale:
    case ImageMode::kMultichannel:
      AddBlock(blocks, resource_id::kGrayScreen,
               [&](TByteWriter& writer) { print.grayScreen.Write(writer); });
      break;
    case ImageMode::kIndexed:
    case ImageMode::kRGB:
    case ImageMode::kCMYK:
    case ImageMode::kLab:
      AddBlock(blocks, resource_id::kColorScreens,
               [&](TByteWriter& writer) { print.colorScreens.Write(writer); });
      break;
    default: break;
  }
}

void AddDotRange(ImageResourceBlocks& blocks, const TImageDocument& document) {
  const std::optional<DotRange>& range = document.Properties().dotRange;
  // In another mode the document may still hold a range, but it is not stored.
  if (!range || document.Mode() != ImageMode::kCMYK) return;
  blocks.push_back({.id = resource_id::kDotRange, .data = {range->black, range->white}});
}

void AddQuickMask(ImageResourceBlocks& blocks, const TImageDocument& document, int channelCount) {
  // A mask channel outside the scope's channels gets no block, so that none points to a channel
  // beyond the count.
  if (!document.HasQuickMask() || document.QuickMaskIndex() >= channelCount) return;
  AddBlock(blocks, resource_id::kQuickMask, [&](TByteWriter& writer) {
    writer.WriteShort(document.QuickMaskIndex());
    writer.WriteBoolean(document.Properties().quickMask->wholeImage);
  });
}

void AddLayerState(ImageResourceBlocks& blocks, const TImageData& image) {
  if (image.HasNoLayers()) return;
  AddBlock(blocks, resource_id::kTargetLayer,
           [&](TByteWriter& writer) { writer.WriteShort(image.GetTargetLayer()); });
  AddBlock(blocks, resource_id::kLayerLinks, [&](TByteWriter& writer) {
    for (const LayerEntry& entry : image.Layers()) writer.WriteShort(entry.layer->linkGroup);
  });
  std::vector<std::string> names;
  for (int index = 0; index < image.CountLayers(); ++index) names.push_back(image.GetLayerName(index));
  AddWholeNames(blocks, resource_id::kWholeLayerNames, names);
}

// A photo is worth saving without one.
void AddThumbnail(ImageResourceBlocks& blocks, const TImageDocument& document) {
  // The block is added only once it is complete, so a failure leaves the list as it was. A cancel
  // is passed on to end the saving, while other failures just leave the thumbnail out.
  const auto failure = Protect([&] { blocks.push_back(ThumbnailBlock(BuildDocumentThumbnail(document))); });
  if (failure && failure->IsCancel()) throw *failure;
}

}  // namespace

// The list is created on the first call, so hooks can be registered even while other static
// objects are being set up. It holds plain pointers and owns nothing: a registered hook must stay
// alive.
std::vector<TDocResourceHook*>& DocResourceHooks() {
  static std::vector<TDocResourceHook*> hooks;
  return hooks;
}

void ApplyImageResources(ImageResourceBlocks blocks, TImageDocument& document) {
  BlockReaders readers(document);
  // Going by the table makes the order of the blocks in the file irrelevant. A known id without a
  // block is passed over.
  for (const KnownBlock& known : kKnownBlocks) {
    const auto data = TakeImageResource(blocks, known.id);
    if (!data) continue;
    TByteReader reader(*data);
    const auto failure = Protect([&] { (readers.*known.read)(reader); });
    if (!failure) continue;
    // A lack of memory says nothing about the data, so it is not hidden even for a block that may
    // be ignored. Otherwise kIgnore goes on to the next row, and what the reader had already set
    // stays.
    if (failure->code == kErrOutOfMemory) throw *failure;
    if (known.ifDamaged == IfDamaged::kFail) RaiseFailure(kErrDamagedData);
  }
  // This has to come before the rest is kept as foreign, or CollectImageResources would write the
  // old thumbnail back beside a new one.
  RemoveStoredThumbnails(blocks);
  for (TDocResourceHook* hook : DocResourceHooks()) hook->ReadBlocks(blocks, document);
  document.Properties().foreign.blocks = std::move(blocks);
}

void RemoveTransparencyEntries(ImageResourceBlocks& blocks) {
  for (ImageResourceBlock& block : blocks) {
    std::vector<uint8_t>& data = block.data;
    if (block.type != kImageResourceType || data.empty()) continue;
    const auto removeFirst = [&](size_t count) {
      // If the data is shorter than the entry should be, the limit empties it instead of running
      // past its end.
      data.erase(data.begin(), data.begin() + std::min(count, data.size()));
    };
    // A counted name begins with its length, so a first byte of 12 removes 13 bytes. Reading that
    // byte needs the check for empty data above.
    if (block.id == resource_id::kAlphaNames) removeFirst(1 + data.front());
    if (block.id == resource_id::kAlphaDisplay) removeFirst(kDisplayRecordSize);
  }
}

ImageResourceBlocks CollectImageResources(const TImageDocument& document, const ResourceScope& scope) {
  const ImageProperties& properties = document.Properties();
  ImageResourceBlocks blocks;
  if (properties.caption) {
    AddBlock(blocks, resource_id::kCaption, [&](TByteWriter& writer) { properties.caption->Write(writer); });
  }
  if (properties.printRecord) {
    blocks.push_back({.id = resource_id::kPrintRecord, .data = properties.printRecord->ToBytes()});
  }
  AddResolution(blocks, properties.printSettings);
  AddAlphaChannels(blocks, document, scope);
  if (scope.dotRange) AddDotRange(blocks, document);
  AddPageMarks(blocks, properties.printSettings);
  AddScreens(blocks, properties.printSettings, document.Mode());
  AddQuickMask(blocks, document, scope.channelCount);
  if (scope.layers) AddLayerState(blocks, *document.ImageData());
  if (scope.thumbnail) AddThumbnail(blocks, document);

  for (TDocResourceHook* hook : DocResourceHooks()) {
    // Without layers in the scope, a hook that needs the layered format is passed over.
    if (scope.layers || !hook->NeedsLayeredFormat()) hook->WriteBlocks(document, blocks);
  }

  // Works on a copy, so the document keeps its blocks even when paths are left out of this save.
  // After a change of geometry the stored paths would no longer fit the image.
  ImageResourceBlocks foreign = properties.foreign.blocks;
  if (properties.geometryChanged) RemoveStoredPaths(foreign);
  blocks.insert(blocks.end(), foreign.begin(), foreign.end());
  return blocks;
}

// Other programs store them under a type of their own.
bool RemoveStoredThumbnails(ImageResourceBlocks& blocks) {
  // The number of erased blocks becomes the answer: true if there was at least one.
  return std::erase_if(blocks, [](const ImageResourceBlock& block) {
           return block.id == resource_id::kOldThumbnail || block.id == resource_id::kThumbnail ||
                  block.id == resource_id::kThumbnailOfOthers;
         }) > 0;
}

void RemoveStoredPaths(ImageResourceBlocks& blocks) {
  std::erase_if(blocks, [](const ImageResourceBlock& block) {
    // Saved paths occupy a run of ids with both ends included, and the work path has an id of its
    // own. A block with such an id but another type stays.
    const bool isSavedPath = block.id >= resource_id::kFirstPath && block.id <= resource_id::kLastPath;
    return block.type == kImageResourceType && (isSavedPath || block.id == resource_id::kWorkPath);
  });
}
