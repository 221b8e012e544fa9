/*
 * Numbers the export and save copy commands, with the strings and the alert used when saving.
 */
#pragma once

#include "codes/types.h"

inline constexpr CommandNumber kCmdExportJpeg = 10078;
inline constexpr CommandNumber kCmdExportPng = 10901;
inline constexpr CommandNumber kCmdExportPdf = 13505;
inline constexpr CommandNumber kCmdSaveCopyAsJpeg = 20005;
inline constexpr CommandNumber kCmdSaveCopyAsPdf = 20006;
/* The copy commands are not one run: kCmdPlacePhoto in exchange.h has 20008, between PDF at 20006
   and TIFF at 20011. */
inline constexpr CommandNumber kCmdSaveCopyAsTiff = 20011;

inline constexpr StringNumber kStringOpenAsTitle = 9;
inline constexpr StringNumber kStringSaveLayersTitle = 26800;
inline constexpr StringNumber kStringFlattenCopy = 26801;
inline constexpr StringNumber kStringStoreThumbnail = 26802;
inline constexpr StringNumber kStringSaveLayersHint = 26803;
inline constexpr StringNumber kStringSizeAndDate = 26804;
inline constexpr StringNumber kStringAddToGallery = 26805;
inline constexpr StringNumber kStringNameInGallery = 26806;
inline constexpr StringNumber kStringMakeGallery = 26807;
inline constexpr StringNumber kStringTypeLeavesOut = 26808;

inline constexpr AlertNumber kAlertFileHoldsMore = 26850;
/* This is an answer to an alert, not a resource number, hence the plain int. */
inline constexpr int kAnswerReplaceAnyway = 3;
