/*
 * Builds the Kernel values that the engine runs: how far a filter reads, a closure that makes one
 * block, and what a flat area turns into. The closures hold copies of their settings and take
 * their scratch planes inside each run, so blocks share no memory through them. The pixel
 * arithmetic is left to the row routines, apart from the mosaic, whose cells are laid out here.
 */
#include "pixels/neighbourhood/kernels.h"

#include <algorithm>
#include <cstdlib>

#include "pixels/neighbourhood/rows/blur_rows.h"
#include "pixels/neighbourhood/rows/direction_rows.h"
#include "pixels/neighbourhood/rows/rank_rows.h"
#include "pixels/rows/blend_rows.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/scratch_plane.h"

namespace {

constexpr LongPoint kNextPixel{1, 1};

// The blend comes last, since it mixes the original back into what the kernel left in `to`: a
// blurred 111 over an original 100 with an entry of 160 ends at 104. The kernel may reach one
// pixel at most and must keep flat areas as they are.
Kernel UnlessEdge(const Kernel& kernel, const MapTable& table) {
  return {kNextPixel, [kernel, table](const KernelBlock& block) {
            const ScratchPlane edges(block.Size());
            rows::EdgeMagnitude(block.from, edges.Samples(), block.Size(), table);
            kernel.run(block);
            rows::BlendRowsMasked(block.from, block.to, edges.Samples(), block.Size());
          }};
}

void MosaicAtOrigin(const KernelBlock& block, LongPoint cellSize, LongPoint origin, const LongRect& bounds) {
  if (!bounds.ContainsRect(block.area)) rows::CopyRows(block.from, block.to, block.Size());
  const LongRect area = IntersectLongRects(block.area, bounds) - block.area.TopLeft();
  if (area.IsEmpty()) return;

  // The second remainder handles an `at` that lies before `start`: for -1, with cells of 3 from 0,
  // -1 % 3 is -1, which becomes 2, so the cell starts at -3.
  const auto cellStart = [](int at, int start, int size) { return at - ((at - start) % size + size) % size; };
  const LongPoint grid = origin - block.area.TopLeft();
  for (int top = cellStart(area.top, grid.v, cellSize.v); top < area.bottom; top += cellSize.v) {
    for (int left = cellStart(area.left, grid.h, cellSize.h); left < area.right; left += cellSize.h) {
      const LongRect cell = LongRect::At({top, left}, cellSize).Intersect(bounds - block.area.TopLeft());
      const int64_t count = int64_t{cell.Height()} * cell.Width();
      // Counts the whole cell within the bounds, even what lies outside this block, so that blocks
      // sharing a cell fill their parts alike.
      const int64_t mean = (rows::SumRows(block.from.From(cell.TopLeft()), cell.Size()) + count / 2) / count;
      const LongRect part = cell.Intersect(area);
      rows::FillRows(block.to.From(part.TopLeft()), part.Size(), static_cast<uint8_t>(mean));
    }
  }
}

}  // namespace

Kernel MedianKernel(int radius) {
  return {{radius, radius}, [radius](const KernelBlock& block) {
            rows::MedianSquare(block.from, block.to, block.Size(), radius);
          }};
}

Kernel MaxMinKernel(int radius, Extreme extreme) {
  const auto routine = extreme == Extreme::kMaximum ? rows::MaximumOfSquare : rows::MinimumOfSquare;
  return {{radius, radius}, [radius, routine](const KernelBlock& block) {
            routine(block.from, block.to, block.Size(), radius);
          }};
}

Kernel MotionBlurKernel(int length, Orientation along) {
  LongPoint box{1, 1};
  box.Coordinate(along) = std::abs(length) + 1;
  // A length of 3 gives a box of 4 and a reach of 2, so a pixel averages from 2 before it to 1
  // after it.
  const LongPoint reach{box.v / 2, box.h / 2};
  return {reach, [box, reach](const KernelBlock& block) {
            rows::BoxMean(block.from.From(-reach), block.to, block.Size(), box);
          }};
}

Kernel MosaicKernel(LongPoint cellSize, LongPoint origin, const LongRect& bounds) {
  // A cell that touches the block with a single pixel sticks out by its size less one.
  return {cellSize - kNextPixel,
          [=](const KernelBlock& block) { MosaicAtOrigin(block, cellSize, origin, bounds); }};
}

Kernel Kernel3x3(void (*routine)(ConstPlane from, Plane to, LongPoint size)) {
  return {kNextPixel, [routine](const KernelBlock& block) { routine(block.from, block.to, block.Size()); }};
}

Kernel EdgeMagnitudeKernel(const MapTable& table) {
  // Equal pixels have an edge of strength 0, hence the entry at 0 for flat areas.
  return {
      kNextPixel,
      [table](const KernelBlock& block) { rows::EdgeMagnitude(block.from, block.to, block.Size(), table); },
      [flat = table[0]](uint8_t) { return flat; }};
}

Kernel ContourKernel(const rows::Contours& contours) {
  return {kNextPixel,
          [contours](const KernelBlock& block) {
            rows::ContourLines(block.from, block.to, block.Size(), contours);
          },
          [contours](uint8_t) { return contours.background; }};
}

Kernel CustomKernel(const rows::CustomWeights& weights) {
  LongPoint reach;
  for (const auto& tap : weights.taps) {
    reach = {std::max(reach.v, std::abs(tap.at.v)), std::max(reach.h, std::abs(tap.at.h))};
  }
  // The weights need not keep a flat value, so the identity must not stand as the uniform result.
  return {reach,
          [weights](const KernelBlock& block) {
            rows::WeighNeighbours(block.from, block.to, block.Size(), weights);
          },
          nullptr};
}

Kernel SmoothUnlessEdgeKernel(const MapTable& table) {
  return UnlessEdge(Kernel3x3(rows::Blur3x3Weighted), table);
}

Kernel SharpenUnlessEdgeKernel(const MapTable& table) {
  return UnlessEdge(Kernel3x3(rows::SharpenCross), table);
}

Kernel SmoothestNeighbourKernel() {
  return {kNextPixel + kNextPixel, [](const KernelBlock& block) {
            const ScratchPlane around(block.Size(), kNextPixel);
            const LongPoint widerSize = block.Size() + kNextPixel + kNextPixel;
            // The codes must be in `to` before the means overwrite the deviations in the same
            // scratch. Both cover one pixel more on each side, because a code may name a pixel
            // outside the block, and those read one further still, hence the reach of 2.
            rows::LocalDeviation(block.from.From(-kNextPixel), around.WithMargin(), widerSize);
            rows::DarkestNeighbourCode(around.Samples(), block.to, block.Size());
            rows::Mean3x3(block.from.From(-kNextPixel), around.WithMargin(), widerSize);
            rows::CopyFromCode(around.Samples(), block.to, block.Size());
          }};
}
