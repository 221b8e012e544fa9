#pragma once

#include <cstdint>
#include <span>
#include <vector>

class Features;

inline constexpr int kDefaultJPEGQuality = 2;
inline constexpr int kJPEGScanScripts = 3;

struct JPEGOptions {
  int quality = kDefaultJPEGQuality;  // jpeg::kLowestQuality to jpeg::kHighestQuality
  bool progressive = false;
  bool optimised = false;
  int scanScript = 1;    // 1 to kJPEGScanScripts
  bool keepFlag = true;  // stored paths are written back; never remembered

  // Not every program reads progressive files, so one is only written for who has just asked for it.
  JPEGOptions WithoutProgression() const;

  // As the image-resource block has them. Reading takes what is there and makes sense.
  void ReadBlock(std::span<const uint8_t> block);
  std::vector<uint8_t> ToBlock() const;

  friend bool operator==(const JPEGOptions&, const JPEGOptions&) = default;
};

// Those of a photo that did not come from a JPEG file.
const JPEGOptions& LastJPEGOptions();
void RememberJPEGOptions(JPEGOptions options);
// The section "JPEG", which keeps them between runs.
void InstallJPEGOptions(Features& features);
