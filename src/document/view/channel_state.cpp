/*
 * Keeps a view's choice of channels valid as the document's channels move, come and go. Masks are
 * first cut down to what is present, then empty ones are filled from each other, and last from the
 * composite.
 */
#include "document/view/channel_state.h"

#include "document/image/image_document.h"

ChannelState ChannelState::After(const ChannelMove& move) const {
  const ChannelMask apart = excluded ? move.Apply(ChannelMaskBit(*excluded)) : 0;
  return {move.Apply(target), move.Apply(shown), NthChannelInMask(1, apart)};
}

ChannelChoice ChannelChoiceOf(const TImageDocument& document) {
  // With a mask slot of 4, slots 0 to 3 are present, and 4 as well if the target layer has a mask.
  const int count = document.MaskSlot() + document.ImageData()->TargetHasMask();
  return {.present = ChannelMaskOfFirst(count),
          .composite = CompositeMaskForMode(document.Mode()),
          .quickMask = document.HasQuickMask() ? std::optional(document.QuickMaskIndex()) : std::nullopt};
}

ChannelState NormalizeChannelState(ChannelState state, const ChannelChoice& choice) {
  state.target &= choice.present;
  state.shown &= choice.present;
  const ChannelMask apart = state.excluded && state.excluded != choice.quickMask
                                ? ChannelMaskBit(*state.excluded) & choice.present
                                : 0;
  if (apart == 0) state.excluded.reset();

  // Done before the excluded channel leaves `shown`, so that channel can still become the target.
  if (state.target == 0) state.target = state.shown;
  state.shown &= ~apart;
  if (state.shown == 0) state.shown = state.target & ~apart;
  if (state.shown != 0) return state;

  if (!choice.quickMask) return {.target = choice.composite, .shown = choice.composite};
  const ChannelMask quickMask = ChannelMaskBit(*choice.quickMask);
  return {.target = quickMask, .shown = choice.composite | quickMask};
}
