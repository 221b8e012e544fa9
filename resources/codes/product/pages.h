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
inline constexpr PageNumber kPageStepEyes = 20020;
inline constexpr PageNumber kPageStepRemoveRed = 20021;

// Steps: mending
inline constexpr PageNumber kPageStepSharpness = 20058;
inline constexpr PageNumber kPageStepShadows = 22305;
inline constexpr PageNumber kPageStepCast = 22301;
inline constexpr PageNumber kPageStepDetail = 22304;
inline constexpr PageNumber kPageStepVariations = 22607;
inline constexpr PageNumber kPageStepClean = 22230;
inline constexpr PageNumber kPageStepSharpen = 22231;
inline constexpr PageNumber kPageStepDust = 20142;
inline constexpr PageNumber kPageStepCover = 20143;
inline constexpr PageNumber kPageStepSelect = 20000;
inline constexpr PageNumber kPageStepSelectSecret = 20144;
inline constexpr PageNumber kPageStepLighten = 20147;
inline constexpr PageNumber kPageStepHide = 20145;
inline constexpr PageNumber kPageStepEdges = 22300;

// Steps: colours
inline constexpr PageNumber kPageStepGreyButOne = 20160;
inline constexpr PageNumber kPageStepContrast = 20161;
inline constexpr PageNumber kPageStepGrey = 20059;
inline constexpr PageNumber kPageStepTone = 20061;
inline constexpr PageNumber kPageStepStrength = 20062;
inline constexpr PageNumber kPageStepRefine = 20032;
inline constexpr PageNumber kPageStepNewColor = 20033;
inline constexpr PageNumber kPageStepTouchUp = 20035;
inline constexpr PageNumber kPageStepFill = 20001;
inline constexpr PageNumber kPageStepPatches = 20252;
inline constexpr PageNumber kPageStepTint = 20072;
inline constexpr PageNumber kPageStepBands = 20171;
inline constexpr PageNumber kPageStepPosterBands = 30201;

// Steps: moods
inline constexpr PageNumber kPageStepOval = 20064;
inline constexpr PageNumber kPageStepWear = 20065;
inline constexpr PageNumber kPageStepSoften = 22210;
inline constexpr PageNumber kPageStepGrain = 22211;
inline constexpr PageNumber kPageStepStreaks = 20141;
inline constexpr PageNumber kPageStepLines = 20140;
inline constexpr PageNumber kPageStepTrace = 20170;

// Steps: adding and combining
inline constexpr PageNumber kPageStepWords = 20172;
inline constexpr PageNumber kPageStepBigWords = 10221;
inline constexpr PageNumber kPageStepBlend = 10222;
inline constexpr PageNumber kPageStepShadow = 10224;
inline constexpr PageNumber kPageStepLiftShadow = 20006;
inline constexpr PageNumber kPageStepBlurShadow = 20007;
inline constexpr PageNumber kPageStepDraw = 20070;
inline constexpr PageNumber kPageStepSmudge = 20071;
inline constexpr PageNumber kPageStepCutOut = 20008;
inline constexpr PageNumber kPageStepBackground = 20015;
inline constexpr PageNumber kPageStepNewScene = 10252;
inline constexpr PageNumber kPageStepPlace = 22001;
inline constexpr PageNumber kPageStepFade = 20010;

// Steps: new pages
inline constexpr PageNumber kPageStepPhotos = 10250;
inline constexpr PageNumber kPageStepPage = 22310;
inline constexpr PageNumber kPageStepArrange = 22311;
inline constexpr PageNumber kPageStepSource = 22302;
inline constexpr PageNumber kPageStepPiece = 22220;
inline constexpr PageNumber kPageStepFillPage = 22222;
inline constexpr PageNumber kPageStepPrintSheets = 22223;

// Steps: passing a photo on
inline constexpr PageNumber kPageStepPrintMirrored = 22608;
inline constexpr PageNumber kPageStepSaveCopy = 22605;
inline constexpr PageNumber kPageStepSmallSize = 22618;
inline constexpr PageNumber kPageStepSend = 22615;
inline constexpr PageNumber kPageStepPrepare = 20300;
inline constexpr PageNumber kPageStepScreen = 22600;
inline constexpr PageNumber kPageStepSaveForWeb = 22601;
inline constexpr PageNumber kPageStepSign = 22616;
inline constexpr PageNumber kPageStepSavePdf = 22620;

// Steps: effects
inline constexpr PageNumber kPageStepWhere = 22010;
inline constexpr PageNumber kPageStepPencilSketch = 20260;
inline constexpr PageNumber kPageStepMosaic = 20261;
inline constexpr PageNumber kPageStepTwirl = 20262;
inline constexpr PageNumber kPageStepBulge = 20263;
inline constexpr PageNumber kPageStepOilPainting = 20264;
inline constexpr PageNumber kPageStepEmboss = 20265;
inline constexpr PageNumber kPageStepGlow = 20266;
inline constexpr PageNumber kPageStepDarkCorners = 20267;
inline constexpr PageNumber kPageStepRipples = 20269;
inline constexpr PageNumber kPageStepFrostedGlass = 20270;
inline constexpr PageNumber kPageStepZoomBurst = 20271;
inline constexpr PageNumber kPageStepNewsprint = 20272;
inline constexpr PageNumber kPageStepSpin = 20273;
inline constexpr PageNumber kPageStepWatercolor = 20274;
inline constexpr PageNumber kPageStepCanvas = 20275;
inline constexpr PageNumber kPageStepNegative = 20290;
