#pragma once

#include <cstdint>
#include <optional>

#include "codes/framework/controls.h"
#include "core/weak_ref.h"
#include "framework/controls/edit_text.h"
#include "framework/controls/number_text.h"

class TSlider;

// A field for one number, kept as an integer: see NumberFormat. The up and down arrows step it by 1, with
// Shift by 10. The user cannot leave it, or end its dialog, with an entry that is not valid: an alert says
// what would be.
//
// It sends kEventNumberTyped when the user has given it another value or made it blank, kEventTextEdited
// for any other edit, and kEventNumberSet after SetValue. SetText sends nothing.
class TFixedPoint : public TEditText {
public:
  explicit TFixedPoint(ViewRecord& record);

  // None of these changes the text.
  void SetRange(int32_t minimum, int32_t maximum) { range_ = {minimum, maximum}; }
  void SetDecimals(int decimals) { format_.decimals = decimals; }
  void SetDropTrailingZeros(bool drop) { format_.dropTrailingZeros = drop; }
  void SetShowPlusSign(bool show) { format_.showPlusSign = show; }
  // A blank field is valid unless it is required.
  void SetRequired(bool required) { required_ = required; }
  NumberRange GetRange() const { return range_; }
  const NumberFormat& GetFormat() const { return format_; }
  bool IsRequired() const { return required_; }

  // Brought into the range.
  void SetValue(int32_t value);
  // 0 while the field is blank or not valid.
  int32_t GetValue() const;
  void SetText(std::string_view text) override;
  void ClearText();

  bool IsValid() const;
  // Blank and valid.
  bool IsBlank() const;
  // By the user, since the value was set or the field became the window target.
  bool IsEdited() const { return edited_; }
  // Mends an entry that is not valid, without an alert: the nearest number, or else the last good entry.
  void CommitValue();

  // A field that the user cannot reach always passes.
  bool Validate() override;

protected:
  void TextEdited() override;
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;

private:
  ParsedNumber Parse() const;
  bool TakeKey(const platform::KeyEvent& key);
  void Step(int32_t step);
  void ReportInvalidEntry();

  NumberRange range_;
  NumberFormat format_;
  bool required_ = false;
  bool edited_ = false;
  std::optional<int32_t> accepted_;  // the last valid entry; nothing for a blank one
};

// Moves a slider when the user types. TEditSlider does that in both directions.
class TSliderFixedPoint : public TFixedPoint {
public:
  using TFixedPoint::TFixedPoint;

  void LinkSlider(TSlider& slider);

protected:
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;

private:
  TWeakRef<TSlider> slider_;
};
