#pragma once

// What a button does where no activity gives it another meaning: it runs the command that has its number, or
// that its number is an alias of. So a feature brings a button to life by installing either.

#include "product/controls/page.h"

bool ButtonWorks(ButtonNumber button);

enum class WithTip { kNo, kYes };
// Runs its command to the end, or tells the user why not. False then, and when it was cancelled or failed.
bool PerformButton(ButtonNumber button, WithTip tip = WithTip::kYes);

// Lights it while its command is checked, as the menus were last set up, and dims those that wait for their
// turn.
void MirrorCommandState(PageButton& button);

// Both tell the user what is missing before they answer false.
bool RequirePhoto();
bool RequireSelection();
// As a tip, or as the alert if the user has switched that off.
void AdviseOrAlert(TipNumber tip, AlertNumber alert);
