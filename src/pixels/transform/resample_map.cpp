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

int LengthAfterBoxes(int fromLength, int toLength, Interpolation interpolation) {
  if (toLength == 1) return 1;
  if (fromLength <= 2 * toLength) return fromLength;
  return interpolation == Interpolation::kLinear ? toLength : 2 * toLength;
}

std::vector<int32_t> BoxWidths(int64_t fromLength, int boxCount) {
  std::vector<int32_t> widths(boxCount);
  for (int i = 0; i < boxCount; ++i) {
    widths[i] = static_cast<int32_t>(fromLength * (i + 1) / boxCount - fromLength * i / boxCount);
  }
  return widths;
}

}  // namespace

ResampleMap NewResampleMap(int sourceLength, int destinationLength, Interpolation interpolation) {
  if (sourceLength == 1 || sourceLength == destinationLength || interpolation == Interpolation::kNearest) {
    return {.positions = NearestPositions(sourceLength, destinationLength)};
  }

  ResampleMap map;
  const int length = LengthAfterBoxes(sourceLength, destinationLength, interpolation);
  if (length != sourceLength) map.boxWidths = BoxWidths(sourceLength, length);
  if (length == destinationLength) return map;

  map.kernel = interpolation == Interpolation::kCubic
                   ? CubicKernelForRatio(static_cast<double>(destinationLength) / length)
                   : InterpolationKernel(interpolation);
  for (int i = 0; i < destinationLength; ++i) {
    const int32_t position = SourcePosition(i, length, destinationLength);
    map.positions.push_back(position >> 5);
    map.phases.push_back(position & (kFilterPhases - 1));
  }
  return map;
}
