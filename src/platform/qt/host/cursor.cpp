/*
 * Shows cursors through Qt: a standard shape is translated when it is set, while a picture becomes
 * a QCursor once, when the Cursor is made. Setting one changes the content widget of the window
 * with the mouse; the busy cursor overrides those of the whole program. Without a current Gate,
 * setting, showing and hiding do nothing.
 */
#include "platform/cursor.h"

#include <QCursor>
#include <QGuiApplication>
#include <QPixmap>
#include <QWidget>

#include "platform/qt/bridge.h"
#include "platform/qt/input/gate.h"
#include "platform/qt/input/input_router.h"
#include "platform/qt/qt_image.h"

namespace platform {
namespace {

Qt::CursorShape ToQt(StandardCursor shape) {
  switch (shape) {
    // Leads to the return at the end, as would a value outside the list.
    case StandardCursor::kArrow: break;
    case StandardCursor::kWait: return Qt::WaitCursor;
    case StandardCursor::kText: return Qt::IBeamCursor;
    case StandardCursor::kCross: return Qt::CrossCursor;
    case StandardCursor::kPointingHand: return Qt::PointingHandCursor;
    case StandardCursor::kOpenHand: return Qt::OpenHandCursor;
    case StandardCursor::kClosedHand: return Qt::ClosedHandCursor;
    case StandardCursor::kMove: return Qt::SizeAllCursor;
    case StandardCursor::kResizeVertically: return Qt::SizeVerCursor;
    case StandardCursor::kResizeHorizontally: return Qt::SizeHorCursor;
    case StandardCursor::kForbidden: return Qt::ForbiddenCursor;
    case StandardCursor::kHelp: return Qt::WhatsThisCursor;
    case StandardCursor::kHidden: return Qt::BlankCursor;
  }
  return Qt::ArrowCursor;
}

// Not every desktop scales a cursor by its ratio, so it is given the screen's own pixels.
QCursor MakeCursor(const Image& image, LongPoint hotSpot) {
  const double ratio = qGuiApp->devicePixelRatio();
  // At a ratio of 2 a 16 by 16 image becomes 32 by 32 pixels, and the ratio set next makes it
  // count as 16 again; the hot spot therefore stays unscaled.
  QImage pixels = ViewAsQImage(image).copy().scaled(QSize(image.Size().h, image.Size().v) * ratio,
                                                    Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
  pixels.setDevicePixelRatio(ratio);
  return QCursor(QPixmap::fromImage(pixels), hotSpot.h, hotSpot.v);
}

}  // namespace

Cursor::Cursor(StandardCursor shape) : shape_(shape) {}

Cursor::Cursor(const Image& image, LongPoint hotSpot)
    : picture_(std::make_shared<QCursor>(MakeCursor(image, hotSpot))) {}

void SetCursor(const Cursor& cursor) {
  const Window* window = qt::Gate::Current() ? qt::WindowWithMouse() : nullptr;
  if (!window) return;
  const QCursor wanted = cursor.picture_ ? *cursor.picture_ : QCursor(ToQt(cursor.shape_));
  // A QCursor copied from the same picture compares equal, so repeating a call changes nothing.
  if (QWidget* content = qt::WidgetOf(*window); content->cursor() != wanted) content->setCursor(wanted);
}

void ShowBusyCursor() {
  // Qt stacks override cursors; adding one only to an empty stack lets a single `HideBusyCursor`
  // undo several calls.
  if (qt::Gate::Current() && !QGuiApplication::overrideCursor())
    QGuiApplication::setOverrideCursor(Qt::WaitCursor);
}

void HideBusyCursor() {
  if (qt::Gate::Current()) QGuiApplication::restoreOverrideCursor();
}

}  // namespace platform
