/*
 * Draws the frame of an inner window and turns the mouse's actions on it into requests to its
 * InnerPeer. The rectangles are worked out anew from the widget's size and the peer's style and
 * state, and painting and hit testing share them, so a button is clicked where it is drawn. A
 * press starts either a click, held in pressed_, or a drag, held in drag_; moves and the release
 * then go by these. Changes of state, place and size are left to the peer.
 */
#include "platform/qt/windows/inner_border.h"

#include <algorithm>
#include <utility>

#include <QHelpEvent>
#include <QPainter>
#include <QToolTip>

#include "platform/qt/qt_font.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/style/house_style.h"
#include "platform/qt/windows/inner_peer.h"
#include "platform/qt/windows/work_area.h"

namespace platform::qt {
namespace {

constexpr int kGripWidth = 5;
constexpr int kInnerGrip = 3;    // of the outline itself, which resizes too
constexpr int kCornerGrip = 18;  // along an edge, from the corner
constexpr int kTitleIndent = 12;
constexpr int kMiniatureSide = 20;
constexpr int kButtonSide = 22;
constexpr int kButtonMargin = 6;
constexpr QColor kOutlineColor(0, 0, 0, 64);

Qt::CursorShape CursorFor(Qt::Edges edges) {
  const bool sideways = edges.testAnyFlags(Qt::LeftEdge | Qt::RightEdge);
  const bool upright = edges.testAnyFlags(Qt::TopEdge | Qt::BottomEdge);
  if (sideways && upright) {
    // At the top left both tests are true and at the bottom right both are false, so equal answers
    // mean the falling diagonal. The other two corners give different answers.
    return edges.testFlag(Qt::LeftEdge) == edges.testFlag(Qt::TopEdge) ? Qt::SizeFDiagCursor
                                                                       : Qt::SizeBDiagCursor;
  }
  if (sideways) return Qt::SizeHorCursor;
  return upright ? Qt::SizeVerCursor : Qt::ArrowCursor;
}

// Points in the widget's own coordinates would shift as the window follows the mouse, so a drag is
// measured on the screen.
LongPoint ScreenPointOf(const QMouseEvent& event) {
  return FromQt(event.globalPosition().toPoint());
}

}  // namespace

InnerBorder::InnerBorder(InnerPeer& peer) : QWidget(&peer.Area()), peer_(peer) {
  // Moves must arrive without a pressed button too, for the hover colours and the cursor.
  setMouseTracking(true);
  // Mouse events that are not handled here would otherwise go on to the work area, which is the
  // parent.
  setAttribute(Qt::WA_NoMousePropagation);
}

int InnerBorder::GripWidth() const {
  // With no grip the outline fills the whole widget, and EdgesAt finds no edges.
  return peer_.Style().resizable && peer_.State() == WindowState::kNormal ? kGripWidth : 0;
}

QRect InnerBorder::OutlineRect() const {
  const int grip = GripWidth();
  return rect().adjusted(grip, grip, -grip, -grip);
}

QRect InnerBorder::CaptionRect() const {
  const QRect outline = OutlineRect();
  // Without a caption the height is 0, which makes the rectangle empty: nothing is painted in it
  // and no point is inside.
  return {outline.topLeft(), QSize(outline.width(), peer_.Style().hasCaption ? look::kCaptionHeight : 0)};
}

std::vector<InnerBorder::Button> InnerBorder::Buttons() const {
  std::vector<Button> buttons;
  const WindowStyle& style = peer_.Style();
  if (!style.hasCaption) return buttons;
  // The order is that of the places: ButtonRect goes one step to the left for each button before
  // the one it looks for.
  if (style.closable) buttons.push_back(Button::kClose);
  if (style.resizable && peer_.IsDocument())
    buttons.insert(buttons.end(), {Button::kMaximize, Button::kMinimize});
  return buttons;
}

QRect InnerBorder::ButtonRect(Button button) const {
  // In a caption that starts at 5 and is 400 wide, the first button is at 5 + 400 - 6 - 22 = 377,
  // the next at 355 and the third at 333.
  const QRect caption = CaptionRect();
  QRect place(caption.x() + caption.width() - kButtonMargin - kButtonSide,
              caption.y() + (caption.height() - kButtonSide) / 2, kButtonSide, kButtonSide);
  for (const Button present : Buttons()) {
    if (present == button) return place;
    place.translate(-kButtonSide, 0);
  }
  return {};
}

std::optional<InnerBorder::Button> InnerBorder::ButtonAt(QPoint point) const {
  for (const Button button : Buttons()) {
    if (ButtonRect(button).contains(point)) return button;
  }
  return std::nullopt;
}

Qt::Edges InnerBorder::EdgesAt(QPoint point) const {
  const QRect outline = OutlineRect();
  // Points in here belong to the window itself. Around it lie the unseen grip, a few pixels of the
  // outline and the whole bottom border.
  const QRect inside = outline.adjusted(kInnerGrip, kInnerGrip, -kInnerGrip, -peer_.BorderWidths().bottom);
  if (GripWidth() == 0 || inside.contains(point)) return {};
  // Near a corner two edges answer. With the outline starting at 5, 5, a point at 20, 2 is less
  // than 23 both ways and takes left and top; at 100, 2 in a wide window it takes the top alone.
  // In a tiny window left and top win, so opposite edges are never set together.
  const bool left = point.x() < outline.left() + kCornerGrip;
  const bool top = point.y() < outline.top() + kCornerGrip;
  return Qt::Edges()
      .setFlag(Qt::LeftEdge, left)
      .setFlag(Qt::RightEdge, !left && point.x() > outline.right() - kCornerGrip)
      .setFlag(Qt::TopEdge, top)
      .setFlag(Qt::BottomEdge, !top && point.y() > outline.bottom() - kCornerGrip);
}

void InnerBorder::UpdateCaption() {
  update(CaptionRect());
}

void InnerBorder::TakeMiniature() {
  QWidget& content = peer_.ContentWidget();
  // Content of 800 by 600 gives a square of 300 from its middle.
  const int side = std::min(content.width(), content.height()) / 2;
  QRect middle(0, 0, side, side);
  middle.moveCenter(content.rect().center());
  // Scaled to real pixels, so 30 wide at a ratio of 1.5; PaintTitle draws it into a rectangle of
  // kMiniatureSide, whatever the ratio.
  miniature_ = content.grab(middle).scaledToWidth(qRound(kMiniatureSide * devicePixelRatioF()),
                                                  Qt::SmoothTransformation);
}

bool InnerBorder::event(QEvent* event) {
  if (event->type() != QEvent::ToolTip) return QWidget::event(event);
  const auto& help = static_cast<QHelpEvent&>(*event);
  const bool onTitle = !tip_.isEmpty() && CaptionRect().contains(help.pos()) && !ButtonAt(help.pos());
  // A file's name must not be taken for markup.
  QToolTip::showText(help.globalPos(), onTitle ? "<nobr>" + tip_.toHtmlEscaped() + "</nobr>" : QString(),
                     this, CaptionRect());
  return true;
}

void InnerBorder::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  const QRect caption = CaptionRect();
  // A window that is not a document looks active at all times.
  const bool isLit = peer_.IsActive() || !peer_.IsDocument();
  PaintBody(painter, ToQColor(isLit ? look::kPanel : look::kFace));
  if (caption.isEmpty()) return;

  if (peer_.State() != WindowState::kMinimized) {
    const int side = peer_.BorderWidths().left;
    painter.fillRect(caption.x() + side, caption.bottom(), caption.width() - 2 * side, 1,
                     ToQColor(look::kLine));
  }
  PaintTitle(painter, ToQColor(isLit ? look::kText : look::kSoft));
  for (const Button button : Buttons()) PaintButton(painter, button);
}

void InnerBorder::PaintBody(QPainter& painter, const QColor& captionColor) const {
  // A maximised window shows no outline or round corners, just its caption.
  if (peer_.State() == WindowState::kMaximized) return painter.fillRect(CaptionRect(), captionColor);

  constexpr double kRadius = look::kWindowCorner;
  const QRectF outline = OutlineRect();
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(Qt::NoPen);
  painter.setBrush(kOutlineColor);
  // The fills that follow are one pixel smaller on each side, so what stays visible of this is a
  // thin rim.
  painter.drawRoundedRect(outline, kRadius, kRadius);
  const auto fillInside = [&](const QRect& part, const QColor& color) {
    // Both fills draw the same rounded shape, each cut to its own part. So head and body meet in a
    // straight line while the outer corners stay round.
    painter.setClipRect(part);
    painter.setBrush(color);
    painter.drawRoundedRect(outline.adjusted(1, 1, -1, -1), kRadius - 1, kRadius - 1);
  };
  // Without a caption of ours, the top border is the rim of one that the content draws.
  QRect head = OutlineRect();
  head.setHeight(peer_.BorderWidths().top);
  fillInside(head, captionColor);
  fillInside(OutlineRect().adjusted(0, head.height(), 0, 0), ToQColor(peer_.background));
  painter.restore();
}

void InnerBorder::PaintTitle(QPainter& painter, const QColor& color) const {
  // Three buttons take 3 * 22 + 6 = 72, and 6 more keep the title off them. With the indent of 12,
  // a caption 400 wide leaves 310.
  const int buttons = int(Buttons().size()) * kButtonSide + kButtonMargin;
  QRect room = CaptionRect().adjusted(kTitleIndent, 0, -buttons - kButtonMargin, 0);
  if (peer_.State() == WindowState::kMinimized) {
    const QRect place(room.left() - kButtonMargin, room.top() + (room.height() - kMiniatureSide) / 2,
                      kMiniatureSide, kMiniatureSide);
    painter.drawPixmap(place, miniature_);
    // The miniature starts 6 into the caption and its last pixel is at 25, so the title moves from
    // 12 to 31.
    room.setLeft(place.right() + kButtonMargin);
  }
  painter.setPen(color);
  painter.setFont(ToQFont({.size = look::kFontSize, .weight = FontWeight::kSemibold}));
  painter.drawText(room, Qt::AlignVCenter | Qt::TextSingleLine,
                   painter.fontMetrics().elidedText(windowTitle(), Qt::ElideMiddle, room.width()));
}

// The button that led to the present state leads back.
bool InnerBorder::Restores(Button button) const {
  return (button == Button::kMinimize && peer_.State() == WindowState::kMinimized) ||
         (button == Button::kMaximize && peer_.State() == WindowState::kMaximized);
}

void InnerBorder::PaintButton(QPainter& painter, Button button) const {
  const QRectF place = ButtonRect(button);
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  // While a button is held, hovered_ is set just as long as the mouse is on it, so it looks
  // released when the mouse slides off.
  if (button == hovered_) {
    painter.setPen(Qt::NoPen);
    painter.setBrush(ToQColor(button == pressed_ ? look::kLine : look::kTint));
    painter.drawRoundedRect(place, look::kFieldCorner, look::kFieldCorner);
  }
  painter.setPen(QPen(ToQColor(button == hovered_ ? look::kText : look::kSoft), 1.2, Qt::SolidLine,
                      Qt::RoundCap, Qt::RoundJoin));
  painter.setBrush(Qt::NoBrush);
  painter.translate(place.center() + QPointF(0.5, 0.5));  // on the middle of a pixel, for sharp lines
  if (Restores(button)) {
    painter.drawRoundedRect(QRectF(-5, -3, 7, 7), 1, 1);
    painter.drawPolyline(QPolygonF({{-2, -5}, {4, -5}, {4, 1}}));
  } else if (button == Button::kMinimize) {
    painter.drawLine(QLineF(-4, 0, 4, 0));
  } else if (button == Button::kMaximize) {
    painter.drawRoundedRect(QRectF(-4, -4, 8, 8), 1.5, 1.5);
  } else {
    painter.drawLine(QLineF(-4, -4, 4, 4));
    painter.drawLine(QLineF(4, -4, -4, 4));
  }
  painter.restore();
}

void InnerBorder::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return;
  pressed_ = ButtonAt(event->pos());
  SetHovered(pressed_);
  // Needed even though SetHovered may update: the mouse is usually on the button already, so
  // hovered_ does not change, but the pressed look does.
  UpdateCaption();
  if (!pressed_ && peer_.State() != WindowState::kMaximized) {
    // Keeps the outline as it was at the press. Each move is worked out from there, so limits met
    // on the way leave no error behind.
    drag_ = Drag{ScreenPointOf(*event), peer_.Outline(), EdgesAt(event->pos())};
  }
}

void InnerBorder::mouseDoubleClickEvent(QMouseEvent* event) {
  const bool onTitle =
      CaptionRect().contains(event->pos()) && !ButtonAt(event->pos()) && !EdgesAt(event->pos());
  // Qt sends this event in place of the second press, so anywhere but on the title it must count
  // as a press; otherwise a fast second click on a button would be lost.
  if (!onTitle || event->button() != Qt::LeftButton || !peer_.Style().resizable)
    return mousePressEvent(event);
  peer_.SetState(peer_.State() == WindowState::kNormal ? WindowState::kMaximized : WindowState::kNormal);
}

void InnerBorder::mouseMoveEvent(QMouseEvent* event) {
  if (drag_) return FollowDrag(ScreenPointOf(*event));
  const std::optional<Button> under = ButtonAt(event->pos());
  // With a button held, the others do not light up, and the held one does so only under the mouse.
  SetHovered(!pressed_ || under == pressed_ ? under : std::nullopt);
  setCursor(CursorFor(under ? Qt::Edges() : EdgesAt(event->pos())));
}

void InnerBorder::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return;
  drag_.reset();
  // Cleared before Click, so that whatever the peer does there finds no press in progress.
  const std::optional<Button> button = std::exchange(pressed_, std::nullopt);
  SetHovered(std::nullopt);
  // Letting go beside the button cancels the click.
  if (button && button == ButtonAt(event->pos())) Click(*button);
}

void InnerBorder::leaveEvent(QEvent*) {
  SetHovered(std::nullopt);
}

void InnerBorder::SetHovered(std::optional<Button> button) {
  if (std::exchange(hovered_, button) != button) UpdateCaption();
}

void InnerBorder::Click(Button button) {
  if (button == Button::kClose) return peer_.PostCloseRequest();
  // Maximise on a minimised window does not restore, but goes straight to maximised.
  if (Restores(button)) return peer_.SetState(WindowState::kNormal);
  peer_.SetState(button == Button::kMinimize ? WindowState::kMinimized : WindowState::kMaximized);
}

void InnerBorder::FollowDrag(LongPoint screenPoint) {
  const LongPoint distance = screenPoint - drag_->grab;
  const LongRect& start = drag_->outline;
  const Qt::Edges edges = drag_->edges;
  if (!edges) return peer_.MoveOutlineTo(start.TopLeft() + distance);

  LongPoint size = start.Size();
  if (edges.testFlag(Qt::LeftEdge)) size.h -= distance.h;
  if (edges.testFlag(Qt::RightEdge)) size.h += distance.h;
  // From a top of 40, a drag up by 100 counts as 40: the height grows by 40 and the top ends at 0.
  if (edges.testFlag(Qt::TopEdge)) size.v -= std::max(distance.v, -start.top);  // the caption stays in reach
  if (edges.testFlag(Qt::BottomEdge)) size.v += distance.v;
  size = peer_.AllowedOutlineSize(size);
  // Worked out from the opposite edge after the peer has limited the size, so that edge stays put.
  // With the right edge at 500 and a least width of 120, the left edge stops at 380, however far
  // it is dragged; taking the mouse's place instead would push the window along.
  const LongPoint topLeft{edges.testFlag(Qt::TopEdge) ? start.bottom - size.v : start.top,
                          edges.testFlag(Qt::LeftEdge) ? start.right - size.h : start.left};
  peer_.SetOutline(LongRect::At(topLeft, size));
}

}  // namespace platform::qt
