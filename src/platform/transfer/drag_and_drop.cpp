#include "platform/transfer/drag_and_drop.h"

#include <algorithm>
#include <utility>

#include <QDrag>
#include <QDropEvent>
#include <QPointer>

#include "platform/frame.h"
#include "platform/qt/bridge.h"
#include "platform/qt/input/gate.h"
#include "platform/qt/input/loop.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/windows/frame_peer.h"
#include "platform/transfer/lazy_mime_data.h"
#include "platform/transfer/x11_sender.h"

namespace platform {
namespace {

// Ends our own drag when it comes over the frame again.
class ReturnWatch : public QObject {
public:
  explicit ReturnWatch(QWidget& frame) { frame.installEventFilter(this); }

  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() != QEvent::DragEnter) return false;
    hasReturned = true;
    // Qt is in the middle of moving the drag.
    QMetaObject::invokeMethod(
        this, [] { QDrag::cancel(); }, Qt::QueuedConnection);
    event->ignore();
    return true;
  }

  bool hasReturned = false;
};

// The pointer's place, and the moves that wait, are from before the drag.
void AwaitFreshMouseEvent() {
  while (TakeInput({InputKind::kMouseMove})) {
  }
  while (!IsQuitting() && !PeekInput({InputKind::kMouseMove, InputKind::kMouseUp}))
    qt::WaitForEvents(kTickLength);
}

}  // namespace

class TDropTarget::Filter : public QObject {
public:
  Filter(QWidget& frame, DropHandlers handlers) : frame_(&frame), handlers_(std::move(handlers)) {
    frame.setAcceptDrops(true);
    frame.installEventFilter(this);
  }
  ~Filter() override {
    if (frame_) frame_->setAcceptDrops(false);
  }

  bool eventFilter(QObject*, QEvent* event) override {
    switch (event->type()) {
      // A drag that is refused here is not heard of again.
      case QEvent::DragEnter: return Answer(static_cast<QDropEvent&>(*event), &Filter::IsOfUse);
      case QEvent::DragMove: return Answer(static_cast<QDropEvent&>(*event), &Filter::IsWelcome);
      case QEvent::Drop: return Answer(static_cast<QDropEvent&>(*event), &Filter::Take);
      default: return false;
    }
  }

private:
  // Under Wayland, what another program only wants to move can't be copied, and it would delete its own.
  bool Answer(QDropEvent& event, bool (Filter::*judge)(const QDropEvent&)) {
    const bool accepted = event.possibleActions().testFlag(Qt::CopyAction) && (this->*judge)(event);
    if (accepted) event.setDropAction(Qt::CopyAction);
    event.setAccepted(accepted);
    return true;
  }

  // Empty when there is none.
  std::string BestType(const QMimeData& data) const {
    const std::vector<std::string> offered = qt::TypesOf(data);
    const auto best = std::ranges::find_first_of(handlers_.types, offered);
    return best == handlers_.types.end() ? "" : *best;
  }

  LongPoint ScreenPointOf(const QDropEvent& event) const {
    return FromQt(frame_->mapToGlobal(event.position().toPoint()));
  }

  bool IsOfUse(const QDropEvent& event) {
    return event.mimeData()->hasFormat(kAddressListType) || !BestType(*event.mimeData()).empty();
  }

  // In the middle of the program's work the last answer stands.
  bool IsWelcome(const QDropEvent& event) {
    qt::RunIfLoopRests([&] { isWelcome_ = handlers_.accepts(ScreenPointOf(event)); });
    return isWelcome_;
  }

  // The data can only be had during this event.
  bool Take(const QDropEvent& event) {
    const QMimeData& data = *event.mimeData();
    const auto drop = std::make_shared<Drop>(Drop{ScreenPointOf(event)});
    if (data.hasFormat(kAddressListType))
      drop->files = FilesInAddressList(data.data(kAddressListType).toStdString());
    if (drop->files.empty()) drop->type = BestType(data);
    if (!drop->type.empty()) drop->bytes = qt::BytesOfType(data, drop->type);
    qt::PostNotice(this, [this, drop] { handlers_.onDrop(*drop); });
    return true;
  }

  QPointer<QWidget> frame_;
  DropHandlers handlers_;
  bool isWelcome_ = true;
};

TDropTarget::TDropTarget(Frame& frame, DropHandlers handlers)
    : filter_(std::make_unique<Filter>(frame.Peer(), std::move(handlers))) {}

TDropTarget::~TDropTarget() = default;

bool CanWaitForDraggedData() {
  return qt::X11Sender::Current() != nullptr;
}

DragOutcome DragToOtherPrograms(TDataObject object) {
  QWidget& frame = Frame::Current()->Peer();
  ReturnWatch watch(frame);
  const Qt::MouseButtons buttons = qt::Gate::Current()->HeldButtons();
  auto* drag = new QDrag(&frame);  // Qt deletes it when the receiver is done
  const auto offer = std::make_shared<qt::Offer>(std::move(object));
  if (qt::X11Sender::Current()) qt::X11Sender::Current()->Serve(qt::kDragSelection, offer);
  drag->setMimeData(new qt::LazyMimeData(offer));
  if (drag->exec(Qt::CopyAction) != Qt::IgnoreAction) return DragOutcome::kTaken;
  if (!watch.hasReturned) return DragOutcome::kGivenUp;
  qt::Gate::Current()->RememberButtons(buttons);
  AwaitFreshMouseEvent();
  return DragOutcome::kReturned;
}

}  // namespace platform
