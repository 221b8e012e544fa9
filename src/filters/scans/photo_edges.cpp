/*
 * Finds the corners of a print in two passes. In a reduced copy, what does not look like the lid
 * is gathered into pieces, and the largest is enclosed in the smallest turned rectangle.
 * SideFinder then looks for each side again at full size and corrects angle and distances. The
 * search gives up when there is no lid, or when the piece is too small or fills its rectangle
 * badly. Places are complex numbers with the imaginary part downwards, so a product turns them,
 * clockwise for positive angles.
 */
#include "filters/scans/photo_edges.h"

#include <map>

#include "document/image/reduced_copy.h"
#include "filters/scans/scanner_lid.h"

namespace {

// The reduction is rounded up to stay within this: a length of 3000 is reduced by 4, to 750.
constexpr int32_t kLongestOverview = 800;
constexpr double kCornerInset = 2;

// Marks are fields of 0 and 1.
Field Grown(const Field& marks, int radius) {
  // One mark among 25 pixels gives a mean of 0.04 and so counts. A box of 100 pixels or more would
  // lose it.
  return MapFields([](float mean) { return float(mean > 0.01f); }, BoxMean(marks, radius));
}

Field Unmarked(const Field& marks) {
  return MapFields([](float mark) { return 1 - mark; }, marks);
}

Field Shrunk(const Field& marks, int radius) {
  // What is left of the marks is what the grown surroundings do not reach.
  return Unmarked(Grown(Unmarked(marks), radius));
}

// Clears the marks that hang together with `start`, and answers them.
std::vector<LongPoint> TakePiece(Field& marks, LongPoint start) {
  // Also the queue of the search: pixels are added at its end while the loop below works through
  // it. Without recursion, a large piece cannot exhaust the stack.
  std::vector<LongPoint> piece;
  const auto take = [&](LongPoint at) {
    if (!marks.Area().ContainsPoint(at) || marks[at] == 0) return;
    // Cleared at once, so that no pixel is taken twice.
    marks.Row(at.v)[at.h - marks.Area().left] = 0;
    piece.push_back(at);
  };
  take(start);
  // By index, since push_back may move the elements.
  for (size_t next = 0; next < piece.size(); ++next) {
    for (const LongPoint step : {LongPoint{0, 1}, {0, -1}, {1, 0}, {-1, 0}}) take(piece[next] + step);
  }
  return piece;
}

// The largest thing on the glass, with its holes, and without dust and hairs.
std::vector<LongPoint> LargestPiece(const Block& overview, const ScannerLid& lid, int32_t margin) {
  // Nothing is marked in the margin, so the surroundings form a connected frame.
  const LongRect glass = overview.Area().InsetByPoint({margin, margin});
  const Field seen = MakeField(overview.Area(), [&](LongPoint at) {
    return float(glass.ContainsPoint(at) && !lid.ShowsAt(overview, at));
  });
  // Growing and then shrinking closes narrow gaps, where a print happens to have the colour of the
  // lid.
  const Field closed = Shrunk(Grown(seen, 1), 1);
  Field holes = Unmarked(closed);
  // The top left corner belongs to that frame. Taking its piece away leaves just the unmarked
  // places that are enclosed, which are then added to the things as their holes.
  TakePiece(holes, overview.Area().TopLeft());
  // Shrinking by 2 wipes out whatever is narrower than about five pixels, and growing gives the
  // rest its size back. The holes must be filled before this, or they would widen and break thin
  // parts.
  Field things = Grown(Shrunk(MapFields(std::plus(), closed, holes), 2), 2);
  std::vector<LongPoint> largest;
  ForEachPixel(glass, [&](LongPoint at) {
    // Each piece is cleared as it is measured, so later pixels of it yield an empty one. Of
    // equally large pieces the first stays.
    if (std::vector<LongPoint> piece = TakePiece(things, at); piece.size() > largest.size())
      largest.swap(piece);
  });
  return largest;
}

// A turned rectangle. Its sides are the top, right, bottom and left one.
struct Outline {
  // Side 0 points to -90 degrees, which is up, and each further side a quarter turn clockwise.
  Place Outwards(size_t side) const { return std::polar(1.0, angle + RadiansOf(90.0 * double(side) - 90)); }
  // `along` runs clockwise.
  Place OnSide(size_t side, double along, double beyond = 0) const {
    return Outwards(side) * Place(distances[side] + beyond, along);
  }
  // A side begins where the one before it lies. If an upright print spans 30 to 130 across, the
  // left distance is -30 and the right one 130, so the top starts at 30 and is 100 long.
  double Start(size_t side) const { return -distances[(side + 3) % 4]; }
  double Length(size_t side) const { return distances[(side + 1) % 4] - Start(side); }
  double Area() const { return Length(0) * Length(1); }

  double angle = 0;
  std::array<double, 4> distances = {};  // from the origin, outwards
};

double DistanceAlong(Place direction, Place place) {
  return direction.real() * place.real() + direction.imag() * place.imag();
}

Outline SmallestOutline(const std::vector<LongPoint>& piece, int by) {
  // The farthest pixel in any direction is at an end of its row, so the ends stand for the whole
  // piece. The piece must not be empty, as the maximum below needs a point.
  std::map<int32_t, std::pair<int32_t, int32_t>> rowEnds;
  for (const LongPoint at : piece) {
    auto& [left, right] = rowEnds.try_emplace(at.v, at.h, at.h).first->second;
    left = std::min(left, at.h);
    right = std::max(right, at.h);
  }
  std::vector<Place> rim;
  for (const auto& [v, ends] : rowEnds) {
    for (const int32_t h : {ends.first, ends.second})
      rim.push_back(Place(h + 0.5, v + 0.5) * double(by) - Place(0.5, 0.5));
  }
  std::vector<Outline> outlines;
  // A rectangle looks the same after a quarter turn, so -45 to 44.9 degrees cover every position.
  // The top is therefore the side that faces up most nearly.
  for (int tenths = -450; tenths < 450; ++tenths) {
    Outline& outline = outlines.emplace_back(Outline{RadiansOf(tenths / 10.0)});
    for (size_t side = 0; side < 4; ++side) {
      const auto distance = std::bind_front(DistanceAlong, outline.Outwards(side));
      outline.distances[side] = distance(std::ranges::max(rim, {}, distance));
    }
  }
  return std::ranges::min(outlines, {}, &Outline::Area);
}

// Looks for the sides of a rough outline again, at full size.
struct SideFinder {
  static constexpr int kProfiles = 64;
  static constexpr size_t kLeastSteps = 16;
  static constexpr float kLeastStep = 6 / 255.0f;

  // Measured from the rough outline: `along` on the side, `beyond` outwards from it.
  struct Step {
    double along, beyond;
  };

  // The colours across a side, from the inside outwards.
  std::vector<Color> Profile(size_t side, double along) const {
    // The 5 pixels more leave room for the neighbours aside and for blending between pixels.
    const LongRect rect = LongRect::FromPoints(PixelAtOrBefore(rough.OnSide(side, along, -inside)),
                                               PixelAtOrBefore(rough.OnSide(side, along, outside)))
                              .InsetByPoint({-5, -5});
    if (!rect.Overlaps(scene.canvas)) return {};
    const Colors colors = ColorsOf(scene.read(rect, 1));
    std::vector<Color> profile;
    for (int beyond = -inside; beyond <= outside; ++beyond) {
      Color& mean = profile.emplace_back();
      // The mean of five places along the side dampens noise without blurring the step across it.
      for (int aside = -2; aside <= 2; ++aside) {
        const Place place = rough.OnSide(side, along + aside, beyond);
        // Past the scan the lid's colour stands in, so that a print cut off by the scan's edge
        // still shows a step there.
        const bool scanned = scene.canvas.ContainsPoint(PixelAtOrBefore(place + Place(0.5, 0.5)));
        for (size_t plane = 0; plane < mean.size(); ++plane)
          mean[plane] +=
              (scanned ? colors[plane].Beside({}, float(place.imag()), float(place.real())) : lid[plane]) / 5;
      }
    }
    return profile;
  }

  // Of each profile the outermost strong one.
  std::vector<Step> StepsOf(size_t side) const {
    std::vector<Step> steps;
    for (int index = 0; index < kProfiles; ++index) {
      // Keeps to 8% up to 92% of the side, as the adjoining sides would disturb a profile near a
      // corner.
      const double along = rough.Start(side) + rough.Length(side) * (0.08 + 0.84 * index / (kProfiles - 1));
      const std::vector<Color> profile = Profile(side, along);
      if (profile.empty()) continue;
      std::vector<float> rises(profile.size());
      for (size_t at = 1; at + 1 < profile.size(); ++at) {
        for (size_t plane = 0; plane < Block::kColors; ++plane)
          rises[at] = std::max(rises[at], std::abs(profile[at + 1][plane] - profile[at - 1][plane]));
      }
      // Half the strongest rise is enough, because the picture within may have stronger edges than
      // the print's own.
      const float strong = std::max(kLeastStep, std::ranges::max(rises) / 2);
      const auto last =
          std::find_if(rises.rbegin(), rises.rend(), [=](float rise) { return rise >= strong; });
      if (last == rises.rend()) continue;
      // Coming from outside, `last` may be on the slope of the step, so the top is sought within
      // four places.
      const auto peak = std::max_element(last, last + std::min<ptrdiff_t>(4, rises.rend() - last));
      // Turns the reverse iterator into an index and that into a distance: with `inside` 10, index
      // 12 is 2 pixels beyond.
      steps.push_back({along, double(rises.rend() - peak - 1 - inside)});
    }
    return steps;
  }

  // Of the line through most of the steps, and how many lie on it.
  static std::pair<double, double> SlopeOf(const std::vector<Step>& steps) {
    std::vector<double> slopes, offsets;
    // Pairs each step with one half the list further on, 0 with 8 among 16, so that small errors
    // hardly tilt a slope. The medians then put up with many stray steps. At least two steps are
    // needed.
    for (size_t first = 0, half = steps.size() / 2; first < half; ++first) {
      const Step &a = steps[first], &b = steps[first + half];
      slopes.push_back((b.beyond - a.beyond) / (b.along - a.along));
    }
    const double slope = MedianOf(slopes);
    for (const Step& step : steps) offsets.push_back(step.beyond - slope * step.along);
    const double offset = MedianOf(offsets);
    double n = 0, x = 0, y = 0, xx = 0, xy = 0;
    for (const auto& [along, beyond] : steps) {
      // The final line is fitted by least squares to the steps within 1.5 pixels of the median
      // line. With fewer than 8, the median slope is kept.
      if (std::abs(beyond - slope * along - offset) >= 1.5) continue;
      n += 1;
      x += along;
      y += beyond;
      xx += along * along;
      xy += along * beyond;
    }
    return {n >= 8 ? (n * xy - x * y) / (n * xx - x * x) : slope, n};
  }

  // A side that cannot be seen stays, unless it lies on the margin: then the print goes on to the scan's
  // edge.
  Step GuessFor(size_t side) const {
    const double along = rough.Start(side) + rough.Length(side) / 2;
    const Place middle = rough.OnSide(side, along);
    // The edges of the scan lie half a pixel outside the middles of its outermost pixels, hence
    // the 0.5 added.
    const double toEdge = std::min({middle.real(), middle.imag(), scene.canvas.right - 1 - middle.real(),
                                    scene.canvas.bottom - 1 - middle.imag()}) +
                          0.5;
    return {along, toEdge < margin ? toEdge : 0};
  }

  Outline Refined() const {
    std::array<std::vector<Step>, 4> steps;
    double turn = 0, weights = 0;
    for (size_t side = 0; side < 4; ++side) {
      steps[side] = StepsOf(side);
      // A side with too few steps has no say in the angle, but still gets a distance from one
      // guessed step.
      if (steps[side].size() < kLeastSteps) {
        steps[side] = {GuessFor(side)};
        continue;
      }
      const auto [slope, count] = SlopeOf(steps[side]);
      // The longer a side and the more steps agree, the surer its slope.
      const double weight = count * rough.Length(side) * rough.Length(side);
      // Steps that move outwards in clockwise order mean a turn the other way: a slope of 0.01
      // lowers the angle by about 0.01 radians.
      turn -= slope * weight;
      weights += weight;
    }
    Outline fine = {rough.angle + (weights > 0 ? turn / weights : 0)};
    for (size_t side = 0; side < 4; ++side) {
      std::vector<double> distances;
      // The steps were measured from the rough outline and must be projected anew onto the
      // corrected direction.
      for (const auto& [along, beyond] : steps[side])
        distances.push_back(DistanceAlong(fine.Outwards(side), rough.OnSide(side, along, beyond)));
      fine.distances[side] = MedianOf(distances);
    }
    return fine;
  }

  const Scene& scene;
  Outline rough;
  Color lid;  // what is taken to lie beyond the scan
  int margin;
  int inside, outside;  // how far a profile reaches
};

}  // namespace

std::optional<PrintCorners> FindPhotoEdges(const Scene& scene) {
  const int32_t length = std::max(scene.canvas.Width(), scene.canvas.Height());
  const int by = (length + kLongestOverview - 1) / kLongestOverview;
  const Block overview = scene.read(ReducedRect(scene.canvas, by), by);
  // For a length of 3000, reduced by 4, this is 7.5 rounded to 8.
  const int32_t margin = std::max(int32_t(std::lround(0.01 * length / by)), 2);
  const std::optional<ScannerLid> lid = ScannerLid::Find(overview, margin);
  if (!lid) return std::nullopt;

  const std::vector<LongPoint> piece = LargestPiece(overview, *lid, margin);
  const double covered = double(piece.size()) * by * by;
  // Also turns away an empty piece, which SmallestOutline could not take.
  if (covered < 0.02 * scene.canvas.Width() * scene.canvas.Height()) return std::nullopt;
  const Outline rough = SmallestOutline(piece, by);
  // A triangle fills at most half of its rectangle and is rejected.
  if (covered < 0.6 * rough.Area()) return std::nullopt;

  // The profiles reach 5 reduced pixels inwards, and outwards past the margin, so that a side
  // which LargestPiece cut off at the margin can be found again up to the scan's edge.
  const SideFinder finder = {.scene = scene,
                             .rough = rough,
                             .lid = lid->ColorNear({overview.Size().v / 4, overview.Size().h / 2}),
                             .margin = (margin + 1) * by,
                             .inside = 5 * by,
                             .outside = (margin + 5) * by};
  const Outline fine = finder.Refined();
  PrintCorners corners;
  // Each side gives the corner at its start, moved along it and inwards, which yields the order
  // top left, top right, bottom right, bottom left.
  for (size_t side = 0; side < corners.size(); ++side)
    corners[side] = fine.OnSide(side, fine.Start(side) + kCornerInset, -kCornerInset);
  return corners;
}
