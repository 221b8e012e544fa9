#pragma once

#include <array>
#include <memory>
#include <vector>

#include "core/weak_ref.h"
#include "framework/views/view.h"

namespace platform {
class ScrollBar;
}

struct ScrollBars {
  bool vertical = false;
  bool horizontal = false;
};

inline constexpr ScrollBars kBothScrollBars = {.vertical = true, .horizontal = true};

// Shows part of subviews that are larger than it is. Scrolling moves the pixels that stay in sight, so only
// the uncovered strip is drawn. The bars lie outside the frame, along its right and bottom edges, and are
// look::kScrollBarWidth thick; in a document window a bar shows only while it has something to scroll.
class TScroller : public TView {
public:
  TScroller(const LongRect& frame, SizeDeterminers determiners, ScrollBars bars = {});
  explicit TScroller(ViewRecord& record);
  ~TScroller() override;

  // From the origin to the far edges of the subviews.
  LongPoint ContentSize() const;
  LongPoint MaximumTranslation() const;
  // The step of an arrow click and of automatic scrolling; a notch of the wheel is three.
  void SetScrollUnits(LongPoint units);

  // Both stop at the ends.
  void SetTranslation(LongPoint translation);
  void ScrollBy(LongPoint distance) { SetTranslation(Translation() + distance); }
  // `follower` scrolls with this one along that axis, as a ruler does.
  void AddFollower(TScroller& follower, Orientation along);
  // How far to scroll for a drag that has reached `point`: nothing while it is more than `margin` inside
  // the extent, then whole units, the more the further out it is.
  LongPoint AutoScrollDelta(LongPoint point, int32_t margin = 0) const;

  void SetFrame(const LongRect& frame) override;
  void RevealRect(const LongRect& rect, LongPoint minimumToSee) override;
  bool DoWheel(LongPoint point, const platform::WheelEvent& event) override;

protected:
  // Every change of the translation comes through here, already within the limits.
  virtual void DoScroll(LongPoint distance);

  void SubViewChangedFrame() override;
  void AttachToWindow() override;
  void SyncPlatformControls() override;

private:
  struct Follower {
    TWeakRef<TScroller> scroller;
    Orientation along;
  };

  void MoveFollower(const Follower& follower);
  void CreateScrollBar(Orientation along);
  void AdjustScrollBars();
  LongRect ScrollBarRect(Orientation along) const;

  ScrollBars wantedBars_;
  std::array<std::unique_ptr<platform::ScrollBar>, 2> bars_;  // by orientation; only while in a window
  LongPoint units_ = {16, 16};
  LongPoint wheelRest_;  // what a touch pad has turned short of a pixel
  std::vector<Follower> followers_;
};
