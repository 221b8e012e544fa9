#pragma once

#include <functional>
#include <utility>

#include "commands/transform/quad.h"
#include "pixels/channel_set.h"
#include "pixels/image_mode.h"
#include "pixels/transform/rotate.h"

// How the pixels of a rectangle get to another place.
struct PixelMapping {
  LongRect destination;
  bool mixesPixels = true;
  // From a buffer that covers just the source into one that covers just the destination.
  std::function<void(const TPixelBuffer& from, TPixelBuffer& to, SourceSampling sampling)> transfer;
};

// By the way that loses least: moves, flips and quarter turns change no value, an upright rectangle is
// resampled, one that is only turned is rotated. The corners are convex.
PixelMapping MappingOntoQuad(const LongRect& source, const RealQuad& corners);
// About the middle of all of it, so that it finds back to its place, also from beyond the photo's edge.
PixelMapping MappingByAngle(const LongRect& source, Angle angle);

// Maps `channelCount` channels one after the other, each in a step of the progress that is open.
class ChannelMapper {
public:
  ChannelMapper(ImageMode mode, const LongRect& source, PixelMapping mapping, int channelCount)
      : mode_(mode), source_(source), mapping_(std::move(mapping)), stepCount_(channelCount) {}

  // Cut to what is not `fill`; null if that is nothing. No mask stands for one that is 255 all over.
  PixelBufferRef MapMask(const PixelBufferRef& mask, uint8_t fill);
  // Cut to `kept`. Each colour counts by its coverage.
  ChannelSet MapChannels(ChannelSet channels, const PixelBufferRef& coverage, const LongRect& kept);

private:
  PixelBufferRef Map(const TPixelBuffer& from, SourceSampling sampling, const PixelBufferRef& weights = {});

  ImageMode mode_;
  LongRect source_;
  PixelMapping mapping_;
  int stepCount_;
  int step_ = 0;
};
