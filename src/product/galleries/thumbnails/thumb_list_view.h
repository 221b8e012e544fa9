#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "core/signal.h"
#include "document/thumbnails/file_thumbnail.h"
#include "framework/views/view.h"
#include "platform/event_loop.h"
#include "platform/look.h"
#include "product/galleries/thumbnails/thumb_entry.h"

// Files as thumbnails with their names, in as many columns as its scroller has room for. The pictures come
// from the ThumbnailLibrary, those in sight first. Indexes count from 0.
//
// After a click, or when the user has asked for it, it has the arrow keys, Return and Delete, until another
// key is pressed or the user clicks elsewhere. An entry can be dragged onto a photo, beside the photos, and
// to other programs.
class TQLFileThumbListView : public TView {
public:
  static constexpr int32_t kUsualThumbnailSide = platform::look::kThumbnailSide;

  explicit TQLFileThumbListView(ViewRecord& record);

  const std::vector<ThumbEntry>& Entries() const { return entries_; }
  // The file that was selected stays so, if it is among them.
  void SetEntries(std::vector<ThumbEntry> entries);
  // Shown while there are no entries.
  void SetEmptyText(std::string text);
  void SetThumbnailSide(int32_t side);

  std::optional<int> GetSelection() const { return selection_; }
  std::optional<ThumbEntry> GetSelectedEntry() const;
  // Also brings it into sight.
  void Select(std::optional<int> index);
  void ClearSelection() { Select(std::nullopt); }
  void TakeKeys() { SetHasKeys(true); }
  bool HasKeys() const { return hasKeys_; }

  LongPoint GetCellSize() const;
  // Of a view that shows so many rows and columns.
  LongPoint SizeForCells(LongPoint cells) const;
  int GetColumns() const { return ColumnsIn(Size().h); }
  LongRect GetCellRect(int index) const;
  std::optional<int> HitTest(LongPoint point) const;
  // Of the cells in sight: how many still wait for their picture.
  int CountAwaitedPictures() const;

  Signal<> selectionChanged;
  // A double click or Return. At first it opens the file as a photo.
  std::function<void(const ThumbEntry&)> onOpen;
  // Let go over a photo or the bare work area. At first it is taken like a file from another program.
  std::function<void(const ThumbEntry&, LongPoint screenPoint)> onDrop;
  // Delete or Backspace, with a selection. It may stay empty.
  std::function<void()> onDelete;

  void DoPostCreate() override;
  void SetCursor(LongPoint point) override;

protected:
  void Draw(GraphicsPort& port, const LongRect& area) override;
  void DescribeParts(std::vector<platform::NamedPart>& parts) const override;
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override;
  LongRect ComputeFrameFromDeterminers(LongRect frame) const override;

private:
  struct IndexRange {
    int first;
    int end;
  };

  int ColumnsIn(int32_t width) const;
  IndexRange CellsIn(const LongRect& area) const;
  LongRect PictureRoom(int index) const;
  int32_t DeviceSide() const;
  const FileThumbnail* ThumbnailOf(int index) const;
  void LayOutAgain();
  void AskForPictures();
  void PictureChanged(const std::filesystem::path& file);
  void DrawCell(GraphicsPort& port, int index) const;

  void TrackPress(int index, const platform::MouseEvent& press);
  std::optional<LongPoint> TrackDrag(int index, const platform::MouseEvent& press);
  void OpenSelection();
  void SetHasKeys(bool hasKeys);
  // The one with a ring while it has the keys. It need not be selected yet.
  int CurrentIndex() const { return selection_.value_or(0); }
  platform::Verdict LookAtInput(const platform::InputEvent& event, const platform::InputTarget& target);
  bool TakeKey(platform::Key key);

  std::vector<ThumbEntry> entries_;
  std::string emptyText_;
  int32_t side_ = kUsualThumbnailSide;
  std::optional<int> selection_;
  bool hasKeys_ = false;
  Connection pictureChanged_;
  platform::InputFilter inputFilter_;
};
