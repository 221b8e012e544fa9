/*
 * Makes the commands that add, delete, reorder, merge and flatten layers. The factories wrap a
 * lambda in a TRearrangeCommand, whose Rearrange hands it a LayerStack and the document; the
 * lambda edits the stack and only reads the document. Indexes are therefore checked or clamped
 * against the stack as it is when the command runs, not when it was made. A stack holds either a
 * list of layers with a target, or just flat colours, and the helpers have to keep the target and
 * the grouping right whenever positions shift.
 */
#include "commands/layers/layer_commands.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "codes/commands/clipboard.h"
#include "commands/layers/layer_rules.h"
#include "commands/layers/layer_stack_command.h"
#include "commands/selection/selection_commands.h"
#include "core/failure.h"
#include "document/image/image_document.h"
#include "document/image/new_layers.h"
#include "document/view/image_view.h"
#include "foundation/progress/progress.h"
#include "foundation/services.h"

namespace {

using Rearrangement = std::function<void(LayerStack&, const TImageDocument&)>;

// The lambda runs after the factory has returned, so it must capture by value.
class TRearrangeCommand : public TLayerStackCommand {
public:
  using TLayerStackCommand::Channels;

  TRearrangeCommand(CommandNumber number, TImageView& view, Channels channels, Rearrangement rearrange)
      : TLayerStackCommand(number, view, channels), rearrange_(std::move(rearrange)) {}

private:
  void Rearrange(LayerStack& stack) override { rearrange_(stack, Document()); }

  Rearrangement rearrange_;
};

std::unique_ptr<TImageCommand> Rearranging(CommandNumber number, TImageView& view, Rearrangement rearrange) {
  return std::make_unique<TRearrangeCommand>(number, view, TRearrangeCommand::Channels::kKeep,
                                             std::move(rearrange));
}

std::unique_ptr<TImageCommand> RearrangingToEdit(CommandNumber number, TImageView& view,
                                                 Rearrangement rearrange) {
  return std::make_unique<TRearrangeCommand>(number, view, TRearrangeCommand::Channels::kEditColors,
                                             std::move(rearrange));
}

// A command may wait in the queue behind one that takes its layer away.
void RequireLayer(const LayerStack& stack, int index) {
  if (index < 0 || index >= std::ssize(stack.layers)) RaiseFailure(kErrSilent);
}

// MakeLayered comes first, so that the colours of a flat image count as a layer when the index is
// applied. No index means on top, and one out of range is clamped: with 3 layers, 7 becomes 3. The
// new layer becomes the target.
void InsertLayer(LayerStack& stack, LayerEntry entry, std::optional<int> index) {
  MakeLayered(stack);
  const int count = static_cast<int>(stack.layers.size());
  if (count >= kMaxLayerCount) RaiseFailure(kErrTooManyLayers);
  stack.target = std::clamp(index.value_or(count), 0, count);
  stack.layers.insert(stack.layers.begin() + stack.target, std::move(entry));
}

// The old target if it will do, else the nearest visible layer, first below and then above. Layers of pages
// come last.
int TargetAfterDeleting(const LayerStack& before, int deleted) {
  const int count = static_cast<int>(before.layers.size());
  const auto isUsable = [&](int at) { return at != deleted && !before.layers[at].layer->projectData; };
  const auto isSeen = [&](int at) { return isUsable(at) && before.layers[at].layer->visible; };
  // Layers above the deleted one move down by one place. If layer 2 is the target and is deleted,
  // and 3 is the nearest visible one, the answer is 2.
  const auto afterwards = [&](int at) { return at > deleted ? at - 1 : at; };
  // The old target stays even if it is hidden; visibility counts only when a new one has to be
  // found.
  if (isUsable(before.target)) return afterwards(before.target);
  for (int at = before.target - 1; at >= 0; --at) {
    if (isSeen(at)) return afterwards(at);
  }
  for (int at = before.target + 1; at < count; ++at) {
    if (isSeen(at)) return afterwards(at);
  }
  // With no visible layer left, the nearest hidden one below will do. It lies under the deleted
  // one, so its index needs no shift.
  for (int at = deleted - 1; at >= 0; --at) {
    if (isUsable(at)) return at;
  }
  return 0;
}

void DeleteLayer(LayerStack& stack, const TImageData& image, int index) {
  RequireLayer(stack, index);
  TLayerList& layers = stack.layers;
  // The last layer can't be deleted.
  if (layers.size() == 1) RaiseFailure(kErrSilent);
  // Of two layers, `1 - index` is the one that stays. If that is a background, the photo becomes
  // flat instead of keeping a single layer.
  if (layers.size() == 2 && image.IsLayerOpaque(1 - index)) {
    const LayerRef rest = layers[1 - index].layer;
    stack = {.flatColors = rest->channels, .flatPlaceInFile = rest->placeInFile};
    return;
  }
  // Found before the erasure, because the search counts on the deleted layer still being in its
  // place.
  stack.target = TargetAfterDeleting(stack, index);
  const bool wasBase = !layers[index].IsGrouped();
  auto above = layers.erase(layers.begin() + index);
  // Layers that were grouped with a deleted base are released, up to the next one that isn't
  // grouped. Otherwise they would join whatever lies below.
  for (; wasBase && above != layers.end() && above->IsGrouped(); ++above) above->grouping = Grouping::kAlone;
}

// Walks down to the first layer that isn't grouped, and stops at the bottom in any case. The
// pointer still identifies the base after positions have changed.
const TLayer* BaseOfGroup(const TLayerList& layers, int index) {
  while (index > 0 && layers[index].IsGrouped()) --index;
  return layers[index].layer.Get();
}

// Moves a layer to index `to`. A base takes its whole group along, unless it is moved to a place
// within that group; then it goes alone.
void MoveLayer(LayerStack& stack, int from, int to) {
  RequireLayer(stack, from);
  RequireLayer(stack, to);
  if (from == to) return;
  TLayerList& layers = stack.layers;
  const int count = static_cast<int>(layers.size());
  // Kept by reference and looked up again at the end, since the rotation changes indexes.
  const LayerRef target = layers[stack.target].layer;
  const TLayer* oldBase = BaseOfGroup(layers, from);
  const auto group = [&](int first, int end, Grouping grouping) {
    for (int at = first; at < end; ++at) layers[at].grouping = grouping;
  };

  int last = from;
  while (!layers[from].IsGrouped() && last + 1 < count && layers[last + 1].IsGrouped()) ++last;
  const bool staysInOwnGroup = to > from && to <= last;
  const int size = staysInOwnGroup ? 1 : last - from + 1;
  // From here on `to` is where the first moved layer lands. If a base at 1 with one grouped layer
  // at 2 goes to 3, the size is 2 and `to` becomes 2: the pair ends up at 2 and 3, and the layer
  // from 3 goes to 1.
  if (to > last) to -= size - 1;

  const auto at = [&](int index) { return layers.begin() + index; };
  if (to < from) {
    std::rotate(at(to), at(from), at(from + size));
  } else {
    std::rotate(at(from), at(from + size), at(to + size));
  }

  if (staysInOwnGroup) {
    // The layers that the base has passed are now below it and stand alone. Those still above it
    // stay grouped with it.
    group(from, to, Grouping::kAlone);
  } else if (to + size < count && layers[to + size].IsGrouped()) {
    // A grouped layer right above the landing place means that the move ended inside a group, so
    // all the moved layers join it; a base left ungrouped there would split it.
    group(to, to + size, Grouping::kWithLayerBelow);
  } else if (BaseOfGroup(layers, to) != oldBase) {
    // A grouped layer that has left its base is released. One that went to the top of its own
    // group still finds the old base and stays grouped.
    layers[to].grouping = Grouping::kAlone;
  }
  stack.target = static_cast<int>(std::ranges::find(layers, target, &LayerEntry::layer) - layers.begin());
}

bool IsEntryVisible(const LayerEntry& entry) {
  return entry.layer->visible;
}

void Flatten(LayerStack& stack, const TImageDocument& document, CommandNumber number) {
  const TProgressTask task(number);
  const auto withoutPrompts = CopyWithoutPrompts(document);
  // Null means there is no such copy, and the document itself is read.
  const TImageDocument& seen = withoutPrompts ? *withoutPrompts : document;
  ChannelSet colors = seen.GetFlattenedChannels(document.GetBounds(), Progress::kShown);
  // Only the colours stay: a flat image has no transparency.
  colors.KeepMasked(CompositeMaskForMode(document.Mode()));
  stack = {.flatColors = colors.Clone()};
}

LayerRef MergedLayer(const TImageDocument& document) {
  const TProgressTask task(kCmdMergeVisible);
  const auto withoutPrompts = CopyWithoutPrompts(document);
  const TImageDocument& seen = withoutPrompts ? *withoutPrompts : document;
  ChannelSet merged = seen.GetMergedChannels(document.GetBounds(), Progress::kShown);
  // Unlike in Flatten, the transparency is kept, so that empty places stay empty in the merged
  // layer.
  merged.KeepMasked(CompositeMaskForMode(document.Mode()) | ChannelMaskBit(kTransparencySlot));
  const auto layer = MakeCounted<TLayer>();
  layer->channels = merged.Clone();
  layer->placeInFile = kMergedLayer;
  return layer;
}

void MergeVisible(LayerStack& stack, const TImageDocument& document, MergeInto into) {
  const TImageData& image = *document.ImageData();
  TLayerList& layers = stack.layers;
  if (layers.empty()) RaiseFailure(kErrSilent);
  // With a background at the bottom and nothing hidden, no layer would remain beside the merged
  // one, so the photo becomes flat.
  if (into == MergeInto::kLowestVisible && image.IsLayerOpaque(0) &&
      std::ranges::all_of(layers, IsEntryVisible)) {
    return Flatten(stack, document, kCmdMergeVisible);
  }

  const LayerRef merged = MergedLayer(document);
  const auto lowest = std::ranges::find_if(layers, IsEntryVisible);
  // The merged layer goes on top and the others stay as they are. This is also the way out when no
  // layer is visible.
  if (into == MergeInto::kNewLayer || lowest == layers.end()) {
    PixelBufferRef& transparency = merged->channels[kTransparencySlot];
    // The merge may come without a transparency channel; the layer then gets one that is opaque
    // throughout.
    if (!transparency) transparency = NewConstantPixelBuffer(image.Bounds(), 8, 255);
    merged->info.name = MakeDefaultLayerName(image);
    return InsertLayer(stack, {merged}, std::nullopt);
  }
  stack.target = static_cast<int>(lowest - layers.begin());
  merged->info.name = image.GetLayerName(stack.target);
  // Name and link group are taken over before the entry is replaced, as it holds them.
  merged->linkGroup = lowest->layer->linkGroup;
  *lowest = {merged};
  // Hidden layers stay. If 1 and 3 of four layers are visible, the result is 0, the merged one and
  // 2. Nothing below the merged layer is erased, so the target index still holds.
  layers.erase(std::remove_if(lowest + 1, layers.end(), IsEntryVisible), layers.end());
}

// Activities add layers too, and what they work on may have lost a colour channel meanwhile.
void RequireModeWithLayers(const TImageDocument& document) {
  if (ModeAllowsLayers(document.Mode(), document.Depth())) return;
  // The alert has told the reason, so the failure that ends the command is a silent one.
  GetServices().showAlert({.number = kAlertCannotAddLayer});
  RaiseFailure(kErrSilent);
}

}  // namespace

AddLayerRequest ProposeLayerAboveTarget(const TImageDocument& document) {
  const TImageData& image = *document.ImageData();
  const int index = image.GetTargetLayer() + 1;
  // If the layer above the target is grouped, the new one lands within the group and has to be
  // grouped too, or it would cut the group in two.
  const bool isInsideGroup = index < image.CountLayers() && image.IsLayerGrouped(index);
  return {.grouping = isInsideGroup ? Grouping::kWithLayerBelow : Grouping::kAlone, .index = index};
}

std::unique_ptr<TImageCommand> NewAddLayerCommand(TImageView& view, const AddLayerRequest& request) {
  // Checked when the command is made, so a mode that can't have layers stops it before it is
  // posted.
  RequireModeWithLayers(view.Document());
  return RearrangingToEdit(kCmdNewLayer, view, [=](LayerStack& stack, const TImageDocument& document) {
    if (request.content == NewLayerContent::kBackground) {
      const LayerInfo info = {.name = DefaultLayerName(0)};
      // A background goes to the bottom, whatever index was asked for.
      return InsertLayer(stack, {NewLayerForDocument(document, info, {.transparency = false})}, 0);
    }
    // Without settings in the request, the default name is found when the command runs, from the
    // layers the document has by then.
    const LayerInfo info =
        request.info.value_or(LayerInfo{.name = MakeDefaultLayerName(*document.ImageData())});
    const LayerRef layer = NewLayerForDocument(document, info);
    if (request.content == NewLayerContent::kNeutral && BlendModeHasNeutralColor(info.blendMode)) {
      // Opaque all over, so that the neutral colour covers the canvas. A mode without such a
      // colour leaves the layer as it was made.
      layer->channels[kTransparencySlot]->Fill(255);
    }
    InsertLayer(stack, {layer, request.grouping}, request.index);
  });
}

std::unique_ptr<TImageCommand> NewAddLayerCommandWithLayer(TImageView& view, LayerRef layer,
                                                           const LayerInsertion& insertion) {
  RequireModeWithLayers(view.Document());
  // The lambda holds a reference to the layer, not a copy, so the caller shouldn't change it
  // afterwards.
  return RearrangingToEdit(insertion.number, view, [=](LayerStack& stack, const TImageDocument&) {
    InsertLayer(stack, {layer, insertion.grouping}, insertion.index);
  });
}

LayerInfo ProposeLayerFromBackground(const TImageDocument& document) {
  return {.name = MakeDefaultLayerName(*document.ImageData(), 0)};
}

std::unique_ptr<TImageCommand> NewLayerFromBackgroundCommand(TImageView& view, const LayerInfo& info) {
  return Rearranging(kCmdLayerFromBackground, view, [=](LayerStack& stack, const TImageDocument& document) {
    MakeLayered(stack);
    // The stack may share its layers with the document, so the changes go to a clone.
    const LayerRef layer = stack.layers.front().layer->Clone();
    layer->info = info;
    layer->preserveTransparency = false;
    if (!layer->HasTransparency()) {
      // Opaque everywhere, so the photo looks the same as before.
      layer->channels[kTransparencySlot] = NewConstantPixelBuffer(document.GetBounds(), 8, 255);
      layer->alternate.channels.Clear();
    }
    stack.layers.front() = {layer};
    stack.target = 0;
  });
}

std::unique_ptr<TImageCommand> NewDeleteLayerCommand(TImageView& view, int index) {
  return Rearranging(kCmdDeleteLayer, view, [=](LayerStack& stack, const TImageDocument& document) {
    DeleteLayer(stack, *document.ImageData(), index);
  });
}

std::unique_ptr<TImageCommand> NewMoveLayerCommand(TImageView& view, int from, int to) {
  return RearrangingToEdit(kCmdReorderLayers, view,
                           [=](LayerStack& stack, const TImageDocument&) { MoveLayer(stack, from, to); });
}

std::unique_ptr<TImageCommand> NewLayerOrderCommand(CommandNumber number, TImageView& view, TLayerList layers,
                                                    int target) {
  return RearrangingToEdit(number, view, [=](LayerStack& stack, const TImageDocument&) {
    // The whole stack gives way to the captured one, so `layers` must be complete and `target` an
    // index into it.
    stack = {.layers = layers, .target = target};
  });
}

std::unique_ptr<TImageCommand> NewMergeVisibleCommand(TImageView& view, MergeInto into) {
  return RearrangingToEdit(kCmdMergeVisible, view, [=](LayerStack& stack, const TImageDocument& document) {
    MergeVisible(stack, document, into);
  });
}

std::unique_ptr<TImageCommand> NewFlattenCommand(CommandNumber number, TImageView& view,
                                                 SelectionFate selection) {
  auto command = Rearranging(number, view, [=](LayerStack& stack, const TImageDocument& document) {
    // A photo that is flat by the time the command runs keeps its stack unchanged.
    if (!document.IsFlat()) Flatten(stack, document, number);
  });
  // Dropping the selection is chained, so it belongs to the same command as the flattening.
  if (selection == SelectionFate::kDrop) command->ChainCommand(NewDropSelectionCommand(view.Document()));
  return command;
}

void PostFlattenCommand(TImageView& view) {
  // The question comes before posting, not when the command's turn comes.
  ConfirmDiscardLayers(view.Document(), DiscardReason::kFlatten);
  PostEvent(NewFlattenCommand(kCmdFlatten, view));
}
