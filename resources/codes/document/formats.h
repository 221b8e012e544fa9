/*
 * Numbers the failures and texts for reading and writing file formats.
 */
#pragma once

#include "codes/foundation.h"

inline constexpr FailureCode kErrFileIsFolder = -25601;
inline constexpr FailureCode kErrFileIsEmpty = -25602;

/* The texts come in before and after pairs, 23 with 24 and 25 with 26, so that a format's name can
   stand between them. */
inline constexpr ListItem kTextBeforeReadFormat = {kListCommon, 23};
inline constexpr ListItem kTextAfterReadFormat = {kListCommon, 24};
inline constexpr ListItem kTextBeforeWrittenFormat = {kListCommon, 25};
inline constexpr ListItem kTextAfterWrittenFormat = {kListCommon, 26};
inline constexpr ListItem kTextTransparencyChannel = {kListCommon, 124};
/* Ten texts on what is lost run from 158 through 167. Item 157 is kTextPaletteFiles in
   file_chooser.h, so the run can only grow upwards. */
inline constexpr ListItem kTextLostLayers = {kListCommon, 158};
inline constexpr ListItem kTextLostWords = {kListCommon, 159};
inline constexpr ListItem kTextLostSelections = {kListCommon, 160};
inline constexpr ListItem kTextLostShades = {kListCommon, 161};
inline constexpr ListItem kTextLostCaption = {kListCommon, 162};
inline constexpr ListItem kTextLostQuality = {kListCommon, 163};
inline constexpr ListItem kTextLostSize = {kListCommon, 164};
inline constexpr ListItem kTextLostSides = {kListCommon, 165};
inline constexpr ListItem kTextLostProfile = {kListCommon, 166};
inline constexpr ListItem kTextLostDetails = {kListCommon, 167};
