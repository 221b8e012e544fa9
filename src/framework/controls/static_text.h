#pragma once

#include <string>
#include <string_view>

#include "framework/controls/control_host.h"
#include "platform/controls/label.h"

// A label. The text of its record may mark a mnemonic, which leads to the next control; what the program
// sets is shown as it is.
class TStaticText : public TNativeControl {
public:
  explicit TStaticText(ViewRecord& record);

  std::string GetText() const { return label_.Text(); }
  void SetText(std::string_view text) { label_.SetText(text); }
  void SetTextFromList(ListItem item);
  // With the mark of its mnemonic.
  std::string GetCaption() const { return label_.Caption(); }
  void SetCaption(std::string_view caption) { label_.SetCaption(caption); }

  void TakeKeyboardFocus() override { TView::TakeKeyboardFocus(); }

private:
  platform::Label& label_;
};

// A press on it selects the field that follows it in a TKVDialog.
class THotText : public TStaticText {
public:
  using TStaticText::TStaticText;

  void TrackMousePhase(const TrackStep& step) override;

protected:
  void DescribeParts(std::vector<platform::NamedPart>& parts) const override;
};

// The text that stands just before a view, on its line, and ends with a colon; null if there is none.
TStaticText* LabelOf(const TView& view);

// The justification that the record of a text begins with.
platform::Alignment ReadAlignment(ResourceReader& fields);
