/*
 * Shows the held photos in a palette and connects the tray to saving, opening, closing and the
 * menus. The panel remembers how many photos it last saw; RescanHold compares that with the folder
 * and decides whether to show, hide or warn. It runs from a timer, after saves into the folder,
 * after a deletion, and before a command needs a chosen photo. Photos come in through
 * WriteHeldCopy, either from the menu command or as an answer in AskToKeepChanges.
 */
#include "product/hold/hold_tray.h"

#include <chrono>
#include <utility>

#include "codes/product/hold.h"
#include "codes/product/tips.h"
#include "document/image/image_document.h"
#include "document/new_image/new_image.h"
#include "document/saving/file_events.h"
#include "document/saving/open_hooks.h"
#include "document/view/photo_commands.h"
#include "foundation/resources/resources.h"
#include "framework/application/application_base.h"
#include "framework/dialogs/form.h"
#include "framework/events/command.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "framework/palettes/palette_manager.h"
#include "framework/views/view_registry.h"
#include "framework/windows/alert.h"
#include "product/controller/photo_operations.h"
#include "product/galleries/gallery_places.h"
#include "product/galleries/thumbnails/file_thumb_panel.h"
#include "product/hold/hold_folder.h"
#include "product/placing/place_photo.h"

namespace {

constexpr size_t kManyHeldPhotos = 20;
constexpr std::chrono::milliseconds kHoldWatchPeriod = 30 * platform::kTickLength;

enum KeepAnswer { kAnswerSaveAs = 1, kAnswerHold = 5, kAnswerDiscard = 6 };

class TQLHoldImagePanel final : public TQLFileThumbPanel {
public:
  using TQLFileThumbPanel::TQLFileThumbPanel;

  void Start() {
    List().onDelete = [] { Application().DispatchMenuCommand(kCmdDeleteFromTray); };
    SetFolder(HoldFolder(), EntryOrder::kNewestFirst);
    // Counted before the timer starts, so photos left from an earlier run are not taken for new
    // ones and give no notice.
    count_ = List().Entries().size();
    ShowIfHolding();
    watch_.Start(kHoldWatchPeriod);
  }

  // One that the user has closed comes back with the next photo.
  void RescanHold() {
    RescanIfChanged();
    // From 19 to 20 the tray is shown and the notice posted; from 20 to 19 only the menus are
    // updated; from 1 to 0 the tray is hidden.
    const size_t before = std::exchange(count_, List().Entries().size());
    if (count_ == before) return;
    InvalidateMenuState();
    if (count_ > before || count_ == 0) ShowIfHolding();
    if (count_ > before && count_ >= kManyHeldPhotos)
      PostAction(nullptr, [] { AlertNotice(kAlertTrayIsFilling); });
  }

  // Shows the tray and tells the user if there is none, and then fails silently.
  ThumbEntry RequireChosenPhoto() {
    RescanHold();
    // A selection in a closed tray does not count, since the user can't see what would be used. A
    // single photo needs no choice and is taken either way.
    const bool wasInSight = IsPanelShown();
    if (count_ == 1) List().Select(0);
    if (const auto entry = GetSelectedEntry(); entry && (wasInSight || count_ == 1)) return *entry;
    ShowIfHolding();
    AlertNotice(count_ == 0 ? kAlertTrayIsEmpty : kAlertChooseHeldPhoto);
    List().TakeKeys();
    RaiseFailure(kErrSilent);
  }

private:
  void ShowIfHolding() {
    // An open palette is left where the user has put it; only one that was hidden gets a new
    // place.
    if (count_ == 0) return HidePanel();
    if (IsPanelShown()) return;
    ShowInFreePlace();
    Palettes().MoveDocumentsClear();
  }

  size_t count_ = 0;
  platform::Timer watch_{[this] {
    // No rescan happens during a dialog, since it could bring up the palette or post a notice.
    if (!Application().Modal().InModalState()) RescanHold();
  }};
};

std::vector<std::string> HeldNames() {
  std::vector<std::string> names;
  // The folder is read afresh, so the names do not depend on the panel's last rescan.
  for (const ThumbEntry& held : ListPhotosOfFolder(HoldFolder(), EntryOrder::kByName))
    names.push_back(held.name);
  return names;
}

// What is opened is a copy: no Save can replace what the tray holds.
void DetachFromHoldFolder(TImageDocument& document) {
  if (IsInHoldFolder(document.GetFileHandler().Origin())) document.GetFileHandler().DetachFromFile();
}

void PutInTray(const ViewMenuState& state) {
  std::string name = FileStemOfTitle(state.document.GetTitle());
  Form form(kViewPutInTray);
  form.Text("name"_code, name);
  form.Run();
  // The copy is written before the photo is closed without asking. If writing fails, the photo is
  // still open and nothing is lost.
  WriteHeldCopy(state.document, name);
  state.document.CloseUnasked();
  PostTip(kTipCopyInTray);
}

void DeleteSelectedHoldPhoto(TQLHoldImagePanel& tray) {
  // A copy of the entry, because the rescan below changes the list it came from. The command is
  // enabled only with a selection, so there is a value.
  const ThumbEntry entry = tray.GetSelectedEntry().value();
  if (AlertWithAnswer(kAlertDeleteHeldPhoto, {entry.name}) != kAnswerYes) return;
  DeleteHeldPhoto(entry.file);
  tray.RescanHold();
}

}  // namespace

// Answers true only if a copy went to the tray, false if the changes were discarded or saved in
// full. Any other answer leaves through a silent failure, so the caller does not go on with
// closing or merging.
bool AskToKeepChanges(TImageDocument& photo, PhotoFate fate) {
  const DocumentSafety::Loss loss = photo.Safety().DescribeLoss(photo.GetTitle());
  switch (fate == PhotoFate::kIsClosed ? AlertWithAnswer(kAlertKeepBeforeClosing, {loss.what, loss.why})
                                       : AlertWithAnswer(kAlertKeepBeforeMerging, {photo.GetTitle()})) {
    case kAnswerDiscard: return false;
    case kAnswerHold: WriteHeldCopy(photo, photo.GetTitle()); return true;
    case kAnswerSaveAs:
      photo.SaveDocument(SaveKind::kSaveAs);
      if (!photo.NeedsSaving()) return false;  // else it was only exported
      [[fallthrough]];
    default: RaiseFailure(kErrSilent);
  }
}

void InstallHoldTray(Features& features) {
  RegisterClass<TQLHoldImagePanel>("TQLHoldImagePanel");
  auto& tray = AddPanel<TQLHoldImagePanel>(features, {.view = kViewHoldPanel,
                                                      .title = kTextHoldTray,
                                                      .popoutMenu = kMenuHoldPanel,
                                                      .section = "qlho"_code,
                                                      .corner = PaletteCorner::kBottomRight,
                                                      .resizable = true});
  // The lambdas here keep a reference to the panel itself, so it must live as long as they can be
  // called.
  features.AtStart([&] { tray.Start(); });
  GetProductHooks().keepChanges = AskToKeepChanges;
  features.Shared<NewImageHooks>().keptTitles = HeldNames;
  features.Listen(GetOpenHooks().opened, DetachFromHoldFolder);
  features.Listen(GetFileEvents().saved, [&](TImageDocument&, SaveKind, const std::filesystem::path& file) {
    // Shows a saved copy at once instead of at the next tick of the timer.
    if (IsInHoldFolder(file)) tray.RescanHold();
  });

  PhotoCommandsOf(features).Add(kCmdPutInTray, kAlways, PutInTray);
  PhotoCommandsOf(features).Add(kCmdAddFromTray, kAlways,
                                [&](const ViewMenuState&) { PlacePhoto(tray.RequireChosenPhoto().file); });
  features.Commands().Add(kCmdOpenFromTray, HasRoomForPhoto,
                          [&] { tray.List().onOpen(tray.RequireChosenPhoto()); });
  features.Commands().Add(
      kCmdDeleteFromTray, [&] { return tray.IsPanelShown() && tray.GetSelectedEntry().has_value(); },
      [&] { DeleteSelectedHoldPhoto(tray); });
}
