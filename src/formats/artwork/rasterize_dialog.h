#pragma once

#include "document/image/image_size.h"
#include "foundation/geometry/real_geometry.h"
#include "pixels/image_mode.h"

class Features;

// How a drawing is to become a photo.
struct RasterizeChoice {
  ImageSize size;
  ImageMode mode = ImageMode::kRGB;
  bool isSmooth = true;

  friend bool operator==(const RasterizeChoice&, const RasterizeChoice&) = default;
};

// For a page of that height and width in points. Starts from the last choice; cancelling is a silent failure.
RasterizeChoice AskHowToRasterize(RealPoint page);

void InstallRasterizeDialog(Features& features);
