/*
 * Wraps a QScrollBar and reports its moves through a queued call. SetRange and SetPosition block
 * the bar's signals, so what the program sets does not itself queue a notice.
 */
#include "platform/controls/scroll_bar.h"

#include <algorithm>

#include <QScrollBar>

namespace platform {
namespace {

QScrollBar& AsBar(QWidget& widget) {
  return static_cast<QScrollBar&>(widget);
}

}  // namespace

ScrollBar::ScrollBar(Orientation orientation)
    : Control(std::make_unique<QScrollBar>(orientation == Orientation::kHorizontal ? Qt::Horizontal
                                                                                   : Qt::Vertical)) {
  SetRange({});
  Widget().setCursor(Qt::ArrowCursor);
  QObject::connect(&AsBar(Widget()), &QScrollBar::valueChanged, [this] {
    if (std::exchange(scrollIsQueued_, true)) return;
    PostWhileAlive([this] {
      // Cleared before the call, so that a move made by the handler is queued anew. The handler
      // runs from a copy and may replace onScroll.
      scrollIsQueued_ = false;
      if (auto call = onScroll) call(Position());
    });
  });
}

void ScrollBar::SetRange(const Range& range) {
  const QSignalBlocker quiet(Widget());
  QScrollBar& bar = AsBar(Widget());
  bar.setRange(0, std::max(range.maximum, 0));
  bar.setSingleStep(range.line);
  // With 300 visible and a line of 16 a page is 284. The default range would give -16, so 1 is the
  // least.
  bar.setPageStep(std::max(range.visible - range.line, 1));
}

void ScrollBar::SetPosition(int32_t position) {
  const QSignalBlocker quiet(Widget());
  AsBar(Widget()).setValue(position);
}

int32_t ScrollBar::Position() const {
  return AsBar(Widget()).value();
}

}  // namespace platform
