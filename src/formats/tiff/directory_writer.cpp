/*
 * Builds a whole TIFF file in memory. The setters store values per tag, already encoded in the
 * writer's byte order, and ToBytes lets a Layout arrange them: each directory first, then its long
 * values and subdirectories behind it. At most one value in the whole tree keeps a fixed position,
 * and Place leads everything else around it.
 */
#include "formats/tiff/directory_writer.h"

#include <algorithm>

#include "foundation/streams/byte_writer.h"

namespace tif {
namespace {

constexpr int kFileHeaderSize = 8;

}  // namespace

// Fills a file from its start on, around the value that has a fixed place.
class DirectoryWriter::Layout {
public:
  explicit Layout(const DirectoryWriter& main)
      : order_(main.order_), writer_(bytes_, main.order_), fixed_(main.FindFixedEntry()) {
    const bool isLittleEndian = order_ == ByteOrder::kLittleEndian;
    writer_.WriteShort(isLittleEndian ? kLittleEndianMark : kBigEndianMark);
    writer_.WriteShort(kVersion);
    writer_.WriteLong(0);
    const uint32_t start = Write(main);
    // The offset in the header could be filled in only now that the directory has its place.
    writer_.Seek(kFileHeaderSize - 4);
    writer_.WriteLong(start);
    // The last write may have been in the middle of the file, and the padding belongs at its end.
    writer_.Seek(writer_.GetLength());
    writer_.PadToMultipleOf(2);
  }

  std::vector<uint8_t> TakeBytes() { return std::move(bytes_); }

private:
  // Answers where it stands.
  uint32_t Write(const DirectoryWriter& directory) {
    // Room for the count, the entries and the closing offset is taken before any value is placed:
    // three entries need 2 + 36 + 4 = 42 bytes.
    const int64_t start = Place(2 + kEntrySize * std::ssize(directory.entries_) + 4);
    writer_.Seek(start);
    writer_.WriteShort(static_cast<uint16_t>(directory.entries_.size()));
    // Writing a value or subdirectory moves the writer away, so the place of the next entry is
    // remembered.
    int64_t next = writer_.GetPosition();
    for (const auto& [tag, entry] : directory.entries_) {
      std::vector<uint8_t> inEntry = entry.bytes;
      if (entry.subdirectory) {
        inEntry = NumberAsBytes(Write(*entry.subdirectory));
      } else if (inEntry.size() > kRoomInEntry) {
        inEntry = NumberAsBytes(WriteValue(entry));
      }
      // Short values stand at the front with zeros behind: a big-endian short of 5 becomes 00 05
      // 00 00.
      inEntry.resize(kRoomInEntry);
      const size_t size = entry.subdirectory ? kRoomInEntry : entry.bytes.size();
      writer_.Seek(next);
      writer_.WriteShort(static_cast<uint16_t>(tag));
      writer_.WriteShort(static_cast<uint16_t>(entry.type));
      writer_.WriteLong(static_cast<uint32_t>(size / SizeOf(entry.type)));
      writer_.WriteBytes(inEntry);
      next = writer_.GetPosition();
    }
    writer_.WriteLong(0);  // no further directory
    return static_cast<uint32_t>(start);
  }

  uint32_t WriteValue(const Entry& entry) {
    const int64_t position = &entry == fixed_ ? *entry.position : Place(std::ssize(entry.bytes));
    writer_.Seek(position);
    writer_.WriteBytes(entry.bytes);
    return static_cast<uint32_t>(position);
  }

  std::vector<uint8_t> NumberAsBytes(uint32_t number) const {
    std::vector<uint8_t> bytes;
    TByteWriter(bytes, order_).WriteLong(number);
    return bytes;
  }

  int64_t Place(int64_t size) {
    int64_t start = end_ + end_ % 2;
    if (fixed_) {
      // With 21 bytes fixed at 100, a block of 20 that would start at 90 moves to 122, the next
      // even place after 121. A block of 10 ends at 100 and stays.
      const int64_t taken = *fixed_->position, free = taken + std::ssize(fixed_->bytes);
      if (start < free && start + size > taken) start = free + free % 2;
    }
    end_ = start + size;
    return start;
  }

  ByteOrder order_;
  // Declared before writer_, which is constructed on it.
  std::vector<uint8_t> bytes_;
  TByteWriter writer_;
  const Entry* fixed_;
  int64_t end_ = kFileHeaderSize;
};

void DirectoryWriter::SetBytes(Tag tag, Type type, std::vector<uint8_t> bytes) {
  entries_[tag] = {.type = type, .bytes = std::move(bytes)};
}

void DirectoryWriter::Set(Tag tag, Type type, const std::vector<uint32_t>& values) {
  std::vector<uint8_t> bytes;
  TByteWriter writer(bytes, order_);
  for (const uint32_t value : values) {
    // Every type but kShort takes four bytes per value here, so bytes and text have to go through
    // SetBytes.
    type == Type::kShort ? writer.WriteShort(static_cast<uint16_t>(value)) : writer.WriteLong(value);
  }
  SetBytes(tag, type, std::move(bytes));
}

void DirectoryWriter::SetBytesAt(int64_t position, Tag tag, Type type, std::vector<uint8_t> bytes) {
  constexpr int64_t kFarthest = 1 << 16;  // no more is left blank before it
  // A place inside the header, or one whose value would reach byte 65536, is given up, and the
  // value is then placed like the others.
  const bool canStay = position >= kFileHeaderSize && position + std::ssize(bytes) < kFarthest;
  entries_[tag] = {.type = type, .bytes = std::move(bytes)};
  if (canStay) entries_[tag].position = position;
}

void DirectoryWriter::SetSubdirectory(Tag tag, DirectoryWriter directory) {
  // The directory needs the same byte order as this one: its values are encoded already, while
  // Layout writes its entries in the order of the main directory.
  entries_[tag] = {.subdirectory = std::make_unique<DirectoryWriter>(std::move(directory))};
}

std::vector<uint8_t> DirectoryWriter::ToBytes() const {
  return Layout(*this).TakeBytes();
}

const DirectoryWriter::Entry* DirectoryWriter::FindFixedEntry() const {
  for (const auto& [tag, entry] : entries_) {
    // A value that fits into its entry needs no place. The first match wins, and Layout ignores
    // the position of any other.
    if (entry.position && entry.bytes.size() > kRoomInEntry) return &entry;
    if (const Entry* fixed = entry.subdirectory ? entry.subdirectory->FindFixedEntry() : nullptr)
      return fixed;
  }
  return nullptr;
}

}  // namespace tif
