/*
 * Makes repeatable test pictures, compares them and passes them through the codec in pieces of a
 * chosen size. A picture keeps its planes one after the other in a single vector, and the tiles
 * given to the encoder or decoder are pointers into that vector. The synthetic pictures come from
 * a hash of coordinates and a seed, so they need no stored state. Encode and Decode walk the bands
 * from the top row down.
 */
#include "jpeg/testing/picture.h"

#include <tbb/parallel_for.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <stdexcept>

namespace jpeg {
namespace {

template <typename TileType, typename AnyPicture>
std::vector<TileType> TilesOf(AnyPicture& picture, int top, int tileColumns) {
  // The tiles borrow the picture's samples, so the picture must outlive them. A width of 1300 cut
  // by 512 gives tiles of 512, 512 and 276 columns; tileColumns must be above zero for the loop to
  // advance.
  std::vector<TileType> tiles;
  for (int left = 0; left < picture.columns; left += tileColumns) {
    TileType tile{.rowBytes = picture.columns, .columns = std::min(tileColumns, picture.columns - left)};
    for (int index = 0; index < picture.components; ++index)
      tile.planes[index] = &picture.At(index, top, left);
    tiles.push_back(tile);
  }
  return tiles;
}

// Evenly spread from -1 to 1.
float Random(uint32_t x, uint32_t y, uint32_t seed) {
  // Unsigned arithmetic wraps by definition, which makes the hash the same on every platform.
  uint32_t hash = x * 0x9E3779B1 + y * 0x85EBCA77 + seed * 0xC2B2AE3D;
  hash = (hash ^ hash >> 15) * 0x2C1B3C6D;
  hash = (hash ^ hash >> 13) * 0x297A2D39;
  // The upper 24 bits fit a float exactly. Scaled they run from 0 to just under 2, so the result
  // can be -1 but stays below 1.
  return static_cast<float>(hash >> 8) * 0x1p-23f - 1;
}

// Random, but smooth over 2^scale pixels.
float Blotches(int x, int y, int scale, uint32_t seed) {
  // Random values sit on the corners of a grid and are blended between them. With scale 5 the
  // cells are 32 pixels wide, so x = 40 lies in column 1, a quarter of the way to column 2.
  const int size = 1 << scale, column = x >> scale, row = y >> scale;
  const auto blend = [size](float from, float to, int at) { return from + (to - from) * (at % size) / size; };
  return blend(blend(Random(column, row, seed), Random(column + 1, row, seed), x),
               blend(Random(column, row + 1, seed), Random(column + 1, row + 1, seed), x), y);
}

struct Ground {
  float top;  // as a share of the height
  float texture;
  std::array<float, kMaxComponents> colour;
};
// Sorted from top to bottom, as GroundAt relies on. The first entry is its fallback, so the -1 is
// not compared with anything.
constexpr Ground kGrounds[] = {{-1, 0.05f, {125, 170, 225, 230}},
                               {0.30f, 0.4f, {105, 115, 140, 170}},
                               {0.48f, 1.0f, {70, 115, 55, 120}},
                               {0.75f, 1.3f, {190, 150, 75, 190}}};

const Ground& GroundAt(int x, float height) {
  // Goes from the lowest ground upwards, because a point below the last edge is below the earlier
  // ones too.
  for (int index = std::size(kGrounds) - 1; index > 0; --index) {
    // The row is fixed at 0, so an outline depends on x alone, and the index as seed gives each
    // ground its own. An edge moves by at most 0.08, too little for neighbours to cross: 0.30
    // reaches 0.38, and 0.48 comes down to 0.40.
    const float ridge = 0.07f * Blotches(x, 0, 9, index) + 0.01f * Blotches(x, 0, 5, index);
    if (height > kGrounds[index].top + ridge) return kGrounds[index];
  }
  return kGrounds[0];
}

}  // namespace

// The index just past the last plane is the number of samples. IndexOf reads the members, so
// samples must stay declared after the three sizes.
Picture::Picture(int columns, int rows, int components)
    : columns(columns), rows(rows), components(components), samples(IndexOf(components, 0, 0)) {}

std::vector<Tile> Picture::Tiles(int top, int tileColumns) {
  return TilesOf<Tile>(*this, top, tileColumns);
}

std::vector<ConstTile> Picture::Tiles(int top, int tileColumns) const {
  return TilesOf<ConstTile>(*this, top, tileColumns);
}

std::vector<uint8_t> Picture::Interleaved() const {
  std::vector<uint8_t> pixels(samples.size());
  const size_t area = IndexOf(1, 0, 0);
  for (int index = 0; index < components; ++index) {
    // Of three components, the sample of plane 1 for pixel 2 lands at 2 * 3 + 1 = 7.
    for (size_t i = 0; i < area; ++i) pixels[i * components + index] = samples[index * area + i];
  }
  return pixels;
}

Picture Picture::FromInterleaved(int columns, int rows, int components, std::span<const uint8_t> pixels) {
  Picture picture(columns, rows, components);
  if (pixels.size() != picture.samples.size()) throw std::invalid_argument("wrong number of samples");
  const size_t area = picture.IndexOf(1, 0, 0);
  for (int index = 0; index < components; ++index) {
    for (size_t i = 0; i < area; ++i) picture.samples[index * area + i] = pixels[i * components + index];
  }
  return picture;
}

Picture MakePhoto(int columns, int rows, int components) {
  Picture photo(columns, rows, components);
  // Rows may run in any order: each sample depends on its coordinates alone, and each row writes
  // its own samples.
  tbb::parallel_for(0, rows, [&](int y) {
    for (int x = 0; x < columns; ++x) {
      const Ground& ground = GroundAt(x, static_cast<float>(y) / rows);
      const float detail =
          26 * Blotches(x, y, 5, 11) + 18 * Blotches(x, y, 3, 12) + 12 * Blotches(x, y, 1, 13);
      // The light is shared by all components, while the tint below has a seed for each.
      const float light = 25 * Blotches(x, y, 8, 10) + ground.texture * detail + 3 * Random(x, y, 14);
      for (int index = 0; index < components; ++index) {
        const float tint = 14 * ground.texture * Blotches(x, y, 4, 20 + index) + 2 * Random(x, y, 30 + index);
        photo.At(index, y, x) =
            static_cast<uint8_t>(std::clamp(ground.colour[index] + light + tint, 0.f, 255.f));
      }
    }
  });
  return photo;
}

Picture MakeNoise(int columns, int rows, int components) {
  Picture noise(columns, rows, components);
  uint32_t place = 0;
  // The factor stays below 128 so that the product, at most 255.98, fits a byte.
  for (uint8_t& sample : noise.samples) sample = static_cast<uint8_t>(127.99f * (Random(++place, 0, 1) + 1));
  return noise;
}

Difference Compare(const Picture& a, const Picture& b) {
  if (a.columns != b.columns || a.rows != b.rows || a.components != b.components) {
    throw std::invalid_argument("pictures of different shapes");
  }
  Difference difference;
  double squares = 0;
  for (size_t i = 0; i < a.samples.size(); ++i) {
    const int error = std::abs(a.samples[i] - b.samples[i]);
    difference.largest = std::max(difference.largest, error);
    squares += error * error;
  }
  difference.rootMeanSquare = std::sqrt(squares / static_cast<double>(a.samples.size()));
  return difference;
}

std::vector<uint8_t> Encode(const Picture& picture, JPEGCompressParams params, Cut cut) {
  params.columns = picture.columns;
  params.rows = picture.rows;
  params.components = picture.components;
  std::vector<uint8_t> file;
  // The encoder's callback appends to `file` by reference, so `file` is declared first and read
  // after Finish.
  Encoder encoder(params, [&](auto bytes) { file.insert(file.end(), bytes.begin(), bytes.end()); });
  for (int top = 0; top < picture.rows; top += cut.bandRows) {
    encoder.WriteBand(picture.Tiles(top, cut.tileColumns), std::min(cut.bandRows, picture.rows - top));
  }
  encoder.Finish();
  return file;
}

Picture Decode(std::span<const uint8_t> file, Scale scale, Cut cut) {
  Decoder decoder(file, scale);
  Picture picture(decoder.Columns(), decoder.Rows(), decoder.GetHeader().info.components);
  DecodeInto(decoder, picture, cut);
  return picture;
}

void DecodeInto(Decoder& decoder, Picture& picture, Cut cut) {
  // The picture must already have the decoder's size and components, as Decode arranges. The last
  // band may be shorter than bandRows.
  for (int top = 0; top < picture.rows; top += cut.bandRows) {
    decoder.ReadBand(picture.Tiles(top, cut.tileColumns), std::min(cut.bandRows, picture.rows - top));
  }
}

}  // namespace jpeg
