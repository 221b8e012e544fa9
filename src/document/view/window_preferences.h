#pragma once

#include <array>

#include "foundation/preferences/field_exchange.h"

// What one image window hands on to the next: the section "wind".
struct WindowPreferences {
  void Exchange(FieldExchange& fields) {
    // Room for the bounds of a screen. Photos lie inside the frame, on whichever screen that is.
    for (int16_t side : std::array<int16_t, 4>{}) fields.Short(side);
    fields.Boolean(rulersShown);
  }

  bool rulersShown = false;
};
