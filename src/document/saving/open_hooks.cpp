#include "document/saving/open_hooks.h"

#include "codes/exchange.h"
#include "framework/windows/window_list.h"

OpenHooks& GetOpenHooks() {
  static OpenHooks hooks;
  return hooks;
}

bool IsDocumentOpenAllowed() {
  return !ActiveDocumentWindow() || GetOpenHooks().allowsAnotherDocument();
}

CommandState HasRoomForPhoto() {
  return CommandState(HasRoomForDocumentWindow()).Unless(!IsDocumentOpenAllowed(), kAlertOnePhotoOnly);
}
