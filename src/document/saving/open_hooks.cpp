/*
 * Lets the shared hook decide about opening another photo, but asks it only while a document
 * window is active; without one the answer is yes.
 */
#include "document/saving/open_hooks.h"

#include "codes/exchange.h"
#include "framework/features/features.h"
#include "framework/windows/window_list.h"

OpenHooks& GetOpenHooks() {
  return GetFeatures().Shared<OpenHooks>();
}

bool IsDocumentOpenAllowed() {
  return !ActiveDocumentWindow() || GetOpenHooks().allowsAnotherDocument();
}

CommandState HasRoomForPhoto() {
  return CommandState(HasRoomForDocumentWindow()).Unless(!IsDocumentOpenAllowed(), kAlertOnePhotoOnly);
}
