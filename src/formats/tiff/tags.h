/*
 * Gives names to the numbers that stand in a TIFF file: byte-order marks, versions, tags, value
 * types and the choices that single tags allow. The file format fixes these values, so a changed
 * one would make files be misread.
 */
#pragma once

#include <cstdint>

// The numbers of TIFF 6.0.
namespace tif {

// Both bytes of a mark are alike, so it reads the same in either byte order and can be tested
// before the order is known.
inline constexpr uint16_t kLittleEndianMark = 0x4949;
inline constexpr uint16_t kBigEndianMark = 0x4D4D;
inline constexpr uint16_t kVersion = 42;
inline constexpr uint16_t kBigVersion = 43;
inline constexpr int kEntrySize = 12;
// In bytes: two kShort values fit, but a single kRational, with 8, does not.
inline constexpr int kRoomInEntry = 4;  // a longer value stands elsewhere
inline constexpr double kCentimetersInInch = 2.54;

enum class Tag : uint16_t {
  kNewSubfileType = 254,
  kImageWidth = 256,
  kImageLength = 257,
  kBitsPerSample = 258,
  kCompression = 259,
  kPhotometric = 262,
  kFillOrder = 266,
  kDocumentName = 269,
  kImageDescription = 270,
  kMake = 271,
  kModel = 272,
  kStripOffsets = 273,
  kOrientation = 274,
  kSamplesPerPixel = 277,
  kRowsPerStrip = 278,
  kStripByteCounts = 279,
  kXResolution = 282,
  kYResolution = 283,
  kPlanarConfiguration = 284,
  kResolutionUnit = 296,
  kSoftware = 305,
  kDateTime = 306,
  kArtist = 315,
  kHostComputer = 316,
  kPredictor = 317,
  kColorMap = 320,
  kTileWidth = 322,
  kTileLength = 323,
  kTileOffsets = 324,
  kTileByteCounts = 325,
  kSubDirectories = 330,
  kInkSet = 332,
  kDotRange = 336,
  kExtraSamples = 338,
  kSampleFormat = 339,
  kXmp = 700,
  kRating = 18246,
  kRatingPercent = 18249,
  kCopyright = 33432,
  kCaptionRecord = 33723,
  kImageResources = 34377,
  kCameraDirectory = 34665,
  kColorProfile = 34675,
  kPlaceDirectory = 34853,
  kMakerNote = 37500,
  kTitleForDesktop = 40091,
  kCommentForDesktop = 40092,
  kAuthorForDesktop = 40093,
  kKeywordsForDesktop = 40094,
  kSubjectForDesktop = 40095,
  kInteroperability = 40965,
};

// The names count up from 1 without a gap, to 13 for kDirectory, so a name put in between would
// shift those after it.
enum class Type : uint16_t {
  kByte = 1,
  kAscii,
  kShort,
  kLong,
  kRational,
  kSignedByte,
  kUndefined,
  kSignedShort,
  kSignedLong,
  kSignedRational,
  kFloat,
  kDouble,
  kDirectory,
};

// Bytes of one value, to be multiplied by the count of an entry: three kShort values take 6. What
// no line names, even a number outside the enum, counts as 1.
constexpr int SizeOf(Type type) {
  using enum Type;
  if (type == kShort || type == kSignedShort) return 2;
  if (type == kLong || type == kSignedLong || type == kFloat || type == kDirectory) return 4;
  return type == kRational || type == kSignedRational || type == kDouble ? 8 : 1;
}

enum class Compression : uint16_t { kNone = 1, kCCITT = 2, kLZW = 5, kPackBits = 32773 };
enum class Predictor : uint16_t { kNone = 1, kFromLeft = 2 };
enum class Photometric : uint16_t { kWhiteIsZero, kBlackIsZero, kRGB, kPalette, kInks = 5, kLab = 8 };
enum class Planar : uint16_t { kInterleaved = 1, kSeparate = 2 };
// The bits of kNewSubfileType.
inline constexpr uint32_t kReducedCopy = 1, kMask = 4;

// kAlphaInColors means that the colors are already multiplied by the alpha; with kAlpha they are
// not.
enum class ExtraSample : uint16_t { kUnsaid, kAlphaInColors, kAlpha };
enum class ResolutionUnit : uint16_t { kInch = 2, kCentimeter = 3 };

}  // namespace tif
