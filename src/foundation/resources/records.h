#pragma once

// What the resource compiler and the readers of its records must agree on. README.md has the layouts.

#include <cstdint>

#include "codes/types.h"
#include "core/four_char_code.h"

inline constexpr FourCharCode kStringResource = "STR "_code;
inline constexpr FourCharCode kListMapResource = "STR#"_code;
inline constexpr FourCharCode kErrorTableResource = "errs"_code;
inline constexpr FourCharCode kCommandNameResource = "CNAM"_code;  // only a name, under the command's number
inline constexpr FourCharCode kMenuBarResource = "MBAR"_code;
inline constexpr FourCharCode kMenuResource = "CMNU"_code;
inline constexpr FourCharCode kPopupMenuResource = "MNUU"_code;
inline constexpr FourCharCode kAlertResource = "ALRT"_code;
inline constexpr FourCharCode kViewResource = "VIEW"_code;
inline constexpr FourCharCode kPictureResource = "PICT"_code;
inline constexpr FourCharCode kIconResource = "ICON"_code;
inline constexpr FourCharCode kCursorResource = "CURS"_code;
inline constexpr FourCharCode kPixelPatternResource = "ppat"_code;
inline constexpr FourCharCode kPatternListResource = "PAT#"_code;
inline constexpr FourCharCode kColorTableResource = "clut"_code;

inline constexpr ResourceNumber kListMapNumber = 501;
inline constexpr int kStringsPerBase = 100;

// As the length byte of a counted text: the real length follows in 16 bits.
inline constexpr uint8_t kLongTextMark = 255;

// The key of a menu item is 0, a printable ASCII character (letters in upper case) or one of these.
enum MenuKey : uint16_t {
  kMenuKeyHome = 1,
  kMenuKeyEnd = 4,
  kMenuKeyBackspace = 8,
  kMenuKeyTab = 9,
  kMenuKeyPageUp = 11,
  kMenuKeyPageDown = 12,
  kMenuKeyEnter = 13,
  kMenuKeyEscape = 27,
  kMenuKeyLeft = 28,
  kMenuKeyRight = 29,
  kMenuKeyUp = 30,
  kMenuKeyDown = 31,
  kMenuKeyDelete = 127,
  kMenuKeyF1 = 0x101,  // F2 to F12 follow
};

enum MenuModifier : uint16_t { kMenuControl = 1, kMenuShift = 2, kMenuAlt = 8 };

enum class AlertIcon : int16_t { kStop = 32513, kQuestion, kWarning, kInformation };

enum AlertItemStyle : uint32_t {
  kAlertItemDefault = 1,  // of a button
  kAlertItemHeadline = 1 << 16,
  kAlertItemSoft = 1 << 17,
  kAlertItemSmall = 1 << 18,
};

enum WindowRecordFlag : uint16_t {
  kWindowClosable = 1 << 15,
  kWindowResizable = 1 << 14,
  kWindowCloseWithoutDocument = 1 << 9,
};

inline constexpr uint16_t kTextStyleBold = 1;
inline constexpr int16_t kSmallTextSize = 9;
