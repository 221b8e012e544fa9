#include "formats/jpeg/photo_segments.h"

#include <algorithm>
#include <string_view>

#include "foundation/core/failure.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "jpeg/image_resources.h"

namespace {

using namespace std::string_view_literals;

constexpr std::string_view kExifSignature = "Exif\0\0"sv;
constexpr std::string_view kXmpOrientation = "tiff:Orientation";
// An index of further pictures behind the end of the photo. They are not carried.
constexpr std::string_view kPictureIndexSignature = "MPF\0"sv;

constexpr uint16_t kOrientationTag = 274;
constexpr uint16_t kResolutionTag = 282;
constexpr uint16_t kResolutionUnitTag = 296;
constexpr uint16_t kCentimeterUnit = 3;

enum class ValueType : uint16_t { kShort = 3, kRational = 5 };

// By orientation mark, from 1.
constexpr Uprighting kUprightings[] = {
    {},
    {.mirrored = true},
    {.upsideDown = true, .mirrored = true},
    {.upsideDown = true},
    {.transposed = true},
    {.transposed = true, .mirrored = true},
    {.transposed = true, .upsideDown = true, .mirrored = true},
    {.transposed = true, .upsideDown = true},
};

std::string_view TextOf(const jpeg::Segment& segment) {
  return {reinterpret_cast<const char*>(segment.data.data()), segment.data.size()};
}

bool IsExif(const jpeg::Segment& segment) {
  return segment.marker == jpeg::kApp1 && TextOf(segment).starts_with(kExifSignature);
}

// The first directory of an Exif segment, which describes the main image. Positions count in the segment.
class ExifDirectory {
public:
  // Nothing unless the whole directory lies inside the segment.
  static std::optional<ExifDirectory> Of(const jpeg::Segment& segment) {
    std::optional<ExifDirectory> directory;
    if (Protect([&] { directory = ExifDirectory(segment); })) return std::nullopt;
    return directory;
  }

  std::optional<uint16_t> GetShort(uint16_t tag) {
    if (!SeekValue(tag, ValueType::kShort)) return std::nullopt;
    return reader_.ReadUnsignedShort();
  }

  std::optional<double> GetRational(uint16_t tag) {
    if (!SeekValue(tag, ValueType::kRational)) return std::nullopt;
    const int64_t position = kOrigin + reader_.ReadUnsignedLong();
    if (position + 8 > reader_.GetLength()) return std::nullopt;
    reader_.Seek(position);
    const double numerator = reader_.ReadUnsignedLong();
    const double denominator = reader_.ReadUnsignedLong();
    return denominator > 0 ? std::optional(numerator / denominator) : std::nullopt;
  }

  // These two take the segment that the directory is of.
  void SetShort(jpeg::Segment& segment, uint16_t tag, uint16_t value) {
    if (SeekValue(tag, ValueType::kShort)) WriterAt(segment, reader_.GetPosition()).WriteShort(value);
  }
  void UnlinkNextDirectory(jpeg::Segment& segment) const { WriterAt(segment, end_).WriteLong(0); }

private:
  static constexpr int64_t kOrigin = kExifSignature.size();  // of the offsets in the segment
  static constexpr int kEntrySize = 12;
  static constexpr uint16_t kLittleEndianMark = 0x4949;
  static constexpr uint16_t kTiffMark = 42;

  explicit ExifDirectory(const jpeg::Segment& segment) : reader_(segment.data) {
    reader_.Seek(kOrigin);
    if (reader_.ReadUnsignedShort() == kLittleEndianMark) order_ = ByteOrder::kLittleEndian;
    reader_.SetByteOrder(order_);
    if (reader_.ReadUnsignedShort() != kTiffMark) RaiseFailure(kErrGeneral);
    reader_.Seek(kOrigin + reader_.ReadUnsignedLong());
    const int count = reader_.ReadUnsignedShort();
    start_ = reader_.GetPosition();
    end_ = start_ + count * kEntrySize;
    reader_.Seek(end_ + sizeof(uint32_t));  // the link to the next directory
  }

  // Of an entry that holds a single value.
  bool SeekValue(uint16_t tag, ValueType type) {
    for (int64_t entry = start_; entry < end_; entry += kEntrySize) {
      reader_.Seek(entry);
      if (reader_.ReadUnsignedShort() != tag) continue;
      return ValueType{reader_.ReadUnsignedShort()} == type && reader_.ReadUnsignedLong() == 1;
    }
    return false;
  }

  TByteWriter WriterAt(jpeg::Segment& segment, int64_t position) const {
    TByteWriter writer(segment.data, order_);
    writer.Seek(position);
    return writer;
  }

  TByteReader reader_;
  ByteOrder order_ = ByteOrder::kBigEndian;
  int64_t start_ = 0;
  int64_t end_ = 0;
};

// The mark is an attribute or an element: tiff:Orientation="6", <tiff:Orientation>6<.
void ResetXmpOrientation(jpeg::Segment& segment) {
  const std::string_view text = TextOf(segment);
  const size_t name = text.find(kXmpOrientation);
  if (name == text.npos) return;
  const size_t value = text.find_first_not_of("=\"'> \t\r\n", name + kXmpOrientation.size());
  if (value != text.npos && text[value] >= '2' && text[value] <= '8') segment.data[value] = '1';
}

}  // namespace

std::vector<jpeg::Segment> SegmentsToCarry(std::vector<jpeg::Segment> segments) {
  std::erase_if(segments, [](const jpeg::Segment& segment) {
    return segment.marker == jpeg::kApp0 || segment.marker == jpeg::kApp14 ||
           (segment.marker == jpeg::kApp2 && TextOf(segment).starts_with(kPictureIndexSignature)) ||
           jpeg::HoldsImageResources(segment);
  });
  return segments;
}

Uprighting TakeOrientationMark(std::vector<jpeg::Segment>& segments) {
  const auto exif = std::ranges::find_if(segments, IsExif);
  auto directory = exif == segments.end() ? std::nullopt : ExifDirectory::Of(*exif);
  const size_t mark = directory ? directory->GetShort(kOrientationTag).value_or(1) : 1;
  if (mark < 2 || mark > std::size(kUprightings)) return {};

  directory->SetShort(*exif, kOrientationTag, 1);
  for (jpeg::Segment& segment : segments) {
    if (segment.marker == jpeg::kApp1 && !IsExif(segment)) ResetXmpOrientation(segment);
  }
  return kUprightings[mark - 1];
}

std::optional<Fixed> FindExifResolution(const std::vector<jpeg::Segment>& segments) {
  const auto exif = std::ranges::find_if(segments, IsExif);
  auto directory = exif == segments.end() ? std::nullopt : ExifDirectory::Of(*exif);
  const auto density = directory ? directory->GetRational(kResolutionTag) : std::nullopt;
  if (!density) return std::nullopt;
  return RealToFixed(directory->GetShort(kResolutionUnitTag) == kCentimeterUnit ? *density * 2.54 : *density);
}

void UnlinkExifThumbnail(std::vector<jpeg::Segment>& segments) {
  const auto exif = std::ranges::find_if(segments, IsExif);
  if (exif == segments.end()) return;
  if (const auto directory = ExifDirectory::Of(*exif)) directory->UnlinkNextDirectory(*exif);
}
