#include "document/view/stand_in.h"

#include "document/view/image_view.h"

TImageStandIn::TImageStandIn(TImageView& view) : view_(&view) {
  view.standIns_.push_back(this);
}

TImageStandIn::~TImageStandIn() {
  if (!view_) return;
  std::erase(view_->standIns_, this);
  view_->InvalidateAll();
}

TImageView* TImageStandIn::View() const {
  return view_.Get();
}
