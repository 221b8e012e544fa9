#pragma once

#include <filesystem>
#include <functional>
#include <vector>

#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/file_chooser/folder_listing.h"
#include "platform/file_chooser/request.h"

namespace platform {

// The part of the file chooser that moves among folders: the places, the row that names the folder, and the
// list of what is in it.
class FolderBrowser {
public:
  using FileFilter = std::function<bool(const std::filesystem::path& file)>;

  // It is empty until a folder is entered. The request outlives it.
  FolderBrowser(Window& window, const ChooserRequest& request, FileFilter filter);

  void SetBounds(const LongRect& places, const LongRect& folderRow, const LongRect& list);

  const std::filesystem::path& Folder() const { return folder_; }
  void Enter(const std::filesystem::path& folder);
  // After the filter has changed its mind.
  void Refresh();

  std::vector<FolderEntry> Selection() const;
  void ClearSelection() { list_.ClearSelection(); }
  // As if the user had moved into the list.
  void FocusList();

  // Also called when a folder is entered, which leaves nothing selected.
  std::function<void()> onSelect;
  // The selected files were double-clicked.
  std::function<void()> onOpenFiles;

private:
  void ShowWayToFolder();
  void EnterChosenPlace();
  void OpenRow(int row);
  void GoUp();
  void MakeFolder();
  bool TakeListKey(const KeyEvent& key);

  const ChooserRequest& request_;
  FileFilter filter_;
  std::filesystem::path folder_;
  std::vector<std::filesystem::path> way_;  // the folder, then those that it lies in
  std::vector<FolderEntry> entries_;

  ListBox places_{ListBox::Selection::kSingle};
  Label wayLabel_;
  DropDownList wayList_;
  PushButton up_;
  PushButton newFolder_;
  ListBox list_;
  Label notice_;
};

}  // namespace platform
