/*
 * Offers to put a saved file into an album: a tick, a list of albums, a button to make one and a
 * name for the entry. The tick decides what is enabled and shown and how high the pane is, so its
 * changes go through ShowState() and then onResize, after which the owner can ask for Height() and
 * call SetBounds(). Entry() reads the outcome from the controls.
 */
#include "platform/file_chooser/album_pane.h"

#include <algorithm>

#include "platform/file_chooser/parts.h"
#include "platform/window.h"

namespace platform {

using namespace chooser;

namespace {

constexpr int kLongestAlbumEntry = 63;

}  // namespace

// The names are copied because MakeAlbum() adds to them. onResize is not called from here, since
// the owner can set it only afterwards.
AlbumPane::AlbumPane(Window& window, const ChooserRequest& request)
    : request_(*request.albums),
      albums_(request_.names),
      wanted_(request_.caption),
      make_(request_.makeCaption) {
  nameLabel_.SetCaption(request_.nameCaption);
  nameLabel_.SetAlignment(Alignment::kRight);
  name_.SetMaxLength(kLongestAlbumEntry);
  wanted_.SetChecked(request_.checked);
  ShowAlbums(request_.chosen);

  wanted_.onClick = [this] {
    ShowState();
    onResize();
  };
  make_.onClick = [this] { MakeAlbum(); };
  // Never reset, so from the first edit on FollowName() leaves the field alone.
  name_.onEdit = [this] { hasOwnName_ = true; };
  for (Control* control : std::initializer_list<Control*>{&wanted_, &list_, &make_, &nameLabel_, &name_})
    control->SetWindow(&window);
  ShowState();
}

int AlbumPane::Height() const {
  return look::kButtonHeight + (wanted_.IsChecked() ? look::kGap + look::kFieldHeight : 0);
}

void AlbumPane::SetBounds(LongRect bounds) {
  LongRect row = TakeTop(bounds, look::kButtonHeight);
  // The label below gets the same width, so the list and the name field start at the same left
  // edge.
  const int captionWidth = WidthOf(wanted_);
  wanted_.SetBounds(TakeLeft(row, captionWidth));
  make_.SetBounds(TakeRight(row, WidthOf(make_)));
  list_.SetBounds(row);

  nameLabel_.SetBounds(TakeLeft(bounds, captionWidth));
  name_.SetBounds(bounds);
}

void AlbumPane::TypeChanged(size_t type) {
  const int before = Height();
  wanted_.SetEnabled(request_.takesType(type));
  // The tick does not come back by itself when a later type allows albums again.
  if (!wanted_.IsEnabled()) wanted_.SetChecked(false);
  ShowState();
  if (Height() != before) onResize();
}

void AlbumPane::FollowName(const std::string& fileName) {
  if (!hasOwnName_) name_.SetText(ShownName(std::filesystem::path(fileName).stem()));
}

std::optional<AlbumEntry> AlbumPane::Entry() const {
  const std::optional<int> album = list_.Chosen();
  if (!wanted_.IsChecked() || !album) return std::nullopt;
  return AlbumEntry{albums_.at(*album), name_.Text()};
}

void AlbumPane::ShowAlbums(const std::string& chosen) {
  std::vector<DropDownList::Item> items;
  for (const std::string& album : albums_) items.push_back({ShownName(album)});
  list_.SetItems(items);
  const auto place = std::ranges::find(albums_, chosen);
  // An album that is not in the list gives way to the first one.
  list_.Choose(place == albums_.end() ? 0 : static_cast<int>(place - albums_.begin()));
}

void AlbumPane::ShowState() {
  const bool isWanted = wanted_.IsChecked();
  for (Control* control : std::initializer_list<Control*>{&list_, &make_}) control->SetEnabled(isWanted);
  for (Control* control : std::initializer_list<Control*>{&nameLabel_, &name_}) control->SetShown(isWanted);
}

void AlbumPane::MakeAlbum() {
  const std::optional<std::string> made = request_.make();
  if (!made) return;
  albums_.push_back(*made);
  ShowAlbums(*made);
}

}  // namespace platform
