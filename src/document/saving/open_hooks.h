#pragma once

#include <filesystem>
#include <functional>

#include "core/signal.h"
#include "framework/features/command_table.h"

class TImageDocument;

// Where the guided pages join in the opening of photos. A failure ends the opening of that photo.
struct OpenHooks {
  // Asked while a photo is open already.
  std::function<bool()> allowsAnotherDocument = [] { return true; };
  // Answers whether it has opened the file itself.
  std::function<bool(const std::filesystem::path&)> takeOverFile = [](const auto&) { return false; };
  // Brings a photo that has been read into its working form, before it is shown. False lets go of it.
  std::function<bool(TImageDocument&)> normalize = [](TImageDocument&) { return true; };
  // Its window is the active one.
  Signal<TImageDocument&> opened;

  // Revert treats colours and layers in the same way. The first are converted before the photo is touched;
  // this answers whether there was anything to convert.
  std::function<bool(TImageDocument&)> convertColors = [](TImageDocument&) { return false; };
  Signal<TImageDocument&> reverted;
};

OpenHooks& GetOpenHooks();

// False while the user is in the middle of something that works on the one photo that is open.
bool IsDocumentOpenAllowed();
// For the commands that open or make a photo.
CommandState HasRoomForPhoto();
