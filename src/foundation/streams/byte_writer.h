#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "core/four_char_code.h"
#include "core/geometry.h"
#include "foundation/streams/byte_order.h"
#include "foundation/streams/data_stream.h"

class TDiskFile;

// Writes the values of binary formats, big-endian at first. A writer on a file must be flushed by its user.
class TByteWriter {
public:
  // Starts at position 0. The vector or the file must outlive the writer.
  explicit TByteWriter(std::vector<uint8_t>& bytes, ByteOrder order = ByteOrder::kBigEndian);
  explicit TByteWriter(TDiskFile& file);
  explicit TByteWriter(std::unique_ptr<TDataStream> stream);

  // Answers the order it had.
  ByteOrder SetByteOrder(ByteOrder order);

  int64_t GetLength() const { return stream_->GetLength(); }
  int64_t GetPosition() const { return stream_->GetPosition(); }
  void Seek(int64_t position) { stream_->SetPosition(position); }
  void Flush() { stream_->Flush(); }

  void WriteBytes(std::span<const uint8_t> bytes) { stream_->WriteBytes(bytes); }
  // The bytes of the text as they are, without a length.
  void WriteText(std::string_view text);
  void WriteZeros(int64_t count);
  // Zeros until the position is such a multiple.
  void PadToMultipleOf(int multiple);

  void WriteByte(uint8_t value) { WriteNumber(value, 1); }
  void WriteBoolean(bool value) { WriteByte(value); }
  // Signed values convert to the right bits.
  void WriteShort(uint16_t value) { WriteNumber(value, 2); }
  void WriteLong(uint32_t value) { WriteNumber(value, 4); }
  void WriteCode(FourCharCode code) { WriteLong(code); }
  void WriteShortArray(std::span<const int16_t> values);
  void WriteLongArray(std::span<const int32_t> values);

  // A length byte and at most 255 characters of Windows-1252. With a width, the text is cut or padded so
  // that the field takes 1 + width bytes.
  void WriteCountedString(std::string_view text, size_t width = 0);

  void WriteShortPoint(ShortPoint point);
  void WriteShortRect(const ShortRect& rect);
  void WriteLongPoint(LongPoint point);
  void WriteLongRect(const LongRect& rect);

private:
  void WriteNumber(uint32_t value, size_t size);

  std::unique_ptr<TDataStream> stream_;
  ByteOrder order_ = ByteOrder::kBigEndian;
};
