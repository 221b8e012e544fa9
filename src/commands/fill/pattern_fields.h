#pragma once

#include "commands/fill/fill_commands.h"

class Form;

// The current pattern, or one of those that come with the program, which count from 1.
constexpr int kPatternInUse = 0;

// The list 'ptrn' and the picture 'patn', which matter while `kind` is a pattern. `choice` starts as the
// current pattern, if there is one.
void BindPatternFields(Form& form, const FillKind& kind, int& choice);
void MakePatternCurrent(int choice);

void RegisterPatternView();
