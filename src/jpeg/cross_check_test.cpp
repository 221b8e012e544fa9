// Our files through libjpeg's tools, and theirs through our decoder.

#include <gtest/gtest.h>

#include <fstream>
#include <string>

#include "codes/jpeg.h"
#include "jpeg/common/block.h"
#include "jpeg/quality.h"
#include "jpeg/testing/picture.h"
#include "jpeg/testing/reference_tools.h"
#include "testing/expect_failure.h"
#include "testing/temporary_folder.h"

namespace jpeg {
namespace {

// Two transforms may differ by a level, and colour conversion nearly triples that.
constexpr int kTolerance = 3;

class CrossCheck : public testing::Test {
protected:
  std::string FileWith(const std::string& name, const std::string& text) {
    std::ofstream(folder_ / name) << text;
    return "'" + (folder_ / name).string() + "'";
  }

  // The options that give cjpeg our sampling and one of our two kinds of steps.
  std::string OptionsLike(int quality, QuantisationTable Quantisers::*steps) {
    std::string text;
    for (const TableKind kind : {TableKind::kLuminance, TableKind::kChroma}) {
      const QuantisationTable zigzag = QuantisersFor(quality, kind, 1, 1).*steps;
      QuantisationTable natural;
      for (int k = 0; k < kBlockSize; ++k) natural[kNaturalIndex[k]] = zigzag[k];
      for (const int step : natural) text += std::to_string(step) + " ";
    }
    const std::string sampling = LevelOfQuality(quality).subsample ? "2x2" : "1x1";
    return "-sample " + sampling + " -qslots 0,1,1 -qtables " + FileWith("tables", text);
  }

  static void ExpectSameAsDjpeg(const std::vector<uint8_t>& file) {
    const Picture ours = Decode(file);
    EXPECT_LE(Compare(ours, Djpeg(file)).largest, kTolerance);

    Decoder prepared(file);
    prepared.Prepare();
    Picture again(ours.columns, ours.rows, ours.components);
    DecodeInto(prepared, again, {.bandRows = 100});
    EXPECT_TRUE(again == ours);
  }

private:
  TemporaryFolder folder_;
};

TEST_F(CrossCheck, DecodesWhatCjpegWrites) {
  const std::string separate = "-scans " + FileWith("separate", "0; 1; 2;");
  const std::string paired = "-scans " + FileWith("paired", "1 2; 0;");
  const std::string bitByBit = "-scans " + FileWith("bits", R"(
      0: 0 0 0 3;  1 2: 0 0 0 1;  0: 0 0 3 2;  0: 0 0 2 1;  0 1 2: 0 0 1 0;
      0: 1 1 0 0;  0: 2 40 0 3;  0: 41 63 0 3;  0: 2 63 3 2;  0: 2 63 2 1;  0: 2 9 1 0;  0: 10 63 1 0;
      1: 1 63 0 0;  2: 1 63 0 0;)");
  const std::string modes[] = {"",
                               "-quality 100",
                               "-quality 3",
                               "-quality 3 -baseline",
                               "-optimize",
                               "-grayscale",
                               "-grayscale -sample 2x2",
                               "-grayscale -progressive",
                               "-rgb",
                               "-rgb -sample 2x1",
                               "-rgb -progressive",
                               "-progressive",
                               "-progressive -quality 100 -sample 1x1",
                               "-progressive -restart 3B",
                               "-restart 1",
                               "-restart 1B",
                               "-sample 1x1",
                               "-sample 2x1",
                               "-sample 1x2",
                               "-sample 4x1",
                               "-sample 1x4",
                               "-sample 4x2",
                               "-sample 3x2",
                               "-sample 2x3 -progressive",
                               "-sample 2x2,2x1,1x2",
                               "-sample 1x1,2x2,1x1",
                               separate,
                               separate + " -restart 2B",
                               separate + " -sample 4x4,2x2,1x1",
                               paired + " -optimize",
                               bitByBit};
  for (const Picture& picture : {MakePhoto(203, 301), MakeNoise(67, 45), MakePhoto(1, 1)}) {
    for (const std::string& mode : modes) {
      SCOPED_TRACE(mode + ", width " + std::to_string(picture.columns));
      ExpectSameAsDjpeg(Cjpeg(picture, mode));
    }
  }
}

TEST_F(CrossCheck, DecodesWhatJpegtranWrites) {
  const auto file = Cjpeg(MakePhoto(150, 99), "-sample 2x1 -quality 90");
  for (const std::string mode :
       {"-rotate 90", "-rotate 180 -trim", "-flip horizontal", "-transpose -progressive",
        "-transverse -optimize", "-grayscale", "-crop 40x30+16+8", "-restart 5B"}) {
    SCOPED_TRACE(mode);
    ExpectSameAsDjpeg(Jpegtran(file, mode));
  }
  for (const std::string mode : {"-arithmetic", "-arithmetic -progressive"}) {
    EXPECT_EQ(FailureCodeOf([&] { Decode(Jpegtran(file, mode)); }), kErrJpegArithmetic);
  }
}

TEST_F(CrossCheck, DecodesRgbThatOnlyAnotherProgramsMarkTells) {
  auto file = Cjpeg(MakePhoto(150, 99), "-rgb");
  for (int id = 0; const char name : {'R', 'G', 'B'}) {
    ++id;
    for (const uint8_t follower : {0x11, 0x00}) {  // in the frame, and in the scan
      const auto place = std::ranges::search(file, std::array<uint8_t, 2>{uint8_t(name), follower}).begin();
      ASSERT_NE(place, file.end());
      *place = uint8_t(id);
    }
  }
  ExpectSameAsDjpeg(file);
}

TEST_F(CrossCheck, PreviewIsTheAverageOfEachBlock) {
  for (const std::string mode : {"", "-progressive -restart 1", "-grayscale"}) {
    SCOPED_TRACE(mode);
    const auto file = Cjpeg(MakePhoto(203, 601), "-sample 1x1 " + mode);
    EXPECT_LE(Compare(Decode(file, Scale::kEighth), Djpeg(file, "-scale 1/8")).largest, kTolerance);
  }
}

TEST_F(CrossCheck, DjpegReadsEveryModeWeWrite) {
  for (const int components : {1, 3}) {
    for (const Picture& picture : {MakePhoto(99, 147, components), MakeNoise(40, 24, components)}) {
      for (const int quality : {-2, 2, 3, 8}) {
        SCOPED_TRACE(testing::Message() << components << " components, quality " << quality);
        ExpectSameAsDjpeg(Encode(picture, {.quality = quality}));
        const Picture expected = Djpeg(Encode(picture, {.quality = quality}));
        EXPECT_EQ(Djpeg(Encode(picture, {.quality = quality, .optimise = true})), expected);
        EXPECT_EQ(Djpeg(Encode(picture, {.quality = quality, .codingMode = CodingMode::kExtended})),
                  expected);
        for (int script = 1; script <= 4; ++script) {
          const JPEGCompressParams params{
              .quality = quality, .codingMode = CodingMode::kProgressive, .scanScript = script};
          EXPECT_EQ(Djpeg(Encode(picture, params)), expected) << "script " << script;
        }
      }
    }
  }
}

// djpeg does not know our mark for YCCK, so it can only vouch that all modes hold the same samples.
TEST_F(CrossCheck, DjpegReadsFourComponents) {
  const Picture picture = MakePhoto(51, 37, 4);
  for (const int quality : {2, 6}) {
    const Picture expected = Djpeg(Encode(picture, {.quality = quality}));
    for (int script = 1; script <= 4; ++script) {
      const JPEGCompressParams params{
          .quality = quality, .codingMode = CodingMode::kProgressive, .scanScript = script};
      EXPECT_EQ(Djpeg(Encode(picture, params)), expected) << "script " << script;
    }
  }
}

// Without a mark, every program takes four components for inks as they are.
TEST_F(CrossCheck, PlainInksAreWhatOthersExpect) {
  const Picture picture = MakePhoto(51, 37, 4);
  for (const CodingMode mode : {CodingMode::kBaseline, CodingMode::kProgressive}) {
    const std::vector<uint8_t> file = Encode(picture, {.quality = 8, .plainInks = true, .codingMode = mode});
    EXPECT_LE(Compare(Decode(file), picture).largest, 8);
    const Picture onScreen = Djpeg(file);
    for (int color = 0; color < 3; ++color)
      EXPECT_NEAR(onScreen.At(color, 20, 30), picture.At(color, 20, 30) * picture.At(3, 20, 30) / 255, 8);
    EXPECT_EQ(std::ranges::count(ReadHeader(file).segments, kApp14, &Segment::marker), 0);
  }
}

class CrossCheckOfQuality : public CrossCheck, public testing::WithParamInterface<int> {};

TEST_P(CrossCheckOfQuality, IsAsFaithfulAsCjpeg) {
  const int quality = GetParam();
  const Picture photo = MakePhoto(320, 240);
  const auto errorOf = [&](const auto& file) { return Compare(Djpeg(file), photo).rootMeanSquare; };
  const double ours = errorOf(Encode(photo, {.quality = quality}));
  const double coarse = errorOf(Cjpeg(photo, OptionsLike(quality, &Quantisers::deadZone)));
  const double fine = errorOf(Cjpeg(photo, OptionsLike(quality, &Quantisers::written)));
  EXPECT_LE(ours, coarse);
  // From quality 6 on the two are nearly the same. Below it the dead zone trades some detail for size.
  EXPECT_LE(ours, (quality >= 6 ? 1 : 1.15) * fine);
}

TEST_P(CrossCheckOfQuality, SmallSizesAreAsFaithfulAsCjpeg) {
  const int quality = GetParam();
  const std::string options = OptionsLike(quality, &Quantisers::deadZone);
  double ours = 0, theirs = 0;
  for (int columns = 1; columns <= 17; ++columns) {
    for (int rows = 1; rows <= 17; ++rows) {
      SCOPED_TRACE(testing::Message() << columns << " x " << rows);
      const Picture photo = MakePhoto(columns, rows);
      const auto file = Encode(photo, {.quality = quality});
      const Picture seen = Djpeg(file);
      EXPECT_LE(Compare(Decode(file), seen).largest, kTolerance);
      // A sample of the sizes will do for the comparison; starting programs is what takes the time here.
      if ((columns + 2 * rows + quality) % 5 != 0) continue;
      ours += Compare(seen, photo).rootMeanSquare;
      theirs += Compare(Decode(Cjpeg(photo, options)), photo).rootMeanSquare;
    }
  }
  EXPECT_LE(ours, theirs);
}

INSTANTIATE_TEST_SUITE_P(All, CrossCheckOfQuality, testing::Range(kLowestQuality, kHighestQuality + 1));

}  // namespace
}  // namespace jpeg
