/*
 * Texts for file dialogs: alternate button labels and the wording for an unknown size. They fill
 * positions 1 to 4 of one list, so a new text would go to position 5.
 */
#pragma once

#include "codes/types.h"

inline constexpr ListNumber kListDialogTexts = 1011;
inline constexpr ListItem kTextAlternateCancel = {kListDialogTexts, 1};
inline constexpr ListItem kTextAlternateLoad = {kListDialogTexts, 2};
inline constexpr ListItem kTextAlternateSave = {kListDialogTexts, 3};
inline constexpr ListItem kTextSizeUnknown = {kListDialogTexts, 4};
