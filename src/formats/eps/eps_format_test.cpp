/*
 * Saves small photos through the EPS format and checks the result from outside: Ghostscript draws
 * the file, or the program opens it again, and the pixels are compared with those of the document.
 * Save and Put both write into the fixture's temporary folder, Render runs Ghostscript on a file
 * there, and TextOf gives its bytes for checks of the text. Questions to the user go to the
 * recorded alerts, whose answer a test sets before the step that asks. The tests need gs and
 * tiffinfo on the machine that runs them.
 */
#include "formats/eps/eps_format.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "codes/formats/eps.h"
#include "codes/jpeg.h"
#include "commands/convert/mode_change.h"
#include "document/formats/format_list.h"
#include "document/testing/layered_documents.h"
#include "formats/formats.h"
#include "formats/testing/photo_files.h"
#include "formats/testing/rendered_pages.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/file_replacement.h"
#include "foundation/files/paths.h"
#include "foundation/testing/recorded_alerts.h"
#include "testing/expect_failure.h"
#include "testing/temporary_folder.h"

namespace {

using jpeg::Picture;
using std::filesystem::path;
using testing::HasSubstr;
using testing::Not;
using enum ImageMode;
using enum PostScriptEncoding;

// Render runs this ahead of the file, so code that looks up languagelevel finds 1 and takes its
// Level 1 branch, although the interpreter can do more.
const std::string kLevel1 = "/languagelevel 1 def";

// A CMYK document holds 255 for no ink, while Ghostscript's CMYK page holds 255 for full ink; this
// turns one into the other.
Picture Inverted(Picture picture) {
  for (uint8_t& sample : picture.samples) sample = uint8_t(255 - sample);
  return picture;
}

// Copies one run of samples, which relies on a picture holding its channels as whole planes, one
// after another.
Picture OneChannelOf(const Picture& picture, int channel) {
  Picture one(picture.columns, picture.rows, 1);
  std::copy_n(&picture.At(channel, 0, 0), one.samples.size(), one.samples.begin());
  return one;
}

// Converts a flattened duplicate, so the document under test keeps its mode and layers.
Picture PictureInMode(const TImageDocument& document, ImageMode mode) {
  const auto copy = document.Duplicate(TImageDocument::Duplication::kFlatten);
  ConvertDocumentMode(*copy, {mode});
  return PictureOf(*copy);
}

// Each test gets a folder and a list of alerts of its own.
class EpsFormat : public testing::Test {
protected:
  EpsFormat() { RegisterFileFormats(); }

  // A second call with the same name replaces the first file, so a test must render or read a file
  // before it saves the next. Plates of a DCS file land in the same folder, named after the main
  // file: photo.C, photo.M, photo.Y and photo.K.
  path Save(TImageDocument& document, const EPSOptions& options, const std::string& name = "photo.eps") {
    auto format = FileFormatForExtension(ExtensionCode("EPS"))->CloneFormat();
    dynamic_cast<TEPSFormat&>(*format).SetOptions(options);
    document.GetFileHandler().SaveTo(folder / name, std::move(format), SaveKind::kCopy);
    return folder / name;
  }

  // The options not named here keep their defaults.
  static EPSOptions Plain(PostScriptEncoding encoding) {
    return {.preview = EPSPreviewKind::kNone, .encoding = encoding};
  }

  path Put(const std::string& text, const std::string& name = "made.eps") {
    ReplaceFileContents(folder / name, std::vector<uint8_t>(text.begin(), text.end()));
    return folder / name;
  }

  // Line ends and binary data stay in the string as they are in the file, so tests can search for
  // an exact "\r\n".
  static std::string TextOf(const path& file) {
    const std::vector<uint8_t> bytes = ReadFileContents(file);
    return {bytes.begin(), bytes.end()};
  }

  // `before` is PostScript that makes Ghostscript play another device. The file must leave the stack empty.
  Picture Render(const path& file, int components, const std::string& before = {}) {
    // Its grey device rounds.
    const std::string device = components == 4 ? "pamcmyk32" : "ppmraw";
    // At 72 dpi a pixel of the page is one point, and EPSCrop cuts the page to the bounding box,
    // so a photo of 72 dpi comes out pixel for pixel. The pstack at the end prints what the file
    // left on the stack.
    const ToolResult result =
        RunTool("gs -q -dEPSCrop -r72 -sDEVICE=" + device + " -o " + Quoted(folder / "page") + " -c '" +
                before + "' -f " + Quoted(file) + " -c pstack");
    // Together these catch a PostScript error, anything the file prints and anything it leaves on
    // the stack. Tests that ignore the returned picture still rely on them.
    EXPECT_EQ(result.exitCode, 0);
    EXPECT_EQ(result.output, "");
    // The ppmraw page has three channels; a grey drawing has the same values in each, so the first
    // is enough.
    const Picture page = ReadRenderedPage(folder / "page");
    return components == 1 ? OneChannelOf(page, 0) : page;
  }

  TemporaryFolder folder;
  RecordedAlerts alerts;
};

// Each mode is drawn in each coding, first as the interpreter is, then with the level set to 1.
TEST_F(EpsFormat, GhostscriptDrawsEveryModeAndCodingAtBothLevels) {
  // Calibrated colour goes through Ghostscript's own conversion.
  const struct {
    ImageMode mode;
    ImageMode drawnAs;
    int toleranceAtLevel2;
  } cases[] = {{kBitmap, kGreyscale, 0}, {kGreyscale, kGreyscale, 0}, {kIndexed, kRGB, 24},
               {kRGB, kRGB, 10},         {kCMYK, kCMYK, 0},           {kDuotone, kDuotone, 0}};
  for (const auto& [mode, drawnAs, tolerance] : cases) {
    const auto photo = NewPhotoInMode(mode);
    // A bitmap is compared as grey and an indexed photo as RGB, since the page has no such modes.
    Picture expected = mode == drawnAs ? PictureOf(*photo) : PictureInMode(*photo, drawnAs);
    if (mode == kCMYK) expected = Inverted(expected);
    for (const PostScriptEncoding encoding : {kHex, kBinary, kJpegBest}) {
      SCOPED_TRACE(testing::Message() << "mode " << int(mode) << ", encoding " << int(encoding));
      const path file = Save(*photo, Plain(encoding));
      const jpeg::Difference atLevel2 = Compare(Render(file, expected.components), expected);
      // JPEG loses detail, so an average error is checked, and Level 1 is left to a test of its
      // own. A mode that cannot be JPEG falls through to the strict comparison, even when a JPEG
      // coding was asked for.
      if (IsJpeg(encoding) && CanEncodeAsJpeg(mode)) {
        EXPECT_LT(atLevel2.rootMeanSquare, 6);
        continue;
      }
      EXPECT_LE(atLevel2.largest, tolerance);
      // Level 1 has no tolerance for any mode: the samples must arrive unchanged.
      EXPECT_EQ(Compare(Render(file, expected.components, kLevel1), expected).largest, 0);
    }
  }
}

TEST_F(EpsFormat, LabIsDrawnInColourAtLevel2AndAsItsLightnessAtLevel1) {
  const auto photo = NewPhotoInMode(kRGB);
  // Taken before the conversion to Lab, because the page is compared with the RGB colours the
  // photo had.
  const Picture colors = PictureOf(*photo);
  ConvertDocumentMode(*photo, {kLab});
  for (const PostScriptEncoding encoding : {kHex, kBinary}) {
    const path file = Save(*photo, Plain(encoding));
    EXPECT_LT(Compare(Render(file, 3), colors).rootMeanSquare, 8);
    // Channel 0 of a Lab document is the lightness, and its samples must arrive unchanged as grey.
    EXPECT_EQ(Render(file, 1, kLevel1), OneChannelOf(PictureOf(*photo), 0));
  }
}

TEST_F(EpsFormat, JpegAtLevel1ShowsANoteOnGrey) {
  // The size gives rows before columns: 60 rows of 400 pixels.
  const Picture page = Render(Save(*NewPhotoInMode(kRGB, {60, 400}), Plain(kJpegLow)), 1, kLevel1);
  // Row 50, column 200 lies on the grey ground of the note; the black samples counted next are its
  // letters.
  EXPECT_NEAR(page.At(0, 50, 200), 230, 1);
  EXPECT_GT(std::ranges::count(page.samples, 0), 100);
}

TEST_F(EpsFormat, ADeviceWithoutColourGetsTheGreyRowAndAPlateMakerItsInk) {
  const auto rgb = NewPhotoInMode(kRGB);
  // Makes the device report a single colorant, though the page is still written by ppmraw.
  const std::string grey = "/deviceinfo {<</Colors 1>>} def";
  EXPECT_LT(
      Compare(Render(Save(*rgb, Plain(kBinary)), 1, grey), PictureInMode(*rgb, kGreyscale)).rootMeanSquare,
      4);

  const auto inks = NewPhotoInMode(kCMYK);
  const path file = Save(*inks, Plain(kBinary));
  for (int ink = 0; ink < 4; ++ink) {
    // Acts as a device that prints one plate: of the four inks it keeps one and paints it as grey.
    // With inks .2 .4 .6 0 and ink 1 it takes .4 and sets grey to .6. Light grey means little ink,
    // as in the document, so the channel is compared without inverting it.
    const std::string plate =
        "/setcmykcolor {4 array astore " + std::to_string(ink) + " get 1 exch sub setgray} def";
    EXPECT_LE(Compare(Render(file, 1, plate), OneChannelOf(PictureOf(*inks), ink)).largest, 1) << ink;
  }
  // Zero is full ink in a document, so with black at 0 everywhere the grey row must be black
  // throughout, whatever the other inks hold.
  inks->GetChannelRef(3)->Fill(0);
  EXPECT_THAT(Render(Save(*inks, Plain(kHex)), 1, grey).samples, testing::Each(0));
}

TEST_F(EpsFormat, TransparentWhitesLeaveThePageAsItIs) {
  EPSOptions options = Plain(kHex);
  options.transparentWhites = true;
  const auto bitmap = NewPhotoInMode(kBitmap);
  const std::string text = TextOf(Save(*bitmap, options));
  // A fill of the page is put in front of the first gsave, so that it lies under the image.
  const size_t drawing = text.find("gsave");
  const path file = Put(text.substr(0, drawing) + ".4 setgray clippath fill " + text.substr(drawing));
  Picture expected = PictureOf(*bitmap);
  // White pixels must show the fill, which is .4 of 255, or 102; black ones stay 0.
  std::ranges::replace(expected.samples, 255, 102);
  EXPECT_EQ(Render(file, 1), expected);
  EXPECT_EQ(Render(file, 1, kLevel1), expected);
}

TEST_F(EpsFormat, ScreensAndTransferAreIncludedOnRequestAndRun) {
  EPSOptions options = Plain(kHex);
  options.includeScreens = options.includeTransfer = true;
  for (const ImageMode mode : {kGreyscale, kRGB, kCMYK, kDuotone}) {
    SCOPED_TRACE(int(mode));
    const auto photo = NewPhotoInMode(mode);
    // The option alone is not enough: while the settings leave screens to the printer, none is
    // written.
    EXPECT_THAT(TextOf(Save(*photo, options)), Not(HasSubstr("setscreen")));
    PrintSettings& settings = photo->Properties().printSettings;
    // Now the document has screens of its own, and the next check shows that the option is needed
    // as well.
    settings.grayScreen.flags = settings.colorScreens.flags = settings.duotoneScreens.flags = {false, false};
    EXPECT_THAT(TextOf(Save(*photo, Plain(kHex))), Not(HasSubstr("setscreen")));
    const path file = Save(*photo, options);
    EXPECT_THAT(TextOf(file), HasSubstr("setscreen"));
    // The picture is ignored; Render itself fails the test if the included code stops, prints or
    // leaves something on the stack.
    Render(file, 3);
    Render(file, 1, kLevel1);
  }

  const auto inks = NewPhotoInMode(kCMYK);
  // The ends of the dot range must print as the ends of the scale. Black at 20 comes out as full
  // ink, which is 255 on the CMYK page; cyan at 220 comes out as no ink, which is white, also 255,
  // on its grey plate.
  inks->Properties().dotRange = {20, 220};
  inks->GetChannelRef(0)->Fill(220);
  inks->GetChannelRef(3)->Fill(20);
  EXPECT_EQ(Render(Save(*inks, options), 4).At(3, 5, 5), 255);
  options.dcs = DCSKind::kNoComposite;
  Save(*inks, options);
  EXPECT_EQ(Render(folder / "photo.C", 1).At(0, 5, 5), 255);
}

TEST_F(EpsFormat, PreparedCellsComeWithScreensAtMultiplesOf45Degrees) {
  EPSOptions options = Plain(kHex);
  options.includeScreens = true;
  const auto photo = NewPhotoInMode(kGreyscale);
  SingleScreenSet& set = photo->Properties().printSettings.grayScreen;
  set.flags.printerDefault = false;
  // Pairs of an angle and the number of prepared cells expected: 7 at 45 degrees, 13 at 0, and
  // none at 30.
  for (const auto& [degrees, expected] : {std::pair{45, 7}, {0, 13}, {30, 0}}) {
    set.screen.angle = IntToFixed(degrees);
    const std::string text = TextOf(Save(*photo, options));
    int cells = 0;
    // Each search starts one character after the last match, so each occurrence counts once.
    for (size_t at = 0; (at = text.find("{setcustomscreen}", at + 1)) != text.npos;) ++cells;
    EXPECT_EQ(cells, expected);
  }
}

TEST_F(EpsFormat, BitmapGreyAndRgbOpenAgainWithResolutionCaptionAndOptions) {
  for (const ImageMode mode : {kBitmap, kGreyscale, kRGB}) {
    for (const PostScriptEncoding encoding : {kHex, kBinary, kJpegBest}) {
      SCOPED_TRACE(testing::Message() << "mode " << int(mode) << ", encoding " << int(encoding));
      // Rows of 37 pixels do not fill whole bytes in a bitmap (4 bytes and 5 bits), so the bits
      // left over at the end of a row are tried too.
      const auto photo = NewPhotoInMode(mode, {70, 37});
      photo->SetResolution(IntToFixed(301));
      photo->Properties().caption.emplace().text = "At the café";
      // ForMode fits the options to the mode, so the tolerance below goes by options.encoding and
      // not by the encoding of the loop.
      const EPSOptions options = Plain(encoding).ForMode(mode);
      const auto again = OpenPhoto(Save(*photo, options));
      EXPECT_EQ(again->Mode(), mode);
      EXPECT_LE(Compare(PictureOf(*again), PictureOf(*photo)).rootMeanSquare,
                IsJpeg(options.encoding) ? 5 : 0);
      EXPECT_EQ(again->Resolution(), photo->Resolution());
      EXPECT_EQ(again->Properties().caption, photo->Properties().caption);
      EXPECT_EQ(dynamic_cast<TEPSFormat&>(*again->FileFormat()).Options(), options);
      // The pixels came from the PostScript, so saving again needs no question.
      EXPECT_FALSE(again->FileFormat()->SaveNeedsDialog(*again));
    }
  }
}

TEST_F(EpsFormat, ACopyOfLayersIsThePhotoAsItLooks) {
  const auto layered = NewLayeredDocument();
  EXPECT_EQ(PictureOf(*OpenPhoto(Save(*layered, Plain(kHex)))), PictureInMode(*layered, kRGB));
}

// Three pixels of value 10 follow "beginimage\r". A line feed there could be taken for part of the
// line end, so the first is written as 11; the other two stay. The count takes in the 11
// characters of the command line and the 3 pixels, which makes 14.
TEST_F(EpsFormat, BinaryDataIsCountedAndNeverBeginsWithALineFeed) {
  const auto photo = NewPhotoInMode(kGreyscale, {1, 3});
  photo->GetChannelRef(0)->Fill('\n');
  EXPECT_THAT(TextOf(Save(*photo, Plain(kBinary))),
              HasSubstr("%%BeginBinary:         14\r\nbeginimage\r\v\n\n\r\n%%EndBinary\r\n"));
}

TEST_F(EpsFormat, EachPlateIsItsInkAndTheMainFileShowsTheComposite) {
  const auto photo = NewPhotoInMode(kCMYK);
  EPSOptions options = Plain(kBinary);
  options.dcs = DCSKind::kColorComposite;
  const path main = Save(*photo, options);
  // The main file names its plates but describes no pixels, so it cannot be opened from its own
  // data.
  EXPECT_THAT(TextOf(main), AllOf(HasSubstr("%%YellowPlate: photo.Y\r\n"), Not(HasSubstr("%ImageData"))));
  EXPECT_EQ(Render(main, 4), Inverted(PictureOf(*photo)));
  // Names come in the order of the channels, which ink follows. A plate is drawn as grey, where
  // 255 is no ink as in the document, so only the composite above is inverted.
  for (int ink = 0; const char* name : {"photo.C", "photo.M", "photo.Y", "photo.K"}) {
    EXPECT_EQ(Render(folder / name, 1), OneChannelOf(PictureOf(*photo), ink++));
  }
  EXPECT_TRUE(alerts.shown.empty());

  options.dcs = DCSKind::kGreyComposite;
  EXPECT_EQ(Render(Save(*photo, options), 1), PictureInMode(*photo, kGreyscale));
  // The second saving finds the plates of the first and asks once for all of them.
  EXPECT_EQ(alerts.shown.size(), 1u);
}

TEST_F(EpsFormat, OldPlatesStayWhenTheUserRefusesOrOneCannotBeWritten) {
  const auto photo = NewPhotoInMode(kCMYK);
  EPSOptions options = Plain(kHex);
  options.dcs = DCSKind::kNoComposite;
  const path cyan = Put("old", "photo.C");
  // The second button refuses to replace the old cyan plate.
  alerts.answer = 2;
  EXPECT_EQ(FailureCodeOf([&] { Save(*photo, options); }), kErrSilent);
  alerts.answer = kFirstButton;
  // A folder in the place of the black plate makes it impossible to write, after the user has
  // agreed to the replacement.
  std::filesystem::create_directory(folder / "photo.K");
  EXPECT_TRUE(FailureCodeOf([&] { Save(*photo, options); }));
  EXPECT_EQ(TextOf(cyan), "old");
  // The old cyan plate must survive the failure, and neither new plates nor temporary files may
  // stay behind.
  EXPECT_THAT(ListFolder(cyan.parent_path()), testing::ElementsAre(cyan, folder / "photo.K"));
}

TEST_F(EpsFormat, InksLabAndPlatesAreRefusedWithTheirAlert) {
  for (const auto& [mode, dcs] : {std::pair{kCMYK, DCSKind::kSingleFile},
                                  {kLab, DCSKind::kSingleFile},
                                  {kCMYK, DCSKind::kNoComposite}}) {
    const path file = Save(*NewPhotoInMode(mode), {.preview = EPSPreviewKind::kNone, .dcs = dcs});
    // Drops whatever saving showed, so that the check sees the alerts of opening alone.
    alerts.shown.clear();
    EXPECT_EQ(FailureCodeOf([&] { OpenPhoto(file); }), kErrReported);
    EXPECT_THAT(alerts.shown,
                testing::ElementsAre(testing::Field(&AlertRequest::number, kAlertModeNotOpened)));
  }
}

TEST_F(EpsFormat, ABlackPlateAloneOpensButOnlyFromBesideItsMainFile) {
  const auto grey = NewPhotoInMode(kGreyscale);
  const path plate = Save(*grey, Plain(kHex), "plate.K");
  // The folders in the plate's name belong to another system; what follows the last separator,
  // plate.K, is looked for beside the main file.
  EXPECT_EQ(PictureOf(*OpenPhoto(Put("%!PS\n%%BlackPlate: Disk:Work\\plate.K\n"))), PictureOf(*grey));
  std::filesystem::create_directory(folder / "inner");
  // Both names lead to an existing plate outside the folder inner. Cut to plate.K they find
  // nothing there, so the file must not open.
  for (const std::string& name : {std::string("../plate.K"), plate.string()}) {
    const path main = Put("%!PS\n%%BlackPlate: " + name + "\n", "inner/main.eps");
    EXPECT_EQ(FailureCodeOf([&] { OpenPhoto(main); }), kErrFileNotFound);
  }
}

// A line end in a name would finish the comment that holds it, and the rest would run as code; the
// closing brace of the spot function would do the same. Each would print "hacked", and Render
// fails on any output.
TEST_F(EpsFormat, NeitherANameNorASpotFunctionPutsCodeIntoTheFile) {
  const auto photo = NewPhotoInMode(kCMYK);
  HalftoneScreenSet& set = photo->Properties().printSettings.colorScreens;
  set.flags.printerDefault = false;
  set.screens[0].shape = DotShape::kCustom;
  set.screens[0].spotFunction = "{pop} (hacked) print";
  EPSOptions options = Plain(kHex);
  options.dcs = DCSKind::kGreyComposite;
  options.includeScreens = true;
  const std::string name = "a\n(hacked) print\r\f(hacked) print %";
  Render(Save(*photo, options, name + ".eps"), 1);
  Render(folder / (name + ".C"), 1);
  // With its ending the name has 254 characters, and the file must still open again.
  EXPECT_NO_THROW(OpenPhoto(Save(*NewPhotoInMode(kRGB), Plain(kHex), std::string(250, 'a') + ".eps")));
}

TEST_F(EpsFormat, FilesOfOtherProgramsOpenByTheirDescription) {
  // The exact box is .5 by .25 points for 2 by 1 pixels, so 4 pixels a point or 288 dpi; the
  // coarser box after it must not count. "gone" merely begins like the marker and is passed over.
  // Each pixel has three colours and a pad byte, so "abc.def." gives the planes ad, be and cf,
  // without the points.
  const auto photo =
      OpenPhoto(Put("%!PS\r\n%%HiResBoundingBox: 1 1 1.5 1.25\r\n%%BoundingBox: 0 0 9 9\r\n"
                    "%ImageData: 2 1 8 3 1 1 1 \"go\"\r\n%ImageDataLineFeedAware\r\n"
                    "gone\r\ngo\r\nabc.def."));
  EXPECT_THAT(PictureOf(*photo).samples, testing::ElementsAre('a', 'd', 'b', 'e', 'c', 'f'));
  EXPECT_EQ(photo->Resolution(), IntToFixed(288));

  const auto grey = NewPhotoInMode(kGreyscale);
  const std::string ours = TextOf(Save(*grey, Plain(kJpegBest)));
  // The text searched for has 12 characters, so the data starts right after its "\r".
  const std::string data = ours.substr(ours.find("\nbeginimage\r") + 12);
  const auto compressed = OpenPhoto(Put(
      "%!PS\n%%Creator: Orvek JPEG Compressor 1\n/r 24 def /c 37 def\n/DeviceGray\n%%BeginData: 9\n" + data));
  EXPECT_LT(Compare(PictureOf(*compressed), PictureOf(*grey)).rootMeanSquare, 5);

  const auto inks = NewPhotoInMode(kCMYK);
  const std::string inkText = TextOf(Save(*inks, Plain(kJpegBest)));
  const auto compressedInks =
      OpenPhoto(Put("%!PS\n%%Creator: Orvek JPEG Compressor 1\n/r 24 def /c 37 def\n/DeviceCMYK\n"
                    "%%BeginData: 9\n" +
                    inkText.substr(inkText.find("\nbeginimage\r") + 12)));
  EXPECT_EQ(compressedInks->Mode(), kCMYK);
  // The JPEG holds 255 for full ink. For this creator the reader does not turn the amounts round,
  // so the opened document is the inverse of the saved one.
  EXPECT_LT(Compare(PictureOf(*compressedInks), Inverted(PictureOf(*inks))).rootMeanSquare, 5);

  // The JPEG is 37 pixels wide, but the comment says 36.
  const path wrongSize = Put("%!PS\n%ImageData: 36 24 8 1 0 1 6 \"go\"\ngo\n" + data);
  EXPECT_EQ(FailureCodeOf([&] { OpenPhoto(wrongSize); }), kErrJpegUnreadable);
}

TEST_F(EpsFormat, WhatCannotBeReadIsRefusedWithItsReason) {
  // The numbers are columns, rows, depth, mode, pad channels, block size and coding, then the
  // marker. Most cases break one rule: a block size of 2 is neither 1 nor the width of 4, and
  // coding 3 is JPEG, which allows no pad channel. The last ones are well formed but end before
  // the marker or the data they announce.
  const std::pair<std::string, FailureCode> cases[] = {
      {"0 0 moveto", kErrNoPixelsInEps},
      {"%ImageData: 0 1 8 1 0 1 2 \"go\"", kErrBadEpsImage},
      {"%ImageData: 1 30001 8 1 0 1 2 \"go\"", kErrBadEpsImage},
      {"%ImageData: 1 1 4 1 0 1 2 \"go\"", kErrBadEpsImage},
      {"%ImageData: 1 1 1 3 0 1 2 \"go\"", kErrBadEpsImage},
      {"%ImageData: 1 1 8 5 0 1 2 \"go\"", kErrBadEpsImage},
      {"%ImageData: 1 1 8 1 17 1 2 \"go\"", kErrBadEpsImage},
      {"%ImageData: 4 1 8 3 0 2 2 \"go\"", kErrBadEpsImage},
      {"%ImageData: 4 1 8 3 1 1 3 \"go\"", kErrBadEpsImage},
      {"%ImageData: 1 1 8 1 0 1 7 \"go\"", kErrBadEpsImage},
      {"%ImageData: 1 1 8 1 0 1 2 \"go", kErrBadEpsImage},
      {"%ImageData: 1 1 8 1 0 1 2 \"go\"\nstop\n00", kErrEndOfFile},
      {"%ImageData: 30000 30000 8 3 16 1 2 \"go\"\ngo\n00", kErrEndOfFile},
      {"%BeginMarrowick: 2000000000\n%00", kErrEndOfFile},
  };
  for (const auto& [text, code] : cases) {
    const path file = Put("%!PS\n" + text);
    EXPECT_EQ(FailureCodeOf([&] { OpenPhoto(file); }), code) << text;
  }
}

TEST_F(EpsFormat, ThePreviewIsATiffThatOtherProgramsRead) {
  for (const ImageMode mode : {kBitmap, kGreyscale, kIndexed, kRGB, kCMYK, kLab}) {
    for (const EPSPreviewKind kind : {EPSPreviewKind::kOneBit, EPSPreviewKind::kEightBits}) {
      SCOPED_TRACE(testing::Message() << "mode " << int(mode) << ", preview " << int(kind));
      const auto photo = NewPhotoInMode(mode, {40, 60});
      // At 144 dpi, 40 rows of 60 pixels cover 20 by 30 points, and the preview has one pixel a
      // point.
      photo->SetResolution(IntToFixed(144));
      const path file = Save(*photo, {.preview = kind});
      // The TIFF starts after the 30 bytes of the binary header.
      const path tiff = Put(TextOf(file).substr(30), "preview.tif");
      // A bitmap gets a preview of one bit even when eight were asked for.
      const bool hasOneBit = kind == EPSPreviewKind::kOneBit || mode == kBitmap;
      EXPECT_THAT(
          RunTool("tiffinfo " + Quoted(tiff)).output,
          AllOf(HasSubstr("Width: 30 Image Length: 20"), HasSubstr(hasOneBit ? "Sample: 1" : "Sample: 8")));
      // A preview must not keep the real pixels from being read.
      if (mode == kRGB) {
        EXPECT_EQ(PictureOf(*OpenPhoto(file)), PictureOf(*photo));
      }
      if (mode == kGreyscale) {
        EXPECT_EQ(Render(file, 1).columns, 30);
      }
    }
  }
}

TEST_F(EpsFormat, ADrawingOpensAsItsPreviewAfterOneQuestion) {
  const auto photo = NewPhotoInMode(kGreyscale);
  std::string text = TextOf(Save(*photo, {.preview = EPSPreviewKind::kEightBits}));
  // The new word is as long as the old one, so the positions in the binary header still hold,
  // while the description of the pixels is gone.
  const path file = Put(text.replace(text.find("%ImageData"), 6, "%Other"));
  const auto preview = OpenPhoto(file);
  EXPECT_EQ(PictureOf(*preview), PictureOf(*photo));
  // The full pixels were not read, so saving has to ask for options again.
  EXPECT_TRUE(preview->FileFormat()->SaveNeedsDialog(*preview));
  // Reading again keeps to the preview without a second question, which is why one alert is
  // expected in all.
  preview->ReadDocument(file);
  EXPECT_THAT(alerts.shown,
              testing::ElementsAre(testing::Field(&AlertRequest::number, kAlertOpenEpsPreview)));
  alerts.answer = 2;
  EXPECT_EQ(FailureCodeOf([&] { OpenPhoto(file); }), kErrSilent);

  // Chosen directly, this format takes the preview at once, and a file without one is a failure.
  TImageDocument direct(std::make_unique<TEPSPreviewFormat>());
  direct.ReadDocument(file);
  EXPECT_EQ(PictureOf(direct), PictureOf(*photo));
  const path without = Save(*photo, Plain(kHex));
  EXPECT_EQ(FailureCodeOf([&] { direct.ReadDocument(without); }), kErrNoEpsPreview);
}

}  // namespace
