/*
 * Failure codes for JPEG, in rising order from the least value. They separate files that are
 * broken from files that use a coding process or an arrangement of scans that is refused. The
 * codes cover markers, coding processes, tables, scans, components and the frame's size and
 * precision.
 */
#pragma once

#include "codes/core.h"

// Failure codes are 16-bit words; the comments give the same word without its sign.
inline constexpr FailureCode kErrJpegCannotHoldImage = -26050;       // 39486
// The trailing value is the signed code plus 65536: -26012 + 65536 = 39524. A quantiser of zero is
// invalid because every coefficient it scales would be lost.
inline constexpr FailureCode kErrJpegZeroQuantiser = -26012;         // 39524
inline constexpr FailureCode kErrJpegNoStartMarker = -26011;         // 39525
inline constexpr FailureCode kErrJpegSecondStart = -26010;           // 39526
inline constexpr FailureCode kErrJpegCutShort = -26008;              // 39528
inline constexpr FailureCode kErrJpegBadMarker = -26007;             // 39529
// This code and the next two name coding processes of the JPEG standard, so such a file can be
// well formed and still end in one of them.
inline constexpr FailureCode kErrJpegDifferential = -26006;          // 39530
inline constexpr FailureCode kErrJpegArithmetic = -26005;            // 39531
inline constexpr FailureCode kErrJpegLossless = -26004;              // 39532
inline constexpr FailureCode kErrJpegMissingTables = -26003;         // 39533
inline constexpr FailureCode kErrJpegLateQuantisers = -26002;        // 39534
// From here to -25997 the codes concern progressive scans, which send coefficients in bands and
// then refine their bits.
inline constexpr FailureCode kErrJpegBadRefinement = -26000;         // 39536
// In a progressive scan, a band of AC coefficients belongs to a single component; only DC scans
// may interleave several.
inline constexpr FailureCode kErrJpegInterleavedBand = -25999;       // 39537
inline constexpr FailureCode kErrJpegBadBand = -25998;               // 39538
// The DC coefficient, number 0, may not share a progressive scan with AC coefficients, numbers 1
// to 63.
inline constexpr FailureCode kErrJpegMixedBand = -25997;             // 39539
inline constexpr FailureCode kErrJpegUndefinedQuantisers = -25995;   // 39541
inline constexpr FailureCode kErrJpegUnknownComponent = -25994;      // 39542
inline constexpr FailureCode kErrJpegScanComponentCount = -25993;    // 39543
// Baseline JPEG allows Huffman tables 0 and 1 only, while the other Huffman processes allow 0 to
// 3. That is why this has a code apart from the general one below.
inline constexpr FailureCode kErrJpegBaselineTableNumber = -25992;   // 39544
inline constexpr FailureCode kErrJpegHuffmanTableNumber = -25990;    // 39546
inline constexpr FailureCode kErrJpegLongScanDirectory = -25989;     // 39547
inline constexpr FailureCode kErrJpegMisplacedTransform = -25988;    // 39548
inline constexpr FailureCode kErrJpegQuantiserTableNumber = -25985;  // 39551
inline constexpr FailureCode kErrJpegComponentCount = -25983;        // 39553
// Rows and columns have separate codes, so an empty image tells which of its dimensions is zero.
inline constexpr FailureCode kErrJpegNoRows = -25982;                // 39554
inline constexpr FailureCode kErrJpegNoColumns = -25981;             // 39555
inline constexpr FailureCode kErrJpegPrecision = -25980;             // 39556
inline constexpr FailureCode kErrJpegUnreadable = -25830;            // 39706
