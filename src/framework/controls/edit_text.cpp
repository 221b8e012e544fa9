/*
 * Builds text controls from resource records and carries text between the LF lines of the platform
 * controls and the CR lines of the program. The constructors make the platform control first, read
 * the record in the order of its fields, and connect onEdit last. From then on a change in the
 * control comes back as an event.
 */
#include "framework/controls/edit_text.h"

#include <algorithm>

#include "codes/framework/controls.h"
#include "framework/controls/static_text.h"
#include "framework/views/view_registry.h"
#include "platform/look.h"

namespace {

constexpr int kUsualFieldLimit = 255;
constexpr int kUsualTextViewLimit = 2048;

int ReadLimit(ResourceReader& fields, int usual) {
  const int limit = fields.ReadInt16();
  return limit < 1 ? usual : limit;
}

std::string WithCarriageReturns(std::string text) {
  std::ranges::replace(text, '\n', '\r');
  return text;
}

std::string WithLineFeeds(std::string_view text) {
  std::string lines;
  // A CR right before an LF is left out and the LF kept, so "a\r\nb" gets one line end, not two. A
  // lone CR becomes LF.
  for (size_t i = 0; i < text.size(); ++i) {
    if (!text.substr(i).starts_with("\r\n")) lines += text[i] == '\r' ? '\n' : text[i];
  }
  return lines;
}

}  // namespace

TEditText::TEditText(ViewRecord& record)
    : TNativeControl(record, kEventEditTextHit), entry_(MakeEntry(ReadAlignment(record.fields))) {
  entry_.SetText(record.fields.ReadCountedText());
  entry_.SetMaxLength(ReadLimit(record.fields, kUsualFieldLimit));
  record.fields.Skip(2);
  entry_.onEdit = [this] { TextEdited(); };
}

platform::TextEntry& TEditText::MakeEntry(platform::Alignment alignment) {
  // Exactly two line heights still make a one-line field. The alignment is applied to that kind
  // only.
  if (Size().v > 2 * platform::look::kLineHeight) return MakeControl<platform::TextArea>();
  auto& field = MakeControl<platform::TextField>();
  field.SetAlignment(alignment);
  return field;
}

std::string TEditText::GetText() const {
  return WithCarriageReturns(entry_.Text());
}

void TEditText::SetText(std::string_view text) {
  const std::string lines = WithLineFeeds(text);
  if (lines != entry_.Text()) entry_.SetText(lines);  // the cursor and the selection stay otherwise
}

void TEditText::SetSelection(int start, int end) {
  BecomeWindowTarget();
  entry_.Select(start, end);
}

void TEditText::SelectAll() {
  BecomeWindowTarget();
  entry_.SelectAll();
}

void TEditText::TakeKeyboardFocus() {
  // Keeps the user's selection if the focus is here already.
  if (HasKeyboardFocus()) return;
  entry_.TakeFocus();
  entry_.SelectAll();
}

void TEditText::BecomeWindowTarget() {
  // The field may have no window yet, and a hidden one does not take the focus.
  if (GetWindow()) GetWindow()->SetWindowTarget(this);
  if (IsShown()) entry_.TakeFocus();
}

TTEView::TTEView(ViewRecord& record) : TControlHost(record), area_(MakeControl<platform::TextArea>()) {
  ResourceReader& fields = record.fields;
  fields.Skip(10);
  SetMaxLength(ReadLimit(fields, kUsualTextViewLimit));
  fields.Skip(12);
  SetViewFont(MakeTextStyle(kSystemFont, kFacePlain, fields.ReadInt16(), kBlackColor));
  fields.Skip(6);
  // Read only to move past it: the view does not show this text.
  fields.ReadCountedText();
  area_.onEdit = [this] { HandleEvent(kEventTextEdited, this); };
}

std::string TTEView::GetText() const {
  return WithCarriageReturns(area_.Text());
}

void TTEView::SetText(std::string_view text) {
  area_.SetText(WithLineFeeds(text));
}

void TTEView::SetViewFont(const TextStyle& style) {
  SetFont(ToFontSpec(style.font, style.face, style.size));
}

LongRect TEmbeddedTEView::ComputeFrameFromDeterminers(LongRect frame) const {
  frame = TTEView::ComputeFrameFromDeterminers(frame);
  // With the top at 10 and a superview 200 high, a bottom of 50 becomes 210; a lower edge beyond
  // that stays.
  if (SuperView()) frame.bottom = std::max(frame.bottom, frame.top + SuperView()->Size().v);
  return frame;
}
