#pragma once

#include <memory>

#include "core/geometry.h"

class QCursor;

namespace platform {

class Image;

enum class StandardCursor {
  kArrow,
  kWait,
  kText,
  kCross,
  kPointingHand,
  kOpenHand,
  kClosedHand,
  kMove,
  kResizeVertically,
  kResizeHorizontally,
  kForbidden,
  kHelp,
  kHidden,
};

// A value that is cheap to copy.
class Cursor {
public:
  Cursor(StandardCursor shape = StandardCursor::kArrow);
  // The image's alpha is its mask. The hot spot is in logical pixels.
  Cursor(const Image& image, LongPoint hotSpot);

private:
  friend void SetCursor(const Cursor& cursor);

  StandardCursor shape_ = StandardCursor::kArrow;
  std::shared_ptr<const QCursor> picture_;  // takes the place of the shape
};

// Gives it to the window content that has the mouse, which keeps it until it gets another. Controls,
// borders and menus have their own. Setting the same cursor again costs nothing.
void SetCursor(const Cursor& cursor);

// The wait cursor over all windows, whatever they have. The calls do not nest.
void ShowBusyCursor();
void HideBusyCursor();

}  // namespace platform
