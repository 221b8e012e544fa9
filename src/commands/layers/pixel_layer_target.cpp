/*
 * Carries out what the user does to a picked layer of pixels: dragging, reordering, the clipboard,
 * duplicating and clearing. Changes to the image go through commands, while handles and clipboard
 * work go through the hooks. Most actions depend on the target being active in a view, which Index
 * checks along with the layer's presence in the image. The two commands at the end empty a layer;
 * each prepares the other pixels in Do and swaps them with its Undo.
 */
#include "commands/layers/pixel_layer_target.h"

#include <optional>
#include <utility>

#include "commands/base/alternate_swap.h"
#include "commands/layers/duplicate.h"
#include "commands/layers/layer_commands.h"
#include "commands/selection/selection_commands.h"
#include "commands/transform/piece.h"
#include "document/image/channel_values.h"
#include "document/image/image_document.h"
#include "document/image/new_layers.h"
#include "document/view/image_view.h"
#include "framework/features/features.h"

namespace {

constexpr LongPoint kDuplicateOffset = {12, 12};

class TPixelLayerTarget : public TLayerTarget {
public:
  explicit TPixelLayerTarget(TLayer& layer) : layer_(layer) {}

  void Activate(TImageView& view) override {
    if (!CanBeDragged()) return;
    Pick(view);
    GetLayerTargetHooks().bringHandlesIntoSight(*this);
  }
  void TrackMouse(TImageView& view, LongPoint point, const platform::MouseEvent& event) override {
    if (!CanBeDragged()) return;
    Pick(view);
    GetLayerTargetHooks().trackMouse(*this, view, point, event);
  }

  // Index 0 is the lowest layer. Of three layers, the one at index 2 cannot come forward.
  bool CanBringForward() const override { return Index() && *Index() < Image().CountLayers() - 1; }
  bool CanSendBackward() const override { return Index() && *Index() > 0; }
  void BringForward() override {
    if (CanBringForward()) MoveTo(*Index() + 1);
  }
  void BringToFront() override {
    if (CanBringForward()) MoveTo(Image().CountLayers() - 1);
  }
  void SendBackward() override {
    if (CanSendBackward()) MoveTo(*Index() - 1);
  }
  void SendToBack() override {
    if (CanSendBackward()) MoveTo(0);
  }

  void Copy(Timing timing) override {
    if (Index()) GetLayerTargetHooks().copy(*ActiveView(), timing);
  }
  void Cut(Timing timing) override {
    // The layer is cleared only after the copy has been accepted; otherwise its pixels would be
    // lost.
    if (Index() && GetLayerTargetHooks().copy(*ActiveView(), timing)) Clear(timing);
  }
  void Clear(Timing timing) override {
    if (!Index()) return;
    TImageView& view = *ActiveView();
    // A layer that keeps a place, or the last one in the image, is emptied instead of deleted.
    const bool mustStay = layer_.HasPlacementRect() || Image().CountLayers() < 2;
    auto command =
        mustStay ? NewClearLayerCommand(view, view.TargetChannels()) : NewDeleteLayerCommand(view, *Index());
    // The command is built before this, because Index and ActiveView give nothing once the target
    // is inactive. The view is held in a reference for the same reason.
    Deactivate(Notify::kYes);
    (timing == Timing::kNow ? DispatchEvent : PostEvent)(std::move(command));
  }
  void Paste(const LongRect& rect, Timing timing) override {
    if (Index()) GetLayerTargetHooks().paste(layer_, *ActiveView(), rect, timing);
  }
  void Duplicate() override {
    if (!Index()) return;
    TImageView& view = *ActiveView();
    DuplicateLayer(view, *Index(), kDuplicateOffset);
    Deactivate(Notify::kYes);
    // The copy is looked up and picked in a posted action, when it should be the target layer. The
    // view is held weakly, as it may be closed by then.
    PostAction(&view.Document(), [weak = TWeakRef<TImageView>(&view)] {
      if (TImageView* alive = weak.Get()) {
        if (const LayerRef copy = alive->Document().ImageData()->GetTargetLayerRef()) {
          EditTargetOf(*copy)->Activate(*alive);
        }
      }
    });
  }

private:
  // Needs the view to be still active when it is called.
  void WillDeactivate() override { GetLayerTargetHooks().endTracking(*this, *ActiveView()); }

  void Pick(TImageView& view) {
    // Must come first: from here on ActiveView answers, and the handles that start below can rely
    // on it.
    ActivateIn(&view);
    if (GetLayerTargetHooks().isDefaultToolCurrent() && view.Document().Selection().HasSelection()) {
      // Dispatched rather than posted, so the selection is gone before the handles come.
      DispatchEvent(NewDropSelectionCommand(view.Document()));
    }
    GetLayerTargetHooks().beginTracking(*this, view);
  }

  bool CanBeDragged() const { return !layer_.projectData && !layer_.GetBounds().IsEmpty(); }
  // Valid only while the target is active, since it goes through ActiveView without a check.
  const TImageData& Image() const { return *ActiveView()->Document().ImageData(); }
  // Nothing unless it is active, and its layer in the photo.
  std::optional<int> Index() const { return ActiveView() ? Image().FindLayerIndex(layer_) : std::nullopt; }
  // The callers have checked that there is an index. The command itself runs later.
  void MoveTo(int index) { PostEvent(NewMoveLayerCommand(*ActiveView(), *Index(), index)); }

  TLayer& layer_;
};

// Fills whole channels with one value each and keeps the old ones for Undo.
class TClearLayerCommand : public TImageCommand {
public:
  TClearLayerCommand(TImageView& view, ChannelMask channels)
      : TImageCommand(kCmdClear, view), channels_(channels) {
    ChainCommand(NewDropSelectionCommand(Document()));
    ChainCommand(NewDropAlternateCommandFor(Document(), channels));
  }

private:
  void Do() override {
    const TImageData& image = *Document().ImageData();
    // Adding the transparency to the member, and not to a local copy, makes Undo and Redo redraw
    // it too.
    if (image.TargetTransparencyForMask(channels_)) channels_ |= ChannelMaskBit(kTransparencySlot);
    for (const int slot : SlotsInMask(channels_ & image.GetChannels().PresenceMask())) {
      other_[slot] = NewConstantPixelBuffer(image.Bounds(), Document().Depth(),
                                            FillValueForSelection(Document(), channels_, slot));
    }
    Undo();
  }
  void Undo() override {
    Document().ImageData()->ExchangeNonEmptyChannels(other_);
    Document().InvalidateAll(channels_);
  }
  void Redo() override { Undo(); }

  ChannelMask channels_;
  ChannelSet other_;
};

// Trades the photo in a place for a prompt. A second layer with the same settings holds whichever
// pixels are not shown, so the layer itself stays in the list.
class TEmptyPlaceCommand : public TImageCommand {
public:
  explicit TEmptyPlaceCommand(TImageView& view) : TImageCommand(kCmdClear, view) {
    ChainCommand(NewDropSelectionCommand(Document()));
  }

private:
  void Do() override {
    layer_ = Document().ImageData()->GetTargetLayerRef();
    other_ = NewLayerForDocument(Document(), layer_->info);
    other_->Attributes() = layer_->Attributes();
    // The masks are handed on, so exchanging the pixels does not take the place's mask away.
    other_->mask = layer_->mask;
    other_->alternate.mask = layer_->alternate.mask;
    GetLayerTargetHooks().drawPrompt(*other_, Document());
    Undo();
  }
  void Undo() override {
    ExchangeLayerPixels(*layer_, *other_);
    // The opacity is not among the pixels, yet the prompt can have its own, so it is swapped
    // separately.
    std::swap(layer_->info.opacity, other_->info.opacity);
    Document().InvalidateAll();
    Document().RefreshLayerDisplays();
  }
  void Redo() override { Undo(); }

  LayerRef layer_;
  LayerRef other_;
};

}  // namespace

LayerTargetHooks& GetLayerTargetHooks() {
  return GetFeatures().Shared<LayerTargetHooks>();
}

std::unique_ptr<TLayerTarget> NewPixelLayerTarget(TLayer& layer) {
  return std::make_unique<TPixelLayerTarget>(layer);
}

std::unique_ptr<TImageCommand> NewClearLayerCommand(TImageView& view, ChannelMask channels) {
  const LayerRef layer = view.Document().ImageData()->GetTargetLayerRef();
  // When only single channels are targeted, even a place is cleared like an ordinary layer.
  const bool emptiesPlace = layer && layer->HasPlacementRect() && view.TargetsComposite();
  if (emptiesPlace) return std::make_unique<TEmptyPlaceCommand>(view);
  return std::make_unique<TClearLayerCommand>(view, channels);
}
