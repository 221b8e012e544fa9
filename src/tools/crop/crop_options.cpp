/*
 * Stores the sizes a crop may be fixed to and works out the pixels and density that a frame ends
 * up with. One list of fields serves both reading and writing. ResolutionFor supplies the density
 * with which CropRatio and ComputeCropOutput turn lengths on paper into pixels.
 */
#include "tools/crop/crop_options.h"

#include <algorithm>
#include <cmath>

#include "foundation/preferences/field_exchange.h"
#include "framework/controls/unit_field.h"
#include "pixels/image_limits.h"

void CropOptions::Exchange(FieldExchange& fields, int16_t version) {
  for (CropLength* side : {&width, &height}) {
    fields.Long(side->value, 0, IntToFixed(kMaxImageSide));
    fields.Short(side->unit, CropLength::kPixels, CropLength::kLastUnit);
  }
  fields.Long(resolution, 0, RoundToFixed(kFinestCropResolution));
  fields.Short(resolutionUnit, DensityUnit::kPerInch, DensityUnit::kPerCentimeter);
  // The flag comes last, so the oldest form can end before it and have it derived from the values.
  if (version > kOldestVersion) return fields.Boolean(isFixed);
  isFixed = width.value != 0 || height.value != 0 || resolution != 0;
}

double CropOptions::ResolutionFor(const ImageSize& photo) const {
  return FixedToReal(resolution != 0 ? resolution : photo.resolution);
}

double CropOptions::CropRatio(const ImageSize& photo) const {
  if (!isFixed || width.value == 0 || height.value == 0) return 0;
  return width.InPixels(ResolutionFor(photo)) / height.InPixels(ResolutionFor(photo));
}

ImageSize CropOptions::ComputeCropOutput(RealPoint frameSize, const ImageSize& photo) const {
  const auto whole = [](RealPoint size) {
    return LongRect{1, 1, kMaxImageSide, kMaxImageSide}.Pin(Round(size));
  };
  if (!isFixed) return {whole(frameSize), photo.resolution, photo.resolutionUnit};

  // A size that is given on paper alone keeps the frame's pixels.
  double perInch = ResolutionFor(photo);
  const auto isInPixels = [](CropLength side) { return side.value != 0 && !side.IsOnPaper(); };
  if (resolution == 0 && !isInPixels(width) && !isInPixels(height) &&
      (width.value != 0 || height.value != 0)) {
    const LongPoint pixels = Round(frameSize);
    // With both sides on paper, the frame's longer side sets the density: 600 pixels over 6 inches
    // give 100 per inch, and a height of 3 inches then gives 300 pixels.
    const bool byWidth = height.value == 0 || (width.value != 0 && pixels.h >= pixels.v);
    perInch = byWidth ? pixels.h / FixedToReal(width.value) : pixels.v / FixedToReal(height.value);
  }
  // At these limits the pixels give way: 50 of them over 100 inches would be 0.5 per inch, so 1 is
  // used and the width becomes 100.
  perInch = std::clamp(perInch, 1.0, kFinestCropResolution);

  RealPoint size = {height.InPixels(perInch), width.InPixels(perInch)};
  if (size == RealPoint{}) size = frameSize;
  // A width of 300 pixels alone, on a frame 600 wide and 400 high, gives a height of 200.
  if (size.v == 0) size.v = size.h * frameSize.v / frameSize.h;
  if (size.h == 0) size.h = size.v * frameSize.h / frameSize.v;
  return {whole(size), RoundToFixed(perInch), resolution != 0 ? resolutionUnit : photo.resolutionUnit};
}
