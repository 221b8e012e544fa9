#pragma once

#include <array>
#include <filesystem>

#include "platform/controls/label.h"
#include "platform/event_loop.h"
#include "platform/file_chooser/request.h"

namespace platform {

// The part of the file chooser that shows a file: a box, and a few lines below it.
class PreviewPane {
public:
  static constexpr int kWidth = 240;

  // The request outlives it, and has pictures.
  PreviewPane(Window& window, const ChooserRequest& request);
  ~PreviewPane();

  // In little room the box shrinks, and the lines go.
  void SetBounds(LongRect bounds);
  // An empty path for none, and one that need not exist. The file is read a moment later, so that running
  // through a list reads nothing.
  void ShowFile(const std::filesystem::path& file);
  void Paint() const;

private:
  void Load();
  int SideOf(int length) const;
  void Show(ChooserPreview preview);

  Window& window_;
  const ChooserRequest& request_;
  std::filesystem::path file_;
  LongRect box_;
  ChooserPreview preview_;
  Label notice_;
  Label name_;
  std::array<Label, 2> facts_;
  Timer pause_;
  Connection picturesChanged_;
};

}  // namespace platform
