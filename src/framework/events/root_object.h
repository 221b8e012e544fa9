#pragma once

#include <cstdint>
#include <map>

#include "core/signal.h"
#include "core/weak_ref.h"

class TCommand;

// Says what changed: one of the kChange... numbers, or the number of the command that was done.
using ChangeNumber = int32_t;

// An object that others can depend on, and that can depend on others. Either side may go at any time. What is
// no change to an object is told by a Signal of its own.
class TRootObject : public TWeakTarget {
public:
  virtual ~TRootObject() = default;

  void AddDependent(TRootObject& dependent);
  void RemoveDependent(TRootObject& dependent);

  // Calls Changed of this object, then of each dependent. `cause` is the command that made the change.
  void NotifyChange(ChangeNumber change, TCommand* cause = nullptr);

protected:
  virtual void Changed(ChangeNumber /*change*/, TRootObject& /*sender*/, TCommand* /*cause*/) {}

private:
  Signal<ChangeNumber, TCommand*> changed_;
  std::map<const TRootObject*, Connection> dependencies_;  // by the object that this one depends on
};
