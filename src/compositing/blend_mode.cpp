/*
 * Answers questions about blend modes from fixed tables and lists, without any state: the key that
 * stands for a mode in a file, what a mode needs or changes, where it is allowed, and which menu
 * offers it. A mode's number is its index in the key table, so the order of the enum and of the
 * table must agree. Menu lists hold separators as items, and the index functions count them.
 */
#include "compositing/blend_mode.h"

#include <algorithm>
#include <array>
#include <initializer_list>

namespace {

using enum BlendMode;

// By the number of the mode.
constexpr std::array kBlendModeKeyTable = {"norm"_code, "dark"_code, "lite"_code, "hue "_code, "sat "_code,
                                           "colr"_code, "lum "_code, "mul "_code, "scrn"_code, "diss"_code,
                                           "ddgS"_code, "ddgM"_code, "ddgH"_code, "brnS"_code, "brnM"_code,
                                           "brnH"_code, "clr "_code, "over"_code, "hLit"_code, "sLit"_code,
                                           "sat-"_code, "sat+"_code, "rvrt"_code, "diff"_code, "bhnd"_code};
// The number 28 lies beyond the 25 entries of the table, so this mode needs a key apart. The entry
// "bhnd" at index 24 belongs to kInert and is read back as that.
constexpr FourCharCode kBehindKey = "undr"_code;

template <typename Value>
bool IsOneOf(Value value, std::initializer_list<Value> values) {
  return std::ranges::find(values, value) != values.end();
}

// These combine properties of the colour as a whole, so no channel can be worked out without the
// others.
bool MixesColorChannels(BlendMode mode) {
  return IsOneOf(mode, {kHue, kSaturation, kColor, kLuminosity});
}

bool HasShades(ImageMode imageMode) {
  return imageMode != ImageMode::kBitmap && imageMode != ImageMode::kIndexed;
}

}  // namespace

// A number outside the table, such as the separator's 31, gets the key of kNormal. A negative one
// does too, since it becomes huge as a size_t.
FourCharCode BlendModeKey(BlendMode mode) {
  if (mode == kBehind) return kBehindKey;
  const auto number = static_cast<size_t>(mode);
  return kBlendModeKeyTable[number < kBlendModeKeyTable.size() ? number : 0];
}

// The position found is the mode: "hue " stands at index 3, which is kHue. An unknown key gives
// nothing, so the caller chooses what to do.
std::optional<BlendMode> BlendModeForKey(FourCharCode key) {
  if (key == kBehindKey) return kBehind;
  const auto found = std::ranges::find(kBlendModeKeyTable, key);
  if (found == kBlendModeKeyTable.end()) return std::nullopt;
  return static_cast<BlendMode>(found - kBlendModeKeyTable.begin());
}

// "hue " is also the key of kHue, so the key alone does not tell an adjustment from a blend mode.
bool IsAdjustmentLayerKey(FourCharCode key) {
  return IsOneOf(key, {"levl"_code, "curv"_code, "brit"_code, "blnc"_code, "hue "_code, "selc"_code,
                       "thrs"_code, "nvrt"_code, "post"_code});
}

bool BlendModeHasNeutralColor(BlendMode mode) {
  return IsOneOf(mode,
                 {kDarken, kLighten, kMultiply, kScreen, kOverlay, kHardLight, kSoftLight, kDifference});
}

// Lighten, screen and difference leave a colour as it is with 0, darken and multiply with 255.
// Modes without a neutral colour get a number as well, 255 for kNormal, so
// BlendModeHasNeutralColor has to be asked first.
uint8_t BlendModeNeutralValue(BlendMode mode) {
  if (IsOneOf(mode, {kLighten, kScreen, kBurnShadows, kBurnMidtones, kBurnHighlights, kDifference})) return 0;
  return IsOneOf(mode, {kOverlay, kHardLight, kSoftLight}) ? 128 : 255;
}

// The three exceptions work by changing the coverage itself, so they could do nothing while it is
// held.
bool BlendModeMayPreserveTransparency(BlendMode mode) {
  return !IsOneOf(mode, {kClear, kRevert, kBehind});
}

// Dodging, burning and the sponge modes only alter the colour that is already there.
bool BlendModeUsesPaintColor(BlendMode mode) {
  return !IsOneOf(mode, {kDodgeShadows, kDodgeMidtones, kDodgeHighlights, kBurnShadows, kBurnMidtones,
                         kBurnHighlights, kDesaturate, kSaturate});
}

bool BlendModeIsDissolveOrBehind(BlendMode mode) {
  return mode == kDissolve || mode == kBehind;
}

bool BlendModeNeedsTransparency(BlendMode mode) {
  return mode == kClear || mode == kBehind;
}

// A pixel's transparency belongs to all its channels together, so modes that change it count as
// touching the full colour.
bool BlendModeNeedsFullColor(BlendMode mode) {
  return MixesColorChannels(mode) || BlendModeNeedsTransparency(mode);
}

// The mode can overrule the wish either way. kBehind gives false even when true is wished, and
// kBurnShadows gives true even when it is not, as it has no paint that could add coverage.
bool PreserveTransparencyForMode(BlendMode mode, bool wish) {
  return wish ? BlendModeMayPreserveTransparency(mode) : !BlendModeUsesPaintColor(mode);
}

bool BlendModeAllowedForMode(BlendMode mode, ImageMode imageMode, ColorReach reach) {
  const bool isFullColor = reach == ColorReach::kFullColor;
  // Decided before the switch, because the greyscale group there would allow kClear without asking
  // about the reach.
  if (mode == kClear) return isFullColor && HasShades(imageMode);

  const bool hasItsChannels = isFullColor || !BlendModeNeedsFullColor(mode);
  switch (imageMode) {
    case ImageMode::kBitmap: return IsOneOf(mode, {kNormal, kDarken, kLighten, kDissolve});
    // Pixels here are numbers of palette entries, so arithmetic on them would give unrelated
    // colours.
    case ImageMode::kIndexed: return IsOneOf(mode, {kNormal, kDissolve});
    case ImageMode::kGreyscale:
    case ImageMode::kMultichannel:
    case ImageMode::kDuotone: return !MixesColorChannels(mode);
    case ImageMode::kRGB:
    case ImageMode::kCMYK: return hasItsChannels;
    // Two of the Lab channels hold colour differences rather than amounts of light, so a lower or
    // higher value is not a darker or lighter one.
    case ImageMode::kLab: return hasItsChannels && !IsOneOf(mode, {kDarken, kLighten, kDifference});
    default: return false;
  }
}

BlendModeList GetBlendModeList(BlendModeMenu menu) {
  // The arrays are static because the returned span only points at them.
  static constexpr std::array kLayer = {kNormal,    kSeparator,  kMultiply,  kScreen, kOverlay,
                                        kSeparator, kDifference, kSeparator, kColor};
  static constexpr std::array kPaintingWithClear = {
      kNormal,    kDissolve,  kBehind,     kClear,     kSeparator, kMultiply, kScreen,
      kOverlay,   kSoftLight, kHardLight,  kSeparator, kDarken,    kLighten,  kDifference,
      kSeparator, kHue,       kSaturation, kColor,     kLuminosity};
  static constexpr std::array kPainting = {kNormal,     kDissolve, kBehind,     kSeparator, kMultiply,
                                           kScreen,     kOverlay,  kSoftLight,  kHardLight, kSeparator,
                                           kDarken,     kLighten,  kDifference, kSeparator, kHue,
                                           kSaturation, kColor,    kLuminosity};
  static constexpr std::array kRetouch = {kNormal, kSeparator,  kDarken, kLighten,   kSeparator,
                                          kHue,    kSaturation, kColor,  kLuminosity};
  static constexpr std::array kDodge = {kDodgeShadows, kDodgeMidtones, kDodgeHighlights};
  static constexpr std::array kBurn = {kBurnShadows, kBurnMidtones, kBurnHighlights};
  static constexpr std::array kSponge = {kDesaturate, kSaturate};

  switch (menu) {
    // Leaves the switch for the return at the end, which also serves a value outside the enum.
    case BlendModeMenu::kLayer: break;
    case BlendModeMenu::kPaintingWithClear: return kPaintingWithClear;
    case BlendModeMenu::kPainting: return kPainting;
    case BlendModeMenu::kRetouch: return kRetouch;
    case BlendModeMenu::kDodge: return kDodge;
    case BlendModeMenu::kBurn: return kBurn;
    case BlendModeMenu::kSponge: return kSponge;
  }
  return kLayer;
}

// In the layer menu kMultiply is item 3, after kNormal and a separator. A mode that is not in the
// list gives nothing.
std::optional<int> BlendModeMenuIndex(BlendMode mode, BlendModeList list) {
  const auto found = std::ranges::find(list, mode);
  if (found == list.end()) return std::nullopt;
  return static_cast<int>(found - list.begin()) + 1;
}

// The item must lie between 1 and the size of the list.
BlendMode BlendModeAtIndex(int item, BlendModeList list) {
  return list[item - 1];
}

// The list must not be empty. Going to the dodge menu with kNormal, for example, gives
// kDodgeShadows.
BlendMode BlendModeOrFirst(BlendMode mode, BlendModeList list) {
  return BlendModeMenuIndex(mode, list) ? mode : list.front();
}
