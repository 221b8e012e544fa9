/*
 * Numbers for exchanging the clipboard: two alerts, a failure code and two import texts. The
 * failure code is the negative of the second alert, 26190, but the two are separate constants and
 * must be changed together if they are to match.
 */
#pragma once

#include "codes/framework.h"

inline constexpr AlertNumber kAlertKeepClipboard = 996;
inline constexpr AlertNumber kAlertClipboardNotKept = 26190;

inline constexpr FailureCode kErrNothingHandedOver = -26190;

inline constexpr ListItem kTextImportClipboard = {kListOperations, 75};
inline constexpr ListItem kTextImportingClipboard = {kListCommon, 83};
