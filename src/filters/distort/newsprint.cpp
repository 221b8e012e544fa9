/*
 * Prints the image as dots of ink. The plan blurs the colours a little, then asks a DotScreen at
 * each pixel how much paper shows for the ink needed there. In colour, three inks and black have
 * screens at different angles, and what they leave is multiplied; otherwise black alone follows
 * the luminosity. A screen adds two Waves at right angles and compares them with a threshold from
 * a shared table.
 */
#include <vector>

#include "codes/filters.h"
#include "filters/base/field.h"
#include "filters/base/places.h"

namespace {

// For each amount of ink, the threshold below which that share of a screen lies. So the dots keep the tones.
const std::vector<float>& InkThresholds() {
  // Half a wave each way is enough, since a cosine mirrors itself. Once sorted, the entry in the
  // middle has half of the screen below it.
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

// Goes along a wave that runs slantwise over the image. Turns are counted in 2 to the 32nd, so that whole
// ones drop out.
class Wave {
public:
  // Paces are turns per pixel. The start lies half a pixel in, so heights are taken at pixel
  // centres.
  Wave(double acrossPace, double downPace)
      : across_(PhaseOf(acrossPace)),
        down_(PhaseOf(downPace)),
        start_(PhaseOf((acrossPace + downPace) / 2)) {}

  float At(LongPoint pixel) const {
    // Unsigned products wrap, so negative coordinates work too. The top 11 bits choose one of 2048
    // heights.
    const uint32_t phase = start_ + uint32_t(pixel.h) * across_ + uint32_t(pixel.v) * down_;
    return heights_[phase >> (32 - kBits)];
  }

private:
  static constexpr int kBits = 11;

  static uint32_t PhaseOf(double turns) { return uint32_t(int64_t(std::llround(std::ldexp(turns, 32)))); }
  static const std::vector<float>& Heights() {
    static const std::vector<float> heights = [] {
      std::vector<float> all;
      for (int step = 0; step < 1 << kBits; ++step)
        all.push_back(float(std::cos((step + 0.5) * 2 * std::numbers::pi / (1 << kBits))));
      return all;
    }();
    return heights;
  }

  uint32_t across_, down_, start_;
  const float* heights_ = Heights().data();
};

class DotScreen {
public:
  DotScreen(double degrees, double pitch)
      : DotScreen(std::polar(1 / pitch, RadiansOf(degrees)), float(pitch)) {}

  // How much of the paper shows at this pixel.
  float PaperAt(LongPoint pixel, float ink) const {
    ink = std::clamp(ink, 0.0f, 1.0f);
    const float screen = 0.5f - (along_.At(pixel) + beside_.At(pixel)) / 4;
    const float threshold = thresholds_[size_t(ink * float(thresholds_.size() - 1))];
    // The spread lets full ink close up: where the screen is 1, (1 + 1 / sharpness - 1) *
    // sharpness is still 1.
    const float dot = std::clamp((threshold * spread_ - screen) * sharpness_, 0.0f, 1.0f);
    // Full visibility gives 1 - dot, none gives the even tone 1 - ink.
    return 1 - ink - visibility_ * (dot - ink);
  }

private:
  DotScreen(Place pace, float pitch)
      : along_(pace.real(), pace.imag()),
        beside_(-pace.imag(), pace.real()),
        sharpness_(pitch / 2),
        spread_(1 + 1 / sharpness_),
        visibility_(SmoothStep(1.5f, 3, pitch)) {}

  Wave along_, beside_;
  // Must stay declared before `spread_`, which is computed from it.
  float sharpness_;
  float spread_;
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
      // Black comes in only beyond a darkness of 0.3.
      const float darkness = 1 - std::ranges::max(color), key = darkness * SmoothStep(0.3f, 1, darkness);
      const float paper = black.PaperAt(at, key);
      // The other inks supply what black leaves over. With 1.001 the divisor stays above 0 where
      // key is 1.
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
