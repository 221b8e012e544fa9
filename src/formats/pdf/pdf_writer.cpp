/*
 * Builds a PDF of one page that shows the image as a JPEG in ASCII85 text. Objects refer to each
 * other by numbers fixed in PDFObject, so one can name another that comes later. Each object notes
 * its place in the file as it begins, and the trailer turns those places into the cross-reference
 * table. The calls in Write must therefore keep the order of the enum.
 */
#include "formats/pdf/pdf_writer.h"

#include <string>
#include <vector>

#include "codes/formats/eps.h"
#include "document/image/image_document.h"
#include "formats/eps/eps_writer.h"
#include "foundation/resources/resources.h"
#include "foundation/streams/byte_writer.h"
#include "print/postscript/postscript_writer.h"

namespace {

// In the order in which they are written.
enum PDFObject { kInfo = 1, kCatalog, kPages, kPage, kContents, kImage, kImageLength };

// The enum value is the object number itself: kPages gives "3 0 R".
std::string ReferenceTo(PDFObject object) {
  return std::to_string(object) + " 0 R";
}

class PDFImageWriter {
public:
  PDFImageWriter(const TImageDocument& document, TDiskFile& file) : document_(document), writer_(file) {}

  // Seven objects must come out here in the order of PDFObject. WritePage makes two of them, the
  // page and its contents, and WriteImage makes the image and its length.
  void Write(const ImageResourceBlocks& blocks) {
    output_.Lines("%PDF-1.1");
    WriteObject("<<\n/Creator " + PostScriptString(GetString(kStringFileCreator)) + "\n>>");
    WriteObject("<< /Type /Catalog /Pages " + ReferenceTo(kPages) + " >>");
    WriteObject("<< /Type /Pages /Kids [" + ReferenceTo(kPage) + "] /Count 1 >>");
    WritePage();
    WriteImage(blocks);
    WriteTrailer();
    writer_.Flush();
  }

private:
  void BeginObject() {
    // Taken before the header line, since the table has to point at "1 0 obj" and not behind it.
    // The count after the push is the object's number.
    starts_.push_back(writer_.GetPosition());
    output_.Lines(std::to_string(starts_.size()) + " 0 obj");
  }

  void WriteObject(const std::string& text) {
    BeginObject();
    output_.Lines(text + "\nendobj");
  }

  void WritePage() {
    const SizeInPoints size = PrintedSizeOf(document_);
    const std::string width = PostScriptReal(size.width);
    const std::string height = PostScriptReal(size.height);
    WriteObject("<< /Type /Page /Parent " + ReferenceTo(kPages) + " /MediaBox [0 0 " + width + " " + height +
                "]\n/Resources << /ProcSet [/PDF /ImageC] /XObject << /Photo " + ReferenceTo(kImage) +
                " >> >>\n/Contents " + ReferenceTo(kContents) + " >>");
    // An image fills a square of one by one unit, so this matrix stretches it to the printed size
    // in points. The length below counts this text alone, without the line break before endstream.
    const std::string drawing = width + " 0 0 " + height + " 0 0 cm /Photo Do";
    WriteObject("<< /Length " + std::to_string(drawing.size()) + " >>\nstream\n" + drawing + "\nendstream");
  }

  void WriteImage(const ImageResourceBlocks& blocks) {
    BeginObject();
    output_.Lines("<<\n/Type /XObject\n/Subtype /Image\n/Name /Photo");
    output_.Lines("/Width " + std::to_string(document_.GetBounds().Width()));
    output_.Lines("/Height " + std::to_string(document_.GetBounds().Height()));
    output_.Lines("/BitsPerComponent 8\n/ColorSpace /DeviceRGB");
    WriteResourceComments(output_, blocks);
    // The length is given as a reference because it is known only after the JPEG has been written.
    output_.Lines("/Filter [ /ASCII85Decode /DCTDecode ]\n/Length " + ReferenceTo(kImageLength) +
                  "\n>>\nstream");
    // Measured between the stream line and the line break before endstream, so that neither counts
    // as data.
    const int64_t start = writer_.GetPosition();
    WriteJpegAsText(writer_, {document_, kRGBComposite, {.encoding = PostScriptEncoding::kJpegBest}});
    const int64_t length = writer_.GetPosition() - start;
    output_.Lines("\nendstream\nendobj");
    WriteObject(std::to_string(length));
  }

  void WriteTrailer() {
    constexpr size_t kPositionDigits = 10;
    // Must be read before the xref line goes out, since startxref points at that line.
    const std::string tableStart = std::to_string(writer_.GetPosition());
    // One more than the objects, because entry 0 is the head of the free list: seven objects give
    // 8.
    const std::string entries = std::to_string(starts_.size() + 1);
    output_.Lines("xref\n0 " + entries + "\n0000000000 65535 f");
    for (const int64_t start : starts_) {
      const std::string digits = std::to_string(start);
      // A place of 17 becomes 0000000017. A place must not have more than ten digits.
      output_.Lines(std::string(kPositionDigits - digits.size(), '0') + digits + " 00000 n");
    }
    output_.Lines("trailer\n<< /Size " + entries + " /Root " + ReferenceTo(kCatalog) + " /Info " +
                  ReferenceTo(kInfo) + " >>\nstartxref\n" + tableStart + "\n%%EOF");
  }

  const TImageDocument& document_;
  TByteWriter writer_;
  // Stands behind writer_ because members are made in this order and it needs that one.
  TPostScriptOutput output_{writer_};
  // The object with number n has its place at index n - 1.
  std::vector<int64_t> starts_;
};

}  // namespace

void WritePDFImage(const TImageDocument& document, const ImageResourceBlocks& blocks, TDiskFile& file) {
  PDFImageWriter(document, file).Write(blocks);
}
