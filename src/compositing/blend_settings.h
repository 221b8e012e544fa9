#pragma once

#include <cstdint>

#include "compositing/blend_mode.h"
#include "core/four_char_code.h"

class TByteReader;
class TByteWriter;

// A mode with its options, as tools and dialogs work with it.
struct ToolBlendState {
  BlendMode mode = BlendMode::kNormal;
  bool preserveTransparency = false;
  bool antiAlias = false;
  uint8_t opacity = 255;

  friend bool operator==(const ToolBlendState&, const ToolBlendState&) = default;
};

// Falls back on the list's first mode. Answers the mode's item in the menu.
int ValidateBlendMode(ToolBlendState& state, BlendModeList list);

// Whether the mode may overrule the stored wish to preserve the transparency.
enum class ModeRules { kIgnore, kApply };

// The same, as it is stored.
struct BlendSettings {
  static BlendSettings FromToolState(const ToolBlendState& state);
  // Takes any signature and key.
  static BlendSettings Read(TByteReader& reader);

  ToolBlendState ToToolState(BlendModeList list, ModeRules rules) const;
  void Write(TByteWriter& writer) const;
  void SetMode(BlendMode mode);

  FourCharCode signature = kBlendSignature;
  FourCharCode modeKey = "norm"_code;
  int16_t opacityPercent = 100;
  bool preserveTransparency = false;
  bool antiAlias = false;
};

bool BlendSettingsValid(const BlendSettings& settings);
// Normal when they are not valid.
BlendMode BlendModeFromSettings(const BlendSettings& settings);

// What a dialog's "preserve transparency" box shows for a target that has a transparency.
struct PreserveTransparencyBox {
  bool isOn = false;
  bool isEnabled = false;
};

PreserveTransparencyBox PreserveTransparencyBoxFor(BlendMode mode, bool storedValue);
