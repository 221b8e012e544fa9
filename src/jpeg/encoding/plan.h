#pragma once

#include <cstdint>
#include <vector>

#include "jpeg/common/frame.h"
#include "jpeg/encoder.h"
#include "jpeg/quality.h"

namespace jpeg {

// Everything about an image's file that follows from its parameters.
struct EncoderPlan {
  // Fails when a parameter is out of range.
  explicit EncoderPlan(const JPEGCompressParams& params);

  Frame frame;
  int scale16 = 0;
  bool subsampled = false;
  bool keepsFractions = false;  // colour conversion does not round to whole levels
  bool optimise = false;
  std::vector<Quantisers> quantisers;  // a component has quantisers and Huffman tables of the same number
  std::vector<Scan> scans;
  std::vector<uint8_t> directory;  // the scans after which a reader has something new to show
  int restartInterval = 0;         // a row of MCUs, or none; so the rows can be coded side by side
};

}  // namespace jpeg
