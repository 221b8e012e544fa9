#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/transfer/data_object.h"

namespace platform {

// The desktop's clipboard. It needs a Host. What we have put there goes with this object, unless the desktop
// keeps it.
class SystemClipboard {
public:
  using Listener = std::function<void(const std::vector<std::string>& types)>;

  // The loop tells the listener of what somebody else, or one of our text fields, has put there: soon after
  // this call, and after every change. Nothing waits for that, so a frozen owner just goes unnoticed.
  explicit SystemClipboard(Listener onOtherContent);
  ~SystemClipboard();

  void Put(TDataObject object);
  bool IsOurs() const;
  // Waits for the owner, five seconds if it is frozen. Empty when it gives nothing.
  TransferBytes Read(const std::string& type) const;

  // Whether something of the desktop offers to keep what is ours when the program ends.
  bool CanLeaveBehind() const;
  // Waits until it has all of that, and answers whether it has. `pause` is called meanwhile, and may fail.
  bool LeaveBehind(const std::function<void()>& pause);

private:
  class Parts;
  std::unique_ptr<Parts> parts_;
};

}  // namespace platform
