#pragma once

#include <filesystem>

#include "core/signal.h"
#include "document/saving/save_dialog.h"

// Where the folders further up join in the reading and saving of any photo. A listener's failure ends the
// reading or saving.
struct FileEvents {
  // Also on reverting. Nobody has seen the document yet, so it may be changed without a command.
  Signal<TImageDocument&> read;
  // Before the file is touched: for whoever lists it.
  Signal<TImageDocument&, const TFileFormat&, const std::filesystem::path&> willWrite;
  // The file is whole and in its place.
  Signal<TImageDocument&, SaveKind, const std::filesystem::path&> saved;
};

FileEvents& GetFileEvents();
