#pragma once

#include <cstdint>

// The style table. The toolkit's style, the views that draw themselves and the layout of dialogs all read
// it, so the whole program changes with it. Lengths are logical pixels.
namespace platform::look {

// 0xRRGGBB.
using Color = uint32_t;

inline constexpr Color kFace = 0xf3f3f1;        // dialogs
inline constexpr Color kPanel = 0xfbfbfa;       // menu bar, captions, strips, status line
inline constexpr Color kField = 0xffffff;       // entry fields and buttons
inline constexpr Color kLine = 0xd3d3ce;        // separators
inline constexpr Color kEdge = 0xb9b9b3;        // borders of controls
inline constexpr Color kText = 0x23272b;        // ordinary text
inline constexpr Color kSoft = 0x646b72;        // hints and units
inline constexpr Color kOff = 0xa3a8ad;         // whatever is disabled
inline constexpr Color kAccent = 0x1f6fd6;      // default button, focus, checks, progress
inline constexpr Color kTint = 0xdfeafa;        // selected rows and sections
inline constexpr Color kWork = 0x77777a;        // the area behind photos
inline constexpr Color kPasteboard = 0x8a8a8c;  // around a photo, in its window

// Its digits are equally wide. Titles and the default button are semi-bold.
inline constexpr char kFontFamily[] = "Open Sans";
inline constexpr int kFontSize = 13;
inline constexpr int kSmallFontSize = 12;
inline constexpr int kLineHeight = 18;
inline constexpr int kSmallLineHeight = 17;

inline constexpr int kButtonHeight = 28;
inline constexpr int kFieldHeight = 26;  // also drop-down lists
inline constexpr int kRowHeight = 22;    // also check boxes, radio buttons and sliders
inline constexpr int kThumbnailRowHeight = 40;
inline constexpr int kThumbnailSide = 88;  // of a photo among others
inline constexpr int kMenuBarHeight = 28;
inline constexpr int kMenuItemHeight = 26;
inline constexpr int kCaptionHeight = 28;

inline constexpr int kGap = 8;        // between related things
inline constexpr int kGroupGap = 16;  // between groups
inline constexpr int kDialogMargin = 16;
// The controls of a captioned group stand this far below its top, at its left edge.
inline constexpr int kGroupCaptionHeight = 24;

// A padding lies on each side of a control's text.
inline constexpr int kButtonPadding = 14;
inline constexpr int kButtonMinimumWidth = 86;
inline constexpr int kFieldPadding = 8;
// A drop-down list is as wide as one field padding, its longest item and this.
inline constexpr int kDropDownArrowWidth = 28;
// A check box or radio button is as wide as its mark, one gap and its text.
inline constexpr int kCheckMarkSize = 15;
inline constexpr int kScrollBarWidth = 14;
inline constexpr int kSliderThumbSize = 18;  // with its focus ring
inline constexpr int kProgressBarHeight = 6;

inline constexpr int kFieldCorner = 4;
inline constexpr int kButtonCorner = 5;
inline constexpr int kWindowCorner = 7;

// The ring lies outside its control.
inline constexpr int kFocusRingWidth = 2;
inline constexpr double kFocusRingOpacity = 0.25;

inline constexpr int kIconSize = 28;

}  // namespace platform::look
