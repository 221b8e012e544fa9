/*
 * Finds and changes tags in Exif bytes without moving what already stands there. FirstOf checks
 * the header and gives the main directory, from which Subdirectory leads on by an offset held in a
 * tag; both go through DirectoryAt, which refuses a list that doesn't fit into the data. Getters
 * and setters then look up the entry and work on the bytes at its position. New texts and
 * thumbnails are added at the end, and old ones are cut off or made zeros. Copies of a directory
 * share one vector through a pointer, so a change made by one is seen by the others.
 */
#include "formats/details/exif_directory.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"

namespace {

// Two letters for the byte order, two bytes for the mark and four for the offset of the first
// directory.
constexpr int kHeaderSize = 8;
// Tag and type take two bytes each, the count four, and the value or its offset four.
constexpr int kEntrySize = 12;
constexpr int kLinkSize = 4;
constexpr int kRoomInEntry = 4;
constexpr uint16_t kTiffMark = 42;
constexpr uint32_t kPackedAsJpeg = 6;

// subspan must not get a position past the end, so DirectoryAt and FindRational compare with
// Size() before anything is read.
TByteReader ReaderAt(const std::vector<uint8_t>& data, ByteOrder order, int64_t position) {
  return TByteReader(std::span(data).subspan(position), order);
}

TByteWriter WriterAt(std::vector<uint8_t>& data, ByteOrder order, int64_t position) {
  TByteWriter writer(data, order);
  writer.Seek(position);
  return writer;
}

}  // namespace

std::optional<ExifDirectory> ExifDirectory::FirstOf(std::vector<uint8_t>& exif) {
  if (std::ssize(exif) < kHeaderSize) return std::nullopt;
  // Whatever doesn't begin with 'I' is tried as big-endian. The mark settles it: 42 read in the
  // wrong order is 10752, and the data is refused.
  const ByteOrder order = exif[0] == 'I' ? ByteOrder::kLittleEndian : ByteOrder::kBigEndian;
  // Has no entries, since start_ and end_ are both 0; it lends its byte order and data to the
  // reads below.
  const ExifDirectory header(exif, order);
  return header.ShortAt(2) == kTiffMark ? header.DirectoryAt(header.LongAt(4)) : std::nullopt;
}

std::optional<ExifDirectory> ExifDirectory::DirectoryAt(int64_t position) const {
  // No directory can lie within the header. This also turns away 0, which stands for a missing
  // link or tag.
  if (position < kHeaderSize || position + 2 > Size()) return std::nullopt;
  ExifDirectory directory = *this;
  directory.start_ = position + 2;
  // With three entries at position 8, start_ is 10 and end_ is 46, and the data must have at least
  // 50 bytes to hold the link as well.
  directory.end_ = directory.start_ + ShortAt(position) * kEntrySize;
  if (directory.end_ + kLinkSize > Size()) return std::nullopt;
  return directory;
}

std::optional<ExifDirectory> ExifDirectory::Subdirectory(ExifTag tag) const {
  return DirectoryAt(GetNumber(tag).value_or(0));
}

std::optional<ExifDirectory::Value> ExifDirectory::Find(ExifTag tag) const {
  for (int64_t entry = start_; entry < end_; entry += kEntrySize) {
    // A count other than 1 is passed over as if the tag were missing. Of several entries with the
    // same tag the first that fits wins.
    if (ExifTag{ShortAt(entry)} == tag && LongAt(entry + 4) == 1) {
      return Value{ValueType{ShortAt(entry + 2)}, entry + 8};
    }
  }
  return std::nullopt;
}

std::optional<uint32_t> ExifDirectory::GetNumber(ExifTag tag) const {
  const std::optional<Value> value = Find(tag);
  // A short fills the first two of the four bytes, in either byte order, so it is read at the same
  // position as a long.
  if (value && value->type == ValueType::kShort) return ShortAt(value->position);
  if (value && value->type == ValueType::kLong) return LongAt(value->position);
  return std::nullopt;
}

void ExifDirectory::SetNumber(ExifTag tag, uint32_t number) {
  const std::optional<Value> value = Find(tag);
  if (!value) return;
  // The number is written in the type that the entry already has, so the entry keeps its size. A
  // value of another type stays as it was.
  TByteWriter writer = WriterAt(*data_, order_, value->position);
  if (value->type == ValueType::kShort) writer.WriteShort(static_cast<uint16_t>(number));
  if (value->type == ValueType::kLong) writer.WriteLong(number);
}

std::optional<int64_t> ExifDirectory::FindRational(ExifTag tag) const {
  const std::optional<Value> value = Find(tag);
  if (!value || value->type != ValueType::kRational) return std::nullopt;
  // Two longs need eight bytes and never fit into the entry, which holds their offset instead.
  // Both must lie within the data.
  const int64_t position = LongAt(value->position);
  return position >= kHeaderSize && position + 8 <= Size() ? std::optional(position) : std::nullopt;
}

std::optional<double> ExifDirectory::GetRational(ExifTag tag) const {
  const std::optional<int64_t> position = FindRational(tag);
  if (!position || LongAt(*position + 4) == 0) return std::nullopt;
  return static_cast<double>(LongAt(*position)) / LongAt(*position + 4);
}

void ExifDirectory::SetRational(ExifTag tag, double number) {
  const std::optional<int64_t> position = FindRational(tag);
  if (!position) return;
  // Whole numbers stay exact, as 72 becomes 72/1. Others keep three decimals: 28.35 becomes
  // 28350/1000.
  const uint32_t denominator = number == std::round(number) ? 1 : 1000;
  TByteWriter writer = WriterAt(*data_, order_, *position);
  writer.WriteLong(static_cast<uint32_t>(std::lround(number * denominator)));
  writer.WriteLong(denominator);
}

void ExifDirectory::SetText(ExifTag tag, std::string_view text) {
  // Doesn't use Find, because a text's count is its length and not 1, and because repeated entries
  // must all get the new text.
  for (int64_t entry = start_; entry < end_; entry += kEntrySize) {
    if (ExifTag{ShortAt(entry)} != tag || ValueType{ShortAt(entry + 2)} != ValueType::kText) continue;
    const int64_t oldLength = LongAt(entry + 4);
    // Up to four bytes stand in the entry and are overwritten below. Longer ones are wiped now,
    // before the new start is worked out, as wiping at the end makes the data shorter.
    if (oldLength > kRoomInEntry) WipeText(LongAt(entry + 8), oldLength);
    // An empty text stands in the entry. Zeros make any other too long for that.
    const int64_t start = Size() + Size() % 2;
    // The count includes the closing zero: "Holiday" takes 8 bytes. "Ann" would fit into the
    // entry, so it is stretched to 5, three letters and two zeros, and goes to the end like the
    // rest.
    const int64_t length = text.empty() ? 1 : std::max<int64_t>(std::ssize(text), kRoomInEntry) + 1;
    TByteWriter writer = WriterAt(*data_, order_, entry + 4);
    writer.WriteLong(static_cast<uint32_t>(length));
    writer.WriteLong(text.empty() ? 0 : static_cast<uint32_t>(start));
    if (text.empty()) continue;
    writer.Seek(start);
    writer.WriteText(text);
    writer.WriteZeros(length - std::ssize(text));
  }
}

void ExifDirectory::RemoveThumbnail() {
  const std::optional<ExifDirectory> next = DirectoryAt(LongAt(end_));
  if (!next) return;
  // Unlinked first, so that the thumbnail is gone for readers even if its bytes can't be found
  // below.
  WriterAt(*data_, order_, end_).WriteLong(0);
  // A link that leads back to this directory: wiping it would destroy the main tags.
  if (next->start_ == start_) return;
  const int64_t start = next->GetNumber(ExifTag::kThumbnailOffset).value_or(0);
  const int64_t length = next->GetNumber(ExifTag::kThumbnailLength).value_or(0);
  // An offset that has gone wrong must not make us wipe something else.
  constexpr uint8_t kStartOfJpeg[] = {0xFF, 0xD8};
  const bool isThere = start >= kHeaderSize && length >= 2 && start + length <= Size() &&
                       std::ranges::equal(std::span(*data_).subspan(start, 2), kStartOfJpeg);
  if (isThere) Wipe(start, start + length);
  // After the JPEG, because that often lies behind its directory. With the directory at 1000 and
  // the JPEG from 1042 to the end, both are cut off and 1000 bytes remain.
  Wipe(next->start_ - 2, next->end_ + kLinkSize);
}

void ExifDirectory::AddThumbnail(const std::vector<uint8_t>& thumbnail, size_t mostBytes) {
  // 42 bytes: the count, three entries and the link.
  constexpr int kDirectorySize = 2 + 3 * kEntrySize + kLinkSize;
  const int64_t start = Size() + Size() % 2;
  // Before the first write, so a thumbnail that is too large leaves the data untouched.
  if (start + kDirectorySize + thumbnail.size() > mostBytes) return;
  // Replaces whatever link stood here, so RemoveThumbnail has to come first if an old thumbnail is
  // not to stay behind unreachable. With 1001 bytes the directory starts at 1002 and the JPEG at
  // 1044.
  WriterAt(*data_, order_, end_).WriteLong(static_cast<uint32_t>(start));

  TByteWriter writer = WriterAt(*data_, order_, start);
  // TIFF wants entries in rising order of their tags, here 259, 513 and 514.
  const std::pair<ExifTag, size_t> entries[] = {{ExifTag::kCompression, kPackedAsJpeg},
                                                {ExifTag::kThumbnailOffset, start + kDirectorySize},
                                                {ExifTag::kThumbnailLength, thumbnail.size()}};
  writer.WriteShort(std::size(entries));
  for (const auto& [tag, value] : entries) {
    writer.WriteShort(static_cast<uint16_t>(tag));
    writer.WriteShort(static_cast<uint16_t>(ValueType::kLong));
    writer.WriteLong(1);
    writer.WriteLong(static_cast<uint32_t>(value));
  }
  writer.WriteLong(0);
  writer.WriteBytes(thumbnail);
}

// Behind its end a text has only zeros. An offset that has gone wrong leads to something else, perhaps into
// this directory.
void ExifDirectory::WipeText(int64_t start, int64_t length) {
  if (start < kHeaderSize || start + length > Size()) return;
  // Leaves the text alone if it overlaps this directory, from its count to its link.
  if (start < end_ + kLinkSize && start + length > start_ - 2) return;
  const auto text = std::span(*data_).subspan(start, length);
  const auto isZero = [](uint8_t byte) { return byte == 0; };
  // "Old" with zeros behind it is wiped, but a letter after the first zero means that this is no
  // text. One without a zero at all is wiped too.
  if (std::all_of(std::ranges::find(text, 0), text.end(), isZero)) Wipe(start, start + length);
}

void ExifDirectory::Wipe(int64_t start, int64_t end) {
  end = std::min(end, Size());
  if (start >= end) return;
  // Cutting is possible at the end alone; in the middle it would move what follows and make the
  // offsets to it wrong.
  if (end == Size()) {
    data_->resize(start);
  } else {
    std::fill(data_->begin() + start, data_->begin() + end, 0);
  }
}

uint16_t ExifDirectory::ShortAt(int64_t position) const {
  return ReaderAt(*data_, order_, position).ReadUnsignedShort();
}

uint32_t ExifDirectory::LongAt(int64_t position) const {
  return ReaderAt(*data_, order_, position).ReadUnsignedLong();
}
