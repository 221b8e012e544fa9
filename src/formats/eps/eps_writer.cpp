/*
 * Writes an EPS file, and for the DCS kinds a file for each ink beside it. WriteEPSFile opens the
 * plate files first, then writes the main file through WriteWithPreview, then the plates, and
 * replaces the old plates at the very end. The main file holds the full image, a coarse composite
 * or just comments, depending on the DCS kind. Main file and plates share the functions for the
 * opening comments, the image data line and the image itself.
 */
#include "formats/eps/eps_writer.h"

#include <algorithm>
#include <cmath>
#include <ctime>
#include <list>

#include "codes/formats/eps.h"
#include "document/image/image_document.h"
#include "formats/eps/eps_header.h"
#include "formats/eps/eps_sections.h"
#include "foundation/files/file_replacement.h"
#include "foundation/files/file_types.h"
#include "foundation/files/paths.h"
#include "foundation/progress/progress.h"
#include "foundation/resources/resources.h"
#include "foundation/streams/byte_writer.h"
#include "foundation/text/calendar.h"
#include "foundation/text/text.h"
#include "print/postscript/postscript_writer.h"

namespace {

namespace fs = std::filesystem;

constexpr int kPlateCount = kPlateKeywords.size();

void WriteOpeningComments(TPostScriptOutput& output, const fs::path& path, SizeInPoints size) {
  output.Lines("%!PS-Adobe-3.0 EPSF-3.0");
  output.Comment("%%Creator: ", GetString(kStringFileCreator));
  // The title is cut to the file name and converted to one byte a character. A path without a name
  // gives no title line.
  const std::vector<uint8_t> title = ToWindows1252(ReduceToFileName(path));
  if (!title.empty()) output.Comment("%%Title: ", std::string(title.begin(), title.end()));
  const std::time_t now = std::time(nullptr);
  output.Comment("%%CreationDate: ", FormatCalendarDate(now) + " " + FormatCalendarTime(now));
  // An empty box would hide the image.
  const auto whole = [](double points) { return std::to_string(std::max(std::lround(points), 1L)); };
  // This box has whole numbers: 71.6 points become 72, and 0.3 would round to 0 but is raised to
  // 1. The next line keeps the exact size.
  output.Lines("%%BoundingBox: 0 0 " + whole(size.width) + " " + whole(size.height));
  output.Lines("%%HiResBoundingBox: 0 0 " + PostScriptReal(size.width) + " " + PostScriptReal(size.height));
  output.Lines("%%SuppressDotGainCompensation");
}

// Modes other than these three get no line at all.
void WriteProcessColors(TPostScriptOutput& output, ImageMode mode) {
  if (mode == ImageMode::kBitmap || mode == ImageMode::kGreyscale)
    output.Lines("%%DocumentProcessColors: Black");
  if (mode == ImageMode::kCMYK) output.Lines("%%DocumentProcessColors: Cyan Magenta Yellow Black");
}

void WriteClosingComments(TPostScriptOutput& output) {
  output.Lines("%%EndComments\n%%BeginProlog\n%%EndProlog\n%%BeginSetup\n%%EndSetup");
}

EPSMode EPSModeOf(const PostScriptImage& image) {
  switch (image.GetColors()) {
    case PostScriptImage::Colors::kLab: return EPSMode::kLab;
    case PostScriptImage::Colors::kRGB: return EPSMode::kRGB;
    case PostScriptImage::Colors::kCMYK: return EPSMode::kCMYK;
    default: return EPSMode::kGrey;
  }
}

// Encodings other than hex and binary are numbered by their place in the enumeration plus one.
// Reordering PostScriptEncoding would therefore change what is written into files.
int CodingNumberOf(PostScriptEncoding encoding) {
  if (encoding == PostScriptEncoding::kHex) return kEPSHexCoding;
  return encoding == PostScriptEncoding::kBinary ? kEPSBinaryCoding : static_cast<int>(encoding) + 1;
}

void WriteImageDataLine(TPostScriptOutput& output, const PostScriptImage& image) {
  const LongRect& bounds = image.document.GetBounds();
  std::string line = "%ImageData:";
  // The numbers are told apart by their position alone, so their order is fixed. JPEG data has no
  // rows of a fixed length, and gets 1 in place of the bytes per row.
  for (const int number : {bounds.Width(), bounds.Height(), image.document.Depth(), int(EPSModeOf(image)),
                           int(image.HasGreyRow()), image.IsJpeg() ? 1 : image.RowBytes(),
                           CodingNumberOf(image.options.encoding)}) {
    line += " " + std::to_string(number);
  }
  output.Lines(line + " \"beginimage\"");
}

// What a program shows and proofs in place of the plates, with a pixel to a point.
void WriteComposite(TPostScriptOutput& output, const TImageDocument& document, const EPSOptions& options) {
  const auto part = BeginProgressPart(0.5);
  const SizeInPoints size = PrintedSizeOf(document);
  const auto side = [](double points) {
    // A page of 612 by 792 points gives a composite of 612 by 792 pixels. A tiny print still gets
    // one pixel, as NewCoarseCopy divides by both sides.
    return int32_t(std::clamp<long>(std::lround(points), 1, kMaxImageSide));
  };
  const auto composite =
      NewCoarseCopy(document, {side(size.height), side(size.width)},
                    options.dcs == DCSKind::kColorComposite ? ImageMode::kCMYK : ImageMode::kGreyscale);
  WritePostScriptImage(output, {*composite, composite->CompositeChannel(), {.encoding = options.encoding}},
                       size);
}

void WriteMainPostScript(TByteWriter& writer, const fs::path& path, const PostScriptImage& image,
                         const EPSOptions& options, const ImageResourceBlocks& blocks) {
  const bool hasPlates = options.dcs != DCSKind::kSingleFile;
  const SizeInPoints size = PrintedSizeOf(image.document);
  TPostScriptOutput output(writer);
  WriteOpeningComments(output, path, size);
  WriteProcessColors(output, image.document.Mode());
  // Each plate is named without its folder, so the files still belong together after they are
  // moved to another one.
  for (int ink = 0; hasPlates && ink < kPlateCount; ++ink) {
    output.Comment(std::string(kPlateKeywords[ink]) + " ", MakePlateFileName(path, ink).filename().native());
  }
  WriteClosingComments(output);
  // The line describes the full image, which a file with plates doesn't hold. WritePlate writes
  // such a line for each plate instead.
  if (!hasPlates) WriteImageDataLine(output, image);
  WriteResourceComments(output, blocks);

  if (!hasPlates) return WritePostScriptImage(output, image, size);
  // With kNoComposite the main file ends after the comments and resources, and has no picture of
  // its own in the PostScript.
  if (options.dcs != DCSKind::kNoComposite) WriteComposite(output, image.document, options);
}

void WritePlate(TDiskFile& file, const PostScriptImage& plate) {
  const SizeInPoints size = PrintedSizeOf(plate.document);
  TByteWriter writer(file);
  TPostScriptOutput output(writer);
  WriteOpeningComments(output, file.Path(), size);
  WriteClosingComments(output);
  WriteImageDataLine(output, plate);
  WritePostScriptImage(output, plate, size);
  // The writer ends with this function, while the caller flushes just the file. What the writer
  // still holds must reach the file here.
  writer.Flush();
}

// One question does for all four.
std::list<TFileReplacement> OpenPlateFiles(const fs::path& mainFile) {
  std::list<TFileReplacement> plates;
  bool hasAsked = false;
  for (int ink = 0; ink < kPlateCount; ++ink) {
    const fs::path path = MakePlateFileName(mainFile, ink);
    // Plates need a main file with a name to derive theirs from, and a plate with the same path
    // would overwrite the main file.
    if (mainFile.empty() || path == mainFile) RaiseFailure(kErrBadFileName);
    // If the second and third plates exist, the question comes up for the second alone. A refusal
    // raises a failure before any plate is written or committed.
    if (!hasAsked && FileExistsAsFile(path)) {
      if (!ConfirmReplaceFile(path)) RaiseFailure(kErrSilent);
      hasAsked = true;
    }
    plates.emplace_back(path);
  }
  return plates;
}

}  // namespace

void WriteEPSFile(const TImageDocument& document, const EPSOptions& options,
                  const ImageResourceBlocks& blocks, TDiskFile& file) {
  const PostScriptImage image{document,
                              document.CompositeChannel(),
                              {.encoding = options.encoding,
                               .includeTransfer = options.includeTransfer,
                               .includeScreens = options.includeScreens,
                               .imageMask = options.transparentWhites}};
  std::list<TFileReplacement> plates;
  // This comes before the first byte goes to the main file, so that a bad name or a refused
  // replacement stops the save with nothing written. For a single file the list stays empty, and
  // the loops below do nothing.
  if (options.dcs != DCSKind::kSingleFile) {
    plates = WithFailureMessage(kTextWritingPlates, [&] { return OpenPlateFiles(file.Path()); });
  }

  TByteWriter writer(file);
  WriteWithPreview(writer, document, options.preview,
                   [&] { WriteMainPostScript(writer, file.Path(), image, options, blocks); });
  writer.Flush();

  WithFailureMessage(kTextWritingPlates, [&] {
    // The list is in the order of the inks, so counting along gives each file its channel. The
    // step must take the number before ink++ moves it on.
    for (int ink = 0; TFileReplacement & plate : plates) {
      const auto step = BeginProgressStep(ink, kPlateCount);
      WritePlate(plate.File(), {document, ink++, image.options});
    }
    // A disk that turns out to be full now leaves all five files as they were, and not some of them new.
    for (TFileReplacement& plate : plates) plate.File().Flush();
    // The main file must be written out before the first old plate is replaced, since a failure
    // after that could leave new plates beside an incomplete main file.
    if (!plates.empty()) file.Flush();
    for (TFileReplacement& plate : plates) plate.Commit();
  });
}

void WriteResourceComments(TPostScriptOutput& output, const ImageResourceBlocks& blocks) {
  const std::vector<uint8_t> section = JoinImageResources(blocks);
  if (section.empty()) return;
  // The number counts bytes, not digits: a section of 100 bytes is announced as 100 and takes 200
  // hexadecimal digits. ReadResources relies on that.
  output.Lines(std::string(kResourcesKeyword).append(" ").append(std::to_string(section.size())));
  output.HexComment(section);
  output.Lines("%EndMarrowick");
}
