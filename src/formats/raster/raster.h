#pragma once

#include <cstdint>
#include <limits>
#include <string>
#include <vector>

#include "document/image/image_properties.h"
#include "pixels/channel_set.h"
#include "pixels/transform/flip.h"

class TImageData;
class TImageDocument;

inline constexpr int64_t kAnyPixelCount = std::numeric_limits<int64_t>::max();

// One picture without layers or alpha channels, as PNG and BMP hold it.
struct Raster {
  // With undefined tiles. A size that no photo can have, or more than `mostPixels`, fails with
  // kErrPictureTooLarge.
  static Raster Allocate(int64_t rows, int64_t columns, ImageMode mode, int depth, int64_t mostPixels);
  // These two share their channels with the document, whose mode IsRasterMode. The first keeps what is
  // see-through, the second lays it on white.
  static Raster Merged(const TImageDocument& document);
  static Raster Flattened(const TImageDocument& document);

  LongRect Bounds() const { return channels.Bounds(); }
  int Depth() const { return channels.Depth(); }
  int CountColors() const { return ColorChannelCountForMode(mode); }
  const PixelBufferRef& Transparency() const { return channels[kTransparencySlot]; }

  // Of 8 bits, with the same bounds; 255 is opaque. Unless it is null or opaque all over, the picture becomes
  // grey or RGB of 8 bits, as a layer is.
  void SetTransparency(PixelBufferRef transparency);
  // For colours that were stored multiplied by the transparency.
  void DivideByTransparency();
  // A picture with transparency becomes the only layer of the document.
  void GiveTo(TImageDocument& document) const;

  ImageMode mode = ImageMode::kRGB;
  ChannelSet channels;  // the colours, and perhaps the transparency in its slot
  IndexedColorTable colorTable;
  Fixed resolution = kDefaultResolution;  // pixels per inch
  std::string description;
  // These two only for a file, since nobody expects them on the clipboard.
  PhotoDetails details;
  std::vector<PNGText> texts;
};

// Whether the merged image is all that there is to the layers.
bool IsOnePicture(const TImageData& image);

// Shows progress, and Escape cancels.
void TurnUpright(ChannelSet& channels, Flips flips);

constexpr bool IsRasterMode(ImageMode mode) {
  return mode == ImageMode::kBitmap || mode == ImageMode::kGreyscale || mode == ImageMode::kIndexed ||
         mode == ImageMode::kRGB;
}

constexpr bool IsAllGrey(const IndexedColorTable& table) {
  return table.red == table.green && table.red == table.blue;
}

// A whole number of pixels per inch comes back as it was; one that no photo can have as the default.
uint32_t ToPixelsPerMeter(Fixed pixelsPerInch);
Fixed FromPixelsPerMeter(uint32_t pixelsPerMeter);
