// How TQLFileThumbListView lays out and draws its cells.

#include "product/galleries/thumbnails/thumb_list_view.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "codes/product/galleries.h"
#include "document/image/thumbnail.h"
#include "document/thumbnails/thumbnail_library.h"
#include "exchange/transfer/drops.h"
#include "foundation/resources/resources.h"
#include "framework/features/features.h"
#include "framework/palettes/palette_drawing.h"
#include "framework/views/scroller.h"
#include "framework/windows/window.h"
#include "graphics/drawing/drawing.h"
#include "graphics/drawing/pictures.h"
#include "graphics/drawing/smooth_shapes.h"
#include "graphics/text/text.h"
#include "platform/transfer/drag_and_drop.h"

namespace look = platform::look;

namespace {

constexpr int32_t kListMargin = 4;
constexpr int32_t kCellPadding = 8;

// Of an odd spare width the extra unit falls to the right, and of an odd height to the bottom.
LongRect CenteredInRoom(LongPoint size, const LongRect& room) {
  const LongPoint spare = room.Size() - size;
  return LongRect::At(room.TopLeft() + LongPoint{spare.v / 2, spare.h / 2}, size);
}

// Takes the text by value because it is shortened in place to fit the line.
void DrawSmallCentered(GraphicsPort& port, std::string text, const LongRect& line, look::Color color) {
  SetPortTextStyle(port, {.font = kSmallFont, .color = ToRGB16Color(color)});
  TruncateTextToWidth(port, text, line.Width());
  DrawTextInBox(port, text, line, Justification::kCenter);
}

// Null while it is being made.
void DrawFileThumbnail(GraphicsPort& port, const FileThumbnail* thumbnail, const LongRect& room) {
  // There are three cases: a picture is drawn with a thin frame, a null thumbnail gives a plain
  // field, and one without a picture gets an icon and a text.
  if (thumbnail && !thumbnail->picture.IsEmpty()) {
    const platform::Image& picture = thumbnail->picture;
    // The picture's own size in logical units is a second limit beside the room, so that a small
    // one isn't enlarged.
    const LongPoint largest = port.Grid().ToLogical(picture.Bounds()).Size();
    const LongPoint size =
        ThumbnailSizeFor(picture.Size(), room.Pin(room.TopLeft() + largest) - room.TopLeft());
    const LongRect box = CenteredInRoom(size, room);
    // One unit larger than the picture on each side; the picture then covers all but the rim.
    FillRectSolid(port, box.InsetByPoint({-1, -1}), ToRGB16Color(look::kLine));
    return DrawPicture(port, picture, box);
  }
  // Narrower at the sides only: a room 96 high loses 12 on the left and on the right.
  const LongRect box = room.InsetByPoint({room.Height() / 8, 0});
  FillRoundedRect(port, box, look::kFieldCorner, ToRGB16Color(look::kFace));
  if (!thumbnail) return;
  const LongRect line = {box.bottom - look::kRowHeight, box.left, box.bottom, box.right};
  // A version means that the file was there but gave no picture; without one it is shown as
  // missing.
  DrawSmallIcon(port, thumbnail->version ? kIconNoThumbnail : kIconMissingFile,
                {box.top + look::kGap, box.left, line.top, box.right}, look::kOff);
  DrawSmallCentered(port, GetIndexedString(thumbnail->version ? kTextNoThumbnail : kTextMissingFile), line,
                    look::kSoft);
}

}  // namespace

// onOpen and onDrop start with a usable default and are called without a check, so a caller may
// replace them but must not empty them.
TQLFileThumbListView::TQLFileThumbListView(ViewRecord& record)
    : TView(record),
      onOpen([](const ThumbEntry& entry) {
        GetFeatures().Shared<DropSignals>().filesDropped.Emit({&entry.file, 1});
      }),
      onDrop([](const ThumbEntry& entry, LongPoint screenPoint) {
        TakeDrop({screenPoint, {entry.file}});
      }),
      pictureChanged_(
          ThumbnailLibrary().changed.Connect(std::bind_front(&TQLFileThumbListView::PictureChanged, this))),
      inputFilter_(std::bind_front(&TQLFileThumbListView::LookAtInput, this)) {}

void TQLFileThumbListView::DoPostCreate() {
  TView::DoPostCreate();
  LayOutAgain();
}

void TQLFileThumbListView::SetEntries(std::vector<ThumbEntry> entries) {
  // Kept by value before the entries are replaced, since an index means nothing in the new list.
  const std::optional<ThumbEntry> selected = GetSelectedEntry();
  entries_ = std::move(entries);
  selection_.reset();
  if (selected) {
    // Only the path is compared, so a new name or picture doesn't lose the selection. If the file
    // moved from index 1 to 4, selection_ becomes 4 without a signal.
    const auto found = std::ranges::find(entries_, selected->file, &ThumbEntry::file);
    if (found != entries_.end()) selection_ = static_cast<int>(found - entries_.begin());
  }
  ThumbnailLibrary().Doubt();
  LayOutAgain();
  // Sent only if the selected file is gone, and last, so that listeners find the new entries laid
  // out.
  if (selected && !selection_) selectionChanged.Emit();
}

void TQLFileThumbListView::SetEmptyText(std::string text) {
  emptyText_ = std::move(text);
  InvalidateAll();
}

void TQLFileThumbListView::SetThumbnailSide(int32_t side) {
  side_ = side;
  LayOutAgain();
}

void TQLFileThumbListView::LayOutAgain() {
  // A step down is a third of a cell: 40 for a cell 120 high. It depends on side_, so it is set
  // again with each layout.
  if (TScroller* scroller = GetScroller()) scroller->SetScrollUnits({GetCellSize().v / 3, GetCellSize().h});
  // The frame's height follows from the number of entries and the cell size, so it must be
  // computed anew when either changes.
  AdjustFrame();
  InvalidateAll();
}

std::optional<ThumbEntry> TQLFileThumbListView::GetSelectedEntry() const {
  return selection_ ? std::optional(entries_.at(*selection_)) : std::nullopt;
}

void TQLFileThumbListView::Select(std::optional<int> index) {
  // Comes before the test for a change, so that selecting the same entry again still scrolls to
  // it.
  if (index) RevealRect(GetCellRect(*index), GetCellSize());
  if (index == selection_) return;
  // CurrentIndex reads selection_, so the call before the change covers the old cell and the one
  // after it the new. Without a selection that is cell 0, which may have the ring.
  Invalidate(GetCellRect(CurrentIndex()));
  selection_ = index;
  Invalidate(GetCellRect(CurrentIndex()));
  selectionChanged.Emit();
}

LongPoint TQLFileThumbListView::GetCellSize() const {
  // Height comes first, with room for the line of the name. A side of 100 makes a cell 116 wide.
  return {side_ + 2 * kCellPadding + look::kSmallLineHeight, side_ + 2 * kCellPadding};
}

LongPoint TQLFileThumbListView::SizeForCells(LongPoint cells) const {
  return {cells.v * GetCellSize().v + 2 * kListMargin, cells.h * GetCellSize().h + 2 * kListMargin};
}

int TQLFileThumbListView::ColumnsIn(int32_t width) const {
  // With cells 116 wide, a width of 400 gives 392 / 116 = 3 columns. At least 1 is kept, as others
  // divide by this.
  return std::max((width - 2 * kListMargin) / GetCellSize().h, 1);
}

LongRect TQLFileThumbListView::ComputeFrameFromDeterminers(LongRect frame) const {
  // The view sizes itself only if it lies directly in its scroller.
  if (!GetScroller() || GetScroller() != SuperView()) return TView::ComputeFrameFromDeterminers(frame);
  const LongPoint room = SuperView()->Size();
  const int columns = ColumnsIn(room.h);
  // Rounds up: 10 entries in 4 columns give 13 / 4 = 3 rows.
  const int rows = (static_cast<int>(entries_.size()) + columns - 1) / columns;
  // At least as high as the scroller, so a short or empty list still fills it.
  return LongRect::OfSize({std::max(SizeForCells({rows, columns}).v, room.v), room.h});
}

// The columns share the width that is left over.
LongRect TQLFileThumbListView::GetCellRect(int index) const {
  const int columns = GetColumns();
  // With a width of 400 and 3 columns each cell is 392 / 3 = 130 wide instead of 116; the 2 units
  // left over stay at the right.
  const LongPoint size = {GetCellSize().v, std::max((Size().h - 2 * kListMargin) / columns, 1)};
  // Fills row by row: index 7 in 3 columns is in row 2, column 1. The division must come before
  // the multiplication.
  return LongRect::At({kListMargin + index / columns * size.v, kListMargin + index % columns * size.h}, size);
}

LongRect TQLFileThumbListView::PictureRoom(int index) const {
  const LongRect cell = GetCellRect(index);
  // Centered across the cell: a side of 100 in a width of 130 starts 15 from the left.
  return LongRect::At({cell.top + kCellPadding, cell.left + (cell.Width() - side_) / 2}, {side_, side_});
}

// Gives whole rows, with the end not included, and ignores left and right. For cells 130 high in 3
// columns, an area from 200 to 300 touches rows 1 and 2, which is 3 up to 9.
TQLFileThumbListView::IndexRange TQLFileThumbListView::CellsIn(const LongRect& area) const {
  const auto firstOfRow = [&](int row) {
    // The last row may be short and the area may reach beyond it, so the indexes stop at the
    // number of entries.
    return std::clamp(row * GetColumns(), 0, static_cast<int>(entries_.size()));
  };
  const int32_t height = GetCellSize().v;
  return {firstOfRow((area.top - kListMargin) / height),
          firstOfRow((area.bottom - kListMargin + height - 1) / height)};
}

std::optional<int> TQLFileThumbListView::HitTest(LongPoint point) const {
  // An area of one unit narrows the search to a single row. A point in the margins or after the
  // last entry finds nothing.
  for (auto [index, end] = CellsIn(LongRect::At(point, {1, 1})); index < end; ++index) {
    if (GetCellRect(index).ContainsPoint(point)) return index;
  }
  return std::nullopt;
}

int32_t TQLFileThumbListView::DeviceSide() const {
  // Pictures are asked for in device units; outside a window there is no grid to convert with.
  return GetWindow() ? GetWindow()->Port().Grid().ToDevice(side_) : side_;
}

const FileThumbnail* TQLFileThumbListView::ThumbnailOf(int index) const {
  return ThumbnailLibrary().Find(entries_[index].PictureFile(), DeviceSide());
}

int TQLFileThumbListView::CountAwaitedPictures() const {
  int count = 0;
  // Only a null thumbnail is awaited. One without a picture is finished, so a missing file doesn't
  // count.
  for (auto [index, end] = CellsIn(GetVisibleRect()); index < end; ++index) count += !ThumbnailOf(index);
  return count;
}

// What is in sight, then as much again below it.
void TQLFileThumbListView::AskForPictures() {
  LongRect wanted = GetVisibleRect();
  // Doubles the height downwards: 300 in sight makes 600. Since indexes run from top to bottom,
  // the files in sight come first in the request.
  wanted.bottom += wanted.Height();
  std::vector<std::filesystem::path> files;
  for (auto [index, end] = CellsIn(wanted); index < end; ++index)
    files.push_back(entries_[index].PictureFile());
  ThumbnailLibrary().Ask(this, files, DeviceSide());
}

void TQLFileThumbListView::PictureChanged(const std::filesystem::path& file) {
  // An empty path names no single file, so everything is drawn again.
  if (file.empty()) return InvalidateAll();
  for (auto [index, end] = CellsIn(GetVisibleRect()); index < end; ++index) {
    // Doesn't stop at the first match, because several entries may share one picture file.
    if (entries_[index].PictureFile().native() == file.native()) Invalidate(GetCellRect(index));
  }
}

void TQLFileThumbListView::Draw(GraphicsPort& port, const LongRect& area) {
  // Asking at each drawing keeps the request in step with scrolling. It covers the whole visible
  // part, even if area is small.
  AskForPictures();
  FillRectSolid(port, area, ToRGB16Color(look::kField));
  for (auto [index, end] = CellsIn(area); index < end; ++index) {
    // CellsIn gives whole rows, so cells beside the area are left out here.
    if (GetCellRect(index).Overlaps(area)) DrawCell(port, index);
  }
  if (!entries_.empty()) return;
  SetPortTextStyle(port, {.color = ToRGB16Color(look::kSoft)});
  const LongRect room = GetExtent().InsetByPoint({look::kGap, look::kGroupGap});
  // The height of the text depends on the width it may wrap in, so it is measured before it is
  // centered.
  const LongPoint size = {MeasureTextBox(port, emptyText_, room.Width()), room.Width()};
  DrawTextInBox(port, emptyText_, CenteredInRoom(size, room), Justification::kCenter);
}

void TQLFileThumbListView::DrawCell(GraphicsPort& port, int index) const {
  const LongRect cell = GetCellRect(index).InsetByPoint({1, 1});
  const look::Color ground = index == selection_ ? look::kTint : look::kField;
  // The ring is a filled shape that the ground, one unit smaller all round, then covers but for
  // its rim. So it must be drawn first.
  if (hasKeys_ && index == CurrentIndex())
    FillRoundedRect(port, cell, look::kButtonCorner + 1, ToRGB16Color(look::kAccent));
  FillRoundedRect(port, cell.InsetByPoint({1, 1}), look::kButtonCorner, ToRGB16Color(ground));
  const LongRect room = PictureRoom(index);
  DrawFileThumbnail(port, ThumbnailOf(index), room);
  // The name starts 4 below the picture, and the cell's height leaves another 4 under the line.
  const int32_t top = room.bottom + kCellPadding / 2;
  DrawSmallCentered(port, entries_[index].name,
                    {top, cell.left + kListMargin, top + look::kSmallLineHeight, cell.right - kListMargin},
                    look::kText);
}

// Describes what Draw shows: the cells in sight with the same texts, or the empty text alone.
void TQLFileThumbListView::DescribeParts(std::vector<platform::NamedPart>& parts) const {
  using Role = platform::NamedPart::Role;
  if (entries_.empty()) parts.push_back({emptyText_, Role::kText, GetExtent(), true, false, {}});
  for (auto [index, end] = CellsIn(GetVisibleRect()); index < end; ++index) {
    const FileThumbnail* thumbnail = ThumbnailOf(index);
    std::string state;
    // The state stays empty while the picture is still being made, as well as when there is one.
    if (thumbnail && thumbnail->picture.IsEmpty())
      state = GetIndexedString(thumbnail->version ? kTextNoThumbnail : kTextMissingFile);
    parts.push_back(
        {entries_[index].name, Role::kListItem, GetCellRect(index), true, index == selection_, state});
  }
}
