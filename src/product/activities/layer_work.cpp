/*
 * Small layer operations that activities combine between their steps. Those that build a layer or
 * a command leave the photo as it is until the result is dispatched, while the others dispatch at
 * once. Changes to the stack go through commands that rearrange a LayerStack and set its target as
 * well. What an activity does unasked goes through TidyUp, which joins it to the step before.
 */
#include "product/activities/layer_work.h"

#include <algorithm>
#include <utility>

#include "codes/commands/fill.h"
#include "codes/commands/layers.h"
#include "codes/product/tips.h"
#include "commands/clipboard/clipboard_image.h"
#include "commands/layers/layer_commands.h"
#include "commands/layers/layer_stack_command.h"
#include "commands/layers/select_layer.h"
#include "commands/selection/selection_commands.h"
#include "document/image/layer_target.h"
#include "document/image/new_layers.h"
#include "document/shapes/draw_words.h"
#include "document/view/image_view.h"
#include "framework/application/application_base.h"
#include "product/controller/button_commands.h"
#include "text/editing/words_commands.h"

namespace {

class TReplaceLayersCommand : public TLayerStackCommand {
public:
  TReplaceLayersCommand(CommandNumber number, TImageView& view, int first, int last, LayerRef layer)
      : TLayerStackCommand(number, view, Channels::kEditColors),
        first_(first),
        last_(last),
        layer_(std::move(layer)) {}

private:
  void Rearrange(LayerStack& stack) override {
    // With first 1 and last 3 this erases the entries 2 and 3, and entry 1 stays to receive the
    // new layer. If both are equal the range is empty, and one layer is simply exchanged.
    stack.layers.erase(stack.layers.begin() + first_ + 1, stack.layers.begin() + last_ + 1);
    stack.layers[first_].layer = layer_;
    stack.target = first_;
  }

  int first_;
  int last_;
  LayerRef layer_;
};

bool IsHidden(const LayerEntry& entry) {
  return !entry.layer->visible;
}

class TRemoveHiddenLayersCommand : public TLayerStackCommand {
public:
  explicit TRemoveHiddenLayersCommand(TImageView& view)
      : TLayerStackCommand(kCmdMergeVisible, view, Channels::kEditColors) {}

private:
  void Rearrange(LayerStack& stack) override {
    std::erase_if(stack.layers, IsHidden);
    // The old target may have been erased, so the lowest remaining layer takes over. At least one
    // must remain, which RemoveHiddenLayers makes sure of before it dispatches this.
    stack.target = kPhotoLayer;
  }
};

// `pixels` may cover only a part of the photo.
LayerRef LayerOfPixels(const TImageDocument& photo, const ChannelSet& pixels, const std::string& name) {
  TLayer layer;
  layer.channels = pixels;
  layer.info.name = name;
  return CopyForDocument(layer, photo, {});
}

}  // namespace

int CountLayersOf(const TImageView& view) {
  return view.Document().ImageData()->CountLayers();
}

bool HasSelection(const TImageView& view) {
  return view.Document().Selection().HasSelection();
}

void AskToSelectFirst() {
  AdviseOrAlert(kTipSelectFirst, kAlertNeedsSelection);
  // Leaves by a failure, so callers need no return after it. The silent code fits because the user
  // has been told already.
  RaiseFailure(kErrSilent);
}

void EditColors(TImageView& view) {
  const ChannelMask colors = CompositeMaskForMode(view.Document().Mode());
  if (!view.TargetsComposite()) view.SetChannelState(colors, colors);
}

// The command is only posted, and the flush carries it out before the return. Without that,
// callers that go on to use the target layer would still find the old one.
void TargetLayer(TImageView& view, int index) {
  PostSelectLayerCommand(view, index);
  Application().FlushPostedCommands();
}

void TargetTopLayer(TImageView& view) {
  TargetLayer(view, CountLayersOf(view) - 1);
}

void PickTargetLayer(TImageView& view) {
  // There may be no target layer, and then nothing gets handles.
  if (const LayerRef layer = view.Document().ImageData()->GetTargetLayerRef())
    EditTargetOf(*layer)->Activate(view);
}

LayerRef NewLayerOfSelection(const TImageView& view, const std::string& name) {
  // Whoever has just made a channel may have that as the target, and not the colours.
  const TImageDocument& photo = view.Document();
  // Names the colour channels explicitly, so the result does not depend on which channels the view
  // has as its target.
  const CopySource source = CollectCopySource(photo, CompositeMaskForMode(photo.Mode()));
  return LayerOfPixels(photo, source.AsLayerPixels(), name);
}

void RenderWordsIntoLayer(TImageView& view, TPathList words) {
  TImageDocument& photo = view.Document();
  TPathList others = PathsOf(photo);
  // Leaves the paths that are not among `words`. They become the new path list of the photo.
  std::erase_if(others, [&](const TPathRef& path) { return std::ranges::count(words, path) > 0; });
  auto command = NewAddLayerCommandWithLayer(view, NewLayerOfWords(photo, words));
  // Chained to the new layer, so the words leave the path list as their pixels arrive. Otherwise
  // they would be there twice, as words and as pixels.
  command->ChainCommand(std::make_unique<TPathListCommand>(kCmdNewLayer, photo, std::move(others)));
  DispatchEvent(std::move(command));
}

LayerRef MergedLayers(const TImageView& view, int first, int last) {
  // Works on a clone, because layers outside the range are hidden there to keep them out of the
  // merge. Those inside keep their state, so a hidden one adds nothing.
  const ImageDataRef image = view.Document().ImageData()->Clone();
  for (int index = 0; const LayerEntry& entry : image->Layers()) {
    if (index < first || index > last) entry.layer->visible = false;
    ++index;
  }
  ChannelSet merged = image->GetMergedChannels();
  // Keeps the channels that a layer can have and the transparency, and drops the rest of the
  // merged image.
  merged.KeepMasked(image->LayerChannelMask() | ChannelMaskBit(kTransparencySlot));
  return LayerOfPixels(view.Document(), merged.Clone(), image->GetLayerName(first));
}

std::unique_ptr<TImageCommand> NewReplaceLayersCommand(CommandNumber number, TImageView& view, int first,
                                                       int last, LayerRef layer) {
  return std::make_unique<TReplaceLayersCommand>(number, view, first, last, std::move(layer));
}

void RemoveHiddenLayers(TImageView& view) {
  const TLayerList& layers = view.Document().ImageData()->Layers();
  // With nothing hidden there is no need for a command, and with everything hidden it would empty
  // the stack.
  if (std::ranges::any_of(layers, IsHidden) && !std::ranges::all_of(layers, IsHidden))
    DispatchEvent(std::make_unique<TRemoveHiddenLayersCommand>(view));
}

void TidyUp(std::unique_ptr<TImageCommand> command) {
  // Has to come before the dispatch, which gives the command away.
  command->JoinStep();
  DispatchEvent(std::move(command));
}

void DropSelection(TImageView& view) {
  if (HasSelection(view)) TidyUp(NewDropSelectionCommand(view.Document()));
}

void MergeVisibleLayers(TImageView& view) {
  if (CountLayersOf(view) > 1) TidyUp(NewMergeVisibleCommand(view, MergeInto::kLowestVisible));
}
