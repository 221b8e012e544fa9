/*
 * Numbers for the native format: failures while reading or writing, alerts about content that is
 * odd or damaged, strings for a segment and four format names. Failure codes and alerts are
 * separate series, so one never stands in for the other.
 */
#pragma once

#include "codes/formats.h"

inline constexpr FailureCode kErrNothingInFile = -25040;
inline constexpr FailureCode kErrNotThisFormat = -25090;
inline constexpr FailureCode kErrLaterSegment = -25100;
inline constexpr FailureCode kErrTooLargeForFile = -29600;

inline constexpr AlertNumber kAlertTooManyChannels = 3019;
inline constexpr AlertNumber kAlertDamagedRows = 3061;
inline constexpr AlertNumber kAlertUnknownBlendMode = 3070;
/* This number and the next are not in numeric order. 3073 is taken as well, by the PICT alert in
   pict.h, so the run cannot simply be continued from here. */
inline constexpr AlertNumber kAlertUnknownChannel = 3072;
inline constexpr AlertNumber kAlertAdjustmentLayer = 3071;

inline constexpr StringNumber kStringSegmentType = 71;
inline constexpr StringNumber kStringSegmentTitle = 29600;

/* A pair from the common list, at positions 28 and 29. Moving either text in the list means
   changing its index here. */
inline constexpr ListItem kTextBeforeSegment = {kListCommon, 28};
inline constexpr ListItem kTextAfterSegment = {kListCommon, 29};

inline constexpr ListItem kTextNativeOpenFormat = {kListFormatNames, 1};
inline constexpr ListItem kTextNativeFormat = {kListFormatNames, 2};
inline constexpr ListItem kTextNativeProjectFormat = {kListFormatNames, 3};
inline constexpr ListItem kTextMarrowickFormat = {kListFormatNames, 4};
