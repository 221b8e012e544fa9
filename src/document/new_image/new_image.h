#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/geometry.h"
#include "document/image/document_preferences.h"

class TImageDocument;

// One transparent layer; a bitmap, which has no layers, is white. The settings must be valid.
void SetupNewDocument(TImageDocument& document, const NewImageSettings& settings);

// The next "Untitled" that neither an open photo has nor one that is kept for later.
std::string ProposeTitleOfNewPhoto();
// Set by whoever keeps them.
std::function<std::vector<std::string>()>& KeptTitlesHook();

struct ClipboardImageSize {
  LongPoint size;
  Fixed resolution = 0;
};

// Set by whoever owns the clipboard: New proposes a photo into which its image fits.
std::function<std::optional<ClipboardImageSize>()>& ClipboardImageSizeHook();

// The dialog of File > New, which opens with these settings and does not remember them. Cancel fails
// silently.
void AskForNewImageLike(NewImageSettings settings);

// File > New, with and without its dialog.
void InstallNewImage(Features& features);
