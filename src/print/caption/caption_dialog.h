#pragma once

class Features;
class TImageDocument;

// Asks for the photo's description, and posts the command that changes it. Cancelling is a silent failure.
void EditCaption(TImageDocument& document);

void InstallCaptionDialog(Features& features);
