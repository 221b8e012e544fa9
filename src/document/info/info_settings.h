#pragma once

#include <array>
#include <cstdint>
#include <functional>

#include "foundation/preferences/field_exchange.h"
#include "shell/preferences_record.h"

// The numbers are stored. kActual is grey where the sampled channels have no colour, and else RGB.
enum class ReadoutSpace : int16_t { kActual = -1, kRGB = 0, kHSB = 1, kGray = 8 };

// In the order of the menus.
inline constexpr std::array kReadoutSpaces = {ReadoutSpace::kActual, ReadoutSpace::kGray, ReadoutSpace::kRGB,
                                              ReadoutSpace::kHSB};

struct ColorReadoutSettings {
  bool shown;
  ReadoutSpace space;
};

// What the Info palette shows; never nothing.
struct InfoSettings {
  int CountShown() const { return showPositions + colors[0].shown + colors[1].shown; }
  void Exchange(FieldExchange& fields);

  bool showPositions = true;
  std::array<ColorReadoutSettings, 2> colors = {{{true, ReadoutSpace::kActual}, {false, ReadoutSpace::kHSB}}};
};

inline constexpr FourCharCode kInfoOptionsSection = "infL"_code;

// Every change has its effect at once: `changed` is called, and the ruler unit is applied. Cancel takes all
// of it back, and fails silently.
void RunInfoOptionsDialog(InfoSettings& settings, const std::function<void()>& changed);

void SetRulerUnits(RulerUnit unit);
