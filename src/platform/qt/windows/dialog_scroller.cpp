/*
 * Scrolls a dialog's content that is larger than its window, while the row of controls from
 * EndRowOf stays in sight at the lower edge, on a backing that hides what passes beneath. Each
 * scroll, resize or showing first puts the row back home and then places it anew. A control that
 * gets the focus is scrolled into view.
 */
#include "platform/qt/windows/dialog_scroller.h"

#include <algorithm>
#include <utility>

#include <QApplication>
#include <QScrollBar>

#include "core/scope_guard.h"
#include "platform/input.h"
#include "platform/look.h"
#include "platform/qt/input/control_input.h"
#include "platform/qt/style/house_style.h"

namespace platform::qt {
namespace {

// Multiplies before it divides, so that part of a notch still counts: at 3 lines a notch, half a
// notch moves one and a half line heights.
void TurnBar(QScrollBar& bar, int turn) {
  bar.setValue(bar.value() -
               turn * QApplication::wheelScrollLines() * look::kLineHeight / WheelEvent::kNotch);
}

}  // namespace

DialogScroller::DialogScroller(QWidget& dialog, QWidget& content) : QScrollArea(&dialog) {
  setFrameShape(QFrame::NoFrame);
  setFocusPolicy(Qt::NoFocus);
  setWidget(&content);
  backing_ = new QFrame(&content);
  backing_->setAutoFillBackground(true);
  QPalette colors = backing_->palette();
  colors.setColor(QPalette::Window, ToQColor(look::kFace));
  backing_->setPalette(colors);
  backing_->hide();
  connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) {
    if (now && widget() && widget()->isAncestorOf(now)) Reveal(*now);
  });
}

void DialogScroller::Turn(LongPoint wheelTurn) {
  TurnBar(*verticalScrollBar(), wheelTurn.v);
  TurnBar(*horizontalScrollBar(), wheelTurn.h);
}

void DialogScroller::scrollContentsBy(int dx, int dy) {
  QScrollArea::scrollContentsBy(dx, dy);
  PlaceEndRow();
}

void DialogScroller::resizeEvent(QResizeEvent* event) {
  QScrollArea::resizeEvent(event);
  PlaceEndRow();
}

void DialogScroller::showEvent(QShowEvent* event) {
  QScrollArea::showEvent(event);
  PlaceEndRow();
}

// The program lays its controls out as if nothing scrolled.
bool DialogScroller::eventFilter(QObject* object, QEvent* event) {
  const bool isMove = event->type() == QEvent::Move || event->type() == QEvent::Resize;
  if (isMove && !placing_ && std::ranges::count(moved_, object, &Moved::control)) PlaceEndRow();
  return QScrollArea::eventFilter(object, event);
}

// A control that is no longer where it was put has been moved by the program, and its new position
// becomes its home.
void DialogScroller::PutEndRowBack() {
  for (const auto& [control, home, place] : std::exchange(moved_, {})) {
    if (!control) continue;
    control->removeEventFilter(this);
    if (control->pos() == place) control->move(home);
  }
}

void DialogScroller::PlaceEndRow() {
  if (placing_ || !widget()) return;
  const ScopedValue placing(placing_, true);
  PutEndRowBack();
  const std::vector<QWidget*> row = EndRowOf(*widget());
  const QRect seen(-widget()->pos(), viewport()->size());
  // With content 600 high, a view of 400 and 50 scrolled, seen ends at 449 and 150 lie beyond. A
  // button at 560 moves to 410, still 40 above the lower edge.
  const QPoint beyond(std::max(widget()->width() - seen.right() - 1, 0),
                      std::max(widget()->height() - seen.bottom() - 1, 0));
  backing_->setVisible(!row.empty() && !beyond.isNull());
  // Unlike isVisible, isHidden does not depend on the parents, so this also works before the
  // dialog is shown.
  if (backing_->isHidden()) return;

  const int top = (*std::ranges::min_element(row, {}, &QWidget::y))->y() - beyond.y() - look::kGap;
  backing_->setGeometry(seen.left(), top, seen.width(), seen.bottom() + 1 - top);
  backing_->raise();
  for (QWidget* control : row) {
    const QPoint home = control->pos();
    control->move(home - beyond);
    control->raise();
    control->installEventFilter(this);
    moved_.push_back({control, home, control->pos()});
  }
}

void DialogScroller::Reveal(const QWidget& control) {
  if (std::ranges::count(moved_, &control, &Moved::control)) return;
  const QRect place(control.mapTo(widget(), QPoint()), control.size());
  const int covered = backing_->isHidden() ? 0 : backing_->height();
  // The lower right corner goes first, clear of the backing. The upper left goes last and so wins
  // if the control is larger than the view.
  ensureVisible(place.right(), place.bottom(), look::kGap, covered + look::kGap);
  ensureVisible(place.left(), place.top(), look::kGap, look::kGap);
}

}  // namespace platform::qt
