#pragma once

#include "formats/eps/eps_options.h"

// Offers what an image of this mode can have. Cancelling is a silent failure.
EPSOptions AskEPSOptions(const EPSOptions& proposed, ImageMode mode);

void InstallEPSDialog(Features& features);
