#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "foundation/streams/byte_order.h"

enum class ExifTag : uint16_t {
  kWidth = 256,
  kHeight = 257,
  kCompression = 259,
  kImageDescription = 270,
  kOrientation = 274,
  kResolution = 282,
  kVerticalResolution = 283,
  kResolutionUnit = 296,
  kThumbnailOffset = 513,
  kThumbnailLength = 514,
  kCameraDirectory = 34665,
  kPixelWidth = 40962,
  kPixelHeight = 40963,
};

// One list of tags in Exif data, which must outlive it. Values are changed where they stand, because the
// makers' private data holds offsets that nobody else can find. What is damaged counts as missing.
class ExifDirectory {
public:
  // The one that describes the main image.
  static std::optional<ExifDirectory> FirstOf(std::vector<uint8_t>& exif);
  std::optional<ExifDirectory> Subdirectory(ExifTag tag) const;

  // These know only tags with a single value. No tag is ever added.
  std::optional<uint32_t> GetNumber(ExifTag tag) const;
  void SetNumber(ExifTag tag, uint32_t value);
  std::optional<double> GetRational(ExifTag tag) const;
  void SetRational(ExifTag tag, double value);
  // Nothing is left of the old one.
  void SetText(ExifTag tag, std::string_view text);

  // A JPEG file that the directory behind this one describes.
  void RemoveThumbnail();
  // Unless the data would become larger than that.
  void AddThumbnail(const std::vector<uint8_t>& thumbnail, size_t mostBytes);

private:
  enum class ValueType : uint16_t { kText = 2, kShort = 3, kLong = 4, kRational = 5 };

  // Positions count as the offsets in the data do.
  struct Value {
    ValueType type;
    int64_t position;
  };

  ExifDirectory(std::vector<uint8_t>& data, ByteOrder order) : data_(&data), order_(order) {}

  std::optional<ExifDirectory> DirectoryAt(int64_t position) const;
  std::optional<Value> Find(ExifTag tag) const;
  // Where its two numbers stand.
  std::optional<int64_t> FindRational(ExifTag tag) const;
  void WipeText(int64_t start, int64_t length);
  // Cut off if it is the end, and else made zeros.
  void Wipe(int64_t start, int64_t end);
  int64_t Size() const { return std::ssize(*data_); }
  uint16_t ShortAt(int64_t position) const;
  uint32_t LongAt(int64_t position) const;

  std::vector<uint8_t>* data_;
  ByteOrder order_;
  int64_t start_ = 0;  // of the entries
  int64_t end_ = 0;    // the link to the next directory stands here
};
