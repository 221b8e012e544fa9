#include "platform/qt/qt_outline.h"

#include <algorithm>
#include <new>

#include <QImage>
#include <QPainter>
#include <QPainterPathStroker>

namespace platform {
namespace {

// Qt paints no further than 32767 pixels from the origin.
constexpr int32_t kLargestCoveredPiece = 16384;
// Qt's stroker has fixed tolerances, made for a pen of some pixels.
constexpr double kStrokingWidth = 64;

QPainterPath ToQPainterPath(const Outline& outline, double scale = 1) {
  QPainterPath path;
  path.reserve(int(outline.Points().size()));
  auto point = outline.Points().begin();
  const auto next = [&] {
    const Outline::Point taken = *point++;
    return QPointF(taken.h, taken.v) * scale;
  };
  for (const Outline::Step step : outline.Steps()) {
    const QPointF first = next();
    if (step == Outline::Step::kMove) {
      path.moveTo(first);
    } else if (step == Outline::Step::kLine) {
      path.lineTo(first);
    } else {
      const QPointF second = next();
      path.cubicTo(first, second, next());
    }
  }
  return path;
}

// A contour that lies beside the pixels has no say in them.
Outline ContoursThatReach(const Outline& outline, const LongRect& pixels) {
  const BasicRect<double> wanted = {double(pixels.top), double(pixels.left), double(pixels.bottom),
                                    double(pixels.right)};
  Outline kept;
  Outline contour;
  const auto endContour = [&] {
    if (contour.Bounds().Overlaps(wanted)) kept.Append(contour);
    contour = {};
  };
  const Outline::Point* point = outline.Points().data();
  for (const Outline::Step step : outline.Steps()) {
    if (step == Outline::Step::kMove) {
      endContour();
      contour.MoveTo(*point++);
    } else if (step == Outline::Step::kLine) {
      contour.LineTo(*point++);
    } else {
      contour.CurveTo(point[0], point[1], point[2]);
      point += 3;
    }
  }
  endContour();
  return kept;
}

QImage CoverPiece(const QPainterPath& path, const LongRect& piece) {
  QImage image(piece.Width(), piece.Height(), QImage::Format_Alpha8);
  if (image.isNull()) throw std::bad_alloc();
  image.fill(0);
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.translate(-piece.left, -piece.top);
  painter.fillPath(path, Qt::black);
  painter.end();
  return image;
}

}  // namespace

Outline ToOutline(const QPainterPath& path, double scale) {
  const auto at = [&](int index) {
    return Outline::Point{path.elementAt(index).y * scale, path.elementAt(index).x * scale};
  };
  Outline outline;
  if (path.isEmpty()) return outline;
  for (int index = 0; index < path.elementCount(); ++index) {
    const QPainterPath::Element element = path.elementAt(index);
    if (element.isMoveTo()) outline.MoveTo(at(index));
    if (element.isLineTo()) outline.LineTo(at(index));
    if (element.isCurveTo()) outline.CurveTo(at(index), at(index + 1), at(index + 2));
  }
  return outline;
}

std::vector<uint8_t> CoverageOf(const Outline& outline, const LongRect& pixels, OutlineFill fill) {
  if (pixels.IsEmpty()) return {};
  QPainterPath path = ToQPainterPath(ContoursThatReach(outline, pixels));
  path.setFillRule(fill == OutlineFill::kWinding ? Qt::WindingFill : Qt::OddEvenFill);

  const auto width = size_t(pixels.Width());
  std::vector<uint8_t> coverage(width * size_t(pixels.Height()));
  for (int32_t top = pixels.top; top < pixels.bottom; top += kLargestCoveredPiece) {
    for (int32_t left = pixels.left; left < pixels.right; left += kLargestCoveredPiece) {
      const LongRect piece =
          LongRect::At({top, left}, {kLargestCoveredPiece, kLargestCoveredPiece}).Intersect(pixels);
      const QImage image = CoverPiece(path, piece);
      for (int32_t v = piece.top; v < piece.bottom; ++v) {
        std::copy_n(image.constScanLine(v - top), piece.Width(),
                    coverage.data() + size_t(v - pixels.top) * width + size_t(left - pixels.left));
      }
    }
  }
  return coverage;
}

Outline StrokeOf(const Outline& outline, double width) {
  if (width <= 0) return {};
  QPainterPathStroker pen;
  pen.setWidth(kStrokingWidth);
  pen.setCapStyle(Qt::RoundCap);
  pen.setJoinStyle(Qt::RoundJoin);
  return ToOutline(pen.createStroke(ToQPainterPath(outline, kStrokingWidth / width)), width / kStrokingWidth);
}

}  // namespace platform
