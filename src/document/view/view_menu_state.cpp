/*
 * Gathers in one pass what the photo commands ask about a view, its document and its image, and
 * decides whether an edit of the target would be seen. Both sides use the same test: MenuStateOf
 * stores its outcome for the menus, and RequireEditableTarget raises the reason as a failure. The
 * document must have image data, which is dereferenced without a test.
 */
#include "document/view/view_menu_state.h"

#include <algorithm>

#include "codes/document/view.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"

ViewMenuState MenuStateOf(TImageView& view) {
  TImageDocument& document = view.Document();
  TImageData& image = *document.ImageData();
  const ImageMode mode = document.Mode();
  const ChannelMask target = view.TargetChannels();
  const TSelection& selection = document.Selection();
  const SelectedArea selected = selection.GetSelectionMask();
  // Only layered documents use this count; a flat one answers 1 below.
  const auto visibleLayers =
      std::ranges::count_if(image.Layers(), [](const LayerEntry& entry) { return entry.layer->visible; });
  // The view, the document and the image are held by reference, so the state must not outlive
  // them. The two "within" tests look for target bits outside a mask: with a mask of 0111, a
  // target of 1001 leaves 1000 and is not within it. An empty target would pass.
  return {
      .view = view,
      .document = document,
      .image = image,
      .mode = mode,
      .depth = document.Depth(),
      .channelCount = document.CountChannels(),
      .magnification = view.Magnification(),

      .isFlat = document.IsFlat(),
      .layerCount = image.CountLayers(),
      .visibleLayerCount = document.IsFlat() ? 1 : static_cast<int>(visibleLayers),
      .targetLayer = image.GetTargetLayer(),
      .targetHasTransparency = image.TargetHasTransparency(),
      .targetHasMask = image.TargetHasMask(),
      .targetIsOpaque = image.IsLayerOpaque(image.GetTargetLayer()),

      .targetChannels = target,
      .shownChannels = view.ShownChannels(),
      .canEditTarget = CheckCanEditTarget(view),
      .hasSingleTarget = view.HasSingleTarget(),
      .targetsComposite = view.TargetsComposite(),
      .targetsLayerColors = target == image.LayerChannelMask(),
      .targetWithinComposite = (target & ~CompositeMaskForMode(mode)) == 0,
      .targetWithinLayerColors = (target & ~image.LayerChannelMask()) == 0,
      .targetsExtraChannels = document.IsExtraChannel(FirstChannelInMask(target)),
      .canBlend = mode != ImageMode::kBitmap && !(mode == ImageMode::kIndexed && view.IsTargetChannel(0)),
      .hasQuickMask = document.HasQuickMask(),
      .canAddChannel = document.CanAddChannel(),

      .hasSelection = selection.HasSelection(),
      .isRectangleSelected =
          selection.HasSelection() && selected.isSolid && document.GetBounds().ContainsRect(selected.rect),
      .isSelectionPlain = selected.isSolid,
      .floatingHasExactTargets = selection.FloatingHasExactChannels(target),
      .floatingHasAllTargets = selection.FloatingHasAllChannels(target),
  };
}

std::optional<FailureCode> WhyTargetCannotBeEdited(const TImageView& view) {
  const TImageData& image = *view.Document().ImageData();
  // This comes first, as a hidden layer rules out editing whichever channels are shown.
  if (!image.IsLayerVisible(image.GetTargetLayer())) return kErrTargetLayerHidden;
  // One channel in common is enough: with three targets of which one is shown, the edit can be
  // seen.
  if (view.TargetChannels() & view.ShownChannels()) return std::nullopt;
  // A layer mask is seen by what it does to the layer.
  const bool editsMask = view.TargetChannels() == ChannelMaskBit(image.MaskSlot());
  // This applies only if the mask is the sole target, and one shown channel of the layer is
  // enough.
  if (editsMask && (view.ShownChannels() & image.LayerChannelMask())) return std::nullopt;
  return view.HasSingleTarget() ? kErrTargetChannelHidden : kErrTargetChannelsHidden;
}

void RequireEditableTarget(const TImageView& view) {
  if (const auto reason = WhyTargetCannotBeEdited(view)) RaiseFailure(*reason);
}
