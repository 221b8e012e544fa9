/*
 * Answers other programs' requests for our clipboard or drag data on worker threads, so that a
 * slow rendering or receiver does not hold up Qt's event handling. The native event filter sees
 * each request before Qt does; TakeRequest looks up the selection's offer and either leaves the
 * request to Qt or starts a Delivery. That makes the data, writes it to the requestor's window,
 * sends the notice and then feeds large data piece by piece as the receiver takes it. The offer is
 * forgotten only once everything has gone out.
 */
#include "platform/transfer/x11_sender.h"

#include <algorithm>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include <QCoreApplication>

namespace platform::qt {
namespace {

using std::chrono::milliseconds;

constexpr char kSeveral[] = "MULTIPLE";
constexpr size_t kLargestPiece = 4 << 20;
// Bytes kept free for the request around the data: a server limit of 65535 units of four bytes is
// 262140 bytes, which leaves pieces of 262076.
constexpr size_t kRoomForRequest = 64;
constexpr uint32_t kMostTargets = 256;  // times two
constexpr milliseconds kPatience{30000};
constexpr milliseconds kLookAtStop{100};

X11Sender* current = nullptr;

// A form in which Qt announces something of another type.
struct Alias {
  std::string name;
  std::string type;
  TransferBytes (*convert)(const TransferBytes&);
};

TransferBytes FirstLineInUTF16(const TransferBytes& bytes) {
  const QString lines = QString::fromUtf8(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
  const QString line = lines.section('\n', 0, 0).trimmed() + '\n';
  const auto* start = reinterpret_cast<const uint8_t*>(line.utf16());
  return {start, start + line.size() * 2};
}

const Alias kAliases[] = {
    {"text/x-moz-url", kAddressListType, FirstLineInUTF16},
    {"text/plain", kAddressListType, [](const TransferBytes& bytes) { return bytes; }},
};

// An alias never hides a form that is offered under that very name.
const Alias* AliasFor(const std::string& name, const Offer& offer) {
  const auto* found = std::ranges::find(kAliases, name, &Alias::name);
  return found != std::end(kAliases) && !offer.Has(name) && offer.Has(found->type) ? found : nullptr;
}

// An offer with plain text is left to Qt altogether, and so is any name that is neither offered
// nor an alias nor MULTIPLE, such as TARGETS.
bool IsForUs(const std::string& name, const Offer& offer) {
  const bool isText = offer.Has("text/plain");
  return !isText && (name == kSeveral || offer.Has(name) || AliasFor(name, offer));
}

// The answer to one request, on a connection of its own, which may wait for whoever has asked.
class Delivery {
public:
  Delivery(const xcb_selection_request_event_t& request, Offer& offer) : request_(request), offer_(offer) {}

  void Run(const std::stop_token& stop) {
    if (!x11_.IsOpen()) return;
    const bool isSeveral = x11_.NameOf(request_.target) == kSeveral;
    // Old programs name no property.
    if (request_.property == XCB_NONE) request_.property = request_.target;
    std::vector<Target> targets =
        isSeveral ? TargetsInProperty() : std::vector<Target>{{request_.target, request_.property}};
    for (Target& target : targets) {
      // A refused target is marked in its own pair: if the second of three can't be made, the list
      // goes back in the same order with no property in the second.
      if (!Start(target)) target.property = XCB_NONE;
    }
    if (isSeveral) {
      xcb_change_property(x11_.Get(), XCB_PROP_MODE_REPLACE, request_.requestor, request_.property,
                          x11_.AtomNamed("ATOM_PAIR"), 32, uint32_t(targets.size() * 2), targets.data());
    }
    // The notice must follow the writing, since the receiver reads the properties as soon as it
    // has it. The list may be empty for MULTIPLE, but front() is only reached for a single target,
    // where there is always one.
    Notify(isSeveral ? request_.property : targets.front().property);
    // Whoever gets nothing may ask for another form, which must not put an answered question again.
    const bool isGiven = std::ranges::any_of(targets, [](auto& each) { return each.property != XCB_NONE; });
    // When all forms were small no parcel waits, and SendPieces answers true at once.
    if (isGiven && SendPieces(stop)) offer_.Forget();
  }

private:
  // As it lies in the property.
  struct Target {
    // These two atoms are copied to and from the property as raw memory, so their order and size
    // must stay.
    xcb_atom_t type = XCB_NONE;
    xcb_atom_t property = XCB_NONE;
  };
  struct Parcel {
    Target target;
    // A share of its own, so the bytes outlast a Forget by another delivery.
    Offer::Bytes bytes;
    size_t sent = 0;
  };

  std::vector<Target> TargetsInProperty() const {
    const auto question = xcb_get_property(x11_.Get(), false, request_.requestor, request_.property,
                                           XCB_ATOM_ANY, 0, kMostTargets * 2);
    const auto list = Owning(xcb_get_property_reply(x11_.Get(), question, nullptr));
    if (!list || list->format != 32) return {};
    const auto* first = static_cast<const Target*>(xcb_get_property_value(list.get()));
    // The length counts atoms: 6 give 3 pairs, and an odd one at the end is dropped.
    return {first, first + list->value_len / 2};
  }

  // During a drag, a left button still down means that the receiver is only looking; once it is
  // up, the data has been dropped and is really wanted.
  Asking WhatFor() const {
    if (x11_.NameOf(request_.selection) != kDragSelection) return Asking::kToHave;
    const auto pointer =
        Owning(xcb_query_pointer_reply(x11_.Get(), xcb_query_pointer(x11_.Get(), x11_.Root()), nullptr));
    return pointer && (pointer->mask & XCB_BUTTON_MASK_1) ? Asking::kToLook : Asking::kToHave;
  }

  Offer::Bytes Make(const std::string& name) const {
    const Alias* alias = AliasFor(name, offer_);
    if (!alias) return offer_.Make(name, WhatFor());
    const Offer::Bytes original = offer_.Make(alias->type, WhatFor());
    // The original can't be null, as AliasFor has found its type in the offer. Only the original
    // is kept there; the converted copy is made for each request.
    return original->empty() ? original : std::make_shared<TransferBytes>(alias->convert(*original));
  }

  // Answers whether there is anything to send.
  bool Start(const Target& target) {
    const Offer::Bytes bytes = Make(x11_.NameOf(target.type));
    if (!bytes || bytes->empty() || target.property == XCB_NONE) return false;
    if (bytes->size() <= piece_) {
      Write(target, *bytes);
      return true;
    }
    // Each piece goes when the one before has been taken away.
    const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
    // This must come before the notice, or the deletion that calls for the first piece could go
    // unseen. The mask is that of our connection alone and leaves the receiver's own as it is.
    xcb_change_window_attributes(x11_.Get(), request_.requestor, XCB_CW_EVENT_MASK, &events);
    // INCR announces a lower bound, so the number may be capped where the data is larger.
    const auto size = uint32_t(std::min<size_t>(bytes->size(), INT32_MAX));
    xcb_change_property(x11_.Get(), XCB_PROP_MODE_REPLACE, request_.requestor, target.property,
                        x11_.AtomNamed("INCR"), 32, 1, &size);
    parcels_.push_back({target, bytes});
    return true;
  }

  void Write(const Target& target, std::span<const uint8_t> bytes) const {
    xcb_change_property(x11_.Get(), XCB_PROP_MODE_REPLACE, request_.requestor, target.property, target.type,
                        8, uint32_t(bytes.size()), bytes.data());
  }

  void Notify(xcb_atom_t property) const {
    // The server always sends 32 bytes.
    union {
      xcb_selection_notify_event_t event;
      // The event itself has 24 bytes, but xcb copies 32 from the pointer; the union supplies the
      // rest as zeros.
      char bytes[32];
    } notice = {};
    notice.event = {.response_type = XCB_SELECTION_NOTIFY,
                    .time = request_.time,
                    .requestor = request_.requestor,
                    .selection = request_.selection,
                    .target = request_.target,
                    .property = property};
    // With an empty mask the event goes to the program that created the window.
    xcb_send_event(x11_.Get(), false, request_.requestor, XCB_EVENT_MASK_NO_EVENT, notice.bytes);
    xcb_flush(x11_.Get());
  }

  // Answers whether the other program has taken all of it, but for the empty piece, which goes as the
  // connection ends: who asks anew after that finds nothing kept.
  bool SendPieces(const std::stop_token& stop) {
    // Patience counts from the last deletion seen, not from the start: a slow receiver may take
    // far longer than 30 seconds in all, as long as it goes on taking pieces.
    for (milliseconds waited{0}; !parcels_.empty(); waited += kLookAtStop) {
      if (stop.stop_requested() || waited > kPatience) return false;
      while (!parcels_.empty()) {
        const auto event = x11_.NextEvent(kLookAtStop);
        if (!event) break;
        if (KindOf(*event) == 0) return false;  // its window is gone
        if (KindOf(*event) != XCB_PROPERTY_NOTIFY) continue;
        const auto& change = reinterpret_cast<const xcb_property_notify_event_t&>(*event);
        if (change.state != XCB_PROPERTY_DELETE) continue;
        SendNextPiece(change.atom);
        waited = {};
      }
    }
    return true;
  }

  // The last one is empty.
  void SendNextPiece(xcb_atom_t property) {
    // With pieces of 4194304 bytes, 10000000 bytes go as two full ones, one of 1611392 and an
    // empty one, after which the parcel is erased.
    const auto parcel =
        std::ranges::find(parcels_, property, [](auto& each) { return each.target.property; });
    // Deletions of other properties, such as those of forms small enough to be written whole, end
    // here.
    if (parcel == parcels_.end()) return;
    const auto rest = std::span(*parcel->bytes).subspan(parcel->sent);
    const auto piece = rest.first(std::min(rest.size(), piece_));
    Write(parcel->target, piece);
    parcel->sent += piece.size();
    if (piece.empty()) parcels_.erase(parcel);
  }

  xcb_selection_request_event_t request_;
  Offer& offer_;
  X11Connection x11_;
  std::vector<Parcel> parcels_;
  // The server would end the connection over more than it takes.
  const size_t piece_ =
      std::min(kLargestPiece, size_t{xcb_get_maximum_request_length(x11_.Get())} * 4 - kRoomForRequest);
};

}  // namespace

X11Sender::X11Sender(Workers& workers)
    : workers_(workers),
      dragPosition_(x11_.AtomNamed("XdndPosition")),
      moveAction_(x11_.AtomNamed("XdndActionMove")),
      copyAction_(x11_.AtomNamed("XdndActionCopy")) {
  current = this;
  // The application must exist by now; the filter takes itself out again when it is destroyed.
  QCoreApplication::instance()->installNativeEventFilter(this);
}

X11Sender::~X11Sender() {
  current = nullptr;
}

X11Sender* X11Sender::Current() {
  return current;
}

void X11Sender::Serve(const std::string& selection, const std::shared_ptr<Offer>& offer) {
  // A newer offer replaces the former one for that selection; deliveries under way keep theirs.
  offers_[x11_.AtomNamed(selection)] = offer;
}

bool X11Sender::nativeEventFilter(const QByteArray& kind, void* message, qintptr*) {
  if (kind != "xcb_generic_event_t") return false;
  auto* event = static_cast<xcb_generic_event_t*>(message);
  if (KindOf(*event) == XCB_SELECTION_REQUEST)
    return TakeRequest(*reinterpret_cast<xcb_selection_request_event_t*>(event));
  // The message is changed in place and still goes on to Qt, whereas a request that we take ends
  // here.
  if (KindOf(*event) == XCB_CLIENT_MESSAGE) AskForCopy(*reinterpret_cast<xcb_client_message_event_t*>(event));
  return false;
}

bool X11Sender::TakeRequest(const xcb_selection_request_event_t& request) {
  const auto found = offers_.find(request.selection);
  const std::shared_ptr<Offer> offer = found == offers_.end() ? nullptr : found->second.lock();
  if (!offer || !IsForUs(x11_.NameOf(request.target), *offer)) return false;
  // The work owns the offer, to which Delivery only refers. Delivery is also built on the worker's
  // thread, so that its connection is opened there.
  workers_.Run([request, offer](const std::stop_token& stop) { Delivery(request, *offer).Run(stop); });
  return true;
}

// Qt lets us answer only with an action that the other program has named.
void X11Sender::AskForCopy(xcb_client_message_event_t& message) const {
  // In this message of the drag protocol the fifth number is the action that the source asks for.
  if (message.type == dragPosition_ && message.data.data32[4] == moveAction_)
    message.data.data32[4] = copyAction_;
}

}  // namespace platform::qt
