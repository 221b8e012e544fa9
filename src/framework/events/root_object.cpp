/*
 * Tells dependents of changes through a signal; the dependent holds the connection, under the
 * sender's address, so erasing that entry ends it.
 */
#include "framework/events/root_object.h"

void TRootObject::AddDependent(TRootObject& dependent) {
  const auto tell = [sender = TWeakRef(this), listener = TWeakRef(&dependent)](ChangeNumber change,
                                                                               TCommand* cause) {
    if (sender && listener) listener->Changed(change, *sender, cause);
  };
  dependent.dependencies_[this] = changed_.Connect(tell);
}

void TRootObject::RemoveDependent(TRootObject& dependent) {
  dependent.dependencies_.erase(this);
}

void TRootObject::NotifyChange(ChangeNumber change, TCommand* cause) {
  // Changed may destroy this object, and its signal with it.
  const TWeakRef<TRootObject> self = this;
  Changed(change, *this, cause);
  if (self) changed_.Emit(change, cause);
}
