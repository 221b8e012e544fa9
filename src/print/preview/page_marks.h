#pragma once

#include <vector>

#include "core/geometry.h"

struct ImageProperties;
enum class ImageMode : int16_t;

// A sketch of something that Page Set-up puts around the image.
struct PageMark {
  enum class Kind { kLine, kTarget, kDot, kBar };

  Kind kind;
  LongRect rect;

  friend bool operator==(const PageMark&, const PageMark&) = default;
};

// Whether a bar below the image stands for its description.
bool HasDescriptionMark(const ImageProperties& properties);
// `image` and the marks are in the preview's pixels.
std::vector<PageMark> PageMarksAround(const LongRect& image, const ImageProperties& properties,
                                      ImageMode mode);
