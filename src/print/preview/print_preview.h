#pragma once

class Features;
class TImageDocument;

// Shows the first page as it would be printed, and goes on to print if the user says so. Cancel is a silent
// failure.
void RunPrintPreview(TImageDocument& document);

void InstallPrintPreview(Features& features);
