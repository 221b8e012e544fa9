#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/transfer/data_object.h"

namespace platform {

// The desktop's clipboard. It needs a Host. What we have put there goes with this object, unless it is left
// behind.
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

  // Whether the desktop would take over what is ours when the program ends.
  bool CanLeaveBehind() const;
  void LeaveBehind();

private:
  class Parts;
  std::unique_ptr<Parts> parts_;
};

}  // namespace platform
