/*
 * Checks how JPEG files are opened and saved, mostly by writing real files to a temporary folder
 * and judging the results with other tools: cjpeg, djpeg and jpegtran for pixels, Exiftool for
 * metadata. A typical test makes a photo with PutCameraPhoto or PutWithBlocks, opens it with
 * OpenPhoto, changes the document if need be, saves it under the path in saved and compares the
 * two.
 */
#include "formats/jpeg/jpeg_format.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "codes/document/formats.h"
#include "codes/formats.h"
#include "codes/foundation/files.h"
#include "codes/jpeg.h"
#include "commands/convert/mode_change.h"
#include "document/formats/format_list.h"
#include "document/formats/jpeg_streams.h"
#include "document/formats/resource_ids.h"
#include "formats/formats.h"
#include "formats/jpeg/jpeg_read_ahead.h"
#include "formats/jpeg/photo_segments.h"
#include "formats/testing/photo_files.h"
#include "foundation/files/disk_file.h"
#include "foundation/streams/byte_writer.h"
#include "foundation/testing/hostile_disk.h"
#include "foundation/testing/recorded_alerts.h"
#include "jpeg/image_resources.h"
#include "jpeg/quality.h"
#include "jpeg/testing/reference_tools.h"
#include "testing/expect_failure.h"
#include "testing/printers.h"
#include "testing/temporary_folder.h"

namespace {

using Bytes = std::vector<uint8_t>;
using jpeg::Picture;
using std::filesystem::path;
using testing::HasSubstr;

Bytes BytesOf(std::string_view text) {
  return {text.begin(), text.end()};
}

// Exif that holds nothing but the mark.
jpeg::Segment MarkedWith(uint8_t mark) {
  return {jpeg::kApp1, {'E', 'x', 'i', 'f', 0, 0, 'I', 'I', 42,   0, 8, 0, 0, 0, 1, 0,
                        18,  1,   3,   0,   1, 0, 0,   0,   mark, 0, 0, 0, 0, 0, 0, 0}};
}

class JpegFormat : public testing::Test {
protected:
  // Needed before a photo is opened or a format is looked up by name, since both rely on the list
  // that this builds.
  JpegFormat() { RegisterFileFormats(); }

  // The same name overwrites the earlier file, so a document opened from it before may no longer
  // match the disk.
  path Put(const Bytes& bytes, const std::string& name = "photo.jpg") {
    PutFile(folder / name, bytes);
    return folder / name;
  }

  // Makes a photo with Exif, XMP, IPTC, a comment, a color profile and a thumbnail of just 16 by
  // 8, so that a new thumbnail can be told by its size. JFIF is removed, which leaves the Exif as
  // the source of the resolution. Further Exiftool arguments can be added through moreTags.
  path PutCameraPhoto(const Picture& picture, const std::string& moreTags) {
    const path thumbnail = Put(jpeg::Cjpeg(jpeg::MakePhoto(16, 8), ""), "thumbnail.jpg");
    const path profile = Put(LeastColorProfile(), "profile.icc");
    const path photo = Put(jpeg::Cjpeg(picture, "-quality 92"));
    Exiftool(
        "-overwrite_original -n -JFIF:all= -IFD0:XResolution=300 -IFD0:YResolution=300 -Make=Maker "
        "'-DateTimeOriginal=2019:07:14 10:20:30' -GPSLatitude=48.5 -GPSLatitudeRef=N -GPSLongitude=9.25 "
        "-XMP-dc:Title=Strand -IPTC:Caption-Abstract=Holiday -IPTC:Keywords=sea -Comment=Mine "
        "-ICC_Profile'<='" +
            Quoted(profile) + " -ThumbnailImage'<='" + Quoted(thumbnail) + " " + moreTags,
        photo);
    return photo;
  }

  path PutWithBlocks(const ImageResourceBlocks& blocks) {
    return Put(jpeg::Encode(jpeg::MakePhoto(16, 16),
                            {.segments = jpeg::BuildImageResourceSegments(JoinImageResources(blocks))}));
  }

  static JPEGOptions OptionsOf(const TImageDocument& document) {
    // The cast is unchecked, so the document must have been opened from a JPEG.
    return static_cast<const TJPEGFileFormat&>(*document.FileFormat()).Options();
  }

  // What the file says of the photo, and not of itself. The thumbnail is always a new one.
  static std::string MetadataOf(const path& file) {
    return Exiftool("-a -G1 -s -n -EXIF:all -XMP:all -IPTC:all -ICC_Profile:all -Comment -Warning --IFD1:all",
                    file);
  }

  static Picture ThumbnailOf(const path& file) {
    return jpeg::Djpeg(BytesOf(Exiftool("-b -ThumbnailImage", file)));
  }

  // Must stay ahead of saved, which is initialised from it.
  TemporaryFolder folder;
  const path saved = folder / "saved.jpg";
};

// Runs the converter as a program of its own. The loss allowed is measured by encoding the same
// pixels once more with cjpeg, at 98 and without chroma subsampling.
TEST_F(JpegFormat, APhotoSavedAtBestQualityKeepsItsPixelsAndItsMetadata) {
  const path original = PutCameraPhoto(jpeg::MakePhoto(803, 601), "-Orientation=1");
  const ToolResult result =
      RunTool(Quoted(CONVERT_PHOTO) + " " + Quoted(original) + " " + Quoted(saved) + " 8");
  ASSERT_EQ(result.exitCode, 0) << result.output;

  const Picture before = jpeg::Djpeg(BytesOfFile(original));
  const double oneGeneration =
      Compare(before, jpeg::Djpeg(jpeg::Cjpeg(before, "-quality 98 -sample 1x1"))).rootMeanSquare;
  // A tenth more, because two decoders round differently.
  EXPECT_LE(Compare(before, jpeg::Djpeg(BytesOfFile(saved))).rootMeanSquare, 1.1 * oneGeneration);

  // Shows that the metadata is really there, so that the equality below does not compare two empty
  // texts.
  EXPECT_THAT(MetadataOf(original),
              testing::AllOf(HasSubstr("2019:07:14"), HasSubstr("48.5"), HasSubstr("Strand"),
                             HasSubstr("Holiday"), HasSubstr("acsp"), HasSubstr("Mine")));
  EXPECT_EQ(MetadataOf(saved), MetadataOf(original));
  // JFIF was removed from the photo, so this value was taken from the Exif.
  EXPECT_EQ(Exiftool("-s3 -JFIF:XResolution", saved), "300\n");
}

// Mark 6 calls for a quarter turn. A photo of 1280 by 960 with that mark should save with the same
// metadata as one of 960 by 1280 with mark 1, in both byte orders.
TEST_F(JpegFormat, OfAPhotoOnItsSideOnlyMarksDimensionsAndThumbnailChange) {
  const auto tagsFor = [](const std::string& mark, const std::string& width, const std::string& height) {
    return " -IFD0:Orientation=" + mark + " -XMP-tiff:Orientation=" + mark + " -IFD0:ImageWidth=" + width +
           " -ExifIFD:ExifImageWidth=" + width + " -XMP-exif:ExifImageWidth=" + width +
           " -XMP-tiff:ImageHeight=" + height + " -ExifIFD:ExifImageHeight=" + height;
  };
  const Picture picture = jpeg::MakePhoto(1280, 960);
  for (const std::string order : {"II", "MM"}) {
    const std::string tags = "-ExifByteOrder=" + order;
    SavePhotoAs(*OpenPhoto(PutCameraPhoto(picture, tags + tagsFor("6", "1280", "960"))), saved);
    EXPECT_EQ(MetadataOf(saved), MetadataOf(PutCameraPhoto(picture, tags + tagsFor("1", "960", "1280"))));

    const Picture eighth = jpeg::Decode(BytesOfFile(saved), jpeg::Scale::kEighth);
    const Picture thumbnail = ThumbnailOf(saved);
    // Rows come first in LongPoint: the upright photo has 1280 rows and 960 columns, an eighth of
    // which is 160 by 120.
    ASSERT_EQ((LongPoint{thumbnail.rows, thumbnail.columns}), (LongPoint{160, 120}));
    EXPECT_LE(Compare(thumbnail, eighth).rootMeanSquare, 8);
  }
}

TEST_F(JpegFormat, NoThumbnailShowsWhatWasPaintedOver) {
  const auto document = OpenPhoto(PutCameraPhoto(jpeg::MakePhoto(1280, 960), ""));
  // Paints the left 640 of 1280 columns, each channel with its own value, so that a thumbnail of
  // the old pixels would differ widely.
  for (const int slot : {0, 1, 2}) document->GetChannelRef(slot)->FillRect({0, 0, 960, 640}, 20 * slot);
  SavePhotoAs(*document, saved);
  const Picture thumbnail = ThumbnailOf(saved);
  EXPECT_LE(Compare(thumbnail, jpeg::Decode(BytesOfFile(saved), jpeg::Scale::kEighth)).rootMeanSquare, 8);

  // The photo now holds inks, but its thumbnail must still look like the RGB one.
  ConvertDocumentMode(*document, {ImageMode::kCMYK});
  SavePhotoAs(*document, saved);
  EXPECT_LE(Compare(ThumbnailOf(saved), thumbnail).rootMeanSquare, 8);
}

TEST_F(JpegFormat, ThumbnailsOfOtherProgramsAreNotCarriedButWhatStandsBesideThemIs) {
  const auto segmentWith = [](const ImageResourceBlocks& blocks) {
    // The length is given because the text contains a zero byte, where a plain literal would end.
    jpeg::Segment segment{jpeg::kApp13, BytesOf({"Someone\0", 8})};
    std::ranges::copy(JoinImageResources(blocks), std::back_inserter(segment.data));
    return segment;
  };
  const ImageResourceBlock title = {.type = "else"_code, .id = 1028, .name = "odd", .data = {1, 2, 3}};
  const ImageResourceBlock thumbnail = {.type = "else"_code, .id = 1036, .data = {4, 5}};
  const jpeg::Segment other = {jpeg::kApp13, BytesOf({"Somebody\0no blocks", 18})};
  // The block with id 1036 goes, its neighbour stays, and a segment without blocks passes whole.
  EXPECT_THAT(PhotoSegments::From({segmentWith({title, thumbnail}), other}).others,
              testing::ElementsAre(segmentWith({title}), other));
}

TEST_F(JpegFormat, AColorProfileGoesWithItsKindOfColor) {
  const auto document = OpenPhoto(PutCameraPhoto(jpeg::MakePhoto(64, 48), ""));
  // One document goes through both modes in turn. The RGB profile must vanish together with the
  // colors, while the camera's maker stays.
  for (const auto& [mode, colors] : {std::pair{ImageMode::kRGB, "RGB\n"}, {ImageMode::kGreyscale, ""}}) {
    ConvertDocumentMode(*document, {mode});
    SavePhotoAs(*document, saved);
    EXPECT_EQ(Exiftool("-s3 -ICC_Profile:ColorSpaceData", saved), colors);
    EXPECT_EQ(Exiftool("-s3 -Make", saved), "Maker\n");
  }
}

TEST_F(JpegFormat, TheExifFollowsANewResolutionAndElseKeepsItsOwn) {
  const auto resolutionsIn = [](const path& file) {
    return Exiftool("-n -s3 -JFIF:XResolution -IFD0:XResolution -IFD0:YResolution", file);
  };
  const path photo = PutCameraPhoto(jpeg::MakePhoto(64, 48), "");
  // JFIF and Exif now disagree, 96 against 300. Saving without a change of resolution must leave
  // both as they were.
  Exiftool("-overwrite_original -JFIF:XResolution=96 -JFIF:YResolution=96 -JFIF:ResolutionUnit=inches",
           photo);
  const auto document = OpenPhoto(photo);
  SavePhotoAs(*document, saved);
  EXPECT_EQ(resolutionsIn(saved), "96\n300\n300\n");
  document->SetResolution(RealToFixed(240.5));
  SavePhotoAs(*document, saved);
  // The JFIF density is a whole number, so 240.5 rounds to 241 there, while the Exif keeps the
  // fraction.
  EXPECT_EQ(resolutionsIn(saved), "241\n240.5\n240.5\n");
}

TEST_F(JpegFormat, EveryMarkOpensUprightAlsoInThePreview) {
  // Several tiles each way, the last ones partial; whole blocks, so that jpegtran can turn them all.
  const Picture picture = jpeg::MakePhoto(824, 616);
  // The entry at mark - 1 is the jpegtran turn that makes a file with that mark upright.
  const char* const turns[] = {"",           "-flip horizontal", "-rotate 180", "-flip vertical",
                               "-transpose", "-rotate 90",       "-transverse", "-rotate 270"};
  for (uint8_t mark = 1; mark <= 8; ++mark) {
    SCOPED_TRACE(turns[mark - 1]);
    const Bytes file = jpeg::Encode(picture, {.quality = 6, .segments = {MarkedWith(mark)}});
    const Bytes upright = jpeg::Jpegtran(file, std::string("-copy none ") + turns[mark - 1]);
    const Picture expected = jpeg::Djpeg(upright);
    const auto document = OpenPhoto(Put(file));
    ASSERT_EQ(document->GetBounds().Size(), (LongPoint{expected.rows, expected.columns}));
    EXPECT_LE(Compare(PictureOf(*document), expected).largest, 4);
    SavePhotoAs(*document, saved);
    EXPECT_EQ(Exiftool("-s3 -n -Orientation", saved), "1\n");

    TDiskFile marked(Put(file)), plain(Put(upright, "upright.jpg"));
    const auto preview = document->FileFormat()->ReadDocumentPreview(marked, {64, 64});
    ASSERT_TRUE(preview);
    EXPECT_EQ(preview->imageSize, document->GetBounds().Size());
    // An image of 616 rows and 824 columns fits into 64 by 64 as 48 by 64. Marks from 5 on include
    // a quarter turn or a transposition, which swaps the two.
    EXPECT_EQ(preview->thumbnail.Size(), (mark < 5 ? LongPoint{48, 64} : LongPoint{64, 48}));
    EXPECT_TRUE(preview->thumbnail ==
                document->FileFormat()->ReadDocumentPreview(plain, {64, 64})->thumbnail);
  }
}

TEST_F(JpegFormat, TilesDoNotShowInThePixels) {
  // Listed as rows, columns, components, though MakePhoto takes the columns first.
  for (const auto [rows, columns, components] :
       {std::array{1, 1, 3}, {17, 2001, 3}, {1100, 701, 1}, {790, 903, 3}}) {
    SCOPED_TRACE(columns);
    const Bytes file = jpeg::Encode(jpeg::MakePhoto(columns, rows, components));
    const auto document = OpenPhoto(Put(file));
    EXPECT_TRUE(PictureOf(*document) == jpeg::Decode(file));

    document->GetChannelRef(0)->FillRect({0, 0, 400, 400}, 200);  // a uniform tile among stored ones
    SavePhotoAs(*document, saved);
    // The expected picture is a fresh encoding of the document's pixels, so a seam between tiles
    // would show as a difference.
    EXPECT_TRUE(jpeg::Decode(BytesOfFile(saved)) == jpeg::Decode(jpeg::Encode(PictureOf(*document))));
  }
}

TEST_F(JpegFormat, ContentDecidesAndNotTheName) {
  // The name new.jpeg finds the format although the menu text lists only jpg and jpe.
  EXPECT_EQ(FileTypeMenuText(*FileFormatForName("new.jpeg")), "JPEG (*.jpg;*.jpe)");
  for (const char* name : {"photo.JPEG", "photo.png", "photo"}) {
    EXPECT_EQ(OpenPhoto(Put(jpeg::Encode(jpeg::MakePhoto(8, 4)), name))->GetBounds().Width(), 8) << name;
  }
}

TEST_F(JpegFormat, ABadFileIsOneFailureThatNamesItAndChangesNothing) {
  const Bytes good = jpeg::Cjpeg(jpeg::MakePhoto(400, 300), "");
  const Bytes progressive = jpeg::Jpegtran(good, "-progressive");
  const auto document = OpenPhoto(Put(good));
  const Picture before = PictureOf(*document);

  std::filesystem::create_directory(folder / "folder.jpg");
  std::filesystem::permissions(Put(good, "private.jpg"), std::filesystem::perms::none);
  std::filesystem::permissions(folder.Path(), std::filesystem::perms::all);
  const std::pair<path, FailureCode> cases[] = {
      {Put(BytesOf("Dear diary, this is not a photo."), "text.jpg"), kErrUnknownFormat},
      {Put({good.begin(), good.begin() + good.size() * 3 / 4}, "cut.jpg"), kErrJpegCutShort},
      {Put({progressive.begin(), progressive.end() - 500}, "cut too.jpg"), kErrJpegCutShort},
      {Put({good.begin(), good.begin() + 9}, "tiny.jpg"), kErrFileIsEmpty},
      {Put({}, "empty.jpg"), kErrFileIsEmpty},
      {Put(jpeg::Cjpeg(Picture(60000, 8, 1), ""), "wide.jpg"), kErrJpegUnreadable},
      {folder / "private.jpg", kErrNoPermission},
      {folder / "folder.jpg", kErrFileIsFolder},
      {folder / "gone.jpg", kErrFileNotFound},
  };

  RecordedAlerts recorded;
  // Privileges are dropped only after the files are made, since root could read private.jpg in
  // spite of its permissions. The folder was opened to all so that the plain user can still enter
  // it.
  const WithoutPrivileges plainUser;
  for (const auto& [file, code] : cases) {
    SCOPED_TRACE(file);
    const auto failure = Protect([&] { OpenPhoto(file); });
    ASSERT_TRUE(failure);
    EXPECT_EQ(failure->code, code);
    EXPECT_EQ(failure->detail, file.filename());

    // Reading into a document that is already open must fail as well, and leave its pixels alone.
    EXPECT_TRUE(Protect([&] { document->ReadDocument(file); }));
    EXPECT_TRUE(PictureOf(*document) == before);
  }
  // These files end in a failure for the caller to report, and not in an alert.
  EXPECT_TRUE(recorded.shown.empty());
}

TEST_F(JpegFormat, WorkDoneAheadIsOnlyForThatFileAsItIsNow) {
  const Bytes photo = jpeg::Cjpeg(jpeg::MakePhoto(400, 300), "");
  for (const Bytes& file : {photo, jpeg::Jpegtran(photo, "-progressive")}) {
    const Picture expected = PictureOf(*OpenPhoto(Put(file)));
    const JPEGReadAhead readAhead(folder / "photo.jpg");
    // The same bytes under another name are not enough: work done ahead is bound to its file.
    EXPECT_FALSE(JPEGReadAhead::Take(TDiskFile(Put(file, "other.jpg"))));
    EXPECT_TRUE(PictureOf(*OpenPhoto(folder / "photo.jpg")) == expected);
    // Opening has used up the prepared work, so a second taker gets nothing.
    EXPECT_FALSE(JPEGReadAhead::Take(TDiskFile(folder / "photo.jpg")));
  }

  {
    // The file is replaced after this was set up for it. What opens must be the new photo, of 48
    // rows by 64 columns.
    const JPEGReadAhead ofOldFile(folder / "photo.jpg");
    Put(jpeg::Cjpeg(jpeg::MakePhoto(64, 48), ""));
    EXPECT_EQ(OpenPhoto(folder / "photo.jpg")->GetBounds(), LongRect(0, 0, 48, 64));
  }
  // Damage must come out as the same failure with work done ahead as without it.
  const JPEGReadAhead ofDamagedFile(Put({photo.begin(), photo.begin() + photo.size() * 3 / 4}));
  EXPECT_EQ(FailureCodeOf([&] { OpenPhoto(folder / "photo.jpg"); }), kErrJpegCutShort);
}

TEST_F(JpegFormat, TheConverterReportsABadFileAndWritesNothing) {
  const path text = Put(BytesOf("Dear diary, this is not a photo."), "diary.jpg");
  const ToolResult result = RunTool(Quoted(CONVERT_PHOTO) + " " + Quoted(text) + " " + Quoted(saved));
  EXPECT_EQ(result.exitCode, 1);
  EXPECT_THAT(result.output, testing::AllOf(HasSubstr("diary.jpg"), HasSubstr("not a kind of file")));
  EXPECT_FALSE(exists(saved));
}

TEST_F(JpegFormat, PrintingInksAreRefusedWithOneAlert) {
  RecordedAlerts recorded;
  const path inks = Put(jpeg::Encode(jpeg::MakePhoto(16, 16, 4)), "inks.jpg");
  TDiskFile file(inks);
  // A preview is refused without an alert, so the single one counted below comes from opening.
  EXPECT_FALSE(FindFileFormatByName("JPEG")->ReadDocumentPreview(file, {64, 64}));
  EXPECT_EQ(FailureCodeOf([&] { OpenPhoto(inks); }), kErrReported);
  ASSERT_EQ(recorded.shown.size(), 1u);
  EXPECT_EQ(recorded.shown[0].number, kAlertModeNotOpened);
  EXPECT_EQ(recorded.shown[0].texts[0], "inks.jpg");
}

TEST_F(JpegFormat, PlainSaveFollowsTheFileButNotBelowTheDefault) {
  const Picture picture = jpeg::MakePhoto(200, 150);
  // With the lowest quality remembered, the memory cannot be what lifts the result to the default.
  RememberJPEGOptions({.quality = jpeg::kLowestQuality});
  EXPECT_EQ(OptionsOf(*OpenPhoto(Put(jpeg::Cjpeg(picture, "-quality 30")))).quality, kDefaultJPEGQuality);

  const path fine = Put(jpeg::Cjpeg(picture, "-quality 96 -progressive"));
  const auto document = OpenPhoto(fine);
  EXPECT_GE(OptionsOf(*document).quality, 6);
  // Saves over the progressive file. The options taken on opening have no progression, so the new
  // file must be baseline.
  document->GetFileHandler().Save(SaveKind::kSave);
  EXPECT_EQ(jpeg::ReadHeader(BytesOfFile(fine)).info.codingMode, jpeg::CodingMode::kBaseline);
  EXPECT_EQ(OptionsOf(*OpenPhoto(fine)),
            (JPEGOptions{.quality = OptionsOf(*document).quality, .optimised = true}));
}

TEST_F(JpegFormat, StoredOptionsBecomeTheNextProposalIfTheyMakeSense) {
  OpenPhoto(PutWithBlocks({{.id = resource_id::kJpegOptions, .data = {0, 7}}}));
  EXPECT_EQ(LastJPEGOptions(), JPEGOptions{.quality = 7});
  OpenPhoto(PutWithBlocks({{.id = resource_id::kJpegOptions, .data = {0, 9, 1, 1, 0, 77, 1}}}));
  // After the second block the quality is still 7 while both switches have changed, so a block is
  // judged value by value and not accepted or refused as a whole.
  EXPECT_EQ(LastJPEGOptions(), (JPEGOptions{.quality = 7, .progressive = true, .optimised = true}));
}

TEST_F(JpegFormat, ChosenOptionsReachTheFile) {
  const auto document = OpenPhoto(PutWithBlocks({{.id = resource_id::kWorkPath}, {.id = 4321}}));
  static_cast<TJPEGFileFormat&>(*document->FileFormat())
      .SetOptions({.quality = 8, .progressive = true, .scanScript = 3, .keepFlag = false});
  SavePhotoAs(*document, saved);
  EXPECT_THAT(Exiftool("-s3 -EncodingProcess", saved), HasSubstr("Progressive"));
  EXPECT_LE(Compare(jpeg::Djpeg(BytesOfFile(saved)), PictureOf(*document)).largest, 4);
  // keepFlag was false, so the work path is gone and the other block is all that remains.
  EXPECT_EQ(OpenPhoto(saved)->Properties().foreign.blocks, ImageResourceBlocks{{.id = 4321}});
}

TEST_F(JpegFormat, OnlyACopyMayLoseChannels) {
  // The flags say whether a layout may be saved as the document's own file and as a copy. An extra
  // channel may be lost in a copy only, and 16 bits or indexed color rule out both. CMYK is also
  // for copies alone; such a file could not be opened again.
  const struct {
    ChannelLayout layout;
    bool asOwnFile;
    bool asCopy;
  } cases[] = {
      {{ImageMode::kCMYK, 8, 4}, false, true},
      {{ImageMode::kRGB, 8, 4}, false, true},
      {{ImageMode::kRGB, 16, 3}, false, false},
      {{ImageMode::kIndexed, 8, 1}, false, false},
  };
  const TFileFormat& format = *FindFileFormatByName("JPEG");
  for (const auto& [layout, asOwnFile, asCopy] : cases) {
    TImageDocument document;
    document.SetFormat({20, 20}, layout, kErrGeneral);
    EXPECT_EQ(format.CanSaveDocument(document, SaveKind::kSaveAs), asOwnFile);
    ASSERT_EQ(format.CanSaveDocument(document, SaveKind::kCopy), asCopy);
    if (!asCopy) continue;
    document.AllocateChannels();
    document.FillChannels();
    document.GetFileHandler().SaveTo(saved, format.CloneFormat(), SaveKind::kCopy);
    // 400 is 20 by 20 pixels, and counting only color channels shows that the fourth channel of
    // the RGB image was left out.
    EXPECT_THAT(jpeg::Decode(BytesOfFile(saved)).samples,
                testing::AllOf(testing::SizeIs(400 * document.CountColorChannels()), testing::Each(255)));
  }
}

TEST_F(JpegFormat, WhatIsCarriedDoesNotPileUp) {
  // 70001 bytes exceed what one segment can carry, so the block has to be split, and its odd
  // length calls for padding.
  SavePhotoAs(*OpenPhoto(PutWithBlocks({{.id = 4321, .data = Bytes(70001, 7)}})), saved);
  const auto segments = jpeg::ReadHeader(BytesOfFile(saved)).segments;
  // Reads and writes the same file. A second round that added or doubled a segment would change
  // the list.
  SavePhotoAs(*OpenPhoto(saved), saved);
  EXPECT_TRUE(jpeg::ReadHeader(BytesOfFile(saved)).segments == segments);
  EXPECT_EQ(OpenPhoto(saved)->Properties().foreign.blocks.at(0).data, Bytes(70001, 7));
}

TEST_F(JpegFormat, ANewThumbnailSparesWhatFollowsTheOldOneAndGoesIfThereIsNoRoom) {
  // The first size leaves room for a new thumbnail, the second none. The filler of 0x77 stands for
  // data behind the old thumbnail, which must neither move nor change.
  for (const size_t size : {size_t{4000}, kLongestExifInJpeg}) {
    const auto document = OpenPhoto(PutCameraPhoto(jpeg::MakePhoto(320, 240), ""));
    document->Properties().geometryChanged = true;
    Bytes& exif = document->Properties().foreign.details.exif;
    // Relies on the Exif being shorter than 4000 bytes; the unsigned difference would wrap around
    // otherwise.
    const size_t added = size - exif.size();
    exif.resize(size, 0x77);
    SavePhotoAs(*document, saved);

    const Bytes written = OpenPhoto(saved)->Properties().foreign.details.exif;
    EXPECT_THAT(std::span(written).subspan(size - added, added), testing::Each(0x77));
    if (size == kLongestExifInJpeg) {
      EXPECT_EQ(Exiftool("-s3 -Make -ThumbnailLength -Warning", saved), "Maker\n");
    } else {
      EXPECT_EQ(ThumbnailOf(saved).columns, 160);
    }
  }
}

TEST_F(JpegFormat, SegmentsInSeveralPiecesStayWholeAndTheIndexOfFurtherPicturesGoesWithThem) {
  // The text mentions an orientation and must come through untouched, although the photo has a
  // real mark of 6 to deal with. With about 150000 bytes of text and 200000 of profile, both need
  // several segments.
  const path text = Put(BytesOf("tiff:Orientation=6 " + std::string(150000, 'x')), "long.txt");
  Bytes profile = LeastColorProfile();
  profile.resize(200000, 9);
  // An ICC profile begins with its own length, which has to match the new size.
  TByteWriter(profile).WriteLong(200000);
  const jpeg::Segment index = {jpeg::kApp2, {'M', 'P', 'F', 0}};
  const path photo = Put(jpeg::Encode(jpeg::MakePhoto(48, 32), {.segments = {MarkedWith(6), index}}));
  Exiftool("-m -overwrite_original -XMP-dc:Description'<='" + Quoted(text) + " -ICC_Profile'<='" +
               Quoted(Put(profile, "big.icc")),
           photo);
  Bytes file = BytesOfFile(photo);
  file.resize(file.size() + 5000, 0xFF);

  SavePhotoAs(*OpenPhoto(Put(file)), saved);
  EXPECT_TRUE(BytesOf(Exiftool("-b -Description", saved)) == BytesOfFile(text));
  EXPECT_TRUE(BytesOf(Exiftool("-b -ICC_Profile", saved)) == profile);
  EXPECT_THAT(jpeg::ReadHeader(BytesOfFile(saved)).segments, testing::Not(testing::Contains(index)));
}

TEST_F(JpegFormat, ACopyOfALayeredImageIsWhatItLooksLikeOnWhite) {
  const auto document = OpenPhoto(Put(jpeg::Encode(jpeg::MakePhoto(16, 16))));
  for (const int index : {0, 1}) {
    const auto layer = MakeCounted<TLayer>();
    for (const int slot : {0, 1, 2})
      layer->channels[slot] = NewConstantPixelBuffer(document->GetBounds(), 8, 0);
    // Black at 128 of 255 over white gives 127, and a second such layer brings that to 63.
    layer->channels[kTransparencySlot] = NewConstantPixelBuffer(document->GetBounds(), 8, 128);
    document->ImageData()->AddLayer(index, layer);
  }
  for (const AlphaChannels alpha : {AlphaChannels::kIncluded, AlphaChannels::kExcluded}) {
    document->GetFileHandler().SaveTo(saved, document->FileFormat()->CloneFormat(), SaveKind::kCopy, alpha);
    EXPECT_THAT(jpeg::Djpeg(BytesOfFile(saved)).samples, testing::Each(testing::AnyOf(63, 64)));
  }
  // Flattening is for the file alone; the document keeps its layers.
  EXPECT_EQ(document->ImageData()->CountLayers(), 2);
}

TEST_F(JpegFormat, StreamsWrapTheSameDataInText) {
  const auto document = OpenPhoto(Put(jpeg::Encode(jpeg::MakePhoto(300, 200))));
  const Bytes plain = jpeg::Encode(PictureOf(*document));
  Bytes text;
  TByteWriter writer(text);
  TJPEGOutputStream(writer, {.columns = 300, .rows = 200}, JPEGWrapping::kAscii85)
      .WriteImage(document->GetChannels());
  EXPECT_TRUE(jpeg::DecodeAscii85(text).bytes == plain);

  const auto read = [&] {
    // Allocates anew, so that the pixels compared come from the stream and not from before.
    document->AllocateChannels();
    TJPEGInputStream(text, JPEGWrapping::kAscii85).ReadImage(document->GetChannels(), {});
  };
  read();
  EXPECT_TRUE(PictureOf(*document) == jpeg::Decode(plain));
  // This character lies outside the Ascii85 alphabet, so decoding breaks off in the middle of the
  // data.
  text[text.size() / 2] = '{';
  EXPECT_EQ(FailureCodeOf(read), kErrJpegCutShort);
}

// Run this under the sanitisers after a change to anything that reads segments or blocks.
TEST_F(JpegFormat, CutAndFlippedMetadataDoesNoHarm) {
  const Picture picture = jpeg::MakePhoto(8, 8);
  const auto source = OpenPhoto(PutCameraPhoto(picture, "-Orientation=1 -XMP-tiff:Orientation=6"));
  // Fills in more properties, so that the saved file has more metadata to damage.
  ImageProperties& properties = source->Properties();
  properties.caption.emplace().keywords = {"sea", "sand"};
  properties.printRecord.emplace();
  properties.printSettings.borderWidth = kFixedOne;
  properties.printSettings.backgroundColor.SetGrayByte(9);
  SavePhotoAs(*source, saved);
  Exiftool("-overwrite_original -n -IFD0:Orientation=6 -ExifImageWidth=8", saved);

  const auto tryWith = [&](const jpeg::Segment& segment) {
    // The first Exif counts, and a density of 1 sends the reader there for the resolution.
    const path file = Put(jpeg::Encode(picture, {.densityH = 1, .segments = {segment, MarkedWith(6)}}));
    const auto failure = Protect([&] {
      const auto document = OpenPhoto(file);
      document->Properties().geometryChanged = true;
      TDiskFile scratch = TDiskFile::NewScratchFile(folder.Path());
      document->FileFormat()->WriteDocument(*document, scratch);
    });
    if (failure) {
      // Damaged image resources may be refused, as damaged data. Broken Exif or XMP must not stop
      // the photo from being opened or saved.
      EXPECT_TRUE(jpeg::HoldsImageResources(segment) && failure->code == kErrDamagedData) << failure->code;
    }
  };

  for (const jpeg::Segment& segment : jpeg::ReadHeader(BytesOfFile(saved)).segments) {
    if (segment.marker != jpeg::kApp1 && !jpeg::HoldsImageResources(segment)) continue;
    // Each position gets two trials: the segment cut off there, and the whole segment with that
    // byte changed. At every third position only the top bit flips, elsewhere all eight do. The
    // limit of 600 bytes bounds the number of files written.
    for (size_t at = 0; at < std::min<size_t>(segment.data.size(), 600); ++at) {
      tryWith({segment.marker, {segment.data.begin(), segment.data.begin() + at}});
      jpeg::Segment flipped = segment;
      flipped.data[at] ^= at % 3 == 0 ? 0x80 : 0xFF;
      tryWith(flipped);
    }
  }
}

}  // namespace
