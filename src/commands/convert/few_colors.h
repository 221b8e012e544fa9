#pragma once

#include "document/image/image_properties.h"
#include "pixels/channel_set.h"
#include "pixels/rows/dither_rows.h"

// From 8-bit channels to an indexed image or a bitmap. Both fill the open progress step, and Escape cancels.

enum class PaletteKind { kStandard = 1, kGiven, kAdaptive };
enum class DitherKind { kNone, kPattern, kDiffusion };

struct IndexedOptions {
  // An adaptive palette is exact, and nothing is dithered, where it has room for all colours of the image.
  PaletteKind palette = PaletteKind::kAdaptive;
  // The pattern goes with the standard palette only; any other gets none.
  DitherKind dither = DitherKind::kDiffusion;
  int colorCount = 256;  // of an adaptive palette, with white and black
  IndexedColorTable given = {};
};

struct IndexedImage {
  PixelBufferRef indexes;
  IndexedColorTable table;
};

IndexedImage ConvertToIndexed(const ChannelSet& rgb, const IndexedOptions& options);

enum class BitmapMethod { kThreshold = 1, kPattern, kDiffusion, kScreen };

struct BitmapOptions {
  BitmapMethod method = BitmapMethod::kDiffusion;
  rows::HalftoneCell screen = {};  // its thresholds must be there until the conversion is done
};

PixelBufferRef ConvertToBitmap(const TPixelBuffer& grey, const BitmapOptions& options);
