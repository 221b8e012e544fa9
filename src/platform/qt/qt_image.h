#pragma once

#include <QImage>

#include "platform/image.h"

namespace platform {

// A view of the same memory, with the image's ratio. It must not outlive the image or its next Resize;
// QImage::copy() makes one that may. Painting on the view changes the image.
QImage ViewAsQImage(const Image& image);
// The same for an image that has no transparent pixels: Qt copies such a view to the screen faster.
QImage ViewAsOpaqueQImage(const Image& image);

}  // namespace platform
