/*
 * Paints a soft black shadow around a rectangle from one small tile, made at the first paint and
 * kept for later ones. Around gives the widget its geometry; paintEvent cuts tile and widget alike
 * into three by three, so the corners keep their size and the one-pixel middle stretches along the
 * sides.
 */
#include "platform/qt/style/shadow.h"

#include <algorithm>
#include <array>
#include <cmath>

#include <QImage>
#include <QPainter>

#include "platform/look.h"

namespace platform::qt {
namespace {

constexpr int kSpread = 16;
constexpr int kDrop = 3;
constexpr int kCorner = kSpread + look::kWindowCorner + kDrop;
// The tile is darkest from kSpread pixels inside its rim and fades towards it: 8 pixels in, the
// ratio is 0.5, the shade 0.18 and the alpha 10 of at most 56.
constexpr double kNearnessOfEdge = double(kSpread) / kCorner;
constexpr double kDarkest = 0.22;

// Four corners with one pixel between them, which is stretched along the sides.
QImage MakeTile() {
  constexpr int kSide = 2 * kCorner + 1;
  QImage tile(kSide, kSide, QImage::Format_ARGB32_Premultiplied);
  for (int y = 0; y < kSide; ++y) {
    for (int x = 0; x < kSide; ++x) {
      const double nearness = std::max(0.0, 1 - std::hypot(x - kCorner, y - kCorner) / kCorner);
      const double shade = std::min(1.0, std::pow(nearness / kNearnessOfEdge, 2.5));
      tile.setPixel(x, y, qRgba(0, 0, 0, int(std::lround(255 * kDarkest * shade))));
    }
  }
  return tile;
}

}  // namespace

Shadow::Shadow(QWidget* parent) : QWidget(parent) {
  setAttribute(Qt::WA_TransparentForMouseEvents);
  hide();
}

QRect Shadow::Around(const QRect& outline) {
  return outline.adjusted(-kSpread, -kSpread, kSpread, kSpread).translated(0, kDrop);
}

void Shadow::paintEvent(QPaintEvent*) {
  static const QImage tile = MakeTile();
  constexpr std::array kFrom{0, kCorner, kCorner + 1, 2 * kCorner + 1};
  const std::array columns{0, kCorner, width() - kCorner, width()};
  const std::array rows{0, kCorner, height() - kCorner, height()};

  QPainter painter(this);
  for (size_t y = 0; y < 3; ++y) {
    for (size_t x = 0; x < 3; ++x) {
      const QRect to(columns[x], rows[y], columns[x + 1] - columns[x], rows[y + 1] - rows[y]);
      const QRect from(kFrom[x], kFrom[y], kFrom[x + 1] - kFrom[x], kFrom[y + 1] - kFrom[y]);
      const bool underWindow = x == 1 && y == 1;
      // A widget narrower than two corners gives its middle column a negative width, which isValid
      // leaves out.
      if (!underWindow && to.isValid()) painter.drawImage(to, tile, from);
    }
  }
}

}  // namespace platform::qt
