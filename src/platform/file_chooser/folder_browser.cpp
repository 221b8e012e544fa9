/*
 * Shows one folder, the way up from it and a list of places, and moves between them. All moves go
 * through Enter(), which sets folder_, shows the way and has ReadFolder() list the folder. The
 * listing comes back through answer_, at once or later, and ShowEntries() filters it into
 * entries_, whose indexes are the row numbers of the list. It then calls onSelect, which the owner
 * must have set before the first Enter(). If the request has pictures, the list consists of tiles,
 * and pictures are asked for only near what is in sight.
 */
#include "platform/file_chooser/folder_browser.h"

#include <algorithm>
#include <utility>

#include "core/run_detached.h"
#include "platform/file_chooser/parts.h"
#include "platform/window.h"

namespace platform {
namespace {

namespace fs = std::filesystem;
using namespace chooser;

constexpr int kLeastWidthOfWay = 120;  // the list that names the folder

// Without "." and "..", and without a final slash.
fs::path Tidy(const fs::path& folder) {
  // "/a/b/" has no file name after its last slash, so its parent "/a/b" is taken. The root is its
  // own parent and stays "/".
  const fs::path normal = folder.lexically_normal();
  return normal.has_filename() ? normal : normal.parent_path();
}

bool IsReturn(const KeyEvent& key) {
  return key.key == Key::kReturn || key.key == Key::kEnter;
}

}  // namespace

FolderBrowser::FolderBrowser(Window& window, const ChooserRequest& request, FileFilter filter)
    : window_(window),
      request_(request),
      filter_(std::move(filter)),
      answer_([this](FolderListing listing) {
        listing_ = std::move(listing);
        Refresh();
      }),
      up_(request.texts.up),
      newFolder_(request.texts.newFolder) {
  const auto selection =
      request.mode == ChooserMode::kOpenSeveral ? ListBox::Selection::kExtended : ListBox::Selection::kSingle;
  if (request.pictures) {
    auto tiles = std::make_unique<TileList>(selection, look::kThumbnailSide);
    tiles->onScroll = [this] { ShowPictures(); };
    // Points into list_, which owns the tiles. It stays null for a plain list, and that is how
    // other methods tell the two apart.
    tiles_ = tiles.get();
    list_ = std::move(tiles);
    picturesChanged_ =
        request.pictures->changed.Connect([this](const fs::path& file) { PictureChanged(file); });
  } else {
    list_ = std::make_unique<ListBox>(selection);
  }

  std::vector<ListBox::IconRow> rows;
  // The rows point at icons inside the request, which must not move while they are shown.
  for (const ChooserPlace& place : request.places) rows.push_back({place.name, &place.icon});
  places_.SetRows(rows);
  places_.SetHeading(request.texts.places);
  wayLabel_.SetCaption(request.texts.folder);
  newFolder_.SetShown(request.makeFolder != nullptr);
  const DropDownList::Item orders[] = {{request.texts.byName}, {request.texts.newestFirst}};
  order_.SetItems(orders);
  order_.Choose(static_cast<int>(request.order));
  order_.SetHeading(request.texts.order);
  list_->SetHeading(request.texts.files);
  notice_.SetAlignment(Alignment::kCenter);
  notice_.SetColor(look::kSoft);

  places_.onSelect = [this] { EnterChosenPlace(); };
  places_.onKey = [this](const KeyEvent& key) { return TakePlacesKey(key); };
  wayList_.onChoose = [this] { Enter(way_.at(wayList_.Chosen().value_or(0))); };
  up_.onClick = [this] { GoUp(); };
  newFolder_.onClick = [this] { MakeFolder(); };
  order_.onChoose = [this] { ReadFolder(); };
  list_->onSelect = [this] { onSelect(); };
  list_->onDoubleClick = [this](int row) { OpenRow(row); };
  list_->onKey = [this](const KeyEvent& key) { return TakeListKey(key); };

  for (Control* control : std::initializer_list<Control*>{&places_, &wayLabel_, &wayList_, &up_, &newFolder_,
                                                          &order_, list_.get(), &notice_}) {
    control->SetWindow(&window);
  }
}

FolderBrowser::~FolderBrowser() {
  // Asks for no files at all, so that no pictures remain wanted on behalf of a browser that is
  // gone.
  if (tiles_) request_.pictures->Ask(this, {}, 0);
}

void FolderBrowser::SetBounds(const LongRect& places, const LongRect& folderRow, const LongRect& list) {
  places_.SetBounds(places);
  LongRect row = folderRow;
  wayLabel_.SetBounds(TakeLeft(row, WidthOf(wayLabel_)));
  const int orderWidth = WidthOfItems({request_.texts.byName, request_.texts.newestFirst});
  const int buttonsWidth = WidthOf(up_) + (newFolder_.IsShown() ? WidthOf(newFolder_) : 0);
  // The order is offered only for tiles, and only if the way keeps more than 120. With 500 in the
  // row, 200 for buttons and 150 for the order, 150 remain and it is shown; with 460, 110 remain
  // and it is not. Order() still goes by its choice while it is hidden.
  order_.SetShown(tiles_ && row.Width() - buttonsWidth - orderWidth > kLeastWidthOfWay);
  if (order_.IsShown()) order_.SetBounds(TakeRight(row, orderWidth));
  if (newFolder_.IsShown()) newFolder_.SetBounds(TakeRight(row, WidthOf(newFolder_)));
  up_.SetBounds(TakeRight(row, WidthOf(up_)));
  wayList_.SetBounds(row);

  list_->SetBounds(list);
  const int middle = list.top + (list.Height() - look::kRowHeight) / 2;
  notice_.SetBounds({middle, list.left + look::kGap, middle + look::kRowHeight, list.right - look::kGap});
}

void FolderBrowser::Enter(const fs::path& folder) {
  // Copied first, because callers pass elements of way_, which ShowWayToFolder() replaces. The
  // parameter must not be used after this line.
  folder_ = Tidy(folder);
  // ShowEntries() selects again by name, so without this a file of the same name in the new folder
  // would be selected.
  list_->ClearSelection();
  ShowWayToFolder();
  ReadFolder();
}

FolderOrder FolderBrowser::Order() const {
  // Relies on the items standing in the order of the enumerators.
  return static_cast<FolderOrder>(order_.Chosen().value_or(0));
}

void FolderBrowser::ReadFolder() {
  // Folder and order are captured by value, since the user may move on before the disk answers. A
  // newer reading replaces the older answer.
  const bool isThere = answer_.Take(
      RunDetached([folder = folder_, order = Order()] { return ListFolderForChooser(folder, order); }));
  if (isThere) return;
  // An empty listing and not a missing one, which would mean that the folder can't be read. The
  // rows of the former folder go away while the wait lasts.
  listing_.emplace();
  ShowEntries(request_.texts.silentFolder);
}

void FolderBrowser::Refresh() {
  if (IsWaiting()) return;
  ShowEntries(listing_ ? request_.texts.emptyFolder : request_.texts.unreadableFolder);
}

void FolderBrowser::ShowEntries(const std::string& noticeIfNone) {
  // Gathered before entries_ is replaced, as Selection() looks its rows up there. Names are kept
  // and not row numbers, because a new filter or order moves the rows.
  std::set<fs::path> selected;
  for (const FolderEntry& entry : Selection()) selected.insert(entry.name);
  entries_ = listing_.value_or(std::vector<FolderEntry>());
  // Folders pass whatever the type, or the user could not get into them.
  std::erase_if(entries_, [&](auto& entry) { return !entry.isFolder && !filter_(folder_ / entry.name); });
  notice_.SetText(noticeIfNone);
  notice_.SetShown(entries_.empty());
  newFolder_.SetEnabled(!IsWaiting());

  std::vector<ListBox::IconRow> rows;
  for (const FolderEntry& entry : entries_) {
    rows.push_back({ShownName(entry.name), entry.isFolder ? &request_.folderIcon : &request_.fileIcon});
  }
  list_->SetRows(rows);
  for (int row = 0; const FolderEntry& entry : entries_) {
    if (selected.contains(entry.name)) list_->SetSelected(row, true);
    ++row;
  }
  // The old range counts rows that have been replaced. Left as it was, ShowPictures() would clear
  // pictures by outdated and perhaps too high numbers.
  picturedRows_ = {};
  ShowPictures();
  onSelect();
}

int FolderBrowser::PictureSide() const {
  return window_.Content().ToDevice(look::kThumbnailSide);
}

// Of what is in sight, and as much again below it. All others are let go.
void FolderBrowser::ShowPictures() {
  if (!tiles_) return;
  const auto [first, end] = tiles_->RowsInSight();
  // With rows 10 to 19 in sight, end is 20 and the range runs to 20 + 20 - 10 = 30, or to the last
  // row if that comes sooner.
  const TileList::RowRange wanted{first, std::min(end + end - first, list_->Count())};
  for (int row = picturedRows_.first; row < picturedRows_.end; ++row) {
    if (row < wanted.first || row >= wanted.end) tiles_->SetPicture(row, {});
  }
  picturedRows_ = wanted;

  std::vector<fs::path> files;
  for (int row = wanted.first; row < wanted.end; ++row) {
    if (entries_[row].isFolder) continue;
    files.push_back(folder_ / entries_[row].name);
    ShowPicture(row);
  }
  request_.pictures->Ask(this, files, PictureSide());
}

// Does nothing if no picture is there yet; PictureChanged() comes back here for the row once there
// is one.
void FolderBrowser::ShowPicture(int row) {
  const auto preview = request_.pictures->Find(folder_ / entries_[row].name, PictureSide());
  if (preview) tiles_->SetPicture(row, preview->picture);
}

void FolderBrowser::PictureChanged(const fs::path& file) {
  // An empty path names no single file, so all rows near sight are looked at again.
  if (file.empty()) return ShowPictures();
  for (int row = picturedRows_.first; row < picturedRows_.end; ++row) {
    if (folder_ / entries_[row].name == file) return ShowPicture(row);
  }
}

void FolderBrowser::ShowWayToFolder() {
  // Goes from the folder up to the root: "/a/b" gives "/a/b", "/a" and "/". So index 0 is the open
  // folder and index 1, if there is one, its parent.
  way_ = {folder_};
  while (way_.back().has_relative_path()) way_.push_back(way_.back().parent_path());

  const auto& places = request_.places;
  places_.ClearSelection();
  std::vector<DropDownList::Item> items;
  for (const fs::path& folder : way_) {
    const auto place = std::ranges::find(places, folder, &ChooserPlace::folder);
    const bool isPlace = place != places.end();
    // The root has no file name and is shown as a whole. A folder that is also a place goes by the
    // name of the place.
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
  for (const int row : list_->SelectedRows()) selection.push_back(entries_.at(row));
  return selection;
}

void FolderBrowser::FocusList() {
  list_->TakeFocus();
  if (list_->SelectedRows().empty()) SelectRow(list_->CurrentRow().value_or(0));
}

void FolderBrowser::SelectRow(int row) {
  list_->SetSelected(row, true);
  // Tells the owner of a selection that was made by code and not by a click.
  onSelect();
}

void FolderBrowser::EnterChosenPlace() {
  const std::vector<int> rows = places_.SelectedRows();
  if (!rows.empty()) Enter(request_.places.at(rows.front()).folder);
}

void FolderBrowser::OpenRow(int row) {
  const FolderEntry& entry = entries_.at(row);
  // The path is put together before Enter() replaces the entries, to which entry refers.
  if (entry.isFolder) return Enter(folder_ / entry.name);
  onOpenFiles();
}

void FolderBrowser::GoUp() {
  if (way_.size() > 1) Enter(way_[1]);
}

void FolderBrowser::MakeFolder() {
  if (const auto made = request_.makeFolder(folder_)) Enter(*made);
}

// Return enters the place that is marked; where one is already, it belongs to the dialog.
bool FolderBrowser::TakePlacesKey(const KeyEvent& key) {
  const std::optional<int> place = places_.CurrentRow();
  if (!IsReturn(key) || !place || request_.places.at(*place).folder == folder_) return false;
  if (key.action == KeyEvent::Action::kDown) Enter(request_.places.at(*place).folder);
  return true;
}

bool FolderBrowser::TakeListKey(const KeyEvent& key) {
  if (key.key == Key::kBackspace) {
    GoUp();
    return true;
  }
  const std::vector<int> rows = list_->SelectedRows();
  // With nothing selected, Return means the current row. With several rows selected it is left to
  // the dialog.
  const std::optional<int> row = rows.empty() ? list_->CurrentRow() : rows.front();
  if (!IsReturn(key) || !row || rows.size() > 1) return false;
  // Only the press opens the row, but the key's other actions are kept from the dialog as well.
  if (key.action != KeyEvent::Action::kDown) return true;
  // The owner learns of files through onSelect, so the row must be selected before OpenRow() asks
  // for it to be opened.
  if (rows.empty()) SelectRow(*row);
  OpenRow(*row);
  return true;
}

}  // namespace platform
