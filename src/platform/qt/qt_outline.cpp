#include "platform/qt/qt_outline.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <new>

#include <QImage>
#include <QPainter>
#include <QPainterPathStroker>

namespace platform {
namespace {

// Qt paints no further than 32767 pixels from the origin. This is small enough not to need much memory.
constexpr int32_t kLargestCoveredPiece = 4096;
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

// Of a long line, what lies to the left or right of the piece becomes upright, which covers the same pixels.
// In a crowded outline Qt follows each line anew for every row that it paints, to its very end, and would
// take minutes.
void AddLine(Outline& contour, Outline::Point end, const BasicRect<double>& piece) {
  constexpr int kLongInPieces = 4;
  const Outline::Point start = contour.Points().back();
  const Outline::Point way = end - start;
  if (std::abs(way.v) > kLongInPieces * piece.Height() || std::abs(way.h) > kLongInPieces * piece.Width()) {
    const auto partUpTo = [](double distance, double whole) {
      return whole == 0 ? 0 : std::clamp(distance / whole, 0.0, 1.0);
    };
    std::array parts = {0.0,
                        partUpTo(piece.top - start.v, way.v),
                        partUpTo(piece.bottom - start.v, way.v),
                        partUpTo(piece.left - start.h, way.h),
                        partUpTo(piece.right - start.h, way.h),
                        1.0};
    std::ranges::sort(parts);
    for (const double part : parts) {
      contour.LineTo({std::lerp(start.v, end.v, part),
                      std::clamp(std::lerp(start.h, end.h, part), piece.left, piece.right)});
    }
  }
  contour.LineTo(end);
}

// A contour that lies beside the pixels has no say in them.
Outline ContoursThatReach(const Outline& outline, const LongRect& pixels) {
  const BasicRect<double> wanted = {double(pixels.top), double(pixels.left), double(pixels.bottom),
                                    double(pixels.right)};
  Outline kept;
  Outline contour;
  const auto addLine = [&](Outline::Point end) { AddLine(contour, end, wanted); };
  const auto endContour = [&] {
    if (!contour.IsEmpty() && contour.Bounds().Overlaps(wanted)) {
      addLine(contour.Points().front());
      kept.Append(contour);
    }
    contour = {};
  };
  const Outline::Point* point = outline.Points().data();
  for (const Outline::Step step : outline.Steps()) {
    if (step == Outline::Step::kMove) {
      endContour();
      contour.MoveTo(*point++);
    } else if (step == Outline::Step::kLine) {
      addLine(*point++);
    } else {
      contour.CurveTo(point[0], point[1], point[2]);
      point += 3;
    }
  }
  endContour();
  return kept;
}

QImage CoverPiece(const QPainterPath& path, const LongRect& piece) {
  // Qt fills these two to three times as fast as an image that has nothing but the coverage.
  QImage image(piece.Width(), piece.Height(), QImage::Format_ARGB32_Premultiplied);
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
        const auto* row = reinterpret_cast<const QRgb*>(image.constScanLine(v - top));
        std::transform(row, row + piece.Width(),
                       coverage.data() + size_t(v - pixels.top) * width + size_t(left - pixels.left),
                       [](QRgb pixel) { return uint8_t(qAlpha(pixel)); });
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
