/*
 * Gives each window a content widget and an image, and brings what the program paints into the
 * image to the screen. Invalid areas gather per window until PaintAll lets the visible ones paint;
 * each then asks Qt for an update, which copies the image. Changed bounds or screen ratios are
 * only noted at first, then told to the program from a posted notice, by comparison with the last
 * values recorded. Lookups from a widget to its window use one shared list, which a peer enters in
 * CreateContentIn and leaves in its destructor.
 */
#include "platform/qt/windows/window_peer.h"

#include <algorithm>
#include <utility>

#include <QPaintEvent>
#include <QPainter>
#include <QToolTip>

#include "core/scope_guard.h"
#include "platform/frame.h"
#include "platform/qt/bridge.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/qt_image.h"
#include "platform/qt/style/house_style.h"
#include "platform/qt/windows/frame_peer.h"

namespace platform::qt {
namespace {

std::vector<WindowPeer*> peers;

// Copies a window's image to the screen. Its input is routed past it, straight to the Window.
class Surface : public QWidget {
public:
  Surface(WindowPeer& peer, QWidget* parent) : QWidget(parent), peer_(peer) {
    setAttribute(Qt::WA_OpaquePaintEvent);
    setAttribute(Qt::WA_NoMousePropagation);
    setCursor(Qt::ArrowCursor);
  }

protected:
  bool event(QEvent* event) override {
    if (event->type() == QEvent::ScreenChangeInternal) peer_.NoteBoundsChange();
    return QWidget::event(event);
  }

  // One copy of the whole image, clipped by Qt: copying piece by piece leaves seams at broken ratios.
  void paintEvent(QPaintEvent* event) override {
    QPainter painter(this);
    // The image follows a new size only when the loop runs.
    for (const QRect& bare : event->region() - ToQRect(peer_.image.Bounds())) {
      // If the widget has grown from 300 to 400 wide, the image still ends at 300. Qt does not
      // clear an opaque widget first, so the strip beyond has to be filled here.
      painter.fillRect(bare, ToQColor(peer_.background));
    }
    painter.drawImage(0, 0, ViewAsOpaqueQImage(peer_.image));
  }

  // A control would inherit whatever cursor the program gives the content.
  void childEvent(QChildEvent* event) override {
    // Only at the polished event is the child fully constructed, so a cursor set in its
    // constructor is seen here.
    auto* child = event->polished() ? qobject_cast<QWidget*>(event->child()) : nullptr;
    if (child && !child->testAttribute(Qt::WA_SetCursor)) child->setCursor(Qt::ArrowCursor);
  }

  // Tab never leaves a window of the frame.
  bool focusNextPrevChild(bool next) override {
    return peer_.OuterWidget().isWindow() && QWidget::focusNextPrevChild(next);
  }

private:
  WindowPeer& peer_;
};

}  // namespace

WindowPeer::WindowPeer(Window& window, const WindowStyle& style)
    : window_(window), style_(style), owner_(style.owner) {}

WindowPeer::~WindowPeer() {
  std::erase(peers, this);
}

void WindowPeer::CreateContentIn(std::unique_ptr<QWidget> outer) {
  outer_ = std::move(outer);
  outer_->hide();
  content_ = new Surface(*this, outer_.get());
  toldRatio_ = content_->devicePixelRatioF();
  peers.push_back(this);
}

const std::vector<WindowPeer*>& WindowPeer::All() {
  return peers;
}

void WindowPeer::SetSize(LongPoint size) {
  SetBounds(LongRect::At(Bounds().TopLeft(), size));
}

void WindowPeer::SetSizeLimits(LongPoint minimum, LongPoint maximum) {
  const LongRect possible{1, 1, QWIDGETSIZE_MAX, QWIDGETSIZE_MAX};
  minimumSize_ = possible.Pin(minimum);
  // A maximum below the minimum gives way: limits of 200 and 100 become 200 and 200.
  maximumSize_ = LongRect::FromPoints(minimumSize_, possible.BottomRight()).Pin(maximum);
}

void WindowPeer::SetContentTip(const QString& text) {
  const QString markup = text.isEmpty() ? QString() : "<nobr>" + text.toHtmlEscaped() + "</nobr>";
  if (markup == content_->toolTip()) return;
  content_->setToolTip(markup);
  QToolTip::hideText();
}

// Leaves toldRatio_ as it is, so a new ratio still counts as a resize in the next
// TellBoundsChange.
void WindowPeer::AcceptBounds() {
  FitImage();
  toldBounds_ = Bounds();
}

void WindowPeer::NoteBoundsChange() {
  if (std::exchange(boundsNoticePosted_, true)) return;
  PostNotice(content_, [this] { TellBoundsChange(); });
}

void WindowPeer::TellBoundsChange() {
  // Cleared before the handlers run, so that a change they cause posts a notice of its own.
  boundsNoticePosted_ = false;
  const LongRect before = toldBounds_;
  AcceptBounds();

  const bool hasNewRatio = std::exchange(toldRatio_, image.Ratio()) != image.Ratio();
  const bool resized = toldBounds_.Size() != before.Size() || hasNewRatio;
  const bool moved = toldBounds_.TopLeft() != before.TopLeft();
  // OnResize may destroy the window, so both answers are worked out before it and only locals are
  // used after it.
  const TWeakRef<Window> window = &window_;
  if (resized) window->OnResize();
  if (moved && window) window->OnMove();
}

void WindowPeer::PostCloseRequest() {
  PostNotice(content_, [this] { window_.OnCloseRequest(); });
}

void WindowPeer::FitImage() {
  const LongPoint size = Bounds().Size();
  const double ratio = content_->devicePixelRatioF();
  if (size == image.Size() && ratio == image.Ratio()) return;
  image.Resize(size, ratio, kBlackPixel | background);
  // The old region was meant for the old image, so it is replaced, not added to.
  invalid = image.Bounds();
}

void WindowPeer::Invalidate(const Region& area) {
  invalid |= area & image.Bounds();
}

void WindowPeer::Paint() {
  if (invalid.IsEmpty() || !content_->isVisible()) return;
  // Taken out before OnPaint, so that what the program invalidates while painting stays for the
  // next round.
  const Region update = std::exchange(invalid, {});
  // Runs after OnPaint, which may destroy the widget; the guarded pointer is then null and the
  // update is dropped.
  const ScopeExit show([&, content = QPointer<QWidget>(content_)] {
    if (content) content->update(ToQRegion(update));
  });
  window_.OnPaint(update);
}

bool WindowPeer::PaintAll() {
  // Painting runs program code that may make or destroy windows, so the list is not walked
  // meanwhile and each window is checked again before its turn.
  std::vector<TWeakRef<Window>> due;
  for (const WindowPeer* peer : peers) {
    if (!peer->invalid.IsEmpty() && peer->content_->isVisible()) due.emplace_back(&peer->window_);
  }
  for (const TWeakRef<Window>& window : due) {
    if (window) window->Peer().Paint();
  }
  return !due.empty();
}

QWidget* WidgetOf(const Window& window) {
  return &window.Peer().ContentWidget();
}

// Climbs until it meets some peer's outer widget, so with nested windows the innermost one is
// found. Null comes back for null and for a widget outside the windows.
Window* WindowOf(const QWidget* widget) {
  for (; widget; widget = widget->parentWidget()) {
    const auto peer = std::ranges::find(peers, widget, [](WindowPeer* p) { return &p->OuterWidget(); });
    if (peer != peers.end()) return &(*peer)->GetWindow();
  }
  return nullptr;
}

InputTarget TargetOf(const QWidget* widget) {
  using enum InputTarget::Part;
  Window* window = WindowOf(widget);
  if (!window) return {.part = widget && Frame::Current() ? Frame::Current()->Peer().PartOf(*widget) : kNone};
  const QWidget* content = WidgetOf(*window);
  if (widget == content) return {kContent, window};
  return {content->isAncestorOf(widget) ? kControl : kBorder, window};
}

}  // namespace platform::qt
