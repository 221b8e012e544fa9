/*
 * Asks the desktop to activate a window for a start of the program, by the means that the platform
 * offers. Without a notice Qt's own activation has to do, and without X11 the notice is handed on
 * through the environment. On X11 the time is read from the notice and sent with the request,
 * after which the notice is ended. X11Messages lives as long as these steps, since its destructor
 * sends off what is still buffered.
 */
#include "platform/qt/windows/start_notice.h"

#include <xcb/xcb.h>

#include <charconv>
#include <cstdlib>
#include <memory>
#include <optional>
#include <string_view>

#include <QGuiApplication>
#include <QWidget>

namespace platform::qt {
namespace {

// To the desktop, by way of the root window.
class X11Messages {
public:
  // The connection is borrowed and not closed here. The messages go to the root window of the
  // first screen.
  explicit X11Messages(xcb_connection_t* connection)
      : connection_(connection), root_(xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root) {}
  // xcb gathers requests in a buffer, so without this the messages could wait there until
  // something else flushed it.
  ~X11Messages() { xcb_flush(connection_); }
  X11Messages(const X11Messages&) = delete;
  X11Messages& operator=(const X11Messages&) = delete;

  void Activate(xcb_window_t window, xcb_timestamp_t when) {
    constexpr uint32_t kFromProgram = 1;
    xcb_client_message_event_t message = MessageFrom(window, "_NET_ACTIVE_WINDOW", 32);
    message.data.data32[0] = kFromProgram;
    message.data.data32[1] = when;
    // With these masks the message reaches whoever manages the windows on the root, not the window
    // that it names.
    Send(message, XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT | XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY);
  }

  // Sends the text in pieces of 20 bytes, which is all that one message holds. A notice of 30
  // plain characters makes 12 + 30 + 2 = 44 bytes, so three messages of 20, 20 and 4.
  void EndNotice(xcb_window_t window, const std::string& notice) {
    std::string text = "remove: ID=\"";
    for (const char character : notice) {
      // A quote or backslash in the notice would otherwise end the quoted value early or change
      // it.
      if (character == '"' || character == '\\') text += '\\';
      text += character;
    }
    text += '"';
    // The zero marks the end for the receiver and counts as part of the text, so it is sent even
    // if it needs a message of its own.
    text += '\0';

    xcb_client_message_event_t message = MessageFrom(window, "_NET_STARTUP_INFO_BEGIN", 8);
    const xcb_atom_t continuation = AtomNamed("_NET_STARTUP_INFO");
    // The first piece goes out with the type that begins a text; the loop's step then changes the
    // type for all the others.
    for (std::string_view rest = text; !rest.empty(); message.type = continuation) {
      // Cleared each time, so that a short last piece is followed by zeros and not by bytes of the
      // piece before.
      message.data = {};
      rest.remove_prefix(rest.copy(reinterpret_cast<char*>(message.data.data8), sizeof message.data.data8));
      Send(message, XCB_EVENT_MASK_PROPERTY_CHANGE);
    }
  }

private:
  xcb_atom_t AtomNamed(std::string_view name) {
    const auto question = xcb_intern_atom(connection_, false, uint16_t(name.size()), name.data());
    const std::unique_ptr<xcb_intern_atom_reply_t, void (*)(void*)> reply(
        xcb_intern_atom_reply(connection_, question, nullptr), std::free);
    // Without a reply the atom is none; the message is sent all the same.
    return reply ? reply->atom : XCB_NONE;
  }

  xcb_client_message_event_t MessageFrom(xcb_window_t window, std::string_view type, uint8_t bits) {
    return {.response_type = XCB_CLIENT_MESSAGE,
            .format = bits,
            .sequence = 0,
            .window = window,
            .type = AtomNamed(type),
            .data = {}};
  }

  void Send(const xcb_client_message_event_t& message, uint32_t listeners) {
    xcb_send_event(connection_, false, root_, listeners, reinterpret_cast<const char*>(&message));
  }

  xcb_connection_t* connection_;
  xcb_window_t root_;
};

// When the user asked for the start, by the X server's clock.
std::optional<xcb_timestamp_t> TimeIn(std::string_view notice) {
  constexpr std::string_view kMark = "_TIME";
  // The last mark counts, as the text before it may contain the same letters.
  const size_t mark = notice.rfind(kMark);
  if (mark == notice.npos) return std::nullopt;
  notice.remove_prefix(mark + kMark.size());
  xcb_timestamp_t time = 0;
  // Reads the digits right after the mark and ignores what follows them: "a_TIME123" gives 123. No
  // digits, or a number beyond 32 bits, gives no time; neither does 0, which X takes to mean the
  // current time.
  const bool isNumber = std::from_chars(notice.data(), notice.data() + notice.size(), time).ec == std::errc();
  return isNumber && time != 0 ? std::optional(time) : std::nullopt;
}

}  // namespace

void ActivateForStart(QWidget& topLevel, const std::string& notice) {
  if (notice.empty()) return topLevel.activateWindow();
  auto* x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
  if (!x11) {
    // Where Qt's Wayland plug-in looks for it when a window is activated.
    qputenv("XDG_ACTIVATION_TOKEN", QByteArray::fromStdString(notice));
    return topLevel.activateWindow();
  }

  X11Messages desktop(x11->connection());
  // Asking for the id makes Qt create the native window if there is none yet.
  const auto window = xcb_window_t(topLevel.winId());
  // Qt itself would give the time of the last input in our own windows, which is too old to be let through.
  if (const auto time = TimeIn(notice)) {
    desktop.Activate(window, *time);
  } else {
    topLevel.activateWindow();
  }
  // Comes after the activation, whichever way that was asked for.
  desktop.EndNotice(window, notice);
}

}  // namespace platform::qt
