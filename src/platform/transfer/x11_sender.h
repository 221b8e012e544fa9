#pragma once

#include <map>
#include <memory>
#include <string>

#include <QAbstractNativeEventFilter>

#include "platform/transfer/offer.h"
#include "platform/transfer/x11_connection.h"

namespace platform::qt {

inline constexpr char kClipboardSelection[] = "CLIPBOARD";
inline constexpr char kDragSelection[] = "XdndSelection";

// Hands over what other programs ask for under X11. Qt would make it while our windows stand still, and
// would break its connection over more than 16 MB of a drag. Text, and the question for types, are left to
// Qt.
//
// It also lets other programs keep what they would only move here: they hear that we take copies.
class X11Sender : public QAbstractNativeEventFilter {
public:
  explicit X11Sender(Workers& workers);
  ~X11Sender() override;
  // Null on any other desktop.
  static X11Sender* Current();

  // Until Qt lets go of it.
  void Serve(const std::string& selection, const std::shared_ptr<Offer>& offer);

  bool nativeEventFilter(const QByteArray& kind, void* message, qintptr*) override;

private:
  bool TakeRequest(const xcb_selection_request_event_t& request);
  void AskForCopy(xcb_client_message_event_t& message) const;

  Workers& workers_;
  X11Connection x11_;
  xcb_atom_t dragPosition_;
  xcb_atom_t moveAction_;
  xcb_atom_t copyAction_;
  std::map<xcb_atom_t, std::weak_ptr<Offer>> offers_;  // by selection
};

}  // namespace platform::qt
