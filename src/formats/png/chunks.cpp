/*
 * Walks PNG chunks one after another and writes single ones, each with its checksum over type and
 * data. Next must come before Read, and Read may take a chunk in several pieces while the checksum
 * grows along.
 */
#include "formats/png/chunks.h"

#define ZLIB_CONST
#include <zlib.h>

#include <algorithm>

#include "codes/foundation.h"
#include "core/failure.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"

namespace png {
namespace {

constexpr int kChecksumSize = 4;

uint32_t AddToChecksum(uint32_t checksum, std::span<const uint8_t> bytes) {
  // For a null pointer zlib returns its starting value, which would throw away the checksum so
  // far.
  return bytes.empty() ? checksum : static_cast<uint32_t>(crc32_z(checksum, bytes.data(), bytes.size()));
}

uint32_t ChecksumOfType(FourCharCode type) {
  return AddToChecksum(
      0, std::array{uint8_t(type >> 24), uint8_t(type >> 16), uint8_t(type >> 8), uint8_t(type)});
}

}  // namespace

ChunkReader::ChunkReader(TByteReader& reader) : reader_(reader), next_(reader.GetPosition()) {
  reader.SetByteOrder(ByteOrder::kBigEndian);
}

FourCharCode ChunkReader::Next() {
  reader_.Seek(next_);
  remaining_ = reader_.ReadUnsignedLong();
  type_ = reader_.ReadCode();
  next_ = reader_.GetPosition() + remaining_ + kChecksumSize;
  checksum_ = ChecksumOfType(type_);
  return type_;
}

bool ChunkReader::IsCritical() const {
  // This bit makes an ASCII letter small: IDAT is critical, tEXt is not.
  constexpr FourCharCode kFirstLetterIsSmall = 0x20 << 24;
  return (type_ & kFirstLetterIsSmall) == 0;
}

std::vector<uint8_t> ChunkReader::Read(int64_t most) {
  // An empty chunk returns here, so its checksum is never compared.
  if (remaining_ == 0) return {};
  std::vector<uint8_t> bytes = reader_.ReadBytes(std::min(most, remaining_));
  remaining_ -= std::ssize(bytes);
  checksum_ = AddToChecksum(checksum_, bytes);
  // The stored checksum can be compared only once the last piece has been added.
  if (remaining_ == 0 && IsCritical() && reader_.ReadUnsignedLong() != checksum_)
    RaiseFailure(kErrDamagedData);
  return bytes;
}

void WriteChunk(TByteWriter& writer, FourCharCode type, std::span<const uint8_t> data) {
  writer.WriteLong(static_cast<uint32_t>(data.size()));
  writer.WriteCode(type);
  writer.WriteBytes(data);
  writer.WriteLong(AddToChecksum(ChecksumOfType(type), data));
}

}  // namespace png
