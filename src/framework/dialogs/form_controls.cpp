// How a Form reads and sets each kind of control.

#include <utility>

#include "codes/framework/units.h"
#include "core/scope_guard.h"
#include "framework/controls/buttons.h"
#include "framework/controls/color_controls.h"
#include "framework/controls/edit_slider.h"
#include "framework/controls/list_view.h"
#include "framework/controls/number_field.h"
#include "framework/controls/popup.h"
#include "framework/controls/slider.h"
#include "framework/controls/static_text.h"
#include "framework/controls/unit_field.h"
#include "framework/dialogs/form.h"
#include "graphics/colors/color_picker.h"

namespace {

// Binds a control's setter and getter to its address, so the control must outlive the result. The
// getter's plain value fills the optional that `read` answers, so such a control counts as having
// a valid entry at any time.
template <typename Value, typename Control>
FieldAccess<Value> AccessBy(Control& control, auto setter, auto getter) {
  return {std::bind_front(setter, &control), std::bind_front(getter, &control)};
}

// Call it before the value is first shown: the range and decimals then apply to that value. Values
// are whole numbers in units of the last decimal, so with one decimal -25 stands for -2.5.
void ApplyNumberSettings(TFixedPoint& field, const NumberSettings& settings) {
  field.SetRange(settings.range.minimum, settings.range.maximum);
  field.SetDecimals(settings.format.decimals);
  field.SetDropTrailingZeros(settings.format.dropTrailingZeros);
  field.SetShowPlusSign(settings.format.showPlusSign);
}

// For a control that counts its choices from 1 and has 0 for none. `items` answers those that can be bound.
FieldAccess<int> AccessByPosition(std::function<std::vector<int>()> items, FieldAccess<int> number) {
  // A position outside the list shows the first choice. The variable is not touched by that:
  // BoundField notes what the view reads back, and takes it over only when that changes or when it
  // is asked with kAlways.
  const auto show = [=](int position) {
    // The items are asked for at each call and not kept, so a menu or list that is refilled later
    // still maps correctly. With none at all nothing is shown.
    const std::vector<int> all = items();
    if (!all.empty()) number.show(all[position >= 0 && position < std::ssize(all) ? size_t(position) : 0]);
  };
  const auto read = [=]() -> std::optional<int> {
    const std::vector<int> all = items();
    // A control with no choice reads 0, which is never among items counted from 1, so the answer
    // is nothing instead of position -1.
    const auto chosen = std::ranges::find(all, number.read().value_or(0));
    return chosen == all.end() ? std::nullopt : std::optional(int(chosen - all.begin()));
  };
  return {show, read};
}

// Empty when `last` is 0.
std::vector<int> ItemsUpTo(int last) {
  std::vector<int> items;
  for (int item = 1; item <= last; ++item) items.push_back(item);
  return items;
}

// Separators take up item numbers but not positions. In a menu of Sharp, separator, Soft the items
// are 1 and 3, so position 1 shows item 3, and item 3 reads back as position 1.
FieldAccess<int> ChoiceAccess(TPopup& popup) {
  const auto items = [&popup] {
    std::vector<int> all = ItemsUpTo(popup.CountItems());
    std::erase_if(all, [&](int item) { return popup.IsSeparator(item); });
    return all;
  };
  return AccessByPosition(items, AccessBy<int>(popup, &TPopup::SetCurrentItem, &TPopup::GetCurrentItem));
}

FieldAccess<int> ChoiceAccess(TTextListView& list) {
  return AccessByPosition(
      [&list] { return ItemsUpTo(list.CountItems()); },
      {[&list](int item) { list.SelectItem(item); }, [&list] { return list.FirstSelectedItem(); }});
}

// The count comes from the TRadio views inside the cluster, so positions run from 0 in the
// cluster's own numbering less one.
FieldAccess<int> ChoiceAccess(TRadioCluster& radios) {
  return AccessByPosition(
      [&radios] { return ItemsUpTo(int(SubViewsOfClass<TRadio>(radios).size())); },
      AccessBy<int>(radios, &TRadioCluster::SetSelectedRadio, &TRadioCluster::GetSelectedRadio));
}

// A number and its unit travel as one value, so that a single BoundField can compare and take
// both. The equality is what BoundField uses to tell a change.
struct Amount {
  double value;
  int unit;

  friend bool operator==(const Amount&, const Amount&) = default;
};

// The user changes one at a time.
Bound<Amount> BindAmount(const Bound<double>& value, const Bound<int>& unit) {
  // When the unit differs only the unit is set, and the value in `amount` is dropped. BoundField
  // reads the pair again afterwards, so it notes whatever value the variables then have.
  Bound<Amount> both(
      [=] {
        return Amount{value.get(), unit.get()};
      },
      [=](Amount amount) { amount.unit != unit.get() ? unit.set(amount.unit) : value.set(amount.value); });
  // Both states are remembered at the same moment. The unit goes back first, so the value has the
  // last word even if setting the unit affects it.
  both.remember = [=] {
    return [putValueBack = value.remember(), putUnitBack = unit.remember()] {
      putUnitBack();
      putValueBack();
    };
  };
  return both;
}

// The digits in the field mean something only together with the unit they were written in, so
// `show` notes that unit and `read` compares it with the present one.
FieldAccess<Amount> AmountAccess(TUnitField& field, const Bound<double>& value) {
  // Shared, because `show` and `read` are copied into separate functions and must still see the
  // same unit.
  const auto unitOfDigits = std::make_shared<int>();
  const auto show = [=, &field](const Amount& amount) {
    field.SetUnit(amount.unit);
    *unitOfDigits = field.GetUnit();
    // A disabled field gets the unit but no new digits.
    if (field.IsEnabled()) field.SetValueInUnits(amount.value);
  };
  const auto read = [=, &field]() -> std::optional<Amount> {
    const int unit = field.GetUnit();
    // After a change of unit the digits still belong to the old one, so the variable's own value
    // is answered with the new unit. The same happens while the digits already stand for the
    // variable, which keeps it from being rounded to what is displayed. This comes before the
    // check for validity, so a unit can be changed beside an unfinished number.
    if (unit != *unitOfDigits || field.Shows(value.get())) return Amount{value.get(), unit};
    if (!field.GetNumberField().IsValid()) return std::nullopt;
    return Amount{field.GetValueInUnits(), unit};
  };
  return {show, read};
}

}  // namespace

// The view found under the code decides how it is bound: an edit slider, a slider, or else a
// number field. Only the plain field can have an entry that is not valid, and then the variable
// keeps its last value.
FormField& Form::Number(FourCharCode item, Bound<int32_t> value, const NumberSettings& settings) {
  if (auto* both = root_.FindSubView<TEditSlider>(item)) {
    both->Attach({settings.range, settings.format});
    return Bind(*both, value, AccessBy<int32_t>(*both, &TEditSlider::SetValue, &TEditSlider::GetValue));
  }
  if (auto* slider = root_.FindSubView<TSlider>(item)) {
    slider->SetRange(settings.range.minimum, settings.range.maximum);
    return Bind(*slider, value, AccessBy<int32_t>(*slider, &TSlider::SetValue, &TSlider::GetValue));
  }
  auto& field = Get<TFixedPoint>(item);
  ApplyNumberSettings(field, settings);
  // NumberOrBlank leaves this out, because there a blank is an answer.
  field.SetRequired(true);
  const auto read = [&field] { return field.IsValid() ? std::optional(field.GetValue()) : std::nullopt; };
  return Bind(field, value, {[&field](int32_t number) { field.SetValue(number); }, read});
}

FormField& Form::NumberOrBlank(FourCharCode item, Bound<std::optional<int32_t>> value,
                               const NumberSettings& settings) {
  using Entry = std::optional<int32_t>;
  auto& field = Get<TFixedPoint>(item);
  ApplyNumberSettings(field, settings);
  const auto show = [&field](const Entry& entry) { entry ? field.SetValue(*entry) : field.ClearText(); };
  // Two levels of optional: the outer one is empty while the entry is not valid, the inner one
  // when the field is blank. A blank therefore reaches the variable, and a bad entry does not.
  const auto read = [&field]() -> std::optional<Entry> {
    if (!field.IsValid()) return std::nullopt;
    return std::make_optional(field.IsBlank() ? Entry() : field.GetValue());
  };
  return Bind(field, value, {show, read});
}

// The FormField is captured by reference in its own event action, so it must stay at the same
// address as long as the form can receive events.
FormField& Form::Measure(FourCharCode item, Bound<double> value, Bound<int> unit) {
  auto& control = Get<TUnitField>(item);
  control.GetNumberField().SetRequired(true);
  FormField& field = Bind(control, BindAmount(value, unit), AmountAccess(control, value));
  return field.On(kEventUnitChanged, [this, &field] {
    const ScopedValue showing(showing_, true);
    // kIfChanged would not do: once the new unit has been taken, the noted value equals the
    // variable, and the old unit's digits would stay in the field.
    field.Show(When::kAlways);
  });
}

// The conversions run on each get and set, while the Fixed itself is handed to Bound beside them,
// so that it is not known only by its converted value.
FormField& Form::Measure(FourCharCode item, Fixed& value, Bound<int> unit) {
  const auto get = [&value] { return FixedToReal(value); };
  return Measure(item, {value, get, [&value](double real) { value = RoundToFixed(real); }}, std::move(unit));
}

// Positions count from 0 whatever the control, as AccessByPosition arranges.
FormField& Form::Choice(FourCharCode item, Bound<int> position) {
  if (auto* popup = root_.FindSubView<TPopup>(item)) return Bind(*popup, position, ChoiceAccess(*popup));
  if (auto* list = root_.FindSubView<TTextListView>(item)) return Bind(*list, position, ChoiceAccess(*list));
  auto& radios = Get<TRadioCluster>(item);
  return Bind(radios, position, ChoiceAccess(radios));
}

FormField& Form::Check(FourCharCode item, Bound<bool> checked) {
  auto& box = Get<TCheckBox>(item);
  return Bind(box, checked, AccessBy<bool>(box, &TCheckBox::SetChecked, &TCheckBox::IsChecked));
}

FormField& Form::Text(FourCharCode item, Bound<std::string> text) {
  if (auto* area = root_.FindSubView<TTEView>(item)) {
    return Bind(*area, text, AccessBy<std::string>(*area, &TTEView::SetText, &TTEView::GetText));
  }
  auto& field = Get<TEditText>(item);
  return Bind(field, text, AccessBy<std::string>(field, &TEditText::SetText, &TEditText::GetText));
}

// Without a picker of its own the patch uses ChooseSystemColor.
FormField& Form::Color(FourCharCode item, Bound<RGB16Color> color, TColorPatch::Picker picker) {
  auto& patch = Get<TColorPatch>(item);
  patch.SetPicker(picker ? std::move(picker) : ChooseSystemColor);
  return Bind(patch, color, AccessBy<RGB16Color>(patch, &TColorPatch::SetColor, &TColorPatch::GetColor));
}

// Runs one way only. `read` answers nothing, so Take never reports a change or calls the empty
// setter, and the text is written again only when the function answers different words.
FormField& Form::Label(FourCharCode item, std::function<std::string()> text) {
  auto& label = Get<TStaticText>(item);
  return Bind<std::string>(
      label, {std::move(text), [](const std::string&) {}},
      {[&label](const std::string& words) { label.SetText(words); }, [] { return std::nullopt; }});
}

// No variable is bound. The action hangs on the event number that the control itself reports.
FormField& Form::Button(FourCharCode item, Action action) {
  return Item(item).On(Get<TControl>(item).GetEventNumber(), std::move(action));
}
