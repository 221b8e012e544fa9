#pragma once

#include "codes/product/types.h"

inline constexpr ButtonNumber kButtonWholeYear = 10700;
inline constexpr ButtonNumber kButtonOneMonth = 10701;
inline constexpr ButtonNumber kButtonThisYear = 10702;
inline constexpr ButtonNumber kButtonNextYear = 10703;
inline constexpr ButtonNumber kButtonInTwoYears = 10704;
inline constexpr ButtonNumber kButtonInThreeYears = 10705;
inline constexpr ButtonNumber kButtonInFourYears = 10706;
inline constexpr ButtonNumber kButtonShowCalendarDesigns = 10707;
inline constexpr ButtonNumber kButtonShowCalendarArtwork = 10708;
inline constexpr ButtonNumber kButtonCalendarLanguage = 31300;

inline constexpr PageNumber kPageStepLanguage = 10089;
inline constexpr PageNumber kPageStepCalendarKind = 10090;
inline constexpr PageNumber kPageStepYear = 10091;
inline constexpr PageNumber kPageStepCalendarDesign = 10092;
inline constexpr PageNumber kPageStepCalendarArtwork = 10093;

inline constexpr ViewNumber kViewMonth = 10008;
inline constexpr ViewNumber kViewCalendarLanguage = 10089;
inline constexpr MenuNumber kMenuCalendarLanguages = 31300;

inline constexpr StringNumber kStringCalendarArtworkLayer = 31300;
