// An older layout, which is only read. Its layers are simpler and are called sheets; there is no merged
// image.

#include <algorithm>
#include <utility>

#include "compositing/blend_mode.h"
#include "formats/native/stored_image.h"
#include "foundation/streams/byte_reader.h"

namespace native {
namespace {

using Shape = StoredLayer::Shape;

constexpr int kMostSheets = 100;

// What a stored number stands for: the number is the index into the table below, so its order must
// not change.
struct SheetKind {
  BlendMode mode;
  bool hasTransparency;
};

// By their stored numbers.
constexpr SheetKind kSheetKinds[] = {
    {BlendMode::kNormal, false},    {BlendMode::kNormal, true},    {BlendMode::kMultiply, false},
    {BlendMode::kScreen, false},    {BlendMode::kOverlay, false},  {BlendMode::kHardLight, false},
    {BlendMode::kSoftLight, false}, {BlendMode::kMultiply, true},  {BlendMode::kDifference, false},
    {BlendMode::kMultiply, true},   {BlendMode::kScreen, true},    {BlendMode::kOverlay, true},
    {BlendMode::kHardLight, true},  {BlendMode::kSoftLight, true}, {BlendMode::kDifference, true},
    {BlendMode::kDissolve, true}};

StoredLayer ReadSheetRecord(TByteReader& reader, const StoredImage& image) {
  const size_t kind = reader.ReadUnsignedShort();
  const int opacity = reader.ReadUnsignedShort();
  // The opacity is checked before it is narrowed to a byte, where 256 would turn into 0. The kind
  // must be an index into the table.
  Demand(kind < std::size(kSheetKinds) && opacity <= 255);
  // A sheet has to hold exactly the colour channels of the image; ReadSheetChannels counts on it.
  Demand(reader.ReadUnsignedLong() == ChannelMaskOfFirst(image.CountColorChannels()));

  StoredLayer sheet;
  sheet.rect = reader.ReadLongRect();
  Demand(IsStorable(sheet.rect) && !sheet.rect.IsEmpty());
  reader.Skip(4);
  sheet.attributes.info.blendMode = kSheetKinds[kind].mode;
  sheet.attributes.info.opacity = static_cast<uint8_t>(opacity);
  // The list is still empty while the first sheet is read, so only the lowest one can become a
  // background. It must also cover the canvas and be normal, which is why mode and opacity are set
  // before.
  const bool isBackground =
      image.layers.empty() && sheet.attributes.info.IsNormal() && sheet.rect.ContainsRect(image.Bounds());
  sheet.shape = isBackground ? Shape::kWholeCanvas : Shape::kItsRect;
  // Stored transparency overrides either choice above, even for the lowest sheet.
  if (kSheetKinds[kind].hasTransparency) sheet.shape = Shape::kItsTransparency;
  return sheet;
}

void ReadSheetRecords(TByteReader& reader, StoredImage& image, int64_t end) {
  // An empty section means an image without sheets, and the layer list stays empty.
  if (reader.GetPosition() == end) return;
  const ChannelLayout& layout = image.header.layout;
  Demand(layout.depth == 8 && layout.mode != ImageMode::kIndexed && image.CountColorChannels() > 0);
  const int count = reader.ReadShort();
  // The count is read as a signed number, so zero and negative ones are refused here as well.
  Demand(count >= 1 && count <= kMostSheets);
  while (std::ssize(image.layers) < count) image.layers.push_back(ReadSheetRecord(reader, image));
  LeaveSection(reader, end);
}

std::vector<StoredRows> ReadSheetRows(TByteReader& reader, std::span<const LongRect> rects, int depth) {
  // Tables start at even positions: from 1001 one byte is skipped, from 1000 none.
  reader.Skip(reader.GetPosition() % 2);
  std::vector<StoredRows> table = ReadRowTable(reader, rects, depth);
  // The rows of the channels follow one another, so they have to be placed in the order of the
  // table.
  for (StoredRows& rows : table) PlaceRows(rows, reader, reader.GetLength());
  return table;
}

// Between a sheet's colours and its transparency stand `alphaCount` channels of the whole image.
void ReadSheetChannels(TByteReader& reader, StoredImage& image, StoredLayer& sheet, int alphaCount) {
  const int colors = image.CountColorChannels();
  // The rects must be in stored order, as the table has no other hint of whose rows come next. For
  // RGB with two alpha channels and transparency, slots 0 to 2 are colours, 3 and 4 alphas, and 5
  // is the transparency.
  std::vector rects(colors, sheet.rect);
  rects.insert(rects.end(), alphaCount, image.Bounds());
  if (sheet.shape == Shape::kItsTransparency) rects.push_back(sheet.rect);

  for (int slot = 0; StoredRows & rows : ReadSheetRows(reader, rects, image.layout.depth)) {
    if (slot >= colors && slot < colors + alphaCount) {
      // These go to the image and not to the sheet, and those beyond the channel limit are dropped
      // there.
      image.AddChannel(slot, std::move(rows));
    } else {
      // What comes after the alphas can only be the transparency, since a rect was added for
      // nothing else.
      sheet.channels.push_back({slot < colors ? slot : kTransparencySlot, std::move(rows)});
    }
    ++slot;
  }
}

}  // namespace

bool IsSheetMode(BlendMode mode) {
  return std::ranges::any_of(kSheetKinds, [mode](const SheetKind& kind) { return kind.mode == mode; });
}

void ReadSheetsLayout(TByteReader& reader, StoredImage& image) {
  const int64_t end = EnterSection(reader, reader.GetLength());
  // The records have a section of their own inside the outer one, which is entered only if the
  // outer one holds anything.
  if (reader.GetPosition() < end) ReadSheetRecords(reader, image, EnterSection(reader, end));
  LeaveSection(reader, end);

  // The header counts the channels of the first sheet.
  const bool countsTransparency =
      !image.layers.empty() && image.layers.front().shape == Shape::kItsTransparency;
  // A first sheet with transparency adds one to the count in the header: 4 for an RGB image then
  // means 3 channels and no alpha.
  const int channelCount = image.header.layout.channelCount - countsTransparency;
  image.SetChannelCount(channelCount);

  // Without sheets the rows belong to the image itself and follow in a single table.
  if (image.layers.empty()) {
    auto table = ReadSheetRows(reader, std::vector(channelCount, image.Bounds()), image.layout.depth);
    for (int slot = 0; slot < channelCount; ++slot) image.AddChannel(slot, std::move(table[slot]));
  }
  // The alphas are stored once, among the channels of the first sheet. The exchange hands over
  // their number there and 0 for the sheets after it.
  for (int alphaCount = channelCount - image.CountColorChannels(); StoredLayer & sheet : image.layers) {
    ReadSheetChannels(reader, image, sheet, std::exchange(alphaCount, 0));
  }
}

}  // namespace native
