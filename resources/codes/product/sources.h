#pragma once

#include "codes/product/types.h"

inline constexpr CommandNumber kCmdStraighten = 10199;
inline constexpr CommandNumber kCmdFromCamera = 14010;
inline constexpr CommandNumber kCmdFromScanner = 14011;
inline constexpr CommandNumber kCmdFromOneType = 14022;
inline constexpr CommandNumber kCmdFromOtherDevice = 14024;
inline constexpr CommandNumber kCmdChooseCamera = 14030;
inline constexpr CommandNumber kCmdChooseScanner = 14031;
inline constexpr CommandNumber kCmdChooseOneType = 14032;
inline constexpr CommandNumber kCmdChooseOtherDevice = 14034;

inline constexpr ButtonNumber kButtonLineUp = 10133;
inline constexpr ButtonNumber kButtonScanWithDialog = 12235;
inline constexpr ButtonNumber kButtonScanNow = 12236;
inline constexpr ButtonNumber kButtonScanForScreen = 12240;
inline constexpr ButtonNumber kButtonScanForPrinting = 12241;
inline constexpr ButtonNumber kButtonScanEveryday = 12243;
inline constexpr ButtonNumber kButtonScanFine = 12244;
inline constexpr ButtonNumber kButtonScanFinest = 12245;
inline constexpr ButtonNumber kButtonScanColorPhoto = 12246;
inline constexpr ButtonNumber kButtonScanGreyPhoto = 12247;
inline constexpr ButtonNumber kButtonScanDrawing = 12248;
inline constexpr ButtonNumber kButtonScanWriting = 12249;
inline constexpr ButtonNumber kButtonJoinPhotos = 12252;
inline constexpr ButtonNumber kButtonSideBySide = 12300;
inline constexpr ButtonNumber kButtonOneAboveAnother = 12301;
inline constexpr ButtonNumber kButtonAskMe = 14940;

inline constexpr PageNumber kPageBeginScan = 10392;
inline constexpr PageNumber kPageStepScan = 22200;
inline constexpr PageNumber kPageStepScanUse = 22201;
inline constexpr PageNumber kPageStepScanQuality = 22202;
inline constexpr PageNumber kPageStepScanOriginal = 22203;
inline constexpr PageNumber kPageStepScanNow = 22204;
inline constexpr PageNumber kPageStepScanner = 22205;
inline constexpr PageNumber kPageStepDirection = 22320;
inline constexpr PageNumber kPageStepOrder = 22321;
inline constexpr PageNumber kPageStepMatch = 22322;
inline constexpr PageNumber kPageStepJoin = 22323;

inline constexpr FailureCode kErrNoScanningService = -30001;
inline constexpr FailureCode kErrScannerFailed = -30002;
inline constexpr FailureCode kErrScannerBusy = -30500;
inline constexpr FailureCode kErrScannerJammed = -30501;
inline constexpr FailureCode kErrScannerCoverOpen = -30502;
inline constexpr FailureCode kErrScannerEmpty = -30503;
inline constexpr FailureCode kErrScannerForbidden = -30504;
inline constexpr FailureCode kErrScannerStrangeData = -30505;
inline constexpr FailureCode kErrScannerCrashed = -30506;
inline constexpr FailureCode kErrScannerSilent = -30507;
inline constexpr FailureCode kErrScanTooLarge = -30508;
inline constexpr FailureCode kErrStitcherFailed = -30509;

inline constexpr AlertNumber kAlertNoSuchExport = 10005;
inline constexpr AlertNumber kAlertNoSuchSource = 10037;
inline constexpr AlertNumber kAlertStitcherMissing = 10062;
inline constexpr AlertNumber kAlertChooseScannerFirst = 10079;
inline constexpr AlertNumber kAlertNoPrintFound = 30500;
inline constexpr AlertNumber kAlertPrintIsLevel = 30501;
inline constexpr AlertNumber kAlertTooFewToJoin = 30502;
inline constexpr AlertNumber kAlertPhotosDoNotOverlap = 30503;
inline constexpr AlertNumber kAlertNoSuchFilter = 30504;

inline constexpr ViewNumber kViewDeviceList = 10600;
inline constexpr ViewNumber kViewFileTypeList = 10700;
inline constexpr ViewNumber kViewScan = 30500;
inline constexpr MenuNumber kMenuScanLists = 30500;

inline constexpr ListNumber kListSourceTexts = 30500;
inline constexpr ListItem kTextScanOperation = {kListSourceTexts, 1};
inline constexpr ListItem kTextJoinOperation = {kListSourceTexts, 2};
inline constexpr ListItem kTextLookingForDevices = {kListSourceTexts, 3};
inline constexpr ListItem kTextNoDevices = {kListSourceTexts, 4};
inline constexpr ListItem kTextWakingScanner = {kListSourceTexts, 5};
inline constexpr ListItem kTextScanning = {kListSourceTexts, 6};
inline constexpr ListItem kTextJoining = {kListSourceTexts, 7};
inline constexpr ListItem kTextScanBlackAndWhite = {kListSourceTexts, 8};
inline constexpr ListItem kTextScanGrey = {kListSourceTexts, 9};
inline constexpr ListItem kTextScanColor = {kListSourceTexts, 10};
inline constexpr ListItem kTextScanAutomatic = {kListSourceTexts, 11};
inline constexpr ListItem kTextScanResolution = {kListSourceTexts, 12};
inline constexpr ListItem kTextOpenAsSource = {kListSourceTexts, 13};
inline constexpr ListItem kTextListOperation = {kListSourceTexts, 14};
