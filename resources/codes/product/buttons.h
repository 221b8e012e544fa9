/*
 * Gives names to the numbers of the product's buttons, grouped by the work they belong to. A
 * number does double duty: it tells a button from the others and also picks the command behind it.
 * A trailing kCmd name marks such a pair, so changing the number on one side alone cuts the button
 * off from its command. No number occurs twice in this header, which keeps that choice clear. The
 * groups follow the subject and not the value, so a free number cannot be read off from the
 * neighbouring lines; galleries.h declares further buttons.
 */
#pragma once

#include "codes/product/types.h"

// Behind a button stands the command that has its number, if there is one.

// Sections
inline constexpr ButtonNumber kButtonGetPhoto = 10002;
// This and kButtonTools lie below 10000, so a range test that starts at 10000 would leave them
// out.
inline constexpr ButtonNumber kButtonImprove = 9996;
inline constexpr ButtonNumber kButtonTools = 9999;
inline constexpr ButtonNumber kButtonCards = 10003;
inline constexpr ButtonNumber kButtonShare = 10004;
inline constexpr ButtonNumber kButtonHelp = 10001;
inline constexpr ButtonNumber kButtonEffects = 10030;
inline constexpr ButtonNumber kButtonGuideAround = 12115;
inline constexpr ButtonNumber kButtonGuideSelecting = 12116;
inline constexpr ButtonNumber kButtonGuideLayers = 12117;
inline constexpr ButtonNumber kButtonGuideSaving = 12118;
// Separate from kButtonHelp: 10001 is the section, while 10801 is the number that leads to the
// help command.
inline constexpr ButtonNumber kButtonOpenHelp = 10801;  // kCmdHelp

// Getting photos
inline constexpr ButtonNumber kButtonOpen = 10014;
// The command with this number is in galleries.h, as are those for the next two buttons, 10015 and
// 10016. Moving one of these numbers means changing both headers.
inline constexpr ButtonNumber kButtonGallery = 10017;       // kCmdOpenGallery
inline constexpr ButtonNumber kButtonSamplePhotos = 10015;  // kCmdSamplePhotos
inline constexpr ButtonNumber kButtonDecorations = 10016;   // kCmdDecorations
// Matched by kCmdOpenFromTray in hold.h, which must keep the same 10095.
inline constexpr ButtonNumber kButtonOpenFromTray = 10095;  // kCmdOpenFromTray
inline constexpr ButtonNumber kButtonNewPage = 10290;       // kCmdNewPage
inline constexpr ButtonNumber kButtonScan = 14021;
// The device buttons come in twos, one that uses a source and one that chooses it, and the chooser
// is ten higher. Scanning is 14021 and choosing the scanner 14021 + 10 = 14031; the camera has
// 14020 and 14030.
inline constexpr ButtonNumber kButtonChooseScanner = 14031;  // kCmdChooseScanner
inline constexpr ButtonNumber kButtonCamera = 14020;
inline constexpr ButtonNumber kButtonChooseCamera = 14030;  // kCmdChooseCamera
inline constexpr ButtonNumber kButtonOneType = 14022;       // kCmdFromOneType
inline constexpr ButtonNumber kButtonChooseType = 14032;    // kCmdChooseOneType
// 14023 is left out, so the sources cannot be counted through one by one from 14020. The step of
// ten still holds: 14024 goes with 14034.
inline constexpr ButtonNumber kButtonOtherDevice = 14024;   // kCmdFromOtherDevice
inline constexpr ButtonNumber kButtonChooseDevice = 14034;  // kCmdChooseOtherDevice

// Everywhere
inline constexpr ButtonNumber kButtonUndo = 10005;
inline constexpr ButtonNumber kButtonMagnifier = 10210;
// 10058 is also kAlertDeleteHeldPhoto in hold.h. That is no link, because only a command of the
// same number stands behind a button, and alerts are numbered on their own.
inline constexpr ButtonNumber kButtonZoomOut = 10058;
inline constexpr ButtonNumber kButtonAccept = 10491;  // kCmdAcceptModalView
// Leads to the command that cancels a modal view. Taking back a change is a different button,
// kButtonUndo, with 10005.
inline constexpr ButtonNumber kButtonGiveUp = 10492;  // kCmdCancelModalView

// Turning and shaping
inline constexpr ButtonNumber kButtonTurnLeft = 10038;
inline constexpr ButtonNumber kButtonTurnRight = 10039;
inline constexpr ButtonNumber kButtonTurnByHand = 10040;
inline constexpr ButtonNumber kButtonStraighten = 10199;  // kCmdStraighten
inline constexpr ButtonNumber kButtonMirror = 10041;
inline constexpr ButtonNumber kButtonFlipOver = 10042;
// The button says trim where the command says crop, so the number 10044 is what joins them and not
// the name.
inline constexpr ButtonNumber kButtonTrim = 10044;    // kCmdCropTool
// Resizing by hand is 10874, kButtonChangeSize is 10851 and kButtonScreenSize is 10903. As the
// numbers differ, no two of these can have the same command behind them.
inline constexpr ButtonNumber kButtonResize = 10874;  // kCmdResizeByHand
inline constexpr ButtonNumber kButtonStretch = 10043;
inline constexpr ButtonNumber kButtonDistort = 10045;
inline constexpr ButtonNumber kButtonPerspective = 10080;
inline constexpr ButtonNumber kButtonAddMargin = 10850;
inline constexpr ButtonNumber kButtonChangeSize = 10851;
inline constexpr ButtonNumber kButtonScreenSize = 10903;

// Light and colour
inline constexpr ButtonNumber kButtonFixAutomatically = 10031;
inline constexpr ButtonNumber kButtonBrightness = 10032;
inline constexpr ButtonNumber kButtonBalance = 10035;
// The name is broader than the command, which deals with hue and saturation. kButtonVariations and
// kButtonBalance have numbers of their own.
inline constexpr ButtonNumber kButtonColors = 10077;      // kCmdHueSaturation
inline constexpr ButtonNumber kButtonVariations = 10034;  // kCmdColorVariations
inline constexpr ButtonNumber kButtonLightAndShade = 12119;
inline constexpr ButtonNumber kButtonBlackAndWhite = 10033;
inline constexpr ButtonNumber kButtonPickColor = 10302;
inline constexpr ButtonNumber kButtonRedEyes = 10215;

// Selecting
inline constexpr ButtonNumber kButtonSelectionTools = 10759;  // kCmdShowSelectionPanel
inline constexpr ButtonNumber kButtonEverything = 10172;
inline constexpr ButtonNumber kButtonNothing = 10173;
inline constexpr ButtonNumber kButtonSwap = 10174;
inline constexpr ButtonNumber kButtonSmooth = 10175;
inline constexpr ButtonNumber kButtonRectangle = 10205;
inline constexpr ButtonNumber kButtonOval = 10154;        // kCmdSelectOval
inline constexpr ButtonNumber kButtonDotToDot = 10153;    // kCmdSelectDotToDot
inline constexpr ButtonNumber kButtonAlongEdges = 10185;  // kCmdSelectAlongEdges
inline constexpr ButtonNumber kButtonByColor = 10211;
// Adding and taking away sit side by side at 10178 and 10179, so swapping the two numbers would
// still compile and would reverse both buttons.
inline constexpr ButtonNumber kButtonAddToSelection = 10178;  // kCmdAddToSelection
inline constexpr ButtonNumber kButtonTakeAway = 10179;        // kCmdTakeFromSelection
// Not interchangeable with kButtonNothing, in spite of the similar name: that one is 10173, so the
// two cannot share a command.
inline constexpr ButtonNumber kButtonSelectNothing = 19999;
inline constexpr ButtonNumber kButtonWholePhoto = 10860;

// Cutting and pasting
inline constexpr ButtonNumber kButtonCut = 10019;
inline constexpr ButtonNumber kButtonCopy = 10020;
inline constexpr ButtonNumber kButtonPaste = 10021;
inline constexpr ButtonNumber kButtonPasteInto = 10022;
inline constexpr ButtonNumber kButtonDelete = 10023;
// Its command is in effects.h with the same 10024. Plain cutting is kButtonCut, 10019.
inline constexpr ButtonNumber kButtonCutOut = 10024;       // kCmdCutOut
inline constexpr ButtonNumber kButtonDuplicate = 10018;    // kCmdDuplicate
// Easily mixed up with kButtonOpenFromTray: 10097 adds a held photo and 10095 opens one. Both
// commands are in hold.h.
inline constexpr ButtonNumber kButtonAddFromTray = 10097;  // kCmdAddFromTray
inline constexpr ButtonNumber kButtonSeeThrough = 12105;

// Painting and decorating
inline constexpr ButtonNumber kButtonAddWords = 10182;  // kCmdAddWords
inline constexpr ButtonNumber kButtonClearSheet = 10712;
inline constexpr ButtonNumber kButtonBrush = 10046;      // kCmdBrushTool
inline constexpr ButtonNumber kButtonLine = 10048;       // kCmdLineTool
inline constexpr ButtonNumber kButtonBucket = 10051;     // kCmdBucketTool
inline constexpr ButtonNumber kButtonSmudge = 10049;     // kCmdSmudgeTool
inline constexpr ButtonNumber kButtonEraser = 10050;     // kCmdEraserTool
// The tools from brush to bucket have numbers between 10046 and 10051, with 10047 left out, but
// the stamp is 11000. A range test on the low numbers would therefore miss it.
inline constexpr ButtonNumber kButtonCopyStamp = 11000;  // kCmdStampTool
inline constexpr ButtonNumber kButtonFill = 10026;
inline constexpr ButtonNumber kButtonFillWithPattern = 12107;
inline constexpr ButtonNumber kButtonColorBlend = 10029;  // kCmdColorBlend
inline constexpr ButtonNumber kButtonOutline = 10027;
inline constexpr ButtonNumber kButtonSoftEdge = 10025;  // kCmdSoftEdge
// The number that starts an effect is not the number of its view. The shadow is 10028 here and
// kViewDropShadow is 10200 in effects.h; likewise the colour blend has 10029 and 10201, and the
// soft edge 10025 and 10202.
inline constexpr ButtonNumber kButtonShadow = 10028;    // kCmdDropShadow

// Effects
inline constexpr ButtonNumber kButtonPencilSketch = 10460;
inline constexpr ButtonNumber kButtonOilPainting = 10464;
inline constexpr ButtonNumber kButtonWatercolor = 10475;
inline constexpr ButtonNumber kButtonCanvas = 10476;
inline constexpr ButtonNumber kButtonEmboss = 10465;
inline constexpr ButtonNumber kButtonNewsprint = 10473;
inline constexpr ButtonNumber kButtonTwirl = 10462;
inline constexpr ButtonNumber kButtonBulge = 10463;
inline constexpr ButtonNumber kButtonRipples = 10470;
// The three special ripples take 10494 to 10496, away from plain kButtonRipples at 10470, and they
// are not listed in numeric order.
inline constexpr ButtonNumber kButtonRipplesDown = 10495;
inline constexpr ButtonNumber kButtonRipplesPond = 10494;
inline constexpr ButtonNumber kButtonRipplesZigzag = 10496;
inline constexpr ButtonNumber kButtonMosaic = 10461;
inline constexpr ButtonNumber kButtonFrostedGlass = 10471;
// Effects whose commands end in Item have numbers from 10036 to 10074, well below the run from
// 10460 to 10497 that holds many of the other effects.
inline constexpr ButtonNumber kButtonBlur = 10073;  // kCmdBlurItem
inline constexpr ButtonNumber kButtonSoften = 10206;
inline constexpr ButtonNumber kButtonMotionBlur = 10074;  // kCmdMotionBlurItem
inline constexpr ButtonNumber kButtonStreaks = 10497;
inline constexpr ButtonNumber kButtonZoomBurst = 10472;
inline constexpr ButtonNumber kButtonSpin = 10474;
inline constexpr ButtonNumber kButtonGlow = 10466;
inline constexpr ButtonNumber kButtonRemoveDust = 10036;  // kCmdDustItem
inline constexpr ButtonNumber kButtonReduceNoise = 12121;
inline constexpr ButtonNumber kButtonRemoveCast = 12120;
inline constexpr ButtonNumber kButtonSharpen = 10037;  // kCmdSharpenItem
inline constexpr ButtonNumber kButtonCrispEdges = 12122;
inline constexpr ButtonNumber kButtonNegative = 10490;
inline constexpr ButtonNumber kButtonPosterize = 10066;  // kCmdPosterizeItem
inline constexpr ButtonNumber kButtonAddGrain = 10061;   // kCmdAddGrainItem
inline constexpr ButtonNumber kButtonFindEdges = 10064;  // kCmdFindEdgesItem
inline constexpr ButtonNumber kButtonTrace = 10468;
inline constexpr ButtonNumber kButtonDarkCorners = 10467;

// Printing and saving
inline constexpr ButtonNumber kButtonPrint = 10052;  // kCmdPrintPreview
inline constexpr ButtonNumber kButtonPrintAtOnce = 10054;
inline constexpr ButtonNumber kButtonPageSetup = 10053;
inline constexpr ButtonNumber kButtonSeveralOnSheet = 13501;  // kCmdSeveralOnSheet
inline constexpr ButtonNumber kButtonAttach = 10907;          // kCmdAttachToMail
inline constexpr ButtonNumber kButtonSave = 10055;
inline constexpr ButtonNumber kButtonSaveCopy = 10089;
// The file formats do not form a run: JPEG is 10078, PNG 10901, TIFF 10908 and PDF 10902. The
// commands named for JPEG and PNG are exports, apart from kButtonSave with 10055.
inline constexpr ButtonNumber kButtonSaveAsJpeg = 10078;  // kCmdExportJpeg
inline constexpr ButtonNumber kButtonSaveAsPng = 10901;   // kCmdExportPng
inline constexpr ButtonNumber kButtonSaveAsTiff = 10908;
inline constexpr ButtonNumber kButtonSaveAsPdf = 10902;
// This command and the next are in controller.h, as 13504 for grey and 13503 for few colours.
inline constexpr ButtonNumber kButtonGreyCopy = 13504;       // kCmdGreyCopy
inline constexpr ButtonNumber kButtonFewColorsCopy = 13503;  // kCmdFewColorsCopy
// The way into the tray; hold.h gives its command the same 10056.
inline constexpr ButtonNumber kButtonPutInTray = 10056;      // kCmdPutInTray

// Activities that have no button of the same number above
inline constexpr ButtonNumber kButtonTurnTrimFix = 10009;
inline constexpr ButtonNumber kButtonLightAndColor = 10123;
inline constexpr ButtonNumber kButtonSharper = 12108;
inline constexpr ButtonNumber kButtonSpots = 10081;
inline constexpr ButtonNumber kButtonLightenPart = 10083;
inline constexpr ButtonNumber kButtonHideFace = 10082;
inline constexpr ButtonNumber kButtonTidyScan = 10128;
inline constexpr ButtonNumber kButtonTakeColorOut = 10453;
inline constexpr ButtonNumber kButtonOneColor = 10121;
inline constexpr ButtonNumber kButtonChangeColor = 10006;
inline constexpr ButtonNumber kButtonPaintOver = 10084;
inline constexpr ButtonNumber kButtonColorPatches = 10450;
inline constexpr ButtonNumber kButtonColorByHand = 10127;
inline constexpr ButtonNumber kButtonPosterColors = 10125;
inline constexpr ButtonNumber kButtonAntique = 10457;
inline constexpr ButtonNumber kButtonFadedSnapshot = 12110;
inline constexpr ButtonNumber kButtonSoftFocus = 12103;
inline constexpr ButtonNumber kButtonGritty = 10124;
inline constexpr ButtonNumber kButtonSpeed = 10451;
inline constexpr ButtonNumber kButtonLineDrawing = 10452;
inline constexpr ButtonNumber kButtonContourMap = 10120;
inline constexpr ButtonNumber kButtonWriteOnIt = 10122;
inline constexpr ButtonNumber kButtonRainbowWords = 12112;
inline constexpr ButtonNumber kButtonDrawOnIt = 10008;
inline constexpr ButtonNumber kButtonStandOut = 10086;
inline constexpr ButtonNumber kButtonLiftOff = 10085;
inline constexpr ButtonNumber kButtonShadowBehind = 10456;
inline constexpr ButtonNumber kButtonSomewhereElse = 10087;
inline constexpr ButtonNumber kButtonGhostPicture = 10129;
inline constexpr ButtonNumber kButtonCollage = 12143;
inline constexpr ButtonNumber kButtonPanorama = 12144;
inline constexpr ButtonNumber kButtonStartAfresh = 12113;
inline constexpr ButtonNumber kButtonWrappingPaper = 12104;
inline constexpr ButtonNumber kButtonPhotoLabels = 12102;
inline constexpr ButtonNumber kButtonIronOn = 13502;
// Its command is in galleries.h. The numbers on both sides, 12140 and 12142, belong to mailing, so
// a slip by one gives a quite different task.
inline constexpr ButtonNumber kButtonKeepFavorite = 12141;  // kCmdAddToFavorites
inline constexpr ButtonNumber kButtonMailSmaller = 12140;
inline constexpr ButtonNumber kButtonMailAsItIs = 12142;
inline constexpr ButtonNumber kButtonMailGreeting = 12145;
inline constexpr ButtonNumber kButtonWebPicture = 10900;
inline constexpr ButtonNumber kButtonProfilePicture = 10930;
inline constexpr ButtonNumber kButtonSignedPicture = 10906;
inline constexpr ButtonNumber kButtonBackground = 10090;  // kCmdDesktopBackground
// Joined by 10079 to a command in galleries.h that is named for a folder of slides, where the
// button is named for the show.
inline constexpr ButtonNumber kButtonSlideShow = 10079;   // kCmdSlideShowFolder
inline constexpr ButtonNumber kButtonSkipSteps = 10126;
inline constexpr ButtonNumber kButtonScanPrint = 12101;
inline constexpr ButtonNumber kButtonGreetingCard = 10012;
inline constexpr ButtonNumber kButtonInvitation = 10879;
inline constexpr ButtonNumber kButtonPostcard = 10889;
inline constexpr ButtonNumber kButtonCalendar = 10011;
inline constexpr ButtonNumber kButtonPhotoFrame = 10013;
inline constexpr ButtonNumber kButtonFrameWithTitle = 10455;
inline constexpr ButtonNumber kButtonFrameWithShadow = 12114;
inline constexpr ButtonNumber kButtonFrontCover = 10454;
inline constexpr ButtonNumber kButtonFlyer = 10877;
inline constexpr ButtonNumber kButtonVisitingCards = 10878;
inline constexpr ButtonNumber kButtonAlbumPage = 10880;
inline constexpr ButtonNumber kButtonCertificate = 10881;
inline constexpr ButtonNumber kButtonLetterPaper = 10882;
inline constexpr ButtonNumber kButtonLabels = 10883;
inline constexpr ButtonNumber kButtonTickets = 10884;
// 10885 has no button in this header, and neither have 10888 and 10891. The projects from 10877 to
// 10892 therefore have to be named one by one and not looped over.
inline constexpr ButtonNumber kButtonThankYouSlip = 10886;
inline constexpr ButtonNumber kButtonTShirt = 10887;
inline constexpr ButtonNumber kButtonStickers = 10890;
inline constexpr ButtonNumber kButtonEnvelope = 10892;
inline constexpr ButtonNumber kButtonBanner = 12109;
inline constexpr ButtonNumber kButtonBadges = 12111;
inline constexpr ButtonNumber kButtonVouchers = 12230;
inline constexpr ButtonNumber kButtonShelfSigns = 12231;
