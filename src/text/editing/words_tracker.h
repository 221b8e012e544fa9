#pragma once

#include "commands/transform/transform_box.h"
#include "platform/input.h"

class TPickedWords;

// Posts the tracker of a drag that began on a handle of the words, or inside them.
void StartWordsTracker(TPickedWords& words, BoxHit hit, const platform::MouseEvent& press);
