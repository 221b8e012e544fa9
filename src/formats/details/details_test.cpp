/*
 * Saves photos through the file formats and lets outside tools such as exiftool, djpeg, gm and
 * tiffinfo judge what has come through, so that a mistake the program makes both in writing and in
 * reading still shows. The photo with everything is the common start: the tests for saving through
 * the formats, for edited captions and for nearly full Exif open it, and the table test measures
 * each format with it. The test of the maker's note needs no photo and builds its TIFF and Exif
 * bytes itself.
 */
#include <gmock/gmock.h>

#include <fstream>
#include <map>
#include <regex>

#include "document/formats/format_list.h"
#include "document/testing/layered_documents.h"
#include "formats/details/exif_directory.h"
#include "formats/testing/format_fixture.h"
#include "formats/testing/photo_files.h"
#include "formats/tiff/directory.h"
#include "formats/tiff/directory_writer.h"
#include "formats/tiff/photo_tags.h"
#include "foundation/files/disk_file.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/text/text.h"
#include "jpeg/testing/reference_tools.h"

namespace {

using testing::HasSubstr;

class Details : public FormatFixture {
protected:
  // A photo that lies on its side, with all that cameras and other programs add.
  void PutPhotoWithEverything() const {
    PutFile(folder / "photo.jpg", jpeg::Cjpeg(jpeg::MakePhoto(96, 64), "-quality 92"));
    PutFile(folder / "thumbnail.jpg", jpeg::Cjpeg(jpeg::MakePhoto(16, 8), ""));
    PutFile(folder / "profile.icc", LeastColorProfile());
    // With -n the orientation is given as the bare number 6, and -m lets exiftool go on after
    // minor complaints. The keyword is long so that one cut short is noticed: the first test looks
    // for its last words.
    Exiftool(
        "-overwrite_original -m -n -Orientation=6 -Make=Maker -Artist=Łucja '-DateTimeOriginal=2019:07:14 "
        "10:20:30' "
        "-ISO=200 -GPSLatitude=48.5 -GPSLatitudeRef=N -GPSLongitude=9.25 -GPSLongitudeRef=E "
        "-InteropIndex=R98 "
        "-XMP-dc:Title=Strand -XMP-tiff:Orientation=6 -XMP-GCamera:MicroVideo=1 "
        "-IPTC:Caption-Abstract=Holiday "
        "-IPTC:Keywords='a keyword that is longer than thirty-one letters' -ICC_Profile'<='" +
            Quoted(folder / "profile.icc") + " -ThumbnailImage'<='" + Quoted(folder / "thumbnail.jpg"),
        folder / "photo.jpg");
  }

  // With -a repeated tags are listed too, and -G1 puts the group in front, so the same tag in two
  // places gives two lines. Asking for -Warning brings exiftool's complaints about damaged data
  // into the text.
  std::string DetailsIn(const std::string& name) const {
    return Exiftool(
        "-a -G1 -s -n -Make -Artist -Orientation -ExifIFD:all -GPS:all -InteropIFD:all -XMP:all -IPTC:all "
        "-ICC_Profile:all -Warning",
        folder / name);
  }
};

TEST_F(Details, AllOfThemGoThroughEveryFormatThatKeepsThem) {
  PutPhotoWithEverything();
  // One open and save makes the yardstick: the photo has been turned upright here, so later files
  // are compared with this one and not with what the camera wrote.
  Save(*Open("photo.jpg"), "straight.jpg");
  const std::string wanted = DetailsIn("straight.jpg");
  for (const char* part : {"Maker", "Łucja", "2019:07:14", "48.5", "R98", "Strand", "Holiday",
                           "thirty-one letters", "acsp", "Orientation                     : 1"})
    EXPECT_THAT(wanted, HasSubstr(part));
  // The mark said that a film follows the photo. No film is written behind the new file, so the
  // mark has to be 0.
  EXPECT_THAT(wanted, testing::ContainsRegex("MicroVideo +: 0"));
  EXPECT_THAT(wanted, testing::Not(testing::ContainsRegex("Orientation +: 6")));

  std::string last = "photo.jpg";
  // These lines may differ from format to format, such as the orientation in the main directory,
  // so they are taken out on both sides before comparing.
  const std::regex notOfEveryFile("(\\[IFD0\\] +Orientation|\\[ExifTool\\]).*\n");
  // Each file is made from the one before it, so a loss in any step is carried on and shows in the
  // later ones. The kqd files are not given to exiftool; what they lose shows in the file saved
  // from them.
  for (const std::string next : {"a.kqd", "a.tif", "a.png", "b.kqd", "b.jpg", "b.png", "b.tif", "c.jpg"}) {
    Save(*Open(last), next);
    last = next;
    if (next.ends_with("kqd")) continue;
    EXPECT_EQ(std::regex_replace(DetailsIn(next), notOfEveryFile, ""),
              std::regex_replace(wanted, notOfEveryFile, ""))
        << next;
    EXPECT_EQ(Open(next)->GetBounds().Size(), (LongPoint{96, 64}));
  }
  // The thumbnail put into the photo measured 16 by 8. One with 96 rows can't be that one, so it
  // was made from the upright photo.
  const std::string thumbnail = Exiftool("-b -ThumbnailImage", folder / last);
  EXPECT_EQ(jpeg::Djpeg(std::vector<uint8_t>(thumbnail.begin(), thumbnail.end())).rows, 96);
}

TEST_F(Details, AnEditedDescriptionIsTheSameWhereverOthersLookForIt) {
  PutPhotoWithEverything();
  // The same old words stand in four places, one of them a German alternative in the XMP, so that
  // a place the save forgets is found by searching the raw bytes.
  Exiftool(
      "-overwrite_original -IPTC:Caption-Abstract='Old words' -IFD0:ImageDescription='Old words' "
      "-XMP-dc:Description='Old words' -XMP-dc:Description-de='Old words'",
      folder / "photo.jpg");
  const auto photo = Open("photo.jpg");
  // The first text has a letter outside ASCII and signs that XML must escape, the second is
  // shorter than the four bytes of a tag's entry, and the third takes the caption away.
  for (const std::string text : {"Łucja & <Ann>", "Ann", ""}) {
    photo->Properties().caption->text = text;
    Save(*photo, "a.jpg");
    Save(*Open("a.jpg"), "a.tif");
    EXPECT_EQ(Open("a.tif")->Properties().caption->text, text);
    for (const char* name : {"a.jpg", "a.tif"}) {
      const std::vector<uint8_t> bytes = BytesOfFile(folder / name);
      EXPECT_THAT(std::string(bytes.begin(), bytes.end()), testing::Not(HasSubstr("Old words")));
      // For an empty caption the values exiftool prints are not compared; that the old words are
      // gone and the caption reads back empty is enough.
      if (text.empty()) continue;
      // With -s3 exiftool prints bare values, one to a line, so three equal lines mean that IPTC,
      // Exif and XMP agree.
      EXPECT_EQ(
          Exiftool("-s3 -IPTC:Caption-Abstract -IFD0:ImageDescription -XMP-dc:Description", folder / name),
          text + "\n" + text + "\n" + text + "\n");
    }
  }
}

// A JPEG has no room for longer Exif.
TEST_F(Details, ADescriptionDoesNotCostExifThatIsNearlyFull) {
  PutPhotoWithEverything();
  Exiftool("-overwrite_original -IFD0:ImageDescription='Old words'", folder / "photo.jpg");
  const auto photo = Open("photo.jpg");
  // A JPEG segment has at most 65,535 bytes, counting two for its length and six for the Exif
  // mark, which leaves 65,527. From 65,400 there are 127 to go, too few for the 500 letters below.
  // The date must survive all the same.
  photo->Properties().foreign.details.exif.resize(65'400);
  photo->Properties().caption->text = std::string(500, 'w');
  Save(*photo, "a.jpg");
  EXPECT_THAT(DetailsIn("a.jpg"), HasSubstr("2019:07:14"));
}

// Its offsets count from the start of the file.
TEST_F(Details, AMakersNoteStaysInItsPlaceInEitherByteOrder) {
  using namespace tif;
  const std::vector<uint8_t> note(300, 0x55);
  DirectoryWriter camera(ByteOrder::kBigEndian), exif(ByteOrder::kBigEndian);
  camera.SetBytesAt(500, Tag::kMakerNote, Type::kUndefined, note);
  // Four different bytes show a wrong byte order: read the other way round the number would be
  // 0x04030201. The tag itself is just a carrier for it.
  camera.Set(Tag::kResolutionUnit, Type::kLong, {0x01020304});
  exif.SetSubdirectory(Tag::kCameraDirectory, std::move(camera));
  const auto holdsNote = [&](const std::vector<uint8_t>& file) {
    return std::ranges::equal(std::span(file).subspan(500, 300), note);
  };
  // If the note did not stand at 500 to begin with, the checks below would prove nothing.
  ASSERT_TRUE(holdsNote(exif.ToBytes()));
  // The Exif stays big-endian while the TIFF around it takes both orders, so one round has to turn
  // the bytes of the numbers and still leave the note alone.
  for (const ByteOrder order : {ByteOrder::kBigEndian, ByteOrder::kLittleEndian}) {
    DirectoryWriter photo(order);
    // These 2000 bytes would cover positions 500 to 799 if the writer laid out values one after
    // another without keeping the note's place free.
    photo.SetBytes(Tag::kImageResources, Type::kByte, std::vector<uint8_t>(2000, 7));
    AddTagsOfExif(exif.ToBytes(), photo);
    const std::vector<uint8_t> file = photo.ToBytes();
    EXPECT_TRUE(holdsNote(file));
    TByteReader reader(file);
    // The way back, from the tags of a TIFF to Exif on its own, has to put the note at 500 once
    // more.
    std::vector<uint8_t> again = ExifFromTags(Directory(reader));
    EXPECT_TRUE(holdsNote(again));
    const auto directory = ExifDirectory::FirstOf(again)->Subdirectory(ExifTag::kCameraDirectory);
    EXPECT_EQ(directory->GetNumber(ExifTag::kResolutionUnit), 0x01020304u);
  }
}

// What the table in the README says, measured with programs that we did not write.
class WhatIsKept : public Details {
protected:
  using Row = std::map<std::string, std::string>;

  // "yes" if other programs find it, "ours" if only this one does.
  static std::string Found(bool byOthers, bool byUs) { return byOthers ? "yes" : byUs ? "ours" : "–"; }

  // Saves three documents one after another under the same name: the photo for the details, one
  // with a layer for transparency, and one with a fourth channel. Each column first asks another
  // program and then our own reader.
  Row Measure(const TFileFormat& format) const {
    const std::string name = "kept." + format.GetExtensions().front().LowerCaseText();
    Row row = {{"layers", Found(false, format.HoldsLayers())}, {"words", Found(false, format.HoldsWords())}};
    Save(*Open("photo.jpg"), name, &format);
    // For a format we can't read an empty document stands in, so its details count as missing and
    // "yes" can come from other programs alone.
    const auto again = format.CanRead() ? Open(name) : std::make_unique<TImageDocument>();
    const ImageProperties& properties = again->Properties();
    const PhotoDetails& details = properties.foreign.details;
    const std::string others = RunTool(
                                   "(exiftool -s -n -DateTimeOriginal -GPSLatitude -IPTC:Caption-Abstract "
                                   "-XMP-dc:Title -ICC_Profile:ProfileClass -ThumbnailImage " +
                                   Quoted(folder / name) + " 2>/dev/null)")
                                   .output;
    // With -s exiftool lists a tag's name when it has found the tag, so the name in the output is
    // proof enough.
    const auto say = [&](const char* tag) { return others.find(tag) != others.npos; };
    EXPECT_EQ(format.HoldsDetails(), !details.IsEmpty()) << name;
    // Others must find both the date and the place for "yes", while any Exif that we read back
    // makes it "ours".
    row["date and place"] = Found(say("DateTimeOriginal") && say("GPSLatitude"), !details.exif.empty());
    row["caption"] = Found(say("Caption-Abstract"), properties.caption.has_value());
    row["XMP"] = Found(say("Title"), !details.xmp.empty());
    row["profile"] = Found(say("ProfileClass"), !details.colorProfile.empty());
    row["preview"] = Found(say("ThumbnailImage"), format.HoldsThumbnail());

    const auto seeThrough = NewNoiseDocument({20, 30});
    seeThrough->ImageData()->AddLayer(0, NewNoiseLayer(*seeThrough->ImageData(), 5));
    Save(*seeThrough, name, &format);
    bool isSeen = false;
    // Pixels are compared if gm can read the file at all. Otherwise isSeen stays false and the
    // format gets no "yes".
    if (RunTool("gm identify " + Quoted(folder / name)).exitCode == 0)
      isSeen = static_cast<bool>(HoldsPixelsOf(name, *seeThrough));
    row["transparency"] = Found(isSeen, format.CanRead() && !Open(name)->IsFlat());

    const auto withMask = NewNoiseDocument({20, 30}, 1, {ImageMode::kRGB, 8, 4});
    Save(*withMask, name, &format);
    // tiffinfo reads TIFF, so for another format this column can become "ours" at best.
    const std::string samples = RunTool("tiffinfo " + Quoted(folder / name)).output;
    row["extra channels"] = Found(samples.find("Samples/Pixel: 4") != samples.npos,
                                  format.CanRead() && Open(name)->CountChannels() == 4);
    return row;
  }
};

TEST_F(WhatIsKept, IsWhatTheReadmeSays) {
  PutPhotoWithEverything();
  std::ifstream readme(FORMATS_README);
  // Without its first two characters "| a | b |" is "a | b |", which splits into "a" and "b". The
  // last bar ends the text, so no empty cell follows.
  const auto cellsOf = [](const std::string& line) {
    std::vector<std::string> cells;
    std::istringstream stream(line.substr(2));
    for (std::string cell; std::getline(stream, cell, '|');) cells.push_back(TrimSpaces(cell));
    return cells;
  };
  std::string line;
  while (std::getline(readme, line) && !line.starts_with("| file")) continue;
  const std::vector<std::string> columns = cellsOf(line);
  std::getline(readme, line);  // under the heads
  int rows = 0;
  for (; std::getline(readme, line) && line.starts_with("|"); ++rows) {
    const std::vector<std::string> cells = cellsOf(line);
    // The first cell, joined to "photo", gives a file name whose ending chooses the format.
    const TFileFormat* format = FileFormatForName("photo" + cells.at(0));
    ASSERT_TRUE(format) << line;
    // What is measured must have a column of the same name, so a new entry in Measure needs one in
    // the table too.
    for (const auto& [what, found] : Measure(*format)) {
      const auto column = std::ranges::find(columns, what);
      ASSERT_NE(column, columns.end()) << what;
      EXPECT_EQ(cells.at(column - columns.begin()), found) << cells[0] << " " << what;
    }
  }
  // Guards against a table that breaks off early and would pass with the few rows that were read.
  EXPECT_EQ(rows, 8);
}

}  // namespace
