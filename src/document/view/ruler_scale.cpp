/*
 * Chooses a ruler's tick spacing, tick lengths and numbers for a unit and a zoom. ComputeTickScale
 * climbs one StepLadder in two stages: first until the ticks are far enough apart, then on until
 * numbers have room and stand on whole units, noting a tick length at each rung of the second
 * stage. The RulerScale that comes out answers by tick number alone.
 */
#include "document/view/ruler_scale.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {

constexpr double kLeastTickSpacing = 5;
constexpr double kLeastLabelSpacing = 32;
constexpr std::array<int32_t, 6> kTickLengths = {RulerScale::kLabelTickLength, 9, 7, 5, 3, 2};

// Climbs from the finest division of a unit to ever coarser round steps.
struct StepLadder {
  // `first` are the factors that suit the unit; after them come 5 and 2 in turn.
  StepLadder(double unitSize, int32_t divisions, std::initializer_list<int32_t> first)
      : size(unitSize / divisions), perUnit(divisions) {
    std::ranges::copy(first, factors.begin());
    for (size_t at = first.size(); at < factors.size(); ++at) factors[at] = (at - first.size()) % 2 ? 2 : 5;
  }

  // Stops one short of the end, because TakeTwoFirstIfItReaches also reads the factor after the
  // current one.
  bool CanClimb() const { return rung + 1 < factors.size(); }

  void TakeTwoFirstIfItReaches(double wanted) {
    // At size 3 with 5 wanted, doubling gives 6 and is enough, where the factor 5 would give 15.
    // The swap leaves the product at 10, so later rungs stay round.
    if (2 * size >= wanted && factors[rung] == 5 && factors[rung + 1] == 2)
      std::swap(factors[rung], factors[rung + 1]);
  }

  // Below a whole unit a climb leaves fewer steps in the unit; from there on each step spans more
  // units.
  void Climb() {
    const int32_t factor = factors[rung++];
    size *= factor;
    if (perUnit == 1) {
      units *= factor;
    } else {
      perUnit /= factor;
    }
  }

  std::array<int32_t, 18> factors = {};
  size_t rung = 0;
  double size;      // of the step, in the view
  int32_t perUnit;  // steps
  int32_t units = 1;
};

// The factors must bring the divisions down to exactly 1: 32 is five twos, 12 is 3 * 2 * 2, and
// the 10 of a centimetre is the usual 5 * 2. For points, the five factors multiply to 72.
StepLadder LadderFor(RulerUnit unit, double zoom, double inch, double point) {
  constexpr double kCentimeter = 1 / 2.54;
  switch (unit) {
    case RulerUnit::kInches: return {inch, 32, {2, 2, 2, 2, 2}};
    case RulerUnit::kCentimeters: return {inch * kCentimeter, 10, {}};
    case RulerUnit::kPoints: return {point, 1, {3, 2, 2, 3, 2}};
    case RulerUnit::kPicas: return {point * 12, 12, {3, 2, 2, 3, 2}};
    case RulerUnit::kPixels: break;
  }
  return {zoom, 1, {}};
}

}  // namespace

int32_t RulerScale::TickLength(int32_t tick) const {
  // The longest length comes first, so a tick that fits several periods gets the longest of them.
  for (size_t level = 0; level < levels.size(); ++level) {
    if (levels[level] != 0 && tick % levels[level] == 0) return kTickLengths[level];
  }
  return kTickLengths.back();
}

std::string RulerScale::Label(int32_t tick) const {
  if (tick % levels[0] != 0) return {};
  const int64_t index = std::abs(tick) / levels[0];
  const auto numberAt = [this](int64_t at) { return std::to_string(at * labelMultiplier); };
  // Measures the next number, which may be a digit longer. With 32 pixels between numbers and a
  // multiplier of 100, index 99 looks at 10000, needs 40 and stays blank.
  const bool isCrowded = double(numberAt(index + 1).size() * kDigitSize) > spacing * levels[0];
  return isCrowded && index % 2 != 0 ? "" : numberAt(index);
}

RulerScale ComputeTickScale(RulerUnit unit, double pixelsPerInch, double zoom, double pointsPerInch) {
  const double inch = pixelsPerInch * zoom;
  StepLadder ladder = LadderFor(unit, zoom, inch, inch / pointsPerInch);
  while (ladder.size < kLeastTickSpacing && ladder.CanClimb()) {
    ladder.TakeTwoFirstIfItReaches(kLeastTickSpacing);
    ladder.Climb();
  }

  RulerScale scale = {.spacing = ladder.size};
  int32_t period = 1;
  size_t level = scale.levels.size() - 1;
  // Level 0 is held back for the numbers. For pixels at zoom 1 the ticks are 5 apart, levels[5]
  // becomes 1, levels[4] becomes 2, and the climb ends with a number at every tenth tick, counting
  // in steps of 50.
  while ((ladder.size < kLeastLabelSpacing || ladder.perUnit > 1) && ladder.CanClimb() && level > 0) {
    // Below a whole unit the climb goes on in any case, so only beyond it can taking the 2 first
    // end it sooner.
    if (ladder.perUnit == 1) ladder.TakeTwoFirstIfItReaches(kLeastLabelSpacing);
    scale.levels[level--] = period;
    period *= ladder.factors[ladder.rung];
    ladder.Climb();
  }
  scale.levels[0] = period;
  scale.labelMultiplier = ladder.units;
  // A single length between the shortest and the longest should be easy to tell from both.
  if (scale.levels[3] == 0) std::swap(scale.levels[3], scale.levels[4]);
  return scale;
}
