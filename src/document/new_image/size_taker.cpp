#include "document/new_image/size_taker.h"

#include <utility>

#include "framework/dialogs/form.h"

namespace {

const SizeTaker* latestSizeTaker = nullptr;

}  // namespace

SizeTaker::SizeTaker(Form& form, std::function<void(const TImageDocument&)> take)
    : form_(form), take_(std::move(take)), latest_(latestSizeTaker, this) {}

const SizeTaker* SizeTaker::InFront() {
  return latestSizeTaker && &latestSizeTaker->form_.Dialog() == CurrentDialog() ? latestSizeTaker : nullptr;
}

void SizeTaker::Take(const TImageDocument& photo) const {
  take_(photo);
  form_.Refresh();
}
