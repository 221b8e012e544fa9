/*
 * Checks the PICT format in both directions, with GraphicsMagick as the second opinion. Whole
 * files go through Open and Save of the fixture, while pictures that our writer does not make are
 * put together from 16-bit words and handed straight to ReadPICT. The numbers that are compared
 * follow from the layout of the records, so a change to the writer's header moves some of them.
 */
#include "formats/pict/pict_format.h"

#include "codes/formats/pict.h"
#include "document/testing/layered_documents.h"
#include "formats/testing/format_fixture.h"
#include "foundation/files/file_replacement.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "foundation/testing/recorded_alerts.h"
#include "testing/expect_failure.h"
#include "testing/printers.h"

namespace {

using PictFormat = FormatFixture;
using Words = std::vector<int>;

// Of version 2, without the extended header.
void ReadMadePicture(TImageDocument& document, LongPoint size, std::initializer_list<Words> opcodes) {
  std::vector<uint8_t> bytes;
  TByteWriter writer(bytes);
  // A size of 0, the frame from 0, 0 to the given size, then the version opcode with its word. The
  // size may stay 0 because the reader skips it.
  for (const int word : {0, 0, 0, size.v, size.h, 0x11, 0x02FF}) writer.WriteShort(uint16_t(word));
  for (const Words& words : opcodes) {
    for (const int word : words) writer.WriteShort(uint16_t(word));
  }
  writer.WriteShort(0xFF);
  TByteReader reader(bytes);
  ReadPICT(document, reader);
}

// Two rows of 16 bits, at twice the resolution of the frame.
Words BitmapBand(int top, int bits) {
  return {0x90, 2, 0, 0, 2, 16, 0, 0, 2, 16, top, 0, top + 1, 8, 0, bits, bits};
}

// One row of two pixels of 32 bits in three components. The high bit in the row bytes marks a
// pixel map, and the six added words are the rest of its record. Source, destination and mode 0
// follow, then the pixels.
Words DirectRow(int rowBytes, int packType, const Words& pixels) {
  Words words = {0x9A, 0, 255, 0x8000 | rowBytes, 0, 0, 1, 2, 0, packType, 0, 0, 0, 72, 0, 72, 16, 32, 3, 8};
  words.resize(words.size() + 6);
  words.insert(words.end(), {0, 0, 1, 2, 0, 0, 1, 2, 0});
  words.insert(words.end(), pixels.begin(), pixels.end());
  return words;
}

TEST_F(PictFormat, OpensWhatGraphicsMagickWrites) {
  const std::pair<std::string, ChannelLayout> kinds[] = {
      {"", {ImageMode::kRGB, 8, 4}},
      {"+matte", kRGBLayout},
      {"+matte -colors 100", {ImageMode::kIndexed, 8, 1}},
      {"+matte -colorspace gray -colors 100", {ImageMode::kGreyscale, 8, 1}},
  };
  // The widths lie around the place where the packed count grows to two bytes. In the reader that
  // is in doubt for rows of 201 to 269 bytes: 220 pixels of one byte fall into it, as do 60 and 65
  // pixels of four bytes, with 240 and 260.
  for (const LongPoint size : {LongPoint{9, 21}, {9, 60}, {9, 65}, {9, 220}, {40, 301}}) {
    PutSource(size);
    for (const auto& [options, layout] : kinds) {
      // By way of a file whose table has 8 bits, since a finer one may be rounded either way.
      const std::string between = layout.mode == ImageMode::kRGB ? " a.pam" : " a.gif";
      Shell("gm convert source.pam +dither " + options + between + " && gm convert" + between + " a.pict");
      const auto photo = Open("a.pict");
      EXPECT_EQ(photo->ImageData()->Layout(), layout) << options;
      EXPECT_TRUE(HoldsPixelsOf("a.pict", *photo, Alpha::kIgnored)) << options;
    }
  }
}

TEST_F(PictFormat, OursComeBackAndOpenElsewhere) {
  using enum ImageMode;
  for (const ChannelLayout& layout :
       {ChannelLayout{kBitmap, 1, 1}, {kGreyscale, 8, 1}, {kIndexed, 8, 1}, kRGBLayout, {kRGB, 8, 4}}) {
    // Rows that are not packed, and such with short and with long counts.
    for (const auto& [width, resolution] : {std::pair{1, 72}, {40, 72}, {301, 72}, {301, 300}}) {
      SCOPED_TRACE(testing::Message() << int(layout.mode) << ", " << layout.channelCount << " channels, "
                                      << width << " at " << resolution);
      const auto photo = NewPictureInMode({30, width}, layout);
      // At 72 the frame in points equals the bounds in pixels, so a bitmap is written as version
      // 1. At 300 the frame of 30 by 301 pixels is 7 by 72 points, which takes version 2 and its
      // header with the resolution.
      photo->SetResolution(IntToFixed(resolution));
      Save(*photo, "a.pct");
      const auto again = Open("a.pct");
      EXPECT_EQ(again->Resolution(), photo->Resolution());
      EXPECT_TRUE(AreDocumentsEqual(*again, *photo));
      // GraphicsMagick leaves plain bitmaps black, and stumbles over rows that are not packed.
      if (layout.mode == kBitmap || width == 1) continue;
      EXPECT_TRUE(HoldsPixelsOf("a.pct", *photo, Alpha::kIgnored));
    }
  }
}

TEST_F(PictFormat, ABitmapIsOfVersion1WithBlackSet) {
  const auto photo = NewNoiseDocument({1, 8}, 1, {ImageMode::kBitmap, 1, 1});
  photo->FillChannels();
  // Three set pixels are the three highest bits of the first byte, 0xE0.
  photo->GetChannelRef(0)->FillRect({0, 0, 1, 3}, 255);
  Save(*photo, "a.pct");
  const std::vector<uint8_t> file = BytesOfFile(folder / "a.pct");
  // The size of 84 is made of 12 bytes up to the version, 27 for the comment, 11 for the clip, 29
  // for the record of the bitmap, 4 for its row and 1 for the end.
  EXPECT_EQ(std::vector(file.begin() + 512, file.begin() + 524),
            (std::vector<uint8_t>{0, 84, 0, 0, 0, 0, 0, 1, 0, 8, 0x11, 1}));
  // The row takes 4 bytes for its 8 pixels and is not packed, so no count stands before it.
  EXPECT_EQ(std::vector(file.end() - 5, file.end()), (std::vector<uint8_t>{0xE0, 0, 0, 0, 0xFF}));
}

// GraphicsMagick unpacks the rows of a plain bitmap but paints only pixel maps, so it is given the same rows
// behind the record of one.
TEST_F(PictFormat, TheRowsOfABitmapAreReadElsewhere) {
  for (const int width : {40, 301, 2100}) {
    const auto photo = NewPictureInMode({9, width}, {ImageMode::kBitmap, 1, 1});
    // Makes the frame differ from the bounds, which forces version 2. The place below holds for
    // that version only.
    photo->SetResolution(IntToFixed(300));
    Save(*photo, "a.pct");
    std::vector<uint8_t> file = BytesOfFile(folder / "a.pct"), record;
    // Behind the 512 bytes come 14 up to the version, 26 for the header, 28 for the comment, 12
    // for the clip and 2 for the opcode, which makes 594. The row bytes take 2 more and the bounds
    // 8.
    constexpr int kPlaceOfRowBytes = 594, kEndOfBounds = kPlaceOfRowBytes + 10;
    TByteWriter writer(record);
    // The first words are the rest of a pixel map with one component of one bit. The others are
    // its colour table of two entries, 0 as white and 1 as black, in the sense that a plain bitmap
    // has.
    for (const Words& words : {Words{0, 0, 0, 0, 300, 0, 300, 0, 0, 1, 1, 1, 0, 0, 0, 0, 0, 0},
                               {0, 0, 0, 1, 0, 0xFFFF, 0xFFFF, 0xFFFF, 1, 0, 0, 0}}) {
      for (const int word : words) writer.WriteShort(uint16_t(word));
    }
    // The high bit of the row bytes tells a pixel map from a bitmap.
    file[kPlaceOfRowBytes] |= 0x80;
    file.insert(file.begin() + kEndOfBounds, record.begin(), record.end());
    ReplaceFileContents(folder / "map.pct", file);
    EXPECT_TRUE(HoldsPixelsOf("map.pct", *photo)) << width;
  }
}

TEST_F(PictFormat, APictureKeepsTheDepthThatItCameInUntilItIsChanged) {
  const struct {
    ChannelLayout layout;
    PICTOptions options;
    uint8_t of200;
  } cases[] = {{kRGBLayout, {.rgbDepth = 16}, 206}, {{}, {.greyDepth = 4}, 204}, {{}, {.greyDepth = 2}, 170}};
  for (const auto& [layout, options, of200] : cases) {
    const auto photo = NewNoiseDocument({9, 77}, 1, layout);
    photo->GetChannelRef(0)->FillRect({0, 0, 1, 40}, 200);
    TPICTFormat format;
    format.SetOptions(options);
    Save(*photo, "a.pct", &format);
    const auto again = Open("a.pct");
    EXPECT_EQ(again->GetChannelRef(0)->GetPixel({0, 20}), of200);
    Save(*again, "b.pct", again->FileFormat());
    // Equal bytes show that the second save took the depth from the file, since the preferences
    // would have given a finer one.
    EXPECT_EQ(BytesOfFile(folder / "b.pct"), BytesOfFile(folder / "a.pct"));

    PerformRepaint(*again, 2);
    // Painted again after the change, so that the value is exact before the save. It comes back as
    // 200 only if the save went back to the full depth.
    again->GetChannelRef(0)->FillRect({0, 0, 1, 40}, 200);
    Save(*again, "b.pct", again->FileFormat());
    EXPECT_EQ(Open("b.pct")->GetChannelRef(0)->GetPixel({0, 20}), 200);
  }
}

TEST_F(PictFormat, AFewColoursTakeFewBitsWithWhiteFirst) {
  const auto photo = NewNoiseDocument({9, 77}, 1, {ImageMode::kIndexed, 8, 1});
  // Leaves the three reds 0, 100 and 200 in a table of 256 entries, most of them repeated.
  for (int i = 0; i < 256; ++i) photo->Properties().colorTable.red[i] = uint8_t(i % 3 * 100);
  Save(*photo, "a.pct");
  EXPECT_TRUE(HoldsPixelsOf("a.pct", *photo));
  const auto again = Open("a.pct");
  EXPECT_TRUE(HoldsPixelsOf("a.pct", *again));
  // Black is there already and white is added, which makes four colours and so 2 bits. White moves
  // to the front and black to the end, while 100 and 200 keep their order.
  EXPECT_EQ(again->Properties().colorTable.red, (MapTable{255, 100, 200, 0}));
}

TEST_F(PictFormat, BandsOfFinerPixelsContinueEachOther) {
  TImageDocument photo;
  // The first two opcodes, a highlight and a comment with two bytes of data, have to be passed
  // over. The third band goes to row 2 of a frame that has only rows 0 and 1, so it must not add
  // to the image.
  ReadMadePicture(
      photo, {2, 8},
      {{0x1E}, {0xA1, 100, 2, 0}, BitmapBand(0, 0x8000), BitmapBand(1, 0x0001), BitmapBand(2, 0)});
  // Two rows of the frame at two pixels per point give four, and eight columns give 16. Rows 0 and
  // 1 come from the first band, rows 2 and 3 from the second.
  ASSERT_EQ(photo.GetBounds().Size(), (LongPoint{4, 16}));
  EXPECT_EQ(photo.Resolution(), IntToFixed(144));
  EXPECT_EQ(photo.GetChannelRef(0)->GetPixel({1, 0}), 255);
  EXPECT_EQ(photo.GetChannelRef(0)->GetPixel({2, 0}), 0);
  EXPECT_EQ(photo.GetChannelRef(0)->GetPixel({3, 15}), 255);
}

TEST_F(PictFormat, PlainPixelsWithAndWithoutPadding) {
  // The first row has a padding byte before each pixel and takes 8 bytes. The second leaves it out
  // and takes 6, though its row bytes still say 8. In both the second pixel is 4, 5, 6, so its
  // green is 5.
  for (const Words& row :
       {DirectRow(8, 1, {0x0001, 0x0203, 0x0004, 0x0506}), DirectRow(8, 2, {0x0102, 0x0304, 0x0506})}) {
    TImageDocument photo;
    ReadMadePicture(photo, {1, 2}, {row});
    EXPECT_EQ(photo.GetChannelRef(1)->GetPixel({0, 1}), 5);
  }
}

TEST_F(PictFormat, RefusesWhatItCannotShowOrHold) {
  const auto failureOf = [](LongPoint size, std::initializer_list<Words> opcodes) {
    TImageDocument photo;
    return FailureCodeOf([&] { ReadMadePicture(photo, size, opcodes); });
  };
  EXPECT_EQ(failureOf({0, 8}, {BitmapBand(0, 0)}), kErrPictBadFrame);
  EXPECT_EQ(failureOf({2, 8}, {{0}}), kErrPictContent) << "no pixels";
  EXPECT_EQ(failureOf({2, 8}, {BitmapBand(0, 0), {0x31, 0, 0, 1, 1}}), kErrPictContent)
      << "a drawn rectangle";
  EXPECT_EQ(failureOf({2, 8}, {{0x8200, 0, 0}}), kErrPictContent) << "a film picture";
  // Two pixels of 32 bits need 8 bytes, and the record promises 4.
  EXPECT_EQ(failureOf({1, 2}, {DirectRow(4, 1, {0, 0})}), kErrPictContent) << "rows that are too short";
  EXPECT_EQ(FailureCodeOf([&] { Save(*NewNoiseDocument({1, 4096}), "a.pct"); }), kErrPictTooWide);
}

TEST_F(PictFormat, AsksAboutAPictureWithoutItsVersion) {
  RecordedAlerts alerts;
  alerts.answer = 2;
  // Where the version opcode should stand the reader finds a 7, so it asks. The answer is not the
  // first button, which ends the reading without a further message.
  const std::vector<uint8_t> bytes(40, 7);
  TByteReader reader(bytes);
  TImageDocument photo;
  EXPECT_EQ(FailureCodeOf([&] { ReadPICT(photo, reader); }), kErrSilent);
  ASSERT_EQ(alerts.shown.size(), 1u);
  EXPECT_EQ(alerts.shown[0].number, kAlertOddPictVersion);
}

TEST_F(PictFormat, DamageIsSurvived) {
  Save(*NewNoiseDocument({4, 9}), "a.pct");
  ExpectDamageIsSurvived("a.pct", 0);
}

}  // namespace
