/*
 * Turns a sample of an image into lookup tables and then rates pixels by them. The constructor
 * chooses the channels, counts their values over the sample in parallel and makes a table from
 * each histogram; ApplyTile reads the same channels again and looks their values up. The channels
 * must be chosen before counting, because TestPlanes and CountSample read the chosen lists. After
 * construction nothing changes, which is what lets ApplyTile run on several threads.
 */
#include "pixels/masks/color_range.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <numeric>

#include "core/fixed_point.h"
#include "foundation/progress/progress.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/coverage_rows.h"
#include "pixels/rows/scratch_plane.h"
#include "pixels/tile_iterator.h"

namespace {

using rows::Histogram;
using rows::kFullySimilar;

constexpr int kBlackSlot = 3;
constexpr int kValueRamp = 256;
// Differences are halved to fit a byte.
constexpr int kDifferenceRamp = 129;

// A channel may be smaller than the piece. Filling with 0 gives counting and rating the same
// values past its edge.
ScratchPlane LoadedPiece(const TPixelBuffer& channel, const LongRect& piece) {
  ScratchPlane plane(piece.Size());
  LoadPlaneFromPixelBuffer(channel, piece, plane.Samples(), OutsideMode::Fill(0));
  return plane;
}

int64_t TotalOf(const Histogram& counts) {
  return std::reduce(counts.begin(), counts.end());
}

// Finds the lowest and highest value left after trimming, widens that range by the tolerance and
// gives everything within it full similarity. With an empty histogram every value is similar, so a
// channel without a sample excludes nothing.
MapTable RangeTable(const Histogram& counts, const ColorTolerance& tolerance, int levels, int ramp) {
  MapTable table;
  table.fill(kFullySimilar);
  const int64_t total = TotalOf(counts);
  if (total == 0) return table;

  // Staying below the total guarantees that both searches stop within the table. With 15 pixels
  // and 10 percent, 1.5 is cut to 1 pixel at each end.
  const int64_t ignored =
      std::min(total - 1, total * ((tolerance.trimPercent * kFixedOne + 50) / 100) / kFixedOne);
  int low = 0;
  // A value is dropped while the count up to and including it is within the ignored share. With
  // nothing ignored, this still skips the empty levels.
  for (int64_t sum = counts[low]; sum <= ignored;) sum += counts[++low];
  int high = 255;
  for (int64_t sum = counts[high]; sum <= ignored;) sum += counts[--high];

  // A width of 1 makes a hard edge: distance 0 is fully similar and distance 1 not at all. With a
  // ramp of 256, a distance of 20 leaves 236/256 of full similarity.
  const int width = tolerance.isSoft ? ramp : 1;
  for (int value = 0; value < 256; ++value) {
    const int distance = std::max({low - levels - value, value - high - levels, 0});
    table[value] = static_cast<uint8_t>(std::max(width - distance, 0) * kFullySimilar / width);
  }
  return table;
}

rows::SimilarityTables RangeTables(const rows::ColorHistograms& counts, const ColorTolerance& tolerance) {
  rows::SimilarityTables tables;
  for (int i = 0; i < 3; ++i) {
    tables[i] = RangeTable(counts[i], tolerance, tolerance.levels, kValueRamp);
    // The differences are halved, so their tolerance is too: 20 levels in a channel become 10
    // here.
    tables[3 + i] = RangeTable(counts[3 + i], tolerance, tolerance.levels / 2, kDifferenceRamp);
  }
  return tables;
}

// For a sample that has colour: whatever can be seen at all.
MapTable VisibleTable() {
  MapTable table;
  table.fill(kFullySimilar);
  // Opacity 0 alone is ruled out; even an opacity of 1 counts as visible.
  table[0] = 0;
  return table;
}

MapTable ClearTable(const ColorTolerance& tolerance) {
  // The braces set entry 0 and leave the others 0, so without softness just fully clear pixels
  // match.
  MapTable table{kFullySimilar};
  for (int opacity = 1; tolerance.isSoft && opacity < 256; ++opacity) table[opacity] = (255 - opacity) / 2;
  return table;
}

// Calls count(piece, its mask) on all cores, for the pixels of the sample that the opacity does not hide.
void ForEachPieceOfSample(const SampleArea& sample, const TPixelBuffer* opacity, const auto& count) {
  // There is nothing to count, and the histograms of the caller stay 0.
  if (sample.rect.IsEmpty()) return;
  // The channels need not cover the sample, so it is cut by a grid of its own.
  const TTileIterator pieces(*NewPixelBuffer(sample.rect), sample.rect);
  ForEachPieceInParallel(pieces, Progress::kShown, [&](const LongRect& piece) {
    if (!sample.mask && !opacity) return count(piece, rows::CountedPixels{});
    // Whichever of the two exists serves as the mask; if both do, the opacity is multiplied in
    // below.
    const ScratchPlane mask = LoadedPiece(sample.mask ? *sample.mask : *opacity, piece);
    if (sample.mask && opacity) {
      rows::MultiplyMasks(mask.Samples(), LoadedPiece(*opacity, piece).Samples(), mask.Samples(),
                          piece.Size(), {});
    }
    // The threshold applies to the product, so a selected pixel that is nearly transparent can
    // drop out.
    count(piece, rows::CountedPixels{mask.Samples(), sample.threshold});
  });
}

void AddCounts(const Histogram& from, Histogram& to) {
  std::ranges::transform(from, to, to.begin(), std::plus());
}

// True if less than a quarter of the sample can be seen: 24 visible pixels of 100 make it clear,
// 25 do not. An empty sample gives 0 < 0 and is not clear.
bool IsMostlyClear(const TPixelBuffer& opacity, const SampleArea& sample) {
  std::atomic<int64_t> all = 0;
  std::atomic<int64_t> clear = 0;
  // No opacity is passed, since the hidden pixels are the ones to be counted.
  ForEachPieceOfSample(sample, nullptr, [&](const LongRect& piece, rows::CountedPixels counted) {
    Histogram counts{};
    rows::AccumulateHistogram(LoadedPiece(opacity, piece).Samples(), piece.Size(), counted, counts);
    all += TotalOf(counts);
    clear += counts[0];
  });
  return 4 * (all - clear) < all;
}

}  // namespace

// The extras are numbered like extras_, not by slot. Each comes from a slot of its own, so
// kChannelSlots is enough.
struct TColorRange::Histograms {
  rows::ColorHistograms colors{};
  std::array<Histogram, kChannelSlots> extras{};
};

// A piece of the colour channels, darkened by the key.
class TColorRange::TestPlanes {
public:
  TestPlanes(const TColorRange& range, const LongRect& piece) {
    for (const PixelBufferRef& channel : range.colors_) {
      // The views point at pixels owned by memory_, so a ScratchPlane must keep its block when the
      // growing vector moves it.
      planes_.push_back(memory_.emplace_back(LoadedPiece(*channel, piece)).Samples());
    }
    if (!range.key_) return;
    const ScratchPlane key = LoadedPiece(*range.key_, piece);
    // Ink 100 under key 255 and ink 255 under key 100 both become 100, so they compare as the same
    // colour.
    for (const ScratchPlane& plane : memory_) {
      rows::MultiplyMasks(plane.Samples(), key.Samples(), plane.Samples(), piece.Size(), {});
    }
  }

  std::span<const ConstPlane> Planes() const { return planes_; }

private:
  std::vector<ScratchPlane> memory_;
  std::vector<ConstPlane> planes_;
};

TColorRange::TColorRange(const SampledImage& image, const SampleArea& sample,
                         const ColorTolerance& tolerance) {
  const ChannelSet channels = image.channels.Clone();
  // Pixels beyond the image would read as 0 and distort the histograms.
  const SampleArea inside{IntersectLongRects(sample.rect, image.bounds), sample.mask, sample.threshold};
  const ChannelMask colorSlots = ChannelMaskOfFirst(ColorChannelCountForMode(image.mode));
  const ChannelMask opacitySlot = ChannelMaskBit(kTransparencySlot);
  const PixelBufferRef opacity =
      image.tested & (colorSlots | opacitySlot) ? channels[kTransparencySlot] : nullptr;

  bool isClear = false;
  if (opacity) {
    const auto looking = BeginProgressPart(0.2);
    isClear = IsMostlyClear(*opacity, inside);
  }
  // Channels that do not exist are dropped. The transparency gets a table of its own at the end,
  // and the colours under a clear sample mean nothing.
  const ChannelMask tested =
      image.tested & channels.PresenceMask() & ~opacitySlot & ~(isClear ? colorSlots : 0);
  ChooseChannels(channels, tested, image.mode);

  // For a clear sample the opacity must not hide pixels, or the extra channels would lose most of
  // their sample.
  const Histograms counts = CountSample(inside, isClear ? nullptr : opacity.Get());
  tables_ = RangeTables(counts.colors, tolerance);
  // Indexes close in number need not be close in colour, so the table made from their numbers is
  // replaced.
  if (image.mode == ImageMode::kIndexed && IsChannelInMask(0, tested)) {
    BuildIndexTable(counts.colors[0], image.colorTable, tolerance);
  }
  for (size_t i = 0; i < extras_.size(); ++i) {
    extras_[i].table = RangeTable(counts.extras[i], tolerance, tolerance.levels, kValueRamp);
  }
  // Added after the loops that count and make tables, so its own table is not overwritten by one
  // from a histogram.
  if (opacity) extras_.push_back({opacity, isClear ? ClearTable(tolerance) : VisibleTable()});
}

void TColorRange::ChooseChannels(const ChannelSet& channels, ChannelMask tested, ImageMode mode) {
  // Black becomes the key if some other ink is tested as well. Tested without them, it is an
  // ordinary channel.
  if (mode == ImageMode::kCMYK && FirstChannelInMask(tested) < kBlackSlot &&
      IsChannelInMask(kBlackSlot, tested)) {
    key_ = channels[kBlackSlot];
    tested &= ~ChannelMaskBit(kBlackSlot);
  }
  // Once black is the key, CMYK has three inks left to judge together. Modes with fewer than three
  // colour channels take one, and the remaining slots are judged singly.
  const size_t together = ColorChannelCountForMode(mode) >= 3 ? 3 : 1;
  for (const int slot : SlotsInMask(tested)) {
    if (colors_.size() < together) {
      colors_.push_back(channels[slot]);
    } else {
      extras_.push_back({channels[slot]});
    }
  }
}

TColorRange::Histograms TColorRange::CountSample(const SampleArea& sample,
                                                 const TPixelBuffer* opacity) const {
  Histograms all;
  std::mutex adding;
  ForEachPieceOfSample(sample, opacity, [&](const LongRect& piece, rows::CountedPixels counted) {
    // Each piece counts into histograms of its own, so the lock is held just while they are added
    // up.
    Histograms counts;
    rows::AccumulateColorHistograms(TestPlanes(*this, piece).Planes(), piece.Size(), counted, counts.colors);
    for (size_t i = 0; i < extras_.size(); ++i) {
      rows::AccumulateHistogram(LoadedPiece(*extras_[i].channel, piece).Samples(), piece.Size(), counted,
                                counts.extras[i]);
    }
    const std::lock_guard lock(adding);
    for (size_t i = 0; i < all.colors.size(); ++i) AddCounts(counts.colors[i], all.colors[i]);
    for (size_t i = 0; i < extras_.size(); ++i) AddCounts(counts.extras[i], all.extras[i]);
  });
  return all;
}

// Treats the colour table as an image of one row and 256 columns, weighted by how often the sample
// uses each index. The rating of column i becomes entry i of the first table, so ApplyTile can
// look up an index directly.
void TColorRange::BuildIndexTable(const Histogram& indexes, const std::array<MapTable, 3>& colors,
                                  const ColorTolerance& tolerance) {
  rows::ColorHistograms counts{};
  for (int index = 0; index < 256; ++index) {
    const auto features = rows::ColorFeatures(colors[0][index], colors[1][index], colors[2][index]);
    // Different indexes with the same colour add to the same counts and so get the same
    // similarity.
    for (size_t i = 0; i < features.size(); ++i) counts[i][features[i]] += indexes[index];
  }
  const ConstPlane planes[] = {{colors[0].data()}, {colors[1].data()}, {colors[2].data()}};
  rows::ApplySimilarity(planes, {tables_[0].data()}, {1, 256}, RangeTables(counts, tolerance));
}

void TColorRange::ApplyTile(const LongRect& piece, Plane to) const {
  // This defines the piece, so it must come before the extra channels are applied to it. Without
  // colour planes, the extras alone decide.
  rows::ApplySimilarity(TestPlanes(*this, piece).Planes(), to, piece.Size(), tables_);
  for (const ExtraChannel& extra : extras_) {
    rows::ApplyChannelTable(LoadedPiece(*extra.channel, piece).Samples(), to, piece.Size(), extra.table);
  }
}
