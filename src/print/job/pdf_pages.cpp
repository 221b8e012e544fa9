/*
 * Writes a PDF to a file from front to back, as the calls come: for each page BeginPage, maps and
 * fills, then EndPage, and EndJob once at the end. Pictures go to the file at once as objects,
 * while drawing commands gather in content_ until EndPage writes them. Each object notes where it
 * starts, and EndJob makes the cross-reference table of that. From BeginMap to EndMap a stream is
 * open, so no other object may be written in between.
 */
#include "print/job/pdf_pages.h"

#include <charconv>
#include <initializer_list>

#include "foundation/files/disk_file.h"
#include "pixels/coding/deflate.h"
#include "pixels/rows/file_rows.h"

namespace {

using std::to_string;

constexpr double kPointsPerInch = 72;
// It is written last, but every page names it.
constexpr int kPageTreeObject = 1;

// Each is followed by a blank. Unlike printf, this does not follow the locale.
std::string PdfNumbers(std::initializer_list<double> numbers) {
  std::string text;
  for (const double number : numbers) {
    char digits[64];
    // PDF numbers have no exponent, hence the fixed format. As a float, 0.24 is written as just
    // that, without a tail of digits.
    text.append(digits, std::to_chars(digits, std::end(digits), float(number), std::chars_format::fixed).ptr);
    text += ' ';
  }
  return text;
}

std::string PdfRect(const LongRect& rect) {
  return PdfNumbers({double(rect.left), double(rect.top), double(rect.Width()), double(rect.Height())}) +
         "re ";
}

std::string PdfReference(int object) {
  return to_string(object) + " 0 R";
}

// A picture fills the unit square, with its first row at 1.
std::string MatrixFor(const MapPlace& place) {
  const LongRect& rect = place.rect;
  const double width = rect.Width();
  const double height = rect.Height();
  // A picture at left 10 and top 20, 100 wide and 50 high, gets 100 0 0 -50 10 70: its first row,
  // at 1, lands on 70 - 50 = 20.
  return PdfNumbers({place.flipsAcross ? -width : width, 0, 0, place.flipsDown ? height : -height,
                     double(place.flipsAcross ? rect.right : rect.left),
                     double(place.flipsDown ? rect.top : rect.bottom)}) +
         "cm ";
}

// At 300 dots per inch, 300 dots are 72 points.
BasicPoint<double> InPoints(LongPoint dots, const PrinterPage& page) {
  return {dots.v * kPointsPerInch / page.resolution.v, dots.h * kPointsPerInch / page.resolution.h};
}

}  // namespace

// objectPositions_ starts with one empty slot, which keeps number 1 for the page tree; the first
// object begun gets number 2.
PdfPages::PdfPages(TDiskFile& file, const PrinterPage& page, SheetTurn turn)
    : file_(file),
      page_(page),
      isTurned_(turn == SheetTurn::kAsFed && page.orientation == PageOrientation::kLandscape),
      objectPositions_(kPageTreeObject) {
  // The bytes above 127 in the second line mark the file as binary for programs that pass it on.
  Write("%PDF-1.4\n%\xE2\xE3\xCF\xD3\n");
}

PdfPages::~PdfPages() = default;

// All output must go through here, because the table and the stream lengths rely on position_.
void PdfPages::Write(std::span<const uint8_t> bytes) {
  file_.WriteData(position_, bytes);
  position_ += std::ssize(bytes);
}

void PdfPages::Write(std::string_view text) {
  Write(std::span(reinterpret_cast<const uint8_t*>(text.data()), text.size()));
}

int PdfPages::BeginObject() {
  objectPositions_.push_back(position_);
  Write(to_string(objectPositions_.size()) + " 0 obj\n");
  return static_cast<int>(objectPositions_.size());
}

int PdfPages::AddObject(const std::string& body) {
  const int object = BeginObject();
  Write(body + "\nendobj\n");
  return object;
}

// Turns dots, which count downwards, into points, which count upwards from the bottom of the
// sheet. On 11 inches of height with margins of 18 points, the dot 0, 0 lands at 18 across and 792
// - 18 = 774 up. On a turned sheet the axes change places: going right on the page is going up the
// sheet.
std::string PdfPages::DotsToPoints() const {
  const auto dot = InPoints({1, 1}, page_);
  const auto margin = InPoints(-page_.paperRect.TopLeft(), page_);
  const auto sheet = InPoints(page_.paperRect.Size(), page_);
  return isTurned_ ? PdfNumbers({0, dot.h, dot.v, 0, margin.v, margin.h})
                   : PdfNumbers({dot.h, 0, 0, -dot.v, margin.h, sheet.v - margin.v});
}

void PdfPages::BeginPage() {
  // The matrix comes first, so that the clipping and all later commands can be given in dots.
  content_ = DotsToPoints() + "cm " + PdfRect(page_.pageRect) + "W n\n";
  pictures_.clear();
}

void PdfPages::Fill(const LongRect& rect, RGB8 color) {
  content_ +=
      PdfNumbers({color[0] / 255.0, color[1] / 255.0, color[2] / 255.0}) + "rg " + PdfRect(rect) + "f\n";
}

void PdfPages::BeginMap(LongPoint size, int bytesPerPixel) {
  const int object = BeginObject();
  // The packed length is unknown until the stream ends, so it refers to the next object, which
  // EndMap adds.
  Write("<</Type/XObject/Subtype/Image/Width " + to_string(size.h) + "/Height " + to_string(size.v) +
        "/ColorSpace/" + (bytesPerPixel == 1 ? "DeviceGray" : "DeviceRGB") +
        "/BitsPerComponent 8/Filter/FlateDecode/DecodeParms<</Predictor 2/Colors " +
        to_string(bytesPerPixel) + "/Columns " + to_string(size.h) + ">>/Length " + PdfReference(object + 1) +
        ">>\nstream\n");
  const auto write = [this](std::span<const uint8_t> packed) { Write(packed); };
  map_ = {object, size.h, bytesPerPixel, position_, std::make_unique<TDeflateStream>(write)};
}

void PdfPages::AddRows(std::span<uint8_t> bytes) {
  const int32_t rowBytes = map_.width * map_.bytesPerPixel;
  // Predictor 2 stores each value as its difference from the pixel to the left: greys of 10, 12,
  // 15 become 10, 2, 3. This overwrites the caller's rows, and `bytes` must hold whole rows.
  rows::DifferenceRows({bytes.data(), rowBytes}, {int32_t(std::ssize(bytes) / rowBytes), map_.width},
                       map_.bytesPerPixel);
  map_.deflater->Add(bytes);
}

void PdfPages::EndMap(std::span<const MapPlace> places) {
  map_.deflater->Finish();
  // Has to be taken before anything more is written, or the length would include the end of the
  // stream.
  const int64_t length = position_ - map_.start;
  Write("\nendstream\nendobj\n");
  // Must directly follow the picture, whose length names the next number.
  AddObject(to_string(length));

  const std::string name = "/I" + to_string(map_.object) + " ";
  pictures_ += name + PdfReference(map_.object);
  // The picture is stored once and drawn at each place. q and Q keep one matrix from adding to the
  // next.
  for (const MapPlace& place : places) content_ += "q " + MatrixFor(place) + name + "Do Q\n";
  map_ = {};
}

void PdfPages::EndPage() {
  const int content =
      AddObject("<</Length " + to_string(content_.size()) + ">>\nstream\n" + content_ + "\nendstream");
  const auto sheet = InPoints(page_.paperRect.Size(), page_);
  pageObjects_.push_back(
      AddObject("<</Type/Page/Parent " + PdfReference(kPageTreeObject) + "/MediaBox[0 0 " +
                (isTurned_ ? PdfNumbers({sheet.v, sheet.h}) : PdfNumbers({sheet.h, sheet.v})) +
                "]/Contents " + PdfReference(content) + "/Resources<</XObject<<" + pictures_ + ">>>>>>"));
}

void PdfPages::EndJob() {
  std::string pages;
  for (const int page : pageObjects_) pages += PdfReference(page) + " ";
  // Fills the slot that the constructor kept. Only now are the numbers of all pages known.
  objectPositions_[kPageTreeObject - 1] = position_;
  Write(to_string(kPageTreeObject) + " 0 obj\n<</Type/Pages/Kids[" + pages + "]/Count " +
        to_string(pageObjects_.size()) + ">>\nendobj\n");
  // The other side of a card is laid out for a sheet that is turned so.
  const std::string sides = pageObjects_.size() > 1 ? "/ViewerPreferences<</Duplex/DuplexFlipLongEdge>>" : "";
  const int catalog = AddObject("<</Type/Catalog/Pages " + PdfReference(kPageTreeObject) + sides + ">>");

  constexpr size_t kDigitsOfPosition = 10;
  // One more than the objects, for the free entry 0 that heads the table.
  const std::string count = to_string(objectPositions_.size() + 1);
  std::string table = "xref\n0 " + count + "\n0000000000 65535 f \n";
  for (const int64_t position : objectPositions_) {
    const std::string digits = to_string(position);
    // Entries must have 20 bytes each, as readers find them by counting: position 1234 is padded
    // to 0000001234, and the rest adds ten.
    table += std::string(kDigitsOfPosition - digits.size(), '0') + digits + " 00000 n \n";
  }
  // The text is put together before it is written, so position_ is still the start of the table,
  // as startxref requires.
  Write(table + "trailer\n<</Size " + count + "/Root " + PdfReference(catalog) + ">>\nstartxref\n" +
        to_string(position_) + "\n%%EOF\n");
}
