/*
 * Tests the TIFF format against other programs as well as against itself. A Kind describes a file
 * and computes its pixels by a rule; WriteWithLibtiff writes it, and ExpectOpensExactly opens it
 * and compares the channels with what the same rule predicts. Saved files are opened again and
 * also handed to libtiff, its tools and Exiftool. The tests reuse the name a.tif in the fixture's
 * folder, so each write replaces the file before it.
 */
#include "formats/tiff/tiff_format.h"

#include <tiffio.h>

#include <cstring>

#include "codes/formats/native.h"
#include "codes/formats/tiff.h"
#include "document/formats/format_list.h"
#include "document/testing/layered_documents.h"
#include "formats/install.h"
#include "formats/testing/format_fixture.h"
#include "formats/testing/photo_files.h"
#include "formats/tiff/rows/lzw.h"
#include "foundation/files/disk_file.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "foundation/testing/recorded_alerts.h"
#include "framework/features/features.h"
#include "framework/testing/application_fixture.h"
#include "pixels/flat_buffer.h"

namespace {

using Bytes = std::vector<uint8_t>;

// A file for libtiff to write.
struct Kind {
  // The tests fill these fields by position or by name in this order, so a new field belongs after
  // those that are given by position.
  int photometric = PHOTOMETRIC_MINISBLACK;
  int bits = 8;
  int samples = 1;
  // How many of the samples are marked as extra ones; they are included in samples.
  int extra = 0;
  int compression = COMPRESSION_NONE;
  int predictor = 1;
  bool isBigEndian = false;
  bool isSeparate = false;
  // 0 means strips. A tile is square, and stripRows is then not used.
  int tileSide = 0;
  int stripRows = 7;
  // Chosen to leave remainders: 37 rows make five strips of 7 and one of 2, and 45 columns make
  // two tiles of 16 and one with 13 columns in use. At 1 bit, a row ends inside a byte.
  LongPoint size = {37, 45};
  // Runs after the usual tags and before the pixels, so it can replace a tag that is already set.
  std::function<void(TIFF*)> more = [](TIFF*) {};
  // Dividing the column by 1 to 5, depending on the row, gives runs of that many equal pixels: row
  // 3 has runs of four. The packings thus meet both repeats and changes. The unsigned product
  // wraps, and the shift leaves 19 bits, enough for samples of 16.
  std::function<int(LongPoint at, int sample)> rule = [](LongPoint at, int sample) {
    const uint32_t mixed = (at.v * 977 + at.h / (1 + at.v % 5) * 31 + sample * 7919) * 2654435761u;
    return static_cast<int>(mixed >> 13);
  };

  int Value(LongPoint at, int sample) const { return rule(at, sample) & ((1 << bits) - 1); }
};

// Packs pixels the way libtiff takes them: rows filled up to whole bytes, and 16-bit samples in
// the order of this machine, which libtiff swaps if the file needs it. In separate planes a row
// holds one sample per pixel, and plane says which; otherwise plane is 0 and the samples
// alternate.
Bytes BlockOf(const Kind& kind, const LongRect& area, int plane) {
  const int samples = kind.isSeparate ? 1 : kind.samples;
  const int rowBytes = (area.Width() * samples * kind.bits + 7) / 8;
  Bytes bytes(area.Height() * rowBytes);
  for (int row = 0; row < area.Height(); ++row) {
    for (int i = 0; i < area.Width() * samples; ++i) {
      const auto value = uint16_t(kind.Value({area.top + row, area.left + i / samples}, plane + i % samples));
      // Small samples fill a byte from its high bits down. At 2 bits, sample 5 starts at bit 10,
      // so it goes into byte 1, shifted left by 8 - 2 - 2 = 4. The OR relies on the bytes starting
      // as zeros.
      uint8_t* byte = &bytes[row * rowBytes + i * kind.bits / 8];
      if (kind.bits == 16) {
        std::memcpy(byte, &value, sizeof value);
      } else {
        *byte |= value << (8 - kind.bits - i * kind.bits % 8);
      }
    }
  }
  return bytes;
}

void WriteWithLibtiff(const Kind& kind, const std::filesystem::path& path) {
  TIFF* file = TIFFOpen(path.c_str(), kind.isBigEndian ? "wb" : "wl");
  for (const auto& [tag, value] : {std::pair{TIFFTAG_IMAGEWIDTH, kind.size.h},
                                   {TIFFTAG_IMAGELENGTH, kind.size.v},
                                   {TIFFTAG_BITSPERSAMPLE, kind.bits},
                                   {TIFFTAG_SAMPLESPERPIXEL, kind.samples},
                                   {TIFFTAG_PHOTOMETRIC, kind.photometric},
                                   {TIFFTAG_PLANARCONFIG, kind.isSeparate ? 2 : 1},
                                   {TIFFTAG_COMPRESSION, kind.compression}}) {
    TIFFSetField(file, tag, value);
  }
  // Has to follow the compression, because libtiff knows this tag only through a codec that
  // supports it.
  if (kind.predictor != 1) TIFFSetField(file, TIFFTAG_PREDICTOR, kind.predictor);
  // Serves both as marks for extra samples, where 0 means unspecified, and as a black color table;
  // 256 entries are enough for 8 bits.
  const std::vector<uint16_t> zeros(256);
  if (kind.extra > 0) TIFFSetField(file, TIFFTAG_EXTRASAMPLES, kind.extra, zeros.data());
  if (kind.photometric == PHOTOMETRIC_PALETTE && kind.bits <= 8)
    TIFFSetField(file, TIFFTAG_COLORMAP, zeros.data(), zeros.data(), zeros.data());
  // A strip is as wide as the picture, so the loop over columns below runs once for each strip.
  const LongPoint step =
      kind.tileSide > 0 ? LongPoint{kind.tileSide, kind.tileSide} : LongPoint{kind.stripRows, kind.size.h};
  TIFFSetField(file, kind.tileSide > 0 ? TIFFTAG_TILELENGTH : TIFFTAG_ROWSPERSTRIP, step.v);
  if (kind.tileSide > 0) TIFFSetField(file, TIFFTAG_TILEWIDTH, step.h);
  kind.more(file);

  // The index runs on from plane to plane, which matches the numbering in StartStripAt. Tiles at
  // the edge are handed over whole, with rule filling the part outside the picture, while the last
  // strip is cut to the rows that are left.
  for (int index = 0, plane = 0; plane < (kind.isSeparate ? kind.samples : 1); ++plane) {
    for (LongPoint at; at.v < kind.size.v; at.v += step.v) {
      for (at.h = 0; at.h < kind.size.h; at.h += step.h) {
        const LongRect area = LongRect::At(at, step);
        Bytes block =
            BlockOf(kind, kind.tileSide > 0 ? area : area.Intersect(LongRect::OfSize(kind.size)), plane);
        (kind.tileSide > 0 ? TIFFWriteEncodedTile : TIFFWriteEncodedStrip)(file, index++, block.data(),
                                                                           std::ssize(block));
      }
    }
  }
  // Closing also writes the directory, so the file can't be opened before this.
  TIFFClose(file);
}

// Two bytes for each pixel; the second is 0 unless the channel has 16 bits.
Bytes WordsOf(const TPixelBuffer& channel) {
  const LongRect& bounds = channel.Bounds();
  Bytes words(2 * bounds.Height() * bounds.Width());
  LoadPlaneFromPixelBuffer(channel, bounds, Plane{words.data(), 2 * bounds.Width(), 2});
  return words;
}

// The pixels of one sample as WordsOf should return them, high byte first.
Bytes ExpectedWords(const Kind& kind, int sample) {
  const int largest = (1 << kind.bits) - 1;
  Bytes words;
  for (LongPoint at; at.v < kind.size.v; ++at.v) {
    for (at.h = 0; at.h < kind.size.h; ++at.h) {
      int value = kind.Value(at, sample);
      // White-is-zero turns the color sample around, but not an extra one.
      if (kind.photometric == PHOTOMETRIC_MINISWHITE && sample == 0) value = largest - value;
      // Stretches small samples to a byte: at 2 bits the factor is 85, so 2 becomes 170; at 4 bits
      // it is 17. A palette index keeps its value, but an extra sample beside it would be
      // stretched.
      if (kind.bits < 8 && (kind.photometric != PHOTOMETRIC_PALETTE || sample > 0)) value *= 255 / largest;
      if (kind.bits < 16) value <<= 8;
      words.push_back(uint8_t(value >> 8));
      words.push_back(uint8_t(value));
    }
  }
  return words;
}

class TiffFormat : public FormatFixture {
protected:
  std::unique_ptr<TImageDocument> OpenKind(const Kind& kind) {
    WriteWithLibtiff(kind, folder / "a.tif");
    return Open("a.tif");
  }

  void ExpectOpensExactly(const Kind& kind) {
    SCOPED_TRACE(testing::Message() << "photometric " << kind.photometric << ", " << kind.samples << " x "
                                    << kind.bits << " bits, compression " << kind.compression
                                    << ", predictor " << kind.predictor << ", big-endian " << kind.isBigEndian
                                    << ", separate " << kind.isSeparate << ", tiles " << kind.tileSide);
    const auto photo = OpenKind(kind);
    // A wrong count ends this helper, so the loop can't ask for channels that aren't there.
    ASSERT_EQ(photo->CountChannels(), kind.samples);
    for (int sample = 0; sample < kind.samples; ++sample)
      EXPECT_TRUE(WordsOf(*photo->GetChannelRef(sample)) == ExpectedWords(kind, sample)) << sample;
  }

  void SaveWith(TImageDocument& photo, const TIFFOptions& options) {
    TTIFFFormat format;
    format.SetOptions(options);
    Save(photo, "a.tif", &format);
  }
};

TEST_F(TiffFormat, OpensWhatLibtiffWritesInEveryPackingOrderLayoutAndDepth) {
  const Kind colors[] = {{PHOTOMETRIC_MINISBLACK},
                         {PHOTOMETRIC_MINISWHITE},
                         {PHOTOMETRIC_PALETTE},
                         {PHOTOMETRIC_MINISWHITE, 8, 2, 1},
                         {PHOTOMETRIC_RGB, 8, 4, 1}};
  const std::pair<int, int> packings[] = {
      {COMPRESSION_NONE, 1}, {COMPRESSION_LZW, 1}, {COMPRESSION_LZW, 2}, {COMPRESSION_PACKBITS, 1}};
  for (Kind kind : colors) {
    for (const int bits : {1, 2, 4, 8, 16}) {
      for (const auto& [compression, predictor] : packings) {
        // The predictor is tried from 8 bits on, and a palette only up to 8.
        if ((predictor == 2 && bits < 8) || (kind.photometric == PHOTOMETRIC_PALETTE && bits > 8)) continue;
        // The bits of layout are three switches: 1 for big-endian, 2 for tiles, 4 for separate
        // planes. So 6 means separate planes in little-endian tiles. With one sample separate
        // planes would change nothing, and four layouts are enough.
        for (int layout = 0; layout < (kind.samples > 1 ? 8 : 4); ++layout) {
          kind.bits = bits;
          kind.compression = compression;
          kind.predictor = predictor;
          kind.isBigEndian = layout & 1;
          kind.tileSide = layout & 2 ? 16 : 0;
          kind.isSeparate = layout & 4;
          ExpectOpensExactly(kind);
        }
      }
    }
  }
}

TEST_F(TiffFormat, AStripLargerThanOneHelpingIsReadInSeveral) {
  // A row takes 2000 bytes, so the first strip unpacks to 1,200,000; the second has the remaining
  // 20 rows. The decoder has to carry its state from one helping to the next within the first
  // strip.
  for (const int compression : {COMPRESSION_NONE, COMPRESSION_LZW, COMPRESSION_PACKBITS})
    ExpectOpensExactly({.bits = 16, .compression = compression, .stripRows = 600, .size = {620, 1000}});
}

TEST_F(TiffFormat, KnowsEveryCcittCode) {
  // White and black runs of every length below 64, and of every multiple of 64 up to beyond the last code.
  Kind kind{PHOTOMETRIC_MINISWHITE, 1, 1, 0, COMPRESSION_CCITTRLE};
  kind.size = {110, 6000};
  kind.rule = [](LongPoint at, int) {
    // Each row has a white run, a black run of the same length, then white to the end. Row 64 has
    // runs of 64 and row 109 runs of 46 * 64 = 2944, which still leaves room in 6000 columns. Row
    // 0 has one black pixel at the left, and so starts with a white run of length 0.
    const int run = at.v < 64 ? at.v : (at.v - 63) * 64;
    return at.h >= run && at.h < 2 * run + (run == 0);
  };
  ExpectOpensExactly(kind);
  kind.photometric = PHOTOMETRIC_MINISBLACK;
  ExpectOpensExactly(kind);
}

TEST_F(TiffFormat, OpensUprightWithResolutionAndDescription) {
  Kind kind;
  kind.more = [](TIFF* file) {
    // In this orientation the first stored row is the right edge and the first stored column is
    // the top. So 37 by 45 becomes 45 by 37, and the pixel stored at row 0, column 5 lands at row
    // 5, column 36.
    TIFFSetField(file, TIFFTAG_ORIENTATION, ORIENTATION_RIGHTTOP);
    TIFFSetField(file, TIFFTAG_XRESOLUTION, 100.0);
    TIFFSetField(file, TIFFTAG_RESOLUTIONUNIT, RESUNIT_CENTIMETER);
    TIFFSetField(file, TIFFTAG_IMAGEDESCRIPTION, "Grüße");
  };
  const auto photo = OpenKind(kind);
  ASSERT_EQ(photo->GetBounds().Size(), (LongPoint{45, 37}));
  EXPECT_EQ(photo->GetChannelRef(0)->GetPixel({5, 36}), kind.Value({0, 5}, 0));
  // 100 per centimeter times 2.54 is 254 per inch.
  EXPECT_EQ(photo->Resolution(), IntToFixed(254));
  EXPECT_EQ(photo->Properties().printSettings.resolutionUnit, DensityUnit::kPerCentimeter);
  EXPECT_EQ(photo->Properties().caption->text, "Grüße");
}

TEST_F(TiffFormat, ATableOfBytesAndIndicesInBitPlanes) {
  Kind kind{PHOTOMETRIC_PALETTE, 1, 3};
  kind.more = [](TIFF* file) {
    // A color table normally holds 16-bit values. Here none exceeds 255, so they have to be taken
    // as bytes: 200 stays 200 and isn't scaled down to 0.
    const uint16_t values[] = {10, 200};
    TIFFSetField(file, TIFFTAG_COLORMAP, values, values, values);
  };
  // The three samples are 0, 1 and 1, and the first is the lowest bit of the index: 0 + 2 + 4 = 6.
  // They join into one channel.
  kind.rule = [](LongPoint, int sample) { return sample > 0; };
  const auto photo = OpenKind(kind);
  EXPECT_EQ(photo->Properties().colorTable.green[1], 200);
  ASSERT_EQ(photo->CountChannels(), 1);
  EXPECT_EQ(photo->GetChannelRef(0)->GetPixel({3, 3}), 6);
}

TEST_F(TiffFormat, SaysWhatItDoesNotRead) {
  // Captures by value, because the Kind is written long after this call has returned.
  const auto with = [](int tag, int value, int bits = 8) {
    return Kind{.bits = bits, .more = [=](TIFF* file) { TIFFSetField(file, tag, value); }};
  };
  const std::pair<Kind, FailureCode> cases[] = {
      {{.compression = COMPRESSION_JPEG, .stripRows = 16}, kErrTiffPacking},
      {{.bits = 1,
        .compression = COMPRESSION_CCITTFAX4,
        .more = [](TIFF* file) { TIFFSetField(file, TIFFTAG_FILLORDER, FILLORDER_LSB2MSB); }},
       kErrTiffPacking},
      {with(TIFFTAG_SAMPLEFORMAT, SAMPLEFORMAT_IEEEFP, 16), kErrTiffDepth},
      {with(TIFFTAG_BITSPERSAMPLE, 6), kErrTiffDepth},
      {with(TIFFTAG_FILLORDER, FILLORDER_LSB2MSB), kErrTiffBitOrder},
      {{PHOTOMETRIC_MASK}, kErrTiffColorModel},
      {{PHOTOMETRIC_RGB, 8, 3, 1}, kErrTiffTooFewForRgb},
      {{PHOTOMETRIC_SEPARATED, 8, 3}, kErrTiffTooFewForCmyk},
      {{PHOTOMETRIC_MINISBLACK, 8, 1, 1}, kErrTiffNoColorSamples},
      {{.size = {1, 30001}}, kErrTiffBadValue},
  };
  for (const auto& [kind, code] : cases) {
    WriteWithLibtiff(kind, folder / "a.tif");
    EXPECT_EQ(FailureOfOpening("a.tif"), code);
  }
}

TEST_F(TiffFormat, KeepsAsManyChannelsAsAPhotoHolds) {
  RecordedAlerts alerts;
  // One grey sample and 25 extra ones make 26; two are dropped, with one alert for both.
  EXPECT_EQ(OpenKind({.samples = 26, .extra = 25})->CountChannels(), 24);
  ASSERT_EQ(alerts.shown.size(), 1u);
  EXPECT_EQ(alerts.shown[0].number, kAlertTooManyChannels);
}

TEST_F(TiffFormat, WhatIsMarkedAsTransparencyBecomesALayerAndComesBackFromOne) {
  for (const uint16_t mark : {EXTRASAMPLE_ASSOCALPHA, EXTRASAMPLE_UNASSALPHA}) {
    const uint16_t marks[] = {mark, EXTRASAMPLE_UNSPECIFIED};
    const auto photo =
        OpenKind({.photometric = PHOTOMETRIC_RGB,
                  .samples = 5,
                  .more = [&](TIFF* file) { TIFFSetField(file, TIFFTAG_EXTRASAMPLES, 2, marks); },
                  .rule = [](LongPoint, int sample) { return sample == 3   ? 128
                                                             : sample == 4 ? 77
                                                                           : 60; }});
    ASSERT_FALSE(photo->IsFlat());
    const ChannelSet& layer = photo->ImageData()->GetLayerRef(0)->channels;
    // Associated colors are already multiplied by the alpha, so opening divides it out: 60 * 255 /
    // 128 rounds to 120. Unassociated ones stay at 60.
    EXPECT_TRUE(layer[2]->IsFilledWith(mark == EXTRASAMPLE_ASSOCALPHA ? 120 : 60));
    EXPECT_TRUE(layer[kTransparencySlot]->IsFilledWith(128));
    // The transparency has moved into the layer, so the fifth sample comes right after the three
    // colors, as channel 3.
    EXPECT_TRUE(photo->GetChannelRef(3)->IsFilledWith(77));

    ASSERT_TRUE(photo->FileFormat()->CanSaveDocument(*photo, SaveKind::kSave));
    photo->Properties().channelInfos[3].name = "Sky";
    SaveWith(*photo, {.lzw = true});
    EXPECT_TRUE(AreDocumentsEqual(*Open("a.tif"), *photo));
    // Whatever the mark was at first, saving writes unassociated alpha.
    EXPECT_THAT(Shell("tiffinfo a.tif"), testing::HasSubstr("2<unassoc-alpha, unspecified>"));
  }
}

TEST_F(TiffFormat, OursComeBackWholeAndLibtiffReadsThemWithoutAWord) {
  using enum ImageMode;
  for (const ChannelLayout& layout :
       {ChannelLayout{kBitmap, 1, 1}, {kGreyscale, 8, 2}, {kIndexed, 8, 1}, {kRGB, 8, 5}, {kRGB, 16, 3}}) {
    const auto photo = NewPictureInMode({61, 301}, layout);
    photo->SetResolution(IntToFixed(300));
    photo->Properties().caption = TImageCaption{.text = "Grüße aus Łódź", .keywords = {"sea"}};
    for (const TIFFOptions& options :
         {TIFFOptions(), {ByteOrder::kBigEndian, true}, {ByteOrder::kLittleEndian, true}}) {
      SaveWith(*photo, options);
      const auto again = Open("a.tif");
      EXPECT_TRUE(AreDocumentsEqual(*again, *photo));
      EXPECT_EQ(again->Properties().caption, photo->Properties().caption);
      EXPECT_EQ(static_cast<TTIFFFormat*>(again->FileFormat())->Options(), options);

      // Empty output means that tiffcp had no warning either. Its copy is packed with PackBits,
      // which our options don't offer, so it also tests reading that packing.
      EXPECT_EQ(Shell("tiffcp -c packbits a.tif b.tif"), "");
      EXPECT_TRUE(AreChannelsEqual(Open("b.tif")->GetChannels(), photo->GetChannels()));
      // HoldsPixelsOf is asked only where there is no alpha channel.
      if (layout.channelCount == photo->CountColorChannels()) {
        EXPECT_TRUE(HoldsPixelsOf("a.tif", *photo));
      }
    }
  }
  // Opens and saves once more, so the caption and resolution that Exiftool finds have been through
  // a read as well as a write.
  SaveWith(*Open("a.tif"), {ByteOrder::kBigEndian});
  EXPECT_EQ(Exiftool("-s3 -IPTC:Keywords -IFD0:XResolution", folder / "a.tif"), "sea\n300\n");
  EXPECT_EQ(Exiftool("-s3 -IPTC:Caption-Abstract -IFD0:ImageDescription", folder / "a.tif"),
            "Grüße aus Łódź\nGrüße aus Łódź\n");
}

TEST_F(TiffFormat, StripsOfSeveralPiecesStayInOrder) {
  // 1100 rows of 1001 bytes come to about 1.1 million; a piece written out of place would show as
  // moved rows.
  const auto photo = NewPictureInMode({1100, 1001}, {ImageMode::kGreyscale, 8, 1});
  for (const bool lzw : {false, true}) {
    SaveWith(*photo, {.lzw = lzw});
    EXPECT_TRUE(AreDocumentsEqual(*Open("a.tif"), *photo));
  }
}

TEST_F(TiffFormat, InksAndLabAreWrittenButNotOpened) {
  // White is no ink at all in CMYK, and in Lab full lightness with both color axes at 0.
  for (const auto& [layout, white] : {std::pair{ChannelLayout{ImageMode::kCMYK, 8, 4}, Bytes{0, 0, 0, 0}},
                                      {{ImageMode::kLab, 8, 3}, {255, 0, 0}}}) {
    const auto photo = NewNoiseDocument({1, 1}, 1, layout);
    photo->FillChannels();
    SaveWith(*photo, {});
    TIFF* file = TIFFOpen((folder / "a.tif").c_str(), "r");
    // TIFFReadScanline fills a whole row, so the buffer is large enough only because the photo is
    // one pixel wide.
    Bytes pixel(white.size());
    TIFFReadScanline(file, pixel.data(), 0, 0);
    TIFFClose(file);
    EXPECT_EQ(pixel, white);

    RecordedAlerts alerts;
    EXPECT_EQ(FailureOfOpening("a.tif"), kErrReported);
    ASSERT_EQ(alerts.shown.size(), 1u);
    EXPECT_EQ(alerts.shown[0].number, kAlertModeNotOpened);
  }
}

TEST_F(TiffFormat, TheStoredPictureServesWhereItIsLargeEnoughOrThePhotoIsNotOpened) {
  const LongPoint large = {240, 240};
  // The three cases, for a photo of 100 by 300: a large room has the photo decoded to 80 by 240; a
  // room of 64 by 64 is served from the stored picture, at 21 by 64; and CMYK can't be decoded, so
  // its stored 42 by 128 is returned although it doesn't fill the room.
  for (const auto& [layout, room, size] :
       {std::tuple<ChannelLayout, LongPoint, LongPoint>{{ImageMode::kRGB, 8, 3}, large, {80, 240}},
        {{ImageMode::kRGB, 8, 3}, {64, 64}, {21, 64}},
        {{ImageMode::kCMYK, 8, 4}, large, {42, 128}}}) {
    const auto photo = NewNoiseDocument({100, 300}, 1, layout);
    TDiskFile file = TDiskFile::NewScratchFile(folder.Path());
    TTIFFFormat().WriteDocument(*photo, file, WithThumbnail::kYes);
    const auto preview = TTIFFFormat().ReadDocumentPreview(file, room);
    ASSERT_TRUE(preview);
    EXPECT_EQ(preview->thumbnail.Size(), size);
    EXPECT_EQ(preview->imageSize, (LongPoint{100, 300}));
  }
}

TEST_F(TiffFormat, APreviewBehindAnEpsHeaderCountsFromItsOwnStart) {
  const auto photo = NewNoiseDocument({9, 9});
  // The signature of an EPS file with a binary header. Byte 20 holds the position of the TIFF
  // preview, here 31, and offsets inside the preview count from there, not from the start of the
  // file.
  Bytes file = {0xC5, 0xD0, 0xD3, 0xC6};
  TByteWriter writer(file, ByteOrder::kLittleEndian);
  writer.Seek(20);
  writer.WriteLong(31);
  writer.Seek(31);
  WriteTIFFImage({.lzw = true}, *photo, writer);
  TImageDocument again;
  TByteReader reader(file);
  ReadTIFFImage(again, reader);
  EXPECT_TRUE(AreDocumentsEqual(again, *photo));
}

TEST_F(TiffFormat, FurtherPagesAreWorthAQuestionBeforeSaving) {
  WriteWithLibtiff({}, folder / "a.tif");
  // Copies the same picture twice into one file, as two pages.
  Shell("tiffcp a.tif a.tif two.tif");
  EXPECT_FALSE(TTIFFFormat().HoldsMoreThanPhoto(TDiskFile(folder / "a.tif")));
  EXPECT_TRUE(TTIFFFormat().HoldsMoreThanPhoto(TDiskFile(folder / "two.tif")));

  // A second page that is marked as a reduced image is no picture of its own, so it raises no
  // question.
  WriteWithLibtiff(
      {.more = [](TIFF* file) { TIFFSetField(file, TIFFTAG_SUBFILETYPE, FILETYPE_REDUCEDIMAGE); }},
      folder / "small.tif");
  Shell("tiffcp a.tif small.tif two.tif");
  EXPECT_FALSE(TTIFFFormat().HoldsMoreThanPhoto(TDiskFile(folder / "two.tif")));
}

TEST_F(TiffFormat, DamageIsSurvived) {
  // Plain and packed strips take different paths through the decoder, so both are damaged.
  for (const bool lzw : {false, true}) {
    SaveWith(*NewNoiseDocument({9, 9}), {.lzw = lzw});
    ExpectDamageIsSurvived("a.tif", 4);
  }
}

TEST(TiffLzw, ASingleByteTakesFourAndACodeFromTheFutureIsRefused) {
  Bytes packed(tif::MostLZWBytes(1)), plain(3);
  packed.resize(tif::EncodeLZW(Bytes{7}, packed.data()));
  // Codes of 9 bits: 256 to clear the table, 7, and 257 to end. These 27 bits are filled up with
  // zeros to 32.
  EXPECT_EQ(packed, (Bytes{0x80, 0x01, 0xE0, 0x20}));
  // One byte unpacked can't fill the three that were asked for.
  EXPECT_FALSE(tif::LZWDecoder().DecodeLZW(packed, plain));
  // 258 is the entry that is just being made: the last string, 7, and its own first byte again.
  // That gives 7 and then 7, 7. 259 would be one entry further on, which nothing has defined yet.
  EXPECT_TRUE(tif::LZWDecoder().DecodeLZW(Bytes{0x80, 0x01, 0xE0, 0x40}, plain));  // 256, 7, 258
  EXPECT_EQ(plain, (Bytes{7, 7, 7}));
  EXPECT_FALSE(tif::LZWDecoder().DecodeLZW(Bytes{0x80, 0x01, 0xE0, 0x60}, plain));  // 256, 7, 259
}

using TiffDialog = ApplicationFixture;

TEST_F(TiffDialog, TheChoiceIsTheDefaultOfTheNextPhotoAndTheNextRun) {
  Install({InstallFormats});
  TTIFFFormat format;
  platform::Script()
      .ExpectText("Save as TIFF")
      .Click("Make the file smaller (LZW); nothing is lost")
      .Click("Save")
      .Run([&] { format.OptionsDialog(TImageDocument()); });
  // A new format has no options of its own, so this reads the shared ones that the dialog has set.
  EXPECT_TRUE(TTIFFFormat().Options().lzw);

  TPreferenceSection& section = GetFeatures().SectionWithCode("tiff"_code);
  Bytes stored;
  TByteWriter writer(stored);
  section.Write(writer);
  // The two fields in the sequence of TIFFOptions::Exchange: little-endian, then LZW.
  EXPECT_EQ(stored, (Bytes{1, 1}));
  section.Read(nullptr);
}

}  // namespace
