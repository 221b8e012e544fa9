#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/fixed_point.h"

// What cameras and other programs have noted of a photo, whatever file it came in. Each is kept as its
// standard has it.
struct PhotoDetails {
  // When, where and with what it was taken: a TIFF file without pixels, and without a thumbnail, since that
  // would go on showing what has been painted over.
  std::vector<uint8_t> exif;
  std::string xmp;
  std::vector<uint8_t> iptc;  // as it came; the document's caption says what of it holds now
  std::vector<uint8_t> colorProfile;
  // Of the photo when they were read. What the user has changed since must be changed in them, too.
  Fixed resolution = 0;
  std::string description;

  bool IsEmpty() const { return exif.empty() && xmp.empty() && iptc.empty() && colorProfile.empty(); }

  friend bool operator==(const PhotoDetails&, const PhotoDetails&) = default;
};
