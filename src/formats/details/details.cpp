/*
 * Carries Exif, XMP, IPTC, colour profile and other foreign data from an opened photo to the saved
 * one. TakeDetails puts them into the properties on opening, and DetailsToSave later makes a copy
 * that agrees with the size, resolution, mode and caption the document has by then.
 * AddForeignBlocks stores that copy as resource blocks together with JPEG segments and PNG texts,
 * and TakeForeignBlocks sorts such blocks back into their places.
 */
#include "formats/details/details.h"

#include <algorithm>
#include <string_view>

#include "document/image/image_document.h"
#include "formats/details/exif_directory.h"
#include "formats/details/orientation_mark.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"

namespace {

using namespace std::string_view_literals;

constexpr uint32_t kUpright = 1;
constexpr uint32_t kCentimeterUnit = 3;

// These types and numbers go into the blocks that AddForeignBlocks makes, and TakeForeignBlocks
// finds the data by them. With a changed value, blocks stored before would no longer be
// recognised.
constexpr FourCharCode kDetailsType = "info"_code;
constexpr uint16_t kExifId = 1, kXmpId = 2, kColorProfileId = 3, kIPTCId = 4;
constexpr FourCharCode kSegmentType = "jseg"_code;  // the marker is its number
constexpr FourCharCode kPNGTextType = "ptxt"_code;

// Of the units that its resolution counts by.
double UnitsInInch(const ExifDirectory& directory) {
  // A missing unit counts as inches. For centimetres, 118.11 pixels make 118.11 * 2.54 = 300 in an
  // inch.
  return directory.GetNumber(ExifTag::kResolutionUnit) == kCentimeterUnit ? 2.54 : 1;
}

// The directory is passed by value but stands for the bytes it was found in, so the changes land
// in the Exif of the caller. The size is that of the picture as it now stands, so an old
// orientation would have it turned once more.
void MatchExif(ExifDirectory first, LongPoint size) {
  first.SetNumber(ExifTag::kOrientation, kUpright);
  first.SetNumber(ExifTag::kWidth, size.h);
  first.SetNumber(ExifTag::kHeight, size.v);
  if (auto camera = first.Subdirectory(ExifTag::kCameraDirectory)) {
    camera->SetNumber(ExifTag::kPixelWidth, size.h);
    camera->SetNumber(ExifTag::kPixelHeight, size.v);
  }
}

// Some programs believe the Exif more than the file itself.
void SetExifResolution(ExifDirectory first, Fixed pixelsPerInch) {
  const double density = FixedToReal(pixelsPerInch) / UnitsInInch(first);
  first.SetRational(ExifTag::kResolution, density);
  first.SetRational(ExifTag::kVerticalResolution, density);
}

// A property is an attribute or an element: tiff:Orientation="6", <tiff:Orientation>6<.
void SetXmpNumber(std::string& xmp, std::string_view name, uint32_t number) {
  for (size_t at = xmp.find(name); at != xmp.npos; at = xmp.find(name, at + 1)) {
    const size_t nameEnd = at + name.size();
    // Skips what may stand between a name and its value. If nothing was skipped, this is a longer
    // name, as with :MotionPhoto in :MotionPhotoVersion. If no digit follows, it is a closing tag
    // or some other text. Both are left alone.
    const size_t start = xmp.find_first_not_of("=\"'> \t\r\n", nameEnd);
    const size_t end = xmp.find_first_not_of("0123456789", start);
    if (start > nameEnd && end > start) xmp.replace(start, end - start, std::to_string(number));
  }
}

// Enough for text between tags. Quotes stay as they are, so the result does not suit an attribute.
std::string AsXmlText(std::string_view text) {
  std::string xml;
  for (const char letter : text) {
    switch (letter) {
      case '&': xml += "&amp;"; break;
      case '<': xml += "&lt;"; break;
      case '>': xml += "&gt;"; break;
      default: xml += letter;
    }
  }
  return xml;
}

// Exif or XMP that is longer would be left out of a JPEG altogether.
constexpr size_t kLongestInJpeg = jpeg::Segment::kMaxSize - 29;  // behind the mark that XMP begins with

// In place of the old one in all its languages.
void SetXmpDescription(std::string& xmp, std::string_view text) {
  constexpr std::string_view kEnd = "</dc:description>";
  const size_t start = xmp.find("<dc:description");
  const size_t end = xmp.find(kEnd, start);
  // Also reached when there is no opening tag, so XMP without such an element does not gain one.
  if (end == xmp.npos) return;
  xmp.erase(start, end + kEnd.size() - start);
  if (text.empty()) return;
  const std::string description = "<dc:description><rdf:Alt><rdf:li xml:lang=\"x-default\">" +
                                  AsXmlText(text) + "</rdf:li></rdf:Alt></dc:description>";
  // The old description is gone by now, so a text that is too long leaves none rather than a wrong
  // one.
  if (xmp.size() + description.size() <= kLongestInJpeg) xmp.insert(start, description);
}

// Many programs look there first. A text for which they have no room is left to the IPTC.
void SetDescription(PhotoDetails& details, std::string text) {
  std::ranges::replace(text, '\r', '\n');
  // If the text does not fit, an empty one is set, so that the former description does not stay
  // behind.
  const bool fitsIntoExif = details.exif.size() + text.size() <= kLongestInJpeg;
  if (auto directory = ExifDirectory::FirstOf(details.exif))
    directory->SetText(ExifTag::kImageDescription, fitsIntoExif ? text : "");
  SetXmpDescription(details.xmp, text);
}

TImageCaption CaptionOf(const std::vector<uint8_t>& iptc) {
  TImageCaption caption;
  TByteReader reader(iptc);
  caption.Read(reader);
  return caption;
}

// As the JPEG codec sees it.
bool IsWritable(const ImageResourceBlock& segment) {
  return segment.data.size() <= jpeg::Segment::kMaxSize &&
         (segment.id == jpeg::kComment || (segment.id >= jpeg::kApp1 && segment.id <= jpeg::kApp15));
}

// An ICC profile names its colour space in the 4 bytes from place 16. A profile too short for that
// gives an empty name, which suits no mode. The result points into the profile and must not
// outlive it.
std::string_view ColorsOfProfile(const std::vector<uint8_t>& profile) {
  constexpr size_t kPlaceOfColors = 16, kSize = 4;
  if (profile.size() < kPlaceOfColors + kSize) return {};
  return {reinterpret_cast<const char*>(&profile[kPlaceOfColors]), kSize};
}

// The names have 4 letters, filled up with a space where they are shorter. Modes not listed here
// take no profile.
bool IsProfileFor(ImageMode mode, const std::vector<uint8_t>& profile) {
  const std::string_view colors = ColorsOfProfile(profile);
  switch (mode) {
    case ImageMode::kBitmap:
    case ImageMode::kGreyscale: return colors == "GRAY";
    case ImageMode::kIndexed:
    case ImageMode::kRGB: return colors == "RGB ";
    case ImageMode::kCMYK: return colors == "CMYK";
    case ImageMode::kLab: return colors == "Lab ";
    default: return false;
  }
}

}  // namespace

Flips FindOrientationMark(PhotoDetails details) {
  const auto directory = ExifDirectory::FirstOf(details.exif);
  // Without Exif, or without a mark in it, the picture counts as upright.
  return directory ? FlipsOfOrientationMark(directory->GetNumber(ExifTag::kOrientation).value_or(kUpright))
                   : Flips();
}

std::optional<Fixed> FindExifResolution(PhotoDetails details) {
  const auto directory = ExifDirectory::FirstOf(details.exif);
  const auto density = directory ? directory->GetRational(ExifTag::kResolution) : std::nullopt;
  if (!density) return std::nullopt;
  return RealToFixed(*density * UnitsInInch(*directory));
}

void TakeDetails(PhotoDetails details, ImageProperties& properties) {
  // Nothing here would bring the thumbnail up to date, so it would go on showing the photo as it
  // was before editing.
  if (auto directory = ExifDirectory::FirstOf(details.exif)) directory->RemoveThumbnail();
  // With 0 the XMP no longer announces a moving picture that belongs to the photo.
  for (const std::string_view mark : {":MotionPhoto"sv, ":MicroVideo"sv}) SetXmpNumber(details.xmp, mark, 0);
  // An empty caption leaves the one in the properties as it was.
  if (const TImageCaption caption = CaptionOf(details.iptc); caption != TImageCaption())
    properties.caption = caption;
  // Comes last, as moving empties the details that the steps above still read.
  properties.foreign.details = std::move(details);
}

// Exif and XMP repeat the same facts, and a program may believe either, so both are set to the
// same size and to upright.
void MatchDetailsToSize(PhotoDetails& details, LongPoint size) {
  if (const auto directory = ExifDirectory::FirstOf(details.exif)) MatchExif(*directory, size);
  SetXmpNumber(details.xmp, "tiff:Orientation", kUpright);
  SetXmpNumber(details.xmp, "tiff:ImageWidth", size.h);
  SetXmpNumber(details.xmp, "tiff:ImageLength", size.v);
  SetXmpNumber(details.xmp, "exif:PixelXDimension", size.h);
  SetXmpNumber(details.xmp, "exif:PixelYDimension", size.v);
}

PhotoDetails DetailsToSave(const TImageDocument& document) {
  const ImageProperties& properties = document.Properties();
  // The changes are made to a copy. The document keeps the details as they were read, so each save
  // starts from them afresh.
  PhotoDetails details = properties.foreign.details;
  if (properties.geometryChanged) MatchDetailsToSize(details, document.GetBounds().Size());
  if (const auto directory = ExifDirectory::FirstOf(details.exif);
      directory && document.Resolution() != details.resolution)
    SetExifResolution(*directory, document.Resolution());
  // After a change of mode the old profile would describe colours that the picture no longer has.
  if (!IsProfileFor(document.Mode(), details.colorProfile)) details.colorProfile.clear();

  const TImageCaption caption = properties.caption.value_or(TImageCaption());
  // Compared with the description that came with the details, so Exif and XMP are left alone
  // unless the text has changed.
  if (caption.text != details.description) SetDescription(details, caption.text);
  // As long as the caption is the same, nothing is lost that only other programs know.
  if (CaptionOf(details.iptc) == caption) return details;
  details.iptc.clear();
  TByteWriter writer(details.iptc);
  // Without a caption the IPTC stays empty, and AddForeignBlocks then makes no block for it.
  if (caption != TImageCaption()) caption.Write(writer);
  return details;
}

void AddForeignBlocks(const TImageDocument& document, ImageResourceBlocks& blocks) {
  const auto add = [&](FourCharCode type, uint16_t id, std::vector<uint8_t> data) {
    if (!data.empty()) blocks.push_back({.type = type, .id = id, .data = std::move(data)});
  };
  PhotoDetails details = DetailsToSave(document);
  add(kDetailsType, kExifId, std::move(details.exif));
  add(kDetailsType, kXmpId, {details.xmp.begin(), details.xmp.end()});
  add(kDetailsType, kColorProfileId, std::move(details.colorProfile));
  add(kDetailsType, kIPTCId, std::move(details.iptc));
  for (const jpeg::Segment& segment : document.Properties().foreign.jpegSegments)
    add(kSegmentType, segment.marker, segment.data);
  for (const PNGText& text : document.Properties().foreign.pngTexts) {
    std::vector<uint8_t> data;
    TByteWriter writer(data);
    // The type goes in front of the data, as the id of the block has no room for 4 letters.
    // TakeForeignBlocks splits the two again.
    writer.WriteCode(text.type);
    writer.WriteBytes(text.data);
    add(kPNGTextType, 0, std::move(data));
  }
}

void TakeForeignBlocks(ImageResourceBlocks& blocks, ForeignResources& foreign) {
  PhotoDetails& details = foreign.details;
  // The test itself takes the data out of a block and then answers true, so that the emptied block
  // is removed. What it does not recognise stays in the list. Segments and texts add up, while of
  // two blocks with the same kind of details the later one wins.
  std::erase_if(blocks, [&](ImageResourceBlock& block) {
    // A segment that the JPEG codec could not write stays among the blocks. The check of the id
    // also makes sure that it fits into the one byte of a marker.
    if (block.type == kSegmentType && IsWritable(block)) {
      foreign.jpegSegments.push_back({static_cast<uint8_t>(block.id), std::move(block.data)});
    } else if (block.type == kPNGTextType && block.data.size() > sizeof(FourCharCode)) {
      const FourCharCode type = TByteReader(block.data).ReadCode();
      foreign.pngTexts.push_back({type, {block.data.begin() + sizeof(FourCharCode), block.data.end()}});
    } else if (block.type == kDetailsType && block.id == kExifId) {
      details.exif = std::move(block.data);
    } else if (block.type == kDetailsType && block.id == kXmpId) {
      details.xmp.assign(block.data.begin(), block.data.end());
    } else if (block.type == kDetailsType && block.id == kColorProfileId) {
      details.colorProfile = std::move(block.data);
    } else if (block.type == kDetailsType && block.id == kIPTCId) {
      details.iptc = std::move(block.data);
    } else {
      return false;
    }
    return true;
  });
}
