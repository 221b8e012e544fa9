#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "jpeg/band.h"
#include "jpeg/decoder.h"
#include "jpeg/encoder.h"

namespace jpeg {

// A whole image in memory, one plane after the other.
struct Picture {
  Picture(int columns, int rows, int components);

  uint8_t& At(int component, int row, int column) { return samples[IndexOf(component, row, column)]; }
  const uint8_t& At(int component, int row, int column) const {
    return samples[IndexOf(component, row, column)];
  }

  // The band that begins in row `top`.
  std::vector<Tile> Tiles(int top, int tileColumns = kMaxSide);
  std::vector<ConstTile> Tiles(int top, int tileColumns = kMaxSide) const;

  std::vector<uint8_t> Interleaved() const;
  static Picture FromInterleaved(int columns, int rows, int components, std::span<const uint8_t> pixels);

  friend bool operator==(const Picture&, const Picture&) = default;

  int columns;
  int rows;
  int components;
  std::vector<uint8_t> samples;

private:
  size_t IndexOf(int component, int row, int column) const {
    return (static_cast<size_t>(component) * rows + row) * columns + column;
  }
};

// Looks and compresses like a photo: a sky, hills with sharp outlines and fine texture, a sensor's grain. The
// same arguments always give the same picture.
Picture MakePhoto(int columns, int rows, int components = 3);

// Every sample at random: the hardest thing to code.
Picture MakeNoise(int columns, int rows, int components = 3);

struct Difference {
  int largest = 0;
  double rootMeanSquare = 0;
};
Difference Compare(const Picture& a, const Picture& b);

// The pieces in which a picture goes through the codec.
struct Cut {
  int bandRows = kGoodBandRows;
  int tileColumns = kMaxSide;
};

// Size and components are the picture's.
std::vector<uint8_t> Encode(const Picture& picture, JPEGCompressParams params = {}, Cut cut = {});
Picture Decode(std::span<const uint8_t> file, Scale scale = Scale::kFull, Cut cut = {});
void DecodeInto(Decoder& decoder, Picture& picture, Cut cut = {});

}  // namespace jpeg
