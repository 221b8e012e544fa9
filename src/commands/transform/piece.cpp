#include "commands/transform/piece.h"

#include <utility>

#include "codes/commands/transform.h"
#include "commands/base/alternate_swap.h"
#include "commands/layers/layer_state.h"
#include "compositing/compositor.h"
#include "core/failure.h"
#include "core/scope_guard.h"
#include "document/image/channel_values.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "pixels/masks/mask_arithmetic.h"

namespace {

class TLiftCommand : public TImageCommand {
public:
  TLiftCommand(CommandNumber number, TImageView& view, MoveKind kind)
      : TImageCommand(number, view), channels_(view.TargetChannels()), kind_(kind) {
    ChainCommand(NewLayerCommand(Document(), OffCanvas::kKeep));
    ChainCommand(NewDropAlternateCommand(view));
  }

private:
  void Do() override {
    const TImageData& image = *Document().ImageData();
    const TSelection& selection = Document().Selection();
    const SelectedArea area =
        selection.HasSelection() ? selection.GetClippedSelection() : SelectedArea{image.Bounds()};
    if (area.rect.IsEmpty()) RaiseFailure(kErrNothingToTransform);
    rect_ = area.rect;

    ChannelSet lifted = image.GetChannels();
    const bool hasAllColors = (image.LayerChannelMask() & ~channels_) == 0;
    lifted.KeepMasked(channels_ | (hasAllColors ? ChannelMaskBit(kTransparencySlot) : 0));
    otherChannels_ = lifted.Clone();
    for (const int slot : SlotsInMask(lifted.PresenceMask())) lifted[slot] = lifted[slot]->CloneRect(rect_);
    const PixelBufferRef shape =
        area.mask ? area.mask->CloneRect(rect_) : NewConstantPixelBuffer(rect_, 8, 255);
    if (kind_ != MoveKind::kCopy) MakeHole(*shape);
    other_ = {MakeCounted<TFloatingImage>(lifted)};
    other_.floating->shapeMask = shape;
    Redo();
  }

  void MakeHole(const TPixelBuffer& shape) {
    if (Document().ImageData()->TargetTransparencyForMask(channels_)) {
      TPixelBuffer& transparency = *otherChannels_[kTransparencySlot];
      return MultiplyChannels(transparency, shape, transparency, rect_, {.second = true});
    }
    ChannelSet holed = otherChannels_;
    holed.KeepMasked(channels_);
    ChannelSet fill;
    for (const int slot : SlotsInMask(channels_)) {
      fill[slot] = NewConstantPixelBuffer(rect_, holed[slot]->Depth(),
                                          FillValueForSelection(Document(), channels_, slot));
    }
    CompositeRect(fill, holed, rect_, {BlendMode::kNormal, Document().Mode()}, {255, {{&shape}}, {}});
  }

  void Undo() override {
    other_.ExchangeWith(Document());
    ExchangeChannels();
  }

  void Redo() override {
    ExchangeChannels();
    ScopeExit putBack([this] { ExchangeChannels(); });
    other_.ExchangeWith(Document());
    putBack.Dismiss();
  }

  void ExchangeChannels() {
    Document().ImageData()->ExchangeNonEmptyChannels(otherChannels_);
    Document().InvalidateRect(otherChannels_.PresenceMask(), rect_);
  }

  ChannelMask channels_;
  MoveKind kind_;
  LongRect rect_;
  ChannelSet otherChannels_;
  SelectionState other_;
};

void AddChannel(Piece& piece, Piece::Channel channel) {
  channel.pixels = channel.pixels->Clone();
  piece.rest->GetLayerChannelRef(channel.layer, channel.slot)->Fill(channel.fill);
  piece.channels.push_back(std::move(channel));
}

Piece PieceOfLayers(const TImageData& image, const std::vector<int>& layers) {
  Piece piece = {image.Clone()};
  for (const int index : layers) {
    TLayer& layer = *piece.rest->GetLayerRef(index);
    layer.TrimToContent();
    const AlternateSet full = std::exchange(layer.alternate, {});
    for (const int slot : SlotsInMask(full.channels.PresenceMask())) {
      const uint8_t fill = slot == kTransparencySlot ? 0 : WhiteInChannel(image.Layout().mode, slot);
      AddChannel(piece, {index, slot, full.channels[slot], fill});
    }
    if (full.mask && layer.maskLinked) AddChannel(piece, {index, image.MaskSlot(), full.mask, 255});

    const LongRect bounds = full.channels.Bounds();
    if (!bounds.IsEmpty()) piece.bounds = piece.bounds.IsEmpty() ? bounds : piece.bounds.Union(bounds);
  }
  return piece;
}

Piece PieceOfChannels(const TImageDocument& document, ChannelMask channels) {
  const TImageData& image = *document.ImageData();
  Piece piece = {image.Clone(), image.Bounds()};
  for (const int slot : SlotsInMask(channels)) {
    AddChannel(piece, {image.GetTargetLayer(), slot, image.GetChannelRef(slot),
                       FillValueForSelection(document, channels, slot)});
  }
  return piece;
}

// The command that will lift it in the end does so now, for a moment: the two cannot differ.
Piece PieceOfSelection(TImageView& view, MoveKind kind) {
  const std::unique_ptr<TImageCommand> lift = NewLiftCommand(kCmdMove, view, kind);
  if (lift) lift->DoIt();
  const ScopeExit putBack([&] {
    if (lift) lift->UndoIt();
  });

  const TImageData& image = *view.Document().ImageData();
  const FloatingState& state = image.Floating();
  if (!state.image) return {image.Clone()};
  const Piece piece = {image.Clone(), view.Document().Selection().GetSelectionMask().rect,
                       state.image->Clone()};
  for (const int slot : SlotsInMask(state.under.PresenceMask())) {
    piece.rest->SetChannelRef(slot, state.under[slot]->Clone());
  }
  return piece;
}

}  // namespace

std::unique_ptr<TImageCommand> NewLiftCommand(CommandNumber number, TImageView& view, MoveKind kind) {
  const TSelection& selection = view.Document().Selection();
  if (kind != MoveKind::kCopy && selection.FloatingHasExactChannels(view.TargetChannels())) return nullptr;
  return std::make_unique<TLiftCommand>(number, view, kind);
}

bool MovesLayers(const TImageView& view) {
  const TImageDocument& document = view.Document();
  return !document.Selection().HasSelection() && !document.IsFlat() &&
         (document.ImageData()->LayerChannelMask() & ~view.TargetChannels()) == 0;
}

std::vector<int> LayersToMove(const TImageData& image) {
  const int target = image.GetTargetLayer();
  std::vector<int> layers;
  for (int index = 0; index < image.CountLayers(); ++index) {
    if (index == target || image.LayersShareGroup(index, target)) layers.push_back(index);
  }
  return layers;
}

bool TransformsLayer(const TImageView& view) {
  const TImageData& image = *view.Document().ImageData();
  return MovesLayers(view) && view.TargetChannels() == image.LayerChannelMask() &&
         image.TargetHasTransparency();
}

Piece PieceToMove(TImageView& view, MoveKind kind) {
  const TImageDocument& document = view.Document();
  if (document.Selection().HasSelection()) return PieceOfSelection(view, kind);
  if (MovesLayers(view)) return PieceOfLayers(*document.ImageData(), LayersToMove(*document.ImageData()));
  return PieceOfChannels(document, view.TargetChannels());
}

Piece PieceToTransform(TImageView& view) {
  const TImageData& image = *view.Document().ImageData();
  return TransformsLayer(view) ? PieceOfLayers(image, {image.GetTargetLayer()})
                               : PieceOfSelection(view, MoveKind::kPixels);
}

void SelectionState::ExchangeWith(TImageDocument& document) {
  TSelection& selection = document.Selection();
  if (floating || selection.HasFloatingImage()) selection.SwapFloating(floating);
  const PixelBufferRef before = selection.Mask();
  selection.SetSelection(std::exchange(mask, before));
}

bool IsAnyOnCanvas(const TImageDocument& document, const PixelBufferRef& mask, const LongRect& rect) {
  const LongRect seen = IntersectLongRects(rect, document.GetBounds());
  return !seen.IsEmpty() && (!mask || !mask->GetContentBoundsInRect(seen, 0).IsEmpty());
}

void ExchangeLayerPixels(TLayer& layer, TLayer& other) {
  std::swap(layer.channels, other.channels);
  std::swap(layer.mask, other.mask);
  std::swap(layer.alternate, other.alternate);
  std::swap(layer.placement.rect, other.placement.rect);
}

double PlacementUnitsPerPixel(const TImageDocument& document) {
  constexpr double kPointsPerInch = 72;
  return kPointsPerInch * 0x1p32 / document.Resolution();
}
