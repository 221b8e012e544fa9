/*
 * Moves bytes at a position that the base class keeps. ReadBytes and WriteBytes pass it to ReadAt
 * and WriteAt of the derived stream. They advance it only after these return, so an exception
 * leaves it where it was.
 */
#include "foundation/streams/data_stream.h"

#include <algorithm>

#include "codes/foundation.h"
#include "codes/foundation/files.h"
#include "core/failure.h"

void TDataStream::SetPosition(int64_t position) {
  if (position < 0) RaiseFailure(kErrBadPosition);
  position_ = position;
}

void TDataStream::ReadBytes(std::span<uint8_t> bytes) {
  if (bytes.empty()) return;
  // Beyond the end the difference is negative, so even one byte is refused.
  if (std::ssize(bytes) > GetLength() - position_) RaiseFailure(kErrEndOfFile);
  ReadAt(position_, bytes);
  position_ += std::ssize(bytes);
}

void TDataStream::WriteBytes(std::span<const uint8_t> bytes) {
  if (bytes.empty()) return;
  WriteAt(position_, bytes);
  position_ += std::ssize(bytes);
}

void TMemoryStream::ReadAt(int64_t position, std::span<uint8_t> bytes) {
  std::copy_n(bytes_.begin() + position, bytes.size(), bytes.begin());
}

void TMemoryStream::WriteAt(int64_t, std::span<const uint8_t>) {
  FailProgramError();
}

void THandleStream::ReadAt(int64_t position, std::span<uint8_t> bytes) {
  std::copy_n(bytes_.begin() + position, bytes.size(), bytes.begin());
}

void THandleStream::WriteAt(int64_t position, std::span<const uint8_t> bytes) {
  // Three bytes at position 10 of a vector of 4 make it 13 long, with zeros at 4 to 9.
  bytes_.resize(std::max(bytes_.size(), position + bytes.size()));
  std::ranges::copy(bytes, bytes_.begin() + position);
}
