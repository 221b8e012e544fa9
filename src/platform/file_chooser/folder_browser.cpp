#include "platform/file_chooser/folder_browser.h"

#include <algorithm>
#include <utility>

#include "platform/file_chooser/parts.h"

namespace platform {
namespace {

namespace fs = std::filesystem;
using namespace chooser;

// Without "." and "..", and without a final slash.
fs::path Tidy(const fs::path& folder) {
  const fs::path normal = folder.lexically_normal();
  return normal.has_filename() ? normal : normal.parent_path();
}

}  // namespace

FolderBrowser::FolderBrowser(Window& window, const ChooserRequest& request, FileFilter filter)
    : request_(request),
      filter_(std::move(filter)),
      up_(request.texts.up),
      newFolder_(request.texts.newFolder),
      list_(request.mode == ChooserMode::kOpenSeveral ? ListBox::Selection::kExtended
                                                      : ListBox::Selection::kSingle) {
  std::vector<ListBox::IconRow> rows;
  for (const ChooserPlace& place : request.places) rows.push_back({place.name, &place.icon});
  places_.SetRows(rows);
  wayLabel_.SetCaption(request.texts.folder);
  newFolder_.SetShown(request.makeFolder != nullptr);
  notice_.SetAlignment(Alignment::kCenter);
  notice_.SetColor(look::kSoft);

  places_.onSelect = [this] { EnterChosenPlace(); };
  wayList_.onChoose = [this] { Enter(way_.at(wayList_.Chosen().value_or(0))); };
  up_.onClick = [this] { GoUp(); };
  newFolder_.onClick = [this] { MakeFolder(); };
  list_.onSelect = [this] { onSelect(); };
  list_.onDoubleClick = [this](int row) { OpenRow(row); };
  list_.onKey = [this](const KeyEvent& key) { return TakeListKey(key); };

  for (Control* control : std::initializer_list<Control*>{&places_, &wayLabel_, &wayList_, &up_, &newFolder_,
                                                          &list_, &notice_}) {
    control->SetWindow(&window);
  }
}

void FolderBrowser::SetBounds(const LongRect& places, const LongRect& folderRow, const LongRect& list) {
  places_.SetBounds(places);
  LongRect row = folderRow;
  wayLabel_.SetBounds(TakeLeft(row, WidthOf(wayLabel_)));
  if (newFolder_.IsShown()) newFolder_.SetBounds(TakeRight(row, WidthOf(newFolder_)));
  up_.SetBounds(TakeRight(row, WidthOf(up_)));
  wayList_.SetBounds(row);

  list_.SetBounds(list);
  const int middle = list.top + (list.Height() - look::kRowHeight) / 2;
  notice_.SetBounds({middle, list.left + look::kGap, middle + look::kRowHeight, list.right - look::kGap});
}

void FolderBrowser::Enter(const fs::path& folder) {
  folder_ = Tidy(folder);
  ShowWayToFolder();
  Refresh();
}

void FolderBrowser::Refresh() {
  auto listing = ListFolderForChooser(folder_, filter_);
  notice_.SetText(listing ? request_.texts.emptyFolder : request_.texts.unreadableFolder);
  entries_ = std::move(listing).value_or(std::vector<FolderEntry>());
  notice_.SetShown(entries_.empty());

  std::vector<ListBox::IconRow> rows;
  for (const FolderEntry& entry : entries_) {
    rows.push_back({ShownName(entry.name), entry.isFolder ? &request_.folderIcon : &request_.fileIcon});
  }
  list_.SetRows(rows);
  onSelect();
}

void FolderBrowser::ShowWayToFolder() {
  way_ = {folder_};
  while (way_.back().has_relative_path()) way_.push_back(way_.back().parent_path());

  const auto& places = request_.places;
  places_.ClearSelection();
  std::vector<DropDownList::Item> items;
  for (const fs::path& folder : way_) {
    const auto place = std::ranges::find(places, folder, &ChooserPlace::folder);
    const bool isPlace = place != places.end();
    items.push_back({isPlace ? place->name : ShownName(folder.has_filename() ? folder.filename() : folder)});
    if (isPlace && folder == folder_) places_.SetSelected(static_cast<int>(place - places.begin()), true);
  }
  wayList_.SetItems(items);
  wayList_.Choose(0);
  wayList_.SetToolTip(ShownName(folder_));
  up_.SetEnabled(way_.size() > 1);
}

std::vector<FolderEntry> FolderBrowser::Selection() const {
  std::vector<FolderEntry> selection;
  for (const int row : list_.SelectedRows()) selection.push_back(entries_.at(row));
  return selection;
}

void FolderBrowser::FocusList() {
  list_.TakeFocus();
  if (!list_.SelectedRows().empty()) return;
  list_.SetSelected(0, true);
  onSelect();
}

void FolderBrowser::EnterChosenPlace() {
  const std::vector<int> rows = places_.SelectedRows();
  if (!rows.empty()) Enter(request_.places.at(rows.front()).folder);
}

void FolderBrowser::OpenRow(int row) {
  const FolderEntry& entry = entries_.at(row);
  if (entry.isFolder) return Enter(folder_ / entry.name);
  onOpenFiles();
}

void FolderBrowser::GoUp() {
  if (way_.size() > 1) Enter(way_[1]);
}

void FolderBrowser::MakeFolder() {
  if (const auto made = request_.makeFolder(folder_)) Enter(*made);
}

bool FolderBrowser::TakeListKey(const KeyEvent& key) {
  if (key.key == Key::kBackspace) {
    GoUp();
    return true;
  }
  const std::vector<int> rows = list_.SelectedRows();
  if ((key.key != Key::kReturn && key.key != Key::kEnter) || rows.size() != 1) return false;
  if (key.action == KeyEvent::Action::kDown) OpenRow(rows.front());
  return true;
}

}  // namespace platform
