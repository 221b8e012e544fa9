#pragma once

// Both follow the press that was dispatched last until its release. Escape puts all back.

#include "platform/input.h"

class TFloatPalette;
class TPalettePanel;

void DragPalette(TFloatPalette& palette, const platform::MouseEvent& press);

// The page joins the palette that it is dropped on, in front unless Alt is held; dropped elsewhere in the
// frame, it has a palette of its own.
void DragPage(TPalettePanel& page, const platform::MouseEvent& press);
