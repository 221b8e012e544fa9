/*
 * Remembers the view in which a layer's target is active, and makes that target when it is first
 * asked for.
 */
#include "document/image/layer_target.h"

#include "document/image/layer.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"

TImageView* TLayerTarget::ActiveView() const {
  return activeView_.Get();
}

void TLayerTarget::ActivateIn(const TWeakRef<TImageView>& view) {
  activeView_ = view;
}

void TLayerTarget::Deactivate(Notify notify) {
  if (!activeView_) return;
  // WillDeactivate() runs before the view is dropped, so ActiveView() still answers in it.
  if (notify == Notify::kYes) WillDeactivate();
  activeView_ = nullptr;
  Application().Hooks().defaultToolRequested.Emit();
}

TLayerTarget* EditTargetOf(TLayer& layer) {
  if (!layer.editTarget) layer.editTarget = GetFeatures().Shared<LayerHooks>().makeTarget(layer);
  return layer.editTarget.get();
}
