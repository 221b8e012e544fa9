/*
 * Makes a small picture of a page once and paints it as often as asked. The constructor scales the
 * page from dots to sheet pixels and sends each piece of the image through `PrintImage`, with a
 * `PictureTaker` in the printer's place to keep the pixels. `Paint` then only fills, draws marks
 * and copies the kept pictures, so a change of settings needs a new painter.
 */
#include "print/preview/preview_painter.h"

#include <algorithm>
#include <cmath>

#include "document/image/image_document.h"
#include "graphics/drawing/drawing.h"
#include "graphics/drawing/transfer.h"
#include "platform/look.h"
#include "print/job/band_printer.h"
#include "print/job/print_job.h"

namespace {

constexpr int32_t kLongestSheet = 400;
constexpr int32_t kShortestSheet = 18;
constexpr int32_t kLeastDotsPerPixel = 4;
// For a design that is far larger than the sheet.
constexpr int32_t kLongestPicture = 2000;

constexpr RGB16Color kUnprintableColor = ToRGB16Color(0xececea);
constexpr RGB16Color kMarkColor = ToRGB16Color(platform::look::kText);

void PaintMark(GraphicsPort& port, PageMark::Kind kind, const LongRect& rect) {
  switch (kind) {
    case PageMark::Kind::kLine: return FillRectSolid(port, rect, kMarkColor);
    case PageMark::Kind::kBar: return FillRectSolid(port, rect, ToRGB16Color(platform::look::kOff));
    // Ovals take the port's foreground colour, which `Paint` sets before the marks.
    case PageMark::Kind::kDot: return PaintOval(port, rect);
    case PageMark::Kind::kTarget:
      FrameOvalByMidpoint(port, rect);
      FillRectSolid(port, rect.InsetByPoint({rect.Height() / 2, 0}), kMarkColor);
      FillRectSolid(port, rect.InsetByPoint({0, rect.Width() / 2}), kMarkColor);
  }
}

}  // namespace

// Stands in for the printer, for one map in one place.
class PreviewPainter::PictureTaker final : public MapTaker {
public:
  explicit PictureTaker(Picture& picture) : pixels_(picture.pixels) {}

  void BeginMap(LongPoint size, int bytesPerPixel) override {
    width_ = size.h;
    bytesPerPixel_ = size_t(bytesPerPixel);
  }

  void AddRows(std::span<uint8_t> rows) override {
    // With three bytes a pixel the step is 1; with one byte it is 0, and the same grey serves for
    // all three colours.
    const size_t next = bytesPerPixel_ / 3;
    for (size_t at = 0; at < rows.size(); at += bytesPerPixel_)
      pixels_.push_back(platform::kBlackPixel | rows[at] << 16 | rows[at + next] << 8 | rows[at + 2 * next]);
  }

  void EndMap(std::span<const MapPlace> places) override {
    const MapPlace& place = places.front();
    // Reversing all pixels turns the picture by half, which is both flips in one. If just one flip
    // is wanted, mirroring the rows below takes the flip across away again, or makes it where
    // there was no turn.
    if (place.flipsDown) std::ranges::reverse(pixels_);
    if (place.flipsAcross == place.flipsDown) return;
    for (auto row = pixels_.begin(); row != pixels_.end(); row += width_) std::reverse(row, row + width_);
  }

private:
  std::vector<platform::Pixel>& pixels_;
  int32_t width_ = 0;
  size_t bytesPerPixel_ = 1;
};

// `FromDots` reads `paperInDots_` and `sheet_`, so the class must declare these two ahead of the
// members that are set from it.
PreviewPainter::PreviewPainter(const TImageDocument& document, const PrinterPage& page,
                               const PageLayout& layout, double ratio)
    : paperInDots_(page.paperRect),
      // Dots need not be square.
      sheet_(LongRect::OfSize(
          SheetSizeFor({page.paperRect.Height() * page.FinestResolution() / page.resolution.v,
                        page.paperRect.Width() * page.FinestResolution() / page.resolution.h}))),
      printable_(FromDots(page.pageRect)),
      background_(document.Properties().printSettings.backgroundColor.GetScreenRGB()),
      marks_(PageMarksAround(FromDots(layout.whole.destRect), document.Properties(), document.Mode())) {
  const std::unique_ptr<TImageDocument> copy = CopyForPrinting(document);
  const auto onScreen = [=](int32_t side) {
    return std::clamp(int32_t(std::lround(side * ratio)), 1, kLongestPicture);
  };
  for (const PagePiece& piece : layout.pieces) {
    const LongRect rect = FromDots(piece.destRect);
    if (rect.IsEmpty() || piece.sourceRect.IsEmpty()) continue;
    // The reference holds until the next `emplace_back`, which may move the pictures; the taker is
    // done by then.
    Picture& picture = pictures_.emplace_back(Picture{{onScreen(rect.Height()), onScreen(rect.Width())}});
    // The piece is printed once and pasted at each offset. All places take the size of `rect`, as
    // rounding could make them differ by a pixel.
    for (const LongPoint offset : layout.offsets)
      picture.places.push_back(LongRect::At(FromDots(piece.destRect + offset).TopLeft(), rect.Size()));
    PictureTaker taker(picture);
    PrintImage(*copy,
               {.sourceRect = piece.sourceRect,
                .size = picture.size,
                .isNegative = document.Properties().printSettings.negative},
               PlacesOf(piece, layout, {}), taker, [] {});
  }
}

LongPoint PreviewPainter::SheetSizeFor(LongPoint dots) {
  // The smaller scale wins: 3300 dots shrink to 400 pixels, but 792 take a quarter and make 198.
  const double scale = std::min(1.0 / kLeastDotsPerPixel, double(kLongestSheet) / std::max(dots.v, dots.h));
  const auto scaled = [=](int32_t side) {
    // Each side is raised alone, so a strip of 9000 by 100 dots is 18 pixels wide instead of 4,
    // and no longer to scale.
    return std::max(int32_t(std::lround(side * scale)), kShortestSheet);
  };
  return {scaled(dots.v), scaled(dots.h)};
}

LongRect PreviewPainter::FromDots(const LongRect& rect) const {
  const auto scaled = [this](LongPoint at) {
    at -= paperInDots_.TopLeft();
    return LongPoint{int32_t(std::lround(double(at.v) * sheet_.Height() / paperInDots_.Height())),
                     int32_t(std::lround(double(at.h) * sheet_.Width() / paperInDots_.Width()))};
  };
  // Corners are rounded, not sizes, so pieces that share an edge in dots share it in pixels too.
  return LongRect::FromPoints(scaled(rect.TopLeft()), scaled(rect.BottomRight()));
}

void PreviewPainter::Paint(GraphicsPort& port, LongPoint corner) const {
  FillRectSolid(port, sheet_ + corner, kUnprintableColor);
  FillRectSolid(port, printable_ + corner, background_);
  SetForeColorRGB(port, kMarkColor);
  for (const PageMark& mark : marks_) {
    // A mark that sticks out of the sheet is dropped whole, not cut.
    if (sheet_.ContainsRect(mark.rect)) PaintMark(port, mark.kind, mark.rect + corner);
  }

  // Cuts the pictures to the printable area; marks may lie outside it.
  const Region printable(printable_ + corner);
  for (const Picture& picture : pictures_) {
    PixelMapRecord map;
    map.base = reinterpret_cast<const uint8_t*>(picture.pixels.data());
    map.rowBytes = size_t(picture.size.h) * sizeof(platform::Pixel);
    map.bounds = LongRect::OfSize(picture.size);
    for (const LongRect& place : picture.places)
      CopyPixelsBetweenMaps(port, map, map.bounds, place + corner, {.mask = &printable});
  }
  FrameRectWithPen(port, sheet_.InsetByPoint({-1, -1}) + corner);
}
