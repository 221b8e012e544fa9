#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "core/four_char_code.h"
#include "core/geometry.h"
#include "foundation/streams/byte_order.h"
#include "foundation/streams/data_stream.h"

class TDiskFile;

// Reads the values of binary formats, big-endian at first. Reading, seeking or skipping beyond the end
// fails with kErrEndOfFile, so a length from a file can be passed in unchecked.
class TByteReader {
public:
  // The bytes or the file must outlive the reader.
  explicit TByteReader(std::span<const uint8_t> bytes, ByteOrder order = ByteOrder::kBigEndian);
  explicit TByteReader(std::vector<uint8_t>&&, ByteOrder = ByteOrder::kBigEndian) = delete;
  explicit TByteReader(TDiskFile& file);
  explicit TByteReader(std::unique_ptr<TDataStream> stream);

  // Answers the order it had.
  ByteOrder SetByteOrder(ByteOrder order);

  int64_t GetLength() const { return stream_->GetLength(); }
  int64_t GetPosition() const { return stream_->GetPosition(); }
  int64_t Remaining() const { return GetLength() - GetPosition(); }
  void Seek(int64_t position);
  void Skip(int64_t count);

  void ReadBytes(std::span<uint8_t> bytes) { stream_->ReadBytes(bytes); }
  // Allocates only when it knows that the bytes are there.
  std::vector<uint8_t> ReadBytes(int64_t count);
  // Two hexadecimal digits to a byte; all other characters are passed over.
  void ReadHexBytes(std::span<uint8_t> bytes);

  uint8_t ReadByte();
  bool ReadBoolean() { return ReadByte() != 0; }
  uint16_t ReadUnsignedShort();
  uint32_t ReadUnsignedLong();
  int16_t ReadShort() { return static_cast<int16_t>(ReadUnsignedShort()); }
  int32_t ReadLong() { return static_cast<int32_t>(ReadUnsignedLong()); }
  FourCharCode ReadCode() { return ReadUnsignedLong(); }
  // The minimum wins where the bounds cross.
  int16_t ReadPinnedShort(int16_t minimum, int16_t maximum);
  int32_t ReadPinnedLong(int32_t minimum, int32_t maximum);

  // A length byte and Windows-1252 text, answered as UTF-8. With a width, the field takes 1 + width bytes.
  std::string ReadCountedString(size_t width = 0);

  ShortPoint ReadShortPoint();
  ShortRect ReadShortRect();
  LongPoint ReadLongPoint();
  LongRect ReadLongRect();

private:
  uint32_t ReadNumber(size_t size);

  std::unique_ptr<TDataStream> stream_;
  ByteOrder order_ = ByteOrder::kBigEndian;
};
