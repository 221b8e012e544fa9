/*
 * Connects the menu items for layers with the commands behind them. Each item is a pair of
 * functions on the same ViewMenuState: one tells whether the item is enabled, and for some also
 * its text, and the other posts the command or asks first. Both must decide by the same
 * conditions, or an item would do something other than it says. While something floats, Delete
 * turns to that, and the items for masks, merging and flattening wait.
 */
#include "commands/layers/layer_menu.h"

#include <algorithm>

#include "commands/layers/float_to_layer.h"
#include "commands/layers/layer_commands.h"
#include "commands/layers/layer_masks.h"
#include "commands/layers/layer_rules.h"
#include "commands/layers/pixel_layer_target.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"

namespace {

// What floats stands in the target layer's place, so the items for layers wait until it is deposited.
bool HasLayerAtHand(const ViewMenuState& state) {
  return !state.isFlat && !state.document.Selection().HasFloatingImage();
}

CommandState CanDeleteTargetLayer(const ViewMenuState& state) {
  if (state.document.Selection().HasFloatingImage()) return CommandState(true).Text(kTextDeleteFloatingItem);
  // Layers with projectData do not count, and more than one of the others must exist, so deleting
  // never leaves the image without an ordinary layer.
  const auto isOrdinary = [](const LayerEntry& entry) { return !entry.layer->projectData; };
  return CommandState(std::ranges::count_if(state.image.Layers(), isOrdinary) > 1).Text(kTextDeleteLayerItem);
}

void DeleteTargetLayer(const ViewMenuState& state) {
  // The same test as for the text: the floating image goes first, and the layer is deleted only
  // when nothing floats.
  PostEvent(state.document.Selection().HasFloatingImage()
                ? NewRemoveFloatingCommand(state.document)
                : NewDeleteLayerCommand(state.view, state.targetLayer));
}

CommandState CanAddOrRemoveMask(const ViewMenuState& state) {
  // An opaque target gets no mask. The text follows targetHasMask, as does the choice in
  // AddOrRemoveMask.
  return CommandState(HasLayerAtHand(state) && !state.targetIsOpaque)
      .Text(state.targetHasMask ? kTextRemoveLayerMask : kTextAddLayerMask);
}

void AddOrRemoveMask(const ViewMenuState& state) {
  if (state.targetHasMask) return PostRemoveLayerMaskCommand(state.document, state.targetLayer);
  PostEvent(NewAddLayerMaskCommand(state.document, EditAfterwards::kMask));
}

// Also while the layer's mask is edited, as it is right after Add Mask.
bool CanMergeVisible(const ViewMenuState& state) {
  // True only when the mask is the one channel being edited, not when it is edited together with
  // others.
  const bool editsMask = state.targetChannels == ChannelMaskBit(state.image.MaskSlot());
  return HasLayerAtHand(state) && (state.targetsLayerColors || editsMask) && state.canEditTarget &&
         state.visibleLayerCount > 1;
}

void PostMergeVisible(const ViewMenuState& state) {
  // With Alt held, the result goes into a new layer and the visible ones stay; otherwise they are
  // merged into the lowest of them.
  const MergeInto into = Application().AltDownAtCommand() ? MergeInto::kNewLayer : MergeInto::kLowestVisible;
  PostEvent(NewMergeVisibleCommand(state.view, into));
}

// Positive steps lead up and negative ones down, and the goal is held within the list. With 5
// layers and the target at 3, one step up and kMaxLayerCount steps both lead to 4. At 4 neither
// changes the place, so both items are disabled.
void AddArrangeItem(PhotoCommands& commands, CommandNumber number, int steps) {
  // Captured by value, here and below, because the functions are kept and called long after this
  // one has returned.
  const auto place = [=](const ViewMenuState& state) {
    return std::clamp(state.targetLayer + steps, 0, state.layerCount - 1);
  };
  commands.Add(
      number, [=](const ViewMenuState& state) { return place(state) != state.targetLayer; },
      [=](const ViewMenuState& state) {
        PostEvent(NewMoveLayerCommand(state.view, state.targetLayer, place(state)));
      });
}

}  // namespace

void InstallLayerCommands(Features& features) {
  features.Shared<LayerHooks>().makeTarget = NewPixelLayerTarget;

  PhotoCommands& commands = PhotoCommandsOf(features);
  commands.Add(kCmdDeleteTargetLayer, CanDeleteTargetLayer, DeleteTargetLayer);
  commands.Add(kCmdAddOrRemoveMask, CanAddOrRemoveMask, AddOrRemoveMask);
  commands.Add(kCmdMergeVisible, CanMergeVisible, PostMergeVisible);
  commands.Add(kCmdFlatten, HasLayerAtHand,
               [](const ViewMenuState& state) { PostFlattenCommand(state.view); });
  commands.Add(
      kCmdDuplicate,
      [](const ViewMenuState& state) { return CanAddLayer(&state.view, TargetNeeded::kComposite); },
      [](const ViewMenuState& state) { PostEvent(NewDuplicateToLayerCommand(state.view)); });
  // More steps than any layer can have to go, so the clamping always ends at the top, and with the
  // minus sign at the bottom.
  AddArrangeItem(commands, kCmdBringToFront, kMaxLayerCount);
  AddArrangeItem(commands, kCmdBringForward, 1);
  AddArrangeItem(commands, kCmdSendBackward, -1);
  AddArrangeItem(commands, kCmdSendToBack, -kMaxLayerCount);
}
