#pragma once

#include <memory>

#include "commands/base/image_command.h"
#include "compositing/blend_settings.h"
#include "core/geometry.h"

class Features;

struct BucketSettings {
  int tolerance = 32;
  bool antiAlias = true;
  bool usesPattern = false;  // without a pattern it is the foreground colour all the same
  bool samplesMerged = false;
};

// Fills what looks like that pixel and is connected to it. Beside the image it cancels silently.
std::unique_ptr<TImageCommand> NewBucketFillCommand(TImageView& view, LongPoint pixel,
                                                    const BucketSettings& settings, ToolBlendState blend);

void InstallBucket(Features& features);
