/*
 * Numbers for reading and saving TIFF: failure codes, an options view, a byte order menu and the
 * format name. The failure codes form two series, an older-looking one from -25420 to -25380 and
 * another from -29710 to -29713.
 */
#pragma once

#include "codes/formats.h"

// The trailing number is the code as an unsigned 16-bit word, so -25420 gives 65536 - 25420 =
// 40116. Change both together, or a search for the unsigned value will lead to the wrong constant.
inline constexpr FailureCode kErrTiffColorModel = -25420;      // 40116
inline constexpr FailureCode kErrTiffDepth = -25410;           // 40126
inline constexpr FailureCode kErrTiffPacking = -25400;         // 40136
inline constexpr FailureCode kErrNotTiff = -25390;             // 40146
// From here to -25380 the codes are consecutive, so there is no room for a new one between them.
inline constexpr FailureCode kErrTiffTooFewStrips = -25386;    // 40150
inline constexpr FailureCode kErrTiffTooFewForLab = -25385;    // 40151
inline constexpr FailureCode kErrTiffTooFewForCmyk = -25384;   // 40152
// Lab, CMYK and RGB have a code each, so the failure also says which color model came up short.
inline constexpr FailureCode kErrTiffTooFewForRgb = -25383;    // 40153
inline constexpr FailureCode kErrTiffNoColorSamples = -25382;  // 40154
inline constexpr FailureCode kErrTiffTagMissing = -25381;      // 40155
inline constexpr FailureCode kErrTiffBadValue = -25380;        // 40156
inline constexpr FailureCode kErrTiffModeNotOpened = -29710;
inline constexpr FailureCode kErrTiffOfCamera = -29711;
inline constexpr FailureCode kErrTiffTooLarge = -29712;
inline constexpr FailureCode kErrTiffBitOrder = -29713;

inline constexpr ViewNumber kViewTiffOptions = 1990;
inline constexpr MenuNumber kMenuTiffByteOrders = 29700;

inline constexpr ListItem kTextTiffFormat = {kListFormatNames, 9};
