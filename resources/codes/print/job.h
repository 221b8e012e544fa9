/*
 * Gives the printing code names for its commands, failures, alerts, views, menus and texts. The
 * type of a constant tells which kind of thing it numbers, and one value can serve several kinds:
 * 29300 is an alert, a view, a menu and a list here. A text is a pair of list number and item
 * number, and all but the first text come from kListPrinting.
 */
#pragma once

#include "codes/foundation.h"
#include "codes/framework.h"

inline constexpr CommandNumber kCmdPageSetup = 176;
inline constexpr CommandNumber kCmdChangePageSetup = 192;  // once it is a command
// Shares 10052 with kButtonPrint, and that equality is what ties the button to the preview.
// Changing one number alone would break the tie.
inline constexpr CommandNumber kCmdPrintPreview = 10052;
inline constexpr CommandNumber kCmdPrintMirrored = 20010;

inline constexpr FailureCode kErrEmptyPage = -25640;
inline constexpr FailureCode kErrPrintRefused = -29300;
inline constexpr FailureCode kErrPrintServiceSilent = -29301;

// The list comes from an included header, so item 4 must stay in step with that list. Item 4 of
// kListPrinting is a different text, kTextNoPrintService.
inline constexpr ListItem kTextPrintOperation = {kListFileOperations, 4};

inline constexpr AlertNumber kAlertNoSuchPages = 251;
inline constexpr AlertNumber kAlertOnlyForPostScript = 1003;
inline constexpr AlertNumber kAlertPhotoOverhangs = 3044;
inline constexpr AlertNumber kAlertSelectionOverhangs = 3045;
inline constexpr AlertNumber kAlertFinerThanScreen = 3046;
inline constexpr AlertNumber kAlertDesignOverhangs = 29300;

inline constexpr ViewNumber kViewBorderWidth = 2010;
inline constexpr ViewNumber kViewBleedWidth = 8080;
inline constexpr ViewNumber kViewPrintPreview = 10205;
inline constexpr ViewNumber kViewPrint = 29300;
inline constexpr ViewNumber kViewPageSetup = 29301;
inline constexpr ViewNumber kViewPrintAbort = 29302;

inline constexpr MenuNumber kMenuWidthUnits = 29300;
inline constexpr MenuNumber kMenuPageOrientations = 29301;
inline constexpr MenuNumber kMenuPrinterLists = 29302;

inline constexpr StringNumber kStringPrintingDocument = 10069;

inline constexpr ListNumber kListPrinting = 29300;
// Items run from 1 to 35 without a gap, so taking 36 for a new text leaves the present pairs as
// they are.
inline constexpr ListItem kTextAskingPrinters = {kListPrinting, 1};
inline constexpr ListItem kTextPdfPrinter = {kListPrinting, 2};
inline constexpr ListItem kTextNoPrinters = {kListPrinting, 3};
inline constexpr ListItem kTextNoPrintService = {kListPrinting, 4};
inline constexpr ListItem kTextPrintServiceSilent = {kListPrinting, 5};
inline constexpr ListItem kTextPrinterSilent = {kListPrinting, 6};
inline constexpr ListItem kTextPrintToFile = {kListPrinting, 7};
inline constexpr ListItem kTextPrintFileType = {kListPrinting, 8};
inline constexpr ListItem kTextPageBackground = {kListPrinting, 9};
inline constexpr ListItem kTextBorderless = {kListPrinting, 10};
inline constexpr ListItem kTextSizeInCentimeters = {kListPrinting, 11};
inline constexpr ListItem kTextSizeInInches = {kListPrinting, 12};
inline constexpr ListItem kTextPreviewPaper = {kListPrinting, 13};
inline constexpr ListItem kTextPreviewSize = {kListPrinting, 14};
inline constexpr ListItem kTextPreviewFitted = {kListPrinting, 15};
inline constexpr ListItem kTextPreviewNegative = {kListPrinting, 16};
inline constexpr ListItem kTextPreviewMarks = {kListPrinting, 17};
inline constexpr ListItem kTextPaperA3 = {kListPrinting, 18};
inline constexpr ListItem kTextPaperA4 = {kListPrinting, 19};
inline constexpr ListItem kTextPaperA5 = {kListPrinting, 20};
inline constexpr ListItem kTextPaperA6 = {kListPrinting, 21};
inline constexpr ListItem kTextPaperLetter = {kListPrinting, 22};
inline constexpr ListItem kTextPaperLegal = {kListPrinting, 23};
inline constexpr ListItem kTextPaper10By15 = {kListPrinting, 24};
inline constexpr ListItem kTextPaper13By18 = {kListPrinting, 25};
inline constexpr ListItem kTextLooksSoft = {kListPrinting, 26};
inline constexpr ListItem kTextTwoSidesInFile = {kListPrinting, 27};
inline constexpr ListItem kTextPreviewFolded = {kListPrinting, 28};
// Printer states run from here to item 34, but kTextPrinterSilent stands apart as item 6.
inline constexpr ListItem kTextPrinterPaused = {kListPrinting, 29};
inline constexpr ListItem kTextPrinterWithoutPaper = {kListPrinting, 30};
inline constexpr ListItem kTextPrinterJammed = {kListPrinting, 31};
inline constexpr ListItem kTextPrinterOpen = {kListPrinting, 32};
inline constexpr ListItem kTextPrinterWithoutInk = {kListPrinting, 33};
inline constexpr ListItem kTextPrinterStopped = {kListPrinting, 34};
// The preview texts are items 13 to 17, 28 and 35, so they cannot be walked as one range.
inline constexpr ListItem kTextPreviewDescription = {kListPrinting, 35};
