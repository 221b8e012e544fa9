#include "formats/jpeg/photo_segments.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "core/failure.h"
#include "document/formats/document_resources.h"
#include "formats/jpeg/exif_directory.h"
#include "formats/jpeg/jpeg_preview.h"
#include "formats/raster/orientation_mark.h"
#include "jpeg/image_resources.h"

namespace {

using namespace std::string_view_literals;

// An index of further pictures behind the end of the photo. They are not carried.
constexpr std::string_view kPictureIndexSignature = "MPF\0"sv;
// Then come the number of the piece, how many there are, and the piece.
constexpr std::string_view kColorProfileSignature = "ICC_PROFILE\0"sv;
// How the first line of the main XMP segment ends. Its extensions have a checksum, and must stay as they are.
constexpr std::string_view kXmpNameEnd = "/xap/1.0/";

constexpr uint32_t kUpright = 1;
constexpr uint32_t kCentimeterUnit = 3;

std::string_view TextOf(const jpeg::Segment& segment) {
  return {reinterpret_cast<const char*>(segment.data.data()), segment.data.size()};
}

bool IsXmp(const jpeg::Segment& segment) {
  const std::string_view text = TextOf(segment);
  return segment.marker == jpeg::kApp1 && text.substr(0, text.find('\0')).ends_with(kXmpNameEnd);
}

std::optional<ExifDirectory> FirstExifDirectory(std::vector<jpeg::Segment>& segments) {
  const auto exif = std::ranges::find_if(segments, IsExif);
  return exif == segments.end() ? std::nullopt : ExifDirectory::FirstOf(*exif);
}

bool HoldsColorProfile(const jpeg::Segment& segment) {
  return segment.marker == jpeg::kApp2 && TextOf(segment).starts_with(kColorProfileSignature);
}

// Nothing for the later pieces of a profile.
std::optional<int> CountColorsOfProfile(const jpeg::Segment& segment) {
  constexpr size_t kPlaceOfPiece = kColorProfileSignature.size() + 2, kPlaceOfColors = kPlaceOfPiece + 16;
  const std::string_view text = TextOf(segment);
  if (!HoldsColorProfile(segment) || text.size() < kPlaceOfColors || text[kPlaceOfPiece - 2] != 1)
    return std::nullopt;
  for (const auto& [name, count] : {std::pair{"GRAY"sv, 1}, {"RGB "sv, 3}, {"CMYK"sv, 4}}) {
    if (text.substr(kPlaceOfColors).starts_with(name)) return count;
  }
  return std::nullopt;
}

// Behind the name of the program there are blocks like our own.
void RemoveThumbnailsOfOthers(jpeg::Segment& segment) {
  const size_t nameEnd = TextOf(segment).find('\0');
  if (segment.marker != jpeg::kApp13 || nameEnd == std::string_view::npos) return;
  std::ignore = Protect([&] {
    ImageResourceBlocks blocks = ReadImageResources(std::span(segment.data).subspan(nameEnd + 1));
    if (!RemoveStoredThumbnails(blocks)) return;
    const std::vector<uint8_t> section = JoinImageResources(blocks);
    segment.data.resize(nameEnd + 1);
    segment.data.insert(segment.data.end(), section.begin(), section.end());
  });
}

// Of the units that its resolution counts by.
double UnitsInInch(const ExifDirectory& directory) {
  return directory.GetNumber(ExifTag::kResolutionUnit) == kCentimeterUnit ? 2.54 : 1;
}

void DescribeImage(ExifDirectory& directory, LongPoint size) {
  directory.SetNumber(ExifTag::kOrientation, kUpright);
  directory.SetNumber(ExifTag::kWidth, size.h);
  directory.SetNumber(ExifTag::kHeight, size.v);
}

void MatchExif(ExifDirectory first, LongPoint size) {
  DescribeImage(first, size);
  if (auto camera = first.Subdirectory(ExifTag::kCameraDirectory)) {
    camera->SetNumber(ExifTag::kPixelWidth, size.h);
    camera->SetNumber(ExifTag::kPixelHeight, size.v);
  }
}

// A property is an attribute or an element: tiff:Orientation="6", <tiff:Orientation>6<.
void SetXmpNumber(std::string& xmp, std::string_view name, uint32_t number) {
  for (size_t at = xmp.find(name); at != xmp.npos; at = xmp.find(name, at + 1)) {
    const size_t nameEnd = at + name.size();
    const size_t start = xmp.find_first_not_of("=\"'> \t\r\n", nameEnd);
    const size_t end = xmp.find_first_not_of("0123456789", start);
    if (start > nameEnd && end > start) xmp.replace(start, end - start, std::to_string(number));
  }
}

void MatchXmp(jpeg::Segment& segment, LongPoint size) {
  std::string xmp(TextOf(segment));
  const auto set = [&](std::string_view name, uint32_t number) {
    SetXmpNumber(xmp, name, number);
    if (xmp.size() <= jpeg::Segment::kMaxSize) segment.data.assign(xmp.begin(), xmp.end());
  };
  set("tiff:Orientation", kUpright);
  set("tiff:ImageWidth", size.h);
  set("tiff:ImageLength", size.v);
  set("exif:PixelXDimension", size.h);
  set("exif:PixelYDimension", size.v);
}

}  // namespace

std::vector<jpeg::Segment> SegmentsToCarry(std::vector<jpeg::Segment> segments) {
  std::erase_if(segments, [](const jpeg::Segment& segment) {
    return segment.marker == jpeg::kApp0 || segment.marker == jpeg::kApp14 ||
           (segment.marker == jpeg::kApp2 && TextOf(segment).starts_with(kPictureIndexSignature)) ||
           jpeg::HoldsImageResources(segment);
  });
  std::ranges::for_each(segments, RemoveThumbnailsOfOthers);
  return segments;
}

Flips FindOrientationMark(std::vector<jpeg::Segment> segments) {
  const auto directory = FirstExifDirectory(segments);
  return directory ? FlipsOfOrientationMark(directory->GetNumber(ExifTag::kOrientation).value_or(kUpright))
                   : Flips();
}

std::optional<Fixed> FindExifResolution(std::vector<jpeg::Segment> segments) {
  const auto directory = FirstExifDirectory(segments);
  const auto density = directory ? directory->GetRational(ExifTag::kResolution) : std::nullopt;
  if (!density) return std::nullopt;
  return RealToFixed(*density * UnitsInInch(*directory));
}

void MatchSegmentsToSize(std::vector<jpeg::Segment>& segments, LongPoint size) {
  for (jpeg::Segment& segment : segments) {
    if (const auto first = ExifDirectory::FirstOf(segment)) MatchExif(*first, size);
    if (IsXmp(segment)) MatchXmp(segment, size);
  }
}

void RenewExifThumbnail(std::vector<jpeg::Segment>& segments, const ChannelSet& colors) {
  for (jpeg::Segment& segment : segments) {
    auto first = ExifDirectory::FirstOf(segment);
    auto second = first ? first->Next() : std::nullopt;
    if (!second) continue;
    const ExifThumbnail thumbnail = MakeExifThumbnail(colors);
    if (second->ReplaceThumbnail(thumbnail.file)) {
      DescribeImage(*second, thumbnail.size);
    } else {
      first->UnlinkNext();
    }
  }
}

void RemoveUnfitColorProfile(std::vector<jpeg::Segment>& segments, int colorCount) {
  const bool isUnfit = std::ranges::any_of(segments, [colorCount](const jpeg::Segment& segment) {
    return CountColorsOfProfile(segment).value_or(colorCount) != colorCount;
  });
  if (isUnfit) std::erase_if(segments, HoldsColorProfile);
}

void SetExifResolution(std::vector<jpeg::Segment>& segments, Fixed pixelsPerInch) {
  auto directory = FirstExifDirectory(segments);
  if (!directory) return;
  const double density = FixedToReal(pixelsPerInch) / UnitsInInch(*directory);
  directory->SetRational(ExifTag::kResolution, density);
  directory->SetRational(ExifTag::kVerticalResolution, density);
}
