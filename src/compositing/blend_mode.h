#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "core/four_char_code.h"
#include "pixels/image_mode.h"

enum class BlendMode : int32_t {
  kNormal = 0,
  kDarken = 1,
  kLighten = 2,
  kHue = 3,
  kSaturation = 4,
  kColor = 5,
  kLuminosity = 6,
  kMultiply = 7,
  kScreen = 8,
  kDissolve = 9,
  kDodgeShadows = 10,
  kDodgeMidtones = 11,
  kDodgeHighlights = 12,
  kBurnShadows = 13,
  kBurnMidtones = 14,
  kBurnHighlights = 15,
  kClear = 16,  // takes coverage away
  kOverlay = 17,
  kHardLight = 18,
  kSoftLight = 19,
  kDesaturate = 20,
  kSaturate = 21,
  kRevert = 22,  // brings back the source's pixels, with their transparency
  kDifference = 23,
  kInert = 24,      // files may name it; it changes nothing
  kBehind = 28,     // paints only where the destination is transparent
  kSeparator = 31,  // a line in a BlendModeList
};

// Files store a mode as its key, behind this signature.
inline constexpr FourCharCode kBlendSignature = "7QIM"_code;
FourCharCode BlendModeKey(BlendMode mode);
std::optional<BlendMode> BlendModeForKey(FourCharCode key);
// Stands where a mode's key would in a layer that adjusts the colours below it.
bool IsAdjustmentLayerKey(FourCharCode key);

// Whether painting some value changes nothing, and the value to fill a neutral layer with.
bool BlendModeHasNeutralColor(BlendMode mode);
uint8_t BlendModeNeutralValue(BlendMode mode);

bool BlendModeMayPreserveTransparency(BlendMode mode);
bool BlendModeUsesPaintColor(BlendMode mode);
bool BlendModeIsDissolveOrBehind(BlendMode mode);
bool BlendModeNeedsTransparency(BlendMode mode);
bool BlendModeNeedsFullColor(BlendMode mode);
// What becomes of the user's wish to preserve the transparency.
bool PreserveTransparencyForMode(BlendMode mode, bool wish);

// Whether an edit reaches all colour channels together.
enum class ColorReach { kSomeChannels, kFullColor };
bool BlendModeAllowedForMode(BlendMode mode, ImageMode imageMode, ColorReach reach);

// The items of a menu of modes, separators included.
using BlendModeList = std::span<const BlendMode>;
enum class BlendModeMenu { kLayer, kPaintingWithClear, kPainting, kRetouch, kDodge, kBurn, kSponge };
BlendModeList GetBlendModeList(BlendModeMenu menu);

// Items count from 1.
std::optional<int> BlendModeMenuIndex(BlendMode mode, BlendModeList list);
BlendMode BlendModeAtIndex(int item, BlendModeList list);
BlendMode BlendModeOrFirst(BlendMode mode, BlendModeList list);
