#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "codes/framework/controls.h"
#include "framework/controls/number_text.h"
#include "framework/dialogs/dialog.h"
#include "framework/dialogs/form_field.h"
#include "framework/dialogs/settings_record.h"

struct NumberSettings {
  NumberRange range;
  NumberFormat format = {};
};

// Binds the fields of a dialog, a palette or any other tree of views to variables:
//
//   Form form(kViewRotate);
//   form.Number("angl"_code, angle, {.range = {-35999, 35999}, .format = {.decimals = 2}});
//   form.Choice("way "_code, way).EnabledIf([&] { return angle != 0; });
//   form.OnChange(preview).Run(position);  // Cancel ends the caller's work here
//
// A variable follows its field at once, whenever the entry is valid; cancelling a dialog puts all of them
// back. After each change and each action the other fields follow their variables, so an action only has to
// assign. The variables and the views must be there as long as the form is used.
class Form {
public:
  using Action = FormField::Action;

  // Makes this dialog, and owns it.
  explicit Form(ViewNumber dialog);
  // For views that are there already. The form may be a member of `root`, bound in its DoPostCreate.
  explicit Form(TView& root);
  ~Form();
  Form(const Form&) = delete;
  Form& operator=(const Form&) = delete;

  // A TFixedPoint, TEditSlider or TSlider. 1.5 with two decimals is 150.
  FormField& Number(FourCharCode item, Bound<int32_t> value, const NumberSettings& settings);
  // A TFixedPoint that may be left blank.
  FormField& NumberOrBlank(FourCharCode item, Bound<std::optional<int32_t>> value,
                           const NumberSettings& settings);
  // A TUnitField: the value is in its base unit, and units count from 1. Another unit leaves the value alone.
  FormField& Measure(FourCharCode item, Bound<double> value, Bound<int> unit);
  FormField& Measure(FourCharCode item, Fixed& value, Bound<int> unit);
  // A pop-up, a list, or a cluster of radio buttons. The first choice is 0 (or false); separators don't
  // count.
  FormField& Choice(FourCharCode item, Bound<int> position);
  // With a value for each choice. One that is not among them shows as the first.
  template <typename Value>
  FormField& Choice(FourCharCode item, Value& variable, std::vector<std::type_identity_t<Value>> values) {
    const auto find = [&variable, values] {
      return int(std::ranges::find(values, variable) - values.begin());
    };
    return Choice(item, {variable, find, [&variable, values](int at) { variable = values.at(size_t(at)); }});
  }
  FormField& Check(FourCharCode item, Bound<bool> checked);
  // A TEditText or TTEView.
  FormField& Text(FourCharCode item, Bound<std::string> text);
  // A TColorPatch. Without a picker a click opens the desktop's.
  FormField& Color(FourCharCode item, Bound<RGB16Color> color,
                   std::function<std::optional<RGB16Color>(RGB16Color)> picker = {});
  // A TStaticText that shows what follows from the variables.
  FormField& Label(FourCharCode item, std::function<std::string()> text);
  FormField& Button(FourCharCode item, Action action);
  // Any view, for its events or to grey or hide it.
  FormField& Item(FourCharCode item);
  // A control of your own. It is read after every event that comes from it or from a view in it.
  template <typename Value>
  FormField& Bind(TView& view, Bound<Value> value, std::type_identity_t<FieldAccess<Value>> access) {
    return Add(std::make_unique<BoundField<Value>>(view, std::move(value), std::move(access)));
  }

  // After any field's own OnChange, and after Reset.
  Form& OnChange(Action action);
  // Asked before any button but Cancel ends the dialog, when all entries are valid. One that says no has told
  // the user why.
  Form& AcceptIf(FormField::Condition condition);
  // While Alt is held, Cancel reads "Reset" and does that.
  Form& AllowReset();

  // Shows what was assigned to the variables from outside the form.
  void Refresh();
  // Back to the values that there were when the dialog opened, or else when they were bound.
  void Reset();
  // Mends the numbers that are not valid, without an alert: for a palette that loses the keyboard.
  void CommitEntries();

  // Answers the button that ended the dialog. With a record it opens where the user left it.
  FourCharCode Pose(TSettingsRecord* position = nullptr);
  // Any answer but kOkItem puts the variables back and fails silently.
  void Run();
  void Run(TSettingsRecord& position);

  TKVDialog& Dialog() const;
  template <std::derived_from<TView> View = TView>
  View& Get(FourCharCode item) const {
    return root_.RequireSubView<View>(item);
  }

private:
  class Listener;
  using When = FormField::When;

  void Listen();
  FormField& Add(std::unique_ptr<FormField> field);
  void Hear(EventNumber event, const TView& source);
  void Perform(const std::vector<Action>& actions);
  bool Accepts();
  void Show(When when);
  void ApplyConditions(TView& view, std::optional<bool> enabled);
  void PutBack();
  void RequireOk(FourCharCode answer);

  std::unique_ptr<TKVDialog> ownDialog_;
  TView& root_;
  TWeakRef<Listener> listener_;
  Connection reset_;
  std::vector<std::unique_ptr<FormField>> fields_;
  std::vector<Action> changeActions_;
  std::vector<FormField::Condition> acceptConditions_;
  bool showing_ = false;
};
