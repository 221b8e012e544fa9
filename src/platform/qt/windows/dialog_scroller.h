#pragma once

#include <vector>

#include <QFrame>
#include <QPointer>
#include <QScrollArea>

#include "core/geometry.h"

namespace platform::qt {

// Shows the content of a dialog that is larger than the screen. The row of buttons that ends it always stays
// in sight: what is above it scrolls, by the wheel and with the focus.
class DialogScroller : public QScrollArea {
public:
  DialogScroller(QWidget& dialog, QWidget& content);

  void Turn(LongPoint wheelTurn);

protected:
  void scrollContentsBy(int dx, int dy) override;
  void resizeEvent(QResizeEvent* event) override;
  void showEvent(QShowEvent* event) override;
  bool eventFilter(QObject* object, QEvent* event) override;

private:
  struct Moved {
    QPointer<QWidget> control;
    QPoint home;
    QPoint place;
  };

  void PlaceEndRow();
  void PutEndRowBack();
  void Reveal(const QWidget& control);

  std::vector<Moved> moved_;
  QPointer<QFrame> backing_;  // hides what has scrolled below the row
  bool placing_ = false;
};

}  // namespace platform::qt
