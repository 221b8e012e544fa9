/*
 * A Qt event filter on the current frame's peer hands the position of every drag move to the
 * callback; a frame must exist when the watch is made.
 */
#include "platform/testing/drag_watch.h"

#include <utility>

#include <QDropEvent>

#include "platform/frame.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/windows/frame_peer.h"

namespace platform {

class DragWatch::Filter : public QObject {
public:
  explicit Filter(std::function<void(LongPoint)> asked) : asked_(std::move(asked)) {
    Frame::Current()->Peer().installEventFilter(this);
  }

  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() == QEvent::DragMove)
      asked_(FromQt(static_cast<QDropEvent*>(event)->position().toPoint()));
    // The move goes on to the frame, which still answers it.
    return false;
  }

private:
  std::function<void(LongPoint)> asked_;
};

DragWatch::DragWatch(std::function<void(LongPoint)> asked)
    : filter_(std::make_unique<Filter>(std::move(asked))) {}

DragWatch::~DragWatch() = default;

}  // namespace platform
