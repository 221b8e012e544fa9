#pragma once

// Where panels and palettes were, as the preferences keep it.

#include <optional>
#include <vector>

#include "core/four_char_code.h"
#include "core/geometry.h"

class TByteReader;
class TByteWriter;

struct PaletteLayout {
  FourCharCode activePanel = 0;
  std::vector<FourCharCode> pages;
  bool shown = false;
  LongRect frame;  // empty: it never had a place

  friend bool operator==(const PaletteLayout&, const PaletteLayout&) = default;
};

struct PanelState {
  LongRect frame;
  LongPoint userSize;
  std::optional<PaletteLayout> palette;  // kept by its front page

  // Fails when it is cut short or has more pages than a palette can.
  static PanelState Read(TByteReader& reader);
  void Write(TByteWriter& writer) const;

  friend bool operator==(const PanelState&, const PanelState&) = default;
};
