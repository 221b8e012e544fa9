/*
 * Events that controls send and the alerts for typed numbers that are refused. Low numbers stand
 * for hits on the different kinds of control; those from 999 up report editing, typed numbers,
 * color and slider changes. The event series is shared with framework.h, palettes.h, units.h and
 * paint.h.
 */
#pragma once

#include "codes/types.h"

inline constexpr EventNumber kEventButtonHit = 3;
inline constexpr EventNumber kEventCheckBoxHit = 4;
inline constexpr EventNumber kEventClusterHit = 5;
inline constexpr EventNumber kEventEditTextHit = 6;
inline constexpr EventNumber kEventIconHit = 7;
inline constexpr EventNumber kEventListSelection = 8;
inline constexpr EventNumber kEventPictureHit = 10;
inline constexpr EventNumber kEventPopupHit = 11;
inline constexpr EventNumber kEventRadioHit = 12;
inline constexpr EventNumber kEventStaticTextHit = 13;
inline constexpr EventNumber kEventControlHit = 20;
inline constexpr EventNumber kEventSmallIconHit = 23;
inline constexpr EventNumber kEventTurnOn = 31;
inline constexpr EventNumber kEventTurnOff = 32;
inline constexpr EventNumber kEventTextEdited = 999;
inline constexpr EventNumber kEventSelectNextField = 1000;
/* The gaps after this number are not free: 1002 is the unit event in units.h, and 1003 and 1006
   are the angle events in palettes.h. */
inline constexpr EventNumber kEventNumberTyped = 1001;
inline constexpr EventNumber kEventColorPatchHit = 1004;
inline constexpr EventNumber kEventRampHit = 1005;
inline constexpr EventNumber kEventNumberSet = 1007;
/* A slider has four events, so code that handles only the move misses the resting and released
   states. 2001 and 2002 are skipped in the run. */
inline constexpr EventNumber kEventSliderMoved = 2000;
inline constexpr EventNumber kEventSliderRested = 2003;
inline constexpr EventNumber kEventSliderStillResting = 2004;
inline constexpr EventNumber kEventSliderReleased = 2005;

/* Two pairs, for whole numbers and for numbers with a fraction. The out-of-range alert is always
   two above the not-a-number one: 3004 goes with 3006, and 3005 with 3007. */
inline constexpr AlertNumber kAlertNotAWholeNumber = 3004;
inline constexpr AlertNumber kAlertNotANumber = 3005;
inline constexpr AlertNumber kAlertWholeNumberOutOfRange = 3006;
inline constexpr AlertNumber kAlertNumberOutOfRange = 3007;
