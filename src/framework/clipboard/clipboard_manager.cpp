/*
 * Keeps one view for the program's clipboard and a note of the type that another program offers.
 * While typeToImport_ is set, Current() answers null and view_ is merely a reserve; an import
 * replaces it, and a claim of our own clears the note. ClipboardHandOver uses the same calls to
 * let commands swap views when done and undone.
 */
#include "framework/clipboard/clipboard_manager.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "codes/framework/clipboard.h"
#include "core/failure.h"
#include "foundation/progress/abort.h"
#include "foundation/progress/progress.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/alert.h"

TClipboardManager::TClipboardManager() : system_([this](const auto& types) { NoteOtherContent(types); }) {}

void TClipboardManager::ClaimClipboard(ClipboardViewRef view) {
  // The view must not be null. The offer is made before any member changes, so a failure in it
  // leaves the old state.
  system_.Put(conversions.offer(*view));
  view_ = std::move(view);
  typeToImport_.clear();
  InvalidateMenuState();
}

void TClipboardManager::OfferAgain() {
  if (view_ && system_.IsOurs()) system_.Put(conversions.offer(*view_));
}

void TClipboardManager::ImportSystemClipboard() {
  if (!HasDataToImport()) return;
  const auto failure = Protect([this] {
    const TProgressTask task(kTextImportingClipboard);
    const platform::TransferBytes bytes = system_.Read(typeToImport_);
    if (bytes.empty()) RaiseFailure(kErrNothingHandedOver);
    view_ = conversions.import(bytes);
  });
  InvalidateMenuState();
  // After a cancel, or when nothing was handed over, the type stays noted and the next paste tries
  // again. Any other failure drops it, which brings the old view back through Current().
  const bool mayWorkLater = failure && (failure->IsCancel() || failure->code == kErrNothingHandedOver);
  if (!mayWorkLater) typeToImport_.clear();
  if (failure) RaiseFailure(failure->code, kTextImportClipboard);
}

bool TClipboardManager::ExportClipboardAtQuit() {
  if (!system_.CanLeaveBehind() || ShowAlert(kAlertKeepClipboard) != kAnswerYes) return true;
  bool isKept = false;
  // A failure or a cancel ends in Protect and leaves isKept false, so the second question is
  // asked.
  std::ignore = Protect([&] { isKept = system_.LeaveBehind([] { CheckForAbort(); }); });
  return isKept || ShowAlert(kAlertClipboardNotKept) == kAnswerYes;
}

void TClipboardManager::NoteOtherContent(const std::vector<std::string>& types) {
  // The search runs over our list, so our order decides: with A before B in importableTypes, an
  // offer of B, A still gives A.
  const auto best = std::ranges::find_first_of(conversions.importableTypes, types);
  typeToImport_ = best == conversions.importableTypes.end() ? "" : *best;
  // With nothing importable the old view is out of date and goes; otherwise it stays in case the
  // import fails.
  if (!HasDataToImport()) view_ = nullptr;
  InvalidateMenuState();
}

TClipboardManager& Clipboard() {
  return GetFeatures().Shared<TClipboardManager>();
}

void ClipboardHandOver::Claim() {
  // Taken anew at each redo, since the clipboard may hold something else by then.
  old_ = Clipboard().Current();
  Clipboard().ClaimClipboard(new_);
}

void ClipboardHandOver::GiveBack() {
  if (old_ && Clipboard().Current() == new_) Clipboard().ClaimClipboard(old_);
}
