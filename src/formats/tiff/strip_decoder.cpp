/*
 * Unpacks strips helping by helping and then undoes the prediction in place. The number of rows
 * follows from the size of the output, so that has to be whole rows. The LZW state and the mark
 * for the start last from one helping to the next, which is why StartStrip must come before
 * another strip begins.
 */
#include "formats/tiff/strip_decoder.h"

#include <algorithm>
#include <utility>

#include "codes/formats/tiff.h"
#include "core/failure.h"
#include "formats/tiff/rows/ccitt.h"
#include "pixels/rows/file_rows.h"
#include "pixels/rows/packbits_rows.h"

namespace tif {
namespace {

// The first programs wrote the low bit first, so that their clear code looks like this.
bool StartsAsEarlyLZW(std::span<const uint8_t> packed) {
  // The clear code is 256 in 9 bits. Low bit first, that is a byte of 0 and then a lowest bit of
  // 1; high bit first it would begin with 0x80.
  return packed.size() >= 2 && packed[0] == 0 && packed[1] % 2 == 1;
}

}  // namespace

bool StripCoding::IsSupported() const {
  const bool isPredicted = predictor == Predictor::kFromLeft && (bits == 8 || bits == 16);
  switch (compression) {
    case Compression::kNone: return predictor == Predictor::kNone;
    case Compression::kCCITT: return predictor == Predictor::kNone && bits == 1 && samples == 1;
    case Compression::kLZW:
    case Compression::kPackBits: return predictor == Predictor::kNone || isPredicted;
  }
  // A compression from the file that the enum doesn't name ends up here.
  return false;
}

void StripDecoder::StartStrip() {
  lzw_.StartStrip();
  isAtStart_ = true;
}

int64_t StripDecoder::MostPackedBytes(int64_t plainBytes) const {
  constexpr int64_t kSlack = 1024;
  if (coding_.compression == Compression::kNone) return plainBytes;
  // Single pixels in turn are the costly case for CCITT: 6 bits for a white one and 3 for a black
  // one make 4.5 times the plain size, well below 8.
  return plainBytes * (coding_.compression == Compression::kCCITT ? 8 : 2) + kSlack;
}

size_t StripDecoder::DecodeTIFFStrip(std::span<const uint8_t> packed, std::span<uint8_t> to) {
  // Only the first helping is tested, since a later one starts amid the codes, where the same
  // bytes can be sound.
  if (std::exchange(isAtStart_, false) && coding_.compression == Compression::kLZW &&
      StartsAsEarlyLZW(packed))
    RaiseFailure(kErrTiffPacking);
  const LongPoint size{static_cast<int32_t>(std::ssize(to) / coding_.RowBytes()), coding_.columns};
  const std::optional<size_t> used = Unpack(packed, to, size);
  if (!used) RaiseFailure(kErrTiffBadValue);
  if (coding_.predictor == Predictor::kNone) return *used;

  const Plane samples{to.data(), coding_.RowBytes(), coding_.bits / 8};
  if (coding_.bits == 8) {
    rows::AccumulateRows(samples, size, coding_.samples);
  } else {
    // Offset of the high byte within a sample; the low byte has the other one.
    const int high = coding_.order == SampleOrder::kHighByteFirst ? 0 : 1;
    rows::AccumulateWordRows(samples.Shifted(high), samples.Shifted(1 - high), size, coding_.samples);
  }
  return *used;
}

std::optional<size_t> StripDecoder::Unpack(std::span<const uint8_t> packed, std::span<uint8_t> to,
                                           LongPoint size) {
  switch (coding_.compression) {
    case Compression::kCCITT: return DecodeCCITTRows(packed, {to.data(), coding_.RowBytes()}, size);
    case Compression::kLZW: return lzw_.DecodeLZW(packed, to);
    case Compression::kPackBits: return rows::UnpackBytes(packed, to);
    case Compression::kNone: break;
  }
  // The packed bytes may be more than needed: the rest belongs to the next helping.
  if (packed.size() < to.size()) RaiseFailure(kErrEndOfFile);
  std::copy_n(packed.begin(), to.size(), to.begin());
  return to.size();
}

}  // namespace tif
