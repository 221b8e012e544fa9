#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "platform/controls/control.h"
#include "platform/controls/slider_scale.h"

namespace platform {

// Thumbs on a track, counted from 0. The track ends half a thumb inside the bounds, and values rise to the
// right or downwards. A press takes the nearest thumb, but not the focus; arrows, Page Up, Page Down, Home
// and End move the one that was taken last. A disabled slider shows no thumbs.
class Slider : public Control {
public:
  static constexpr int kMaxThumbs = 4;

  enum class Rest { kFirst, kRepeated };

  // One thumb, range 0 to 100.
  explicit Slider(Orientation orientation = Orientation::kHorizontal);

  // Both keep the values, as far as the range allows.
  void SetRange(int32_t minimum, int32_t maximum);
  void SetBreakpoints(std::vector<SliderScale::Breakpoint> breakpoints);
  SliderScale Scale() const;

  // Clamped. Ignored while the user drags that thumb.
  void SetValue(int32_t value, int thumb = 0);
  int32_t Value(int thumb = 0) const;

  // The one that keys move.
  int ThumbTaken() const;
  // Moves it as a key does, so that the handlers hear of it.
  void MoveTaken(int32_t value);

  // Adds one at value 0, or the nearest to it. More than kMaxThumbs are ignored.
  void AddThumb();
  // A pair moves as one while its values are equal. A drag with Alt or Ctrl splits it, until the two
  // meet again.
  void Pair(int lowerThumb, int upperThumb);
  bool IsSplit(int thumb) const;

  std::function<void(int thumb)> onMove;
  // The time for slow previews: again and again while a thumb is held still, and once when it is let go.
  std::function<void(int thumb, Rest rest)> onRest;
  // A drag, or a move by key, is over.
  std::function<void(int thumb)> onRelease;

private:
  class Track;

  Track& GetTrack() const;
};

}  // namespace platform
