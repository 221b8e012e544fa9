#include "graphics/colors/lab.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

using Triple = std::array<double, 3>;
using Matrix = std::array<Triple, 3>;

// Between linear sRGB and XYZ, adapted to D50.
constexpr Matrix kRGBToXYZ = {{{0.4360747, 0.3850649, 0.1430804},
                               {0.2225045, 0.7168786, 0.0606169},
                               {0.0139322, 0.0971045, 0.7141733}}};
constexpr Matrix kXYZToRGB = {{{3.1338561, -1.6168667, -0.4906146},
                               {-0.9787684, 1.9161415, 0.0334540},
                               {0.0719453, -0.2289914, 1.4052427}}};
constexpr Triple kWhite = {0.96422, 1.0, 0.82521};

// Below this, the cube root of the lightness curve gives way to a straight line.
constexpr double kKnee = 6.0 / 29;

Triple Multiply(const Matrix& matrix, const Triple& values) {
  Triple result{};
  for (size_t row = 0; row < 3; ++row) {
    for (size_t column = 0; column < 3; ++column) result[row] += matrix[row][column] * values[column];
  }
  return result;
}

double ToLinear(uint16_t component) {
  const double value = component / 65535.0;
  return value <= 0.04045 ? value / 12.92 : std::pow((value + 0.055) / 1.055, 2.4);
}

double Compress(double share) {
  return share > kKnee * kKnee * kKnee ? std::cbrt(share) : share / (3 * kKnee * kKnee) + 4.0 / 29;
}

double Expand(double value) {
  return value > kKnee ? value * value * value : 3 * kKnee * kKnee * (value - 4.0 / 29);
}

}  // namespace

LabColor ConvertRGBToLab(RGB16Color color) {
  const Triple xyz = Multiply(kRGBToXYZ, {ToLinear(color.red), ToLinear(color.green), ToLinear(color.blue)});
  const double x = Compress(xyz[0] / kWhite[0]);
  const double y = Compress(xyz[1] / kWhite[1]);
  const double z = Compress(xyz[2] / kWhite[2]);
  return {116 * y - 16, 500 * (x - y), 200 * (y - z)};
}

std::array<double, 3> ConvertLabToLight(LabColor color) {
  const double y = (color.lightness + 16) / 116;
  return Multiply(kXYZToRGB, {kWhite[0] * Expand(y + color.a / 500), kWhite[1] * Expand(y),
                              kWhite[2] * Expand(y - color.b / 200)});
}

uint16_t ComponentOfLight(double light) {
  const double value = light <= 0.0031308 ? light * 12.92 : 1.055 * std::pow(light, 1 / 2.4) - 0.055;
  return static_cast<uint16_t>(std::lround(std::clamp(value, 0.0, 1.0) * 65535));
}

RGB16Color ConvertLabToRGB(LabColor color) {
  const Triple light = ConvertLabToLight(color);
  return {ComponentOfLight(light[0]), ComponentOfLight(light[1]), ComponentOfLight(light[2])};
}
