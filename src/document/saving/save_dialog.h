#pragma once

#include <filesystem>
#include <functional>
#include <optional>

#include "framework/documents/save_kind.h"

class TFileFormat;
class TImageDocument;

enum class AlphaChannels { kIncluded, kExcluded };
enum class LayersOfCopy { kKept, kFlattened };

// What the save dialog starts with, and what the user makes of it.
struct SaveChoice {
  // At the start the document's file, or a free name beside it for a copy; just a name if it has no file.
  std::filesystem::path path;
  // An entry of the format list, or the document's own format. It can write the document.
  const TFileFormat* format = nullptr;
  // Only a copy can do without these two.
  AlphaChannels alphaChannels = AlphaChannels::kIncluded;
  LayersOfCopy layers = LayersOfCopy::kKept;
  bool storesThumbnail = false;
  bool offersOtherFormats = true;
};

// Answers nothing if the user cancels. It has asked already whether a file of that name may be replaced.
using SaveDialog =
    std::function<std::optional<SaveChoice>(const TImageDocument&, SaveKind, const SaveChoice& proposal)>;

// The application puts its dialog here at start-up, and a test its answer with a ScopedValue. The default
// cancels.
SaveDialog& AskSaveDocument();
