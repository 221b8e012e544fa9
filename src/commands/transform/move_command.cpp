/*
 * Moves the selection, layers or edited channels of a document as commands that can be undone.
 * PostMove queues a request, and PerformMove then either lets the last command move on or performs
 * a new one from NewMoveCommand. Do builds the moved state and exchanges it with the present one,
 * and Undo and Redo repeat that exchange. Moving on changes what the document shows but leaves the
 * saved first state alone, so one Undo takes back a whole run of merged moves.
 */
#include "commands/transform/move_command.h"

#include <utility>

#include "codes/commands/transform.h"
#include "commands/selection/deposit_floating.h"
#include "core/failure.h"
#include "document/image/channel_values.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/progress.h"

namespace {

CommandNumber NumberOfMove(MoveKind kind) {
  if (kind == MoveKind::kOutline) return kCmdMoveOutline;
  return kind == MoveKind::kCopy ? kCmdMoveCopy : kCmdMove;
}

// A layer's placement counts 65536ths of a point.
double PlacementUnitsPerPixel(const TImageDocument& document) {
  constexpr double kPointsPerInch = 72;
  // 0x1p32 is 65536 twice over: once for the unit of the placement, and once because the
  // resolution counts 65536ths too. At 72 pixels per inch a pixel is 65536 units, at 144 it is
  // 32768.
  return kPointsPerInch * 0x1p32 / document.Resolution();
}

// Each kind builds the moved state beside the present one, and exchanges the two.
class TMoveCommand : public TImageCommand {
public:
  TMoveCommand(TImageView& view, const MoveRequest& request)
      : TImageCommand(NumberOfMove(request.kind), view, {.causesChange = request.kind != MoveKind::kOutline}),
        offset_(request.offset),
        kind_(request.kind),
        channels_(view.TargetChannels()) {}

  // Moves on, unless this is a move of something else.
  bool MergeMove(const TImageView& view, const MoveRequest& request) {
    // The first step of a copying move has already made the copy, so what continues it is a plain
    // move of pixels. Another request to copy gets a command of its own.
    const bool isSameKind = request.kind == (kind_ == MoveKind::kCopy ? MoveKind::kPixels : kind_);
    if (!IsDone() || !isSameKind || view.TargetChannels() != channels_) return false;
    // The command is already done, so Escape must not cancel it halfway through a further step.
    const TNoAbortSection noAbort;
    if (!MoveFurther(view, request.offset)) return false;
    // Added only after MoveFurther, which in TMoveChannelsCommand adds the new offset to `offset_`
    // itself and would otherwise count it twice.
    offset_ += request.offset;
    return true;
  }

protected:
  // Gets just the additional offset. To refuse, it returns false without having changed the
  // document, and a new command is then performed.
  virtual bool MoveFurther(const TImageView& view, LongPoint offset) = 0;
  virtual void Exchange() = 0;

  void Undo() override { Exchange(); }
  void Redo() override { Exchange(); }

  // The sum of the merged moves, measured from where the command began.
  LongPoint offset_;
  MoveKind kind_;
  ChannelMask channels_;
};

// Moves the outline alone or the floating pixels. Prepare sees to it that nothing floats in the
// first case, and lifts the selected pixels in the second.
class TMoveSelectionCommand : public TMoveCommand {
public:
  using TMoveCommand::TMoveCommand;

private:
  void Prepare() override {
    ChainCommand(kind_ == MoveKind::kOutline ? NewLayerCommand(Document(), OffCanvas::kDiscard)
                                             : NewLiftCommand(Number(), *View(), kind_));
  }

  void Do() override {
    const TProgressTask task(Number());
    other_ = Moved(offset_);
    Exchange();
  }

  bool MoveFurther(const TImageView&, LongPoint offset) override {
    // An outline can move on only while nothing floats, and pixels only while something does.
    // Otherwise the selection is no longer what this command left.
    if (Document().Selection().HasFloatingImage() == (kind_ == MoveKind::kOutline)) return false;
    SelectionState moved = Moved(offset);
    // The further step would take the selection off the canvas, which is left to a new command.
    if (!moved.floating && !moved.mask) return false;
    // The position in between goes into `moved` and is dropped. `other_` still holds the state
    // from before the first step.
    moved.ExchangeWith(Document());
    return true;
  }

  void Exchange() override { other_.ExchangeWith(Document()); }

  SelectionState Moved(LongPoint offset) const {
    const TSelection& selection = Document().Selection();
    const SelectedArea area = selection.GetSelectionMask();
    const PixelBufferRef mask = area.mask ? NewMovedPixelBuffer(*area.mask, offset) : nullptr;
    // An empty state stands for nothing left on the canvas. Do exchanges it in all the same, and
    // so ends with nothing selected.
    if (!IsAnyOnCanvas(Document(), mask, area.rect + offset)) return {};
    if (!selection.HasFloatingImage()) return {.mask = mask};
    // The present floating image must stay where it is, as the exchange keeps it for Undo. So a
    // clone is moved.
    const FloatingImageRef floating = selection.GetFloatingImage()->Clone();
    floating->OffsetBy(offset);
    return {floating};
  }

  SelectionState other_;
};

// Moves whole layers, with whatever is to move along with them. `layers_` are the document's own
// and `others_` their counterparts in the same order, which ExchangeWith pairs by index.
class TMoveLayersCommand : public TMoveCommand {
public:
  using TMoveCommand::TMoveCommand;

private:
  void Do() override {
    const TProgressTask task(Number());
    // Must come first, since Moved goes through `layers_`.
    layers_ = LinkedLayers();
    others_ = Moved(offset_);
    Exchange();
  }

  bool MoveFurther(const TImageView& view, LongPoint offset) override {
    if (!MovesLayers(view) || LinkedLayers() != layers_) return false;
    // Starts from the layers as they are now, so the additional offset is enough. The temporary
    // copies take the position in between with them, and `others_` keeps the first one.
    ExchangeWith(Moved(offset));
    return true;
  }

  void Exchange() override { ExchangeWith(others_); }

  void ExchangeWith(const std::vector<LayerRef>& others) {
    for (size_t index = 0; index < layers_.size(); ++index)
      ExchangeLayerPixels(*layers_[index], *others[index]);
    Document().InvalidateAll();
    Document().RefreshLayerDisplays();
  }

  std::vector<LayerRef> LinkedLayers() const {
    const TImageData& image = *Document().ImageData();
    std::vector<LayerRef> layers;
    for (const int index : LayersToMove(image)) layers.push_back(image.GetLayerRef(index));
    return layers;
  }

  std::vector<LayerRef> Moved(LongPoint offset) const {
    std::vector<LayerRef> moved;
    for (const LayerRef& layer : layers_) {
      const auto step = BeginProgressStep(std::ssize(moved), std::ssize(layers_));
      // Only clones have been changed at this point, so cancelling leaves the layers as they were.
      CheckForAbort();
      TLayer& copy = *moved.emplace_back(layer->Clone());
      copy.TrimToContent();
      copy.MoveBy(offset, Document().Mode());
      if (!copy.HasPlacementRect()) continue;
      // The place kept for a photo moves along, in its own units: 10 pixels at 144 per inch are
      // 327680 units, or 5 points. It is rounded once, after the sum.
      const RealRect place =
          ToRealRect(copy.placement.rect) + ToRealPoint(offset) * PlacementUnitsPerPixel(Document());
      copy.placement.rect = LongRect::FromPoints(Round(place.TopLeft()), Round(place.BottomRight()));
    }
    return moved;
  }

  std::vector<LayerRef> layers_;
  std::vector<LayerRef> others_;
};

// Moves the pixels of the edited channels within the bounds of the image, when nothing is selected
// and no layers are to move. Pixels pushed over the edge survive only in `other_`.
class TMoveChannelsCommand : public TMoveCommand {
public:
  using TMoveCommand::TMoveCommand;

private:
  void Do() override {
    const TProgressTask task(Number());
    other_ = Moved(Document().ImageData()->GetChannels(), offset_);
    // The alternate set no longer fits channels that have moved. What is prepared here lacks the
    // pixels if a channel of the layer moves, and the mask if the mask does; the rest is kept.
    if (const LayerRef layer = Document().ImageData()->GetTargetLayerRef()) {
      otherAlternate_ = layer->alternate;
      if (channels_ & Document().ImageData()->LayerChannelMask())
        otherAlternate_ = {.mask = otherAlternate_.mask};
      if (IsChannelInMask(Document().MaskSlot(), channels_)) otherAlternate_.mask = nullptr;
    }
    Exchange();
  }

  // From the first pixels again, so that what has left the image comes back.
  bool MoveFurther(const TImageView& view, LongPoint offset) override {
    if (Document().Selection().HasSelection() || MovesLayers(view)) return false;
    // After Do, `other_` holds the unmoved channels. A move by 10 and then by -10 copies them with
    // offset 0, and nothing is missing at the edge.
    ChannelSet moved = Moved(other_, offset_ + offset);
    // Exchange() would also swap the alternate sets a second time and bring the outdated one back,
    // so only the channels are exchanged.
    ExchangeWith(moved);
    return true;
  }

  void Exchange() override {
    if (const LayerRef layer = Document().ImageData()->GetTargetLayerRef()) {
      std::swap(layer->alternate, otherAlternate_);
    }
    ExchangeWith(other_);
  }

  void ExchangeWith(ChannelSet& channels) {
    // Slots that are empty in `channels` are passed over, so channels that did not move stay in
    // place.
    Document().ImageData()->ExchangeNonEmptyChannels(channels);
    Document().InvalidateAll(channels_);
  }

  ChannelSet Moved(const ChannelSet& channels, LongPoint offset) const {
    const LongRect& bounds = Document().GetBounds();
    ChannelSet moved;
    for (const int slot : SlotsInMask(channels_)) {
      const auto step = BeginProgressStep(moved.CountPresent(), CountMaskBits(channels_));
      // What the move uncovers shows this fill value, which depends on the channel.
      moved[slot] = NewConstantPixelBuffer(bounds, channels[slot]->Depth(),
                                           FillValueForSelection(Document(), channels_, slot));
      channels[slot]->CopyOffsetTo(offset, *moved[slot], bounds, {.progress = Progress::kShown});
    }
    return moved;
  }

  ChannelSet other_;
  AlternateSet otherAlternate_;
};

std::unique_ptr<TMoveCommand> NewMoveCommand(TImageView& view, MoveRequest request) {
  // A selection goes before layers, and layers before channels. Without a selection there is no
  // outline to move and nothing to copy, so the kind becomes kPixels.
  if (view.Document().Selection().HasSelection())
    return std::make_unique<TMoveSelectionCommand>(view, request);
  request.kind = MoveKind::kPixels;
  if (MovesLayers(view)) return std::make_unique<TMoveLayersCommand>(view, request);
  return std::make_unique<TMoveChannelsCommand>(view, request);
}

void PerformMove(TImageView& view, const MoveRequest& request) {
  TImageDocument& document = view.Document();
  auto* last = dynamic_cast<TMoveCommand*>(document.GetLastCommand());
  // MergeMove has already moved the document when it returns true, so a new command is performed
  // only if it was not asked or refused.
  if (!request.mayMerge || !last || !last->MergeMove(view, request)) {
    document.PerformCommand(NewMoveCommand(view, request));
  }
  // Read after the move, and empty without a selection, so moving layers or channels does not
  // scroll the view.
  const LongRect moved = document.Selection().GetClippedSelection().rect;
  if (request.scrollsIntoSight && !moved.IsEmpty() && !view.VisibleImageRect().Overlaps(moved)) {
    view.ScrollToCentre(moved.TopLeft() + LongPoint{moved.Height() / 2, moved.Width() / 2});
  }
}

}  // namespace

// What it moves, and whether it merges, is decided when its turn comes.
void PostMove(TImageView& view, const MoveRequest& request) {
  // The view may be gone when the action runs, so it is held weakly and tested. The request is
  // captured as a copy, because the caller's may not last that long.
  PostAction(&view.Document(), [view = TWeakRef<TImageView>(&view), request] {
    if (view) PerformMove(*view.Get(), request);
  });
}
