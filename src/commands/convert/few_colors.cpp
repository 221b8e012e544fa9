/*
 * Reduces RGB to an indexed image and greys to single bits, working through bands of 64 rows.
 * ConvertToIndexed first settles the palette, for which the adaptive kind reads all the pixels
 * once, and then runs the function chosen by IndexFinder over the bands in a second pass. Error
 * diffusion keeps its state from band to band, so bands have to be handled one after another and
 * by the same object.
 */
#include "commands/convert/few_colors.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <optional>

#include "commands/convert/color_block.h"
#include "core/failure.h"
#include "foundation/progress/progress.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/bit_rows.h"
#include "pixels/tile_iterator.h"

namespace {

constexpr int kBandRows = 64;

using BandWork = std::function<void(ColorBlock& band, const LongRect& rect)>;

// From the top down, as error diffusion needs it.
void ForEachColorBand(const ChannelSet& rgb, const BandWork& work) {
  ForEachPieceInOrder(BandsOf(*rgb[0], kBandRows), [&](const LongRect& rect) {
    ColorBlock band(rgb, 3, rect);
    work(band, rect);
  });
}

// The cube of six levels, where the pattern expects it, amid greys.
rows::ColorTables StandardPalette() {
  constexpr int kCubeStart = 10, kLevels = 6, kCubeSize = kLevels * kLevels * kLevels, kStep = 51;
  constexpr int kGreys = 256 - kCubeSize;
  rows::ColorTables palette;
  for (int index = 0, greys = 0; index < 256; ++index) {
    // The cube takes indexes 10 to 225, and the 40 greys fill 0 to 9 and 226 to 255. Index 17 is
    // cell 7, with levels 0, 1, 1, and so the colour 0, 51, 51. Greys count on across the gap:
    // index 9 is 9 * 255 / 39 = 58, and index 226 is 65.
    const int cell = index - kCubeStart;
    const bool isGrey = cell < 0 || cell >= kCubeSize;
    const int grey = isGrey ? greys++ * 255 / (kGreys - 1) : 0;
    const int levels[] = {cell / (kLevels * kLevels), cell / kLevels % kLevels, cell % kLevels};
    for (int slot = 0; slot < 3; ++slot) palette[slot][index] = uint8_t(isGrey ? grey : levels[slot] * kStep);
  }
  return palette;
}

struct ChosenPalette {
  rows::ColorTables colors;
  // Present only if the image's own colours all fit; then no colour has to be approximated.
  std::optional<rows::ExactPalette> exact = {};
};

ChosenPalette AdaptPalette(const ChannelSet& rgb, int colorCount) {
  const auto part = BeginProgressPart(0.3);
  rows::ExactPalette exact;
  bool fits = true;
  const auto counts = std::make_unique<rows::ColorHistogram>();
  ForEachColorBand(rgb, [&](ColorBlock& band, const LongRect&) {
    // Once a band brings too many colours, exact collecting stops for good.
    if (fits) {
      const std::optional<int> found = exact.CollectExactColors(band.ConstColors(), band.Size());
      fits = found && *found <= colorCount;
    }
    // Counted even while the exact colours still fit, because a later band can end that, and the
    // earlier bands are not read again.
    rows::AccumulateColorHistogram(band.ConstColors(), {}, band.Size(), 1, *counts);
  });
  if (fits) return {exact.WriteExactPalette(), exact};
  return {rows::BuildAdaptivePalette(*counts, colorCount)};
}

ChosenPalette ChoosePalette(const ChannelSet& rgb, const IndexedOptions& options) {
  switch (options.palette) {
    case PaletteKind::kStandard: return {StandardPalette()};
    case PaletteKind::kGiven: return {{options.given.red, options.given.green, options.given.blue}};
    case PaletteKind::kAdaptive: break;
  }
  // Indexes have 8 bits, so a request for 300 colours gives 256; one for 1 gives 2.
  return AdaptPalette(rgb, std::clamp(options.colorCount, 2, 256));
}

// Leaves the indexes in the band's spare plane.
BandWork IndexFinder(const ChosenPalette& palette, const IndexedOptions& options, int columns) {
  // Comes before the dither options: with exact colours there is no error to spread.
  if (palette.exact) {
    return [exact = *palette.exact](ColorBlock& band, const LongRect&) {
      exact.MapToExactPalette(band.ConstColors(), band.Spare(), band.Size());
    };
  }
  if (options.dither == DitherKind::kDiffusion) {
    // The function owns the diffusion and changes it with each call, hence mutable. A fresh copy
    // for each band would lose the errors handed down from the rows above.
    return [diffusion = rows::PaletteDiffusion(columns, palette.colors)](ColorBlock& band,
                                                                         const LongRect&) mutable {
      diffusion.DiffuseToPalette(band.ConstColors(), band.Spare(), band.Size().v);
    };
  }
  // The pattern function takes no palette and works only with the standard one. With another
  // palette the request falls through to the nearest colour.
  if (options.dither == DitherKind::kPattern && options.palette == PaletteKind::kStandard) {
    return [](ColorBlock& band, const LongRect& rect) {
      // The position in the image keeps the pattern continuous across bands.
      rows::PlanesToDisplayIndex(band.ConstColors(), band.Spare(), band.Size(), rect.TopLeft());
    };
  }
  return [inverse = rows::BuildInverseColorTable(palette.colors)](ColorBlock& band, const LongRect&) {
    rows::MapThroughInverseTable(band.ConstColors(), band.Spare(), band.Size(), inverse);
  };
}

}  // namespace

IndexedImage ConvertToIndexed(const ChannelSet& rgb, const IndexedOptions& options) {
  const ChosenPalette palette = ChoosePalette(rgb, options);
  const BandWork findIndexes = IndexFinder(palette, options, rgb.Bounds().Width());
  const PixelBufferRef indexes = NewPixelBuffer(rgb.Bounds());
  const auto rest = BeginProgressPart(1);
  ForEachColorBand(rgb, [&](ColorBlock& band, const LongRect& rect) {
    findIndexes(band, rect);
    StorePlaneInPixelBuffer(*indexes, rect, band.Spare());
  });
  return {indexes, {palette.colors[0], palette.colors[1], palette.colors[2]}};
}

PixelBufferRef ConvertToBitmap(const TPixelBuffer& grey, const BitmapOptions& options) {
  // Checked before any work, since the screen method reads these thresholds.
  if (options.method == BitmapMethod::kScreen && !options.screen.thresholds.data) FailProgramError();
  const PixelBufferRef bitmap = NewPixelBuffer(grey.Bounds(), 1);
  // Stands outside the loop so that its errors pass from one band to the next; the other methods
  // leave it unused.
  rows::BitmapDiffusion diffusion(grey.Bounds().Width(), rows::StandardNoise());
  ForEachPieceInOrder(BandsOf(grey, kBandRows), [&](const LongRect& rect) {
    TFlatPixelBuffer greys(rect);
    TFlatPixelBuffer bits(rect, 1);
    greys.LoadFrom(grey);
    bits.Fill(0);
    const ConstPlane from = greys.Pixels();
    const BitPlane to = bits.Bits();
    switch (options.method) {
      case BitmapMethod::kThreshold: rows::ThresholdBytesToBits(from, to, rect.Size()); break;
      case BitmapMethod::kPattern: rows::GrayToBitmapPattern(from, to, rect.Size(), rect.TopLeft()); break;
      case BitmapMethod::kDiffusion: diffusion.GrayToBitmapDiffusion(from, to, rect.Height()); break;
      case BitmapMethod::kScreen:
        rows::GrayToBitmapScreen(from, to, rect.Size(), options.screen, rect.TopLeft());
        break;
    }
    bits.StoreInto(*bitmap);
  });
  return bitmap;
}
