#pragma once

#include "print/dialogs/printers.h"

class Features;
class TImageDocument;

// Starts from `choice`. When it returns, the chosen printer and the photo's settings have been changed by one
// command that can be undone. Cancel is a silent failure.
void PoseImagePageSetup(TImageDocument& document, PrinterChoice choice, const LayoutOptions& layout = {});

void InstallPageSetup(Features& features);
