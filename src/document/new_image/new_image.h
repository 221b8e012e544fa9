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
struct ClipboardImageSize {
  LongPoint size;
  Fixed resolution = 0;
};

// One of the features' shared objects.
struct NewImageHooks {
  // New proposes a photo into which the clipboard's image fits.
  std::function<std::optional<ClipboardImageSize>()> clipboardImageSize = [] { return std::nullopt; };
  // Of the photos that are kept for later.
  std::function<std::vector<std::string>()> keptTitles = [] { return std::vector<std::string>(); };
};

// The dialog of File > New, which opens with these settings and does not remember them. Cancel fails
// silently.
void AskForNewImageLike(NewImageSettings settings);

// File > New, with and without its dialog.
void InstallNewImage(Features& features);
