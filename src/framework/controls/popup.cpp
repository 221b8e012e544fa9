/*
 * Shows a menu's items in a native drop-down list. items_ is the master copy: a change is made
 * there first, and then the whole list is handed to the control again. Callers count items from 1
 * and the control from 0, so numbers are shifted on the way in and out. The user's choice comes
 * back through onChoose as a hit.
 */
#include "framework/controls/popup.h"

#include <algorithm>
#include <utility>

#include "codes/framework/controls.h"
#include "framework/menus/menu.h"
#include "framework/menus/menu_commands.h"
#include "framework/views/view_registry.h"
#include "platform/look.h"

using ItemKind = platform::DropDownList::ItemKind;

TPopup::TPopup(ViewRecord& record)
    : TNativeControl(record, kEventPopupHit), list_(MakeControl<platform::DropDownList>()) {
  // The record holds the menu, the item and the label's width in this order, so the three reads
  // must not be swapped.
  const MenuNumber menuNumber = record.fields.ReadInt16();
  const int item = record.fields.ReadInt16();
  labelWidth_ = record.fields.ReadInt16();
  list_.onChoose = [this] { SendHit(); };
  label_.SetFont(GetFontSpec());
  label_.SetAlignment(platform::Alignment::kRight);

  const TMenu& menu = GetMenuRecord(menuNumber);
  SetMenu(menu, item);
  if (labelWidth_ > 0) SetPopupTitle(menu.title);
}

void TPopup::SetMenu(const TMenu& menu, int item) {
  items_.clear();
  for (const platform::MenuItem& entry : menu.items) {
    const ItemKind kind = entry.enabled ? ItemKind::kEnabled : ItemKind::kDisabled;
    // Being a separator outweighs the enabled flag.
    items_.push_back({StripMenuItemText(entry.text), entry.isSeparator ? ItemKind::kSeparator : kind});
  }
  list_.SetItems(items_);
  // Comes last, since the number refers to the items just set.
  SetCurrentItem(item);
}

void TPopup::AppendItem(std::string text) {
  items_.push_back({std::move(text), ItemKind::kEnabled});
  list_.SetItems(items_);
}

std::string TPopup::GetItemText(int item) const {
  return items_[IndexOf(item)].text;
}

bool TPopup::IsSeparator(int item) const {
  return items_[IndexOf(item)].kind == ItemKind::kSeparator;
}

void TPopup::EnableItem(int item, bool enabled) {
  ItemKind& kind = items_[IndexOf(item)].kind;
  // Otherwise enabling a separator would turn it into an item that can be chosen.
  if (kind == ItemKind::kSeparator) return;
  kind = enabled ? ItemKind::kEnabled : ItemKind::kDisabled;
  list_.SetItems(items_);
}

int TPopup::GetCurrentItem() const {
  // No choice gives -1 + 1 = 0, and the first entry gives 0 + 1 = 1.
  return list_.Chosen().value_or(-1) + 1;
}

void TPopup::SetCurrentItem(int item) {
  list_.Choose(item - 1);
}

void TPopup::SetPopupTitle(std::string title) {
  title_ = std::move(title);
  label_.SetCaption(title_);
}

// The label comes first, so that its mnemonic leads to the list.
void TPopup::AttachToWindow() {
  if (labelWidth_ > 0) label_.SetWindow(PlatformWindow());
  TNativeControl::AttachToWindow();
}

void TPopup::SyncPlatformControls() {
  const LongPoint size = Size();
  // The label stops a gap short of the list, and a width smaller than the gap gives 0 instead of a
  // negative edge.
  Place(label_, {0, 0, size.v, std::max(labelWidth_ - platform::look::kGap, 0)});
  Place(list_, {0, labelWidth_, size.v, size.h});
}

size_t TPopup::IndexOf(int item) const {
  // Checked before the cast, which would turn item 0 into a huge index.
  if (item < 1 || item > CountItems()) FailProgramError();
  return static_cast<size_t>(item - 1);
}
