#pragma once

#include <array>

#include "pixels/rows/plane.h"

// The modes that need all colours of a pixel at once. The mask carries the whole coverage; one without data
// is 255 everywhere.
namespace rows {

enum class ColorBlend {
  kHue,
  kSaturation,
  kColor,
  kLuminosity,
  // These ignore the source, whose planes may be without data.
  kDesaturate,
  kSaturate,
};

void BlendRGB(ColorBlend blend, const std::array<ConstPlane, 3>& from, const std::array<Plane, 3>& to,
              ConstPlane mask, LongPoint size);
// On the planes a and b, for hue, saturation and saturate. In Lab the other modes go channel by channel.
void BlendLabChroma(ColorBlend blend, const std::array<ConstPlane, 2>& from, const std::array<Plane, 2>& to,
                    ConstPlane mask, LongPoint size);

}  // namespace rows
