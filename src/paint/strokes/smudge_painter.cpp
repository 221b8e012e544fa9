/*
 * Drags a patch of pixels along a stroke. The first dab on the canvas fills the patch, either from
 * the pixels under it or with a start colour, which is laid down at once. Each later dab mixes the
 * pixels under it into the patch and composites the result through the tip. The dabs have to run
 * in order, because each picks up what earlier ones have laid down; the compositing within a dab
 * runs in parallel.
 */
#include "paint/strokes/smudge_painter.h"

#include <utility>

#include "paint/strokes/patch.h"
#include "pixels/parallel.h"
#include "pixels/rows/byte_rows.h"
#include "pixels/tile_iterator.h"

namespace {

class TSmudgePainter final : public TPainter {
public:
  TSmudgePainter(const StrokeCanvas& canvas, Smudging smudging)
      : canvas_(canvas),
        smudging_(std::move(smudging)),
        reach_(TipReach(smudging_.diameter)),
        carried_(canvas.live.PresenceMask(), reach_.Size()),
        under_(canvas.live.PresenceMask(), reach_.Size()) {}

  void Paint(std::span<const Dab> dabs) override {
    for (const Dab& dab : dabs) {
      if (!dab.tip.rect.Overlaps(canvas_.Tiles().Bounds())) continue;
      if (std::exchange(isLoaded_, true)) {
        PickUp(dab);
      } else if (smudging_.startColor) {
        DipIntoColor();
      } else {
        // This dab leaves no mark, as the patch holds just what lies under it.
        Load(carried_, dab);
        continue;
      }
      LayDown(dab);
    }
  }

private:
  void Load(Patch& patch, const Dab& dab) const {
    // The patch has one size whatever this dab's diameter is, so the carried pixels keep their
    // place around the centre.
    const LongRect rect = reach_ + dab.centre;
    patch.Load(smudging_.pickUp(IntersectLongRects(rect, canvas_.Tiles().Bounds())), rect.TopLeft());
  }

  void DipIntoColor() {
    for (const int slot : SlotsInMask(carried_.Slots())) {
      rows::FillRows(carried_[slot], reach_.Size(),
                     slot == kTransparencySlot ? 255 : (*smudging_.startColor)[slot]);
    }
  }

  void PickUp(const Dab& dab) {
    Load(under_, dab);
    // This is the part picked up: flow 255 and limit 128 keep 128 of 255 and take 127. With 255
    // for both, the patch stays as it was.
    const uint8_t weight = rows::Inverse(rows::Product(dab.flow, dab.limit));
    for (const int slot : SlotsInMask(carried_.Slots())) {
      rows::MixPlanes(under_[slot], dab.noise, carried_[slot], reach_.Size(), weight);
    }
  }

  void LayDown(const Dab& dab) const {
    // A dab outside these bounds paints nothing, but it has already changed the patch in PickUp.
    const LongRect touched = IntersectLongRects(dab.tip.rect, canvas_.bounds);
    if (touched.IsEmpty()) return;
    const ChannelSet source = ChannelSet::Allocate(carried_.Slots(), reach_ + dab.centre);
    carried_.Store(source, reach_.TopLeft() + dab.centre);

    const auto throughTip = [&](TAreaMask& mask) {
      rows::CopyRows(dab.BlockAt(mask.Area()).brush, mask.Materialize(), mask.Area().Size());
    };
    ForEachPieceInParallel(
        TTileIterator(canvas_.Tiles(), touched), Progress::kSilent,
        [&](const LongRect& part) { canvas_.Composite(source, smudging_.mode, part, nullptr, throughTip); });
    canvas_.changed(touched);
  }

  StrokeCanvas canvas_;
  Smudging smudging_;
  // Stands before the patches, which take their size from it when they are constructed.
  LongRect reach_;
  Patch carried_;
  Patch under_;
  bool isLoaded_ = false;
};

}  // namespace

std::unique_ptr<TPainter> NewSmudgePainter(const StrokeCanvas& canvas, Smudging smudging) {
  return std::make_unique<TSmudgePainter>(canvas, std::move(smudging));
}
