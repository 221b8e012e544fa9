#include <vector>

#include "codes/filters.h"
#include "filters/base/field.h"
#include "filters/base/places.h"

namespace {

// For each amount of ink, the threshold below which that share of a screen lies. So the dots keep the tones.
const std::vector<float>& InkThresholds() {
  static const std::vector<float> thresholds = [] {
    constexpr int kSide = 64;
    const auto wave = [](int step) { return std::cos((step + 0.5) * std::numbers::pi / kSide); };
    std::vector<float> all = {0, 1};
    ForEachPixel({0, 0, kSide, kSide},
                 [&](LongPoint at) { all.push_back(float(0.5 - (wave(at.v) + wave(at.h)) / 4)); });
    std::ranges::sort(all);
    return all;
  }();
  return thresholds;
}

class DotScreen {
public:
  DotScreen(double degrees, double pitch)
      : pace_(std::polar(2 * std::numbers::pi / pitch, RadiansOf(degrees))),
        sharpness_(float(pitch / 2)),
        visibility_(SmoothStep(1.5f, 3, float(pitch))) {}

  // How much of the paper shows at this pixel.
  float PaperAt(LongPoint pixel, float ink) const {
    ink = std::clamp(ink, 0.0f, 1.0f);
    const double v = pixel.v + 0.5, h = pixel.h + 0.5;
    const auto screen = float(
        0.5 -
        (std::cos(h * pace_.real() + v * pace_.imag()) + std::cos(v * pace_.real() - h * pace_.imag())) / 4);
    const float threshold = thresholds_[size_t(ink * float(thresholds_.size() - 1))];
    const float dot = std::clamp((threshold * (1 + 1 / sharpness_) - screen) * sharpness_, 0.0f, 1.0f);
    return 1 - ink - visibility_ * (dot - ink);
  }

private:
  Place pace_;
  float sharpness_;
  float visibility_;  // dots that a draft is too coarse for would only make moire
  const std::vector<float>& thresholds_ = InkThresholds();
};

Effect PlanNewsprint(const Values& values, const Scene& scene) {
  const double pitch = PixelsOf(values[1], scene, 3);
  const auto run = [pitch, inColor = values[0] == 0](const Block& from, Block& to) {
    const Colors soft =
        MapEachField(ColorsOf(from), [=](const Field& field) { return Blurred(field, pitch / 5); });
    const DotScreen black(45, pitch), inks[] = {{15, pitch}, {75, pitch}, {0, pitch}};
    PaintBlock(to, [&](LongPoint at) {
      Color color = ColorAt(soft, at);
      if (!inColor) return Grey(black.PaperAt(at, 1 - Luminosity(color)));
      const float darkness = 1 - std::ranges::max(color), key = darkness * SmoothStep(0.3f, 1, darkness);
      const float paper = black.PaperAt(at, key);
      for (size_t ink = 0; ink < color.size(); ++ink)
        color[ink] = paper * inks[ink].PaperAt(at, 1 - color[ink] / (1.001f - key));
      return color;
    });
  };
  return {run, Reaching(BlurredReach(pitch / 5))};
}

}  // namespace

extern const Filter kNewsprintFilter = {
    .command = kCmdNewsprintFilter,
    .parameters = {{kTextInkLabel, Unit::kChoice, 0, 1, 0, kMenuNewsprintInks},
                   {kTextDotLabel, Unit::kSize, 3, 30, 7}},
    .plan = PlanNewsprint};
