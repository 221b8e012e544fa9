#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/event_loop.h"

struct xcb_connection_t;

namespace platform::qt {

// Under X11 only the clipboard's owner knows what is on it, and Qt stands still until it has told: five
// seconds, if it is frozen. This asks over a connection of its own, and waits for nobody but the server.
class X11Selection {
public:
  using Listener = std::function<void(std::vector<std::string> types)>;

  explicit X11Selection(Listener onTypes);
  ~X11Selection();
  X11Selection(const X11Selection&) = delete;
  X11Selection& operator=(const X11Selection&) = delete;

  // Does not wait at all. The loop brings the answer, if one comes.
  void AskForTypes();
  bool HasClipboardManager();

private:
  uint32_t AtomNamed(const std::string& name);
  void TakeAnswers();
  std::vector<std::string> TypesInProperty(uint32_t property);

  Listener onTypes_;
  xcb_connection_t* connection_;
  uint32_t window_ = 0;
  uint32_t clipboard_ = 0;  // these two are atoms
  uint32_t targets_ = 0;
  std::optional<DescriptorWatch> watch_;  // nothing: the server has refused us
};

}  // namespace platform::qt
