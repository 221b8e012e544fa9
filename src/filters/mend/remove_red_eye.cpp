// Finds round red spots and mends only those: to go by redness alone would blacken skin.

#include <numeric>

#include "codes/filters.h"
#include "filters/base/field.h"
#include "filters/base/places.h"

namespace {

constexpr size_t kRingPoints = 12;
// A spot whose inner ring has no more than this mean redness scores nothing.
constexpr float kLeastPupilRedness = 0.12f;
// A larger selection is searched in a reduced copy, since the search is made anew as a slider moves.
constexpr double kMostSearchedPixels = 400'000;
// Each one examined costs another read of the image in LikenessToPupil.
constexpr size_t kMostPupilsExamined = 60;

// At full size.
struct Pupil {
  // At first the contrast between two rings, later multiplied by LikenessToPupil.
  float score;
  // Whole numbers are the middles of pixels.
  Place centre;
  double radius;
  float inner, outer;  // the redness in it and around it
};

// Orange and brown, the colours of skin, count for little.
float RednessOf(const Color& color) {
  // Skin of 200, 150, 110 gives (200 - 150 - 30) / 300 = 0.07, and a pupil of 180, 60, 60 gives
  // 120 / 280 = 0.43. The 100 levels in the divisor keep slight noise in nearly black pixels from
  // counting as strong red.
  const auto [red, green, blue] = color;
  const float excess = red - green - 0.75f * std::max(green - blue, 0.0f);
  return red > blue ? std::max(excess, 0.0f) / (red + 100 / 255.0f) : 0;
}

// Reorders the values, and needs at least one. For 12 values and a share of 0.5, the place 5.5 is
// rounded up to 6, which is the seventh smallest.
float QuantileOf(std::span<float> values, double share) {
  const auto nth = values.begin() + std::lround(share * double(values.size() - 1));
  std::ranges::nth_element(values, nth);
  return *nth;
}

using RingValues = std::array<float, kRingPoints>;

float MeanOfRing(const RingValues& values) {
  return std::accumulate(values.begin(), values.end(), 0.0f) / kRingPoints;
}

// Reads a field on a circle around any pixel that is far enough from its edges.
class RingReader {
public:
  // Works out offsets and weights once, so that reading a ring takes no trigonometry. They fit the
  // width of this field alone, and the field is held by reference, so it must outlive the reader.
  RingReader(const Field& field, double radius) : field_(field), width_(field.Area().Width()) {
    for (size_t point = 0; point < kRingPoints; ++point) {
      const Place place = std::polar(radius, RadiansOf(360.0 * double(point) / kRingPoints));
      const LongPoint pixel = PixelAtOrBefore(place);
      taps_[point] = {pixel.v * width_ + pixel.h, float(place.imag() - pixel.v),
                      float(place.real() - pixel.h)};
    }
  }

  // Blends four pixels for each point and checks no bounds, so the field must go on for a pixel
  // beyond the ring.
  RingValues Around(LongPoint at) const {
    const float* centre = field_.Row(at.v) + (at.h - field_.Area().left);
    RingValues values;
    for (size_t point = 0; const auto& [offset, down, right] : taps_) {
      const float *above = centre + offset, *below = above + width_;
      values[point++] = (above[0] + (above[1] - above[0]) * right) * (1 - down) +
                        (below[0] + (below[1] - below[0]) * right) * down;
    }
    return values;
  }

private:
  struct Tap {
    int32_t offset;
    float down, right;
  };

  const Field& field_;
  int32_t width_;
  std::array<Tap, kRingPoints> taps_;
};

// The spots that are redder than what lies around them in nearly all directions. A pixel of `redness` is
// `scale` pixels large.
void AddRoundSpots(const Field& redness, int scale, double leastRadius, std::vector<Pupil>& spots) {
  const LongRect& area = redness.Area();
  // An outer ring stays within 1.25 * 7.9 + 0.5 = 10.4 pixels, so 12 more on each side leave room
  // for it and for the blending.
  const Field padded =
      Blurred(MakeField(area.InsetByPoint({-12, -12}), [&](LongPoint at) { return redness[at]; }), 0.6);
  // Spares pixels with hardly any red nearby the costly rings. Inner rings stay within 0.7 * 7.9 =
  // 5.5 pixels, which this reach of 6 covers.
  const Field nearRed =
      BoxMean(MapFields([](float red) { return red > kLeastPupilRedness ? 1.0f : 0.0f; }, padded), 6);
  // Four sizes to a doubling: from 2 on, about 2, 2.4, 2.8, 3.4, 4, 4.8, 5.7 and 6.7. It ends just
  // short of 8, because that size is a 4 in the next, halved copy.
  for (double radius = leastRadius; radius < 7.9; radius *= std::exp2(0.25)) {
    const RingReader inner(padded, 0.7 * radius), outer(padded, 1.25 * radius + 0.5);
    const Field scores = MakeField(area, [&](LongPoint at) {
      if (nearRed[at] < 0.01f) return 0.0f;
      RingValues steps = inner.Around(at);
      const float red = SmoothStep(kLeastPupilRedness, 0.22f, MeanOfRing(steps));
      if (red == 0) return 0.0f;
      // From here on, how far the redness falls from the inner to the outer ring in each
      // direction.
      std::ranges::transform(steps, outer.Around(at), steps.begin(), std::minus());
      if (MeanOfRing(steps) < 0.02f) return 0.0f;
      std::ranges::sort(steps);
      // Leaves out the smallest step, so that one bad direction does no harm, and the five
      // largest. At a straight edge, where six directions fall by 0.3 and six by nothing, this
      // mean is 0.05, while a round spot keeps its 0.3.
      return red * std::accumulate(&steps[1], &steps[7], 0.0f) / 6;
    });
    ForEachPixel(area, [&](LongPoint at) {
      bool isPeak = scores[at] > 0.03f;
      if (!isPeak) return;
      // Neighbours are compared at the same size and may be equal, so one pupil can yield several
      // spots. FindPupils tells them from a second eye by their distance.
      ForEachPixel(LongRect::At(at - LongPoint{1, 1}, {3, 3}),
                   [&](LongPoint beside) { isPeak = isPeak && scores[beside] <= scores[at]; });
      if (!isPeak) return;
      RingValues around = outer.Around(at);
      // Pixel 10 at a scale of 4 covers the pixels 40 to 43, so its centre becomes 10.5 * 4 - 0.5
      // = 41.5.
      spots.push_back({scores[at], (PlaceOf(at) + Place(0.5, 0.5)) * double(scale) - Place(0.5, 0.5),
                       radius * scale, MeanOfRing(inner.Around(at)), QuantileOf(around, 0.5)});
    });
  }
}

// The coordinates are halved along with the pixels, so that multiplying by the scale still leads
// to the right place: column 10 here is the mean of columns 20 and 21.
Field Halved(const Field& field) {
  const LongRect& area = field.Area();
  return MakeField({area.top / 2, area.left / 2, area.bottom / 2, area.right / 2}, [&](LongPoint at) {
    return field.Beside({2 * at.v, 2 * at.h}, 0.5f, 0.5f);
  });
}

// Those whose centre is selected.
std::vector<Pupil> FindRoundSpots(const Scene& scene) {
  const SceneSample& sample = scene.sample();
  const LongRect& area = sample.pixels.Area();
  // Measured at full size, whatever the reduction of the sample. For 3000 by 2000 pixels, 2449 /
  // 632 is rounded up to 4, and about 750 by 500 are searched.
  const double side = std::sqrt(double(area.Width()) * area.Height()) * sample.reduction;
  const int by = std::max(int(std::ceil(side / std::sqrt(kMostSearchedPixels))), 1);
  const auto scaled = [&](int32_t place) { return place * sample.reduction / by; };
  // A tight oval alone would leave no ring to compare with.
  const LongRect searched = {scaled(area.top), scaled(area.left), scaled(area.bottom), scaled(area.right)};
  const Block block = scene.read(searched.InsetByPoint({-8, -8}), by);

  std::vector<Pupil> spots;
  Field redness = MakeField(block.Area(), [&](LongPoint at) { return RednessOf(ColorAt(block, at)); });
  // Larger spots are found by the same small rings in ever smaller copies. After the first, a copy
  // begins at a radius of 4, since the one before it has dealt with anything smaller.
  for (int scale = by; std::min(redness.Area().Width(), redness.Area().Height()) >= 10; scale *= 2) {
    AddRoundSpots(redness, scale, scale == by ? 2 : 4, spots);
    redness = Halved(redness);
  }
  std::erase_if(spots, [&](const Pupil& spot) {
    // A spot may come from a halved copy, so its centre is looked up at the scale of `block`,
    // which holds the selection.
    const LongPoint at = PixelAtOrBefore((spot.centre + Place(0.5, 0.5)) / double(by));
    return !block.Area().ContainsPoint(at) || *block.At(Block::kColors, at).data < 128;
  });
  return spots;
}

// A factor for the score: a pupil has a glint, and is otherwise even.
float LikenessToPupil(const Pupil& spot, const Scene& scene) {
  // A radius below 48 is read at full size. Larger ones are reduced to between 24 and 48, which
  // bounds the cost: 100 is read at a quarter, as 25.
  const int by = std::max(int(spot.radius / 24), 1);
  const Place centre = (spot.centre + Place(0.5, 0.5)) / double(by) - Place(0.5, 0.5);
  const double radius = spot.radius / by;
  const int32_t reach = int32_t(radius) + 2;
  const Block block =
      scene.read(LongRect::At(PixelAtOrBefore(centre), {1, 1}).InsetByPoint({-reach, -reach}), by);
  std::vector<float> body, rim;
  float brightest = 0;
  ForEachPixel(block.Area(), [&](LongPoint at) {
    // A white glint shows in green, where the red of a pupil hardly does.
    const float green = *block.At(1, at).data;
    const double distance = std::sqrt(std::norm(PlaceOf(at) - centre)) / radius;
    if (distance <= 0.65) brightest = std::max(brightest, green);
    if (distance <= 0.8) body.push_back(green);
    if (distance > 0.7 && distance <= 1) rim.push_back(green);
  });
  // QuantileOf needs at least one value.
  if (body.empty() || rim.empty()) return 0;
  // Taken against the bright part of the rim, so that a spot that is bright throughout shows no
  // glint. From 70 levels on, a glint can triple the score.
  const float glint = brightest - QuantileOf(rim, 0.85);
  // Stops at 0.65, so that a glint on up to a third of the body goes unnoticed. The added 30
  // levels keep dark bodies from seeming uneven: 20, 26 and 40 give 20 / 56 = 0.36 rather than
  // 0.77.
  const float spread = (QuantileOf(body, 0.65) - QuantileOf(body, 0.1)) / (QuantileOf(body, 0.5) + 30);
  // A real glint fills much of a small pupil, and must not count against it.
  return (1 + 2 * SmoothStep(10, 70, glint)) *
         (1 - SmoothStep(0.25f, 0.5f, spread) * (1 - SmoothStep(100, 180, glint)));
}

// Unless the user has pointed at it, anything larger is a flower or a ball.
double LargestPupilRadius(const Scene& scene) {
  // The larger limit counts, so that radii up to 24 pixels pass even in a small image.
  constexpr double kInUnits = 20, kInPixels = 24;
  return scene.area == scene.canvas ? std::max(kInUnits * scene.u * scene.reduction, kInPixels) : HUGE_VAL;
}

// The best one, and the other eye of its pair.
std::vector<Pupil> FindPupils(const Scene& scene, double threshold) {
  std::vector<Pupil> spots = FindRoundSpots(scene);
  std::erase_if(spots, [&](const Pupil& spot) { return spot.radius > LargestPupilRadius(scene); });
  std::ranges::stable_sort(spots, std::greater(), &Pupil::score);
  // Cut down by the cheap score first, before the loop below reads the image for each spot that is
  // left.
  spots.resize(std::min(spots.size(), kMostPupilsExamined));
  for (Pupil& spot : spots) spot.score *= LikenessToPupil(spot, scene);
  std::erase_if(spots, [=](const Pupil& spot) { return spot.score < threshold; });
  if (spots.empty()) return {};

  // The likeness has upset the order. `best` then refers into `spots`, which must not change
  // afterwards.
  std::ranges::stable_sort(spots, std::greater(), &Pupil::score);
  const Pupil& best = spots.front();
  const auto other = std::ranges::find_if(spots, [&](const Pupil& spot) {
    // Beside a best radius of 10, the other eye has one of 6.5 to 15.5 and lies at least 60 pixels
    // away. The distance also rules out the best spot itself and its doubles close by.
    return spot.score >= 0.35 * best.score && spot.radius >= 0.65 * best.radius &&
           spot.radius <= 1.55 * best.radius && std::abs(spot.centre - best.centre) >= 6 * best.radius;
  });
  return other == spots.end() ? std::vector{best} : std::vector{best, *other};
}

// Beyond the pupil's core only what is red changes. The glint is not darkened.
Color WithoutRed(const Color& color, Place place, const Pupil& pupil, float darkness) {
  const auto radius = float(pupil.radius), distance = float(std::sqrt(std::norm(place - pupil.centre)));
  // For a radius of 10, `near` is 1 up to 12 pixels and 0 from 15 on, while `core` is 1 up to 8
  // and 0 from 11 on.
  const float near = 1 - SmoothStep(1.15f * radius + 0.5f, 1.4f * radius + 1, distance);
  if (near == 0) return color;
  const float core = 1 - SmoothStep(0.8f * radius, 1.1f * radius, distance);
  // Lies 40% of the way from the redness around to that inside: 0.1 and 0.4 give 0.22. The least
  // distance of 0.01 keeps the limits of the SmoothStep apart when the inside is hardly redder.
  const float plainlyRed = pupil.outer + std::max(0.4f * (pupil.inner - pupil.outer), 0.01f);
  const float share = std::max(core, near * SmoothStep(pupil.outer, plainlyRed, RednessOf(color)));
  // Red has no say in the grey. Blue lowers it where it is below green, but never raises it.
  float grey = std::min(color[1], (color[1] + color[2]) / 2);
  // With a darkness of 0.5, a grey of 60 levels in the core falls to 30, while one of 200 or more
  // stays.
  grey *= 1 - darkness * core * (1 - SmoothStep(100, 200, 255 * grey));
  return MapColor(color, [=](float part) { return part + (grey - part) * share; });
}

Effect PlanRemoveRedEye(const Values& values, const Scene& scene) {
  // The slider at 0, 50 and 100 gives a threshold of 0.25, 0.15 and 0.05. The pupils are kept in
  // full-size places, to which `run` converts its own pixels through `by`.
  const std::vector<Pupil> pupils = FindPupils(scene, 0.25 - 0.2 * values.Fraction(0));
  const auto run = [=, by = double(scene.reduction)](const Block& from, Block& to) {
    const auto darkness = float(values.Fraction(1));
    PaintBlock(to, [&](LongPoint at) {
      const Place place = (PlaceOf(at) + Place(0.5, 0.5)) * by - Place(0.5, 0.5);
      Color color = ColorAt(from, at);
      for (const Pupil& pupil : pupils) color = WithoutRed(color, place, pupil, darkness);
      return color;
    });
  };
  return {.run = run, .note = pupils.empty() ? kTextNoRedEye : ListItem()};
}

}  // namespace

extern const Filter kRemoveRedEyeFilter = {.command = kCmdRemoveRedEyeFilter,
                                           .parameters = {{kTextSensitivityLabel, Unit::kNumber, 0, 100, 50},
                                                          {kTextDarknessLabel, Unit::kNumber, 0, 100, 50}},
                                           .plan = PlanRemoveRedEye,
                                           .needsColor = true,
                                           .hint = kTextRedEyeHint};
