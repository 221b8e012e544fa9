/*
 * Gives the photo galleries names for what they refer to by number, from commands and buttons to
 * icons and texts. A text is reached in two steps, first its list and then its place in that list,
 * counted from 1. Views, menus, alerts, icons and a list all use 30600, so a value means little
 * without its type. Several commands repeat the number of a button in buttons.h, as 10017 does for
 * kCmdOpenGallery and kButtonGallery, and that equality is the link.
 */
#pragma once

#include "codes/product/types.h"

inline constexpr CommandNumber kCmdSamplePhotos = 10015;
inline constexpr CommandNumber kCmdDecorations = 10016;
inline constexpr CommandNumber kCmdOpenGallery = 10017;
inline constexpr CommandNumber kCmdSlideShowFolder = 10079;
/* The button with this number is called kButtonBackground, and the one for 10079 above is
   kButtonSlideShow, so search by number to find what starts these commands. */
inline constexpr CommandNumber kCmdDesktopBackground = 10090;
inline constexpr CommandNumber kCmdShowGallery = 10251;
inline constexpr CommandNumber kCmdPhotoDetails = 10252;
inline constexpr CommandNumber kCmdAddToGallery = 10253;
inline constexpr CommandNumber kCmdRemoveFromGallery = 10254;
inline constexpr CommandNumber kCmdNewGallery = 10255;
/* 10256 to 10259 are not used in this header, so the gallery commands do not form an unbroken
   range. */
inline constexpr CommandNumber kCmdDeleteGallery = 10260;
inline constexpr CommandNumber kCmdAddToFavorites = 12141;

inline constexpr ButtonNumber kButtonAddSlide = 10253;
inline constexpr ButtonNumber kButtonCloseGallery = 10254;

/* Step numbers have gaps: 22606 is followed by 22610, and 22613 by 22617. Adding one to a step
   does not reliably give another. */
inline constexpr PageNumber kPageStepSetBackground = 22606;
inline constexpr PageNumber kPageStepFirstSlide = 22610;
inline constexpr PageNumber kPageStepImproveSlide = 22611;
inline constexpr PageNumber kPageStepAddSlide = 22612;
inline constexpr PageNumber kPageStepSlideFolder = 22613;
inline constexpr PageNumber kPageStepKeepFavorite = 22617;

inline constexpr MenuNumber kMenuGalleryPanel = 30600;
inline constexpr MenuNumber kMenuGalleryNames = 30601;

inline constexpr ViewNumber kViewNewGallery = 10210;
inline constexpr ViewNumber kViewAddToGallery = 10211;
inline constexpr ViewNumber kViewDeleteGallery = 10212;
/* From here the views use the 30600 block, while the three above start at 10210, a value that
   kButtonMagnifier also has as a button. */
inline constexpr ViewNumber kViewPhotoGallery = 30600;
inline constexpr ViewNumber kViewSamples = 30601;
inline constexpr ViewNumber kViewDecorations = 30602;
inline constexpr ViewNumber kViewDesignPicker = 30603;
inline constexpr ViewNumber kViewPhotoDetails = 30604;

inline constexpr AlertNumber kAlertReplacePicture = 10045;
inline constexpr AlertNumber kAlertNameEmpty = 10063;
inline constexpr AlertNumber kAlertGalleryExists = 10064;
inline constexpr AlertNumber kAlertGalleryNameTooLong = 10070;
inline constexpr AlertNumber kAlertPhotoNameTooLong = 10071;
inline constexpr AlertNumber kAlertSaveForGallery = 10074;
inline constexpr AlertNumber kAlertSelectInGallery = 30600;
inline constexpr AlertNumber kAlertWallpaperSet = 30601;
inline constexpr AlertNumber kAlertWallpaperNotSet = 30602;
inline constexpr AlertNumber kAlertNoSlides = 30603;
inline constexpr AlertNumber kAlertSlideFolderReady = 30604;
inline constexpr AlertNumber kAlertRemoveOnlyListing = 30605;

/* The two icons cover the same cases as kTextNoThumbnail and kTextMissingFile, items 1 and 2 of
   list 30600. */
inline constexpr IconNumber kIconNoThumbnail = 30600;
inline constexpr IconNumber kIconMissingFile = 30601;

inline constexpr ListNumber kListGalleryNames = 10020;
inline constexpr ListItem kTextUsualGallery = {kListGalleryNames, 1};
inline constexpr ListItem kTextSlideGallery = {kListGalleryNames, 2};
inline constexpr ListItem kTextScansGallery = {kListGalleryNames, 3};

inline constexpr ListNumber kListGalleryTitles = 10021;
inline constexpr ListItem kTextGalleryTitle = {kListGalleryTitles, 1};
inline constexpr ListItem kTextSamplesTitle = {kListGalleryTitles, 2};
inline constexpr ListItem kTextDecorationsTitle = {kListGalleryTitles, 3};
inline constexpr ListItem kTextDesignsTitle = {kListGalleryTitles, 4};

inline constexpr ListNumber kListOutputNames = 10022;
inline constexpr ListItem kTextSlideShowFolder = {kListOutputNames, 1};
inline constexpr ListItem kTextFavoritesGallery = {kListOutputNames, 2};
inline constexpr ListItem kTextWallpaperFile = {kListOutputNames, 3};

/* Holds the two opposite wordings, show as item 1 and hide as item 2. The number skips 10023 after
   the list before it. */
inline constexpr ListNumber kListGalleryItem = 10024;
inline constexpr ListItem kTextShowGallery = {kListGalleryItem, 1};
inline constexpr ListItem kTextHideGallery = {kListGalleryItem, 2};

inline constexpr ListNumber kListGalleryTexts = 30600;
/* Items start again at 1 in each list: {30600, 1} is this text, while {10020, 1} is
   kTextUsualGallery. */
inline constexpr ListItem kTextNoThumbnail = {kListGalleryTexts, 1};
inline constexpr ListItem kTextMissingFile = {kListGalleryTexts, 2};
inline constexpr ListItem kTextEmptyGallery = {kListGalleryTexts, 3};
inline constexpr ListItem kTextPicturesNotInstalled = {kListGalleryTexts, 4};
inline constexpr ListItem kTextNoDesigns = {kListGalleryTexts, 5};
inline constexpr ListItem kTextGalleryPhotoSize = {kListGalleryTexts, 6};
inline constexpr ListItem kTextSlidesMissing = {kListGalleryTexts, 7};
inline constexpr ListItem kTextOpenGallery = {kListGalleryTexts, 8};
inline constexpr ListItem kTextChangeGallery = {kListGalleryTexts, 9};
inline constexpr ListItem kTextAddToGallery = {kListGalleryTexts, 10};
inline constexpr ListItem kTextMakeGallery = {kListGalleryTexts, 11};
inline constexpr ListItem kTextDeleteGallery = {kListGalleryTexts, 12};
inline constexpr ListItem kTextFillSlideFolder = {kListGalleryTexts, 13};
inline constexpr ListItem kTextNamelessPhoto = {kListGalleryTexts, 14};
