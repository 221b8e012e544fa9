#include "framework/events/root_object.h"

#include <algorithm>

void TRootObject::AddDependent(TRootObject& dependent) {
  RemoveDependent(dependent);
  dependents_.emplace_back(&dependent);
}

void TRootObject::RemoveDependent(const TRootObject& dependent) {
  std::erase_if(dependents_, [&](const auto& entry) { return !entry || entry == &dependent; });
}

void TRootObject::NotifyChange(ChangeNumber change, TCommand* cause) {
  const TWeakRef<TRootObject> self = this;
  // A dependent may add, remove or destroy others, and this object too.
  const auto dependents = dependents_;
  Changed(change, *this, cause);
  for (const auto& dependent : dependents) {
    if (!self) return;
    const auto isThisOne = [&](const auto& entry) { return entry == dependent.Get(); };
    if (dependent && std::ranges::any_of(dependents_, isThisOne)) dependent->Changed(change, *this, cause);
  }
}
