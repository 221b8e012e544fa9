/*
 * Paints strokes by way of a coverage plane that lasts as long as the painter. Paint finds the
 * tiles under the new dabs, asks once for the source, and then in parallel adds the dabs to the
 * coverage and composites each tile anew from its state at the press. TMixingPainter reuses all
 * this: it overrides BuildUp to keep a plane for each colour channel too, and offers those planes
 * as the source.
 */
#include "paint/strokes/coverage_painter.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "pixels/parallel.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/rows/scratch_plane.h"
#include "pixels/tile_iterator.h"
#include "pixels/tile_lock.h"

namespace {

constexpr uint8_t kHalfCovered = 128;

// Empty, and with the canvas's tiles if those have bytes.
PixelBufferRef NewPlaneOver(const StrokeCanvas& canvas) {
  const TPixelBuffer& model = canvas.Tiles();
  PixelBufferRef plane =
      model.Depth() == 8 ? NewChannelBufferLike(model.Grid().rect, model) : NewPixelBuffer(model.Bounds());
  plane->Fill(0);
  return plane;
}

class TCoveragePainter : public TPainter {
public:
  TCoveragePainter(const StrokeCanvas& canvas, BlendMode mode, PaintSource source)
      : canvas_(canvas), mode_(mode), source_(std::move(source)), coverage_(NewPlaneOver(canvas)) {}

  // `dabs` must not be empty, as the first one starts the union.
  void Paint(std::span<const Dab> dabs) final {
    LongRect touched = dabs.front().tip.rect;
    for (const Dab& dab : dabs) touched = touched.Union(dab.tip.rect);
    touched = IntersectLongRects(touched, canvas_.bounds);
    const std::vector<LongRect> tiles = TilesUnder(dabs, touched);
    if (tiles.empty()) return;

    // Asked for here, before the work is spread over threads, and for whole tiles, because whole
    // tiles are remade below.
    const ChannelSet source = source_(WholeTiles(touched));
    ForEachPieceInParallel(tiles, Progress::kSilent, [&](const LongRect& tile) {
      for (const Dab& dab : dabs) AddDab(dab, IntersectLongRects(tile, dab.tip.rect));
      // The coverage holds the entire stroke so far, so it must be laid on the pixels from before
      // the press. Laid on the live ones, a coverage of 50 % would grow to 75 % at the second
      // call.
      for (const int slot : SlotsInMask(canvas_.live.PresenceMask())) {
        canvas_.before[slot]->CopyToRect(*canvas_.live[slot], tile);
      }
      canvas_.Composite(source, mode_, tile, coverage_.Get());
    });
    canvas_.changed(touched);
  }

protected:
  // For an area on one tile of the coverage. The block's brush has the dab's flow in it.
  virtual void BuildUp(const Dab& dab, const LongRect&, const rows::DabBlock& block, Plane coverage) const {
    if (dab.isAllOrNothing) return rows::ThresholdRaise(block, kHalfCovered, dab.limit, coverage);
    rows::BuildUpToLimit(block, dab.limit, coverage);
  }

private:
  LongRect WholeTiles(const LongRect& rect) const {
    return IntersectLongRects(canvas_.Tiles().AlignRectToTiles(rect), canvas_.bounds);
  }

  std::vector<LongRect> TilesUnder(std::span<const Dab> dabs, const LongRect& touched) const {
    std::vector<LongRect> tiles;
    if (touched.IsEmpty()) return tiles;
    for (const LongRect& tile : TTileIterator(canvas_.Tiles(), WholeTiles(touched))) {
      // The union of a slanting row of dabs has corners that no dab touches; their tiles are left
      // out.
      const auto touchesTile = [&](const Dab& dab) { return dab.tip.rect.Overlaps(tile); };
      if (std::ranges::any_of(dabs, touchesTile)) tiles.push_back(tile);
    }
    return tiles;
  }

  void AddDab(const Dab& dab, const LongRect& part) const {
    if (part.IsEmpty()) return;
    // The coverage may be tiled unlike the canvas, so the part is divided again by its own tiles.
    for (const LongRect& area : TTileIterator(*coverage_, part)) {
      rows::DabBlock block = dab.BlockAt(area);
      // Declared outside the condition because `block` points into it until BuildUp is done.
      std::optional<ScratchPlane> weakened;
      if (dab.flow != 255 && !dab.isAllOrNothing) {
        rows::ScaleBrush(block, dab.flow, weakened.emplace(block.size).Samples());
        // The noise is taken from one column further on, so that BuildUp does not meet at a pixel
        // the same noise as the scaling did.
        block = {block.size, weakened->Samples(), block.noise.From({0, 1})};
      }
      // The lock is a temporary and lasts until BuildUp returns.
      BuildUp(dab, area, block, TTileWriteLock(*coverage_, area.TopLeft()).Pixels());
    }
  }

  StrokeCanvas canvas_;
  BlendMode mode_;
  PaintSource source_;
  PixelBufferRef coverage_;
};

class TMixingPainter final : public TCoveragePainter {
public:
  // The source refers to this object before colors_ exists, which works because it is called only
  // in Paint. Paint fetches the set before it adds the dabs; the set shares its planes with
  // colors_, so colours laid afterwards are seen too.
  TMixingPainter(const StrokeCanvas& canvas, BlendMode mode, std::function<ChannelValues(const Dab&)> colorOf)
      : TCoveragePainter(canvas, mode, [this](const LongRect&) { return colors_; }),
        colorOf_(std::move(colorOf)),
        canMix_(canvas.mode != ImageMode::kIndexed) {
    for (const int slot : ColorSlotsOf(canvas.live)) colors_[slot] = NewPlaneOver(canvas);
  }

private:
  // Raises the coverage and lays the dab's colour in the planes, tile by tile. The dabs have to
  // come in their order, since later colours go over earlier ones.
  void BuildUp(const Dab& dab, const LongRect& area, const rows::DabBlock& block,
               Plane coverage) const override {
    const ChannelValues color = colorOf_(dab);
    const auto forEachColor = [&](auto lay) {
      for (const int slot : ColorSlotsOf(colors_)) {
        lay(color[slot], TTileWriteLock(*colors_[slot], area.TopLeft()).Pixels());
      }
    };
    if (dab.isAllOrNothing || !canMix_) {
      TCoveragePainter::BuildUp(dab, area, block, coverage);
      // Without mixing, the colour replaces what was there. Its threshold is 1, against 128 for
      // all-or-nothing coverage, so that faintly covered pixels get a colour too.
      return forEachColor([&](uint8_t value, Plane to) { rows::ThresholdFill(block, 1, value, to); });
    }

    // A single row of limits serves the whole block: it is passed with a row step of 0, so each
    // row reads the same one.
    const ScratchPlane limits({1, block.size.h});
    const ScratchPlane share(block.size);
    rows::FillRows(limits.Samples(), {1, block.size.h}, dab.limit);
    // This fills `share`, which is the brush for the colours below, so it has to come first.
    rows::BuildUpToLimits(block, {limits.Samples().data, 0}, coverage, share.Samples());
    forEachColor([&](uint8_t value, Plane to) {
      rows::LayColor({block.size, share.Samples(), block.noise}, value, to);
    });
  }

  std::function<ChannelValues(const Dab&)> colorOf_;
  bool canMix_;
  ChannelSet colors_;
};

}  // namespace

std::unique_ptr<TPainter> NewCoveragePainter(const StrokeCanvas& canvas, BlendMode mode, PaintSource source) {
  return std::make_unique<TCoveragePainter>(canvas, mode, std::move(source));
}

std::unique_ptr<TPainter> NewMixingPainter(const StrokeCanvas& canvas, BlendMode mode,
                                           std::function<ChannelValues(const Dab&)> colorOf) {
  return std::make_unique<TMixingPainter>(canvas, mode, std::move(colorOf));
}
