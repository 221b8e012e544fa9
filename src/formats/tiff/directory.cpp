/*
 * Finds its way through the directories of a TIFF stream. The public constructor reads the header
 * and the first directory; Next and Subdirectories build further ones with the same base and byte
 * order. A directory keeps only type, count and position of each value, and the typed getters
 * fetch the values through Bytes. All directories of a file share one reader and move it, so its
 * position means nothing between calls.
 */
#include "formats/tiff/directory.h"

#include <algorithm>

#include "codes/formats/tiff.h"
#include "core/failure.h"
#include "foundation/streams/byte_reader.h"

namespace tif {
namespace {

// An EPS file that carries a TIFF preview starts so.
constexpr uint32_t kEpsSignature = 0xC6D3D0C5;
constexpr int kPlaceOfPreviewOffset = 20;
constexpr int kMostSubdirectories = 100;

// The wide result holds both the largest unsigned long and negative numbers, so that callers can
// check the range before they narrow it.
int64_t ReadInteger(TByteReader& reader, Type type) {
  switch (type) {
    case Type::kByte: return reader.ReadByte();
    case Type::kShort: return reader.ReadUnsignedShort();
    case Type::kLong:
    case Type::kDirectory: return reader.ReadUnsignedLong();
    case Type::kSignedByte: return static_cast<int8_t>(reader.ReadByte());
    case Type::kSignedShort: return reader.ReadShort();
    case Type::kSignedLong: return reader.ReadLong();
    default: RaiseFailure(kErrTiffBadValue);
  }
}

}  // namespace

Directory::Directory(TByteReader& reader) : reader_(&reader), base_(reader.GetPosition()) {
  ReadEntries(ReadTIFFHeader());
}

Directory::Directory(const Directory& other, uint32_t offset)
    : reader_(other.reader_), base_(other.base_), order_(other.order_) {
  ReadEntries(offset);
}

std::optional<Directory> Directory::Next() const {
  return next_ == 0 ? std::nullopt : std::optional(Directory(*this, next_));
}

std::vector<Directory> Directory::Subdirectories(Tag tag) const {
  std::vector<Directory> directories;
  // An offset of 0 fails the range, and offsets after the first hundred are left out without a
  // failure.
  for (const uint32_t offset : Integers(tag, {1, UINT32_MAX}, kMostSubdirectories))
    directories.push_back(Directory(*this, offset));
  return directories;
}

uint32_t Directory::ReadTIFFHeader() {
  reader_->SetByteOrder(ByteOrder::kLittleEndian);
  if (reader_->ReadUnsignedLong() == kEpsSignature) {
    reader_->Seek(base_ + kPlaceOfPreviewOffset);
    // From here on, offsets count from the start of the preview, not from that of the EPS file.
    base_ += reader_->ReadUnsignedLong();
  }
  reader_->Seek(base_);
  // Each TIFF mark is one byte twice, so it reads the same before the byte order is known.
  const uint16_t mark = reader_->ReadUnsignedShort();
  if (mark != kLittleEndianMark && mark != kBigEndianMark) RaiseFailure(kErrNotTiff);
  order_ = mark == kLittleEndianMark ? ByteOrder::kLittleEndian : ByteOrder::kBigEndian;
  reader_->SetByteOrder(order_);
  if (reader_->ReadUnsignedShort() != kVersion) RaiseFailure(kErrNotTiff);
  return reader_->ReadUnsignedLong();
}

void Directory::ReadEntries(uint32_t offset) {
  reader_->Seek(base_ + offset);
  const int count = reader_->ReadUnsignedShort();
  const int64_t start = reader_->GetPosition();
  const std::vector<uint8_t> bytes = reader_->ReadBytes(count * kEntrySize);
  for (TByteReader entries(bytes, order_); entries.Remaining() > 0;) {
    const Tag tag{entries.ReadUnsignedShort()};
    // Braces evaluate from left to right, so the position is taken after tag, type and count: 8
    // bytes into the entry, where a short value itself lies.
    Entry entry{Type{entries.ReadUnsignedShort()}, entries.ReadUnsignedLong(), start + entries.GetPosition()};
    const uint32_t place = entries.ReadUnsignedLong();
    // Two shorts fit into the four bytes of the entry; three need six, so the field holds their
    // offset instead.
    if (entry.count * SizeOf(entry.type) > kRoomInEntry) entry.position = base_ + place;
    entries_[tag] = entry;
  }
  // A file that ends right after the entries counts as having no further directory.
  if (reader_->Remaining() >= 4) next_ = reader_->ReadUnsignedLong();
}

int64_t Directory::Count(Tag tag) const {
  return Has(tag) ? entries_.at(tag).count : 0;
}

std::vector<uint8_t> Directory::Bytes(Tag tag, int64_t mostValues) const {
  if (!Has(tag)) return {};
  const Entry& entry = entries_.at(tag);
  reader_->Seek(entry.position);
  return reader_->ReadBytes(std::min(entry.count, mostValues) * SizeOf(entry.type));
}

std::vector<uint32_t> Directory::Integers(Tag tag, Range range, int64_t mostValues) const {
  const std::vector<uint8_t> bytes = Bytes(tag, mostValues);
  std::vector<uint32_t> values;
  for (TByteReader reader(bytes, order_); reader.Remaining() > 0;) {
    const int64_t value = ReadInteger(reader, entries_.at(tag).type);
    // Checked before the cast: a signed -1 fails here instead of becoming 4294967295.
    if (value < range.least || value > range.most) RaiseFailure(kErrTiffBadValue);
    values.push_back(static_cast<uint32_t>(value));
  }
  return values;
}

std::optional<uint32_t> Directory::Integer(Tag tag, Range range) const {
  const std::vector<uint32_t> values = Integers(tag, range, 1);
  return values.empty() ? std::nullopt : std::optional(values.front());
}

double Directory::Real(Tag tag) const {
  const std::vector<uint8_t> bytes = Bytes(tag, 1);
  if (bytes.empty()) return 0;
  TByteReader reader(bytes, order_);
  const Type type = entries_.at(tag).type;
  if (type != Type::kRational && type != Type::kSignedRational)
    return static_cast<double>(ReadInteger(reader, type));
  // A rational is two integers, as 720000 over 10000 for 72. A denominator of zero answers 0, like
  // a missing tag.
  const Type half = type == Type::kRational ? Type::kLong : Type::kSignedLong;
  const auto numerator = static_cast<double>(ReadInteger(reader, half));
  const auto denominator = static_cast<double>(ReadInteger(reader, half));
  return denominator == 0 ? 0 : numerator / denominator;
}

}  // namespace tif
