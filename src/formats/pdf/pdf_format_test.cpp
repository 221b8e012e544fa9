/*
 * Saves a small RGB photo as a PDF and checks it with other programs, by opening it again, and by
 * opening it after small changes to its text. The fixture writes a new file for each test, so a
 * test may overwrite it. The first test needs qpdf, pdfinfo, pdfimages and Ghostscript on the
 * machine.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "codes/formats/pdf.h"
#include "codes/jpeg.h"
#include "document/formats/format_list.h"
#include "formats/formats.h"
#include "formats/testing/photo_files.h"
#include "formats/testing/rendered_pages.h"
#include "foundation/files/disk_file.h"
#include "foundation/files/file_replacement.h"
#include "testing/expect_failure.h"
#include "testing/temporary_folder.h"

namespace {

using testing::ContainsRegex;

class PdfFormat : public testing::Test {
protected:
  PdfFormat() {
    RegisterFileFormats();
    photo->SetResolution(IntToFixed(300));
    // Parentheses delimit strings in PDF, which makes them a good trial for a caption.
    photo->Properties().caption.emplace().text = "(Grandma)";
    photo->GetFileHandler().SaveTo(file, FileFormatForName(file)->CloneFormat(), SaveKind::kCopy);
  }

  TemporaryFolder folder;
  const std::filesystem::path file = folder / "photo.pdf";
  // The height comes first: 75 pixels wide and 50 high.
  const std::unique_ptr<TImageDocument> photo = NewPhotoInMode(ImageMode::kRGB, {50, 75});
};

TEST_F(PdfFormat, OtherProgramsFindOnePageFilledByThePhotosOwnPixels) {
  const ToolResult check = RunTool("qpdf --check " + Quoted(file));
  EXPECT_EQ(check.exitCode, 0) << check.output;
  // At 300 pixels to the inch, 75 pixels are 75 / 300 * 72 = 18 points, and 50 are 12.
  EXPECT_THAT(RunTool("pdfinfo " + Quoted(file)).output,
              AllOf(ContainsRegex("Pages: +1\n"), ContainsRegex("Page size: +18 x 12 pts")));
  EXPECT_THAT(RunTool("pdfimages -list " + Quoted(file)).output,
              ContainsRegex("75 +50 +rgb +3 +8 +jpeg.* 300 +300 "));
  // Rendering at 300 dpi gives one pixel for each of the photo's, so that the two can be compared.
  // The quiet run must print nothing at all.
  EXPECT_EQ(RunTool("gs -q -r300 -sDEVICE=ppmraw -o " + Quoted(folder / "page") + " " + Quoted(file)).output,
            "");
  // JPEG loses a little, hence a limit and not equality.
  EXPECT_LT(Compare(ReadRenderedPage(folder / "page"), PictureOf(*photo)).rootMeanSquare, 5);
}

TEST_F(PdfFormat, ItOpensAgainAtTheSameSizeWithItsCaption) {
  const auto again = OpenPhoto(file);
  EXPECT_LT(Compare(PictureOf(*again), PictureOf(*photo)).rootMeanSquare, 5);
  EXPECT_EQ(again->Resolution(), photo->Resolution());
  EXPECT_EQ(again->Properties().caption, photo->Properties().caption);
  // Only RGB is written, even for a copy.
  EXPECT_FALSE(again->FileFormat()->CanSaveDocument(*NewPhotoInMode(ImageMode::kGreyscale), SaveKind::kCopy));
}

TEST_F(PdfFormat, OtherFilesAreRefusedWithTheirReason) {
  const std::vector<uint8_t> bytes = ReadFileContents(file);
  // Without a code the file must still open. A width of 0 is refused before pixels are read, while
  // 76 is a possible size and fails only against the JPEG data.
  const struct {
    std::string old;
    std::string changed;
    std::optional<FailureCode> code;
  } cases[] = {
      {"Quillamoren", "\\(Marrowick\\)", std::nullopt},
      {"Quillamoren", "Somebody", kErrForeignPdf},
      {"%PDF-1.1", "%PDF-1.2", kErrForeignPdf},
      {"1 0 obj", "2 0 obj\nendobj\n1 0 obj", kErrForeignPdf},
      {"/DeviceRGB", "/CalRGB", kErrForeignPdf},
      {"/ASCII85Decode", "", kErrForeignPdf},
      {"/Creator (", "/Creator <", kErrDamagedPdf},
      {"/Width 75", "/Width 0", kErrDamagedPdf},
      {"/Width 75", "/Width 76", kErrJpegUnreadable},
      {"/DeviceRGB", "/DeviceGray", kErrJpegUnreadable},
  };
  for (const auto& [old, changed, code] : cases) {
    std::string text(bytes.begin(), bytes.end());
    // Replaces the first place only. If the old text is not in the file, replace throws and the
    // test fails. Offsets may shift, which the reader does not mind, as it goes by lines.
    text.replace(text.find(old), old.size(), changed);
    ReplaceFileContents(file, std::vector<uint8_t>(text.begin(), text.end()));
    EXPECT_EQ(FailureCodeOf([&] { OpenPhoto(file); }), code) << changed;
  }
}

}  // namespace
