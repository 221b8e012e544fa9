#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "platform/event_loop.h"
#include "platform/transfer/x11_connection.h"

namespace platform::qt {

// Under X11 only the clipboard's owner knows what is on it, and Qt stands still until it has told: five
// seconds, if it is frozen. This asks over a connection of its own.
class X11Selection {
public:
  using Listener = std::function<void(std::vector<std::string> types)>;

  explicit X11Selection(Listener onTypes);

  // Does not wait at all. The loop brings the answer, if one comes.
  void AskForTypes();

  bool HasClipboardManager() const { return IsOwned(manager_); }
  bool IsClipboardOwned() const { return IsOwned(clipboard_); }
  // Has the manager fetch all that is on the clipboard. Not all of them answer.
  void AskManagerToKeep();
  bool HasManagerAnswered();

private:
  bool IsOwned(xcb_atom_t selection) const;
  void Ask(xcb_atom_t selection, xcb_atom_t target);
  void TakeAnswers();
  std::vector<std::string> TypesInProperty(xcb_atom_t property) const;

  Listener onTypes_;
  X11Connection x11_;
  xcb_atom_t clipboard_ = XCB_NONE;
  xcb_atom_t manager_ = XCB_NONE;
  bool hasManagerAnswered_ = false;
  std::optional<DescriptorWatch> watch_;
};

}  // namespace platform::qt
