/*
 * Follows a drag, works out its rectangle and shows it as a dashed outline that moves with the
 * clock. MarqueeRect turns the samples of a step into a rectangle, for both the feedback and the
 * info display. ShowFeedback hands the overlay a renderer that scales this rectangle and calls
 * DrawMarqueeShape. While the pointer rests, StillFeedback repeats that when the dashes are due to
 * move.
 */
#include "tools/selection/marquee_tracker.h"

#include <algorithm>
#include <cmath>

#include "document/image/image_document.h"
#include "document/info/info_updates.h"
#include "document/view/image_view.h"
#include "foundation/geometry/subpixel.h"

namespace {

constexpr int kTicksPerDashStep = 6;
constexpr int kDashPeriod = 8;
constexpr int kDashLength = 5;

// Moves one step every 6 ticks and starts over after 48: tick 45 gives 7, and tick 50 gives 0.
int DashPhaseNow() {
  return static_cast<int>(platform::TickCount() / kTicksPerDashStep % kDashPeriod);
}

// How far inside its rectangle an ellipse lies in one of the `lines` rows or columns.
int32_t EllipseInset(int32_t line, int32_t lines, int32_t breadth) {
  const double fromMiddle = (2.0 * line + 1) / lines - 1;
  return static_cast<int32_t>(breadth * (1 - std::sqrt(1 - fromMiddle * fromMiddle)) / 2);
}

}  // namespace

void DrawMarqueeShape(BitPlane to, const LongRect& area, const LongRect& rect, MarqueeOutline outline,
                      int phase) {
  const auto plot = [&](LongPoint at) {
    // The mask does the work of a remainder because the period is a power of two, and it also
    // suits negative sums. At phase 0 the sums 0 to 4 are drawn and 5 to 7 are left out.
    const bool inDash = ((at.v + at.h - phase) & (kDashPeriod - 1)) < kDashLength;
    if (inDash && area.ContainsPoint(at)) to.Put(at - area.TopLeft(), true);
  };
  const bool isRound = outline == MarqueeOutline::kEllipse;
  // Limits the loops to what is seen, but the insets still count from the whole rectangle, so a
  // clipped ellipse keeps its shape.
  const LongRect seen = IntersectLongRects(rect, area);
  for (int32_t v = seen.top; v < seen.bottom; ++v) {
    const int32_t inset = isRound ? EllipseInset(v - rect.top, rect.Height(), rect.Width()) : 0;
    plot({v, rect.left + inset});
    plot({v, rect.right - 1 - inset});
  }
  // The rows gave the left and right sides; the columns add the top and bottom. An ellipse needs
  // both, since rows alone leave gaps where its outline is flat.
  for (int32_t h = seen.left; h < seen.right; ++h) {
    const int32_t inset = isRound ? EllipseInset(h - rect.left, rect.Width(), rect.Height()) : 0;
    plot({rect.top + inset, h});
    plot({rect.bottom - 1 - inset, h});
  }
}

TMarqueeTracker::TMarqueeTracker(TImageView& view, const TMouseSampleReader& start, const MarqueeRules& rules,
                                 MarqueeOutline outline, Squaring squaring)
    : TTracker(view, start), rules_(rules), outline_(outline), squaring_(squaring), feedback_(view) {
  // Styles with their own size need no drag, so no distance has to be covered before they give a
  // rectangle.
  if (rules.settings.HasOwnSize()) hysteresis = 0;
  if (squaring == Squaring::kWithShiftAnew && !start.modifiers.shift) squaring_ = Squaring::kWithShift;
}

LongRect TMarqueeTracker::MarqueeRect(const TrackSamples& step) const {
  if (!HasMoved()) return {};
  const ModifierState& keys = step.current.modifiers;
  // Reads the keys of the current sample, so pressing or releasing Shift or Alt changes the shape
  // during the drag.
  const bool isSquare = squaring_ == Squaring::kAlways || (squaring_ == Squaring::kWithShift && keys.shift);
  const MarqueeDrag drag = {step.start.PixelUnder(), step.current.PixelUnder(), isSquare, keys.option};
  return ComputeMarqueeRect(rules_, drag, View().Document().GetBounds());
}

void TMarqueeTracker::TrackConstrain(TrackSamples& step) {
  TTracker::TrackConstrain(step);
  // Once the Shift held at the press is released, the next press of it makes a square.
  if (squaring_ == Squaring::kWithShiftAnew && !step.current.modifiers.shift)
    squaring_ = Squaring::kWithShift;
}

void TMarqueeTracker::ShowFeedback(const TrackSamples& step) {
  // Kept so that StillFeedback can tell when the dashes have moved on.
  phase_ = DashPhaseNow();
  feedback_.Show([rect = MarqueeRect(step), outline = outline_, phase = phase_](
                     BitPlane to, const LongRect& area, int magnification) {
    // Scales the rectangle and not the drawn outline, so the line stays one pixel thick at any
    // magnification.
    DrawMarqueeShape(to, area, ZoomPair(rect, {magnification, magnification}), outline, phase);
  });
}

void TMarqueeTracker::ShowInfo(const TrackSamples& step) {
  if (!HasMoved()) return TTracker::ShowInfo(step);
  ShowInfoForMarquee(View(), step.current.localPoint, MarqueeRect(step));
}

void TMarqueeTracker::StillFeedback(const TrackSamples& step) {
  if (phase_ != DashPhaseNow()) ShowFeedback(step);
}
