#pragma once

#include "commands/fill/fill_commands.h"

class Form;

// The user's own pattern, or one of those that come with the program, which count from 1.
constexpr int kOwnPattern = 0;

// The list 'ptrn' and the picture 'patn', which matter while `kind` is a pattern. `choice` starts as the
// user's own, if there is one, and else as the one that was filled with last.
void BindPatternFields(Form& form, const FillKind& kind, int& choice);
void MakePatternCurrent(int choice);

void RegisterPatternView();
