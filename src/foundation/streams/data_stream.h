#pragma once

#include <cstdint>
#include <span>
#include <vector>

// Bytes with a position. It may lie beyond the end: reading there fails, and writing leaves zeros in the gap.
class TDataStream {
public:
  TDataStream(const TDataStream&) = delete;
  TDataStream& operator=(const TDataStream&) = delete;
  virtual ~TDataStream() = default;

  int64_t GetPosition() const { return position_; }
  void SetPosition(int64_t position);
  virtual int64_t GetLength() const = 0;

  // Fills all of `bytes`, or fails with kErrEndOfFile.
  void ReadBytes(std::span<uint8_t> bytes);
  void WriteBytes(std::span<const uint8_t> bytes);
  // Hands on what was held back. Destructors don't, because they could not report a failure.
  virtual void Flush() {}

protected:
  TDataStream() = default;

private:
  // Both get at least one byte; a read lies within the length.
  virtual void ReadAt(int64_t position, std::span<uint8_t> bytes) = 0;
  virtual void WriteAt(int64_t position, std::span<const uint8_t> bytes) = 0;

  int64_t position_ = 0;
};

// Reads bytes that somebody else keeps.
class TMemoryStream final : public TDataStream {
public:
  explicit TMemoryStream(std::span<const uint8_t> bytes) : bytes_(bytes) {}

  int64_t GetLength() const override { return std::ssize(bytes_); }

private:
  void ReadAt(int64_t position, std::span<uint8_t> bytes) override;
  void WriteAt(int64_t position, std::span<const uint8_t> bytes) override;

  std::span<const uint8_t> bytes_;
};

// Reads and writes somebody else's vector, from its start, and lets it grow.
class THandleStream final : public TDataStream {
public:
  explicit THandleStream(std::vector<uint8_t>& bytes) : bytes_(bytes) {}

  int64_t GetLength() const override { return std::ssize(bytes_); }

private:
  void ReadAt(int64_t position, std::span<uint8_t> bytes) override;
  void WriteAt(int64_t position, std::span<const uint8_t> bytes) override;

  std::vector<uint8_t>& bytes_;
};
