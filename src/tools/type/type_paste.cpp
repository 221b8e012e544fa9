/*
 * Places lettering as a floating image in the foreground colour, as a command that can be undone.
 * Building the command chains the steps that deselect, find or add the layer and drop the
 * alternate. Carrying it out renders the mask, wraps it with plain colour planes and swaps the
 * result into the document's selection. From then on other_ holds whichever floating state the
 * document does not, so undo and redo are the same swap.
 */
#include "tools/type/type_paste.h"

#include <utility>

#include "codes/tools/type.h"
#include "commands/base/alternate_swap.h"
#include "commands/base/preconditions.h"
#include "commands/layers/layer_commands.h"
#include "commands/layers/layer_rules.h"
#include "commands/layers/select_layer.h"
#include "commands/selection/selection_commands.h"
#include "commands/selection/selection_masks.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/view_colors.h"
#include "foundation/progress/progress.h"
#include "foundation/resources/resources.h"

namespace {

// Null when the target stays what it is.
std::unique_ptr<TImageCommand> PrepareTextLayer(TImageView& view) {
  const TImageData& image = *view.Document().ImageData();
  // Words for the quick mask or an alpha channel belong to no layer.
  const ChannelMask ofLayers =
      CompositeMaskForMode(view.Document().Mode()) | ChannelMaskBit(image.MaskSlot());
  if ((view.TargetChannels() & ofLayers) == 0) return nullptr;

  // A layer that exists already is used even where no further one could be added.
  if (const std::optional<int> layer = FindLetteringLayer(image)) return NewSelectLayerCommand(view, *layer);
  if (view.Role() == ViewRole::kScratch || !CanAddLayer(&view)) return nullptr;

  const int above = image.GetTargetLayer() + 1;
  // The new layer goes right above the target. If the target is layer 2 and layer 3 is grouped
  // with it, the new layer 3 must be grouped as well, or it would split the group.
  const bool isInGroup = above < image.CountLayers() && image.IsLayerGrouped(above);
  return NewAddLayerCommand(view, {.info = LayerInfo{.name = GetIndexedString(kTextLetteringLayer)},
                                   .grouping = isInGroup ? Grouping::kWithLayerBelow : Grouping::kAlone,
                                   .index = above});
}

class TTypePasteCommand final : public TImageCommand {
public:
  // The layer is looked up now, from the image as it stands when the command is built, not when it
  // is carried out.
  TTypePasteCommand(TImageView& view, MaskSourceRef letters)
      : TImageCommand(kCmdPlaceType, view), letters_(std::move(letters)) {
    ChainCommand(NewDropSelectionCommand(Document()));
    ChainCommand(PrepareTextLayer(view));
    ChainCommand(NewDropAlternateCommand(view));
  }

private:
  void Do() override {
    // The command may be carried out later than it was built, so the view is looked up again and
    // must still be there and allow painting.
    if (!View()) RaiseFailure(kErrSilent);
    CheckCanPaint(*View());
    const TProgressTask task(Number());
    other_ = BuildFloating(*View());
    Document().Selection().SwapFloating(other_, Progress::kShown);
  }

  void Undo() override { Document().Selection().SwapFloating(other_); }
  void Redo() override { Undo(); }

  FloatingImageRef BuildFloating(const TImageView& view) const {
    // Rendering takes 0.7 of the progress shown; the rest is left for the swap.
    const auto part = BeginProgressPart(0.7);
    const PixelBufferRef shape =
        NormalizeMaskChannel(RenderMaskSource(*letters_, letters_->GetSourceBounds()));
    // A mask without anything to paste ends the command silently, before the document's floating
    // image is touched.
    if (!shape) RaiseFailure(kErrSilent);

    ChannelSet colors;
    // Each targeted channel gets one even value over the whole rectangle. The letters' form lies
    // in shapeMask alone, so edges stay smooth in all channels alike.
    for (const int slot : SlotsInMask(view.TargetChannels())) {
      colors[slot] = NewConstantPixelBuffer(shape->Bounds(), Document().Depth(), ForegroundValue(view, slot));
    }
    FloatingImageRef floating = MakeCounted<TFloatingImage>(colors);
    floating->shapeMask = shape;
    return floating;
  }

  MaskSourceRef letters_;
  FloatingImageRef other_;
};

}  // namespace

// Compares the whole name and takes the lowest match, so a renamed layer is no longer found and a
// second one of that name is ignored.
std::optional<int> FindLetteringLayer(const TImageData& image) {
  const std::string name = GetIndexedString(kTextLetteringLayer);
  for (int index = 0; index < std::ssize(image.Layers()); ++index) {
    if (image.GetLayerName(index) == name) return index;
  }
  return std::nullopt;
}

std::unique_ptr<TImageCommand> NewTypePasteCommand(TImageView& view, MaskSourceRef letters) {
  return std::make_unique<TTypePasteCommand>(view, std::move(letters));
}
