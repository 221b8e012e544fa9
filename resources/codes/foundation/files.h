/*
 * File failures, the alert for replacing a file and the list of channel letters. The failure
 * values match the classic Mac OS file result codes, such as -43 for a file that is not found, so
 * they should not be renumbered as if they were free choices.
 */
#pragma once

#include "codes/types.h"

inline constexpr FailureCode kErrDiskFull = -34;
inline constexpr FailureCode kErrNoSuchVolume = -35;
inline constexpr FailureCode kErrInputOutput = -36;
inline constexpr FailureCode kErrBadFileName = -37;
inline constexpr FailureCode kErrBadPosition = -40;
inline constexpr FailureCode kErrTooManyFiles = -42;
inline constexpr FailureCode kErrFileNotFound = -43;
inline constexpr FailureCode kErrDiskWriteProtected = -44;
inline constexpr FailureCode kErrFileLocked = -45;
inline constexpr FailureCode kErrNoPermission = -54;

inline constexpr AlertNumber kAlertReplaceFile = 997;

inline constexpr ListNumber kListChannelLetters = 1310;
inline constexpr ListItem kTextCmykLetters = {kListChannelLetters, 2};
