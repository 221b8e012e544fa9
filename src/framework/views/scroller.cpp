/*
 * Shows a part of its subviews that can be moved by bars, wheel, dragging near an edge or a
 * request to reveal something. SetTranslation keeps the position within the content and passes a
 * real change to DoScroll, which stores it, shifts the pixels and brings followers into step.
 * Changes of frame or content go back through SetTranslation, because the old position may have
 * become too large. The bars are separate platform controls, brought up to date by
 * AdjustScrollBars.
 */
#include "framework/views/scroller.h"

#include <algorithm>
#include <utility>

#include "framework/views/view_registry.h"
#include "framework/windows/window.h"
#include "platform/controls/scroll_bar.h"
#include "platform/look.h"

namespace {

constexpr int32_t kUnitsPerNotch = 3;

LongPoint Along(Orientation along, int32_t distance) {
  LongPoint point;
  point.Coordinate(along) = distance;
  return point;
}

// Whole units, at least one, but no more than there is left to scroll.
int32_t AutoScrollAmount(int32_t distance, int32_t unit, int32_t limit) {
  if (unit <= 0) return 0;
  // With unit 16, a distance of 20 gives 28 / 16 = 1 unit, and a distance of 5 gives 0, raised to
  // 1. If only 10 are left to scroll, the result is 10.
  return std::min(std::max((distance + unit / 2) / unit, 1) * unit, limit);
}

}  // namespace

TScroller::TScroller(const LongRect& frame, SizeDeterminers determiners, ScrollBars bars)
    : TView(frame, determiners), wantedBars_(bars) {}

TScroller::TScroller(ViewRecord& record) : TView(record) {
  // The fields are read in the order in which they are stored, so reads and skips cannot change
  // places.
  ResourceReader& fields = record.fields;
  wantedBars_.vertical = fields.ReadFlag();
  wantedBars_.horizontal = fields.ReadFlag();
  fields.Skip(8);
  units_ = fields.ReadPoint();
  fields.Skip(12);
}

TScroller::~TScroller() = default;

LongPoint TScroller::ContentSize() const {
  LongRect content;
  for (const auto& view : SubViews()) content = content.Union(view->GetFrame());
  return content.BottomRight();
}

LongPoint TScroller::MaximumTranslation() const {
  const LongPoint excess = ContentSize() - Size();
  // Content 300 high in a scroller 200 high can move by 100; content that fits gives 0 and not a
  // negative range.
  return {std::max(excess.v, 0), std::max(excess.h, 0)};
}

void TScroller::SetScrollUnits(LongPoint units) {
  units_ = units;
  AdjustScrollBars();
}

void TScroller::SetTranslation(LongPoint translation) {
  // With a maximum of 100 and a position of 80, a request for 130 is pinned to 100 and scrolls by
  // 20.
  const LongPoint distance = LongRect::OfSize(MaximumTranslation()).Pin(translation) - Translation();
  if (distance != LongPoint{}) DoScroll(distance);
}

void TScroller::DoScroll(LongPoint distance) {
  StoreTranslation(Translation() + distance);
  if (GetWindow() && IsShown()) {
    // Content moves against the translation: scrolling down by 20 shifts the pixels up by 20.
    GetWindow()->PlatformWindow().ScrollContent(LocalToWindowRect(GetVisibleRect()), -distance);
  }
  for (const Follower& follower : followers_) MoveFollower(follower);
}

void TScroller::AddFollower(TScroller& follower, Orientation along) {
  // Brings the new follower into step at once, not at the next scroll.
  MoveFollower(followers_.emplace_back(Follower{&follower, along}));
}

// By position and not by distance, so that a follower which was once too short is not out of step for good.
void TScroller::MoveFollower(const Follower& follower) {
  if (!follower.scroller) return;
  // If this goes from 30 to 50 while the follower had stopped at 25, the lag is 25 and not 20.
  const LongPoint lag = Translation() - follower.scroller->Translation();
  follower.scroller->ScrollBy(Along(follower.along, lag.Coordinate(follower.along)));
}

LongPoint TScroller::AutoScrollDelta(LongPoint point, int32_t margin) const {
  // Scrolling starts `margin` inside the edges, so it can be reached without leaving the view.
  const LongRect calm = GetExtent().InsetByPoint({margin, margin});
  const LongPoint before = calm.TopLeft() - point;
  const LongPoint beyond = point - calm.BottomRight();
  const LongPoint roomAhead = MaximumTranslation() - Translation();

  LongPoint delta;
  for (const Orientation along : kOrientations) {
    const int32_t unit = units_.Coordinate(along);
    if (const int32_t distance = before.Coordinate(along); distance > 0) {
      delta -= Along(along, AutoScrollAmount(distance, unit, Translation().Coordinate(along)));
    } else if (const int32_t overshoot = beyond.Coordinate(along); overshoot > 0) {
      delta += Along(along, AutoScrollAmount(overshoot, unit, roomAhead.Coordinate(along)));
    }
  }
  return delta;
}

void TScroller::SetFrame(const LongRect& frame) {
  TView::SetFrame(frame);
  // Growing from 200 to 250 over content of 300 lowers the maximum from 100 to 50, so a position
  // of 100 must go back.
  SetTranslation(Translation());
}

void TScroller::SubViewChangedFrame() {
  // Comes before the bars are adjusted, so that they get the corrected position.
  SetTranslation(Translation());
  AdjustScrollBars();
}

void TScroller::RevealRect(const LongRect& rect, LongPoint minimumToSee) {
  // No more can be asked for than fits in the scroller.
  const LongPoint need = LongRect::OfSize(Size()).Pin(minimumToSee);
  // With 0 to 100 in view, a rect from 150 to 200 and a need of 20, forward is 150 + 20 - 100 =
  // 70, which brings 150 to 170 into view. A rect that lies before the view gives a negative
  // `back` in the same way.
  const LongPoint forward = rect.TopLeft() + need - GetExtent().BottomRight();
  const LongPoint back = rect.BottomRight() - need - GetExtent().TopLeft();
  ScrollBy(
      {forward.v > 0 ? forward.v : std::min(back.v, 0), forward.h > 0 ? forward.h : std::min(back.h, 0)});
}

bool TScroller::DoWheel(LongPoint, const platform::WheelEvent& event) {
  if (MaximumTranslation() == LongPoint{}) return false;

  LongPoint turn = event.turn;
  if (event.modifiers.shift && turn.h == 0) std::swap(turn.v, turn.h);
  LongPoint distance;
  for (const Orientation along : kOrientations) {
    int32_t& rest = wheelRest_.Coordinate(along);
    // Turns smaller than a notch add up. With a unit of 1, half a notch makes one and a half
    // steps: one is scrolled now, and the half stays in `rest` for the next event.
    rest -= turn.Coordinate(along) * kUnitsPerNotch * units_.Coordinate(along);
    distance.Coordinate(along) = rest / platform::WheelEvent::kNotch;
    rest %= platform::WheelEvent::kNotch;
  }
  ScrollBy(distance);
  return true;
}

void TScroller::AttachToWindow() {
  // Old bars belong to the former window, so they go even when there is no new one.
  bars_ = {};
  if (!GetWindow()) return;
  if (wantedBars_.vertical) CreateScrollBar(Orientation::kVertical);
  if (wantedBars_.horizontal) CreateScrollBar(Orientation::kHorizontal);
}

void TScroller::SyncPlatformControls() {
  AdjustScrollBars();
}

void TScroller::CreateScrollBar(Orientation along) {
  auto bar = std::make_unique<platform::ScrollBar>(along);
  // Capturing `this` works because the scroller owns the bar. The bar reports a position, which is
  // turned into a distance along its own axis.
  bar->onScroll = [this, along](int32_t position) {
    ScrollBy(Along(along, position - Translation().Coordinate(along)));
  };
  bar->SetWindow(&GetWindow()->PlatformWindow());
  bars_[static_cast<size_t>(along)] = std::move(bar);
}

void TScroller::AdjustScrollBars() {
  for (const Orientation along : kOrientations) {
    platform::ScrollBar* bar = bars_[static_cast<size_t>(along)].get();
    if (!bar) continue;

    const int32_t maximum = MaximumTranslation().Coordinate(along);
    const bool inDocument = GetWindow()->PlatformWindow().Kind() == platform::WindowKind::kDocument;
    bar->SetBounds(ScrollBarRect(along));
    bar->SetRange(
        {.maximum = maximum, .visible = Size().Coordinate(along), .line = units_.Coordinate(along)});
    bar->SetPosition(Translation().Coordinate(along));
    bar->SetEnabled(IsEnabled());
    // In a document window a bar with nothing to scroll is hidden; in other windows it stays.
    bar->SetShown(IsShownInWindow() && (maximum > 0 || !inDocument));
  }
}

LongRect TScroller::ScrollBarRect(Orientation along) const {
  constexpr int32_t kThickness = platform::look::kScrollBarWidth;
  // The bars lie outside the extent, to its right and below it, so the surrounding layout must
  // leave room for them.
  const auto [top, left, bottom, right] = LocalToWindowRect(GetExtent());
  if (along == Orientation::kVertical) {
    return {top, right, bottom, right + kThickness};
  }
  return {bottom, left, bottom + kThickness, right};
}
