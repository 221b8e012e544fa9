#pragma once

#include "codes/product/types.h"

inline constexpr TipNumber kTipCopyInTray = 8;
inline constexpr TipNumber kTipSelectFirst = 10;
inline constexpr TipNumber kTipTrim = 12;
inline constexpr TipNumber kTipResize = 13;
inline constexpr TipNumber kTipDistort = 14;
inline constexpr TipNumber kTipPerspective = 20;
inline constexpr TipNumber kTipTurnByHand = 21;
inline constexpr TipNumber kTipNoMoreZoom = 31;
inline constexpr TipNumber kTipScreenSize = 34;
inline constexpr TipNumber kTipNoPhoto = 35;
inline constexpr TipNumber kTipSmallColorChanges = 38;
inline constexpr TipNumber kTipHappyWithIt = 39;
inline constexpr TipNumber kTipCorrected = 40;
inline constexpr TipNumber kTipUnchangedClosed = 57;
inline constexpr TipNumber kTipOthersClosed = 58;
