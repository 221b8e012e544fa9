/*
 * Dialog windows whose buttons change their meaning while Alt is held, and which can leave an
 * image window beneath them at work. Idle time polls the keyboard through WatchAltKey, which calls
 * the virtual AltKeyChanged when the key has changed, so that each class retitles its own buttons.
 * A press of such a button polls once more, so what it does follows the key as it is then and not
 * the title. DoPostCreate looks the buttons up; a switch that has no button does nothing.
 */
#include "framework/dialogs/dialog.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "codes/framework/controls.h"
#include "codes/framework/dialogs.h"
#include "foundation/resources/resources.h"
#include "framework/controls/buttons.h"
#include "framework/controls/edit_text.h"
#include "framework/controls/popup.h"
#include "framework/controls/static_text.h"
#include "framework/dialogs/dialog_view.h"
#include "framework/events/event_loop.h"
#include "framework/features/features.h"
#include "framework/views/view_registry.h"
#include "framework/windows/mnemonics.h"
#include "framework/windows/window_list.h"
#include "platform/input.h"

namespace {

constexpr uint32_t kAltKeyInterval = 6;  // ticks

void ReserveMnemonics(TView& view, Mnemonics& mnemonics, std::vector<TPopup*>& popups) {
  if (const auto* button = dynamic_cast<TTitledControl*>(&view)) mnemonics.Reserve(button->GetControlTitle());
  if (const auto* label = dynamic_cast<TStaticText*>(&view)) mnemonics.Reserve(label->GetCaption());
  if (auto* popup = dynamic_cast<TPopup*>(&view)) {
    mnemonics.Reserve(popup->GetPopupTitle());
    popups.push_back(popup);
  }
  for (const auto& subView : view.SubViews()) ReserveMnemonics(*subView, mnemonics, popups);
}

// The label of a pop-up is the title of a menu, which cannot know the letters that a dialog leaves free.
void AssignDialogMnemonics(TView& dialog) {
  Mnemonics mnemonics;
  std::vector<TPopup*> popups;
  // The whole tree is reserved before the first letter is assigned, so a pop-up near the top
  // cannot take a letter that a button further down uses.
  ReserveMnemonics(dialog, mnemonics, popups);
  for (TPopup* popup : popups) popup->SetPopupTitle(mnemonics.Assign(popup->GetPopupTitle()));
}

void SelectFieldAfter(const TView* view) {
  if (!view || !view->SuperView()) return;
  const auto siblings = view->SuperView()->SubViews();
  // A view that is the last of its siblings gives end() after the step by one, hence the test
  // before `next` is read.
  const auto next = std::ranges::find(siblings, view, &std::unique_ptr<TView>::get) + 1;
  auto* field = next == siblings.end() ? nullptr : dynamic_cast<TEditText*>(next->get());
  if (!field || !field->IsEnabled() || field->IsDimmed()) return;
  // The field that has the focus now must pass its own check before the selection moves away from
  // it. There is nothing to check where the focus is on something else than text, or on this field
  // already.
  auto* focused = dynamic_cast<TEditText*>(&field->GetWindow()->GetWindowTarget());
  if (!focused || focused == field || focused->Validate()) field->SelectAll();
}

}  // namespace

TKVDialog::AlternateTitle::AlternateTitle(TView& dialog, FourCharCode button, ListItem alternate)
    : button_(dialog.FindSubView<TButton>(button)), alternate_(alternate) {
  // A title that is set on the button after this is lost at the next Show, which puts this one
  // back.
  if (button_) usual_ = button_->GetControlTitle();
}

void TKVDialog::AlternateTitle::Show(bool alternate) const {
  if (button_) button_->SetControlTitle(alternate ? GetIndexedString(alternate_) : usual_);
}

void TKVDialog::DoPostCreate() {
  TWindow::DoPostCreate();
  cancel_ = AlternateTitle(*this, kCancelItem, kTextAlternateCancel);
  AssignDialogMnemonics(*this);
}

void TKVDialog::SetShown(bool shown) {
  // Hiding the dialog and showing it again keeps the window of the first time, even if another
  // document has become active since.
  if (shown && !imageWindow_) imageWindow_ = ActiveDocumentWindow();
  TWindow::SetShown(shown);
}

void TKVDialog::SetAlternateMode(bool on) {
  if (std::exchange(alternateMode_, on) == on) return;
  // In this mode the button sends a plain hit, which leaves DoEvent to choose between a reset and
  // a dismissal. Outside it the button dismisses by itself.
  if (cancel_.Button()) cancel_.Button()->SetEventNumber(on ? kEventButtonHit : kEventDismiss);
  cancel_.Show(on && WatchAltKey());
}

bool TKVDialog::WatchAltKey() {
  SetIdleFrequency(kAltKeyInterval);
  const bool down = platform::CurrentModifiers().alt;
  // AltKeyChanged hears of changes alone, and altKeyDown_ has its new value by then.
  if (std::exchange(altKeyDown_, down) != down) AltKeyChanged(down);
  return down;
}

void TKVDialog::AltKeyChanged(bool down) {
  if (alternateMode_) cancel_.Show(down);
}

void TKVDialog::DoIdle(IdlePhase) {
  WatchAltKey();
}

void TKVDialog::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  if (number == kEventButtonHit && source && source == cancel_.Button()) {
    // The key is read again because ticks may have passed since the last poll. Without Alt the hit
    // becomes a dismissal from the same button; with Alt it goes on to the inherited handler after
    // the signal.
    if (!WatchAltKey()) return HandleEvent(kEventDismiss, source, event);
    resetPressed.Emit();
  }
  if (number == kEventSelectNextField) SelectFieldAfter(dynamic_cast<TView*>(source));
  TWindow::DoEvent(number, source, event);
}

void TKVDialog::DoCommand(CommandNumber number) {
  if (imageWindow_ && imageWindow_->GetWindowTarget().DoViewCommand(number)) return;
  if (!GetFeatures().Commands().Offer(number, CommandReach::kUnderDialogs)) TWindow::DoCommand(number);
}

void TKVDialog::DoSetupMenus() {
  TWindow::DoSetupMenus();
  if (worksOnImage_ && imageWindow_) imageWindow_->GetWindowTarget().SetupViewMenus();
  GetFeatures().Commands().SetUpMenus(CommandReach::kUnderDialogs);
}

bool TKVDialog::LetsMouseThroughTo(const TWindow& window) const {
  return worksOnImage_ && window.PlatformWindow().Kind() == platform::WindowKind::kDocument;
}

void TLoadSaveDialog::DoPostCreate() {
  TKVDialog::DoPostCreate();
  load_ = AlternateTitle(*this, "load"_code, kTextAlternateLoad);
  save_ = AlternateTitle(*this, "save"_code, kTextAlternateSave);
}

void TLoadSaveDialog::SetLoadSaveMode(bool on) {
  loadSaveMode_ = on;
  // Called directly, because WatchAltKey reports a change of the key, and here the mode may change
  // while the key stays as it is.
  AltKeyChanged(WatchAltKey());
}

void TLoadSaveDialog::AltKeyChanged(bool down) {
  TKVDialog::AltKeyChanged(down);
  load_.Show(down && loadSaveMode_);
  save_.Show(down && loadSaveMode_);
}

void TLoadSaveDialog::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  if (number == kEventButtonHit && source && loadSaveMode_) {
    // Read once, before either button is looked at: Alt and 'load' give LoadSettings(kDefaults).
    // Saving asks Validate first, loading does not.
    const SettingsPlace place = WatchAltKey() ? SettingsPlace::kDefaults : SettingsPlace::kFile;
    if (source == load_.Button()) LoadSettings(place);
    if (source == save_.Button() && Validate()) SaveSettings(place);
  }
  TKVDialog::DoEvent(number, source, event);
}

TKVDialog* CurrentDialog() {
  // The cast makes this null when the front window is of another class.
  return dynamic_cast<TKVDialog*>(EventLoop().Modal().FrontWindow());
}

void ShowItem(TView& item, bool shown) {
  item.SetShown(shown);
  item.SetEnabled(shown);
}

void RegisterDialogClasses() {
  RegisterClass<TDialogView>("TDialogView");
  RegisterClass<TKVDialog>("TKVDialog");
  RegisterClass<TLoadSaveDialog>("TLoadSaveDialog");
}
