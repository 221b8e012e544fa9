/*
 * Defines the colour adjustments as Filter records, each a command with the ranges of its
 * parameters and a plan. A plan runs on the chosen values and answers an Effect, which later turns
 * blocks of source pixels into results. Where each colour can be mapped by itself, the plan only
 * makes lookup tables; hue, saturation and grey need the three planes together. AllAdjustments
 * gathers the records for installation, with the automatic correction that is defined beside them.
 */
#include "color/adjustments/adjustments.h"

#include <algorithm>
#include <cmath>

#include "codes/color/adjustments.h"
#include "color/adjustments/tone_tables.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/convert_rows.h"

namespace {

Parameter EitherWay(ListItem label) {
  return {label, Unit::kNumber, -100, 100, 0};
}

constexpr float kMostGain = 3;

// A colour comes closer to the strongest one of its lightness, and never reaches it: what is bright already
// grows less, with no step between it and what lies beside it. `gain` is that of a dull colour.
void GrowSaturation(const Block& pixels, float gain) {
  const LongPoint size = pixels.Size();
  for (int32_t v = 0; v < size.v; ++v) {
    uint8_t* const colors[] = {pixels[0].Row(v), pixels[1].Row(v), pixels[2].Row(v)};
    for (int32_t h = 0; h < size.h; ++h) {
      const int red = colors[0][h], green = colors[1][h], blue = colors[2][h];
      const int most = std::max({red, green, blue}), least = std::min({red, green, blue});
      const int sum = most + least;
      // The widest spread between the strongest and the weakest part that fits this sum: up to 255
      // the weakest can be 0, above it the strongest can be 255. At least 1, as black and white
      // would divide by 0.
      const auto strongest = static_cast<float>(std::max(std::min(sum, 510 - sum), 1));
      // A grey gets the whole gain, and a colour whose spread is already the widest gets 1. With a
      // gain of 3, the colour 150, 100, 100 has a widest spread of 250 and grows by 750 / 350, to
      // 179, 71, 71.
      const float growth = gain * strongest / (strongest + (gain - 1) * static_cast<float>(most - least));
      // The parts move away from the middle of the extremes, which stays. The spread never
      // outgrows the widest one, so the results need no clamp.
      const float middle = static_cast<float>(sum) / 2;
      for (uint8_t* const color : colors)
        color[h] = static_cast<uint8_t>(middle + (static_cast<float>(color[h]) - middle) * growth + 0.5f);
    }
  }
}

Effect PlanHueAndSaturation(const Values& values, const Scene&) {
  const double saturation = values.Fraction(1), lightness = values.Fraction(2);
  // Lightness goes a share of the way to white, or to black if it is negative: 0.5 takes 0.4 to
  // 0.7, and -0.5 takes it to 0.2.
  rows::HueSaturationTables tables = {
      .input = TableOfCurve([=](double x) { return x + lightness * (lightness > 0 ? 1 - x : x); })};
  // The whole extra turn keeps the sum from being negative, for which % would answer a negative
  // index.
  const int turn = int(std::lround(values[0] / 360 * rows::kHueSteps)) + rows::kHueSteps;
  for (int hue = 0; uint16_t & entry : tables.hue) entry = uint16_t((hue++ + turn) % rows::kHueSteps);
  // Only a loss of saturation goes through this table, where 256 changes nothing and 0 leaves
  // grey. A rise is left to `gain`, which is 1 otherwise.
  tables.saturation.fill(uint16_t(std::lround(256 * (1 + std::min(saturation, 0.0)))));
  const auto gain = float(1 + std::max(saturation, 0.0) * (kMostGain - 1));
  return {[=](const Block& from, Block& to) {
    // The tables are applied within `to`, so it needs the colours of the source first.
    for (int plane = 0; plane < Block::kColors; ++plane) rows::CopyRows(from[plane], to[plane], to.Size());
    rows::HueSaturationPlanes({to[0], to[1], to[2]}, {}, to.Size(), tables);
    if (gain > 1) GrowSaturation(to, gain);
  }};
}

Effect PlanBlackAndWhite(const Values&, const Scene&) {
  return {[](const Block& from, Block& to) {
    rows::PlanesToGray({from[0], from[1], from[2]}, to[0], to.Size());
    // The result keeps three planes, all with the same grey.
    for (const int plane : {1, 2}) rows::CopyRows(to[0], to[plane], to.Size());
  }};
}

Effect PlanPosterize(const Values& values, const Scene&) {
  const int levels = int(values[0]);
  MapTable table;
  // The divisions by whole numbers make the steps. With 4 levels, 100 falls into step 1 and
  // becomes 85, and 255 falls into step 3 and stays 255. The parameter starts at 2, which keeps
  // the divisor above 0.
  for (int level = 0; uint8_t & entry : table) entry = uint8_t(level++ * levels / 256 * 255 / (levels - 1));
  return TableEffect(table);
}

}  // namespace

const Filter kBrightnessAndContrast = {
    .command = kCmdBrightnessContrast,
    .parameters = {EitherWay(kTextBrightness), EitherWay(kTextContrast)},
    .plan = [](const Values& values,
               const Scene&) { return TableEffect(BrightnessContrastTable(values[0], values[1])); },
    .helpTopic = kHelpOnLight};

const Filter kColorBalance = {
    .command = kCmdColorBalance,
    .parameters = {EitherWay(kTextCyanRed), EitherWay(kTextMagentaGreen), EitherWay(kTextYellowBlue)},
    .plan =
        [](const Values& values, const Scene&) {
          return TableEffect(ColorBalanceTables({values[0], values[1], values[2]}));
        },
    .needsColor = true,
    .helpTopic = kHelpOnLight};

const Filter kHueAndSaturation = {.command = kCmdHueSaturation,
                                  .parameters = {{kTextHueShift, Unit::kDegrees, -180, 180, 0},
                                                 EitherWay(kTextSaturationChange),
                                                 EitherWay(kTextLightnessChange)},
                                  .plan = PlanHueAndSaturation,
                                  .needsColor = true,
                                  .helpTopic = kHelpOnLight};

const Filter kBlackAndWhite = {.command = kCmdBlackAndWhite, .plan = PlanBlackAndWhite, .needsColor = true};

const Filter kNegative = {.command = kCmdNegative, .plan = [](const Values&, const Scene&) {
                            return TableEffect(TableOfCurve([](double x) { return 1 - x; }));
                          }};

const Filter kPosterize = {.command = kCmdPosterize,
                           .parameters = {{kTextPosterLevels, Unit::kNumber, 2, 32, 4}},
                           .plan = PlanPosterize};

std::span<const Filter* const> AllAdjustments() {
  // Static, because the span that is answered only points to it.
  static constexpr const Filter* kAll[] = {&kAutomaticCorrection,
                                           &kBrightnessAndContrast,
                                           &kColorBalance,
                                           &kHueAndSaturation,
                                           &kBlackAndWhite,
                                           &kNegative,
                                           &kPosterize};
  return kAll;
}
