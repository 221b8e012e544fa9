/*
 * Turns SVG text into a list of filled outlines by letting Qt's renderer paint on a device that
 * has no pixels. TraceSvg gives the renderer a painter, the device supplies its engine, and the
 * engine answers path and polygon calls by appending shapes in the order of painting, with strokes
 * already turned into areas. The shapes are moved out after the painter has ended.
 */
#include <QPaintEngine>
#include <QPainter>
#include <QPainterPathStroker>
#include <QSvgRenderer>

#include "core/failure.h"
#include "platform/qt/qt_outline.h"
#include "platform/svg_trace.h"

namespace platform {
namespace {

class TracingEngine final : public QPaintEngine {
public:
  TracingEngine() : QPaintEngine(AllFeatures) {}

  // QPainter becomes active only if this answers true.
  bool begin(QPaintDevice*) override { return true; }
  bool end() override { return true; }
  Type type() const override { return User; }
  // Nothing to store: pen, brush, opacity and transform are read from painter() at each draw call.
  void updateState(const QPaintEngineState&) override {}
  void drawPixmap(const QRectF&, const QPixmap&, const QRectF&) override {}

  void drawPath(const QPainterPath& path) override {
    // The fill goes first, so that the stroke comes later in the list and lies on top.
    if (painter()->brush().style() != Qt::NoBrush) Keep(path, painter()->brush().color());
    Stroke(path);
  }

  using QPaintEngine::drawPolygon;
  void drawPolygon(const QPointF* points, int count, PolygonDrawMode mode) override {
    QPainterPath path;
    path.addPolygon(QList<QPointF>(points, points + count));
    if (mode == PolylineMode) return Stroke(path);
    path.closeSubpath();
    path.setFillRule(mode == OddEvenMode ? Qt::OddEvenFill : Qt::WindingFill);
    drawPath(path);
  }

  std::vector<TracedShape> shapes;

private:
  void Stroke(const QPainterPath& path) {
    // The stroker has fixed tolerances, made for a pen of some pixels.
    constexpr double kWidth = 16;
    QPen pen = painter()->pen();
    if (pen.style() == Qt::NoPen || pen.brush().style() == Qt::NoBrush || pen.widthF() <= 0) return;
    // A pen of width 0.5 enlarges the path 32 times, is stroked at 16, and the result shrinks back
    // by 32. The factor has to be taken before the pen gets its new width; the check above keeps
    // it from dividing by zero.
    const QTransform enlarge = QTransform::fromScale(kWidth / pen.widthF(), kWidth / pen.widthF());
    pen.setWidthF(kWidth);
    QPainterPathStroker stroker(pen);
    stroker.setDashOffset(pen.dashOffset());
    Keep(enlarge.inverted().map(stroker.createStroke(enlarge.map(path))), pen.color());
  }

  void Keep(const QPainterPath& path, const QColor& color) {
    if (path.isEmpty()) return;
    shapes.push_back(
        {.outline = ToOutline(painter()->worldTransform().map(path)),
         .fill = path.fillRule() == Qt::WindingFill ? OutlineFill::kWinding : OutlineFill::kEvenOdd,
         .rgb = color.rgb() & RGB_MASK,
         .isOpaque = painter()->opacity() * color.alphaF() >= 1});
  }
};

class TracingDevice final : public QPaintDevice {
public:
  QPaintEngine* paintEngine() const override { return &engine; }

  mutable TracingEngine engine;

private:
  int metric(PaintDeviceMetric which) const override {
    constexpr int kAnySize = 96;
    const bool isRatio = which == PdmDevicePixelRatio || which == PdmDevicePixelRatioScaled;
    if (!isRatio) return kAnySize;
    return which == PdmDevicePixelRatio ? 1 : int(devicePixelRatioFScale());
  }
};

}  // namespace

std::vector<TracedShape> TraceSvg(std::string_view svg) {
  QSvgRenderer renderer(QByteArray(svg.data(), qsizetype(svg.size())));
  if (!renderer.isValid()) RaiseFailure(kErrBadParameter);
  TracingDevice device;
  QPainter painter(&device);
  // Rendering the view box onto itself leaves the outlines in the units of the view box.
  renderer.render(&painter, renderer.viewBoxF());
  painter.end();
  return std::move(device.engine.shapes);
}

}  // namespace platform
