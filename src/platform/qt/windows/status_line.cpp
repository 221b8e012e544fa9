/*
 * Draws the frame's bottom line and reports clicks on the information at its right. RightText()
 * and RightTextRect() decide what stands there and how much room it has; painting and mouse
 * handling both ask them, so the part that can be clicked is the part that is drawn. Progress
 * takes the place of the information for as long as it is set.
 */
#include "platform/qt/windows/status_line.h"

#include <algorithm>

#include <QMouseEvent>
#include <QPainter>

#include "platform/frame.h"
#include "platform/qt/bridge.h"
#include "platform/qt/qt_font.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/style/house_style.h"

namespace platform::qt {
namespace {

constexpr int kIndent = 12;
constexpr int kBarWidth = 180;

QString ProgressText(const QString& title, int percent) {
  // Trimming removes the space in front when there is no title: an empty title at 40 gives "40 %".
  return (title + ' ' + QString::number(percent) + " %").trimmed();
}

}  // namespace

StatusLine::StatusLine(QWidget* parent) : QWidget(parent) {
  // Qt no longer clears the background, so paintEvent() has to fill the whole rectangle first.
  setAttribute(Qt::WA_OpaquePaintEvent);
  setFont(ToQFont({.size = look::kSmallFontSize}));
}

QString StatusLine::RightText() const {
  if (!progress_) return info_;
  return progress_->percent ? ProgressText(progress_->title, *progress_->percent) : progress_->title;
}

QRect StatusLine::RightTextRect() const {
  // Room for the widest percentage, so that the bar stands still.
  const QString widest = progress_ && progress_->percent ? ProgressText(progress_->title, 100) : RightText();
  // At most half the line, so the text on the left keeps some room; what is longer is cut with an
  // ellipsis when drawn.
  const int textWidth = std::min(fontMetrics().horizontalAdvance(widest) + 1, width() / 2);
  return {width() - kIndent - textWidth, 0, textWidth, height()};
}

void StatusLine::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.fillRect(rect(), ToQColor(look::kPanel));
  const auto drawText = [&](const QRect& room, const QString& text, Qt::Alignment alignment) {
    painter.setPen(ToQColor(look::kSoft));
    painter.drawText(room, int(alignment | Qt::AlignVCenter) | Qt::TextSingleLine,
                     fontMetrics().elidedText(text, Qt::ElideRight, room.width()));
  };

  const QRect right = RightTextRect();
  drawText(right, RightText(), Qt::AlignRight);
  // From here on this is the right edge of what is still free; the bar moves it further left.
  int free = right.left() - look::kGroupGap;
  if (progress_ && progress_->percent) {
    PaintBar(painter, {free - kBarWidth, (height() - look::kProgressBarHeight) / 2, kBarWidth,
                       look::kProgressBarHeight});
    free -= kBarWidth + look::kGroupGap;
  }
  // In a narrow frame the rest may be negative and is then taken as nothing.
  drawText({kIndent, 0, std::max(free - kIndent, 0), height()}, text_, Qt::AlignLeft);
}

void StatusLine::PaintBar(QPainter& painter, const QRect& bar) const {
  constexpr double kRadius = look::kProgressBarHeight / 2.0;
  QRectF done = bar;
  // The bar stays within its ends whatever the number: 50 fills 90 of its 180 pixels, 130 fills
  // them all.
  done.setWidth(bar.width() * std::clamp(*progress_->percent, 0, 100) / 100.0);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  painter.setBrush(ToQColor(look::kLine));
  painter.drawRoundedRect(bar, kRadius, kRadius);
  painter.setBrush(ToQColor(look::kAccent));
  painter.drawRoundedRect(done, kRadius, kRadius);
}

void StatusLine::mousePressEvent(QMouseEvent* event) {
  const QRect info = RightTextRect();
  // Progress is no information, so a click on it does nothing.
  if (progress_ || info_.isEmpty() || !info.contains(event->pos())) return;
  // Turned into screen coordinates before posting, so the frame need not know where this widget
  // lies.
  const LongRect onScreen = FromQt(info.translated(mapToGlobal(QPoint())));
  PostToFrame([onScreen](Frame& frame) { frame.OnStatusInfoClick(onScreen); });
}

}  // namespace platform::qt
