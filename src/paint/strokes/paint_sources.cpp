/*
 * Builds the functions that painters ask for the channels to lay on. Some have their channels
 * ready and ignore the rectangle; others merge or filter just what is asked for. They can be
 * nested: MovedSource and FilteredSource take another source and ask it for the matching area. The
 * functions keep their buffers, so repeated calls during a stroke share them.
 */
#include "paint/strokes/paint_sources.h"

#include <utility>

#include "document/image/image_data.h"
#include "document/view/image_view.h"
#include "paint/strokes/patch.h"
#include "pixels/parallel.h"
#include "pixels/tile_iterator.h"

namespace {

// Works in patches of its own, so that several tiles can be filtered at the same time. The source
// patch is larger than the tile, as the kernel also reads the pixels around it.
void FilterTile(const ChannelSet& from, const ChannelSet& to, const LongRect& tile, const Kernel& kernel) {
  const LongRect around = SourceRectFor(tile, kernel);
  Patch source(to.PresenceMask(), around.Size());
  source.Load(from, around.TopLeft());
  Patch result(to.PresenceMask(), tile.Size());
  for (const int slot : SlotsInMask(to.PresenceMask())) {
    RunNeighbourhoodFilter({source[slot], around, std::nullopt}, result[slot], tile, kernel);
  }
  result.Store(to, tile.TopLeft());
}

}  // namespace

ChannelValues ValuesOfTargets(const TImageView& view, uint8_t (*valueOf)(const TImageView& view, int slot)) {
  // Slots that are no target stay 0.
  ChannelValues values = {};
  for (const int slot : SlotsInMask(view.TargetChannels())) values[slot] = valueOf(view, slot);
  return values;
}

std::vector<int> ColorSlotsOf(const ChannelSet& channels) {
  return SlotsInMask(channels.PresenceMask() & ~ChannelMaskBit(kTransparencySlot));
}

ChannelSet ChannelsFor(const StrokeCanvas& canvas, ChannelSet channels, ChannelMask layerColors) {
  const ChannelMask colors = canvas.live.PresenceMask() & ~ChannelMaskBit(kTransparencySlot);
  // If a layer has three colours and only one is painted, two are left over and the transparency
  // is dropped.
  channels.KeepMasked(colors | ((layerColors & ~colors) == 0 ? ChannelMaskBit(kTransparencySlot) : 0));
  return channels;
}

PaintSource FixedSource(ChannelSet channels) {
  return [channels = std::move(channels)](const LongRect&) { return channels; };
}

// The planes are filled completely at once, so later calls cost nothing.
PaintSource ColorSource(const StrokeCanvas& canvas, const ChannelValues& color) {
  ChannelSet channels;
  for (const int slot : ColorSlotsOf(canvas.live)) {
    channels[slot] = NewChannelBufferLike(canvas.Tiles().Grid().rect, canvas.Tiles());
    channels[slot]->Fill(color[slot]);
  }
  return FixedSource(channels);
}

PaintSource ImageSource(const StrokeCanvas& canvas, const TImageData& image, int layer) {
  // A clone keeps the stroke from picking up its own paint, and lets the target layer be set
  // without touching the image's own.
  const ImageDataRef frozen = image.Clone();
  if (layer != kMergedLayer && !frozen->HasNoLayers()) frozen->SetTargetLayer(layer);
  return [canvas, frozen, layer](const LongRect& rect) {
    // A moved source can ask for places outside the image; nothing is merged for those.
    const LongRect inside = IntersectLongRects(rect, frozen->Bounds());
    const bool merges = layer == kMergedLayer && !inside.IsEmpty();
    return ChannelsFor(canvas, merges ? frozen->GetMergedChannels(inside) : frozen->GetChannels(),
                       frozen->LayerChannelMask());
  };
}

// With an offset of 10 columns, a request from column 100 reads the source from column 90, and the
// answer is moved 10 to the right.
PaintSource MovedSource(PaintSource source, LongPoint offset) {
  return [source = std::move(source), offset](const LongRect& rect) {
    return source(rect - offset).MovedBy(offset);
  };
}

PaintSource FilteredSource(const StrokeCanvas& canvas, PaintSource source, Kernel kernel) {
  // The transparency is filtered even if the canvas does not paint it.
  const ChannelMask slots = canvas.live.PresenceMask() | ChannelMaskBit(kTransparencySlot);
  const ChannelSet filtered = ChannelSet::AllocateLike(slots, canvas.bounds, canvas.live);
  return [filtered, source = std::move(source), kernel = std::move(kernel)](const LongRect& rect) {
    // One buffer can speak for all: FilterTile stores every slot of a tile together, so a tile
    // defined here is defined in the others.
    const TPixelBuffer& first = *filtered.FirstPresent();
    const LongRect wanted = first.AlignRectToTiles(rect);
    std::vector<LongRect> missing;
    for (const LongRect& tile : TTileIterator(first, wanted)) {
      if (!first.IsTileDefined(tile.TopLeft())) missing.push_back(tile);
    }
    if (missing.empty()) return filtered;

    // Reaches past the wanted tiles by as much as the kernel reads.
    const ChannelSet from = source(SourceRectFor(wanted, kernel));
    ForEachPieceInParallel(missing, Progress::kSilent,
                           [&](const LongRect& tile) { FilterTile(from, filtered, tile, kernel); });
    return filtered;
  };
}
