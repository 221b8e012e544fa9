// Races the row routines that dominate against twins that look every product up in a table, on a tile that
// stays in the cache. Then blends 100 megapixels on all cores, where memory is the limit, beside a copy that
// moves the same bytes. The last line gives two ratios of speeds, so more is better: the masked normal
// blend to its twin, and the large blend to the copy.

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <memory>
#include <string>
#include <vector>

#include "pixels/parallel.h"
#include "pixels/rows/blend_rows.h"
#include "pixels/rows/convert_rows.h"
#include "pixels/rows/display_rows.h"
#include "pixels/rows/resample_rows.h"
#include "pixels/rows/tone_tables.h"
#include "pixels/store/virtual_memory.h"
#include "pixels/testing/test_pixels.h"
#include "pixels/tile_iterator.h"
#include "pixels/tile_lock.h"
#include "testing/best_times.h"

namespace {

constexpr int kSide = 256;
constexpr int kPixels = kSide * kSide;
constexpr LongPoint kSize{kSide, kSide};
// A job covers 256 * 65536 pixels, about 16.8 million, which gives all cores something to share.
constexpr int kTilesPerJob = 256;
constexpr int kTaps = 4;
constexpr uint32_t kBackground = OpaquePixel(200, 150, 100);
constexpr rows::Checkerboard kBoard{{}, 8, OpaquePixel(255, 255, 255), OpaquePixel(204, 204, 204)};

struct Tables {
  Tables() {
    for (int a = 0; a < 256; ++a) {
      // Adding 127 rounds to the nearest: 3 * 128 / 255 is 1.51 and gives 2.
      for (int b = 0; b < 256; ++b) product[a][b] = static_cast<uint8_t>((a * b + 127) / 255);
    }
    for (int phase = 0; phase < rows::kFilterPhases; ++phase) {
      // The phase cancels out, so the four weights add up to 16384 at every phase and a flat area
      // keeps its value.
      const int phaseWeights[] = {-1024, 17408 - 512 * phase, 1024 + 512 * phase, -1024};
      for (int tap = 0; tap < kTaps; ++tap) {
        weights[phase * kTaps + tap] = static_cast<int16_t>(phaseWeights[tap]);
        // The factor 4 raises the sum of the weights to 65536, to be taken off by a shift of 16.
        // The half for rounding goes into the first tap only, so that it is added once per pixel.
        for (int v = 0; v < 256; ++v)
          taps[tap][phase][v] = 4 * v * phaseWeights[tap] + (tap == 0 ? 0x8000 : 0);
      }
    }
    for (int i = 0; i < kSide; ++i) {
      // Positions begin one whole pixel in, because the first tap reads the pixel before `starts`.
      // The last tap reads two after it, so a larger step than 29 must still keep starts[255] + 2
      // below kSide.
      const int position = rows::kFilterPhases + i * 29;
      starts[i] = position / rows::kFilterPhases;
      phases[i] = position % rows::kFilterPhases;
    }
    for (int i = 0; i < 3 * 4096; ++i) {
      // The low 12 bits of `i` are three cube coordinates of 4 bits, and the bits above choose the
      // cube. The largest value is 12287 / 50 = 245, so it fits a byte.
      cmyk.cubes[i >> 12][i >> 8 & 15][i >> 4 & 15][i & 15] = static_cast<uint8_t>(i / 50);
    }
    for (int i = 0; i < 256; ++i) {
      cmyk.black[i] = static_cast<uint8_t>(i);
      // Cells stop at 14 so that cell + 1 is still a node of the cube. 255 therefore becomes cell
      // 14 with a fraction of 17 * 15 = 255, which is all of node 15; 100 becomes cell 5 with a
      // fraction of 225.
      cubeCell[i] = static_cast<uint8_t>(std::min(i / 17, 14));
      cubeFraction[i] = static_cast<uint8_t>((i - 17 * cubeCell[i]) * 15);
    }
  }

  uint8_t product[256][256];
  int32_t taps[kTaps][rows::kFilterPhases][256];
  int16_t weights[rows::kFilterPhases * kTaps];
  int32_t starts[kSide];
  uint8_t phases[kSide];
  rows::CMYKDisplayTable cmyk;
  MapTable cubeCell;
  MapTable cubeFraction;
};
const Tables kTables;

// Smooth like a photo, so that the twins' branches are as easy to predict as they would be in use.
struct Tile {
  Tile() {
    for (int i = 0; i < kPixels; ++i) {
      for (int plane = 0; plane < 4; ++plane) {
        // Row and column each drive a slow wave, and the values stay within 8 to 248. The mask in
        // plane 3 thus never reaches 0 or 255.
        const double wave = std::sin(i / kSide / 40.0 + plane) * std::cos(i % kSide / 50.0 + 2 * plane);
        planes[plane][i] = static_cast<uint8_t>(128 + 120 * wave);
      }
      original[i] = PackPixel(planes[3][i], planes[0][i], planes[1][i], planes[2][i]);
    }
  }

  Plane At(int plane) { return {planes[plane].data(), kSide}; }
  // For work in place, which would otherwise meet its own results.
  Plane FreshOut() { return {(out = planes[1]).data(), kSide}; }
  // Restores the pixels from `original` on every call. Twins and row routines that work in place
  // both pay for this copy, so it does not favour either.
  PixelPlane FreshPixels() { return {(pixels = original).data(), kSide}; }

  // For the blends, plane 0 is the source, plane 1 the destination before blending and plane 3 the
  // mask. No job writes to the planes, so a tile can serve one job after another.
  std::array<std::array<uint8_t, kPixels>, 4> planes;
  std::array<uint8_t, kPixels> out;
  std::array<uint32_t, kPixels> original;
  std::array<uint32_t, kPixels> pixels;
};

// Both factors must lie in 0 to 255, since they index the table directly.
int Times(int a, int b) {
  return kTables.product[a][b];
}

// The table has no negative factors, so the direction is settled by a branch. From 200 toward 100
// with a share of 128 gives 200 - 50 = 150; a share of 0 gives `from` and 255 gives `target`.
int Toward(int from, int target, int share) {
  return target >= from ? from + Times(share, target - from) : from - Times(share, from - target);
}

// Inlined into each twin, so that the formula becomes part of the loop instead of a call per
// pixel.
[[gnu::always_inline]] inline void BlendByTable(Tile& tile, auto formula) {
  uint8_t* out = tile.FreshOut().data;
  for (int i = 0; i < kPixels; ++i) {
    if (const int mask = tile.planes[3][i]) out[i] = formula(tile.planes[0][i], out[i], mask);
  }
}

ROW_ROUTINE void NormalTwin(Tile& tile) {
  BlendByTable(tile, [](int s, int d, int m) { return m == 255 ? s : Toward(d, s, m); });
}

ROW_ROUTINE void MultiplyTwin(Tile& tile) {
  // Times(s, d) is never above `d`, so the difference stays a valid index.
  BlendByTable(tile, [](int s, int d, int m) { return d - Times(m, d - Times(s, d)); });
}

ROW_ROUTINE void ScreenTwin(Tile& tile) {
  BlendByTable(tile, [](int s, int d, int m) { return d + Times(m, Times(s, 255 - d)); });
}

ROW_ROUTINE void OverlayTwin(Tile& tile) {
  BlendByTable(tile, [](int s, int d, int m) {
    // Doubling happens on the side of 128 where the result is at most 254, which keeps the index
    // inside the table.
    return Toward(d, d < 128 ? Times(s, 2 * d) : 255 - Times(255 - s, 2 * (255 - d)), m);
  });
}

[[gnu::always_inline]] inline void CompositeByTable(Tile& tile, auto backgroundAt) {
  uint32_t* pixels = tile.FreshPixels().data;
  for (int i = 0; i < kPixels; ++i) {
    // The scratch lane is the share of the pixel itself: 255 keeps the pixel and 0 shows the
    // background alone.
    const auto part = [pixel = pixels[i], background = backgroundAt(i)](Lane lane) {
      return Toward(LaneOf(pixel, lane), LaneOf(background, lane), 255 - LaneOf(pixel, Lane::kScratch));
    };
    pixels[i] = OpaquePixel(part(Lane::kRed), part(Lane::kGreen), part(Lane::kBlue));
  }
}

ROW_ROUTINE void OverColorTwin(Tile& tile) {
  CompositeByTable(tile, [](int) { return kBackground; });
}

ROW_ROUTINE void OverCheckerTwin(Tile& tile) {
  // The low 8 bits of `i` are the column, as a row has 256 pixels. With squares of 8 the test
  // compares bit 3 of row and column: column 8 of row 0 takes the second colour, column 8 of row 8
  // the first again. This needs a square size that is a power of two.
  CompositeByTable(tile,
                   [](int i) { return (i / kSide ^ i) & kBoard.squareSize ? kBoard.second : kBoard.first; });
}

// No table here, but one loop for all steps.
ROW_ROUTINE void InterleaveTwin(Tile& tile) {
  int step = 1;
  // Hides from the compiler that the step is 1, so it cannot build the loop for adjacent samples
  // only.
  benchmark::DoNotOptimize(step);
  for (int i = 0; i < kPixels; ++i) {
    tile.pixels[i] =
        OpaquePixel(tile.planes[0][i * step], tile.planes[1][i * step], tile.planes[2][i * step]);
  }
}

// `step` is the distance between neighbouring samples: 1 along a row, kSide down a column.
[[gnu::always_inline]] inline uint8_t FilterByTable(const uint8_t* line, int step, int position) {
  int sum = 0;
  for (int tap = 0; tap < kTaps; ++tap) {
    sum += kTables.taps[tap][kTables.phases[position]][line[(kTables.starts[position] - 1 + tap) * step]];
  }
  // The outer weights are negative, so sums can leave the range of a byte. At phase 0, a lone 255
  // under the second tap comes to 271 and is cut to 255.
  return static_cast<uint8_t>(std::clamp(sum >> 16, 0, 255));
}

ROW_ROUTINE void TapsAcrossTwin(Tile& tile) {
  for (int v = 0; v < kSide; ++v) {
    for (int h = 0; h < kSide; ++h) tile.out[v * kSide + h] = FilterByTable(tile.At(0).Row(v), 1, h);
  }
}

ROW_ROUTINE void TapsDownTwin(Tile& tile) {
  for (int v = 0; v < kSide; ++v) {
    // Each column begins at &planes[0][h] and `v` picks the position, so the output is still
    // filled row by row.
    for (int h = 0; h < kSide; ++h) tile.out[v * kSide + h] = FilterByTable(&tile.planes[0][h], kSide, v);
  }
}

ROW_ROUTINE void GrayTwin(Tile& tile) {
  for (int i = 0; i < kPixels; ++i) {
    tile.out[i] = rows::Luminosity(tile.planes[0][i], tile.planes[1][i], tile.planes[2][i]);
  }
}

ROW_ROUTINE void CMYKTwin(Tile& tile) {
  uint32_t* pixels = tile.FreshPixels().data;
  for (int i = 0; i < kPixels; ++i) {
    const uint32_t inks = pixels[i];
    // Blends the values at two neighbouring nodes along one axis. Nested three deep below, it
    // reads 8 nodes of a cube for each colour.
    const auto between = [inks](Lane lane, auto valueAt) {
      const int cell = kTables.cubeCell[LaneOf(inks, lane)];
      return Toward(valueAt(cell), valueAt(cell + 1), kTables.cubeFraction[LaneOf(inks, lane)]);
    };
    const auto part = [&](int cube) {
      const int value = between(Lane::kScratch, [&](int c) {
        return between(Lane::kRed, [&](int m) {
          return between(Lane::kGreen, [&](int y) { return int{kTables.cmyk.cubes[cube][c][m][y]}; });
        });
      });
      // The blue lane carries the black ink, which scales the result of the cube.
      return Times(value, kTables.cmyk.black[LaneOf(inks, Lane::kBlue)]);
    };
    pixels[i] = OpaquePixel(part(0), part(1), part(2));
  }
}

// A template turns each mode into a plain function of a tile, the form that Family stores.
template <rows::Blend kBlend>
void BlendTile(Tile& tile) {
  rows::BlendRows(kBlend,
                  {.size = kSize, .source = tile.At(0), .destination = tile.FreshOut(), .mask = tile.At(3)});
}

template <auto kResample>
void FilterTile(Tile& tile) {
  // `out` needs no fresh copy here, because the filter reads plane 0 and writes elsewhere.
  kResample(tile.At(0), {tile.out.data(), kSide}, kSide, {kTables.starts, kTables.phases}, {kTables.weights});
}

struct Family {
  std::string name;
  void (*twin)(Tile&);
  void (*ours)(Tile&);
};

// The names are the start of the job names. The last line of output spells out "masked-normal"
// again, so rename it in both places.
const Family kFamilies[] = {
    {"masked-normal", NormalTwin, BlendTile<rows::Blend::kNormal>},
    {"masked-multiply", MultiplyTwin, BlendTile<rows::Blend::kMultiply>},
    {"masked-screen", ScreenTwin, BlendTile<rows::Blend::kScreen>},
    {"masked-overlay", OverlayTwin, BlendTile<rows::Blend::kOverlay>},
    {"over-colour", OverColorTwin,
     [](Tile& t) { rows::CompositeOverColor(t.FreshPixels(), kSize, kBackground); }},
    {"over-checker", OverCheckerTwin,
     [](Tile& t) { rows::CompositeOverChecker(t.FreshPixels(), kSize, kBoard); }},
    {"interleave", InterleaveTwin,
     [](Tile& t) {
       rows::PlanesToXRGB(t.At(0), t.At(1), t.At(2), {t.pixels.data(), kSide}, kSize);
     }},
    {"4-taps-across", TapsAcrossTwin, FilterTile<rows::FilterResampleHorizontal>},
    {"4-taps-down", TapsDownTwin, FilterTile<rows::FilterResampleVertical>},
    {"rgb-to-gray", GrayTwin,
     [](Tile& t) {
       rows::PlanesToGray({t.At(0), t.At(1), t.At(2)}, {t.out.data(), kSide}, kSize);
     }},
    {"cmyk-to-rgb", CMYKTwin, [](Tile& t) { rows::CMYKToXRGB(t.FreshPixels(), kSize, kTables.cmyk); }},
};

void RegisterOnTiles(const std::string& name, Cores cores, void (*work)(Tile&)) {
  RegisterJob(name, cores, [work] {
    ParallelFor(kTilesPerJob, Progress::kSilent, [work](int) {
      // Each thread builds one tile on first use and keeps it for later jobs, so cores never write
      // to the same tile. It lives on the heap because it takes over 800 KB.
      thread_local const auto tile = std::make_unique<Tile>();
      work(*tile);
      // Makes the compiler treat the results as read, so it cannot drop the work.
      benchmark::ClobberMemory();
    });
  });
}

// work(source, mask, destination, size) on every tile.
template <typename Work>
void RegisterOnImage(const std::string& name, const std::array<PixelBufferRef, 3>& image, Work work) {
  // The image is captured by reference and the job runs later, so the array must live until the
  // benchmarks have finished.
  RegisterJob(name, Cores::kAll, [&image, work] {
    // The pieces follow the tiles of the first buffer. They fit the other two only because all
    // three have the same bounds and depth.
    ForEachPieceInParallel(TTileIterator(*image[0], image[0]->Bounds()), Progress::kSilent,
                           [&](const LongRect& piece) {
                             const TTileReadLock source(*image[0], piece.TopLeft());
                             const TTileReadLock mask(*image[1], piece.TopLeft());
                             const TTileWriteLock destination(*image[2], piece.TopLeft());
                             work(source.Pixels(), mask.Pixels(), destination.Pixels(), piece.Size());
                           });
  });
}

void CopyWholeTile(ConstPlane from, Plane to, LongPoint size) {
  // Copies whole rows as they lie in the tile, which requires the same row step on both sides and
  // a piece that starts at the left edge of its tile.
  std::memcpy(to.data, from.data, size.v * from.rowStep);
  // "image/copy" writes twice to the same place; without this the first copy could be dropped as
  // overwritten.
  benchmark::ClobberMemory();
}

}  // namespace

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  for (const Family& family : kFamilies) {
    RegisterOnTiles(family.name + "/table", Cores::kOne, family.twin);
    RegisterOnTiles(family.name + "/one-core", Cores::kOne, family.ours);
    RegisterOnTiles(family.name + "/all-cores", Cores::kAll, family.ours);
  }

  VirtualMemorySettings roomy = ConfiguredVirtualMemory();
  // 1 GiB holds the three images of 100 million bytes each in memory. It has to be set before the
  // first of them is made.
  roomy.budget = int64_t{1} << 30;
  InitVirtualMemory(roomy);
  constexpr LongRect kImage{0, 0, 10000, 10000};
  const std::array image{NewBufferOf(kImage, Noise(1)), NewBufferOf(kImage, Noise(2)),
                         NewBufferOf(kImage, Noise(3))};
  RegisterOnImage("image/blend", image, [](ConstPlane source, ConstPlane mask, Plane to, LongPoint size) {
    rows::BlendRowsMasked(source, to, mask, size);
  });
  // Moves both inputs of the blend, one after the other, into the one destination.
  RegisterOnImage("image/copy", image, [](ConstPlane source, ConstPlane mask, Plane to, LongPoint size) {
    CopyWholeTile(source, to, size);
    CopyWholeTile(mask, to, size);
  });
  RegisterOnImage(
      "image/copy-without-mask", image,
      [](ConstPlane source, ConstPlane, Plane to, LongPoint size) { CopyWholeTile(source, to, size); });

  BestTimes times;
  benchmark::RunSpecifiedBenchmarks(&times);
  const auto rate = [&](const std::string& job, double pixels) {
    // Pixels per millisecond divided by 1000 are megapixels per second: 100 million pixels in 50
    // ms are 2000. Jobs are looked up by name, so the names here must match those registered.
    return pixels / times.Milliseconds(job) / 1000;
  };

  std::printf("\n%-16s %9s %9s %9s %17s\n", "megapixels/s", "table", "one core", "all cores",
              "one core / table");
  for (const Family& family : kFamilies) {
    const auto of = [&](const char* contestant) {
      return rate(family.name + contestant, kPixels * kTilesPerJob);
    };
    std::printf("%-16s %9.0f %9.0f %9.0f %17.1f\n", family.name.c_str(), of("/table"), of("/one-core"),
                of("/all-cores"), of("/one-core") / of("/table"));
  }
  const double imagePixels = double{kImage.Height()} * kImage.Width();
  std::printf("\n100 megapixels on all cores, megapixels/s\n");
  for (const char* job : {"image/blend", "image/copy", "image/copy-without-mask"}) {
    std::printf("%-24s %9.0f\n", job, rate(job, imagePixels));
  }
  // The contestant's time is the divisor, since less time means more speed: 40 ms for the table
  // against 5 ms gives 8.00.
  std::printf("blend %.2f copy %.2f\n",
              times.Milliseconds("masked-normal/table") / times.Milliseconds("masked-normal/one-core"),
              times.Milliseconds("image/copy") / times.Milliseconds("image/blend"));
}
