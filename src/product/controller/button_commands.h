#pragma once

// What a button does where no activity gives it another meaning. As a rule it runs the command that has its
// number, so a feature brings a button to life by installing that command. The table in button_commands.cpp
// has those that run another, need something first, or have a tip to give.

#include "product/controls/page.h"

bool ButtonWorks(ButtonNumber button);

enum class WithTip { kNo, kYes };
// Runs its command to the end, or tells the user why not. False then, and when it was cancelled or failed.
bool PerformButton(ButtonNumber button, WithTip tip = WithTip::kYes);

// Dims it or lights it, as the menus were last set up.
void MirrorCommandState(PageButton& button);

// Both tell the user what is missing before they answer false.
bool RequirePhoto();
bool RequireSelection();
// As a tip, or as the alert if the user has switched that off.
void AdviseOrAlert(TipNumber tip, AlertNumber alert);
