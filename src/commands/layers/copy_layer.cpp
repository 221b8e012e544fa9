/*
 * Copies a layer, or a flat image as a layer, within a document or into another one. The posting
 * functions choose the place, and NewCopyLayerCommand converts the pixels, adapts the layer's
 * settings to the target and wraps the result in a command that adds a layer.
 */
#include "commands/layers/copy_layer.h"

#include "commands/convert/convert_channels.h"
#include "commands/layers/layer_commands.h"
#include "commands/layers/layer_rules.h"
#include "document/image/image_document.h"
#include "document/image/new_layers.h"
#include "document/view/image_view.h"
#include "framework/events/modifier_state.h"

namespace {

LongPoint MiddleOf(const LongRect& rect) {
  return {(rect.top + rect.bottom) / 2, (rect.left + rect.right) / 2};
}

LayerInfo InfoOfCopy(const TImageDocument& source, int index, const TImageDocument& target,
                     const std::optional<LayerInfo>& given) {
  const TImageData& image = *source.ImageData();
  LayerInfo info = given ? *given : image.IsLayerOpaque(index) ? LayerInfo{} : image.GetLayerRef(index)->info;
  // An empty name or the default name for number 0 is replaced by a fresh default name from the
  // target.
  if (!given && (info.name.empty() || info.name == DefaultLayerName(0))) {
    info.name = MakeDefaultLayerName(*target.ImageData());
  }
  // Ranges are kept only between documents of the same mode.
  if (source.Mode() != target.Mode()) info.ranges = {};
  if (!BlendModeAllowedForMode(info.blendMode, target.Mode(), ColorReach::kFullColor)) {
    info.blendMode = BlendMode::kNormal;
  }
  return info;
}

}  // namespace

// A flat document ignores the index and yields a new layer around its colours. Otherwise this is
// the document's own layer, so callers must not change it.
LayerRef LayerOrFlatImage(const TImageDocument& document, int index) {
  if (!document.IsFlat()) return document.ImageData()->GetLayerRef(index);
  const auto layer = MakeCounted<TLayer>();
  layer->channels = document.ImageData()->GetLayerStack().flatColors;
  return layer;
}

bool CanConvertLayer(const TImageDocument& source, const TImageDocument& target) {
  return source.Depth() <= 8 && target.Depth() == 8;
}

bool CanCopyLayerTo(const TImageView& source, const TImageView& target) {
  return CanConvertLayer(source.Document(), target.Document()) &&
         CanAddLayer(&target, TargetNeeded::kComposite);
}

std::unique_ptr<TImageCommand> NewCopyLayerCommand(CommandNumber number, TImageView& source, int layer,
                                                   TImageView& target, const LayerCopy& copy) {
  const TImageDocument& from = source.Document();
  const TImageDocument& to = target.Document();
  const LayerRef original = LayerOrFlatImage(from, layer);
  if (!original) RaiseFailure(kErrSilent);

  LayerCopyOptions options = {.offset = copy.offset, .convert = ConversionBetween(from, to)};
  // Between documents with equal bounds the drop point is ignored and the layer keeps its place.
  // Otherwise the middle of its content lands there: a middle of 20, 30 dropped at 100, 200 gives
  // an offset of 80, 170.
  if (copy.dropPoint && from.GetBounds() != to.GetBounds()) {
    const LongRect content = original->GetBounds();
    options.offset = *copy.dropPoint - MiddleOf(content.IsEmpty() ? from.GetBounds() : content);
  }
  const LayerRef made = CopyForDocument(*original, to, options);
  made->info = InfoOfCopy(from, layer, to, copy.info);
  made->visible = true;
  made->linkGroup = 0;
  // The group lies below the layer, so grouping survives only in the same document and at a given
  // index.
  const bool staysGrouped = &from == &to && copy.index && from.ImageData()->IsLayerGrouped(layer);
  return NewAddLayerCommandWithLayer(
      target, made, {staysGrouped ? Grouping::kWithLayerBelow : Grouping::kAlone, copy.index, number});
}

bool PostCopyLayerTo(TImageView& source, int layer, TImageView& target, LongPoint dropPoint) {
  if (!CanCopyLayerTo(source, target)) return false;
  LayerCopy copy;
  // With Option held there is no drop point, so the offset in `copy` stands.
  if (!ModifierState::ReadKeyboard().option) copy.dropPoint = dropPoint;
  PostEvent(NewCopyLayerCommand(kCmdCopyLayer, source, layer, target, copy));
  return true;
}

// Makes no check of its own, so CanCopyLayerTo has to hold before the call. It overwrites a drop
// point already in `copy`.
void PostCopyLayerToCentre(TImageView& source, int layer, TImageView& target, LayerCopy copy) {
  copy.dropPoint = MiddleOf(target.Document().GetBounds());
  PostEvent(NewCopyLayerCommand(kCmdDuplicateLayer, source, layer, target, copy));
}
