#pragma once

#include <string>
#include <string_view>

#include "codes/framework/controls.h"
#include "framework/controls/control_host.h"
#include "platform/controls/text_fields.h"

// Both kinds of text end their lines with CR, as files store them; they take LF and CR LF too.

// An entry field; it has several lines if its frame has room for them. It sends kEventTextEdited after
// each change by the user.
class TEditText : public TNativeControl {
public:
  explicit TEditText(ViewRecord& record);

  std::string GetText() const;
  virtual void SetText(std::string_view text);

  // These make the field the window target. Positions count characters.
  void SetSelection(int start, int end);
  void SelectAll();

  // Selects the whole text when the focus comes from elsewhere.
  void TakeKeyboardFocus() override;

protected:
  virtual void TextEdited() { HandleEvent(kEventTextEdited, this); }
  platform::TextEntry& Entry() const { return entry_; }

private:
  platform::TextEntry& MakeEntry(platform::Alignment alignment);
  void BecomeWindowTarget();

  platform::TextEntry& entry_;
};

// A longer text, with a scroll bar of its own. It sends kEventTextEdited too.
class TTEView : public TControlHost<TView> {
public:
  explicit TTEView(ViewRecord& record);

  std::string GetText() const;
  void SetText(std::string_view text);
  void SetMaxLength(int length) { area_.SetMaxLength(length); }
  void SetSelection(int start, int end) { area_.Select(start, end); }
  void SetViewFont(const TextStyle& style);
  void SetColors(platform::Pixel text, platform::Pixel ground) { area_.SetColors(text, ground); }

private:
  platform::TextArea& area_;
};

// At least as tall as its superview.
class TEmbeddedTEView : public TTEView {
public:
  using TTEView::TTEView;

protected:
  LongRect ComputeFrameFromDeterminers(LongRect frame) const override;
};
