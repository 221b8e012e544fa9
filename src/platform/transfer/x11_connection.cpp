/*
 * Opens a private connection to the X server with an unseen window that can ask for and receive
 * things, and wraps the calls that need a reply. Replies and events are freed by their XReply, and
 * a failed question gives an empty value instead of an error.
 */
#include "platform/transfer/x11_connection.h"

#include <poll.h>

namespace platform::qt {

X11Connection::X11Connection() : connection_(xcb_connect(nullptr, nullptr)) {
  // The window stays 0, by which IsOpen tells that there is no connection.
  if (xcb_connection_has_error(connection_)) return;
  window_ = xcb_generate_id(connection_);
  root_ = xcb_setup_roots_iterator(xcb_get_setup(connection_)).data->root;
  xcb_create_window(connection_, 0, window_, root_, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                    XCB_COPY_FROM_PARENT, 0, nullptr);
}

// If events still wait to be read, such as that of a changed keyboard, the server drops what it has not yet
// carried out for a connection that ends.
X11Connection::~X11Connection() {
  // The reply comes only after the server has carried out all that was sent before it.
  Owning(xcb_get_input_focus_reply(connection_, xcb_get_input_focus(connection_), nullptr));
  xcb_disconnect(connection_);
}

xcb_atom_t X11Connection::AtomNamed(const std::string& name) const {
  const auto question = xcb_intern_atom(connection_, false, uint16_t(name.size()), name.data());
  const auto reply = Owning(xcb_intern_atom_reply(connection_, question, nullptr));
  return reply ? reply->atom : XCB_NONE;
}

std::string X11Connection::NameOf(xcb_atom_t atom) const {
  const auto reply =
      Owning(xcb_get_atom_name_reply(connection_, xcb_get_atom_name(connection_, atom), nullptr));
  return reply ? std::string(xcb_get_atom_name_name(reply.get()), xcb_get_atom_name_name_length(reply.get()))
               : std::string();
}

XReply<xcb_generic_event_t> X11Connection::NextEvent(std::chrono::milliseconds patience) const {
  xcb_flush(connection_);
  // An event that xcb has read already no longer makes the descriptor readable, so its queue is
  // looked at before the wait.
  if (auto event = Owning(xcb_poll_for_event(connection_))) return event;
  pollfd readable = {xcb_get_file_descriptor(connection_), POLLIN, 0};
  poll(&readable, 1, int(patience.count()));
  return Owning(xcb_poll_for_event(connection_));
}

}  // namespace platform::qt
