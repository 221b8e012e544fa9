#include "layers/palettes/photo_list_view.h"

#include <algorithm>

#include "codes/layers/palettes.h"
#include "document/image/image_document.h"
#include "document/view/image_window.h"
#include "document/view/view_hooks.h"
#include "foundation/resources/resources.h"
#include "foundation/streams/byte_reader.h"
#include "foundation/streams/byte_writer.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"
#include "framework/palettes/palette_manager.h"
#include "framework/windows/alert.h"
#include "graphics/drawing/transfer.h"
#include "graphics/ports/port.h"

namespace {

constexpr LongPoint kSmallestListPanel = {70, 180};

bool IsActivityCurrent() {
  return GetFeatures().Shared<PhotoListHooks>().isActivityCurrent();
}

}  // namespace

TPhotoListView::TPhotoListView(ViewRecord& record)
    : TControlHost(record), ring_(MakeControl<platform::KeyboardButton>()) {
  ring_.onKey = [this](const platform::KeyEvent& key) { return TakeKey(key); };
}

TImageView& TPhotoListView::PhotoView() {
  TImageView* view = ActiveImageView();
  if (!view) RaiseFailure(kErrSilent);
  return *view;
}

TImageView& TPhotoListView::PhotoViewToEdit() {
  GetImageViewSignals().targetWillChange.Emit(PhotoView());
  return PhotoView();
}

TImageView* TPhotoListView::OtherViewAt(const RowDropTarget& target) {
  const auto* window = dynamic_cast<TImageWindow*>(target.document);
  const bool isOther = window && &window->ImageView().Document() != &PhotoView().Document();
  return isOther ? &window->ImageView() : nullptr;
}

const TImageView* TPhotoListView::ViewForButtons() {
  return IsActivityCurrent() ? nullptr : ActiveImageView();
}

void TPhotoListView::DoMouseCommand(LongPoint point, const platform::MouseEvent& event) {
  if (IsActivityCurrent()) return AlertNotice(kAlertNotDuringActivity);
  TRowListView::DoMouseCommand(point, event);
}

void TPhotoListView::SyncPlatformControls() {
  const bool hasRows = RowCount() > 0;
  Place(ring_, hasRows ? RowRect(CurrentRow()).Intersect(GetVisibleRect()) : LongRect());
  ring_.SetEnabled(hasRows);
  ring_.SetName(hasRows ? DescribeRow(CurrentRow()).text : "");
}

bool TPhotoListView::TakeKey(const platform::KeyEvent& key) {
  using enum platform::Key;
  constexpr platform::Key kKeys[] = {kUp, kDown, kSpace, kReturn, kEnter};
  if (key.modifiers != platform::Modifiers() || std::ranges::count(kKeys, key.key) == 0) return false;
  if (RowCount() == 0) return true;
  if (IsActivityCurrent()) {
    AlertNotice(kAlertNotDuringActivity);
  } else if (key.key == kUp || key.key == kDown) {
    ClickNextRow(key.key == kUp ? -1 : 1);
  } else if (key.action != platform::KeyEvent::Action::kDown) {
    return true;
  } else if (key.key == kSpace) {
    TrackIndicator(CurrentRow(), 0, {.action = platform::MouseEvent::Action::kUp});
  } else {
    DoubleClickRow({CurrentRow()});
  }
  Refresh();
  return true;
}

void TPhotoListView::ClickNextRow(int step) {
  int row = CurrentRow() + step;
  while (row >= 0 && row < RowCount() && !DescribeRow(row).selectable) row += step;
  if (row >= 0 && row < RowCount()) ClickRow({row}, {});
}

std::string TPhotoListView::NameOfPart(ListItem part, const std::string& name) {
  return ExpandParamText(GetIndexedString(part), {name});
}

RowIndicator TPhotoListView::EyeOf(const std::string& name, bool isOpen) {
  return {NameOfPart(kTextEyeOfRow, name), isOpen ? kIconRowShown : kIconRowHidden, isOpen};
}

void TPhotoListView::FollowActivePhoto() {
  ImageViewSignals& signals = GetImageViewSignals();
  viewConnections_.push_back(signals.activeViewChanged.Connect([this] { PhotoChanged(); }));
  viewConnections_.push_back(signals.channelsChanged.Connect([this](TImageView&) { CatchUp(); }));
  Application().InstallIdleHandler(*this);
}

void TPhotoListView::PhotoChanged() {
  photoConnections_.clear();
  thumbnails_.clear();
  revealedRow_ = -1;
  if (const TImageView* view = ActiveImageView()) {
    const ImageSignals& signals = view->Document().Signals();
    const auto catchUp = [this](const auto&...) { CatchUp(); };
    photoConnections_.push_back(signals.areaChanged.Connect([this](const AreaChange&) { WakeUp(); }));
    photoConnections_.push_back(signals.imageReplaced.Connect(catchUp));
    photoConnections_.push_back(signals.channelMoved.Connect(catchUp));
    photoConnections_.push_back(signals.channelInfoChanged.Connect(catchUp));
    photoConnections_.push_back(signals.layersChanged.Connect(catchUp));
    photoConnections_.push_back(signals.selectionChanged.Connect(catchUp));
  }
  CatchUp();
}

void TPhotoListView::CatchUp() {
  if (!IsShownInWindow()) return;
  Refresh();
  if (GetWindow()) SyncPlatformControls();
  WakeUp();
  if (RowCount() > 0 && std::exchange(revealedRow_, CurrentRow()) != CurrentRow()) RevealRow(revealedRow_);
}

void TPhotoListView::SetThumbnails(ThumbnailKind kind) {
  kind_ = kind;
  thumbnails_.clear();
  CatchUp();
}

LongPoint TPhotoListView::GetSubItemSize() const {
  const TImageView* view = ActiveImageView();
  return view ? ThumbnailSize(kind_, view->Document().GetBounds().Size()) : LongPoint{};
}

LongPoint TPhotoListView::SizeOnDevice() const {
  const LongPoint size = GetSubItemSize();
  return {size.v * devicePercent_ / 100, size.h * devicePercent_ / 100};
}

TPhotoListView::Key TPhotoListView::KeyOf(ThumbnailSubject subject) {
  return {PhotoView().Document().ImageData()->GetLayerRef(subject.layer).Get(), subject.channel};
}

void TPhotoListView::DrawSubItem(GraphicsPort& port, RowPart part, const LongRect& box) {
  const int32_t percent = std::max(port.ToDevice(LongRect::OfSize({100, 100})).Width(), 100);
  if (std::exchange(devicePercent_, percent) != percent) WakeUp();
  const auto found = thumbnails_.find(KeyOf(SubjectsOfRow(part.row).at(part.subItem.value())));
  if (found == thumbnails_.end() || found->second.Pixels().empty()) return;
  const PixelMapRecord map = found->second.PixelMap();
  CopyPixelsBetweenMaps(port, map, map.bounds, box);
}

// It rests first, so that a thumbnail that fails is not tried again until something changes.
void TPhotoListView::DoIdle(IdlePhase) {
  SetIdleFrequency(kIdleNever);
  if (!IsShownInWindow() || GetSubItemSize().v == 0) return;
  const int count = RowCount();
  const int firstInSight = GetVisibleRect().top / RowHeight();
  for (int step = 0; step < count; ++step) {
    if (!BuildOneThumbnail((firstInSight + step) % count)) continue;
    WakeUp();
    return Application().RequestIdleTurn();
  }
  DropUnusedThumbnails();
}

bool TPhotoListView::BuildOneThumbnail(int row) {
  const TImageDocument& document = PhotoView().Document();
  for (const ThumbnailSubject subject : SubjectsOfRow(row)) {
    TThumbnail& thumbnail = thumbnails_[KeyOf(subject)];
    if (thumbnail.IsUpToDate(document, subject, SizeOnDevice())) continue;
    thumbnail.Build(document, subject, SizeOnDevice());
    InvalidateRow(row);
    return true;
  }
  return false;
}

void TPhotoListView::DropUnusedThumbnails() {
  std::map<Key, TThumbnail> used;
  for (int row = 0; row < RowCount(); ++row) {
    for (const ThumbnailSubject subject : SubjectsOfRow(row))
      used.insert(thumbnails_.extract(KeyOf(subject)));
  }
  thumbnails_ = std::move(used);
}

void TPhotoListPanel::DoPostCreate() {
  TPalettePanel::DoPostCreate();
  list_ = &RequireSubView<TPhotoListView>("list"_code);
}

LongPoint TPhotoListPanel::GetStandardSize() const {
  const LongPoint least = TPalettePanel::GetStandardSize();
  const LongPoint around = Size() - List().SuperView()->Size();
  const LongPoint wanted = List().GetPreferredSize() + around;
  return {std::max(wanted.v, least.v), std::max(wanted.h, least.h)};
}

void TPhotoListPanel::ReadSettings(TByteReader* reader) {
  const ThumbnailKind kind = reader ? ThumbnailKind{reader->ReadShort()} : ThumbnailKind::kSmall;
  const bool isKnown = kind >= ThumbnailKind::kNone && kind <= ThumbnailKind::kLarge;
  List().SetThumbnails(isKnown ? kind : ThumbnailKind::kSmall);
}

void TPhotoListPanel::WriteSettings(TByteWriter& writer) const {
  writer.WriteShort(static_cast<uint16_t>(List().Thumbnails()));
}

void AddPhotoListPanel(Features& features, const PanelDescription& description, CommandNumber options) {
  auto& panel = AddPanel<TPhotoListPanel>(features, description);
  panel.SetMinimumSize(kSmallestListPanel);
  panel.List().FollowActivePhoto();
  features.Commands().Add(options, kAlways, [&panel] {
    ThumbnailKind kind = panel.List().Thumbnails();
    if (PaletteOptionsDialog(panel, kind)) panel.List().SetThumbnails(kind);
  });
}
