/*
 * Reads the size of an SVG text and renders it into an Image, parsing it anew on each call.
 * Invalid text gives no size, but is a failure when rendered.
 */
#include <QPainter>
#include <QSvgRenderer>

#include "core/failure.h"
#include "platform/qt/qt_image.h"
#include "platform/svg.h"

namespace platform {
namespace {

QByteArray ToBytes(std::string_view svg) {
  return {svg.data(), qsizetype(svg.size())};
}

}  // namespace

std::optional<LongPoint> SvgSize(std::string_view svg) {
  const QSvgRenderer renderer(ToBytes(svg));
  if (!renderer.isValid()) return std::nullopt;
  return LongPoint{renderer.defaultSize().height(), renderer.defaultSize().width()};
}

Image RenderSvg(std::string_view svg, LongPoint size, double ratio) {
  QSvgRenderer renderer(ToBytes(svg));
  if (!renderer.isValid()) RaiseFailure(kErrBadParameter);

  Image image(size, ratio);
  if (image.IsEmpty()) return image;
  QImage view = ViewAsQImage(image);
  // view.rect() is in device pixels; with a ratio of 2 left in place, the picture would come out
  // twice too large.
  view.setDevicePixelRatio(1);
  QPainter painter(&view);
  renderer.render(&painter, view.rect());
  return image;
}

}  // namespace platform
