#include "document/image/layer_target.h"

#include "document/image/layer.h"
#include "framework/application/application_base.h"

TImageView* TLayerTarget::ActiveView() const {
  return activeView_.Get();
}

void TLayerTarget::ActivateIn(const TWeakRef<TImageView>& view) {
  activeView_ = view;
}

void TLayerTarget::Deactivate(Notify notify) {
  if (!activeView_) return;
  if (notify == Notify::kYes) WillDeactivate();
  activeView_ = nullptr;
  Application().Hooks().defaultToolRequested.Emit();
}

std::function<std::unique_ptr<TLayerTarget>(TLayer&)>& MakeLayerTarget() {
  static std::function<std::unique_ptr<TLayerTarget>(TLayer&)> make;
  return make;
}

TLayerTarget* EditTargetOf(TLayer& layer) {
  if (!layer.editTarget && MakeLayerTarget()) layer.editTarget = MakeLayerTarget()(layer);
  return layer.editTarget.get();
}
