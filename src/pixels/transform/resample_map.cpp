#include "pixels/transform/resample_map.h"

#include <algorithm>

#include "pixels/transform/kernels.h"

namespace {

using rows::kFilterPhases;

// Where the middle of a new pixel lies, in 32nds of a pixel from the middle of the first old one.
int32_t SourcePosition(int index, int fromLength, int toLength) {
  constexpr int kHalfPixel = kFilterPhases / 2;
  const int64_t scaled = int64_t{fromLength} * (2 * index + 1) * kHalfPixel;
  return static_cast<int32_t>((scaled + toLength / 2) / toLength) - kHalfPixel;
}

std::vector<int32_t> NearestPositions(int fromLength, int toLength) {
  std::vector<int32_t> positions(toLength);
  for (int i = 0; i < toLength; ++i) {
    const int32_t nearest = (SourcePosition(i, fromLength, toLength) + kFilterPhases / 2) / kFilterPhases;
    positions[i] = std::min(nearest, fromLength - 1);
  }
  return positions;
}

// Of nearly one width, straight to the new length.
std::vector<int32_t> BoxWidths(int64_t fromLength, int boxCount) {
  std::vector<int32_t> widths(boxCount);
  for (int i = 0; i < boxCount; ++i) {
    widths[i] = static_cast<int32_t>(fromLength * (i + 1) / boxCount - fromLength * i / boxCount);
  }
  return widths;
}

// All of one width but the last: boxes of 1 and 2 pixels in turn would beat with fine patterns.
std::vector<int32_t> EqualBoxes(int32_t fromLength, int32_t width) {
  std::vector<int32_t> widths(fromLength / width, width);
  if (fromLength % width != 0) widths.push_back(fromLength % width);
  return widths;
}

}  // namespace

ResampleMap NewResampleMap(int sourceLength, int destinationLength, Interpolation interpolation) {
  if (sourceLength == 1 || sourceLength == destinationLength || interpolation == Interpolation::kNearest) {
    return {.positions = NearestPositions(sourceLength, destinationLength)};
  }

  ResampleMap map;
  const bool reducesMuch = sourceLength > 2 * destinationLength;
  if (destinationLength == 1 || (reducesMuch && interpolation == Interpolation::kLinear)) {
    map.boxWidths = BoxWidths(sourceLength, destinationLength);
    return map;
  }

  const int boxWidth = reducesMuch ? sourceLength / (2 * destinationLength) : 1;
  if (boxWidth > 1) map.boxWidths = EqualBoxes(sourceLength, boxWidth);
  const int wholeLength = destinationLength * boxWidth;  // where each box counts as a pixel
  map.kernel = interpolation == Interpolation::kCubic
                   ? CubicKernelForRatio(static_cast<double>(wholeLength) / sourceLength)
                   : InterpolationKernel(interpolation);
  for (int i = 0; i < destinationLength; ++i) {
    const int32_t position = SourcePosition(i, sourceLength, wholeLength);
    map.positions.push_back(position >> 5);
    map.phases.push_back(position & (kFilterPhases - 1));
  }
  return map;
}
