#pragma once

#include "print/dialogs/printers.h"

class Features;
class TImageDocument;

// Changes `choice`. What the user has changed there and of the photo's settings is kept by one command that
// can be undone. Cancel is a silent failure.
void PoseImagePageSetup(TImageDocument& document, PrinterChoice& choice, const LayoutOptions& layout = {});

void InstallPageSetup(Features& features);
