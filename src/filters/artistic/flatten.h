#pragma once

#include "filters/base/field.h"

// Makes even patches with sharp borders: each pixel takes the mean of the calmest squares around it.
Colors Flatten(const Colors& colors, int radius);

inline int FlattenRadius(double pixels) {
  return std::max(int(std::lround(pixels)), 1);
}

constexpr int32_t FlattenReach(int radius) {
  return 2 * radius;
}

inline Color Saturated(const Color& color, float factor) {
  return MapColor(
      color, [factor, light = Luminosity(color)](float part) { return light + factor * (part - light); });
}

// Per pixel; it reaches one.
inline float SlopeDown(const Field& field, LongPoint at) {
  return (field[{at.v + 1, at.h}] - field[{at.v - 1, at.h}]) / 2;
}

inline float SlopeAcross(const Field& field, LongPoint at) {
  return (field[{at.v, at.h + 1}] - field[{at.v, at.h - 1}]) / 2;
}
