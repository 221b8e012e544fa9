/*
 * Reads and edits the numbers of an Exif segment in place, in the byte order that the segment
 * declares. FirstOf checks the header and yields the first directory; Subdirectory and Next lead
 * on to others through the bounds check in DirectoryAt. Getters and setters share Find, which
 * locates an entry's value. An ExifDirectory points at the segment's data and holds no copy, so
 * the segment must outlive it.
 */
#include "formats/jpeg/exif_directory.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"

namespace {

constexpr std::array<uint8_t, 6> kSignature = {'E', 'x', 'i', 'f', 0, 0};
// Positions inside the Exif count from the TIFF header, which follows the signature, so position 0
// is byte 6 of the segment's data.
constexpr int64_t kOrigin = kSignature.size();
constexpr int64_t kLargestSize = jpeg::Segment::kMaxSize - kOrigin;
constexpr int kHeaderSize = 8;
constexpr int kEntrySize = 12;
constexpr uint16_t kTiffMark = 42;

TByteReader ReaderAt(const std::vector<uint8_t>& data, ByteOrder order, int64_t position) {
  return TByteReader(std::span(data).subspan(kOrigin + position), order);
}

TByteWriter WriterAt(std::vector<uint8_t>& data, ByteOrder order, int64_t position) {
  TByteWriter writer(data, order);
  writer.Seek(kOrigin + position);
  return writer;
}

}  // namespace

bool IsExif(const jpeg::Segment& segment) {
  return segment.marker == jpeg::kApp1 && std::ssize(segment.data) >= kOrigin &&
         std::ranges::equal(std::span(segment.data).first(kOrigin), kSignature);
}

std::optional<ExifDirectory> ExifDirectory::FirstOf(jpeg::Segment& segment) {
  if (!IsExif(segment) || std::ssize(segment.data) < kOrigin + kHeaderSize) return std::nullopt;
  // Anything but 'I' is taken for big-endian. A wrong order shows below, where the bytes of 42
  // would read as 10752.
  const ByteOrder order = segment.data[kOrigin] == 'I' ? ByteOrder::kLittleEndian : ByteOrder::kBigEndian;
  const ExifDirectory header(segment.data, order);
  return header.ShortAt(2) == kTiffMark ? header.DirectoryAt(header.LongAt(4)) : std::nullopt;
}

// A directory is a count of two bytes, entries of 12 bytes and a link of four. With the count at 8
// and 3 entries, start_ is 10 and end_ is 46, so Size() must be at least 50. This check lets Find,
// Next and UnlinkNext go without their own.
std::optional<ExifDirectory> ExifDirectory::DirectoryAt(int64_t position) const {
  if (position < kHeaderSize || position + 2 > Size()) return std::nullopt;
  ExifDirectory directory = *this;
  directory.start_ = position + 2;
  directory.end_ = directory.start_ + ShortAt(position) * kEntrySize;
  if (directory.end_ + 4 > Size()) return std::nullopt;
  return directory;
}

std::optional<ExifDirectory> ExifDirectory::Subdirectory(ExifTag tag) const {
  // A missing entry becomes position 0, which DirectoryAt refuses because it lies inside the
  // header. A zero link ends the chain in Next the same way.
  return DirectoryAt(GetNumber(tag).value_or(0));
}

std::optional<ExifDirectory> ExifDirectory::Next() const {
  return DirectoryAt(LongAt(end_));
}

void ExifDirectory::UnlinkNext() {
  WriterAt(*data_, order_, end_).WriteLong(0);
}

std::optional<ExifDirectory::Value> ExifDirectory::Find(ExifTag tag) const {
  for (int64_t entry = start_; entry < end_; entry += kEntrySize) {
    // An entry with a count other than 1 is treated as absent.
    if (ExifTag{ShortAt(entry)} == tag && LongAt(entry + 4) == 1) {
      return Value{ValueType{ShortAt(entry + 2)}, entry + 8};
    }
  }
  return std::nullopt;
}

std::optional<uint32_t> ExifDirectory::GetNumber(ExifTag tag) const {
  const std::optional<Value> value = Find(tag);
  if (value && value->type == ValueType::kShort) return ShortAt(value->position);
  if (value && value->type == ValueType::kLong) return LongAt(value->position);
  return std::nullopt;
}

// Adds no entry and keeps the type of the one it finds, so a short takes just the low 16 bits.
void ExifDirectory::SetNumber(ExifTag tag, uint32_t number) {
  const std::optional<Value> value = Find(tag);
  if (!value) return;
  TByteWriter writer = WriterAt(*data_, order_, value->position);
  if (value->type == ValueType::kShort) writer.WriteShort(static_cast<uint16_t>(number));
  if (value->type == ValueType::kLong) writer.WriteLong(number);
}

std::optional<int64_t> ExifDirectory::FindRational(ExifTag tag) const {
  const std::optional<Value> value = Find(tag);
  if (!value || value->type != ValueType::kRational) return std::nullopt;
  // A rational needs eight bytes and does not fit into the entry, which holds its position
  // instead.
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
  // Whole numbers are stored over 1, others in thousandths: 240.5 becomes 240500 over 1000.
  const uint32_t denominator = number == std::round(number) ? 1 : 1000;
  TByteWriter writer = WriterAt(*data_, order_, *position);
  writer.WriteLong(static_cast<uint32_t>(std::lround(number * denominator)));
  writer.WriteLong(denominator);
}

// Needs a thumbnail of at least two bytes. An old one that is found is zeroed before the size
// check, so it is gone even if the answer is then false.
bool ExifDirectory::ReplaceThumbnail(const std::vector<uint8_t>& thumbnail) {
  const int64_t oldStart = GetNumber(ExifTag::kThumbnailOffset).value_or(0);
  const int64_t oldLength = GetNumber(ExifTag::kThumbnailLength).value_or(0);
  if (oldStart == 0 || oldLength == 0) return false;

  // An offset that has gone wrong must not make us write over something else.
  const bool isThere =
      oldLength >= 2 && oldStart + oldLength <= Size() &&
      std::ranges::equal(std::span(*data_).subspan(kOrigin + oldStart, 2), std::span(thumbnail).first(2));
  if (isThere) WriterAt(*data_, order_, oldStart).WriteZeros(oldLength);

  // The old place serves if the new picture is no longer or nothing follows it. With Size() 1000
  // and an old one of 300 bytes at 600, 250 bytes go to 600, but 350 go to 1000, sparing bytes 900
  // to 999.
  const bool fits = isThere && (oldStart + oldLength == Size() || std::ssize(thumbnail) <= oldLength);
  const int64_t start = fits ? oldStart : Size();
  if (start + std::ssize(thumbnail) > kLargestSize) return false;
  WriterAt(*data_, order_, start).WriteBytes(thumbnail);
  SetNumber(ExifTag::kThumbnailOffset, static_cast<uint32_t>(start));
  SetNumber(ExifTag::kThumbnailLength, static_cast<uint32_t>(thumbnail.size()));
  return true;
}

int64_t ExifDirectory::Size() const {
  return std::ssize(*data_) - kOrigin;
}

uint16_t ExifDirectory::ShortAt(int64_t position) const {
  return ReaderAt(*data_, order_, position).ReadUnsignedShort();
}

uint32_t ExifDirectory::LongAt(int64_t position) const {
  return ReaderAt(*data_, order_, position).ReadUnsignedLong();
}
