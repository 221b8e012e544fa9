/*
 * Treats the text of an entry field as a number, which is parsed anew whenever it is needed; only
 * the last valid entry is stored, in accepted_. Typing arrives in TextEdited and the arrows in
 * Step, and both compare the new number with the old one to choose the event. Validate stops at a
 * bad entry with an alert, while CommitValue mends it silently.
 */
#include "framework/controls/number_field.h"

#include <algorithm>

#include "codes/framework/controls.h"
#include "framework/controls/slider.h"
#include "framework/windows/alert.h"
#include "framework/windows/input_routing.h"

namespace {

using Kind = ParsedNumber::Kind;

constexpr int32_t kBigStep = 10;

// Blank entries get the same alert as unreadable ones.
AlertNumber AlertFor(Kind kind, int decimals) {
  if (kind == Kind::kOutOfRange) return decimals == 0 ? kAlertWholeNumberOutOfRange : kAlertNumberOutOfRange;
  return decimals == 0 ? kAlertNotAWholeNumber : kAlertNotANumber;
}

std::optional<int32_t> ValueOf(const ParsedNumber& number) {
  return number.kind == Kind::kNumber ? std::optional(number.value) : std::nullopt;
}

// Takes 64 bits so that a step beyond the largest int32_t can be brought back. If the ends are the
// wrong way round, the minimum wins.
int32_t Clamp(int64_t value, NumberRange range) {
  return static_cast<int32_t>(std::max<int64_t>(range.minimum, std::min<int64_t>(value, range.maximum)));
}

}  // namespace

TFixedPoint::TFixedPoint(ViewRecord& record) : TEditText(record) {
  Entry().onKey = [this](const platform::KeyEvent& key) { return TakeKey(key); };
}

void TFixedPoint::SetValue(int32_t value) {
  // SetText also updates accepted_, so the handlers of the event find text, value and edited_ in
  // agreement.
  SetText(FormatFixedNumber(Clamp(value, range_), format_));
  edited_ = false;
  HandleEvent(kEventNumberSet, this);
}

int32_t TFixedPoint::GetValue() const {
  return ValueOf(Parse()).value_or(0);
}

void TFixedPoint::SetText(std::string_view text) {
  TEditText::SetText(text);
  // An entry that is not valid leaves accepted_ alone for CommitValue to return to. A permitted
  // blank empties it.
  if (IsValid()) accepted_ = ValueOf(Parse());
}

void TFixedPoint::ClearText() {
  SetText({});
  // SetText keeps the old number if the field is required, so it has to be dropped here.
  accepted_.reset();
  edited_ = false;
}

bool TFixedPoint::IsValid() const {
  return Parse().kind == Kind::kNumber || IsBlank();
}

bool TFixedPoint::IsBlank() const {
  return Parse().kind == Kind::kBlank && !required_;
}

void TFixedPoint::CommitValue() {
  if (IsValid()) return;
  const ParsedNumber number = Parse();
  // For 250 in a range of 1 to 100 this is 100; for "abc" it is the last valid entry, if there is
  // one.
  const std::optional<int32_t> value = number.kind == Kind::kOutOfRange ? number.value : accepted_;
  if (!value) return ClearText();
  SetValue(*value);
  HandleEvent(kEventNumberTyped, this);
}

bool TFixedPoint::Validate() {
  if (IsValid() || !IsUsable() || !IsShownInWindow()) return true;
  ReportInvalidEntry();
  return false;
}

void TFixedPoint::ReportInvalidEntry() {
  const ParsedNumber number = Parse();
  if (number.kind == Kind::kOutOfRange) SetText(FormatFixedNumber(number.value, format_));
  SelectAll();

  // Keeps the zeros so that both ends show the same decimals, as in 0.1 and 10.0.
  const NumberFormat inFull{.decimals = format_.decimals, .dropTrailingZeros = false};
  // The field may be gone when the alert returns, so this is tested before any member is used.
  const TWeakRef<TFixedPoint> alive = this;
  AlertNotice(AlertFor(number.kind, format_.decimals),
              {FormatFixedNumber(range_.minimum, inFull), FormatFixedNumber(range_.maximum, inFull)});
  // True after an out of range entry was replaced by the nearer end, which is a new value.
  if (alive && IsValid()) HandleEvent(kEventNumberTyped, this);
}

void TFixedPoint::TextEdited() {
  edited_ = true;
  const std::optional<int32_t> value = ValueOf(Parse());
  // From "7" to "7x" the entry turns invalid, and back at "7" the value is still the accepted one:
  // both are plain edits.
  if (!IsValid() || value == accepted_) return TEditText::TextEdited();
  accepted_ = value;
  HandleEvent(kEventNumberTyped, this);
}

void TFixedPoint::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  if (number == kEventResignedWindowTarget) edited_ = false;
  TEditText::DoEvent(number, source, event);
}

ParsedNumber TFixedPoint::Parse() const {
  return ParseFixedNumber(GetText(), format_.decimals, range_);
}

bool TFixedPoint::TakeKey(const platform::KeyEvent& key) {
  const int32_t step = key.modifiers.shift ? kBigStep : 1;
  switch (key.key) {
    case platform::Key::kUp: Step(step); return true;
    case platform::Key::kDown: Step(-step); return true;
    case platform::Key::kSpace: AdjustCursorNow(); return true;  // it belongs to the tools in the photo
    default: return false;
  }
}

void TFixedPoint::Step(int32_t step) {
  const std::optional<int32_t> value = ValueOf(Parse());
  const int32_t next = Clamp(int64_t{value.value_or(0)} + step, range_);
  // Without a number to start from, or at the end of the range, text and value stay and no event
  // goes out.
  if (value && next != *value) {
    SetValue(next);
    HandleEvent(kEventNumberTyped, this);
    SelectAll();
  }
  // Must come last, as SetValue resets it.
  edited_ = true;
}

void TSliderFixedPoint::LinkSlider(TSlider& slider) {
  slider_ = &slider;
}

void TSliderFixedPoint::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  // Moves the slider first, so whoever gets the event next finds it in step. SetValue alone sends
  // another event and does not move it.
  if (number == kEventNumberTyped && slider_) slider_->SetValue(GetValue());
  TFixedPoint::DoEvent(number, source, event);
}
