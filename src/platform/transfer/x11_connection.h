#pragma once

#include <xcb/xcb.h>

#include <chrono>
#include <cstdlib>
#include <memory>
#include <string>

namespace platform::qt {

template <typename Reply>
using XReply = std::unique_ptr<Reply, void (*)(void*)>;

template <typename Reply>
XReply<Reply> Owning(Reply* reply) {
  return {reply, std::free};
}

// A connection to the X server of which Qt knows nothing, with a window that nobody sees. It waits for nobody
// but the server.
class X11Connection {
public:
  X11Connection();
  ~X11Connection();
  X11Connection(const X11Connection&) = delete;
  X11Connection& operator=(const X11Connection&) = delete;

  // The server may have refused us; then nothing else here works.
  bool IsOpen() const { return window_ != 0; }
  xcb_connection_t* Get() const { return connection_; }
  xcb_window_t Window() const { return window_; }
  xcb_window_t Root() const { return root_; }

  xcb_atom_t AtomNamed(const std::string& name) const;
  std::string NameOf(xcb_atom_t atom) const;
  // Null if none comes in that time.
  XReply<xcb_generic_event_t> NextEvent(std::chrono::milliseconds patience) const;

private:
  xcb_connection_t* connection_;
  xcb_window_t window_ = 0;
  xcb_window_t root_ = 0;
};

// What an event is, whoever has sent it.
inline int KindOf(const xcb_generic_event_t& event) {
  return event.response_type & 0x7F;
}

}  // namespace platform::qt
