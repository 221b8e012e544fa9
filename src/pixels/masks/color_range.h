#pragma once

#include <optional>
#include <vector>

#include "pixels/channel_set.h"
#include "pixels/masks/rows/similarity_rows.h"

// The 8-bit channels whose colours are compared: the target layer's, or the merged image's.
struct SampledImage {
  ImageMode mode = ImageMode::kRGB;
  LongRect bounds;
  // They are 0 where they do not reach. A transparency among them is tested whenever a colour channel is.
  ChannelSet channels;
  ChannelMask tested = 0;
  // For indexed colour: the reds, the greens and the blues.
  std::array<MapTable, 3> colorTable{};
};

// The pixels of a rectangle; with a mask, only those where it is above the threshold.
struct SampleArea {
  LongRect rect;
  PixelBufferRef mask;
  uint8_t threshold = 0;
};

struct ColorTolerance {
  int levels = 0;
  // The share of the sample that is ignored at each end of every histogram.
  int trimPercent = 0;
  // Similarity falls off beyond the range, and not at once.
  bool isSoft = false;
};

// How similar each pixel of an image is to a sample of it, from 0 to rows::kFullySimilar.
class TColorRange {
public:
  // Reads the sample, and Escape cancels. Later changes to the channels do not show.
  TColorRange(const SampledImage& image, const SampleArea& sample, const ColorTolerance& tolerance);

  // For any thread. `to` points at the top left of the piece, which should be no larger than a tile or two.
  void ApplyTile(const LongRect& piece, Plane to) const;

private:
  struct ExtraChannel {
    PixelBufferRef channel;
    MapTable table{};
  };
  struct Histograms;
  class TestPlanes;

  void ChooseChannels(const ChannelSet& channels, ChannelMask tested, ImageMode mode);
  Histograms CountSample(const SampleArea& sample, const TPixelBuffer* opacity) const;
  void BuildIndexTable(const rows::Histogram& indexes, const std::array<MapTable, 3>& colors,
                       const ColorTolerance& tolerance);

  // Up to three channels that are judged together, and the black of CMYK that darkens them.
  std::vector<PixelBufferRef> colors_;
  PixelBufferRef key_;
  rows::SimilarityTables tables_{};
  // Each is judged by itself.
  std::vector<ExtraChannel> extras_;
};
