#pragma once

#include <cstdint>
#include <vector>

#include "core/weak_ref.h"

class TCommand;

// Says what changed: one of the kChange... numbers, or the number of the command that was done.
using ChangeNumber = int32_t;

// An object that others can depend on, and that can depend on others. Either side may go at any time.
class TRootObject : public TWeakTarget {
public:
  virtual ~TRootObject() = default;

  void AddDependent(TRootObject& dependent);
  void RemoveDependent(const TRootObject& dependent);

  // Calls Changed of this object, then of each dependent. `cause` is the command that made the change.
  void NotifyChange(ChangeNumber change, TCommand* cause = nullptr);

protected:
  virtual void Changed(ChangeNumber /*change*/, TRootObject& /*sender*/, TCommand* /*cause*/) {}

private:
  std::vector<TWeakRef<TRootObject>> dependents_;
};
