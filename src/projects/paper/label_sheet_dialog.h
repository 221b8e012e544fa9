#pragma once

#include "core/four_char_code.h"

class Features;

// The section that keeps where the dialogs of projects open.
inline constexpr FourCharCode kProjectDialogPosition = "pdgd"_code;

// Lets the user choose the current paper, or none. False when it was cancelled.
bool RunLabelSheetDialog();

void InstallLabelSheetDialog(Features& features);
