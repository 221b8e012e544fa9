#pragma once

#include "document/print_records/print_settings.h"
#include "pixels/image_mode.h"

class Features;

// Cancelling any of these is a silent failure, and changes nothing.

// For an image that is made of dots itself. A custom shape becomes a diamond.
void EditBitmapScreen(HalftoneScreen& screen);
void EditGrayScreen(SingleScreenSet& screen);
void EditInkScreens(HalftoneScreenSet& screens, HalftoneScreenSet::Inks inks);
// The one of the two whose screens an image of this mode is printed with.
void EditScreens(PrintSettings& settings, ImageMode mode);

void InstallScreenDialogs(Features& features);
