#pragma once

#include <cstdint>
#include <functional>

#include "core/geometry.h"
#include "core/signal.h"

class TDocument;
class TWindow;
namespace platform {
struct KeyEvent;
struct MouseEvent;
}  // namespace platform

// Where the folders above join in with the application.
struct ApplicationHooks {
  // F1 was pressed. The topic is a view's help id, or 0 for the contents.
  Signal<int32_t> helpRequested;
  Signal<> defaultToolRequested;
  // The commands have their new states: whatever mirrors them, as a button does, asks IsCommandEnabled now.
  Signal<> menusSetUp;
  Signal<> workAreaResized;
  // Before anybody asks whether to save it. It may stay open.
  Signal<TDocument&> documentCloses;
  // The frame was asked to close under a dialog, and stays open.
  Signal<> closingRefused;
  // The user is back from another program, which may have changed files.
  Signal<> programActivated;
  // The user has turned to another program.
  Signal<> programLeft;
  // Tab in the frame, where neither the photo nor a control has a use for it.
  Signal<const platform::KeyEvent&> spareTabPressed;
  // A right click on the bare work area or on a palette, at this point of the screen.
  Signal<LongPoint> commandsPopupRequested;

  // Whether the tool in effect works on this photo window where it lies, without bringing it forward.
  std::function<bool(TWindow&, const platform::MouseEvent&)> toolClaimsClick = [](auto&...) { return false; };
};
