// The two adjustments that work out their tables from the photo. scripts/measure-mending measures them.

#include <algorithm>
#include <cmath>
#include <valarray>

#include "codes/color/adjustments.h"
#include "color/adjustments/adjustments.h"
#include "color/adjustments/damage.h"
#include "color/adjustments/tone_tables.h"
#include "pixels/neighbourhood/kernels.h"

namespace {

// Red, green and blue.
using Triple = std::valarray<double>;
using Levels = std::array<uint8_t, Block::kColors>;

double LightOfLevel(uint8_t level) {
  static const auto kLights = [] {
    std::array<double, 256> lights;
    for (int each = 0; double& light : lights) {
      const double x = each++ / 255.0;
      light = x <= 0.04045 ? x / 12.92 : std::pow((x + 0.055) / 1.055, 2.4);
    }
    return lights;
  }();
  return kLights[level];
}

double EncodeLight(double light) {
  return light <= 0.0031308 ? light * 12.92 : 1.055 * std::pow(light, 1 / 2.4) - 0.055;
}

double LengthOf(const Triple& triple) {
  return std::sqrt((triple * triple).sum());
}

double LuminosityOfParts(const auto& parts) {
  return 0.30 * parts[0] + 0.59 * parts[1] + 0.11 * parts[2];
}

// Of the block's size: pixels beyond its edge repeat.
Block MedianOf(const Block& from) {
  constexpr int kRadius = 2;  // more than half of a speck on a sample
  Block median(from.Area(), from.CountPlanes());
  for (int plane = 0; plane < from.CountPlanes(); ++plane) {
    RunNeighbourhoodFilter({from[plane], from.Area(), std::nullopt}, median[plane], from.Area(),
                           MedianKernel(kRadius));
  }
  return median;
}

// The dust on a scan, which has the colours of another light.
std::vector<bool> SpecksOf(const Block& photo) {
  constexpr int kThreshold = 40, kTimesTheUsual = 3;
  const Block differences = LargestDifferences(photo, MedianOf(photo)), usual = MedianOf(differences);
  std::vector<bool> specks(size_t(photo.Size().v) * size_t(photo.Size().h));
  for (size_t at = 0; at < specks.size(); ++at)
    specks[at] = IsDamage(differences[0].data[at], usual[0].data[at], kThreshold, kTimesTheUsual);
  return specks;
}

// The sample of a scene, as the tables made so far would leave it.
struct Survey {
  explicit Survey(const Block& block) : size(block.Size()) {
    for (size_t at = 0; at < size_t(size.v) * size_t(size.h); ++at) {
      pixels.push_back({block[0].data[at], block[1].data[at], block[2].data[at]});
    }
    // Of a faint selection, the part that is selected most.
    const uint8_t* weights = block[Block::kColors].data;
    const int most = pixels.empty() ? 0 : *std::max_element(weights, weights + pixels.size());
    for (size_t at = 0; at < pixels.size(); ++at) {
      if (2 * weights[at] > most) counted.push_back(at);
    }
    LeaveOut(SpecksOf(block), 1);
  }

  // With a fringe around them.
  void LeaveOut(const std::vector<bool>& spoilt, int fringe) {
    std::vector<bool> left(pixels.size());
    for (int at = 0; at < size.v * size.h; ++at) {
      if (!spoilt[size_t(at)]) continue;
      for (int v = std::max(at / size.h - fringe, 0); v <= std::min(at / size.h + fringe, size.v - 1); ++v) {
        for (int h = std::max(at % size.h - fringe, 0); h <= std::min(at % size.h + fringe, size.h - 1); ++h)
          left[size_t(v * size.h + h)] = true;
      }
    }
    std::erase_if(counted, [&](size_t at) { return left[at]; });
  }

  Survey Through(const ToneTables& tables) const {
    Survey mapped = *this;
    for (Levels& pixel : mapped.pixels)
      pixel = {tables[0][pixel[0]], tables[1][pixel[1]], tables[2][pixel[2]]};
    return mapped;
  }

  // This share of the counted pixels has a smaller key.
  double Quantile(double share, auto keyOf) const {
    std::vector<double> keys;
    for (const size_t at : counted) keys.push_back(keyOf(pixels[at]));
    const auto nth = keys.begin() + ptrdiff_t(share * double(keys.size() - 1));
    std::ranges::nth_element(keys, nth);
    return *nth;
  }

  Triple LevelsAt(double share) const {
    Triple levels(Block::kColors);
    for (size_t plane = 0; plane < levels.size(); ++plane) {
      levels[plane] = Quantile(share, [=](const Levels& pixel) { return pixel[plane]; });
    }
    return levels;
  }

  // Of the share of the counted pixels with the smallest keys.
  Triple MeanOfLeast(double share, auto keyOf, auto valueOf) const {
    const double limit = Quantile(share, keyOf);
    Triple sum(Block::kColors);
    double count = 0;
    for (const size_t at : counted) {
      if (keyOf(pixels[at]) > limit) continue;
      for (size_t plane = 0; plane < sum.size(); ++plane) sum[plane] += valueOf(pixels[at][plane]);
      ++count;
    }
    return sum / count;
  }

  double MedianLuminosity() const { return Quantile(0.5, LuminosityOfParts<Levels>); }

  LongPoint size;
  std::vector<Levels> pixels;
  std::vector<size_t> counted;  // those that are selected and opaque
};

// A tint is the logarithms of a colour's light, less their mean: 0 for any grey.
Triple TintOf(Triple light) {
  for (double& part : light) part = std::log(std::max(part, 1e-4));
  return light - light.sum() / Block::kColors;
}

// What is burnt out, and its fringe, says nothing about the light.
Survey WithoutBurnt(Survey survey) {
  constexpr int kBurnt = 245, kFringe = 2;
  std::vector<bool> burnt;
  for (const Levels& pixel : survey.pixels) burnt.push_back(std::ranges::min(pixel) >= kBurnt);
  survey.LeaveOut(burnt, kFringe);
  return survey;
}

Triple TintOfHighlights(const Survey& survey) {
  const auto darkness = [](const Levels& pixel) {
    return -LightOfLevel(pixel[0]) * LightOfLevel(pixel[1]) * LightOfLevel(pixel[2]);
  };
  return TintOf(survey.MeanOfLeast(0.01, darkness, LightOfLevel));
}

Triple TintOfEdges(const Survey& survey) {
  const auto width = size_t(survey.size.h);
  Triple sum(Block::kColors);
  for (const size_t at : survey.counted) {
    if (at < width || at % width == 0) continue;
    for (size_t plane = 0; plane < sum.size(); ++plane) {
      const auto light = [&](size_t index) { return LightOfLevel(survey.pixels[index][plane]); };
      const double step = std::abs(light(at) - light(at - 1)) + std::abs(light(at) - light(at - width));
      sum[plane] += step * step * step * step;
    }
  }
  return TintOf(std::pow(sum / double(survey.counted.size()), 0.25));
}

// The least tint that the highlights and the edges agree on. One below `slight` is left alone, one from
// `plain` on is believed, and a huge one is taken for the subject.
Triple EstimateCast(const Survey& whole, double slight, double plain) {
  const Survey survey = WithoutBurnt(whole);
  if (survey.counted.empty() || survey.counted.size() * 10 < whole.counted.size()) return {0, 0, 0};
  const Triple first = TintOfHighlights(survey), way = TintOfEdges(survey) - first;
  const Triple cast = first + way * std::clamp(-(first * way).sum() / ((way * way).sum() + 1e-12), 0.0, 1.0);
  const double length = LengthOf(cast);
  return cast * double(SmoothStep(slight, plain, length) * (1 - SmoothStep(0.8, 1.2, length)));
}

Triple CastAround(LongPoint grey, const Scene& scene) {
  const Block patch = scene.read(LongRect::At(grey, {1, 1}).InsetByPoint({-2, -2}), 1);
  Triple light(Block::kColors);
  for (size_t plane = 0; plane < light.size(); ++plane) {
    const uint8_t* levels = patch[int(plane)].data;
    for (int at = 0; at < patch.Size().v * patch.Size().h; ++at) light[plane] += LightOfLevel(levels[at]);
  }
  // A click on a strong colour, or on black, would ask for gains without bounds.
  const Triple cast = TintOf(light + 0.01);
  return cast / std::max(LengthOf(cast) / 2, 1.0);
}

ToneTables TablesOfCurves(auto curve) {
  ToneTables tables;
  for (size_t plane = 0; plane < tables.size(); ++plane) {
    tables[plane] = TableOfCurve([&](double x) { return curve(plane, uint8_t(std::lround(255 * x))); });
  }
  return tables;
}

// White stays white.
ToneTables TablesAgainst(const Triple& cast) {
  Triple gains = std::exp(-cast);
  gains /= std::sqrt(gains.min() * LuminosityOfParts(gains));
  return TablesOfCurves([&](size_t plane, uint8_t level) {
    const double light = LightOfLevel(level);
    return EncodeLight(gains[plane] * light + std::max(1 - gains[plane], 0.0) * std::pow(light, 6));
  });
}

Effect PlanRemoveColorCast(const Values& values, const Scene& scene) {
  // A floating image may not reach as far as the click.
  const LongPoint click = values.click.value_or(LongPoint());
  const bool clicked =
      values.click && scene.canvas.ContainsPoint({click.v / scene.reduction, click.h / scene.reduction});
  const Triple cast =
      clicked ? CastAround(click, scene) : EstimateCast(Survey(scene.sample().pixels), 0.02, 0.08);
  Effect effect = TableEffect(TablesAgainst(cast * values.Fraction(0)));
  if (!clicked && LengthOf(cast) < 0.02) effect.note = kTextNoCastFound;
  return effect;
}

constexpr double kOutliers = 0.003;

// The levels that should be black. Those of a faded print differ by the tint of its shadows.
Triple BlackLevels(const Survey& survey, const Triple& low, double high, double dullness) {
  const Triple shadow = survey.MeanOfLeast(
      0.005, [](const Levels& pixel) { return std::ranges::max(pixel); }, std::identity());
  const double least = low.min(), faded = SmoothStep(15, 35, least);
  Triple tint = shadow - shadow.min();
  const double believed = 1 - SmoothStep(30, 60, tint.max());
  for (size_t plane = 0; plane < tint.size(); ++plane)
    tint[plane] = std::min(tint[plane], low[plane] - least);
  return (least + faded * believed * tint) *
         (std::max(dullness, faded) * SmoothStep(0.40, 0.65, (high - least) / high));
}

// Brightens by `gain`, and lifts the middle tones if that is not enough.
ToneTables Brightened(const ToneTables& tables, double gain, double median) {
  constexpr double kDim = 0.33, kToe = 0.03;
  median = std::max(median * gain / 255, 0.02);
  const double gamma = median < kDim ? std::sqrt(std::max(std::log(kDim) / std::log(median), 0.6)) : 1;
  const auto bent = [=](double x) { return std::pow(x + kToe, gamma) - std::pow(kToe, gamma); };
  return TablesOfCurves(
      [&](size_t plane, uint8_t level) { return bent(tables[plane][level] * gain / 255) / bent(1); });
}

Effect PlanAutomaticCorrection(const Values&, const Scene& scene) {
  const Survey survey(scene.sample().pixels);
  const Effect nothing = TableEffect(TableOfCurve(std::identity()));
  if (survey.counted.empty()) return nothing;
  const Triple low = survey.LevelsAt(kOutliers), high = survey.LevelsAt(1 - kOutliers);
  const double top = high.max(), range = top - low.min();
  if (range < 16) return nothing;

  const double dullness = SmoothStep(0.06, 0.30, 1 - range / 255);
  const Triple black = BlackLevels(survey, low, top, dullness);
  const double span = top - black.min();
  const ToneTables deepened = TablesOfCurves([&](size_t plane, uint8_t level) {
    // The whites lose only the tint that they have.
    const double white = span - std::min(black[plane] - black.min(), high[plane] - high.min());
    return (level - black[plane]) * white / std::max(top - black[plane], 1.0) * top / span / 255;
  });

  const Triple cast = EstimateCast(survey.Through(deepened), 0.15, 0.35);
  const ToneTables against = TablesAgainst(cast / std::max(LengthOf(cast) / 0.4, 1.0));
  const ToneTables neutral = TablesOfCurves(
      [&](size_t plane, uint8_t level) { return against[plane][deepened[plane][level]] / 255.0; });

  const Survey mended = survey.Through(neutral);
  const double median = mended.MedianLuminosity(), newTop = mended.LevelsAt(1 - kOutliers).max();
  const double gain = std::min(
      {255 / std::max(255 + dullness * (newTop - 255), 1.0), 2.5 * span / top, 170 / std::max(median, 1.0)});
  return TableEffect(Brightened(neutral, std::max(gain, 1.0), median));
}

}  // namespace

const Filter kAutomaticCorrection = {.command = kCmdAutomaticCorrection, .plan = PlanAutomaticCorrection};

const Filter kRemoveColorCast = {.command = kCmdRemoveColorCast,
                                 .parameters = {{kTextCastAmount, Unit::kPercent, 0, 150, 100}},
                                 .plan = PlanRemoveColorCast,
                                 .needsColor = true,
                                 .takesClick = true,
                                 .hint = kTextClickOnGrey};
