/*
 * Reads a photo from a PDF line by line from the top, without using the table of object offsets.
 * It gathers the creator, the entries of the image and the resource blocks, and stops at the
 * image's stream, from which ReadPixelData fills the document. This works only for files laid out
 * as expected, with the creator early and the subtype before the other image entries; others are
 * refused as foreign or damaged.
 */
#include "formats/pdf/pdf_reader.h"

#include <algorithm>
#include <string>

#include "codes/formats/pdf.h"
#include "document/image/image_document.h"
#include "formats/eps/image_reader.h"
#include "foundation/files/disk_file.h"
#include "foundation/progress/abort.h"
#include "foundation/text/text.h"

namespace {

// As far as that can be seen near the end, where our own projects have the list of their pages.
bool HasSeveralPages(const TDiskFile& file) {
  constexpr int64_t kEndOfFile = 8192;
  std::string end(kEndOfFile, ' ');
  // A shorter file is read from its start, and the rest of the buffer stays blank.
  const int64_t start = std::max<int64_t>(file.GetDataSize() - kEndOfFile, 0);
  file.ReadUpTo(start, {reinterpret_cast<uint8_t*>(end.data()), end.size()});
  constexpr std::string_view kCount = "]/Count ";
  // If there is no "/Type/Pages", the inner search gives npos, and a search from there finds
  // nothing either. "]/Count 3" after it means several pages.
  const size_t count = end.find(kCount, end.find("/Type/Pages"));
  return count != end.npos && ParseLong(end.substr(count + kCount.size())) > 1;
}

class PDFImageReader {
public:
  explicit PDFImageReader(TDiskFile& file) : file_(file), lines_(file) {}

  ImageResourceBlocks Read(TImageDocument& document) {
    constexpr int kLastObjectForCreator = 2;
    NextLine();
    if (!lines_.Match("%PDF-1.1"))
      RaiseFailure(HasSeveralPages(file_) ? kErrSeveralPdfPages : kErrForeignPdf);
    for (;;) {
      NextLine();
      const int number = lines_.ReadInteger();
      if (ReadObject()) break;
      // Once object 2 has ended without a known creator, the file is refused and the rest need not
      // be read.
      Accept(isOurs_ || number != kLastObjectForCreator);
    }
    // Still needed after the loop, as a file may have reached its image without an object 2.
    Accept(isOurs_ && CanEncodeAsJpeg(image_.mode));
    if (!IsFormatValid(image_.size, {.mode = image_.mode, .channelCount = image_.CountColors()})) {
      RaiseFailure(kErrDamagedPdf);
    }
    ReadPixelData(lines_, image_, document);
    // A member is not moved by a plain return. The blocks are gone afterwards, so a reader serves
    // for one call.
    return std::move(blocks_);
  }

private:
  static void Accept(bool isAsOurs) {
    if (!isAsOurs) RaiseFailure(kErrForeignPdf);
  }

  void NextLine() {
    CheckForAbort();
    // All loops read through here, so a file that ends before its image stops them with a failure.
    Accept(lines_.NextLine() && !lines_.Match("%%EOF"));
  }

  bool MatchWord(std::string_view word) {
    lines_.SkipBlanks();
    return lines_.Match(word);
  }

  // True where it has come to the data of the image.
  bool ReadObject() {
    bool isImage = false;
    for (NextLine(); !lines_.Match("endobj"); NextLine()) {
      // MatchWord skips the blanks at the start of the line even if the word differs, which is why
      // the tests after it can use plain Match.
      if (MatchWord("/Subtype")) {
        isImage = MatchWord("/Image");
      } else if (lines_.Match("/Creator")) {
        const std::string creator = ReadString();
        isOurs_ = creator.find("Marrowick") != creator.npos || creator.find("Quillamoren") != creator.npos;
        Accept(isOurs_);
      } else if (lines_.Match("stream")) {
        // Only an image whose data are coded as text ends the search; other streams are passed
        // over up to their end.
        if (isImage && isText_) return true;
        while (!lines_.Line().ends_with("endstream")) NextLine();
      } else if (isImage) {
        ReadImageEntry();
      }
    }
    return false;
  }

  void ReadImageEntry() {
    if (lines_.Match("/Width")) {
      image_.size.h = lines_.ReadInteger();
    } else if (lines_.Match("/Height")) {
      image_.size.v = lines_.ReadInteger();
    } else if (lines_.Match("/ColorSpace")) {
      image_.mode = ReadColorSpace();
    } else if (lines_.Match("/Filter")) {
      // Looks at the first filter of the list only.
      isText_ = MatchWord("[") && MatchWord("/ASCII85Decode");
    } else if (lines_.Match(kResourcesKeyword)) {
      blocks_ = lines_.ReadResources();
    }
  }

  ImageMode ReadColorSpace() {
    if (MatchWord("/DeviceRGB")) return ImageMode::kRGB;
    if (lines_.Match("/DeviceGray")) return ImageMode::kGreyscale;
    Accept(lines_.Match("/DeviceCMYK"));
    return ImageMode::kCMYK;
  }

  std::string ReadString() {
    if (!MatchWord("(")) RaiseFailure(kErrDamagedPdf);
    const std::string_view rest = lines_.Rest();
    std::string text;
    // Stops at the first bare parenthesis or at the end of the line. A backslash is dropped and
    // the character after it kept, so "\(ab\)" gives "(ab)" and does not end early.
    for (size_t at = 0; at < rest.size() && rest[at] != ')'; ++at) {
      if (rest[at] == '\\' && at + 1 < rest.size()) ++at;
      text += rest[at];
    }
    return text;
  }

  const TDiskFile& file_;
  EPSLineReader lines_;
  EPSImageData image_{.size = {}, .mode = ImageMode::kMultichannel};
  ImageResourceBlocks blocks_;
  bool isOurs_ = false;
  bool isText_ = false;
};

}  // namespace

ImageResourceBlocks ReadPDFImage(TImageDocument& document, TDiskFile& file) {
  return PDFImageReader(file).Read(document);
}
