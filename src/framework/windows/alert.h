#pragma once

#include "codes/types.h"
#include "foundation/text/param_text.h"

inline constexpr int kAnswerYes = 1;
inline constexpr int kAnswerCancel = 2;  // also Escape, the close box and the end of the program
inline constexpr int kAnswerNotShown = -1;

// Shows an alert and answers the number of the button. Paragraphs that turn out empty are left out; `value`
// is for an alert that shows a number. When the alert can't be made, a plain message says so instead.
int ShowAlert(AlertNumber id, const ParamText& params = {}, int value = 0);

// These fail when the alert can't be made, so that no question is taken as answered.
int AlertWithAnswer(AlertNumber id, const ParamText& params = {});
void AlertNotice(AlertNumber id, const ParamText& params = {});
// For an act that can't be done: the notice says why, and then this fails silently.
[[noreturn]] void RefuseWithNotice(AlertNumber reason, const ParamText& params = {});
