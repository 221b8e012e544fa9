/*
 * Checks the depth, mode and target of a view's document before work starts, and raises a failure
 * with a code that fits the case. The broader checks call the narrow ones in turn, so the first
 * that fails decides what the user is told.
 */
#include "commands/base/preconditions.h"

#include "codes/commands/preconditions.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/view_menu_state.h"

void RejectSixteenBitImage(const TImageView& view) {
  if (view.Document().Depth() != 16) return;
  RaiseFailure(view.Document().Mode() == ImageMode::kGreyscale ? kErrNotInDeepGrey : kErrNotInDeepColor);
}

void RejectBitmapImage(const TImageView& view) {
  if (view.Document().Mode() == ImageMode::kBitmap) RaiseFailure(kErrNotInBitmap);
}

void RejectSixteenBitOrBitmap(const TImageView& view) {
  RejectSixteenBitImage(view);
  RejectBitmapImage(view);
}

void CheckModeAllowsPainting(const TImageView& view) {
  RejectBitmapImage(view);
  // Only channel 0 of an indexed image holds indexes; its other channels can be painted on.
  if (view.Document().Mode() == ImageMode::kIndexed && view.IsTargetChannel(0))
    RaiseFailure(kErrNotInIndexed);
}

void CheckCanPaint(const TImageView& view) {
  RejectSixteenBitImage(view);
  RequireEditableTarget(view);
}

void CheckCanMakeMaskChannel(const TImageView& view) {
  RejectSixteenBitOrBitmap(view);
  if (!view.Document().CanAddChannel()) RaiseFailure(kErrNoMoreChannels);
}
