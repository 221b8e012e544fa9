/*
 * Sends buffers through the stream and back, checking the pixels and the exact number of bytes,
 * then checks which failure a wrong size and a damaged row give. StreamOf produces the bytes that
 * both tests read.
 */
#include "pixels/pixel_stream.h"

#include <gtest/gtest.h>

#include "codes/pixels.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "pixels/testing/test_pixels.h"
#include "testing/expect_failure.h"

namespace {

std::vector<uint8_t> StreamOf(const TPixelBuffer& buffer) {
  std::vector<uint8_t> bytes;
  TByteWriter writer(bytes);
  WriteToStream(buffer, writer);
  return bytes;
}

TEST(PixelStream, GivesThePixelsBackAndPacksOnlyWhereThatSaves) {
  const PixelRule stripes = [](LongPoint at) { return uint8_t(at.v % 3 ? 255 : 0); };
  // Each size is 18 bytes of header, one flag per band, and the rows. Noise stays plain. A striped
  // row of 1000 equal bytes packs into 8 runs of 2 bytes, plus 2 for its length. The last case has
  // one row more than a band holds, hence two flags.
  const struct {
    LongRect bounds;
    int depth;
    PixelRule rule;
    size_t bytes;
  } cases[] = {
      {{-2, 5, 8, 45}, 8, Noise(1), 18 + 1 + 10 * 40},
      {{0, 0, 10, 40}, 16, Noise(2), 18 + 1 + 10 * 40 * 2},
      {{0, 0, 10, 1000}, 8, stripes, 18 + 1 + 10 * (2 + 16)},
      {{0, 0, 16385, 64}, 1, stripes, 18 + 2 + 16385 * (2 + 2)},
  };
  for (const auto& [bounds, depth, rule, bytes] : cases) {
    const std::vector<uint8_t> stream = StreamOf(*NewBufferOf(bounds, rule, depth));
    EXPECT_EQ(stream.size(), bytes);
    const PixelBufferRef copy = NewPixelBuffer(bounds, depth);
    TByteReader reader(stream);
    ReadFromStream(*copy, reader);
    EXPECT_TRUE(Shows(*copy, rule));
  }
}

TEST(PixelStream, RefusesAnotherSizeAndARowThatOverflows) {
  const PixelBufferRef buffer = NewConstantPixelBuffer({0, 0, 1, 20}, 8, 7);
  std::vector<uint8_t> stream = StreamOf(*buffer);
  const auto readInto = [&](TPixelBuffer& to) {
    TByteReader reader(stream);
    return FailureCodeOf([&] { ReadFromStream(to, reader); });
  };
  EXPECT_EQ(readInto(*NewPixelBuffer({0, 0, 1, 21})), kErrDamagedData);
  // The stream ends with the row's one run: a count, then the value 7. PackBits writes 20 copies
  // as -19; one less means 21 copies, which is a byte too many for the row.
  --stream[stream.size() - 2];
  EXPECT_EQ(readInto(*buffer), kErrBadPackedRow);
}

}  // namespace
