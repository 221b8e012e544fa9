/*
 * Blurs bytes either by weighing each pixel directly, for small radii, or by a series of box
 * means. Kernels for blocks in memory do it all in one piece with a margin around it. For whole
 * channels, large blurs run as two filters, rows first and then columns, with a buffer between
 * them, so that no piece needs wide margins in both directions. Sharpening and high pass first
 * blur into the target and then combine it with the untouched source.
 */
#include "pixels/neighbourhood/blur.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "foundation/progress/progress.h"
#include "pixels/flat_buffer.h"
#include "pixels/neighbourhood/rows/blur_rows.h"
#include "pixels/rows/scratch_plane.h"

namespace {

// Weights add up to the largest byte, so they can be kept as bytes themselves.
constexpr int kTotalWeight = 255;
constexpr int kWidestBox = 127;
constexpr size_t kMostBoxes = 15;
constexpr size_t kFirstRoundedBox = 7;
// The mean of a larger square turns solid 255 into 254.
constexpr int kWidestSquareBox = 67;
// Pieces with larger margins take too much memory.
constexpr int kLongestSquareReach = 235;

int SumOf(const std::vector<int>& halfWidths) {
  return std::reduce(halfWidths.begin(), halfWidths.end());
}

// Whether rows and columns are blurred one after the other, and not in squares.
bool IsBlurredByAxis(const std::vector<int>& halfWidths) {
  // The widths come sorted, so the first is the widest. No boxes at all means a direct kernel,
  // which is small enough for squares.
  return !halfWidths.empty() &&
         (halfWidths.front() > kWidestSquareBox || SumOf(halfWidths) > kLongestSquareReach);
}

// `axes` has a 1 for each direction in which the boxes extend.
std::vector<LongPoint> BoxesAlong(LongPoint axes, const std::vector<int>& halfWidths) {
  std::vector<LongPoint> boxes;
  for (const int half : halfWidths) boxes.push_back({half * axes.v, half * axes.h});
  return boxes;
}

// Each box leaves just the margin that the later ones need.
void RunBoxes(const KernelBlock& block, const std::vector<LongPoint>& boxes, LongPoint reach) {
  // Two planes in turn, since a pass cannot write what it reads. The first pass leaves the widest
  // margin, so its size does for both.
  const ScratchPlane scratch[] = {ScratchPlane(block.Size(), reach - boxes.front()),
                                  ScratchPlane(block.Size(), reach - boxes.front())};
  ConstPlane from = block.from;
  LongPoint margin = reach;
  for (size_t i = 0; i < boxes.size(); ++i) {
    const LongPoint half = boxes[i];
    const Plane to = i + 1 == boxes.size() ? block.to : scratch[i % 2].Samples();
    // With half-widths 3, 2 and 1 the reach is 6, and the passes leave margins of 3, 1 and 0. Each
    // reads its own half-width more than it writes.
    margin -= half;
    rows::BoxMean(from.From(-margin - half), to.From(-margin), block.Size() + margin + margin,
                  half + half + LongPoint{1, 1});
    from = to;
  }
}

// The boxes are captured by value, as the kernel outlives this call. There must be at least one.
Kernel MultiBoxKernel(const std::vector<LongPoint>& boxes) {
  const LongPoint reach = std::accumulate(boxes.begin(), boxes.end(), LongPoint{});
  return {reach, [boxes, reach](const KernelBlock& block) { RunBoxes(block, boxes, reach); }};
}

Kernel ConvolutionKernel(const std::vector<uint8_t>& weights) {
  const int half = static_cast<int>(weights.size()) / 2;
  return {{half, half}, [weights, half](const KernelBlock& block) {
            const ScratchPlane across(block.Size(), {half, 0});
            // Also covers `half` rows above and below the block, which the vertical pass then
            // draws on.
            rows::Convolve(block.from.From({-half, 0}), across.WithMargin(),
                           block.Size() + LongPoint{2 * half, 0}, weights, Orientation::kHorizontal);
            rows::Convolve(across.Samples(), block.to, block.Size(), weights, Orientation::kVertical);
          }};
}

std::vector<int> BoxesOf(Blur blur) {
  return blur.radius > kDirectKernelLimit ? PlanBoxPasses(blur) : std::vector<int>();
}

}  // namespace

std::vector<uint8_t> ComputeGaussianKernel(Fixed radius) {
  if (radius <= 0) return {kTotalWeight};
  // Five deviations to each side: a radius of 2 gives 10.
  const int half = (MultiplyFixed(radius, 10) + 1) / 2;
  const auto bell = [r = FixedToReal(radius)](double x) { return std::exp(-x * x / (2 * r * r)); };
  std::vector<double> exact;
  // Each weight is the mean of the curve at the pixel's two edges. The middle pixel takes the mean
  // of its peak and its edge instead, as both its edges are equally low.
  for (int k = -half; k <= half; ++k)
    exact.push_back((k == 0 ? 1 + bell(0.5) : bell(k - 0.5) + bell(k + 0.5)) / 2);

  const double sum = std::accumulate(exact.begin(), exact.end(), 0.0);
  std::vector<uint8_t> weights;
  for (const double weight : exact) weights.push_back(static_cast<uint8_t>(weight / sum * kTotalWeight));
  // Weights were rounded down, so some of the 255 is left over. The middle gets it; otherwise
  // solid areas would darken.
  weights[half] += kTotalWeight - std::accumulate(weights.begin(), weights.end(), 0);
  // Weights fall evenly to both sides, so zeros go in pairs from the ends and the number stays
  // odd.
  std::erase(weights, 0);
  return weights;
}

std::vector<int> PlanBoxPasses(Blur blur) {
  // Three times the variance, of which a box of half-width j has j (j + 1).
  int64_t missing = (int64_t{blur.radius} * blur.radius >> 8) * 3 >> 24;
  std::vector<int> halfWidths;
  // A radius of 4 starts with 48 missing. Three passes take the half-widths 3, 3 and 4, worth 12,
  // 12 and 20; two more of 1 take the last 4. Once the planned passes are used up, each further
  // box takes as much as fits.
  for (int passes = static_cast<int>(blur.passes); missing > 0 && halfWidths.size() < kMostBoxes; --passes) {
    // Shared out anew each time, so that later boxes make up for what earlier ones rounded off.
    const int64_t share = missing / std::max(passes, 1);
    int half = 0;
    while (half < kWidestBox && (half + 1) * (half + 2) <= share) ++half;
    // Rounding up may take more than is missing, which then turns negative and ends the loop.
    if (halfWidths.size() >= kFirstRoundedBox && (missing - half * (half + 1)) * 2 >= half) ++half;
    // A box of 0 is kept while passes remain, because the next share is larger. With 3 missing,
    // two boxes of 0 are followed by one of 1; the last 1 is too little for a box and is given up.
    if (half == 0 && passes < 2) break;
    halfWidths.push_back(half);
    missing -= half * (half + 1);
  }
  std::erase(halfWidths, 0);
  // IsBlurredByAxis relies on this order, and in RunBoxes the margins shrink soonest.
  std::ranges::sort(halfWidths, std::greater());
  return halfWidths;
}

int BlurReach(Blur blur) {
  return GaussianKernel(blur).reach.h;
}

Kernel GaussianKernel(Blur blur) {
  const std::vector<int> halfWidths = BoxesOf(blur);
  if (halfWidths.empty()) return ConvolutionKernel(ComputeGaussianKernel(blur.radius));
  if (!IsBlurredByAxis(halfWidths)) return MultiBoxKernel(BoxesAlong({1, 1}, halfWidths));

  // The same boxes as in squares, first along the rows and then along the columns; the reach is
  // the same in both directions.
  std::vector<LongPoint> boxes = BoxesAlong({0, 1}, halfWidths);
  std::ranges::copy(BoxesAlong({1, 0}, halfWidths), std::back_inserter(boxes));
  return MultiBoxKernel(boxes);
}

Kernel UnsharpMaskKernel(Blur blur, Sharpening sharpening) {
  const Kernel gaussian = GaussianKernel(blur);
  return {gaussian.reach, [gaussian, sharpening](const KernelBlock& block) {
            // The blurred bytes land in `block.to` and are replaced there, so the kernel must
            // leave `block.from` alone.
            gaussian.run(block);
            rows::UnsharpMaskRows(block.from, block.to, block.Size(), sharpening.percent,
                                  sharpening.threshold);
          }};
}

Kernel HighPassKernel(Blur blur) {
  constexpr uint8_t kMiddle = 128;
  // A solid area equals its blur, so whatever its value, the result is the middle.
  const Kernel gaussian = GaussianKernel(blur);
  return {gaussian.reach,
          [gaussian](const KernelBlock& block) {
            gaussian.run(block);
            rows::OffsetDifference(block.from, block.to, block.Size(), kMiddle);
          },
          [](uint8_t) { return kMiddle; }};
}

void GaussianBlur(const FilterSource& source, TPixelBuffer& destination, const LongRect& rect, Blur blur) {
  const std::vector<int> halfWidths = BoxesOf(blur);
  const LongRect area = IntersectLongRects(rect, destination.Bounds());
  if (area.IsEmpty()) return;
  if (!IsBlurredByAxis(halfWidths))
    return RunNeighbourhoodFilter(source, destination, area, GaussianKernel(blur));

  // Rows beyond the source need no blurring: they hold the edge value, or repeat the nearest row.
  const LongRect& bounds = source.buffer.Bounds();
  const int reach = SumOf(halfWidths);
  // At least one row of the source is always kept. With rows 0 to 100, an area from 120 to 130 and
  // a reach of 10, just row 99 is blurred, for the second filter to repeat.
  const PixelBufferRef across =
      NewPixelBuffer({std::clamp(area.top - reach, bounds.top, bounds.bottom - 1), area.left,
                      std::clamp(area.bottom + reach, bounds.top + 1, bounds.bottom), area.right});
  {
    const auto firstHalf = BeginProgressPart(0.5);
    RunNeighbourhoodFilter(source, *across, across->Bounds(), MultiBoxKernel(BoxesAlong({0, 1}, halfWidths)));
  }
  RunNeighbourhoodFilter({*across, source.edgeValue}, destination, area,
                         MultiBoxKernel(BoxesAlong({1, 0}, halfWidths)));
}

void UnsharpMask(const FilterSource& source, TPixelBuffer& destination, const LongRect& rect, Blur blur,
                 Sharpening sharpening) {
  if (!IsBlurredByAxis(BoxesOf(blur))) {
    return RunNeighbourhoodFilter(source, destination, rect, UnsharpMaskKernel(blur, sharpening));
  }
  // Gives a buffer of the same shape to blur into. The destination itself must wait, as it may be
  // the source that is still needed below.
  const PixelBufferRef blurred = destination.Clone();
  {
    const auto blurring = BeginProgressPart(0.9);
    GaussianBlur(source, *blurred, rect, blur);
  }
  const auto combine = [&](const KernelBlock& block) {
    LoadPlaneFromPixelBuffer(*blurred, block.area, block.to);
    rows::UnsharpMaskRows(block.from, block.to, block.Size(), sharpening.percent, sharpening.threshold);
  };
  // No shortcut for uniform pieces: where the source is solid, the blurred bytes may still vary
  // because of what lies around.
  RunNeighbourhoodFilter(source, destination, rect, {.run = combine, .ofUniform = nullptr});
}
