/*
 * Pastes a clipboard image in one of two ways. TPlacePasteCommand lets it float over the target
 * channels, limited by the selection if asked; TPasteReducedCommand adds a layer that shows it
 * scaled down to fit a room. Both find the place and build their pixels in Prepare, while the old
 * selection can still be read, and chain last the command that brings the result into the photo.
 * NewPasteLayerCommand chooses between them, and PasteAndPickLayer runs its command and then
 * activates the layer's edit target.
 */
#include "commands/clipboard/paste.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "codes/commands/clipboard.h"
#include "commands/base/alternate_swap.h"
#include "commands/clipboard/place_image.h"
#include "commands/convert/convert_channels.h"
#include "commands/layers/layer_rules.h"
#include "commands/selection/float_selection.h"
#include "commands/selection/selection_commands.h"
#include "commands/transform/layer_source.h"
#include "commands/transform/piece.h"
#include "document/image/layer_target.h"
#include "document/image/project_pages.h"
#include "document/view/image_view.h"
#include "foundation/progress/progress.h"
#include "framework/windows/alert.h"

namespace {

enum class ShownWhere { kEverywhere, kInsideSelection, kOutsideSelection };

// Without a target, PlaceOfPaste centres the image on the selection or the visible part.
struct Placing {
  ShownWhere shown = ShownWhere::kEverywhere;
  std::optional<LongRect> target = {};
};

// Null when nothing of it would show.
FloatingImageRef TrimFloating(const TFloatingImage& floating, const TImageDocument& document) {
  // Null comes from an empty shape as well as from one wholly off the canvas. Prepare turns either
  // into a silent failure before the photo changes.
  const PixelBufferRef shape = NormalizeMaskChannel(floating.shapeMask);
  return shape && IsAnyOnCanvas(document, shape, shape->Bounds()) ? floating.Duplicate(shape) : nullptr;
}

// Lets the image float over the target channels, in place of the selection.
class TPlacePasteCommand : public TImageCommand {
public:
  // `before` is done first.
  TPlacePasteCommand(CommandNumber number, TImageView& view, ClipboardImageRef image, const Placing& placing,
                     std::unique_ptr<TImageCommand> before = nullptr)
      : TImageCommand(number, view), image_(std::move(image)), placing_(placing) {
    ChainCommand(std::move(before));
    // Prepare adds the floating image behind these, so the old selection is gone before the new
    // one takes its place.
    ChainCommand(NewDropSelectionCommand(Document(), OffCanvas::kDiscard));
    ChainCommand(NewDropAlternateCommand(view));
  }

private:
  // The photo and its selection are still as they were.
  void Prepare() override {
    const TProgressTask task(Number());
    FloatingImageRef floating = View() ? BuildFloating(*View()) : nullptr;
    if (floating) floating = TrimFloating(*floating, Document());
    if (!floating) RaiseFailure(kErrSilent);
    ChainCommand(NewFloatingReplaceCommand(Document(), floating));
  }

  FloatingImageRef BuildFloating(const TImageView& view) const {
    const LongPoint place = PlaceOfPaste(view, image_->Size(), placing_.target);
    const FloatingImageRef floating = image_->MakeFloating(Document(), view.TargetChannels(), place);
    if (placing_.shown == ShownWhere::kInsideSelection) {
      // The selection goes into a mask of its own and leaves the image's shape whole. Null means
      // that there is nothing to paste into, and Prepare then fails.
      floating->secondMask = ClippedSelectionMask(Document());
      if (!floating->secondMask) return nullptr;
    } else if (placing_.shown == ShownWhere::kOutsideSelection) {
      floating->secondMask = SelectionOverImage(Document());
      // Turns the selection inside out: a fully selected pixel goes from 255 to 0 and hides the
      // image, an unselected one goes from 0 to 255 and shows it.
      floating->secondMask->InvertAll();
      floating->pastedBehind = true;
    }
    return floating;
  }

  ClipboardImageRef image_;
  Placing placing_;
};

// In the mode of the photo, with the mask as its transparency.
LayerSource SourceOfImage(const TClipboardImageView& image, const TImageDocument& photo) {
  const std::unique_ptr<TImageDocument> picture = image.ToPhoto();
  const ChannelSet& channels = picture->ImageData()->GetLayerRef(0)->channels;
  LayerSource source = {ConversionBetween(*picture, photo)(channels), QuadFromRect(channels.Bounds())};
  // Transparency is no colour, so it is taken from the layer as it was before the conversion.
  source.channels[kTransparencySlot] = channels[kTransparencySlot];
  return source;
}

// Adds a layer that shows the image no larger than `room`.
class TPasteReducedCommand : public TImageCommand {
public:
  TPasteReducedCommand(TImageView& view, ClipboardImageRef image, LayerPaste paste)
      : TImageCommand(paste.number, view), image_(std::move(image)), paste_(std::move(paste)) {
    ChainCommand(NewDropSelectionCommand(Document()));
  }

private:
  void Prepare() override {
    if (!View()) RaiseFailure(kErrSilent);
    const TProgressTask task(Number());
    const LongPoint size = image_->Size();
    // The 1.0 keeps a small image from being enlarged. One that is 3000 wide and 2000 high gets a
    // scale of 1/3 in a room of 1000 by 1000 and becomes 1000 by 667. However thin the image, each
    // side keeps at least one pixel. Both `room` and `newLayer` must be set by now, as neither is
    // tested here.
    const double scale = std::min({1.0, double(paste_.room->v) / size.v, double(paste_.room->h) / size.h});
    const auto scaled = [=](int32_t side) { return std::max(1, int32_t(std::lround(side * scale))); };
    const LongPoint reduced = {scaled(size.v), scaled(size.h)};

    LayerSource source = SourceOfImage(*image_, Document());
    // Only the corners shrink. The source keeps all the pixels of the image, so the layer can
    // later be made anew from them at another size.
    source.corners = QuadFromRect(LongRect::At(PlaceOfPaste(*View(), reduced, paste_.target), reduced));
    const AddLayerRequest& request = *paste_.newLayer;
    const LayerRef layer = NewLayerForDocument(
        Document(), request.info.value_or(LayerInfo{.name = MakeDefaultLayerName(*Document().ImageData())}));
    ShowSource(*layer, source, Document().Mode());
    ChainCommand(NewAddLayerCommandWithLayer(*View(), layer, {request.grouping, request.index, Number()}));
  }

  ClipboardImageRef image_;
  LayerPaste paste_;
};

LongRect DefaultPasteTarget(const TImageView& view) {
  const TSelection& selection = view.Document().Selection();
  const LongRect side = ShownSide(view.Document());
  // A selection or a view that lies wholly beside the shown side leaves nothing here, and the
  // whole side is used instead.
  const LongRect rect = side.Intersect(selection.HasSelection() ? selection.GetClippedSelection().rect
                                                                : view.VisibleImageRect());
  return rect.IsEmpty() ? side : rect;
}

}  // namespace

LongPoint PlaceOfPaste(const TImageView& view, LongPoint size, std::optional<LongRect> target) {
  const LongRect around = target ? *target : DefaultPasteTarget(view);
  const LongRect side = ShownSide(view.Document());
  // Centres first, then keeps the far edge inside, then the near one. On a side from 0 to 100, a
  // height of 40 around 80 to 100 would start at 70 and is pulled back to 60. For a height of 140
  // the inner limit is -40, and the outer one lifts it to 0: an image too large for the side
  // begins at its top left and runs over at the other end.
  return {std::max(side.top, std::min((around.top + around.bottom - size.v) / 2, side.bottom - size.v)),
          std::max(side.left, std::min((around.left + around.right - size.h) / 2, side.right - size.h))};
}

LongRect MiddleHalfOf(const TImageDocument& document) {
  const LongRect side = ShownSide(document);
  // A quarter comes off at every edge: a side with rows 0 to 400 keeps 100 to 300.
  return side.InsetByPoint({side.Height() / 4, side.Width() / 4});
}

std::unique_ptr<TImageCommand> NewPasteCommand(TImageView& view, ClipboardImageRef image) {
  return std::make_unique<TPlacePasteCommand>(kCmdPaste, view, std::move(image), Placing{});
}

std::unique_ptr<TImageCommand> NewPasteIntoCommand(TImageView& view, ClipboardImageRef image) {
  return std::make_unique<TPlacePasteCommand>(kCmdPasteInto, view, std::move(image),
                                              Placing{ShownWhere::kInsideSelection});
}

std::unique_ptr<TImageCommand> NewPasteBehindCommand(TImageView& view, ClipboardImageRef image) {
  return std::make_unique<TPlacePasteCommand>(kCmdPasteBehind, view, std::move(image),
                                              Placing{ShownWhere::kOutsideSelection});
}

std::unique_ptr<TImageCommand> NewPasteLayerCommand(TImageView& view, ClipboardImageRef image,
                                                    const LayerPaste& paste) {
  // A room goes with a new layer, so `newLayer` has to be set too. `target` still decides the
  // place.
  if (paste.room) return std::make_unique<TPasteReducedCommand>(view, std::move(image), paste);
  auto before = paste.newLayer ? NewAddLayerCommand(view, *paste.newLayer) : nullptr;
  // An empty command that holds the others together, so that adding the layer, floating the image
  // and dropping it are one step. The last drop leaves nothing floating over the layer.
  auto command = std::make_unique<TImageCommand>(paste.number, view);
  command->ChainCommand(std::make_unique<TPlacePasteCommand>(
      paste.number, view, std::move(image), Placing{.target = paste.target}, std::move(before)));
  command->ChainCommand(NewDropSelectionCommand(view.Document()));
  return command;
}

void PasteAndPickLayer(TImageView& view, ClipboardImageRef image, const LayerPaste& paste) {
  // Asked only when a layer is to be added. A refusal ends with the notice, and no command is
  // made.
  if (paste.newLayer && !CanAddLayer(&view, TargetNeeded::kComposite))
    return AlertNotice(kAlertCannotAddLayer);
  // Dispatched, not posted, because the target layer is read right after it and has to be the one
  // that got the paste.
  DispatchEvent(NewPasteLayerCommand(view, std::move(image), paste));
  // No command: the paste stays the one that Undo takes back.
  const LayerRef layer = view.Document().ImageData()->GetTargetLayerRef();
  if (TLayerTarget* target = layer ? EditTargetOf(*layer) : nullptr) target->Activate(view);
}
