#pragma once

#include <memory>
#include <vector>

#include "paint/strokes/painter.h"
#include "paint/strokes/stroke_path.h"
#include "paint/strokes/tips.h"
#include "platform/clock.h"

// What a lighter hand makes less of.
struct PressureEffects {
  bool size = false;
  bool color = false;  // toward the background colour
  bool limit = false;
  bool flow = false;
};

enum class FadeTarget { kNothing, kBackground };

struct DabSettings {
  bool ChangesColor() const {
    return pressure.color || (fadeSteps > 0 && fadeTarget == FadeTarget::kBackground);
  }

  TipShape shape = TipShape::kSoft;
  int diameter = 1;  // up to kLargestTip
  uint8_t limit = 255;
  uint8_t flow = 255;
  PressureEffects pressure = {};
  int fadeSteps = 0;  // of a quarter diameter, until it has faded; 0: it never does
  FadeTarget fadeTarget = FadeTarget::kNothing;
  bool spraysAtRest = false;
  double leastDabsPerDiameter = 0;  // for a painter that needs more of them than the tip does
};

// Turns the way of the hand into dabs, and hands them to a painter. The pixels depend on the points alone,
// and with a spray on their times: never on when Flush is called.
class Stroke {
public:
  // Its first dab is at the start.
  Stroke(const DabSettings& settings, std::unique_ptr<TPainter> painter, const PathPoint& start,
         platform::Ticks time = 0);
  Stroke(const Stroke&) = delete;
  Stroke& operator=(const Stroke&) = delete;

  // A point that is nearer to the last one than `leastWay` counts as resting there.
  void MoveTo(const PathPoint& point, platform::Ticks time = 0, double leastWay = 0);
  // Paints the dabs that wait.
  void Flush();

  RealPoint End() const { return path_.End().place; }

private:
  // Answers the distance to the next.
  double AddDab(const PathPoint& point, double travelled);
  int DiameterAt(double pressure) const;

  DabSettings settings_;
  std::unique_ptr<TPainter> painter_;
  TipCache tips_;
  std::vector<Dab> waiting_;
  uint32_t dabCount_ = 0;
  platform::Ticks restingSince_;
  StrokePath path_;  // last: it makes a dab at once
};
