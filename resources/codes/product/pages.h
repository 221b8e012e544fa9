#pragma once

#include "codes/product/types.h"

inline constexpr PageNumber kPageSections = 10000;
inline constexpr PageNumber kPageWelcome = 10002;
inline constexpr PageNumber kPageGetPhoto = 10275;
inline constexpr PageNumber kPageSources = 10014;
inline constexpr PageNumber kPageAfterScanning = 20048;
inline constexpr PageNumber kPageSeveralPhotos = 20036;
inline constexpr PageNumber kPageImprove = 10277;
inline constexpr PageNumber kPageMend = 22102;
inline constexpr PageNumber kPageNewColor = 10045;
inline constexpr PageNumber kPageArtActivities = 10037;
inline constexpr PageNumber kPageBendActivities = 10038;
inline constexpr PageNumber kPageMoods = 10039;
inline constexpr PageNumber kPageAddAndCombine = 22101;
inline constexpr PageNumber kPageTools = 10282;
inline constexpr PageNumber kPageSelect = 10015;
inline constexpr PageNumber kPageCutAndPaste = 20019;
inline constexpr PageNumber kPageShape = 20034;
inline constexpr PageNumber kPageTurnTools = 20016;
inline constexpr PageNumber kPageColorTools = 20017;
inline constexpr PageNumber kPagePaint = 20037;
inline constexpr PageNumber kPageDecorate = 20018;
inline constexpr PageNumber kPageArtEffects = 20022;
inline constexpr PageNumber kPageBendEffects = 20023;
inline constexpr PageNumber kPageBlurEffects = 20024;
inline constexpr PageNumber kPageRepairEffects = 20012;
inline constexpr PageNumber kPagePlayEffects = 20026;
inline constexpr PageNumber kPageCardsAndMore = 10276;
inline constexpr PageNumber kPageCards = 20047;
inline constexpr PageNumber kPageFrames = 20046;
inline constexpr PageNumber kPageParties = 20049;
inline constexpr PageNumber kPageGifts = 20011;
inline constexpr PageNumber kPageHomeOffice = 20025;
inline constexpr PageNumber kPageShare = 10280;
inline constexpr PageNumber kPagePrint = 21020;
inline constexpr PageNumber kPageSave = 20057;
inline constexpr PageNumber kPageSend = 22603;
inline constexpr PageNumber kPageOnScreen = 22100;
inline constexpr PageNumber kPageHelp = 10278;
inline constexpr PageNumber kPageKeys = 10040;
inline constexpr PageNumber kPageYourFiles = 10041;
inline constexpr PageNumber kPageGuideAround = 22103;
inline constexpr PageNumber kPageGuideSelecting = 22105;
inline constexpr PageNumber kPageGuideLayers = 22104;
inline constexpr PageNumber kPageGuideSaving = 22106;

// Activities
inline constexpr PageNumber kPageBegin = 10340;
inline constexpr PageNumber kPageBeginAfresh = 30200;
inline constexpr PageNumber kPageStepTurn = 20050;
inline constexpr PageNumber kPageStepTrim = 20051;
inline constexpr PageNumber kPageStepLight = 20052;
inline constexpr PageNumber kPageStepColors = 20053;
inline constexpr PageNumber kPageStepSize = 20054;
inline constexpr PageNumber kPageStepPhotos = 10250;
inline constexpr PageNumber kPageStepEyes = 20020;
inline constexpr PageNumber kPageStepRemoveRed = 20021;
