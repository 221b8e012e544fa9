#pragma once

#include <functional>
#include <map>
#include <utility>
#include <vector>

#include "core/signal.h"
#include "document/image/thumbnail.h"
#include "framework/controls/control_host.h"
#include "framework/palettes/palette_panel.h"
#include "framework/palettes/row_list_view.h"
#include "framework/palettes/thumbnail_size.h"
#include "platform/controls/buttons.h"

class Features;
class TImageView;

// One of the features' shared objects.
struct PhotoListHooks {
  // While a guided activity has the photo, the lists only show it; their buttons and the layers' commands are
  // greyed.
  std::function<bool()> isActivityCurrent = [] { return false; };
};

// Rows about the active photo. It follows that, and makes the rows' thumbnails in idle time. With the
// keyboard, the arrows click the next row, the space bar its eye, and Enter does what a double click does.
class TPhotoListView : public TControlHost<TRowListView> {
public:
  explicit TPhotoListView(ViewRecord& record);

  // From now on.
  void FollowActivePhoto();
  void CatchUp();

  ThumbnailKind Thumbnails() const { return kind_; }
  void SetThumbnails(ThumbnailKind kind);

protected:
  // One for each of the row's sub-items. Only asked while there is a photo, as is the next.
  virtual std::vector<ThumbnailSubject> SubjectsOfRow(int row) const = 0;
  // It is brought into sight whenever it is another.
  virtual int CurrentRow() const = 0;

  // There must be one, as there is whenever the list has rows.
  static TImageView& PhotoView();
  // The same, for a click that edits or chooses something. What is being reshaped is accepted first, which
  // may give the list another row.
  static TImageView& PhotoViewToEdit();
  // Null for a target that is no photo's window, and for the active one.
  static TImageView* OtherViewAt(const RowDropTarget& target);
  // Null also while a guided activity has it.
  static const TImageView* ViewForButtons();
  static RowIndicator EyeOf(const std::string& name, bool isOpen);
  static std::string NameOfPart(ListItem part, const std::string& name);

  LongPoint GetSubItemSize() const override;
  void DrawSubItem(GraphicsPort& port, RowPart part, const LongRect& box) override;
  void DoMouseCommand(LongPoint point, const platform::MouseEvent& event) override;
  void DoIdle(IdlePhase phase) override;
  void SyncPlatformControls() override;

private:
  // By layer and not by its place, so that a layer keeps its picture when it moves. Never dereferenced.
  using Key = std::pair<const TLayer*, ChannelCode>;

  bool TakeKey(const platform::KeyEvent& key);
  void ClickNextRow(int step);
  static Key KeyOf(ThumbnailSubject subject);
  void PhotoChanged();
  void WakeUp() { SetIdleFrequency(kIdleAlways); }
  LongPoint SizeOnDevice() const;
  bool BuildOneThumbnail(int row);
  void DropUnusedThumbnails();

  platform::KeyboardButton& ring_;  // around the current row
  ThumbnailKind kind_ = ThumbnailKind::kSmall;
  std::map<Key, TThumbnail> thumbnails_;
  int32_t devicePercent_ = 100;
  int revealedRow_ = -1;
  std::vector<Connection> viewConnections_;
  std::vector<Connection> photoConnections_;
};

// A panel with such a 'list', and an icon strip 'ibar' under it.
class TPhotoListPanel : public TPalettePanel {
public:
  using TPalettePanel::TPalettePanel;

  void DoPostCreate() override;
  LongPoint GetStandardSize() const override;
  void PanelShownChanged() override { List().CatchUp(); }
  void ReadSettings(TByteReader* reader) override;
  void WriteSettings(TByteWriter& writer) const override;

  TPhotoListView& List() const { return *list_; }

private:
  TPhotoListView* list_ = nullptr;
};

// As AddPanel. `options` is the command that asks for the size of the thumbnails.
void AddPhotoListPanel(Features& features, const PanelDescription& description, CommandNumber options);
