#pragma once

#include <cstdint>
#include <functional>
#include <span>

#include "pixels/rows/plane.h"

// Scattering pixels, and noise. A direction code names one of nine pixels: 0 is the top left, 4 the pixel
// itself and 8 the bottom right. The routines that take codes read one pixel around their block.
namespace rows {

// Of equally dark pixels the middle one wins, and then a side over a corner.
void DarkestNeighbourCode(ConstPlane from, Plane codes, LongPoint size);

// Each code is replaced: by the pixel that it names, or by the darker or lighter of that and the middle one.
// Codes above 8 stay.
void CopyFromCode(ConstPlane from, Plane codes, LongPoint size);
void DarkenFromCode(ConstPlane from, Plane codes, LongPoint size);
void LightenFromCode(ConstPlane from, Plane codes, LongPoint size);

// Each row takes the codes from its own start on. So a pattern stays fixed to the image, however that is cut.
void CopyRowsAtOffsets(std::span<const uint8_t> from, std::span<const int32_t> rowStarts, Plane to,
                       LongPoint size);

// Each row takes the noise from its own start on.
void AddNoiseRows(ConstPlane from, Plane to, LongPoint size, std::span<const int16_t> noise,
                  std::span<const int32_t> rowStarts);

// Answers 16 random bits.
using RandomSource = std::function<uint16_t()>;

// Never the code of the middle.
void RandomDirectionCodes(std::span<uint8_t> codes, const RandomSource& random);
// Values within the mask, each at least `leastStep` from the one before; that must be less than half the
// mask.
void RandomWalkValues(std::span<int32_t> values, uint16_t mask, int leastStep, const RandomSource& random);
// From -amount to amount.
void UniformNoise(std::span<int16_t> values, int amount, const RandomSource& random);
// With a standard deviation of `amount`.
void GaussianNoise(std::span<int16_t> values, int amount, const RandomSource& random);

}  // namespace rows
