#pragma once

// How the next outline combines with what is selected, for those who know nothing of Shift and Ctrl. The
// choice lasts until another tool is taken.

#include "codes/types.h"
#include "commands/selection/selection_masks.h"
#include "tools/selection/select_with.h"

class Features;

void SelectProductToolMode(ProductToolMode mode, SelectionMode option);
// The way of selecting that was used last, unless the tool in hand selects already.
void TakeSelectionTool();
// The pointer, unless the tool in hand is one that selects.
ProductToolMode CurrentProductToolMode();
// Whether this is the command New, Add, Take Away or Move, and says what a drag now does.
bool IsSelectionButtonOn(CommandNumber command);

// Those four commands, of which the first three go back to the way of selecting that was used last, and the
// buttons "Rectangle", "By colour" and "Magnifier".
void InstallSelectionModes(Features& features);
