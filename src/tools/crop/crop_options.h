#pragma once

#include "commands/canvas/resize_commands.h"
#include "foundation/geometry/real_geometry.h"

class FieldExchange;

// One side of a fixed size.
struct CropLength {
  // Units are those of kMenuPixelsAndLengthUnits, from 1. All later ones are lengths on paper.
  static constexpr int kPixels = 1;
  static constexpr int kLastUnit = 6;

  bool IsOnPaper() const { return value != 0 && unit != kPixels; }
  double InPixels(double resolution) const { return FixedToReal(value) * (IsOnPaper() ? resolution : 1); }

  Fixed value = 0;  // pixels or inches; 0 is not given
  int unit = kPixels;
};

struct CropOptions {
  // Of the stored form. The oldest has no flag: any value that is given fixes the size.
  static constexpr int16_t kVersion = 11;
  static constexpr int16_t kOldestVersion = 10;
  void Exchange(FieldExchange& fields, int16_t version);

  // The given one, else the photo's.
  double ResolutionFor(const ImageSize& photo) const;
  // Width to height; 0 when the frame may have any.
  double CropRatio(const ImageSize& photo) const;
  // What becomes of a frame of that size in that photo.
  ImageSize ComputeCropOutput(RealPoint frameSize, const ImageSize& photo) const;

  CropLength width;
  CropLength height;
  Fixed resolution = 0;  // pixels per inch; 0 is not given
  DensityUnit resolutionUnit = DensityUnit::kPerInch;
  bool isFixed = false;  // else none of the others counts
};

inline constexpr double kFinestCropResolution = 9999;
