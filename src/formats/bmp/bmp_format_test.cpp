/*
 * Tests the BMP format in two ways: on files that GraphicsMagick or the editor itself writes, and
 * on small files put together in memory. MadeFile builds a header and appends masks or a table and
 * the pixels, and SamplesOf lays a channel of the result out for comparison. The files on disk
 * show that modes and pixels agree with another program, the made ones reach rare codings and
 * failures.
 */
#include "codes/formats/raster.h"
#include "document/formats/format_list.h"
#include "document/testing/layered_documents.h"
#include "formats/bmp/bmp_codec.h"
#include "formats/testing/format_fixture.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "pixels/flat_buffer.h"
#include "testing/expect_failure.h"

namespace {

using BmpFormat = FormatFixture;
using Bytes = std::vector<uint8_t>;

struct MadeFile {
  // Rows come first, then columns. A negative number of rows means that the file begins at the
  // top.
  LongPoint size;
  int bits;
  int packing;
  // Masks for bit fields, or table entries with blue in the low byte. The table {0xFF} has pure
  // blue as its first entry, which keeps the picture indexed, so that the tests see bare indices.
  std::vector<int32_t> masksOrTable;
  Bytes pixels;

  Raster Read() const {
    Bytes file;
    TByteWriter writer(file, ByteOrder::kLittleEndian);
    writer.WriteText("BM");
    // With the two letters these 13 numbers make the 54 bytes of both headers. The count of
    // colours is left 0, which asks for a full table, but the offset of the pixels ends it after
    // the entries given here.
    writer.WriteLongArray(std::array{0, 0, 54 + 4 * int(masksOrTable.size()), 40, size.h, size.v,
                                     1 | bits << 16, packing, 0, 0, 0, 0, 0});
    writer.WriteLongArray(masksOrTable);
    writer.WriteBytes(pixels);
    TByteReader reader(file);
    return ReadBMP(reader);
  }
};

// Row after row from the top and without padding, whatever the order in the file.
Bytes SamplesOf(const Raster& raster, int slot) {
  Bytes samples(raster.Bounds().Height() * raster.Bounds().Width());
  LoadPlaneFromPixelBuffer(*raster.channels[slot], raster.Bounds(),
                           Plane{samples.data(), raster.Bounds().Width()});
  return samples;
}

TEST_F(BmpFormat, OpensWhatGraphicsMagickWrites) {
  // Neither side is a multiple of 4, so rows of 8 and 24 bits need padding at their end.
  PutSource({261, 259});
  const std::pair<std::string, ImageMode> kinds[] = {
      {"bmp:", ImageMode::kRGB},
      {"+matte bmp3:", ImageMode::kRGB},
      {"+matte bmp2:", ImageMode::kRGB},
      {"+matte -monochrome bmp3:", ImageMode::kBitmap},
      {"+matte -colors 16 bmp2:", ImageMode::kIndexed},
      {"+matte -colors 200 -compress None bmp3:", ImageMode::kIndexed},
      {"+matte -colors 200 -compress RLE bmp3:", ImageMode::kIndexed},
      {"+matte -colorspace gray -colors 200 bmp3:", ImageMode::kGreyscale},
  };
  for (const auto& [options, mode] : kinds) {
    Shell("gm convert source.pam +dither " + options + "a.bmp");
    const auto photo = Open("a.bmp");
    EXPECT_EQ(photo->Mode(), mode) << options;
    EXPECT_TRUE(HoldsPixelsOf("a.bmp", *photo)) << options;
  }
}

TEST_F(BmpFormat, ReadsTheRarerCodings) {
  // Samples are listed from the top row, though most of these files begin at the bottom. In the
  // runs of four bits, 3 and 0x12 give 1, 2, 1 and the literal adds 3, 4, 5 for the lowest row.
  // The next row moves 4 to the right, where a run of 9 is cut to the 2 pixels left. The end of
  // the picture leaves the top row 0.
  const struct {
    const char* name;
    MadeFile file;
    int slot;
    Bytes samples;
  } cases[] = {
      {"five bits each, from the top", {{-2, 1}, 16, 0, {}, {0xE0, 3, 0, 0, 0x20, 0, 0, 0}}, 1, {255, 8}},
      {"six bits of green", {{1, 2}, 16, 3, {0xF800, 0x7E0, 0x1F}, {0xE0, 7, 0, 4}}, 1, {255, 130}},
      {"ten bits each", {{1, 1}, 32, 3, {0x3FF00000, 0xFFC00, 0x3FF}, {0, 0, 0, 0x20}}, 0, {128}},
      {"an alpha mask",
       {{1, 1}, 32, 6, {0xFF00, 0xFF0000, -0x1000000, 0xFF}, {9, 1, 2, 3}},
       kTransparencySlot,
       {9}},
      {"runs of four bits: a run, a literal, a move, too long a run, and the end",
       {{3, 6}, 4, 2, {0xFF}, {3, 0x12, 0, 3, 0x34, 0x50, 0, 0, 0, 2, 4, 0, 9, 0x77, 0, 1}},
       0,
       {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 7, 7, 1, 2, 1, 3, 4, 5}},
      {"a move across rows", {{3, 2}, 8, 1, {0xFF}, {0, 2, 1, 2, 1, 9}}, 0, {0, 9, 0, 0, 0, 0}},
  };
  for (const auto& test : cases) EXPECT_EQ(SamplesOf(test.file.Read(), test.slot), test.samples) << test.name;

  // The same masks as in the case with an alpha, but its one alpha value is 0, so the picture has
  // to come out without transparency.
  const MadeFile unusedAlpha{{1, 1}, 32, 6, {0xFF00, 0xFF0000, -0x1000000, 0xFF}, {0, 1, 2, 3}};
  EXPECT_FALSE(unusedAlpha.Read().Transparency());
}

TEST_F(BmpFormat, SaysWhatIsWrong) {
  // INT32_MIN rows have no positive counterpart in 32 bits, so that case needs the height in 64.
  // The two pictures of 30000 by 30000 are within the limit of size and fail for want of bytes,
  // one with plain rows and one with runs.
  const std::pair<MadeFile, FailureCode> cases[] = {
      {{{1, 1}, 0, 4, {}, {}}, kErrBmpPacking},
      {{{1, 30001}, 24, 0, {}, {}}, kErrPictureTooLarge},
      {{{INT32_MIN, 1}, 24, 0, {}, {}}, kErrPictureTooLarge},
      {{{1, -1}, 24, 0, {}, {}}, kErrDamagedData},
      {{{30000, 30000}, 24, 0, {}, {1, 2, 3}}, kErrEndOfFile},
      {{{30000, 30000}, 8, 1, {0}, {0, 1}}, kErrEndOfFile},
  };
  for (const auto& test : cases) EXPECT_EQ(FailureCodeOf([&] { test.first.Read(); }), test.second);
}

TEST_F(BmpFormat, EveryModeComesBackWithItsResolution) {
  using enum ImageMode;
  for (const ChannelLayout& layout :
       {ChannelLayout{kBitmap, 1, 1}, {kGreyscale, 8, 1}, {kIndexed, 8, 1}, kRGBLayout}) {
    const auto photo = NewPictureInMode({261, 259}, layout);
    // This is about 5905.5 pixels per metre, and the header holds whole numbers, so the value is
    // rounded on its way through the file.
    photo->SetResolution(IntToFixed(150));
    Save(*photo, "a.bmp", FindFileFormatByName("BMP"));
    EXPECT_TRUE(HoldsPixelsOf("a.bmp", *photo));
    EXPECT_TRUE(AreDocumentsEqual(*Open("a.bmp"), *photo));
  }
}

TEST_F(BmpFormat, DamageIsSurvived) {
  PutSource({7, 9});
  // One file has plain rows and the other runs, so both ways of reading meet the damage.
  Shell("gm convert source.pam a.bmp; gm convert source.pam +matte -colors 20 -compress RLE bmp3:b.bmp");
  ExpectDamageIsSurvived("a.bmp", 0);
  ExpectDamageIsSurvived("b.bmp", 8);
}

}  // namespace
