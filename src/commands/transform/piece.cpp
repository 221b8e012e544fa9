/*
 * Takes what a move or transform has hold of out of copies of the picture, so that a preview can
 * draw it apart from the rest. The selection and the target channels settle what that is: lifted
 * pixels, whole layers or whole channels. For layers and channels the pixels are copied and their
 * old place in the rest is filled. For a selection the real lift command runs, its result is
 * copied and the command is undone. The last functions serve the commands themselves, which
 * exchange state with the document.
 */
#include "commands/transform/piece.h"

#include <utility>

#include "codes/commands/transform.h"
#include "commands/base/preconditions.h"
#include "commands/selection/float_selection.h"
#include "core/failure.h"
#include "core/scope_guard.h"
#include "document/image/channel_values.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"

namespace {

// The float command looks at the selection before any sub-command has run, so the two cannot be chained.
class TLiftEverythingCommand : public TImageCommand {
public:
  TLiftEverythingCommand(CommandNumber number, TImageView& view) : TImageCommand(number, view) {}

private:
  void Do() override {
    Document().Selection().SetSelection(NewConstantPixelBuffer(Document().GetBounds(), 8, 255));
    // If the lift throws, the selection made here is dropped again; after a success it stays until
    // Undo.
    ScopeExit deselect([this] { Document().Selection().DropSelection(); });
    // The selection set above sends NewLiftCommand into its other branch, so this does not nest
    // without end. The command is kept, because a redo needs the one that was done before.
    if (!lift_) lift_ = NewLiftCommand(Number(), *View(), MoveKind::kPixels);
    WasEverApplied() ? lift_->RedoIt() : lift_->DoIt();
    deselect.Dismiss();
  }

  void Undo() override {
    lift_->UndoIt();
    Document().Selection().DropSelection();
  }

  std::unique_ptr<TImageCommand> lift_;
};

void AddChannel(Piece& piece, Piece::Channel channel) {
  // The copy comes before the fill, which would wipe out the piece's pixels wherever both are one
  // buffer.
  channel.pixels = channel.pixels->Clone();
  PlaceInRest(*piece.rest, channel)->Fill(channel.fill);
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
    // Layers without content are passed over, and the first one with any replaces the empty start,
    // so no empty rectangle enters the union.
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

Piece PieceThatFloats(const TImageDocument& document) {
  const TImageData& image = *document.ImageData();
  const FloatingState& state = image.Floating();
  // With nothing afloat the bounds stay empty, and the preview then returns no parts.
  if (!state.image) return {image.Clone()};
  Piece piece = {image.Clone(), document.Selection().GetSelectionMask().rect, state.image->Clone()};
  // The rest gets back what lay under the floating pixels, as these travel apart from it in the
  // piece.
  for (const int slot : SlotsInMask(state.under.PresenceMask()))
    piece.rest->SetChannelRef(slot, state.under[slot]->Clone());
  return piece;
}

}  // namespace

PixelBufferRef PlaceInRest(const TImageData& rest, const Piece::Channel& channel) {
  const PixelBufferRef inLayer = rest.GetLayerChannelRef(channel.layer, channel.slot);
  return inLayer ? inLayer : rest.GetChannelRef(channel.slot);
}

std::unique_ptr<TImageCommand> NewLiftCommand(CommandNumber number, TImageView& view, MoveKind kind) {
  // Without a selection the kind plays no part: everything is lifted as kPixels.
  if (!view.Document().Selection().HasSelection())
    return std::make_unique<TLiftEverythingCommand>(number, view);
  return NewFloatSelectionCommand(number, view, kind == MoveKind::kCopy ? Lifting::kCopy : Lifting::kCut);
}

bool MovesLayers(const TImageView& view) {
  const TImageDocument& document = view.Document();
  // More targets than the layer's channels do no harm: channels 0111 with targets 1111 leave 0,
  // but with targets 0101 they leave 0010, and no layer moves.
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
  // Stricter than for a move: the targets must be exactly the layer's channels, so one extra
  // target means lifted pixels.
  return MovesLayers(view) && view.TargetChannels() == image.LayerChannelMask() &&
         image.TargetHasTransparency();
}

// The command that will lift it in the end does so now, for a moment: the two cannot differ.
Piece PieceOfSelection(TImageView& view, MoveKind kind) {
  const std::unique_ptr<TImageCommand> lift = NewLiftCommand(kCmdMove, view, kind);
  lift->DoIt();
  Piece piece;
  // A failure to copy is held back until the lift is undone, or the document would keep the
  // floating pixels. The piece outlives the undo because it holds clones.
  const auto failure = Protect([&] { piece = PieceThatFloats(view.Document()); });
  lift->UndoIt();
  if (failure) throw *failure;
  return piece;
}

Piece PieceToMove(TImageView& view, MoveKind kind) {
  const TImageDocument& document = view.Document();
  if (document.Selection().HasSelection()) return PieceOfSelection(view, kind);
  if (MovesLayers(view)) return PieceOfLayers(*document.ImageData(), LayersToMove(*document.ImageData()));
  return PieceOfChannels(document, view.TargetChannels());
}

Piece PieceToTransform(TImageView& view) {
  const TImageData& image = *view.Document().ImageData();
  if (!TransformsLayer(view)) return PieceOfSelection(view, MoveKind::kPixels);
  Piece piece = PieceOfLayers(image, {image.GetTargetLayer()});
  // Read from the document's layer, since PieceOfLayers has emptied the alternate set in its own
  // copy.
  piece.source = image.GetTargetLayerRef()->alternate.source;
  return piece;
}

// Both sides trade places, so a second call brings the first state back.
void SelectionState::ExchangeWith(TImageDocument& document) {
  TSelection& selection = document.Selection();
  if (floating || selection.HasFloatingImage()) selection.SwapFloating(floating, Progress::kShown);
  const PixelBufferRef before = selection.Mask();
  selection.SetSelection(std::exchange(mask, before));
}

bool IsAnyOnCanvas(const TImageDocument& document, const PixelBufferRef& mask, const LongRect& rect) {
  const LongRect seen = IntersectLongRects(rect, document.GetBounds());
  return !seen.IsEmpty() && (!mask || !mask->GetContentBoundsInRect(seen, 0).IsEmpty());
}

// Of the placement only the rectangle changes sides; whatever else it holds stays with its layer.
void ExchangeLayerPixels(TLayer& layer, TLayer& other) {
  std::swap(layer.channels, other.channels);
  std::swap(layer.mask, other.mask);
  std::swap(layer.alternate, other.alternate);
  std::swap(layer.placement.rect, other.placement.rect);
}
