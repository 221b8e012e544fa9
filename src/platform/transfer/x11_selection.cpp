/*
 * Asks the clipboard's owner for its types, and the clipboard manager to take the content over,
 * without waiting for either. Ask sends the request; the answer is an event that TakeAnswers picks
 * up, called by the descriptor's watch, after each sending and from HasManagerAnswered. The
 * selection named in the event decides whether it sets the manager's flag or brings the listener a
 * list of types.
 */
#include "platform/transfer/x11_selection.h"

#include <span>
#include <utility>

namespace platform::qt {
namespace {

constexpr uint32_t kMostTypes = 256;

}  // namespace

X11Selection::X11Selection(Listener onTypes) : onTypes_(std::move(onTypes)) {
  if (!x11_.IsOpen()) return;
  clipboard_ = x11_.AtomNamed("CLIPBOARD");
  manager_ = x11_.AtomNamed("CLIPBOARD_MANAGER");
  watch_.emplace(xcb_get_file_descriptor(x11_.Get()), [this] { TakeAnswers(); });
}

void X11Selection::AskForTypes() {
  Ask(clipboard_, x11_.AtomNamed("TARGETS"));
}

bool X11Selection::IsOwned(xcb_atom_t selection) const {
  if (!x11_.IsOpen()) return false;
  const auto question = xcb_get_selection_owner(x11_.Get(), selection);
  const auto reply = Owning(xcb_get_selection_owner_reply(x11_.Get(), question, nullptr));
  return reply && reply->owner != XCB_NONE;
}

void X11Selection::AskManagerToKeep() {
  hasManagerAnswered_ = false;
  Ask(manager_, x11_.AtomNamed("SAVE_TARGETS"));
}

bool X11Selection::HasManagerAnswered() {
  TakeAnswers();
  return hasManagerAnswered_;
}

void X11Selection::Ask(xcb_atom_t selection, xcb_atom_t target) {
  if (!x11_.IsOpen()) return;
  // The target also names the property for the answer, so what an earlier answer left there goes
  // first.
  xcb_delete_property(x11_.Get(), x11_.Window(), target);
  xcb_convert_selection(x11_.Get(), x11_.Window(), selection, target, target, XCB_CURRENT_TIME);
  xcb_flush(x11_.Get());
  // Sending may have read the answer already, and then the descriptor stays quiet.
  TakeAnswers();
}

void X11Selection::TakeAnswers() {
  while (const auto event = Owning(xcb_poll_for_event(x11_.Get()))) {
    if (KindOf(*event) != XCB_SELECTION_NOTIFY) continue;
    const auto& answer = reinterpret_cast<const xcb_selection_notify_event_t&>(*event);
    if (answer.selection == manager_) {
      // Even a refusal counts as an answer; whether the content was kept must be found out
      // otherwise.
      hasManagerAnswered_ = true;
    } else {
      onTypes_(TypesInProperty(answer.property));
    }
  }
}

std::vector<std::string> X11Selection::TypesInProperty(xcb_atom_t property) const {
  // The owner has refused or there is none, and the listener hears of an empty list.
  if (property == XCB_NONE) return {};
  // The length counts units of four bytes, so this reads up to 256 atoms.
  const auto question =
      xcb_get_property(x11_.Get(), false, x11_.Window(), property, XCB_ATOM_ANY, 0, kMostTypes);
  const auto list = Owning(xcb_get_property_reply(x11_.Get(), question, nullptr));
  if (!list || list->format != 32) return {};

  std::vector<xcb_get_atom_name_cookie_t> questions;
  const std::span atoms(static_cast<const xcb_atom_t*>(xcb_get_property_value(list.get())), list->value_len);
  // All questions go out before the first reply is awaited: twenty names cost about one trip to
  // the server, not twenty.
  for (const xcb_atom_t atom : atoms) questions.push_back(xcb_get_atom_name(x11_.Get(), atom));
  std::vector<std::string> types;
  for (const auto& each : questions) {
    if (const auto name = Owning(xcb_get_atom_name_reply(x11_.Get(), each, nullptr))) {
      types.emplace_back(xcb_get_atom_name_name(name.get()), xcb_get_atom_name_name_length(name.get()));
    }
  }
  return types;
}

}  // namespace platform::qt
