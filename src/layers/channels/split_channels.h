#pragma once

#include <memory>
#include <vector>

#include "pixels/image_mode.h"
#include "pixels/pixel_buffer.h"

class Features;
class TImageDocument;

// Of copies of the channels, with the model's size, print settings and description. It has no title.
std::unique_ptr<TImageDocument> PhotoOfChannels(const TImageDocument& model, ImageMode mode,
                                                const std::vector<PixelBufferRef>& channels);

// Split makes a grey photo of each channel, and Merge one photo of several grey ones. Both close the photos
// that they have used.
void InstallSplitAndMerge(Features& features);
