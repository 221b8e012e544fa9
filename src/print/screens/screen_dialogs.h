#pragma once

#include "document/print_records/print_settings.h"
#include "pixels/image_mode.h"

class Features;

// Cancelling any of these is a silent failure, and changes nothing.

void EditGrayScreen(SingleScreenSet& screen);
void EditInkScreens(HalftoneScreenSet& screens, HalftoneScreenSet::Inks inks);
// The one of the two that suits an image of this mode.
void EditScreens(PrintSettings& settings, ImageMode mode);

void InstallScreenDialogs(Features& features);
