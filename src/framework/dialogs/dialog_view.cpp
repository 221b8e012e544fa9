/*
 * Reads the name of the default button from the view's record and, once the views exist, marks
 * that button and makes it the window's first target.
 */
#include "framework/dialogs/dialog_view.h"

#include "framework/controls/buttons.h"
#include "framework/views/view_registry.h"
#include "framework/windows/window.h"

namespace {

TButton* FindButton(TView& dialog, FourCharCode identifier) {
  return identifier == kBlankCode ? nullptr : dialog.FindSubView<TButton>(identifier);
}

}  // namespace

TDialogView::TDialogView(ViewRecord& record) : TView(record), defaultButton_(record.fields.ReadCode()) {
  record.fields.ReadCode();  // the Cancel button, which is always kCancelItem
}

void TDialogView::SetDefaultButton(FourCharCode identifier) {
  // Cleared before the new one is set, so naming the same button again, as DoPostCreate does,
  // leaves it marked.
  if (TButton* previous = FindButton(*this, defaultButton_)) previous->SetDefault(false);
  defaultButton_ = identifier;
  if (TButton* button = FindButton(*this, identifier)) button->SetDefault(true);
}

void TDialogView::DoPostCreate() {
  SetDefaultButton(defaultButton_);
  if (GetWindow()) GetWindow()->SetWindowTarget(FindButton(*this, defaultButton_));
}
