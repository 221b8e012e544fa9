/*
 * Carries pixels from one photo to another, either to float there or to fill a layer that keeps a
 * place for a photo. The functions at the end take the pixels from the source and hand them to a
 * command on the target, which no longer needs the source when it runs. Colours are not converted,
 * so CanCopyPixelsTo asks for equal modes. Both commands exchange new contents with those of the
 * document, and thereby keep the old ones.
 */
#include "commands/transform/copy_between.h"

#include <algorithm>
#include <numbers>
#include <ranges>
#include <utility>

#include "codes/commands/transform.h"
#include "commands/base/alternate_swap.h"
#include "commands/layers/layer_state.h"
#include "commands/layers/select_layer.h"
#include "commands/transform/piece.h"
#include "commands/transform/pixel_mapping.h"
#include "core/failure.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/view_menu_state.h"
#include "foundation/progress/progress.h"

namespace {

// The corners are rounded, not the size, so places that share an edge in placement units still
// share it in pixels.
LongRect PlacementInPixels(const TImageDocument& document, const TLayer& layer) {
  const auto toPixels = [&](LongPoint point) {
    return Round(ToRealPoint(point) * (1 / PlacementUnitsPerPixel(document)));
  };
  return LongRect::FromPoints(toPixels(layer.placement.rect.TopLeft()),
                              toPixels(layer.placement.rect.BottomRight()));
}

class TCopySelectionCommand : public TImageCommand {
public:
  TCopySelectionCommand(TImageView& target, FloatingImageRef floating)
      : TImageCommand(kCmdCopySelection, target), other_{std::move(floating)} {
    // What floats in the target has to be deposited, since the exchange in Do would otherwise take
    // it away with the old selection state.
    ChainCommand(NewDepositAndDropCommand(Document()));
    ChainCommand(NewDropAlternateCommand(target));
  }

private:
  void Do() override { other_.ExchangeWith(Document()); }

  // The piece to come before Do, and the target's former selection state after it.
  SelectionState other_;
};

class TCopyIntoPlaceCommand : public TImageCommand {
public:
  TCopyIntoPlaceCommand(TImageView& target, LayerRef place, ChannelSet photo)
      : TImageCommand(kCmdCopyIntoPlace, target), place_(std::move(place)), photo_(std::move(photo)) {
    ChainCommand(NewDepositAndDropCommand(Document()));
    // The layer must belong to the target document: value() throws if no index is found for it.
    ChainCommand(NewSelectLayerCommand(target, Document().ImageData()->FindLayerIndex(*place_).value()));
  }

private:
  void Do() override {
    const TProgressTask task(Number());
    const LongRect source = photo_.Bounds();
    // Corners() reads the bounds of `photo_`, so the mapping is made before the channels are taken
    // out below.
    ChannelMapper mapper(Document().Mode(), source, MappingOntoQuad(source, Corners()),
                         photo_.CountPresent() + 1);
    const PixelBufferRef transparency = std::exchange(photo_[kTransparencySlot], nullptr);
    const PixelBufferRef shape = mapper.MapMask(transparency, 0);
    // Do has not touched the layer yet, so a failure here leaves its pixels as they were.
    if (!shape) RaiseFailure(kErrNothingToTransform);

    // This empties `photo_`, so Do can't run a second time, and Redo has to exchange instead. The
    // layer's mask is passed on as it is.
    AlternateSet pixels = {mapper.MapChannels(std::exchange(photo_, {}), transparency, shape->Bounds()),
                           place_->alternate.mask};
    if (place_->HasTransparency()) pixels.channels[kTransparencySlot] = shape;
    other_ = place_->Clone();
    // The new pixels go into a clone, and Undo() then swaps them with those of the layer. The
    // layer remains the same object, and `other_` is left with the old pixels.
    other_->ExchangeWithAlternate(pixels, Document().Mode());
    Undo();
  }

  void Undo() override {
    ExchangeLayerPixels(*place_, *other_);
    Document().InvalidateAll();
    Document().RefreshLayerDisplays();
  }

  void Redo() override { Undo(); }

  RealQuad Corners() const {
    const LongRect place = PlacementInPixels(Document(), *place_);
    RealQuad corners =
        TurnedQuad(QuadFromRect(photo_.Bounds()), -place_->placement.rotation * std::numbers::pi / 180);
    const LongRect box = QuadBounds(RoundQuad(corners));
    const bool fits = box.Height() <= place.Height() && box.Width() <= place.Width();
    // The larger ratio leaves no gap. A box 400 high and 600 wide gives 0.5 and 0.33 for a place
    // of 200 by 200, and so becomes 200 by 300. A photo that is too large in one direction may
    // even grow: 150 high and 100 wide, for a place 100 high and 200 wide, is scaled by 2.
    const double scale =
        fits ? 1 : std::max(1.0 * place.Height() / box.Height(), 1.0 * place.Width() / box.Width());
    const RealPoint centre = QuadCentre(corners);
    for (RealPoint& corner : corners) corner = (corner - centre) * scale + QuadCentre(QuadFromRect(place));
    return corners;
  }

  LayerRef place_;
  ChannelSet photo_;
  LayerRef other_;
};

}  // namespace

bool CanCopyPixelsTo(const TImageView& source, const TImageView& target) {
  const TImageDocument& from = source.Document();
  const TImageDocument& to = target.Document();
  return &from != &to && from.Depth() == 8 && to.Depth() == 8 && from.Mode() == to.Mode() &&
         from.Mode() != ImageMode::kIndexed && source.TargetsComposite() && target.TargetsComposite();
}

std::unique_ptr<TImageCommand> NewCopySelectionCommand(TImageView& source, TImageView& target,
                                                       LongPoint offset) {
  RequireEditableTarget(target);
  const FloatingImageRef floating = PieceToMove(source, MoveKind::kPixels).floating;
  if (!floating) RaiseFailure(kErrNothingToTransform);
  floating->secondMask = nullptr;
  floating->pastedBehind = false;
  floating->OffsetBy(offset);
  return std::make_unique<TCopySelectionCommand>(target, floating);
}

LayerRef FindLayerByPlacement(const TImageDocument& document, LongPoint pixel) {
  // Layers are listed from the bottom up, so the search runs backwards.
  for (const LayerEntry& entry : std::views::reverse(document.ImageData()->Layers())) {
    if (PlacementInPixels(document, *entry.layer).ContainsPoint(pixel)) return entry.layer;
  }
  return nullptr;
}

std::unique_ptr<TImageCommand> NewCopyIntoPlaceCommand(TImageView& source, TImageView& target,
                                                       LayerRef place) {
  ChannelSet photo = source.Document().GetChannels();
  photo.KeepMasked(CompositeMaskForMode(source.Document().Mode()) | ChannelMaskBit(kTransparencySlot));
  // The clone gives the command pixels of its own, however the source is edited before it runs.
  return std::make_unique<TCopyIntoPlaceCommand>(target, std::move(place), photo.Clone());
}
