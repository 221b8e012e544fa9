/*
 * Numbers for the preferences file: the failure code for damaged contents, the text for the
 * reading step, and the file's name, taken from a list of file names.
 */
#pragma once

#include "codes/foundation.h"

inline constexpr FailureCode kErrPreferencesDamaged = -25330;

inline constexpr ListItem kTextReadingPreferences = {kListOperations, 83};
/* Has to stand before the item below, whose constant initializer uses it. */
inline constexpr ListNumber kListFileNames = 1005;
inline constexpr ListItem kTextPreferencesFile = {kListFileNames, 1};
