/*
 * Remembers the latest SizeTaker in a shared object, and InFront() returns it only if its form's
 * dialog is the current one.
 */
#include "document/new_image/size_taker.h"

#include <utility>

#include "framework/dialogs/form.h"
#include "framework/features/features.h"

namespace {

struct SizeTakers {
  const SizeTaker* latest = nullptr;
};

}  // namespace

SizeTaker::SizeTaker(Form& form, std::function<void(const TImageDocument&)> take)
    : form_(form), take_(std::move(take)), latest_(GetFeatures().Shared<SizeTakers>().latest, this) {}

const SizeTaker* SizeTaker::InFront() {
  const SizeTaker* latest = GetFeatures().Shared<SizeTakers>().latest;
  return latest && &latest->form_.Dialog() == CurrentDialog() ? latest : nullptr;
}

void SizeTaker::Take(const TImageDocument& photo) const {
  take_(photo);
  // `take_` assigns only variables; the controls show them after this.
  form_.Refresh();
}
