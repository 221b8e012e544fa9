#include "platform/transfer/x11_selection.h"

#include <xcb/xcb.h>

#include <cstdlib>
#include <memory>
#include <span>
#include <utility>

namespace platform::qt {
namespace {

constexpr uint32_t kMostTypes = 256;
constexpr uint8_t kSentByClient = 0x80;

template <typename Reply>
auto Owning(Reply* reply) {
  return std::unique_ptr<Reply, void (*)(void*)>(reply, std::free);
}

}  // namespace

X11Selection::X11Selection(Listener onTypes)
    : onTypes_(std::move(onTypes)), connection_(xcb_connect(nullptr, nullptr)) {
  if (xcb_connection_has_error(connection_)) return;
  window_ = xcb_generate_id(connection_);
  const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(connection_)).data->root;
  xcb_create_window(connection_, 0, window_, root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY,
                    XCB_COPY_FROM_PARENT, 0, nullptr);
  clipboard_ = AtomNamed("CLIPBOARD");
  targets_ = AtomNamed("TARGETS");
  watch_.emplace(xcb_get_file_descriptor(connection_), [this] { TakeAnswers(); });
}

X11Selection::~X11Selection() {
  watch_.reset();
  xcb_disconnect(connection_);
}

void X11Selection::AskForTypes() {
  if (!watch_) return;
  xcb_convert_selection(connection_, window_, clipboard_, targets_, targets_, XCB_CURRENT_TIME);
  xcb_flush(connection_);
  // Sending may have read the answer already, and then the descriptor stays quiet.
  TakeAnswers();
}

bool X11Selection::HasClipboardManager() {
  if (!watch_) return false;
  const auto question = xcb_get_selection_owner(connection_, AtomNamed("CLIPBOARD_MANAGER"));
  const auto reply = Owning(xcb_get_selection_owner_reply(connection_, question, nullptr));
  return reply && reply->owner != XCB_NONE;
}

uint32_t X11Selection::AtomNamed(const std::string& name) {
  const auto question = xcb_intern_atom(connection_, false, uint16_t(name.size()), name.data());
  const auto reply = Owning(xcb_intern_atom_reply(connection_, question, nullptr));
  return reply ? reply->atom : 0;
}

void X11Selection::TakeAnswers() {
  while (const auto event = Owning(xcb_poll_for_event(connection_))) {
    if ((event->response_type & ~kSentByClient) != XCB_SELECTION_NOTIFY) continue;
    onTypes_(TypesInProperty(reinterpret_cast<const xcb_selection_notify_event_t*>(event.get())->property));
  }
}

std::vector<std::string> X11Selection::TypesInProperty(uint32_t property) {
  if (property == XCB_NONE) return {};
  const auto question = xcb_get_property(connection_, false, window_, property, XCB_ATOM_ANY, 0, kMostTypes);
  const auto list = Owning(xcb_get_property_reply(connection_, question, nullptr));
  if (!list || list->format != 32) return {};

  std::vector<xcb_get_atom_name_cookie_t> questions;
  const std::span atoms(static_cast<const xcb_atom_t*>(xcb_get_property_value(list.get())), list->value_len);
  for (const xcb_atom_t atom : atoms) questions.push_back(xcb_get_atom_name(connection_, atom));
  std::vector<std::string> types;
  for (const auto& each : questions) {
    if (const auto name = Owning(xcb_get_atom_name_reply(connection_, each, nullptr))) {
      types.emplace_back(xcb_get_atom_name_name(name.get()), xcb_get_atom_name_name_length(name.get()));
    }
  }
  return types;
}

}  // namespace platform::qt
