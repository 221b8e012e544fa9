#pragma once

#include <array>
#include <string>
#include <string_view>

#include "formats/eps/line_reader.h"
#include "print/postscript/postscript_image.h"

inline constexpr std::array<std::string_view, 4> kPlateKeywords = {
    "%%CyanPlate:", "%%MagentaPlate:", "%%YellowPlate:", "%%BlackPlate:"};

// The numbers of "%ImageData:".
enum class EPSMode { kGrey = 1, kLab, kRGB, kCMYK };
inline constexpr int kEPSBinaryCoding = 1;
inline constexpr int kEPSHexCoding = 2;
inline constexpr int kEPSLastCoding = 6;  // those between are JPEG

// How the pixels lie in a file.
struct EPSImageData {
  LongPoint size;
  int depth = 8;
  ImageMode mode = ImageMode::kGreyscale;
  int padChannels = 0;  // after the colours; they are not read
  bool interleaved = true;
  bool holdsInkAmounts = true;  // of CMYK: 255 is full ink there, but none in a document
  PostScriptEncoding encoding = PostScriptEncoding::kJpegMedium;
  std::string marker = {};  // the line before the data

  int CountColors() const { return ColorChannelCountForMode(mode); }
};

// What the comments at the start of a file say.
struct EPSHeader {
  SizeInPoints points;
  std::array<std::string, 4> plates;  // names without a folder
  std::optional<EPSImageData> image;
  ImageResourceBlocks blocks;
  bool isFromJpegCompressor =
      false;  // such a file has its sizes in the code, and its blocks in the JPEG data

  bool HasPlates() const { return plates != decltype(plates)(); }
};

// Stops at the first line that is no comment. It shows no alert.
EPSHeader ReadEPSHeader(EPSLineReader& lines);
// Goes on from there to the pixels. Fails with kErrNoPixelsInEps if the file has none that it describes.
EPSImageData SeekImageData(EPSLineReader& lines, const EPSHeader& header);
