#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "framework/documents/save_kind.h"

class TFileFormat;
class TImageDocument;

enum class AlphaChannels { kIncluded, kExcluded };
enum class LayersOfCopy { kKept, kFlattened };

// A gallery that also lists the saved photo, and what it is called there.
struct GalleryEntry {
  std::string gallery;
  std::string name;
};

// The user's galleries: one of the features' shared objects. Without any name, no dialog offers them.
struct GalleriesForSaving {
  std::function<std::vector<std::string>()> names = [] { return std::vector<std::string>(); };
  std::function<std::string()> current = [] { return std::string(); };
  std::function<bool()> areShown = [] { return false; };
  // Asks for a name. Nothing if the user cancels.
  std::function<std::optional<std::string>()> make = [] { return std::nullopt; };
  std::function<void(const std::filesystem::path& photo, const GalleryEntry& entry)> add = [](auto&&...) {};
};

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
  std::optional<GalleryEntry> gallery = {};
};

// One of the features' shared objects.
struct SaveHooks {
  // Answers nothing if the user cancels. It has asked already whether a file of that name may be replaced.
  std::function<std::optional<SaveChoice>(const TImageDocument&, SaveKind, const SaveChoice& proposal)>
      askSaveDocument = [](auto&&...) { return std::nullopt; };
};
