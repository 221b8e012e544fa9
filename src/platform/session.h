#pragma once

#include <functional>
#include <memory>

namespace platform {

struct SessionHandlers {
  // Whether ending now could lose anything, so that the user may have to be asked.
  std::function<bool()> hasOpenWork;
  // May run dialogs. Answers whether all of it is closed; if not, the user stays logged in.
  std::function<bool()> closeOpenWork;
  // The process may be killed at any moment after this, but may also go on.
  std::function<void()> saveState;
};

// While it lives, the program hears that it is to end:
//
// - When the user logs out, open work is closed and the state saved. Work that keeps the loop from running
//   stops the logout.
// - SIGTERM, SIGINT and SIGHUP save the state and then count as a click on the frame's close box. The same
//   signal a second time ends the process at once.
class SessionWatch {
public:
  explicit SessionWatch(SessionHandlers handlers);
  ~SessionWatch();

private:
  class Parts;
  std::unique_ptr<Parts> parts_;
};

}  // namespace platform
