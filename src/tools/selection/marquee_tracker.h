#pragma once

#include "document/view/contour_overlay.h"
#include "tools/base/tracker.h"
#include "tools/selection/marquee_rect.h"

enum class MarqueeOutline { kRectangle, kEllipse };

// When a marquee is a square or a circle.
enum class Squaring {
  kWithShift,
  kWithShiftAnew,  // the Shift that is held at the press means something else
  kAlways,
};

// Drags out a rectangle of the image, and shows it with marching dashes. With Alt it grows from its middle.
class TMarqueeTracker : public TTracker {
public:
  TMarqueeTracker(TImageView& view, const TMouseSampleReader& start, const MarqueeRules& rules = {},
                  MarqueeOutline outline = MarqueeOutline::kRectangle,
                  Squaring squaring = Squaring::kWithShift);

protected:
  // In pixels of the image. Empty for a click.
  LongRect MarqueeRect(const TrackSamples& step) const;

  void TrackConstrain(TrackSamples& step) override;
  void ShowFeedback(const TrackSamples& step) override;
  void StillFeedback(const TrackSamples& step) override;
  void ShowInfo(const TrackSamples& step) override;

private:
  MarqueeRules rules_;
  MarqueeOutline outline_;
  Squaring squaring_;
  TContourOverlay feedback_;
  int phase_ = 0;
};

// `rect` and `area` count pixels of the magnified image, as in a TContourOverlay::Renderer.
void DrawMarqueeShape(BitPlane to, const LongRect& area, const LongRect& rect, MarqueeOutline outline,
                      int phase = 0);
