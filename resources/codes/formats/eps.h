/*
 * Numbers for opening and saving EPS: failures, option views, menus, progress texts and two format
 * names. The operation texts come from a list declared in foundation.h, which arrives here through
 * formats.h.
 */
#pragma once

#include "codes/formats.h"

inline constexpr FailureCode kErrNoEpsPreview = -25750;
inline constexpr FailureCode kErrNoPixelsInEps = -25510;
inline constexpr FailureCode kErrBadEpsImage = -25500;
inline constexpr FailureCode kErrTooLargeForEpsPreview = -29850;

inline constexpr AlertNumber kAlertOpenEpsPreview = 3043;

inline constexpr ViewNumber kViewEpsBitmapOptions = 2180;
inline constexpr ViewNumber kViewEpsOptions = 2200;
inline constexpr ViewNumber kViewEpsCmykOptions = 29850;

/* The three menus run from 29850 without a gap. The CMYK view and the file creator string also use
   29850, which is no clash because they are other kinds of number. */
inline constexpr MenuNumber kMenuEpsPreviews = 29850;
inline constexpr MenuNumber kMenuEpsEncodings = 29851;
inline constexpr MenuNumber kMenuEpsPlates = 29852;

inline constexpr StringNumber kStringFileCreator = 29850;

inline constexpr ListItem kTextReadingPlate = {kListOperations, 58};
inline constexpr ListItem kTextWritingPlates = {kListOperations, 59};

/* EPS has two entries in the list of format names, and they are not neighbours: 5 for the format
   itself and 10 for its preview. */
inline constexpr ListItem kTextEpsFormat = {kListFormatNames, 5};
inline constexpr ListItem kTextEpsPreviewFormat = {kListFormatNames, 10};
