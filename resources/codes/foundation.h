#pragma once

#include "codes/core.h"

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
inline constexpr FailureCode kErrResourceDamaged = -185;
inline constexpr FailureCode kErrResourceNotFound = -192;
inline constexpr FailureCode kErrDamagedData = -25050;
inline constexpr FailureCode kErrPreferencesDamaged = -25330;
inline constexpr FailureCode kErrUnknownFormat = -25600;
inline constexpr FailureCode kErrEmptySourceRect = -25670;
inline constexpr FailureCode kErrInterrupted = 1000;

inline constexpr ErrorTableNumber kErrorTableReasons = 128;
inline constexpr ErrorTableNumber kErrorTableRecoveries = 129;
inline constexpr ErrorTableNumber kErrorTableOperations = 130;

inline constexpr AlertNumber kAlertFailedOperation = 128;
inline constexpr AlertNumber kAlertFailedCommand = 129;
inline constexpr AlertNumber kAlertFailed = 130;
inline constexpr AlertNumber kAlertReplaceFile = 997;
inline constexpr AlertNumber kAlertTooLittleMemory = 999;

inline constexpr ListNumber kListFileOperations = 130;
inline constexpr ListNumber kListFramework = 250;
inline constexpr ListNumber kListOperations = 1001;
inline constexpr ListNumber kListCommon = 1002;
inline constexpr ListNumber kListCommandTexts = 1004;
inline constexpr ListNumber kListFileNames = 1005;
inline constexpr ListNumber kListChannelLetters = 1310;

inline constexpr ListItem kTextUntitled = {kListFramework, 8};
inline constexpr ListItem kTextReadingPreferences = {kListOperations, 83};
inline constexpr ListItem kTextKilobytes = {kListCommon, 1};
inline constexpr ListItem kTextMegabytes = {kListCommon, 2};
inline constexpr ListItem kTextEllipsis = {kListCommon, 3};
inline constexpr ListItem kTextPlainEllipsis = {kListCommon, 4};
inline constexpr ListItem kTextCopyWord = {kListCommon, 115};
inline constexpr ListItem kTextPreferencesFile = {kListFileNames, 1};
inline constexpr ListItem kTextCmykLetters = {kListChannelLetters, 2};

inline constexpr StringNumber kStringSettingsFile = 18;
inline constexpr StringNumber kStringPluginFolder = 79;
inline constexpr StringNumber kStringSettingsFolder = 98;
