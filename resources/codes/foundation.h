/*
 * The base that many of the other headers include. It holds two general failure codes, the error
 * tables, the alerts for a failure, and the text lists that other headers point into. Those
 * headers add items to the same lists, so an index must be checked against all of them before it
 * is used.
 */
#pragma once

#include "codes/core.h"

inline constexpr FailureCode kErrDamagedData = -25050;
inline constexpr FailureCode kErrUnknownFormat = -25600;

inline constexpr ErrorTableNumber kErrorTableReasons = 128;
inline constexpr ErrorTableNumber kErrorTableRecoveries = 129;

inline constexpr AlertNumber kAlertFailedOperation = 128;
inline constexpr AlertNumber kAlertFailedCommand = 129;
inline constexpr AlertNumber kAlertFailed = 130;

inline constexpr ListNumber kListFileOperations = 130;
inline constexpr ListNumber kListFramework = 250;
/* Items of this list are named in the EPS, preferences, clipboard and paint headers. Renumbering
   its texts affects all four. */
inline constexpr ListNumber kListOperations = 1001;
inline constexpr ListNumber kListCommon = 1002;
inline constexpr ListNumber kListCommandTexts = 1004;
