#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "jpeg/band.h"
#include "jpeg/header.h"

namespace jpeg {

struct JPEGCompressParams {
  int quality = 2;         // kLowestQuality to kHighestQuality
  uint16_t densityH = 72;  // pixels per inch
  uint16_t densityV = 72;
  int columns = 0;
  int rows = 0;
  int components = 3;  // 1 grey, 3 RGB, 4 CMYK
  // CMYK as it is, which every program reads. Else it is packed better, in a way that only PostScript
  // understands.
  bool plainInks = false;
  CodingMode codingMode = CodingMode::kBaseline;
  bool optimise = false;          // make Huffman tables for this image; a progressive one always gets them
  int scanScript = 1;             // 1 to 4, for progressive coding
  std::vector<Segment> segments;  // written in this order behind the JFIF segment
};

// Encodes one image from top to bottom. The bytes do not depend on the bands, the tiles or the cores.
class Encoder {
public:
  // Every band but the last has a multiple of this many rows.
  static constexpr int kRowMultiple = 16;

  // Fails with kErrBadParameter when something in `params` is out of range.
  Encoder(const JPEGCompressParams& params, ByteSink sink, Poll poll = {});
  ~Encoder();

  // Is done with `tiles` when it returns.
  void WriteBand(std::span<const ConstTile> tiles, int rows);

  // Writes the rest, which is nearly all where the tables depend on the image; polls meanwhile. Fails when
  // rows are missing.
  void Finish();

private:
  class Pipeline;
  std::unique_ptr<Pipeline> pipeline_;
};

}  // namespace jpeg
