/*
 * Turns the tags of a directory into a checked StoredImage, or raises a failure that names what is
 * wrong or not supported. The constructor reads the size first, then the samples, the transparency
 * and the places of the strips. That order matters: FindTransparency relies on the layout and the
 * colour samples that ReadSamples sets, and ReadPlaces needs the size and the samples per plane to
 * work out how many strips there must be.
 */
#include "formats/tiff/stored_image.h"

#include <algorithm>
#include <bit>

#include "codes/formats/tiff.h"
#include "document/image/image_document.h"
#include "formats/tiff/directory.h"

namespace tif {
namespace {

constexpr int kMostSamples = 26;
constexpr Range kAnyLong = {0, UINT32_MAX};

void RequireOrFail(bool isMet, FailureCode code) {
  if (!isMet) RaiseFailure(code);
}

// For the tags whose 0 counts as their default, 1.
template <typename Enum>
Enum ChoiceOf(const Directory& directory, Tag tag, Range range = {}) {
  // A number that the enum doesn't name survives the cast. For the compression and the predictor,
  // IsSupported turns it away later.
  return static_cast<Enum>(std::max(directory.Integer(tag, range).value_or(0), 1u));
}

// Lets through 1, 2, 4, 8 and 16 bits, the same for all samples: 8, 8, 8 gives 8, while 5, 6, 5
// fails. Without the tag it is 1.
int BitsOf(const Directory& directory) {
  const std::vector<uint32_t> bits = directory.Integers(Tag::kBitsPerSample, {1, INT16_MAX});
  if (bits.empty()) return 1;
  RequireOrFail(
      std::ranges::count(bits, bits[0]) == std::ssize(bits) && std::has_single_bit(bits[0]) && bits[0] <= 16,
      kErrTiffDepth);
  // Neither signed nor floating.
  constexpr uint32_t kUnsigned = 1, kUnsaid = 4;
  const uint32_t format = directory.Integer(Tag::kSampleFormat).value_or(kUnsigned);
  RequireOrFail(format == kUnsigned || format == kUnsaid, kErrTiffDepth);
  return static_cast<int>(bits[0]);
}

// Needs the sample counts and the bits in the image to be set already.
ImageMode ModeOf(Photometric photometric, const StoredImage& image) {
  switch (photometric) {
    case Photometric::kWhiteIsZero:
    case Photometric::kBlackIsZero:
      // One bit with an extra sample beside it is greyscale, since a bitmap has a single channel.
      return image.samples == 1 && image.coding.bits == 1 ? ImageMode::kBitmap : ImageMode::kGreyscale;
    case Photometric::kRGB:
      RequireOrFail(image.colorSamples >= 3, kErrTiffTooFewForRgb);
      return ImageMode::kRGB;
    case Photometric::kPalette:
      RequireOrFail(image.coding.bits <= 8, kErrTiffDepth);
      return ImageMode::kIndexed;
    case Photometric::kInks:
      // Inks and Lab are never opened; the number of colour samples only decides which failure is
      // raised.
      RaiseFailure(image.colorSamples < 4 ? kErrTiffTooFewForCmyk : kErrTiffModeNotOpened);
    case Photometric::kLab:
      RequireOrFail(image.colorSamples > 1, kErrTiffColorModel);
      RaiseFailure(image.colorSamples < 3 ? kErrTiffTooFewForLab : kErrTiffModeNotOpened);
  }
  // Reached by numbers from the file that match none of the cases.
  RaiseFailure(kErrTiffColorModel);
}

void ReadSamples(const Directory& directory, StoredImage& image) {
  image.samples = directory.Integer(Tag::kSamplesPerPixel, {1, kMostSamples}).value_or(1);
  // Leaves at least one colour sample after the subtraction: 4 samples with 1 extra give 3, but 1
  // with 1 extra fails.
  RequireOrFail(directory.Count(Tag::kExtraSamples) < image.samples, kErrTiffNoColorSamples);
  image.colorSamples = image.samples - static_cast<int>(directory.Count(Tag::kExtraSamples));
  RequireOrFail(directory.Integer(Tag::kInkSet).value_or(1) == 1, kErrTiffColorModel);

  // Separate planes hold one sample per pixel each, so that CountPlanes gives 3 for separate RGB
  // and 1 for interleaved.
  const bool isSeparate = ChoiceOf<Planar>(directory, Tag::kPlanarConfiguration, {0, 2}) == Planar::kSeparate;
  const bool isBigEndian = directory.Order() == ByteOrder::kBigEndian;
  image.coding = {.compression = ChoiceOf<Compression>(directory, Tag::kCompression),
                  .predictor = ChoiceOf<Predictor>(directory, Tag::kPredictor),
                  .order = isBigEndian ? SampleOrder::kHighByteFirst : SampleOrder::kLowByteFirst,
                  .bits = BitsOf(directory),
                  .samples = isSeparate ? 1 : image.samples};

  const auto photometric = static_cast<Photometric>(directory.Integer(Tag::kPhotometric).value_or(0));
  const ImageMode mode = ModeOf(photometric, image);
  const bool isBitmap = mode == ImageMode::kBitmap;
  // Samples of 2 or 4 bits get channels of 8; those of 16 stay as they are. Samples beyond
  // kMaxChannelCount get no channel.
  image.layout = {mode, isBitmap ? 1 : std::max(image.coding.bits, 8),
                  std::min(image.samples, kMaxChannelCount)};
  // The two modes run opposite ways: a bitmap is inverted if 0 is black, greyscale if 0 is white.
  image.isInverted = photometric == (isBitmap ? Photometric::kBlackIsZero : Photometric::kWhiteIsZero);
  // The columns are still 0 here, which IsSupported doesn't look at.
  RequireOrFail(image.coding.IsSupported(), kErrTiffPacking);
  // Only now: most files with the bits reversed are faxes, and those are not damaged.
  RequireOrFail(directory.Integer(Tag::kFillOrder).value_or(1) == 1, kErrTiffBitOrder);
}

// The extra samples lie behind the colours, so counting starts there: in RGB with two extra
// samples of which the second is alpha, the transparency is sample 4. The first alpha that has a
// channel wins.
void FindTransparency(const Directory& directory, StoredImage& image) {
  if (image.layout.mode != ImageMode::kGreyscale && image.layout.mode != ImageMode::kRGB) return;
  int sample = image.colorSamples;
  for (const uint32_t kind : directory.Integers(Tag::kExtraSamples)) {
    const bool isAlpha =
        kind == uint32_t(ExtraSample::kAlpha) || kind == uint32_t(ExtraSample::kAlphaInColors);
    if (isAlpha && sample < image.layout.channelCount) {
      image.transparency = sample;
      image.isMultiplied = kind == uint32_t(ExtraSample::kAlphaInColors);
      return;
    }
    ++sample;
  }
}

void ReadPlaces(const Directory& directory, StoredImage& image) {
  const bool isTiled = directory.Has(Tag::kTileOffsets);
  const Tag offsets = isTiled ? Tag::kTileOffsets : Tag::kStripOffsets;
  const Tag counts = isTiled ? Tag::kTileByteCounts : Tag::kStripByteCounts;
  RequireOrFail(directory.Has(offsets), kErrTiffTagMissing);
  // Tags of strips and tiles must not be mixed. The byte counts may be missing, but if they are
  // there, each offset needs one.
  RequireOrFail(directory.Count(offsets) > 0 && !(isTiled && directory.Has(Tag::kStripOffsets)) &&
                    !directory.Has(isTiled ? Tag::kStripByteCounts : Tag::kTileByteCounts) &&
                    (!directory.Has(counts) || directory.Count(counts) == directory.Count(offsets)),
                kErrTiffBadValue);

  const uint32_t rows = directory.Integer(Tag::kTileLength, {1, UINT32_MAX})
                            .value_or(directory.Integer(Tag::kRowsPerStrip, kAnyLong).value_or(0));
  // Missing or 0 means one strip for the whole image. The minimum is taken in 64 bits, because the
  // rows may be as many as 4294967295; an image 100 rows high then gets 100.
  image.stripRows = rows > 0 ? static_cast<int>(std::min<int64_t>(rows, image.size.v)) : image.size.v;
  image.coding.columns = directory.Integer(Tag::kTileWidth, {1, UINT16_MAX}).value_or(image.size.h);

  // Uses the strip rows and columns set just above. An image of 1000 by 1000 in tiles of 256 by
  // 256 has 4 down and 4 across, which makes 48 with three planes.
  const int64_t strips = int64_t{image.CountStrips().v} * image.CountStrips().h * image.CountPlanes();
  RequireOrFail(directory.Count(offsets) >= strips, kErrTiffTooFewStrips);
  image.base = directory.Base();
  // Offsets beyond the needed number are allowed, but not read.
  image.offsets = directory.Integers(offsets, kAnyLong, strips);
  image.byteCounts = directory.Integers(counts, kAnyLong, strips);
}

}  // namespace

StoredImage::StoredImage(const Directory& directory) {
  const bool isReducedCopy = directory.Integer(Tag::kNewSubfileType, kAnyLong).value_or(0) & kReducedCopy;
  // A reduced copy that points at further directories is refused; either one alone is accepted.
  RequireOrFail(!isReducedCopy || !directory.Has(Tag::kSubDirectories), kErrTiffOfCamera);

  const auto rows = directory.Integer(Tag::kImageLength, {1, kMaxImageSide});
  const auto columns = directory.Integer(Tag::kImageWidth, {1, kMaxImageSide});
  RequireOrFail(rows && columns, kErrTiffTagMissing);
  size = {static_cast<int32_t>(*rows), static_cast<int32_t>(*columns)};
  ReadSamples(directory, *this);
  FindTransparency(directory, *this);
  ReadPlaces(directory, *this);
}

}  // namespace tif
