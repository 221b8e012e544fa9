#pragma once

// The way of the user's input to filters, targets and views.

#include "framework/events/event.h"
#include "platform/event_loop.h"
#include "platform/input.h"

// What travels with the key events, and what event filters are offered. It is never queued.
class TInputEventRecord : public TEvent {
public:
  explicit TInputEventRecord(platform::InputEvent input) : input_(std::move(input)) {}

  // Null for input of another kind.
  const platform::KeyEvent* Key() const { return std::get_if<platform::KeyEvent>(&input_); }
  const platform::MouseEvent* Mouse() const { return std::get_if<platform::MouseEvent>(&input_); }

  // A target that has used a key sets this, to keep it from the controls and the dialog or menu bar.
  bool taken = false;

private:
  platform::InputEvent input_;
};

// The record, when DoEvent has been given kEventKeyDown, kEventKeyUp or kEventCommandKey; else null.
TInputEventRecord* KeyRecordOf(TEvent* event);

// Releases and moves start nothing, and whoever saw the press before them must see them too.
bool StartsSomething(const platform::InputEvent& event);

// Offers key presses, mouse presses and releases to the filters of the current target. The application asks
// this before anything else sees them.
platform::Verdict OfferToEventFilters(const platform::InputEvent& event);

// Sends a key to the current target, unless it is a modifier or a text field wants it. Dialogs do this for
// their keys; those of all other windows reach the frame, which must.
platform::Verdict SendKeyToTarget(const platform::KeyEvent& key);

// Ctrl+Tab and Ctrl+F6 turn to the next photo, with Shift to the one before.
platform::Verdict OfferKeyToPhotos(const platform::KeyEvent& key);

// Takes F1, and asks for this topic of the help.
platform::Verdict OfferKeyToHelp(const platform::KeyEvent& key, int32_t topic);

// Lets the view under the pointer choose the cursor, and moves the hover to it. Windows do this whenever the
// pointer moves; call it when the answer may have changed under a resting pointer.
void AdjustCursor(LongPoint screenPoint);
void AdjustCursorNow();
// The pointer has left the windows' content.
void EndHover();
