/*
 * Stores text items among a document's image resources and builds them again from there. On
 * writing, each path becomes one block, a mark followed by a record, and wording that the record's
 * character set would damage goes once more into a single side block, keyed by the item's
 * position. On reading, the side block is taken first; then the text blocks are decoded in order,
 * with a running count that finds each item's full wording. WriteTextRecord and ReadTextRecord
 * must keep the same fields in the same order and widths, since nothing in a record names them.
 */
#include "text/items/text_records.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>

#include "codes/text.h"
#include "document/formats/resource_ids.h"
#include "document/image/image_document.h"
#include "foundation/services.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "foundation/text/text.h"
#include "text/items/real_text_item.h"

namespace {

constexpr FourCharCode kTextMark = "text"_code;
constexpr FourCharCode kSideBlockType = "QLUT"_code;
constexpr uint16_t kSideBlockId = 2102;

constexpr uint8_t kRecordVersion = 2;  // the first with scales
constexpr int16_t kRecordFormat = 1;
constexpr int32_t kLongestStoredText = 32767;
// Two 32-bit coordinates. The constant is 64 bits wide so that its product with the largest
// possible lineCount cannot overflow.
constexpr int64_t kLineEntrySize = 8;
constexpr int64_t kStoredBoundsSize = 16;

void WriteEms(TByteWriter& writer, RealPoint point) {
  writer.WriteLongPoint(Round(point * kFixedOne));
}

// ReadTextRecord skips the reversed flag, the format, the vertical flag, the script, the line
// table and the bounds, but their sizes still decide where the next field is found.
void WriteTextRecord(TByteWriter& writer, const TRealTextItem& item) {
  const TextFields& fields = item.Fields();
  const TextLayout& layout = item.Layout();
  const std::vector<uint8_t> text = ToWindows1252(fields.wording.text);
  writer.WriteByte(kRecordVersion);
  writer.WriteBoolean(layout.isReversed);
  writer.WriteCountedString(fields.wording.face);
  writer.WriteShort(kRecordFormat);
  writer.WriteShort(static_cast<uint16_t>(fields.wording.alignment));
  // Both scales are stored twice: as percentages in 16 bits here and below, and in full at the end
  // of the record, which is where a reader of version 2 takes them from.
  writer.WriteShort(PercentOfScale(fields.widthScale));
  writer.WriteShort(IsVertical(fields.wording.alignment));
  writer.WriteShort(fields.rotation);
  writer.WriteShort(static_cast<uint16_t>(layout.script));
  writer.WriteShort(fields.size);
  writer.WriteShort(PercentOfScale(fields.heightScale));
  writer.WriteLong(static_cast<uint32_t>(text.size()));
  writer.WriteLong(static_cast<uint32_t>(layout.lineTable.size()));
  writer.WriteBytes(fields.color);
  writer.WriteBytes(text);
  writer.WriteLongPoint(fields.origin);
  for (const RealPoint entry : layout.lineTable) WriteEms(writer, entry);
  WriteEms(writer, layout.bounds.TopLeft());
  WriteEms(writer, layout.bounds.BottomRight());
  writer.WriteLong(fields.widthScale);
  writer.WriteLong(fields.heightScale);
}

TextAlignment ReadAlignment(TByteReader& reader) {
  using enum TextAlignment;
  const auto stored = static_cast<TextAlignment>(reader.ReadShort());
  // An unknown number becomes left alignment, so it does not cost the item.
  return stored == kRight || stored == kCenter || (stored >= kTop && stored <= kBottom) ? stored : kLeft;
}

TextFields ReadTextRecord(TByteReader& reader) {
  TextFields fields;
  const uint8_t version = reader.ReadByte();
  reader.Skip(1);
  fields.wording.face = reader.ReadCountedString();
  reader.Skip(2);
  fields.wording.alignment = ReadAlignment(reader);
  fields.widthScale = ScaleOfPercent(reader.ReadShort());
  reader.Skip(2);
  // In C++ the remainder of a negative number is not positive, hence the second step: -90 becomes
  // 270, and 450 becomes 90.
  fields.rotation = static_cast<int16_t>((reader.ReadShort() % 360 + 360) % 360);
  reader.Skip(2);
  fields.size = reader.ReadShort();
  fields.heightScale = ScaleOfPercent(reader.ReadShort());
  const int32_t length = reader.ReadLong();
  const int32_t lineCount = reader.ReadLong();
  // Must come before either count is used: length sizes the next read, and a negative lineCount
  // could turn the skip below negative.
  if (length < 1 || length > kLongestStoredText || lineCount < 0) RaiseFailure(kErrDamagedData);
  reader.ReadBytes(fields.color);
  fields.wording.text = FromWindows1252(reader.ReadBytes(length));
  fields.origin = reader.ReadLongPoint();
  reader.Skip(lineCount * kLineEntrySize + kStoredBoundsSize);
  // A record of version 1 ends before these, and its scales stay as derived from the percentages.
  if (version >= kRecordVersion) {
    fields.widthScale = reader.ReadLong();
    fields.heightScale = reader.ReadLong();
  }
  // A negative height scale is accepted, a negative width scale is not.
  if (fields.size < 1 || fields.widthScale < 1 || fields.heightScale == 0) RaiseFailure(kErrDamagedData);
  return fields;
}

// Type and number alone do not tell a text block from a path, so the mark decides. The size is
// compared before the mark is read, which makes a block too short for one simply not a text block.
bool IsTextBlock(const ImageResourceBlock& block) {
  return block.type == kImageResourceType && block.id >= resource_id::kFirstPath &&
         block.id <= resource_id::kLastPath && block.data.size() >= sizeof kTextMark &&
         TByteReader(block.data).ReadCode() == kTextMark;
}

// By the place of their items, as far as the block can be read.
std::map<int, std::string> TakeSideTexts(ImageResourceBlocks& blocks) {
  std::map<int, std::string> texts;
  const auto data = TakeImageResource(blocks, kSideBlockId, kSideBlockType);
  if (!data) return texts;
  TByteReader reader(*data);
  // A failure is dropped, and the entries read before it are kept; items without an entry then
  // show the wording of their records. If a position occurs twice, the later entry wins.
  std::ignore = Protect([&] {
    while (reader.Remaining() > 0) {
      const int index = reader.ReadUnsignedShort();
      const std::vector<uint8_t> text = reader.ReadBytes(reader.ReadUnsignedLong());
      texts[index] = MakeValidUtf8(std::string(text.begin(), text.end()));
    }
  });
  return texts;
}

std::set<uint16_t> NumbersOfForeignBlocks(const TImageDocument& document) {
  std::set<uint16_t> numbers;
  for (const ImageResourceBlock& block : document.Properties().foreign.blocks) {
    // The number of a block of another type stays free for the items.
    if (block.type == kImageResourceType) numbers.insert(block.id);
  }
  return numbers;
}

}  // namespace

void PathResourceHook::ReadBlocks(ImageResourceBlocks& blocks, TImageDocument& document) {
  std::map<int, std::string> sideTexts = TakeSideTexts(blocks);
  TPathList items;
  int count = 0;
  for (const ImageResourceBlock& block : blocks) {
    if (!IsTextBlock(block)) continue;
    // The count also goes up for blocks that turn out damaged, which keeps later items matched to
    // their side texts. Where there is no entry this is an empty string, which cannot equal the
    // record's wording of at least one character, so the record's stands.
    const std::string& fullText = sideTexts[count++];
    const auto failure = Protect([&] {
      TByteReader reader(block.data);
      reader.Skip(sizeof kTextMark);
      TextFields fields = ReadTextRecord(reader);
      // A program that does not know the side block may have changed the record since.
      if (ToWindows1252(fullText) == ToWindows1252(fields.wording.text)) fields.wording.text = fullText;
      items.push_back(std::make_shared<TRealTextItem>(std::move(fields)));
    });
    // Lack of memory says nothing about the record, so it ends the reading instead of passing for
    // damage.
    if (failure && failure->code == kErrOutOfMemory) throw *failure;
  }
  // Goes by the mark, so blocks whose records failed are removed as well.
  std::erase_if(blocks, IsTextBlock);
  if (std::ssize(items) < count) GetServices().showAlert({kAlertDamagedWords, {}});
  // The drawing of a template has brought its words already.
  if (!items.empty()) document.Properties().paths = SharePathList(std::move(items));
}

void PathResourceHook::WriteBlocks(const TImageDocument& document, ImageResourceBlocks& blocks) {
  const std::set<uint16_t> taken = NumbersOfForeignBlocks(document);
  ImageResourceBlock side = {.type = kSideBlockType, .id = kSideBlockId};
  TByteWriter sideWriter(side.data);
  // One below the first number, because the loop raises it before testing: with kFirstPath taken
  // by a foreign block, the first item gets kFirstPath + 1.
  uint16_t id = resource_id::kFirstPath - 1;
  uint16_t index = 0;
  for (const TPathRef& path : PathsOf(document)) {
    // Each path has to be a TRealTextItem, for the cast to a reference throws on another kind.
    const auto& item = dynamic_cast<const TRealTextItem&>(*path);
    // When the numbers run out, the rest share the last one.
    while (id < resource_id::kLastPath && taken.contains(++id)) {
    }
    // Made anew for each item, since it writes into the block just appended, and appending another
    // may move that one.
    TByteWriter writer(blocks.emplace_back(ImageResourceBlock{.id = id}).data);
    writer.WriteCode(kTextMark);
    WriteTextRecord(writer, item);

    const std::string& text = item.Fields().wording.text;
    // An Ω does not survive the way to Windows-1252 and back, while an é does and needs no entry.
    // The length stored counts UTF-8 bytes, not characters.
    if (FromWindows1252(ToWindows1252(text)) != text) {
      sideWriter.WriteShort(index);
      sideWriter.WriteLong(static_cast<uint32_t>(text.size()));
      sideWriter.WriteText(text);
    }
    // Counts items without an entry too, as ReadBlocks does.
    ++index;
  }
  if (!side.data.empty()) blocks.push_back(side);
}
