/*
 * Lays one image's channels over another's, area by area and on several threads. CompositeRect
 * builds a mask for each area from the opacity, the mask channels and the dissolve pattern, and
 * CompositeChannels uses it up, through CompositeBitmap for bitmaps and TAreaCompositor for the
 * rest. For modes that replace the colour, the transparency is updated first, which turns the mask
 * into the weight of the paint for the colours. CompositeRect and RestoreOutsideMask work on
 * clones and hand over the tiles at the end, so a failure during the work leaves the destination
 * as it was.
 */
#include "compositing/compositor.h"

#include <functional>
#include <optional>

#include "compositing/blend_setup.h"
#include "core/failure.h"
#include "foundation/progress/progress.h"
#include "pixels/rows/blend_rows.h"
#include "pixels/rows/color_blend_rows.h"
#include "pixels/rows/coverage_rows.h"
#include "pixels/tile_iterator.h"
#include "pixels/tile_lock.h"

namespace {

using enum BlendMode;

ChannelMask SharedChannels(const ChannelSet& a, const ChannelSet& b) {
  return a.PresenceMask() & b.PresenceMask();
}

void CopyArea(const TPixelBuffer& from, TPixelBuffer& to, const LongRect& area) {
  // Filling instead of copying lets a uniform destination stay uniform, without stored pixels.
  if (const auto value = UniformValueAt(from, area)) return to.FillRect(area, *value);
  from.CopyToRect(to, area);
}

void CompositeChannelRows(const TPixelBuffer& source, TPixelBuffer& destination, ChannelBlend how,
                          TAreaMask& mask) {
  const LongRect& area = mask.Area();
  // Both shortcuts come before the locks, so an area with a known result is not opened for
  // writing. For example, a uniform white source under multiply returns at the neutral test.
  if (how.blend == rows::Blend::kNormal && mask.IsFull()) return CopyArea(source, destination, area);
  const std::optional<uint8_t> value = UniformValueAt(source, area);
  if (how.neutral && value == static_cast<uint8_t>(*how.neutral)) return;
  if (destination.Depth() != 8) FailProgramError();

  const TTileReadLock from(source, area.TopLeft());
  const TAreaMask::Rows through = mask.GetMaskRows();
  const TTileWriteLock to(destination, area.TopLeft());
  // A uniform source is passed as one constant with an empty plane, so its pixels are not read.
  // The mask likewise comes as rows and a separate factor.
  rows::BlendRows(how.blend, {.size = area.Size(),
                              .source = value ? ConstPlane{} : from.Pixels(),
                              .constant = value.value_or(0),
                              .destination = to.Pixels(),
                              .mask = through.pixels,
                              .opacity = through.factor});
}

// For the routines that take no opacity.
ConstPlane RowsUnlessFull(TAreaMask& mask) {
  // An empty plane stands for full paint. Otherwise the rows must carry the opacity themselves,
  // which is why they are materialized.
  return mask.IsFull() ? Plane{} : mask.Materialize();
}

void CompositeBitmap(const TPixelBuffer& source, TPixelBuffer& destination, BlendMode mode, TAreaMask& mask) {
  // Dissolve ends up as kReplace: CompositeRect has already worked its pattern into the mask.
  const rows::BitBlend blend = mode == kDarken    ? rows::BitBlend::kDarken
                               : mode == kLighten ? rows::BitBlend::kLighten
                                                  : rows::BitBlend::kReplace;
  const ConstPlane through = RowsUnlessFull(mask);
  const TTileReadLock from(source, mask.Area().TopLeft());
  const TTileWriteLock to(destination, mask.Area().TopLeft());
  rows::BlendBitRows(blend, from.Bits(), to.Bits(), through, mask.Area().Size());
}

// Must know each mode for which the setup can report isJointColor; another one fails here.
rows::ColorBlend ColorBlendFor(BlendMode mode) {
  switch (mode) {
    case kHue: return rows::ColorBlend::kHue;
    case kSaturation: return rows::ColorBlend::kSaturation;
    case kColor: return rows::ColorBlend::kColor;
    case kLuminosity: return rows::ColorBlend::kLuminosity;
    case kDesaturate: return rows::ColorBlend::kDesaturate;
    case kSaturate: return rows::ColorBlend::kSaturate;
    default: FailProgramError();
  }
}

// One call of CompositeChannels on an image with shades.
class TAreaCompositor {
public:
  TAreaCompositor(const ChannelSet& source, const ChannelSet& destination, const Blending& blending,
                  TAreaMask& mask)
      : source_(source),
        destination_(destination),
        blending_(blending),
        mask_(mask),
        area_(mask.Area()),
        sourceTransparency_(source[kTransparencySlot].Get()),
        transparency_(destination[kTransparencySlot].Get()),
        shared_(SharedChannels(source, destination) & ~ChannelMaskBit(kTransparencySlot)) {
    // Without a transparency to take back, reverting means painting the source through its own
    // transparency. A source of 255 covering 100 over an opaque 0 gives 100. The setup is made
    // afterwards because it depends on the mode.
    if (blending_.mode == kRevert && !transparency_) blending_.mode = kNormal;
    setup_ = SetupBlendForImageMode(blending_.mode, blending_.imageMode, shared_);
  }

  // Picks the cheapest way that gives the right result, and answers false when nothing is to be
  // done. The order matters: the mask takes in the source's transparency before the ways part, and
  // the transparency is settled before the colours are blended.
  bool Run() {
    const BlendMode mode = blending_.mode;
    // Empty when the coverage varies within the area; a destination without transparency counts as
    // 255.
    const std::optional<uint8_t> coverage = transparency_ ? UniformValueAt(*transparency_, area_) : 255;
    if ((mode == kBehind && coverage == 255) || (mode == kClear && coverage == 0)) return false;
    // Reverting is left out because there the source's transparency is the value to go back to,
    // not a weight for the paint.
    if (mode != kRevert && !mask_.MultiplyByChannel(sourceTransparency_)) return false;

    const bool canLowerCoverage = mode == kClear || mode == kRevert;
    // Paint on fully covered pixels leaves them at 255, so the colours alone need work, unless the
    // mode can lower the coverage.
    if (!transparency_ || !setup_.usesTransparency || (coverage == 255 && !canLowerCoverage)) {
      BlendColors();
      return true;
    }
    // With nothing underneath there is nothing to mix: 200 painted at 100 over an uncovered 50
    // gives 200 covering 100.
    if (coverage == 0 && (mode == kNormal || BlendModeIsDissolveOrBehind(mode))) {
      CopyOntoNothing();
      return true;
    }

    if (setup_.isColorMode) FillTransparentParts();
    if (setup_.hasNeutral) {
      BlendAgainstNeutral();
      return true;
    }
    // Colour modes skip this because FillTransparentParts has already raised the coverage. For the
    // rest the mask now becomes the paint's share of the new colour: 255 at 128 over 0 covering
    // 128 gives a coverage of 192 and a share of 128 / 192, so the colour is 170.
    if (!setup_.isColorMode && !UpdateTransparency()) return false;
    BlendColors();
    return true;
  }

private:
  void CopyOntoNothing() {
    mask_.WriteInto(*transparency_);
    for (const int slot : SlotsInMask(shared_)) CopyArea(*source_[slot], *destination_[slot], area_);
  }

  void FillTransparentParts() {
    // ApplyBehind alters its mask, and the blend that follows still needs the original.
    TAreaMask behind = mask_.Copy();
    if (!behind.ApplyBehind(*transparency_)) return;
    for (const int slot : SlotsInMask(shared_ & ChannelMaskOfFirst(blending_.colorChannelCount))) {
      CompositeChannelRows(*source_[slot], *destination_[slot], {rows::Blend::kNormal}, behind);
    }
  }

  // For the modes that replace the colour. False when that is left with nothing to do.
  bool UpdateTransparency() {
    if (blending_.mode == kClear) return mask_.ApplyClear(*transparency_);
    if (blending_.mode == kBehind) return mask_.ApplyBehind(*transparency_);
    // An opaque source needs no such step: going back to full coverage is the same as normal
    // painting.
    if (blending_.mode == kRevert && sourceTransparency_) {
      return mask_.ApplyRevert(*sourceTransparency_, *transparency_);
    }
    return mask_.ApplyNormal(*transparency_);
  }

  // Half-transparent pixels are blended as they would look on the mode's neutral colour.
  void BlendAgainstNeutral() {
    // The first matte uses the old coverage and the second the new one, so the union has to lie
    // between them. Multiplying 0 at 128 into an uncovered 200: the matte makes it 255, the blend
    // 127, and taking out the white at a coverage of 128 leaves 0.
    ChangeMatte(rows::ApplyMatte);
    // In a colour mode the coverage was already raised when the transparent parts were filled.
    if (!setup_.isColorMode) mask_.ApplyUnion(*transparency_);
    BlendColors();
    ChangeMatte(rows::RemoveMatte);
  }

  void ChangeMatte(decltype(rows::ApplyMatte)* change) {
    TAreaMask weights(area_);
    weights.MultiplyByChannel(transparency_);
    if (weights.IsFull()) return;
    // There and back loses precision, so pixels that get no paint are left out.
    const Plane coverage = weights.Materialize();
    mask_.SetWhereEmpty(coverage);

    for (int slot = 0; slot < blending_.colorChannelCount; ++slot) {
      const std::optional<ChannelBlend>& how = setup_.channels[slot];
      // Channels without a plan of their own are not blended against a neutral, so they must not
      // lose precision here either.
      if (!destination_[slot] || !how || !how->neutral) continue;
      const TTileWriteLock colors(*destination_[slot], area_.TopLeft());
      change(*how->neutral, colors.Pixels(), coverage, colors.Pixels(), area_.Size());
    }
  }

  void BlendColors() {
    // The setup reports joint colour only when the slots named here are shared, so both sets have
    // these channels. It has also emptied their plans, which keeps the loop below from blending
    // them again.
    if (setup_.isJointColor && blending_.imageMode == ImageMode::kLab) {
      CompositeColorJointly(rows::BlendLabChroma, 1, 2);
    } else if (setup_.isJointColor) {
      CompositeColorJointly(rows::BlendRGB, 0, 1, 2);
    }
    for (const int slot : SlotsInMask(shared_)) {
      if (const auto& how = setup_.channels[slot]) {
        CompositeChannelRows(*source_[slot], *destination_[slot], *how, mask_);
      }
    }
  }

  // The locks live to the end of the call.
  template <typename Routine, typename... Slots>
  void CompositeColorJointly(Routine blend, Slots... slots) {
    // Unlike single channels, these get no shortcut for a uniform source: the locks supply the
    // pixels in both cases.
    const ConstPlane through = RowsUnlessFull(mask_);
    blend(ColorBlendFor(blending_.mode), {TTileReadLock(*source_[slots], area_.TopLeft()).Pixels()...},
          {TTileWriteLock(*destination_[slots], area_.TopLeft()).Pixels()...}, through, area_.Size());
  }

  const ChannelSet& source_;
  const ChannelSet& destination_;
  // A copy, since the constructor may replace the mode.
  Blending blending_;
  TAreaMask& mask_;
  const LongRect area_;
  const TPixelBuffer* const sourceTransparency_;
  TPixelBuffer* const transparency_;
  // Without the transparency, which has its own rules and is not blended like a colour.
  const ChannelMask shared_;
  BlendSetup setup_;
};

// Lets `change` work on clones of the channels, and takes over their tiles when it is through.
void ChangeAllOrNothing(const ChannelSet& channels, const LongRect& rect,
                        const std::function<void(const ChannelSet& clones)>& change) {
  // The originals are first touched after `change` has returned. If it throws, the clones are
  // dropped and nothing else has to be undone.
  const ChannelSet clones = channels.Clone();
  change(clones);
  for (const int slot : SlotsInMask(channels.PresenceMask()))
    channels[slot]->TakeTilesOf(*clones[slot], rect);
}

void RestoreArea(const TPixelBuffer& earlier, TPixelBuffer& result, const TPixelBuffer& mask,
                 const LongRect& area) {
  TAreaMask outside(area);
  // The inverted mask is the share of the earlier image: where the mask is 51, 204 parts of it
  // come back. Where the mask is 255 throughout, there is nothing to restore.
  if (outside.MultiplyByChannel(&mask, Invert::kYes)) {
    CompositeChannelRows(earlier, result, {rows::Blend::kNormal}, outside);
  }
}

}  // namespace

bool CompositeChannels(const ChannelSet& source, const ChannelSet& destination, const Blending& blending,
                       TAreaMask& mask) {
  if (mask.IsEmpty()) return false;
  if (blending.imageMode != ImageMode::kBitmap)
    return TAreaCompositor(source, destination, blending, mask).Run();
  // A bitmap has its picture in slot 0; a transparency channel has no effect on it.
  if (!source[0] || !destination[0]) return false;
  CompositeBitmap(*source[0], *destination[0], blending.mode, mask);
  return true;
}

void CompositeRect(const ChannelSet& source, const ChannelSet& destination, const LongRect& rect,
                   const Blending& blending, const CompositeOptions& options) {
  // The tiles of this channel decide how the work is split among threads. The transparency is
  // preferred because its uniform areas choose between the ways in TAreaCompositor::Run.
  const TPixelBuffer* tiles = destination[kTransparencySlot].Get();
  if (!tiles) tiles = destination.FirstPresent();
  if (!tiles) return;

  // Everything that is read or written counts, so that an area never crosses a tile border in any
  // of them.
  std::vector<const TPixelBuffer*> involved = source.PresentBuffers();
  for (const TPixelBuffer* channel : destination.PresentBuffers()) involved.push_back(channel);
  for (const MaskChannel& mask : options.masks) involved.push_back(mask.channel);

  const auto compositeArea = [&](const ChannelSet& result, const LongRect& area) {
    TAreaMask mask(area);
    mask.MultiplyByValue(options.opacity);
    for (const auto& [channel, invert] : options.masks) mask.MultiplyByChannel(channel, invert);
    // Dissolving comes after the opacity and the masks, because the pattern is held against their
    // product.
    if (blending.mode == kDissolve) mask.Dissolve(options.dissolveOffset);
    CompositeChannels(source, result, blending, mask);
  };
  ChangeAllOrNothing(destination, rect, [&](const ChannelSet& result) {
    // Threads share out whole destination tiles. The smaller areas inside a tile run one after the
    // other on the same thread, which keeps the result independent of the number of cores.
    ForEachPieceInParallel(TTileIterator(*tiles, rect), options.progress, [&](const LongRect& tile) {
      for (const LongRect& area : TTileIterator(involved, tile)) compositeArea(result, area);
    });
  });
}

void RestoreOutsideMask(const ChannelSet& earlier, const ChannelSet& result, const TPixelBuffer& mask,
                        const LongRect& rect) {
  // The transparency is included here, so it is restored like the colours.
  const std::vector<int> slots = SlotsInMask(SharedChannels(earlier, result));
  // One call covers all the slots. Were each slot taken over by itself, an Escape during the
  // second would leave the first already restored.
  ChangeAllOrNothing(result, rect, [&](const ChannelSet& restored) {
    for (int done = 0; const int slot : slots) {
      const auto step = BeginProgressStep(done++, std::ssize(slots));
      const TTileIterator areas({earlier[slot].Get(), restored[slot].Get(), &mask}, rect);
      ForEachPieceInParallel(areas, Progress::kShown, [&](const LongRect& area) {
        RestoreArea(*earlier[slot], *restored[slot], mask, area);
      });
    }
  });
}
