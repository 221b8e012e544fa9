#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/transfer/system_clipboard.h"

// What is on the program's clipboard: pixels, or words. It never changes, so commands and other programs may
// hold on to it. It is no TView.
class TClipboardView {
public:
  virtual ~TClipboardView() = default;

  // What other programs get as text; empty for nothing.
  virtual std::string Text() const { return {}; }
};

using ClipboardViewRef = std::shared_ptr<const TClipboardView>;

// From our views to the formats of other programs, and back. Until it is set, nothing crosses.
struct ClipboardConversions {
  std::function<platform::TDataObject(const TClipboardView&)> offer = [](auto&) {
    return platform::TDataObject();
  };
  // The best first.
  std::vector<std::string> importableTypes = {};
  std::function<ClipboardViewRef(const platform::TransferBytes&)> import = {};
};

// Holds the program's clipboard, and keeps it in step with the desktop's. Data crosses only when somebody
// pastes; all but ImportSystemClipboard is quick enough for the set-up of menus.
class TClipboardManager {
public:
  TClipboardManager();

  ClipboardConversions conversions;

  // Null when the clipboard is empty, holds another kind, or has yet to be imported.
  template <typename View = TClipboardView>
  std::shared_ptr<const View> Current() const {
    return HasDataToImport() ? nullptr : std::dynamic_pointer_cast<const View>(view_);
  }
  // Also offers it to other programs. Commands go through a ClipboardHandOver.
  void ClaimClipboard(ClipboardViewRef view);
  // After a change of what other programs may have: it holds for what is on the clipboard already.
  void OfferAgain();

  // Another program has put something of an importable type there.
  bool HasDataToImport() const { return !typeToImport_.empty(); }
  // Makes that the current view. What turns out to be unreadable leaves us with the view that we had.
  void ImportSystemClipboard();

  // Asks whether what we have copied shall stay for other programs, where the desktop can keep it. Answers
  // whether the program may end.
  bool ExportClipboardAtQuit();

private:
  void NoteOtherContent(const std::vector<std::string>& types);

  ClipboardViewRef view_;
  std::string typeToImport_;
  platform::SystemClipboard system_;
};

// The application's.
TClipboardManager& Clipboard();

// A command's part in the clipboard: Claim when it is done or redone, GiveBack when it is undone.
class ClipboardHandOver {
public:
  explicit ClipboardHandOver(ClipboardViewRef view) : new_(std::move(view)) {}

  void Claim();
  // What has been copied elsewhere meanwhile stays; so does our view, if there was none before it.
  void GiveBack();

private:
  ClipboardViewRef new_;
  ClipboardViewRef old_;
};
