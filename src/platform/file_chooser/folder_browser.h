#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "core/signal.h"
#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/controls/tile_list.h"
#include "platform/file_chooser/awaited.h"
#include "platform/file_chooser/folder_listing.h"
#include "platform/file_chooser/request.h"

namespace platform {

// The part of the file chooser that moves among folders: the places, the row that names the folder, and the
// list of what is in it.
//
// Folders are read in the background. One that takes its time, as on a network, is waited for while the user
// may go elsewhere.
class FolderBrowser {
public:
  using FileFilter = std::function<bool(const std::filesystem::path& file)>;

  // It is empty until a folder is entered. The request outlives it.
  FolderBrowser(Window& window, const ChooserRequest& request, FileFilter filter);
  ~FolderBrowser();

  void SetBounds(const LongRect& places, const LongRect& folderRow, const LongRect& list);

  const std::filesystem::path& Folder() const { return folder_; }
  void Enter(const std::filesystem::path& folder);
  // Whether the folder has not answered yet.
  bool IsWaiting() const { return answer_.IsWaiting(); }
  // After the filter has changed its mind. What is still listed stays selected.
  void Refresh();
  FolderOrder Order() const;

  std::vector<FolderEntry> Selection() const;
  void ClearSelection() { list_->ClearSelection(); }
  // As if the user had moved into the list.
  void FocusList();

  // Also called when a folder is entered and when it has been read.
  std::function<void()> onSelect;
  // The selected files were double-clicked.
  std::function<void()> onOpenFiles;

private:
  void ShowWayToFolder();
  void ReadFolder();
  void ShowEntries(const std::string& noticeIfNone);
  void ShowPictures();
  void ShowPicture(int row);
  void PictureChanged(const std::filesystem::path& file);
  int PictureSide() const;

  void SelectRow(int row);
  void EnterChosenPlace();
  void OpenRow(int row);
  void GoUp();
  void MakeFolder();
  bool TakePlacesKey(const KeyEvent& key);
  bool TakeListKey(const KeyEvent& key);

  Window& window_;
  const ChooserRequest& request_;
  FileFilter filter_;
  std::filesystem::path folder_;
  std::vector<std::filesystem::path> way_;  // the folder, then those that it lies in

  chooser::Awaited<FolderListing> answer_;
  FolderListing listing_;
  std::vector<FolderEntry> entries_;  // those of the listing that are shown
  TileList::RowRange picturedRows_;
  Connection picturesChanged_;

  ListBox places_{ListBox::Selection::kSingle};
  Label wayLabel_;
  DropDownList wayList_;
  PushButton up_;
  PushButton newFolder_;
  DropDownList order_;
  std::unique_ptr<ListBox> list_;
  TileList* tiles_ = nullptr;  // the same list, if it shows pictures
  Label notice_;
};

}  // namespace platform
