#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/geometry.h"
#include "platform/transfer/data_object.h"

namespace platform {

class Frame;

// What another program has let go of over the frame: files, or else data of one type.
struct Drop {
  LongPoint screenPoint;
  std::vector<std::filesystem::path> files = {};
  std::string type = {};
  TransferBytes bytes = {};  // empty if the other program gave nothing after all
};

struct DropHandlers {
  // Of data, the best first.
  std::vector<std::string> types;
  // For the pointer's shape. It is asked from inside the toolkit, so it only looks and never fails.
  std::function<bool(LongPoint screenPoint)> accepts;
  // From the loop.
  std::function<void(const Drop&)> onDrop;
};

// While it lives, the frame takes drops. What is dropped is always copied, never moved.
class TDropTarget {
public:
  TDropTarget(Frame& frame, DropHandlers handlers);
  ~TDropTarget();

private:
  class Filter;
  std::unique_ptr<Filter> filter_;
};

enum class DragOutcome {
  kTaken,
  kGivenUp,   // by Escape, or let go where nobody wants it
  kReturned,  // the pointer is back in the frame with the button still down: the tracker goes on
};

// Whether the data of a drag may take its time, as when a question must be answered first. Where it may not,
// our windows stand still until it is made.
bool CanWaitForDraggedData();

// For a tracker whose pointer has left the frame with the button down: offers a copy to the other programs.
// Nothing of the program runs meanwhile. The receiver may ask for the data after this has returned.
DragOutcome DragToOtherPrograms(TDataObject object);

}  // namespace platform
