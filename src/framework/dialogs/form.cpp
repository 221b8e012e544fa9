/*
 * Keeps views and the variables bound to them in step, both ways. A filter on the root hands the
 * events of views to Hear, which takes a changed entry into its variable, gathers the actions that
 * it calls for and runs them through Perform; that ends with a Refresh, so conditions and other
 * fields follow. While the form itself writes to the views, showing_ is set, and events that this
 * causes are ignored. Pose remembers the variables before it opens the dialog, so that cancelling
 * can put them back.
 */
#include "framework/dialogs/form.h"

#include <ranges>
#include <utility>

#include "core/scope_guard.h"
#include "framework/controls/number_field.h"
#include "framework/controls/static_text.h"
#include "framework/events/event_filter.h"

namespace {

void SetUsable(TView& view, bool usable) {
  if (view.IsEnabled() != usable) view.SetEnabled(usable);
  if (auto* control = dynamic_cast<TControl*>(&view)) control->SetDimmed(!usable);
}

void CommitNumbersIn(TView& view) {
  if (auto* number = dynamic_cast<TFixedPoint*>(&view); number && number->IsEnabled()) number->CommitValue();
  for (const auto& subView : view.SubViews()) CommitNumbersIn(*subView);
}

}  // namespace

FormField& FormField::OnChange(Action action) {
  changeActions_.push_back(std::move(action));
  return *this;
}

FormField& FormField::On(EventNumber event, Action action) {
  eventActions_.emplace_back(event, std::move(action));
  return *this;
}

FormField& FormField::EnabledIf(Condition condition) {
  enabledIf_ = std::move(condition);
  // Form::Add makes this a Refresh, so the condition is asked at once: whatever it reads must
  // exist by now.
  conditionsChanged_();
  return *this;
}

FormField& FormField::ShownIf(Condition condition) {
  shownIf_ = std::move(condition);
  conditionsChanged_();
  return *this;
}

// The form hears an event before its root does, so the root's DoEvent finds the variables up to date.
class Form::Listener : public TEventFilter {
public:
  explicit Listener(Form& form) : TEventFilter("form"_code), form_(form) {}

  void PassEvent(EventNumber number, TEventTarget* source, TEvent* event) override {
    // What Hear runs may destroy the form or the view that sent the event. If either is gone, the
    // event ends here and no member is touched.
    const TWeakRef<Listener> alive = this;
    const TWeakRef<TView> view = dynamic_cast<TView*>(source);
    if (view) {
      // Holding the event back keeps the dialog open. Cancel is let through without a check.
      if (number == kEventDismiss && view->Identifier() != kCancelItem && !form_.Accepts()) return;
      form_.Hear(number, *view);
      if (!alive || !view) return;
    }
    TEventFilter::PassEvent(number, source, event);
  }

private:
  Form& form_;
};

Form::Form(ViewNumber dialog) : ownDialog_(CreateWindowFromResource<TKVDialog>(dialog)), root_(*ownDialog_) {
  Listen();
}

Form::Form(TView& root) : root_(root) {
  Listen();
}

Form::~Form() {
  // The root may outlive the form, and its filter holds a reference to the form. The weak
  // reference is empty if the filter is gone already.
  if (listener_) root_.RemoveFilter(*listener_);
}

void Form::Listen() {
  auto listener = std::make_unique<Listener>(*this);
  listener_ = listener.get();
  root_.AddFilter(std::move(listener));
  if (auto* dialog = dynamic_cast<TKVDialog*>(&root_))
    reset_ = dialog->resetPressed.Connect([this] { Reset(); });
}

FormField& Form::Add(std::unique_ptr<FormField> newField) {
  FormField& field = *fields_.emplace_back(std::move(newField));
  field.conditionsChanged_ = [this] { Refresh(); };
  // Remembered when bound, so Reset has values to go back to even in a form that is never posed.
  field.Remember();
  const ScopedValue showing(showing_, true);
  field.Show(When::kAlways);
  return field;
}

FormField& Form::Item(FourCharCode item) {
  return Add(std::make_unique<FormField>(Get(item)));
}

Form& Form::OnChange(Action action) {
  changeActions_.push_back(std::move(action));
  return *this;
}

Form& Form::AcceptIf(FormField::Condition condition) {
  acceptConditions_.push_back(std::move(condition));
  return *this;
}

Form& Form::AllowReset() {
  Dialog().SetAlternateMode(true);
  return *this;
}

TKVDialog& Form::Dialog() const {
  auto* dialog = dynamic_cast<TKVDialog*>(root_.GetWindow());
  if (!dialog) FailProgramError();
  return *dialog;
}

void Form::Hear(EventNumber event, const TView& source) {
  if (showing_) return;
  // Actions are copied first and run after the loop, because one that adds a field or destroys the
  // form would pull fields_ away from under it.
  std::vector<Action> actions;
  bool changed = false;
  for (const auto& field : fields_) {
    // An event from a part of a control counts for its field here, while the actions of On need
    // the field's view itself as the source.
    if (source.IsWithin(field->view_) && field->Take(When::kIfChanged)) {
      changed = true;
      std::ranges::copy(field->changeActions_, std::back_inserter(actions));
    }
    for (const auto& [number, action] : field->eventActions_) {
      if (number == event && &source == &field->view_) actions.push_back(action);
    }
  }
  if (changed) std::ranges::copy(changeActions_, std::back_inserter(actions));
  // A change without any action still goes to Perform, for the Refresh at its end.
  if (changed || !actions.empty()) Perform(actions);
}

// An action may do away with the form. One that fails may have assigned something first.
void Form::Perform(const std::vector<Action>& actions) {
  const TWeakRef<Listener> alive = listener_;
  const std::optional<Failure> failure = Protect([&] {
    for (const Action& action : actions) {
      if (alive) action();
    }
  });
  if (alive) Refresh();
  if (failure) throw *failure;
}

// What the user accepts is what the fields show, also where a variable was out of their range.
bool Form::Accepts() {
  if (!root_.Validate()) return false;
  for (const auto& field : fields_) {
    // Fields that are disabled or hidden are left out, so their variables keep what they have.
    if (field->view_.IsEnabled() && field->view_.IsShownInWindow()) field->Take(When::kAlways);
  }
  return std::ranges::all_of(acceptConditions_, [](const auto& condition) { return condition(); });
}

void Form::Refresh() {
  Show(When::kIfChanged);
}

void Form::Show(When when) {
  const ScopedValue showing(showing_, true);
  std::vector<bool> wasEnabled;
  // Noted before the conditions run, to tell which fields they switch. One that is switched is
  // shown with kAlways, even in a Refresh.
  for (const auto& field : fields_) wasEnabled.push_back(field->view_.IsEnabled());
  ApplyConditions(root_, std::nullopt);
  for (size_t i = 0; i < fields_.size(); ++i) {
    // An entry that is not valid does not outlast being greyed.
    fields_[i]->Show(fields_[i]->view_.IsEnabled() == wasEnabled[i] ? when : When::kAlways);
  }
}

// `enabled` is empty where no condition has a say.
void Form::ApplyConditions(TView& view, std::optional<bool> enabled) {
  for (const auto& field : fields_) {
    if (&field->view_ != &view) continue;
    TStaticText* label = LabelOf(view);
    if (field->enabledIf_) {
      // The answer for a superview comes down with `enabled`, and a condition can only narrow it:
      // below a disabled view it is not even asked.
      enabled = enabled.value_or(true) && field->enabledIf_();
      if (label) SetUsable(*label, *enabled);
    }
    if (field->shownIf_) {
      const bool shown = field->shownIf_();
      view.SetShown(shown);
      if (label) label->SetShown(shown);
    }
  }
  if (enabled) SetUsable(view, *enabled);
  for (const auto& subView : view.SubViews()) ApplyConditions(*subView, enabled);
}

void Form::PutBack() {
  // Backwards, for fields that share a variable: if it was 5 when the first was remembered and 8
  // at the second, it ends as 5.
  for (const auto& field : fields_ | std::views::reverse) field->PutBack();
}

void Form::Reset() {
  PutBack();
  Show(When::kAlways);
  // The form's own actions run here, not those of the fields. They are copied because one of them
  // may destroy the form and changeActions_ with it.
  Perform(std::vector(changeActions_));
}

void Form::CommitEntries() {
  CommitNumbersIn(root_);
}

FourCharCode Form::Pose(TSettingsRecord* position) {
  for (const auto& field : fields_) field->Remember();
  Show(When::kAlways);
  // Cancel until the dialog answers, so a failure while it is open puts the variables back too.
  FourCharCode answer = kCancelItem;
  const std::optional<Failure> failure =
      Protect([&] { answer = position ? position->PoseAtSavedPosition(Dialog()) : Dialog().PoseModally(); });
  if (answer == kCancelItem) PutBack();
  if (failure) throw *failure;
  return answer;
}

void Form::Run() {
  RequireOk(Pose());
}

void Form::Run(TSettingsRecord& position) {
  RequireOk(Pose(&position));
}

void Form::RequireOk(FourCharCode answer) {
  if (answer == kOkItem) return;
  // Pose has done this for Cancel already; the other buttons need it here.
  PutBack();
  RaiseFailure(kErrSilent);
}
