/*
 * Merges an image's layers at a reduced size while reducing anew only the cells whose content has
 * changed. Merge makes a plan of the full-size channels, lists them as sources, pairs each with a
 * kept reduced copy, refreshes those copies within the area, and points the plan at them before it
 * is built. Source and copy are paired by index alone, so MatchCopies has to run on the same list
 * before Refresh, and Refresh before the plan is redirected.
 */
#include "document/view/reduced_layers.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "document/image/reduced_copy.h"
#include "document/view/rows/view_rows.h"
#include "foundation/coordinates.h"
#include "pixels/flat_buffer.h"

namespace {

// About so many pixels of a layer are checked, and reduced anew, at a time.
constexpr LongPoint kSourceCellSize = {256, 512};

// Colours count by their opacity: those under clear pixels would leave a fringe.
void ReduceCell(const PixelBufferRef& channel, const PixelBufferRef& weights, const LongRect& rect,
                int reduction, TPixelBuffer& to) {
  const LongRect cell = ReducedRect(rect, reduction);
  // The mean of equal samples is that same value whatever their weights, so neither buffer needs
  // to be loaded.
  if (const auto value = channel->GetFillValue(rect)) return to.FillRect(cell, *value);
  if (!weights || weights->GetFillValue(rect))
    return ReduceChannel(channel, rect, {reduction})->CopyToRect(to, cell);

  TFlatPixelBuffer colors(rect);
  TFlatPixelBuffer shares(rect);
  const TFlatPixelBuffer reduced(cell);
  colors.LoadFrom(*channel);
  shares.LoadFrom(*weights);
  rows::BoxReduceWeighted(colors.Pixels(), shares.Pixels(), reduced.Pixels(), rect.Size(), reduction);
  reduced.StoreInto(to);
}

}  // namespace

ChannelSet ReducedLayers::Merge(const TImageData& image, int reduction, const Region& area) {
  // The pixels and the cell grid of a copy are laid out for one bounds and one reduction, so a
  // change of either drops them all.
  if (image.Bounds() != bounds_ || reduction != reduction_) copies_.clear();
  bounds_ = image.Bounds();
  reduction_ = reduction;

  MergePlan plan = MergePlan::For(image.Layers(), bounds_, image.Layout().mode);
  const std::vector<Source> sources = SourcesOf(plan);
  MatchCopies(sources);
  Refresh(sources, area);
  plan.bounds = ReducedRect(bounds_, reduction_);
  // Each `place` points into `plan`, so the plan must not be copied or its groups resized between
  // SourcesOf and here.
  for (size_t index = 0; index < sources.size(); ++index) *sources[index].place = copies_[index].pixels;

  ChannelSet merged;
  // Only the last result is kept, which relies on merged_ building each rectangle into the same
  // set.
  for (const LongRect& rect : area.Rects()) merged = merged_.Build(plan, rect, Progress::kSilent);
  if (!image.AllVisibleLayersTransparent()) merged[kTransparencySlot] = nullptr;
  return merged;
}

std::vector<ReducedLayers::Source> ReducedLayers::SourcesOf(MergePlan& plan) {
  std::vector<Source> sources;
  const auto add = [&](PixelBufferRef& channel, const PixelBufferRef& weights) {
    if (channel) sources.push_back({&channel, channel, weights});
  };
  const auto addStep = [&](MergePlan::Step& step) {
    // Colours are weighted by the transparency of their own step; the transparency and the mask
    // are reduced as they are.
    for (const int slot : SlotsInMask(step.colors.PresenceMask())) add(step.colors[slot], step.transparency);
    add(step.transparency, nullptr);
    add(step.mask, nullptr);
  };
  for (MergePlan::Group& group : plan.groups) {
    addStep(group.base);
    std::ranges::for_each(group.clipped, addStep);
  }
  return sources;
}

// A channel that is new here is most often a clone of one that has gone, so it takes over a copy that is
// left.
void ReducedLayers::MatchCopies(const std::vector<Source>& sources) {
  std::vector<Copy> old = std::exchange(copies_, std::vector<Copy>(sources.size()));
  const auto take = [&](size_t index, auto suits) {
    const auto found = std::ranges::find_if(old, suits);
    if (copies_[index].pixels || found == old.end()) return;
    // What stays behind is an empty copy, with neither an original nor pixels, so no second source
    // can take it.
    copies_[index] = std::exchange(*found, {});
  };
  // All exact matches come first. In a single pass a new channel could take the copy that belongs
  // to a later source, and both would then be reduced anew.
  for (size_t index = 0; index < sources.size(); ++index) {
    // If a new buffer happens to lie at the address of one that is gone, the fingerprints still
    // tell which cells differ.
    take(index, [&](const Copy& copy) { return copy.original == &*sources[index].channel; });
  }
  for (size_t index = 0; index < sources.size(); ++index) {
    take(index, [](const Copy& copy) { return static_cast<bool>(copy.pixels); });
    Copy& copy = copies_[index];
    copy.original = &*sources[index].channel;
    if (copy.pixels) continue;
    copy.fingerprints.assign(size_t(CellCounts().v) * CellCounts().h, 0);
    copy.pixels = NewConstantPixelBuffer(ReducedRect(bounds_, reduction_), 8, 0);
  }
}

LongPoint ReducedLayers::CellSize() const {
  // Rounding up keeps a cell from becoming empty at large reductions. At a reduction of 3 it is 86
  // by 171 reduced pixels, made from 258 by 513 of the image.
  return ZoomLongPoint(kSourceCellSize, -reduction_, Rounding::kUp);
}

LongPoint ReducedLayers::CellCounts() const {
  const LongPoint size = ReducedRect(bounds_, reduction_).Size();
  return {DivideRounding(size.v, CellSize().v, Rounding::kUp),
          DivideRounding(size.h, CellSize().h, Rounding::kUp)};
}

void ReducedLayers::Refresh(const std::vector<Source>& sources, const Region& area) {
  const LongPoint corner = ReducedRect(bounds_, reduction_).TopLeft();
  const LongPoint size = CellSize();
  const LongPoint counts = CellCounts();
  std::vector<std::pair<int, LongRect>> cells;
  for (int number = 0; number < counts.v * counts.h; ++number) {
    // Cells are numbered row by row: with 4 in a row, number 6 is row 1, column 2.
    const LongRect cell =
        LongRect::At(corner + LongPoint{number / counts.h * size.v, number % counts.h * size.h}, size);
    // Enlarging the reduced cell gives whole blocks, so no block is split between two cells; the
    // image's edge may cut the last ones short.
    if (area.Overlaps(cell)) cells.emplace_back(number, ZoomLongRect(cell, reduction_).Intersect(bounds_));
  }

  // Each index stands for one pair of cell and source, so no two tasks write the same cell of a
  // copy or the same fingerprint. Without sources the count is 0, and the divisions by their
  // number are not reached.
  ParallelFor(static_cast<int>(cells.size() * sources.size()), Progress::kSilent, [&](int index) {
    const auto& [number, rect] = cells[index / sources.size()];
    const Source& source = sources[index % sources.size()];
    Copy& copy = copies_[index % sources.size()];
    // The rotation keeps equal fingerprints from cancelling out: if channel and weights held the
    // same pixels, a plain exclusive or would be 0 whatever they were.
    const uint64_t fingerprint = source.channel->Fingerprint(rect) ^
                                 (source.weights ? std::rotl(source.weights->Fingerprint(rect), 21) : 0);
    if (fingerprint == copy.fingerprints[number]) return;
    // If the reduction throws halfway, the old fingerprint no longer vouches for a cell that is
    // partly overwritten.
    copy.fingerprints[number] = 0;
    ReduceCell(source.channel, source.weights, rect, reduction_, *copy.pixels);
    copy.fingerprints[number] = fingerprint;
  });
}
