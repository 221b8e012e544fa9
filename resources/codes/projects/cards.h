#pragma once

#include "codes/product/types.h"

inline constexpr ButtonNumber kButtonShowDesigns = 10092;
inline constexpr ButtonNumber kButtonShowCardDesigns = 10749;
// In the order of CardKind.
inline constexpr ButtonNumber kButtonSideFoldedTwice = 10730;
inline constexpr ButtonNumber kButtonTopFoldedTwice = 10731;
inline constexpr ButtonNumber kButtonSideFoldedOnce = 10732;
inline constexpr ButtonNumber kButtonTopFoldedOnce = 10733;
inline constexpr ButtonNumber kButtonWidePostcard = 10734;
inline constexpr ButtonNumber kButtonTallPostcard = 10735;

inline constexpr PageNumber kPageStepDesign = 10230;
inline constexpr PageNumber kPageStepFold = 10100;
inline constexpr PageNumber kPageStepCardDesign = 10101;
inline constexpr PageNumber kPageStepCardWords = 10102;
inline constexpr PageNumber kPageStepPostcardShape = 10103;

inline constexpr AlertNumber kAlertTemplatesMissing = 10028;
inline constexpr AlertNumber kAlertProjectIsOpen = 10039;
inline constexpr AlertNumber kAlertNoDesigns = 10052;
inline constexpr AlertNumber kAlertChoiceMissing = 31200;

inline constexpr IconNumber kIconSideFoldedTwice = 31200;
inline constexpr IconNumber kIconTopFoldedTwice = 31201;
inline constexpr IconNumber kIconSideFoldedOnce = 31202;
inline constexpr IconNumber kIconTopFoldedOnce = 31203;
inline constexpr IconNumber kIconWidePostcard = 31204;
inline constexpr IconNumber kIconTallPostcard = 31205;
