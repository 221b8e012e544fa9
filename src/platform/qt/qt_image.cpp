#include "platform/qt/qt_image.h"

namespace platform {
namespace {

// The pixels are handed over as writable even for a constant image: QImage would copy constant ones as
// soon as it is told their ratio.
QImage View(const Image& image, QImage::Format format) {
  if (image.IsEmpty()) return {};
  auto* bytes = reinterpret_cast<uchar*>(const_cast<Pixel*>(image.Pixels().data()));
  QImage view(bytes, image.DeviceSize().h, image.DeviceSize().v, format);
  view.setDevicePixelRatio(image.Ratio());
  return view;
}

}  // namespace

QImage ViewAsQImage(const Image& image) {
  return View(image, QImage::Format_ARGB32_Premultiplied);
}

QImage ViewAsOpaqueQImage(const Image& image) {
  return View(image, QImage::Format_RGB32);
}

}  // namespace platform
