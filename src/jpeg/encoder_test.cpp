/*
 * Checks the encoder by encoding generated pictures and examining the result. Some tests look for
 * exact bytes in the file, while others decode it and bound the error against the source picture.
 * Where two coding modes must yield the same coefficients, their decoded pictures are compared for
 * equality, not for closeness. The last tests drive Encoder directly, without the Encode helper,
 * to see which failure code comes out of which call.
 */
#include "jpeg/encoder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <tbb/task_arena.h>

#include <algorithm>
#include <string>
#include <thread>

#include "core/failure.h"
#include "jpeg/encoding/huffman_tables.h"
#include "jpeg/quality.h"
#include "jpeg/testing/picture.h"
#include "jpeg/testing/reference_tools.h"
#include "testing/expect_failure.h"

namespace jpeg {
namespace {

using namespace std::string_literals;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

// Built from iterators, the string keeps its zero bytes. Expected strings need the `s` suffix for
// the same reason, as a plain literal would end at its first zero.
std::string TextOf(const std::vector<uint8_t>& bytes) {
  return {bytes.begin(), bytes.end()};
}

JPEGCompressParams Progressive(int script, int quality = 2) {
  return {.quality = quality, .codingMode = CodingMode::kProgressive, .scanScript = script};
}

// The numbers follow from the parameters: the densities 300 and 150 appear as 01 2C and 00 96, and
// the user's segment of two bytes has length 4 because the length counts itself.
TEST(Encoder, WritesItsSegmentsInOrder) {
  const JPEGCompressParams params{
      .quality = 3, .densityH = 300, .densityV = 150, .segments = {{kApp1, {7, 8}}}};
  const std::string file = TextOf(Encode(Picture(640, 480, 3), params));
  EXPECT_THAT(file, StartsWith("\xFF\xD8"
                               "\xFF\xE0\0\x10JFIF\0\1\2\1\x01\x2C\0\x96\0\0"
                               "\xFF\xE1\0\4\7\x08"
                               "\xFF\xFE\0\x27"
                               "File written by Orvek Marrowick\xA8 4.0\0"
                               "\xFF\xEE\0\x0EOrvek\0\x64\0\0\0\0\1"
                               "\xFF\xDB\0\x84\0\x0A\7\7"s));
  // The frame gives 480 rows (01 E0) before 640 columns (02 80). Its components are not
  // subsampled, so an MCU is 8 columns wide and the restart interval is 640 / 8 = 80 (00 50), one
  // row of MCUs.
  EXPECT_THAT(file, HasSubstr("\xFF\xC0\0\x11\x08\x01\xE0\x02\x80\3\1\x11\0\2\x11\1\3\x11\1"
                              "\xFF\xDD\0\4\0\x50"
                              "\xFF\xC4\x01\xA2\0\0\0\7\1"s));
  EXPECT_THAT(file, HasSubstr("\xFF\xDA\0\x0C\3\1\0\2\x11\3\x11\0\x3F\0"s));
  EXPECT_THAT(file, testing::EndsWith("\xFF\xD9"));
}

// A mark begins with the low byte of the segment's length. Without a scan directory that is 14: 2
// for the length, 5 for the signature, 6 for version and flags, and 1 for the transform. Three
// scans add 3 + 16 bytes and make it 33 (0x21); four add 3 + 21 and make it 38 (0x26).
TEST(Encoder, MarksTransformPrecisionAndScans) {
  const struct {
    int components;
    JPEGCompressParams params;
    std::string mark;
  } cases[] = {{1, {.quality = 8}, "\x0EOrvek\0\x64\0\0\0\0\0"s},
               {3, {.quality = 4}, "\x0EOrvek\0\x64\0\0\0\0\1"s},
               {3, {.quality = 5}, "\x0EOrvek\0\x64\x40\0\0\0\1"s},
               {3, Progressive(1), "\x21Orvek\0\x64\x80\0\0\0\1\3\0\x10\3\2\3\6\0"s},
               {4, Progressive(3), "\x26Orvek\0\x64\x80\0\0\0\2\3\0\x15\4\4\x08\x0D\x11\0"s}};
  for (const auto& [components, params, mark] : cases) {
    const std::string file = TextOf(Encode(Picture(8, 8, components), params));
    EXPECT_THAT(file, HasSubstr("\xFF\xEE\0"s + mark));
    EXPECT_EQ(file.find("JFIF") != std::string::npos, components != 4);
  }
}

// Compares one core and a single band with the default cores and bands of 48 rows, which leave a
// last band of 35. The odd width and height also exercise the columns and rows without a partner,
// and the parameters cover both the direct and the stored route.
TEST(Encoder, BytesDoNotDependOnCoresBandsOrTiles) {
  for (const int components : {1, 3, 4}) {
    const Picture photo = MakePhoto(333, 275, components);
    for (const auto& params : {JPEGCompressParams{.quality = 0},
                               {.quality = 2},
                               {.quality = 7},
                               {.optimise = true},
                               Progressive(3)}) {
      const auto alone =
          tbb::task_arena(1).execute([&] { return Encode(photo, params, {.bandRows = kMaxSide}); });
      EXPECT_EQ(Encode(photo, params, {48, 62}), alone);
    }
  }
}

TEST(Encoder, KeepsAllComponentsInEveryMode) {
  for (const int components : {1, 3, 4}) {
    const Picture photo = MakePhoto(77, 50, components);
    for (const int quality : {2, 8}) {
      const Picture decoded = Decode(Encode(photo, {.quality = quality}));
      EXPECT_LT(Compare(decoded, photo).rootMeanSquare, quality == 8 ? 1.5 : 8);
      // Progressive scans only split up the coefficients that a baseline file holds, so the
      // decoded picture must match exactly, not just closely.
      for (int script = 1; script <= 4; ++script) {
        EXPECT_EQ(Decode(Encode(photo, Progressive(script, quality))), decoded)
            << components << " components, quality " << quality << ", script " << script;
      }
    }
  }
}

// Cyan 0, magenta 255 and yellow 255 invert to red 255, 0, 0. Its luminance is 0.299 * 255, about
// 76, its Cb is 128 - 0.169 * 255, about 85, and its Cr of 255.5 is held at 255. K stays 40.
TEST(Encoder, TransformsTheInverseOfCmyAndKeepsK) {
  const Picture pixel = Picture::FromInterleaved(1, 1, 4, std::vector<uint8_t>{0, 255, 255, 40});
  auto file = Encode(pixel, {.quality = 8});
  // Say that there is no transform, to see the samples as they are stored: those of pure red.
  file[TextOf(file).find("Orvek\0"s) + 11] = 0;
  EXPECT_THAT(Decode(file).samples, testing::ElementsAre(76, 85, 255, 40));
}

// Visits the corners of the RGB cube, where rounding could push a value past its range. Corner 5
// is binary 101, so red and blue are 255 and green is 0.
TEST(Encoder, SaturatedColoursDoNotWrapAround) {
  for (const int quality : {2, 4, 8}) {
    for (int corner = 0; corner < 8; ++corner) {
      const auto level = [corner](int bit) { return static_cast<uint8_t>(corner >> bit & 1 ? 255 : 0); };
      const Picture pixel = Picture::FromInterleaved(1, 1, 3, std::vector{level(0), level(1), level(2)});
      EXPECT_LE(Compare(Decode(Encode(pixel, {.quality = quality})), pixel).largest, 3);
    }
  }
}

// The pattern has squares of two by two pixels, shifted by one against the block grid, whose
// strong high frequencies need symbols that the coarse preset lacks. The photo at the same quality
// needs none of them and must still get the preset.
TEST(Encoder, TakesCompleteTablesWhenThePresetLacksASymbol) {
  Picture squares(32, 32, 1);
  for (int row = 0; row < 32; ++row) {
    for (int column = 0; column < 32; ++column)
      squares.At(0, row, column) = ((row + 1) ^ (column + 1)) & 2 ? 255 : 0;
  }
  const std::string coarsePreset = "\x10\0\2\2\1\3\2\3\4\7\6\3\3\6\2\1\x35"s;

  const auto file = Encode(squares, {.quality = -2});
  EXPECT_THAT(TextOf(file), Not(HasSubstr(coarsePreset)));
  EXPECT_LT(Compare(Djpeg(file), squares).largest, 10);
  EXPECT_THAT(TextOf(Encode(MakePhoto(32, 32, 1), {.quality = -2})), HasSubstr(coarsePreset));
}

TEST(Encoder, CodesTheLargestValuesWithEveryTable) {
  // Black, white and half-and-half blocks.
  Picture blocks(32, 8, 3);
  for (size_t i = 0; i < blocks.samples.size(); ++i)
    blocks.samples[i] = i % 32 / 8 == 1 || i % 32 >= 28 ? 255 : 0;
  for (int quality = kLowestQuality; quality <= kHighestQuality; ++quality) {
    const Picture decoded = Decode(Encode(blocks, {.quality = quality}));
    EXPECT_LT(Compare(decoded, blocks).largest, 12) << quality;
    EXPECT_EQ(Decode(Encode(blocks, {.quality = quality, .optimise = true})), decoded) << quality;
    EXPECT_EQ(Decode(Encode(blocks, Progressive(1, quality))), decoded) << quality;
  }
}

// The picture has 256 * 138 = 35328 blocks, and only the last one is not flat. The run of blocks
// without AC coefficients thus exceeds 32767, the most that one end-of-band symbol can cover.
TEST(Encoder, EndsMoreBlocksThanOneSymbolCan) {
  Picture flat(2048, 1100, 1);
  flat.At(0, 1099, 2047) = 255;
  const auto file = Encode(flat, Progressive(2));
  const Picture expected = Decode(Encode(flat));
  EXPECT_EQ(Decode(file), expected);
  EXPECT_LE(Compare(Djpeg(file), expected).largest, 1);
}

// Counts that double from symbol to symbol make the tree a chain, whose longest code would have 40
// bits without the limit. The largest count belongs to i = 39, which is run 39 % 16 = 7 and size 1
// + 39 / 16 = 3, so that symbol comes first.
TEST(Encoder, LimitsOptimalCodesTo16Bits) {
  SymbolCounts counts{};
  for (int i = 0; i < 40; ++i) counts[SymbolOf(i % 16, 1 + i / 16)] = uint64_t{1} << i;
  const HuffmanSpec spec = OptimalTable(counts);
  ASSERT_EQ(spec.symbols.size(), 40u);
  EXPECT_EQ(spec.symbols.front(), SymbolOf(7, 3));
  int codes = 0;
  spec.ForEachCode([&](int, uint32_t code, int length) {
    // The code of all ones must stay unused at each length, as JPEG demands.
    EXPECT_LT(code, (1u << length) - 1);
    ++codes;
  });
  EXPECT_EQ(codes, 40);
}

TEST(Encoder, RefusesWhatItCannotWrite) {
  const auto ignore = [](std::span<const uint8_t>) {};
  const JPEGCompressParams refused[] = {
      {.columns = 0, .rows = 8},
      {.columns = 8, .rows = kMaxSide + 1},
      {.quality = kHighestQuality + 1, .columns = 8, .rows = 8},
      {.columns = 8, .rows = 8, .components = 2},
      {.columns = 8, .rows = 8, .codingMode = CodingMode::kProgressive, .scanScript = 5},
      {.columns = 8, .rows = 8, .segments = {{kApp1, std::vector<uint8_t>(Segment::kMaxSize + 1)}}}};
  for (const auto& params : refused)
    EXPECT_EQ(FailureCodeOf([&] { Encoder(params, ignore); }), kErrBadParameter);

  // One encoder serves for all these calls, since a refused band leaves the row count as it was.
  // After 32 of 40 rows only 8 remain, so 16 are too many, and Finish finds rows missing.
  const Picture photo = MakePhoto(20, 40);
  Encoder encoder({.columns = 20, .rows = 40}, ignore);
  EXPECT_EQ(FailureCodeOf([&] { encoder.WriteBand(photo.Tiles(0), 10); }), kErrBadParameter);
  EXPECT_EQ(FailureCodeOf([&] { encoder.WriteBand(photo.Tiles(0, 7), 16); }), kErrBadParameter);
  encoder.WriteBand(photo.Tiles(0), 32);
  EXPECT_EQ(FailureCodeOf([&] { encoder.WriteBand(photo.Tiles(32), 16); }), kErrBadParameter);
  EXPECT_EQ(FailureCodeOf([&] { encoder.Finish(); }), kErrProgramError);
}

TEST(Encoder, PassesOnFailuresOfSinkAndPoll) {
  const Picture photo = MakePhoto(64, 200);
  // Raises the given code only on the thread that made it. A call from a worker thread would raise
  // kErrProgramError instead and fail the expectation.
  const auto failWith = [caller = std::this_thread::get_id()](FailureCode code) {
    return [=](auto...) { RaiseFailure(std::this_thread::get_id() == caller ? code : kErrProgramError); };
  };
  Encoder direct({.columns = 64, .rows = 200}, failWith(kErrGeneral));
  EXPECT_EQ(FailureCodeOf([&] { direct.WriteBand(photo.Tiles(0), 200); }), kErrGeneral);

  Encoder optimising({.columns = 64, .rows = 200, .optimise = true}, failWith(kErrGeneral),
                     failWith(kErrUserCancelled));
  // Only stores blocks, so the failing sink is not reached yet. Finish polls before its first
  // batch of counting, so the poll's failure comes before the sink's.
  optimising.WriteBand(photo.Tiles(0), 200);
  EXPECT_EQ(FailureCodeOf([&] { optimising.Finish(); }), kErrUserCancelled);
}

}  // namespace
}  // namespace jpeg
