/*
 * Numbers the commands, events, cursors and texts with which colours are picked.
 */
#pragma once

#include "codes/types.h"

inline constexpr CommandNumber kCmdChooseColors = 10180;

inline constexpr ViewNumber kViewColorPicker = 11000;

inline constexpr EventNumber kEventColorDoubleClicked = 27600;
inline constexpr EventNumber kEventRampColorPicked = 1593;
/* The three list events are 2600, 2603 and 2604, so compare them one by one: a range test would
   also take in 2601 and 2602. */
inline constexpr EventNumber kEventListColorChosen = 2600;
inline constexpr EventNumber kEventListColorReleased = 2603;
inline constexpr EventNumber kEventListColorDeleted = 2604;

inline constexpr CursorNumber kCursorEyedropper = 1017;
inline constexpr CursorNumber kCursorScissors = 1026;

inline constexpr ListNumber kListColorPickers = 27600;
inline constexpr ListItem kTextNumberedColor = {kListColorPickers, 1};
