#pragma once

#include "graphics/ports/port.h"

// At the end of the scope the port that is current now is current again, with the origin, clip, colours and
// pen that it has now: for code that focuses another view in the middle of drawing.
class TViewFocusSaver {
  TPortSaver port_;
  TPortStateSaver state_;
};
