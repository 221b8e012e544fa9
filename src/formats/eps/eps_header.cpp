/*
 * Reads the comments at the start of an EPS file into an EPSHeader, then finds where its pixels
 * begin. ReadEPSHeader and SeekImageData move the same line reader, so the header must be read
 * first and the reader left where it stopped. A bad description of the image raises
 * kErrBadEpsImage, and a file that ends during the search raises kErrEndOfFile.
 */
#include "formats/eps/eps_header.h"

#include <algorithm>

#include "codes/formats/eps.h"
#include "core/failure.h"
#include "foundation/progress/abort.h"
#include "pixels/image_limits.h"

namespace {

void RequireOfImage(bool isAsItMustBe) {
  if (!isAsItMustBe) RaiseFailure(kErrBadEpsImage);
}

bool IsImageSize(LongPoint size) {
  return std::min(size.v, size.h) >= 1 && std::max(size.v, size.h) <= kMaxImageSide;
}

// The four numbers are left, bottom, right and top, and each read moves the reader on, so their
// order matters: "1 1 1.5 1.25" gives .5 by .25.
SizeInPoints ReadBox(EPSLineReader& lines) {
  const double left = lines.ReadDecimal();
  const double bottom = lines.ReadDecimal();
  const double right = lines.ReadDecimal();
  return {right - left, lines.ReadDecimal() - bottom};
}

// A plate lies beside its main file, whatever that says; and the file may come from any system.
std::string ReadPlateName(EPSLineReader& lines) {
  lines.Match(" ");
  const std::string_view path = lines.Rest();
  return std::string(path.substr(path.find_last_of("/\\:") + 1));
}

// A depth of 1 is accepted for grey alone, and then means a bitmap.
ImageMode ModeOfNumber(int number, int depth) {
  RequireOfImage(depth == 8 || (depth == 1 && EPSMode(number) == EPSMode::kGrey));
  switch (EPSMode(number)) {
    case EPSMode::kGrey: return depth == 1 ? ImageMode::kBitmap : ImageMode::kGreyscale;
    case EPSMode::kLab: return ImageMode::kLab;
    case EPSMode::kRGB: return ImageMode::kRGB;
    case EPSMode::kCMYK: return ImageMode::kCMYK;
  }
  RaiseFailure(kErrBadEpsImage);
}

// Numbers 3 to 6 become encodings 2 to 5, so the JPEG values of PostScriptEncoding must keep their
// places.
PostScriptEncoding EncodingOfNumber(int number) {
  RequireOfImage(number >= kEPSBinaryCoding && number <= kEPSLastCoding);
  if (number == kEPSHexCoding) return PostScriptEncoding::kHex;
  return number == kEPSBinaryCoding ? PostScriptEncoding::kBinary : PostScriptEncoding(number - 1);
}

std::string ReadMarker(EPSLineReader& lines) {
  lines.SkipBlanks();
  RequireOfImage(lines.Match("\""));
  const size_t length = lines.Rest().find('"');
  RequireOfImage(length != std::string_view::npos && length > 0);
  return std::string(lines.Rest().substr(0, length));
}

// The reads follow the order of the line and must not be rearranged.
EPSImageData ReadImageDataLine(EPSLineReader& lines) {
  constexpr int kMostPadChannels = 16;
  EPSImageData image;
  image.size.h = lines.ReadInteger();
  image.size.v = lines.ReadInteger();
  image.depth = lines.ReadInteger();
  image.mode = ModeOfNumber(lines.ReadInteger(), image.depth);
  image.padChannels = lines.ReadInteger();
  const int blockSize = lines.ReadInteger();
  image.encoding = EncodingOfNumber(lines.ReadInteger());
  image.marker = ReadMarker(lines);

  RequireOfImage(IsImageSize(image.size) && image.padChannels >= 0 && image.padChannels <= kMostPadChannels);
  // With several channels, a block of 1 means pixel by pixel and a block as long as the row means
  // channel by channel. A single channel looks the same either way, so its block size is not
  // checked.
  if (image.CountColors() + image.padChannels > 1) {
    RequireOfImage(image.depth == 8 && (blockSize == 1 || blockSize == image.size.h));
    image.interleaved = blockSize == 1;
  }
  if (IsJpeg(image.encoding)) {
    RequireOfImage(image.padChannels == 0 && image.interleaved && CanEncodeAsJpeg(image.mode));
  }
  return image;
}

// The check for an abort lets the user stop a search through a long file.
void NextLineOrFail(EPSLineReader& lines) {
  CheckForAbort();
  if (!lines.NextLine()) RaiseFailure(kErrEndOfFile);
}

// Its data begins after the line "%%BeginData:".
EPSImageData ScanCompressorCode(EPSLineReader& lines) {
  EPSImageData image{.size = {}, .mode = ImageMode::kMultichannel, .holdsInkAmounts = false};
  // The test comes before the step, so the line at which the header stopped is examined too.
  for (; !lines.Match("%%BeginData:"); NextLineOrFail(lines)) {
    if (lines.Match("/r ")) {
      image.size.v = lines.ReadInteger();
      lines.SkipBlanks();
      // Both sizes stand on one line, as in "/r 24 def /c 37 def", rows first.
      RequireOfImage(lines.Match("def /c"));
      image.size.h = lines.ReadInteger();
    }
    if (lines.Match("/DeviceGray")) image.mode = ImageMode::kGreyscale;
    if (lines.Match("/DeviceRGB")) image.mode = ImageMode::kRGB;
    if (lines.Match("/DeviceCMYK")) image.mode = ImageMode::kCMYK;
  }
  // A size that was never found is still zero and fails here.
  RequireOfImage(IsImageSize(image.size) && CanEncodeAsJpeg(image.mode));
  return image;
}

}  // namespace

EPSHeader ReadEPSHeader(EPSLineReader& lines) {
  EPSHeader header;
  bool hasExactBox = false;
  while (lines.NextLine() && lines.Line().starts_with('%')) {
    if (lines.Match("%%HiResBoundingBox:")) {
      header.points = ReadBox(lines);
      hasExactBox = true;
    } else if (lines.Match("%%BoundingBox:")) {
      // The exact box wins, whichever of the two comes first.
      if (!hasExactBox) header.points = ReadBox(lines);
    } else if (lines.Match("%ImageData:")) {
      header.image = ReadImageDataLine(lines);
    } else if (lines.Match("%ImageDataLineFeedAware")) {
      lines.TakeLineFeeds();
    } else if (lines.Match(kResourcesKeyword)) {
      header.blocks = lines.ReadResources();
    } else if (lines.Match("%%Creator: Orvek JPEG Compressor")) {
      header.isFromJpegCompressor = true;
    }
    for (size_t ink = 0; ink < kPlateKeywords.size(); ++ink) {
      if (lines.Match(kPlateKeywords[ink])) {
        header.plates[ink] = ReadPlateName(lines);
      }
    }
  }
  return header;
}

EPSImageData SeekImageData(EPSLineReader& lines, const EPSHeader& header) {
  // This comes before the test for an image, since such a file keeps its sizes in the code.
  if (header.isFromJpegCompressor) return ScanCompressorCode(lines);
  if (!header.image) RaiseFailure(kErrNoPixelsInEps);
  while (lines.Line() != header.image->marker) NextLineOrFail(lines);
  return *header.image;
}
