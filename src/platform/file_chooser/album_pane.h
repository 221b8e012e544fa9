#pragma once

#include <functional>
#include <optional>
#include <string>

#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/controls/text_fields.h"
#include "platform/file_chooser/request.h"

namespace platform {

// The part of the file chooser that offers to put a saved file into an album. How it is called there is only
// asked of those who want it.
class AlbumPane {
public:
  // The request outlives it, and has albums.
  AlbumPane(Window& window, const ChooserRequest& request);

  int Height() const;
  void SetBounds(LongRect bounds);

  void TypeChanged(size_t type);
  // The file's name becomes that in the album, until the user gives it another there.
  void FollowName(const std::string& fileName);
  // Nothing unless the user wants it.
  std::optional<AlbumEntry> Entry() const;

  // Height() has changed.
  std::function<void()> onResize;

private:
  void ShowAlbums(const std::string& chosen);
  void ShowState();
  void MakeAlbum();

  const ChooserAlbums& request_;
  std::vector<std::string> albums_;
  bool hasOwnName_ = false;

  CheckBox wanted_;
  DropDownList list_;
  PushButton make_;
  Label nameLabel_;
  TextField name_;
};

}  // namespace platform
