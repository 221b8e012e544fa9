#include "jpeg/decoder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <tbb/global_control.h>
#include <tbb/task_arena.h>

#include <future>
#include <optional>
#include <random>
#include <string>
#include <utility>

#include "codes/jpeg.h"
#include "core/failure.h"
#include "jpeg/testing/picture.h"
#include "jpeg/testing/reference_tools.h"
#include "testing/expect_failure.h"

namespace jpeg {
namespace {

using namespace std::string_literals;

// Files are put together from these pieces by hand.

std::string Seg(char marker, const std::string& data) {
  return "\xFF"s + marker + char((data.size() + 2) >> 8) + char(data.size() + 2) + data;
}

// Every symbol has a code of four bits, its place in the list.
std::string Huffman(char classAndNumber, const std::string& symbols) {
  return Seg('\xC4', classAndNumber + "\0\0\0"s + char(symbols.size()) + std::string(12, 0) + symbols);
}

std::string GreyFrame(char marker, const std::string& size = "\0\x08\0\x08"s) {
  return Seg(marker, "\x08" + size + "\1\1\x11\0"s);
}

std::string GreyScan(const std::string& band = "\0\x3F\0"s) {
  return Seg('\xDA', "\1\1\0"s + band);
}

std::string Mark(const std::string& rest) {
  return Seg('\xEE', "Orvek\0\x64\0\0\0\0"s + rest);
}

std::string Repeated(const std::string& piece, int count) {
  std::string all;
  while (count-- > 0) all += piece;
  return all;
}

const std::string kStart = "\xFF\xD8", kEnd = "\xFF\xD9";
const std::string kSteps = Seg('\xDB', '\0' + std::string(64, 8));
const std::string kCodes = Huffman(0, "\0\4"s) + Huffman(0x10, "\0\xF0\x01"s);
const std::string kTables = kStart + kSteps + kCodes;
const std::string kBaseline = kTables + GreyFrame('\xC0');
const std::string kColour = kTables + Seg('\xC0', "\x08\0\x08\0\x08\3\1\x11\0\2\x11\0\3\x11\0"s);
const std::string kProgressive = kTables + GreyFrame('\xC2');
const std::string kFlatBlock = "\0"s;  // no DC difference, end of block
const std::string kDcScan = GreyScan("\0\0\0"s) + "\x0F";

std::vector<uint8_t> BytesOf(const std::string& text) {
  return {text.begin(), text.end()};
}

TEST(Decoder, AcceptsWhatIsOddButClear) {
  const std::string image = GreyScan() + kFlatBlock + kEnd;
  const std::string wideSteps = Seg('\xDB', '\x11' + std::string(128, 1) + '\0' + std::string(64, 1));
  const std::string files[] = {
      kBaseline + image, kBaseline + GreyScan() + kFlatBlock, "junk" + kBaseline + "junk\xFF\xFF" + image,
      kBaseline + Seg('\xDD', "\0\0spare"s) + image,
      kBaseline + "\xFF\0"s + kSteps + "\xFF\xFF\0junk"s + image,
      // Only the first codes of these are used.
      kBaseline + Huffman(0, "\0\x0C\x10"s) + Huffman(0x10, "\0\x0B\x10"s) + image,
      kProgressive + kDcScan + Seg('\xDC', "\0\x08"s) + GreyScan("\1\x3F\0"s) + kFlatBlock + kEnd,
      kBaseline + GreyScan("\5\xC8\x37") + kFlatBlock + kEnd,
      kStart + wideSteps + kCodes + GreyFrame('\xC1') + image,
      kBaseline + Mark("\1\0\x09\0\2..\3\0\6\1\0\0\0\0\0"s) + image,
      kTables + Huffman(0x13, "\x10") + GreyFrame('\xC2') + kDcScan + kEnd,
      kTables + GreyFrame('\xC0', "\0\x08\0\x10"s) + Seg('\xDD', "\0\1"s) + GreyScan() + "\0\xFF\xFF\xD5\0"s};
  for (const std::string& file : files) {
    SCOPED_TRACE(&file - files);
    EXPECT_THAT(Decode(BytesOf(file)).samples, testing::Each(128));
  }
}

TEST(Decoder, NamesWhatIsWrong) {
  const auto frame = [](const std::string& data) { return kTables + Seg('\xC0', data); };
  const struct {
    std::string file;
    FailureCode code;
  } cases[] = {
      {"", kErrJpegCutShort},
      {kStart + "\xFF\xE1\0\1"s, kErrJpegCutShort},
      {kStart + Seg('\xC0', "\x08\0\x08"s) + kSteps, kErrJpegCutShort},
      {kSteps + kStart, kErrJpegNoStartMarker},
      {kStart + kStart, kErrJpegSecondStart},
      {kBaseline + GreyFrame('\xC0'), kErrJpegSecondStart},
      {kBaseline + "\xFF\xD0", kErrJpegBadMarker},
      {kBaseline + kEnd, kErrJpegUnreadable},
      {kTables + GreyFrame('\xC3'), kErrJpegLossless},
      {kTables + GreyFrame('\xC5'), kErrJpegDifferential},
      {kTables + GreyFrame('\xC9'), kErrJpegArithmetic},

      {frame("\x0C\0\x08\0\x08\1\1\x11\0"s), kErrJpegPrecision},
      {frame("\x08\0\0\0\x08\1\1\x11\0"s), kErrJpegNoRows},
      {frame("\x08\0\x08\0\0\1\1\x11\0"s), kErrJpegNoColumns},
      {frame("\x08\0\x08\0\x08\5"s), kErrJpegComponentCount},
      {frame("\x08\0\x08\0\x08\2\1\x11\0\2\x11\0"s), kErrJpegUnreadable},
      {frame("\x08\0\x08\0\x08\1\1\x51\0"s), kErrJpegUnreadable},
      {frame("\x08\0\x08\x75\x31\1\1\x11\0"s), kErrJpegUnreadable},
      {frame("\x08\0\x08\0\x08\1\1\x11\2"s) + GreyScan(), kErrJpegUndefinedQuantisers},

      {kStart + Seg('\xDB', std::string(65, 0)), kErrJpegZeroQuantiser},
      {kStart + Seg('\xDB', std::string(65, 4)), kErrJpegQuantiserTableNumber},
      {kStart + Huffman(4, "\1"), kErrJpegHuffmanTableNumber},
      {kBaseline + Huffman(2, "\1"), kErrJpegBaselineTableNumber},
      {kStart + Huffman(2, "\1") + GreyFrame('\xC0'), kErrJpegBaselineTableNumber},
      {kStart + Seg('\xDC', "\0\x08"s) + kSteps, kErrJpegBadMarker},
      {kStart + Huffman(0x10, std::string(16, 1)), kErrJpegUnreadable},

      {Mark("\1") + kStart, kErrJpegMisplacedTransform},
      {kStart + Mark("\1\3\0\5\x21...."s), kErrJpegLongScanDirectory},
      {kStart + Mark("\1\4\0\x09.."s), kErrJpegUnreadable},
      {kBaseline + Mark("\2") + GreyScan() + kFlatBlock, kErrJpegUnreadable},

      {kTables + GreyScan(), kErrJpegMissingTables},
      {kBaseline + Seg('\xDA', "\1\1\x01\0\x3F\0"s), kErrJpegMissingTables},
      {kBaseline + Seg('\xDA', "\2"), kErrJpegScanComponentCount},
      {kBaseline + Seg('\xDA', "\1\7\0\0\x3F\0"s), kErrJpegUnknownComponent},
      {kColour + Seg('\xDA', "\2\1\0\1\0\0\x3F\0"s), kErrJpegUnknownComponent},
      {kColour + GreyScan() + kFlatBlock + kEnd, kErrJpegUnreadable},
      {kProgressive + GreyScan("\5\4\0"s), kErrJpegBadBand},
      {kProgressive + GreyScan("\5\x40\0"s), kErrJpegBadBand},
      {kProgressive + GreyScan("\0\5\0"s), kErrJpegMixedBand},
      {kProgressive + GreyScan("\1\5\x0C"), kErrJpegBadRefinement},
      {kProgressive + GreyScan("\1\5\x22"), kErrJpegBadRefinement},
      {kProgressive + Repeated(kDcScan, 100) + kEnd, kErrJpegBadRefinement},
      {kProgressive + kDcScan + kSteps, kErrJpegLateQuantisers},
      {kTables + Seg('\xC2', "\x08\0\x08\0\x08\3\1\x11\0\2\x11\0\3\x11\0"s) +
           Seg('\xDA', "\2\1\0\2\0\1\5\0"s),
       kErrJpegInterleavedBand},

      {kBaseline + GreyScan() + "\x02", kErrJpegCutShort},
      {kBaseline + GreyScan() + "\x02\xFF\xD0", kErrJpegBadMarker},
      {kBaseline + GreyScan() + "\x0E...." + kEnd, kErrJpegUnreadable},  // no such code
      {kBaseline + Huffman(0, "\x0C") + GreyScan() + "\0...."s + kEnd, kErrJpegUnreadable},
      {kBaseline + Huffman(0x10, "\x0B") + GreyScan() + "\0...."s + kEnd, kErrJpegUnreadable},
      {kBaseline + Huffman(0x10, "\x10") + GreyScan() + "\0...."s + kEnd, kErrJpegUnreadable},
      {kBaseline + GreyScan() + "\x01\x11\x11...." + kEnd, kErrJpegUnreadable},  // 64 zeros
  };
  for (const auto& each : cases) {
    EXPECT_EQ(FailureCodeOf([&] { Decode(BytesOf(each.file)); }), each.code) << "case " << &each - cases;
  }
}

TEST(Decoder, RefusesAClaimedSizeBeforeAllocating) {
  const auto file = BytesOf(kTables + GreyFrame('\xC2', "\x75\x30\x75\x30") + kDcScan + kEnd);
  EXPECT_EQ(ReadHeader(file).info.rows, kMaxSide);
  EXPECT_EQ(FailureCodeOf([&] { Decoder decoder(file); }), kErrJpegCutShort);
}

TEST(Decoder, NoticesEveryCut) {
  for (const CodingMode mode : {CodingMode::kBaseline, CodingMode::kProgressive}) {
    const auto file = Encode(MakePhoto(24, 40), {.codingMode = mode, .scanScript = 3});
    const size_t needed = file.size() - (mode == CodingMode::kBaseline ? kEnd.size() : 0);
    for (size_t size = 0; size < needed; ++size) {
      const std::vector<uint8_t> cut(file.begin(), file.begin() + size);
      ASSERT_EQ(FailureCodeOf([&] { Decode(cut); }), kErrJpegCutShort) << size << " bytes";
    }
  }
}

TEST(Decoder, StretchesSamplesByUnevenFactors) {
  // One MCU of 24 x 24 pixels, untransformed: the second component has 2 x 2 blocks, the last three brighter.
  const std::string file =
      kTables + Mark("\0"s) + Seg('\xC0', "\x08\0\x18\0\x18\3\1\x33\0\2\x22\0\3\x11\0"s) +
      Seg('\xDA', "\3\1\0\2\0\3\0\0\x3F\0"s) + std::string(10, 0) + "\x18\0\0\0\x0F"s + kEnd;
  const Picture picture = Decode(BytesOf(file), Scale::kFull, {5, 10});
  for (int row = 0; row < 24; ++row) {
    for (int column = 0; column < 24; ++column) {
      ASSERT_EQ(picture.At(1, row, column), row < 12 && column < 12 ? 128 : 136) << row << ", " << column;
    }
  }
  EXPECT_EQ(ReadHeader(BytesOf(file)).info.codingMode, CodingMode::kExtended);
}

TEST(Decoder, HandsOutHeaderAndSegments) {
  const Segment exif{kApp1, {1, 2, 3}}, foreign{kApp14, BytesOf("Other\0\x64\0\0\0\0\0"s)};
  const auto file =
      Encode(MakePhoto(30, 20, 4), {.codingMode = CodingMode::kProgressive, .segments = {exif, foreign}});
  const Header header = ReadHeader(file);
  EXPECT_THAT(header.info, testing::FieldsAre(30, 20, 4, ColourKind::kCmyk, CodingMode::kProgressive));
  EXPECT_TRUE(header.subsampled);
  EXPECT_THAT(header.segments,
              testing::ElementsAre(exif, foreign, testing::Field(&Segment::marker, kComment)));
  ASSERT_EQ(header.quantisation.size(), 4u);
  EXPECT_EQ(header.quantisation[3], header.quantisation[0]);
  EXPECT_NE(header.quantisation[1], header.quantisation[0]);
}

TEST(Decoder, PixelsDoNotDependOnCoresBandsTilesOrNeighbours) {
  for (const std::string mode :
       {"", "-sample 3x3,1x1,1x1 -grayscale", "-sample 1x3", "-progressive -sample 4x1"}) {
    const auto file = Cjpeg(MakePhoto(301, 1100), mode);
    for (const Scale scale : {Scale::kFull, Scale::kEighth}) {
      const Picture alone =
          tbb::task_arena(1).execute([&] { return Decode(file, scale, {.bandRows = kMaxSide}); });
      auto meanwhile = std::async(std::launch::async, [&] { return Decode(file, scale, {256, 256}); });
      EXPECT_EQ(Decode(file, scale, {37, 22}), alone) << mode;
      EXPECT_EQ(meanwhile.get(), alone) << mode;
    }
  }
}

TEST(Decoder, AnyNumberOfThreadsGivesTheSamePixels) {
  const tbb::global_control manyThreads(tbb::global_control::max_allowed_parallelism, 64);
  const Picture photo = MakePhoto(601, 700);
  for (const std::string mode : {"-sample 1x1", "-restart 20B", "-rgb"}) {
    const auto file = Cjpeg(photo, "-quality 100 " + mode);
    const auto decodeWith = [&](int threads) {
      return tbb::task_arena(threads).execute([&] { return Decode(file); });
    };
    ASSERT_GT(file.size(), 200'000u);  // or it would be read as with one
    const Picture expected = decodeWith(1);
    EXPECT_TRUE(decodeWith(4) == expected) << mode;
    EXPECT_TRUE(decodeWith(64) == expected) << mode;
  }
}

TEST(Decoder, FindingTheRowsFirstChangesNoOutcome) {
  const Picture photo = MakePhoto(301, 1100);
  std::minstd_rand random;
  for (const std::string mode :
       {"", "-quality 98 -sample 1x1 -optimize", "-restart 20B", "-rgb", "-grayscale"}) {
    const auto sound = Cjpeg(photo, mode);
    for (int round = 0; round < 6; ++round) {
      SCOPED_TRACE(mode + ", round " + std::to_string(round));
      auto file = sound;
      const size_t place = file.size() / 20 + random() % (file.size() * 19 / 20);
      if (round > 0) file[place] = round % 4 == 0 ? 0xFF : random();
      const auto decode = [&](int cores) {
        Picture picture(301, 1100, ReadHeader(file).info.components);
        const auto failure = tbb::task_arena(cores).execute([&] {
          return Protect([&] {
            Decoder decoder(file);
            if (cores > 1) decoder.Prepare();
            DecodeInto(decoder, picture);
          });
        });
        return std::pair<int, Picture>(failure ? failure->code : 0, failure ? photo : picture);
      };
      ASSERT_TRUE(decode(8) == decode(1));
    }
  }
}

TEST(Decoder, CanBeAbandonedAndStaysFailed) {
  const Picture photo = MakePhoto(64, 1000);
  Picture picture(64, 1000, 3);
  auto file = Encode(photo);
  file.resize(file.size() - 100);
  Decoder(file).ReadBand(picture.Tiles(0), 700);  // goes away while the damage is being read ahead

  Decoder damaged(file);
  EXPECT_EQ(FailureCodeOf([&] { DecodeInto(damaged, picture); }), kErrJpegCutShort);
  EXPECT_EQ(FailureCodeOf([&] { damaged.ReadBand(picture.Tiles(0), 1); }), kErrJpegCutShort);

  const auto progressive = Encode(photo, {.codingMode = CodingMode::kProgressive});
  Decoder cancelled(progressive, Scale::kFull, [polls = 0]() mutable {
    if (++polls == 3) RaiseFailure(kErrUserCancelled);
  });
  EXPECT_EQ(FailureCodeOf([&] { DecodeInto(cancelled, picture); }), kErrUserCancelled);
}

}  // namespace
}  // namespace jpeg
