/*
 * Turns the points of a movement into dabs and passes them to the painter in batches. MoveTo feeds
 * the path, which calls AddDab; that works out the dab's size, strength and noise, queues it and
 * returns the distance to the next one. Flush hands over the queue, and AddDab calls it too once
 * the queue is full.
 */
#include "paint/strokes/stroke.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

// Fewer make a soft stroke ripple, and scallop the edge of a hard one.
constexpr double kSoftDabsPerDiameter = 8;
constexpr double kHardDabsPerDiameter = 20;
constexpr double kShortestStep = 0.25;

constexpr double kTipSizeRatio = 1.03;
constexpr platform::Ticks kSprayTicks = 3;
// A pen that presses so much harder where it stands dabs again.
constexpr double kHarderPress = 0.04;
constexpr size_t kMostWaitingDabs = 32;

uint8_t PartOf(uint8_t whole, double share) {
  return static_cast<uint8_t>(std::lround(whole * share));
}

}  // namespace

Stroke::Stroke(const DabSettings& settings, std::unique_ptr<TPainter> painter, const PathPoint& start,
               platform::Ticks time)
    : settings_(settings),
      painter_(std::move(painter)),
      tips_(settings.shape),
      restingSince_(time),
      path_(start, [this](const PathPoint& point, double travelled) { return AddDab(point, travelled); }) {}

void Stroke::MoveTo(const PathPoint& point, platform::Ticks time, double leastWay) {
  // The dabs of a rest come before the move, at the old end. Time advances in whole intervals, so
  // a remainder is kept: resting since 10 and called at 17, it dabs twice and goes on from 16.
  for (; settings_.spraysAtRest && restingSince_ + kSprayTicks <= time; restingSince_ += kSprayTicks) {
    path_.StopAgain(path_.End().pressure);
  }
  // A shorter move isn't passed to the path, so the next distance is measured from the same end
  // and slow movement adds up.
  if (Length(point.place - End()) > leastWay) {
    path_.CurveTo(point);
    restingSince_ = time;
  } else if (point.pressure >= path_.End().pressure + kHarderPress) {
    path_.StopAgain(point.pressure);
  }
}

void Stroke::Flush() {
  if (!waiting_.empty()) painter_->Paint(std::exchange(waiting_, {}));
}

double Stroke::AddDab(const PathPoint& point, double travelled) {
  const PressureEffects& effects = settings_.pressure;
  const auto pressed = [&](bool hasEffect) { return hasEffect ? point.pressure : 1; };
  const auto unfaded = [&](FadeTarget target) {
    if (settings_.fadeSteps == 0 || settings_.fadeTarget != target) return 1.0;
    // With 8 steps and a diameter of 20 this reaches 0 after a way of 40; after 10 it is 0.75.
    return std::max(0.0, 1 - 4 * travelled / (settings_.fadeSteps * settings_.diameter));
  };

  const int diameter = DiameterAt(pressed(effects.size));
  waiting_.push_back(
      {.centre = PixelAt(point.place),
       .tip = tips_.Place(diameter, point.place),
       .noise = NoiseForTip(dabCount_++),
       .isAllOrNothing = IsAllOrNothing(settings_.shape),
       .limit = PartOf(settings_.limit, pressed(effects.limit) * unfaded(FadeTarget::kNothing)),
       .flow = PartOf(settings_.flow, pressed(effects.flow)),
       .backgroundShare = PartOf(255, 1 - pressed(effects.color) * unfaded(FadeTarget::kBackground))});
  if (waiting_.size() == kMostWaitingDabs) Flush();

  const double forTip = settings_.shape == TipShape::kSoft ? kSoftDabsPerDiameter : kHardDabsPerDiameter;
  // A soft tip of 40 steps by 5, a hard one by 2. The lower bound is for tiny tips: a soft one of
  // 1 would step by 0.125.
  return std::max(kShortestStep, diameter / std::max(forTip, settings_.leastDabsPerDiameter));
}

// In steps, so that few tips have to be made.
int Stroke::DiameterAt(double pressure) const {
  // Returning here also keeps a pressure of 0 away from the logarithm.
  if (pressure * settings_.diameter <= 1) return 1;
  // For a diameter of 100, pressures of 0.5 and 0.51 both round to -23 steps and share a tip of
  // 51.
  const double steps = std::round(std::log(pressure) / std::log(kTipSizeRatio));
  return static_cast<int>(std::lround(settings_.diameter * std::pow(kTipSizeRatio, steps)));
}
