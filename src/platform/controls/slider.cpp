/*
 * Turns mouse and keys into moves of the slider's thumbs, paints them and tells the program. An
 * event becomes a position or value, SliderThumbs decides which thumbs change, and MoveTo sends
 * onMove for these. During a drag a timer sends onRest while the thumb is still; the end of a drag
 * or of a key's move sends onRest once more and then onRelease. SetValue sends none of these.
 */
#include "platform/controls/slider.h"

#include <algorithm>
#include <chrono>

#include <QAccessible>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QTimer>
#include <QWidget>

#include "platform/controls/slider_thumbs.h"
#include "platform/qt/style/house_painting.h"
#include "platform/qt/style/house_style.h"

namespace platform {
namespace {

constexpr std::chrono::milliseconds kRestTime{167};
constexpr int kHalfThumb = look::kSliderThumbSize / 2;
constexpr int kTrackThickness = 4;
constexpr int kBigStep = 10;

}  // namespace

// Positions here are pixels along the track, with 0 at the centre of a thumb at the minimum;
// kHalfThumb is added for painting and taken off for the mouse.
class Slider::Track : public QWidget {
public:
  explicit Track(Orientation orientation) : isHorizontal_(orientation == Orientation::kHorizontal) {
    setFocusPolicy(Qt::TabFocus);
    restTimer_.setSingleShot(true);
    restTimer_.callOnTimeout([this] { Rested(); });
  }

  // The track is built before the Slider's constructor body runs, so it learns of its owner here.
  // Notices go through slider_, so this must come before any input.
  void ReportTo(Slider& slider) { slider_ = &slider; }
  bool IsDragging(int thumb) const { return isDragging_ && thumb == active_; }
  int Taken() const { return active_; }

  void MoveTaken(int32_t value) {
    // Otherwise onRelease would come in the middle of a drag and again at its end.
    if (isDragging_) return;
    MoveTo(value);
    Release();
  }

  // Qt tells a hidden widget of its size only when it is shown, so the length is looked up each time.
  SliderThumbs& Thumbs() {
    SliderScale scale = thumbs_.Scale();
    // Room for half a thumb is left at both ends. If kHalfThumb were 8, a width of 216 would give
    // 201 positions, 0 to 200. The least is one, even for a widget narrower than a thumb.
    scale.length = std::max((isHorizontal_ ? width() : height()) - 2 * kHalfThumb + 1, 1);
    thumbs_.SetScale(std::move(scale));
    return thumbs_;
  }

  SliderThumbs& ThumbsToChange() {
    update();
    return Thumbs();
  }

protected:
  void mousePressEvent(QMouseEvent* event) override {
    if (event->button() != Qt::LeftButton) return;
    const int position = PositionOf(*event);
    active_ = Thumbs().Nearest(position);
    // Many desktops move the window for a drag with Alt, so Ctrl does as well.
    if (event->modifiers() & (Qt::AltModifier | Qt::ControlModifier)) thumbs_.Split(active_);
    isDragging_ = true;
    // A thumb that is taken off its centre must not jump.
    const int offset = position - thumbs_.Position(active_);
    const bool isOnThumb = std::abs(offset) < kHalfThumb;
    // A thumb at 100 pressed at 103 keeps an offset of 3, so the mouse at 110 puts it at 107. A
    // press beside the thumb brings its centre to the mouse.
    grabOffset_ = isOnThumb ? offset : 0;
    if (!isOnThumb) MoveTo(thumbs_.Scale().ValueAt(position));
    StartResting(position);
  }

  void mouseMoveEvent(QMouseEvent* event) override {
    const int position = PositionOf(*event);
    // Movement across the track changes nothing and must not put off the next rest.
    if (!isDragging_ || position == lastPosition_) return;
    MoveTo(Thumbs().Scale().ValueAt(position - grabOffset_));
    StartResting(position);
  }

  void mouseReleaseEvent(QMouseEvent* event) override {
    if (event->button() == Qt::LeftButton) EndDrag();
  }

  // An alert that opens during a drag keeps the release from us.
  bool event(QEvent* event) override {
    if (event->type() == QEvent::WindowDeactivate || event->type() == QEvent::Hide) EndDrag();
    return QWidget::event(event);
  }

  void keyPressEvent(QKeyEvent* event) override {
    const std::optional<int32_t> value = ValueAfter(*event);
    if (!value || isDragging_) return QWidget::keyPressEvent(event);
    MoveTaken(*value);
  }

  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    // Swaps x and y, so that (30, 5) is painted at (5, 30) and the drawing below can treat both
    // orientations as horizontal.
    if (!isHorizontal_) painter.setTransform(QTransform(0, 1, 1, 0, 0, 0));
    const SliderThumbs& thumbs = Thumbs();
    const SliderScale& scale = thumbs.Scale();
    DrawTrack(painter, 0, scale.length - 1, look::kLine);
    if (!isEnabled()) return;
    // A single thumb fills the track from 0, or from the end nearest to 0 when the range leaves it
    // out: from the middle for -50 to 50, from the start for 10 to 20.
    if (thumbs.Count() == 1) DrawTrack(painter, scale.PositionOf(0), thumbs.Position(0), look::kAccent);
    for (int thumb = 0; thumb < thumbs.Count(); ++thumb) {
      if (thumb != active_) DrawThumb(painter, thumb);
    }
    // Last, to lie on top where thumbs overlap.
    DrawThumb(painter, active_);
  }

private:
  int PositionOf(const QMouseEvent& event) const {
    const QPoint point = event.position().toPoint();
    return (isHorizontal_ ? point.x() : point.y()) - kHalfThumb;
  }

  // The result may lie outside the range; Move clamps it. Values rise downwards in a vertical
  // slider, so from 40 Down gives 41 there, or 50 with Shift.
  std::optional<int32_t> ValueAfter(const QKeyEvent& event) const {
    const int32_t value = thumbs_.Value(active_);
    const int step = event.modifiers().testFlag(Qt::ShiftModifier) ? kBigStep : 1;
    const int up = isHorizontal_ ? 1 : -1;
    switch (event.key()) {
      case Qt::Key_Left: return value - step;
      case Qt::Key_Right: return value + step;
      case Qt::Key_Up: return value + up * step;
      case Qt::Key_Down: return value - up * step;
      case Qt::Key_PageUp: return value + up * kBigStep;
      case Qt::Key_PageDown: return value - up * kBigStep;
      case Qt::Key_Home: return thumbs_.Scale().minimum;
      case Qt::Key_End: return thumbs_.Scale().maximum;
      default: return std::nullopt;
    }
  }

  void MoveTo(int32_t value) {
    // Move has set both values of a pair before the first notice, so the handler does not find one
    // thumb moved and the other left behind.
    for (const int thumb : ThumbsToChange().Move(active_, value)) slider_->Notify(slider_->onMove, thumb);
    QAccessibleValueChangeEvent change(this, thumbs_.Value(active_));
    QAccessible::updateAccessibility(&change);
  }

  void StartResting(int position) {
    lastPosition_ = position;
    nextRest_ = Rest::kFirst;
    restTimer_.start(kRestTime);
    update();
  }

  // The next rest starts when the program has heard of this one, so that notices cannot pile up.
  void Rested() {
    slider_->Notify(slider_->onRest, active_, std::exchange(nextRest_, Rest::kRepeated));
    slider_->PostWhileAlive([this] {
      if (isDragging_) restTimer_.start(kRestTime);
    });
  }

  void EndDrag() {
    // Release, deactivation and hiding may all follow one drag; only the first gets past here. The
    // flag falls before the notices, so a handler may already call SetValue for this thumb.
    if (!std::exchange(isDragging_, false)) return;
    restTimer_.stop();
    Release();
  }

  void Release() {
    thumbs_.SetValue(active_, thumbs_.Value(active_));  // a pair that was split but not moved is one again
    slider_->Notify(slider_->onRest, active_, Rest::kFirst);
    slider_->Notify(slider_->onRelease, active_);
    update();
  }

  int Middle() const { return (isHorizontal_ ? height() : width()) / 2; }

  void DrawTrack(QPainter& painter, int from, int to, look::Color color) const {
    constexpr int kEnd = kTrackThickness / 2;
    // From 50 to 20 the bar starts 2 before 20 and is 34 long: the ends stick out by half the
    // thickness, and the order of the two does not matter.
    const QRect bar(kHalfThumb + std::min(from, to) - kEnd, Middle() - kEnd, std::abs(to - from) + 2 * kEnd,
                    kTrackThickness);
    painting::Bar(painter, bar, ToQColor(color));
  }

  void DrawThumb(QPainter& painter, int thumb) const {
    constexpr int kRadius = kHalfThumb - look::kFocusRingWidth;
    const QRect disc(kHalfThumb + thumbs_.Position(thumb) - kRadius, Middle() - kRadius, 2 * kRadius,
                     2 * kRadius);
    const look::Color fill = IsDragging(thumb) ? look::kAccent : look::kField;
    painting::Bar(painter, disc, ToQColor(look::kAccent));
    painting::Bar(painter, disc.adjusted(2, 2, -2, -2), ToQColor(fill));
    if (hasFocus() && thumb == active_) painting::FocusRing(painter, disc, kRadius);
  }

  Slider* slider_ = nullptr;
  const bool isHorizontal_;
  SliderThumbs thumbs_;
  int active_ = 0;
  bool isDragging_ = false;
  int grabOffset_ = 0;
  int lastPosition_ = 0;
  Rest nextRest_ = Rest::kFirst;
  QTimer restTimer_;
};

Slider::Slider(Orientation orientation) : Control(std::make_unique<Track>(orientation)) {
  GetTrack().ReportTo(*this);
}

Slider::Track& Slider::GetTrack() const {
  return static_cast<Track&>(Widget());
}

void Slider::SetRange(int32_t minimum, int32_t maximum) {
  // Starts from the present scale, so the breakpoints stay.
  SliderScale scale = Scale();
  scale.minimum = minimum;
  scale.maximum = maximum;
  GetTrack().ThumbsToChange().SetScale(std::move(scale));
}

void Slider::SetBreakpoints(std::vector<SliderScale::Breakpoint> breakpoints) {
  SliderScale scale = Scale();
  scale.breakpoints = std::move(breakpoints);
  GetTrack().ThumbsToChange().SetScale(std::move(scale));
}

SliderScale Slider::Scale() const {
  return GetTrack().Thumbs().Scale();
}

void Slider::SetValue(int32_t value, int thumb) {
  if (!GetTrack().IsDragging(thumb)) GetTrack().ThumbsToChange().SetValue(thumb, value);
}

int32_t Slider::Value(int thumb) const {
  return GetTrack().Thumbs().Value(thumb);
}

int Slider::ThumbTaken() const {
  return GetTrack().Taken();
}

void Slider::MoveTaken(int32_t value) {
  GetTrack().MoveTaken(value);
}

void Slider::AddThumb() {
  if (GetTrack().Thumbs().Count() < kMaxThumbs) GetTrack().ThumbsToChange().Add();
}

void Slider::Pair(int lowerThumb, int upperThumb) {
  GetTrack().ThumbsToChange().Pair(lowerThumb, upperThumb);
}

bool Slider::IsSplit(int thumb) const {
  return GetTrack().Thumbs().IsSplit(thumb);
}

}  // namespace platform
