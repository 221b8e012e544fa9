#pragma once

#include "codes/foundation.h"

inline constexpr FailureCode kErrNoFileToRevertTo = -20001;
inline constexpr FailureCode kErrFileOfOtherDocument = -20003;
inline constexpr FailureCode kErrUnknownViewClass = -20008;

inline constexpr CommandNumber kCmdAbout = 1;
inline constexpr CommandNumber kCmdNew = 10;
inline constexpr CommandNumber kCmdOpen = 20;
inline constexpr CommandNumber kCmdOpenAs = 21;
inline constexpr CommandNumber kCmdSave = 30;
inline constexpr CommandNumber kCmdClose = 31;
inline constexpr CommandNumber kCmdSaveAs = 32;
inline constexpr CommandNumber kCmdSaveCopy = 33;
inline constexpr CommandNumber kCmdRevert = 34;
inline constexpr CommandNumber kCmdQuit = 36;
inline constexpr CommandNumber kCmdUndo = 101;
inline constexpr CommandNumber kCmdCut = 103;
inline constexpr CommandNumber kCmdCopy = 104;
inline constexpr CommandNumber kCmdPaste = 105;
inline constexpr CommandNumber kCmdClear = 106;
inline constexpr CommandNumber kCmdPrint = 178;
inline constexpr CommandNumber kCmdTrackMouse = 400;
inline constexpr CommandNumber kCmdCascade = 8195;
inline constexpr CommandNumber kCmdTile = 8196;
inline constexpr CommandNumber kCmdArrangeIcons = 8197;
inline constexpr CommandNumber kCmdCloseAll = 8198;
inline constexpr CommandNumber kCmdToggleStatusLine = 9986;
inline constexpr CommandNumber kCmdAcceptModalView = 10491;
inline constexpr CommandNumber kCmdCancelModalView = 10492;

inline constexpr MenuBarNumber kMenuBarShort = 128;

inline constexpr IconNumber kIconAlertStop = 32513;
inline constexpr IconNumber kIconAlertQuestion = 32514;
inline constexpr IconNumber kIconAlertWarning = 32515;
inline constexpr IconNumber kIconAlertInformation = 32516;

inline constexpr StringNumber kStringOk = 82;
inline constexpr StringNumber kStringCancel = 83;
inline constexpr StringNumber kStringFrameTitle = 10002;

inline constexpr ListItem kTextUndo = {kListFramework, 5};
inline constexpr ListItem kTextRedo = {kListFramework, 6};
inline constexpr ListItem kTextNothingToUndo = {kListFramework, 11};

inline constexpr AlertNumber kAlertChangedOnDisk = 133;
inline constexpr AlertNumber kAlertSaveChanges = 3003;
inline constexpr AlertNumber kAlertRevert = 3008;
inline constexpr ListItem kTextSaveOperation = {kListFileOperations, 2};
inline constexpr ListItem kTextRevertOperation = {kListFileOperations, 3};
inline constexpr ListItem kTextSaveAsOperation = {kListFileOperations, 7};
inline constexpr ListItem kTextSaveCopyOperation = {kListFileOperations, 8};
inline constexpr ListItem kTextBeforeClosing = {kListFramework, 9};
inline constexpr ListItem kTextBeforeQuitting = {kListFramework, 10};
inline constexpr ListItem kTextIfYouSave = {kListFramework, 12};
inline constexpr ListItem kTextIfYouRevert = {kListFramework, 13};
inline constexpr ListItem kTextSaveAnyway = {kListFramework, 14};
inline constexpr ListItem kTextRevertAnyway = {kListFramework, 15};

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
inline constexpr EventNumber kEventBecameWindowTarget = 24;
inline constexpr EventNumber kEventResignedWindowTarget = 25;
inline constexpr EventNumber kEventWantsToBeTarget = 26;
inline constexpr EventNumber kEventResignTarget = 27;
inline constexpr EventNumber kChangeClosing = 28;
inline constexpr EventNumber kEventTurnOn = 31;
inline constexpr EventNumber kEventTurnOff = 32;
inline constexpr EventNumber kEventDismiss = 34;
inline constexpr EventNumber kEventShutdown = 37;
inline constexpr EventNumber kEventKeyDown = 38;
inline constexpr EventNumber kEventKeyUp = 39;
inline constexpr EventNumber kEventCommandKey = 40;
inline constexpr EventNumber kEventTextEdited = 999;
inline constexpr EventNumber kEventSelectNextField = 1000;
inline constexpr EventNumber kEventNumberTyped = 1001;
inline constexpr EventNumber kEventColorPatchHit = 1004;
inline constexpr EventNumber kEventRampHit = 1005;
inline constexpr EventNumber kEventNumberSet = 1007;
inline constexpr EventNumber kEventSliderMoved = 2000;
inline constexpr EventNumber kEventSliderRested = 2003;
inline constexpr EventNumber kEventSliderStillResting = 2004;
inline constexpr EventNumber kEventSliderReleased = 2005;

inline constexpr AlertNumber kAlertNotAWholeNumber = 3004;
inline constexpr AlertNumber kAlertNotANumber = 3005;
inline constexpr AlertNumber kAlertWholeNumberOutOfRange = 3006;
inline constexpr AlertNumber kAlertNumberOutOfRange = 3007;
inline constexpr AlertNumber kAlertNoBrowser = 3751;

// The name of each unit for exactly one, then for any other amount.
inline constexpr ListNumber kListLengthUnits = 1007;
inline constexpr ListItem kTextUnitPixel = {kListLengthUnits, 1};
inline constexpr ListItem kTextUnitPixels = {kListLengthUnits, 2};
inline constexpr ListItem kTextUnitInch = {kListLengthUnits, 3};
inline constexpr ListItem kTextUnitInches = {kListLengthUnits, 4};
inline constexpr ListItem kTextUnitCentimeter = {kListLengthUnits, 5};
inline constexpr ListItem kTextUnitCentimeters = {kListLengthUnits, 6};
inline constexpr ListItem kTextUnitPoint = {kListLengthUnits, 7};
inline constexpr ListItem kTextUnitPoints = {kListLengthUnits, 8};
inline constexpr ListItem kTextUnitPica = {kListLengthUnits, 9};
inline constexpr ListItem kTextUnitPicas = {kListLengthUnits, 10};
inline constexpr ListItem kTextUnitColumn = {kListLengthUnits, 11};
inline constexpr ListItem kTextUnitColumns = {kListLengthUnits, 12};
inline constexpr ListNumber kListResolutionUnits = 1008;
inline constexpr ListItem kTextUnitPixelPerInch = {kListResolutionUnits, 1};
inline constexpr ListItem kTextUnitPixelsPerInch = {kListResolutionUnits, 2};
inline constexpr ListItem kTextUnitPixelPerCentimeter = {kListResolutionUnits, 3};
inline constexpr ListItem kTextUnitPixelsPerCentimeter = {kListResolutionUnits, 4};

inline constexpr ListNumber kListDialogTexts = 1011;
inline constexpr ListItem kTextAlternateCancel = {kListDialogTexts, 1};
inline constexpr ListItem kTextAlternateLoad = {kListDialogTexts, 2};
inline constexpr ListItem kTextAlternateSave = {kListDialogTexts, 3};
inline constexpr ListItem kTextSizeUnknown = {kListDialogTexts, 4};
