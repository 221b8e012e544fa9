#pragma once

#include <optional>

class Features;
class TImageDocument;
struct TImageCaption;

// Changes the description in a photo's record. Cancelling is a silent failure.
void AskForDescription(std::optional<TImageCaption>& caption);
// Asks for the photo's description, and posts the command that changes it. Cancelling is a silent failure.
void EditCaption(TImageDocument& document);

void InstallCaptionDialog(Features& features);
