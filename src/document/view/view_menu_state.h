#pragma once

#include <optional>

#include "codes/types.h"
#include "pixels/channel_mask.h"
#include "pixels/image_mode.h"

class TImageData;
class TImageDocument;
class TImageView;

// What an image view tells the photo commands about itself, for one set-up of the menus or one command.
struct ViewMenuState {
  TImageView& view;
  TImageDocument& document;
  TImageData& image;
  ImageMode mode;
  int depth;  // bits per channel
  int channelCount;
  int magnification;

  // Layers. A flat image counts as one that is visible and opaque.
  bool isFlat;
  int layerCount;
  int visibleLayerCount;
  int targetLayer;
  bool targetHasTransparency;
  bool targetHasMask;
  bool targetIsOpaque;

  // Channels
  ChannelMask targetChannels;
  ChannelMask shownChannels;
  bool canEditTarget;
  bool hasSingleTarget;
  bool targetsComposite;
  bool targetsLayerColors;  // exactly; never in a flat image
  bool targetWithinComposite;
  bool targetWithinLayerColors;
  bool targetsExtraChannels;  // and no colour channel
  bool canBlend;              // values can be mixed: no bitmap, and not the indexes of an indexed image
  bool hasQuickMask;
  bool canAddChannel;

  // The selection, which may be floating
  bool hasSelection;
  bool isRectangleSelected;      // fully, and inside the image
  bool isSelectionPlain;         // a fully selected rectangle anywhere, or none
  bool floatingHasExactTargets;  // it has the target channels and no others
  bool floatingHasAllTargets;
};

ViewMenuState MenuStateOf(TImageView& view);

// Why an edit would not be seen: the target layer is hidden, or all target channels are. Nothing if it would.
std::optional<FailureCode> WhyTargetCannotBeEdited(const TImageView& view);
inline bool CheckCanEditTarget(const TImageView& view) {
  return !WhyTargetCannotBeEdited(view);
}
// Raises that reason.
void RequireEditableTarget(const TImageView& view);
