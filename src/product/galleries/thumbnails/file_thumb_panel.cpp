/*
 * Ties a folder to the thumbnail list in a palette page. Showing the panel or setting a folder
 * lists the folder afresh, and the list gets new entries only if they differ. DoPostCreate must
 * run before the rest, since it finds list_.
 */
#include "product/galleries/thumbnails/file_thumb_panel.h"

#include <utility>

#include "document/thumbnails/thumbnail_library.h"
#include "framework/events/command_popup.h"
#include "framework/menus/menu_commands.h"
#include "framework/views/view_registry.h"

void TQLFileThumbPanel::DoPostCreate() {
  TPalettePanel::DoPostCreate();
  list_ = &RequireSubView<TQLFileThumbListView>("list"_code);
}

void TQLFileThumbPanel::SetFolder(std::filesystem::path folder, EntryOrder order) {
  folder_ = std::move(folder);
  order_ = order;
  RescanIfChanged();
}

bool TQLFileThumbPanel::RescanIfChanged() {
  if (folder_.empty()) return false;
  std::vector<ThumbEntry> entries = ListPhotosOfFolder(folder_, order_);
  // The order counts too, so the same files sorted otherwise are set anew.
  if (entries == list_->Entries()) return false;
  list_->SetEntries(std::move(entries));
  return true;
}

void TQLFileThumbPanel::PanelShownChanged() {
  // SetEntries calls Doubt itself, so this is for a list that stayed as it was.
  if (IsPanelShown() && !RescanIfChanged()) ThumbnailLibrary().Doubt();
}

void TQLFileThumbPanel::ShowContextMenu(LongPoint point) {
  const LongPoint screenPoint = LocalToScreenPoint(point);
  // A point beside the cells gives no index, which clears the selection.
  list_->Select(list_->HitTest(list_->ScreenToLocalPoint(screenPoint)));
  InvalidateMenuState();
  if (Description().popoutMenu != 0) PopUpCommands(Description().popoutMenu, LongRect::At(screenPoint, {}));
}

void RegisterThumbnailClasses() {
  RegisterClass<TQLFileThumbPanel>("TQLFileThumbPanel");
  RegisterClass<TQLFileThumbListView>("TQLFileThumbListView");
}
