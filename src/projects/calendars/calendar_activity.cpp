/*
 * Leads the user through language, month or whole year, year, and design, and then opens the
 * calendar made from those choices. Each button press stores one choice in a member, and nothing
 * is built until a design is picked. MakeCalendar then combines the choices, with this year and
 * the whole-year kind standing in for what was left open. It also lists the ornaments that belong
 * to the design, which the artwork step offers afterwards.
 */
#include "projects/calendars/calendar_activity.h"

#include <ctime>

#include "codes/product/buttons.h"
#include "codes/product/tips.h"
#include "codes/projects/calendars.h"
#include "codes/projects/cards.h"
#include "document/view/image_view.h"
#include "foundation/resources/resources.h"
#include "framework/controls/popup.h"
#include "framework/dialogs/form.h"
#include "framework/menus/menu.h"
#include "product/controller/button_commands.h"
#include "product/controller/product_hooks.h"
#include "projects/templates/open_project.h"

namespace {

std::chrono::year_month ThisMonth() {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  // The C library counts years from 1900 and months from 0: March 2025 arrives as 125 and 2, and
  // becomes 2025 and 3.
  return std::chrono::year(1900 + local.tm_year) / (local.tm_mon + 1);
}

}  // namespace

ActivityRow TQLCalendarActivity::Row() {
  return TQLProjectActivity::Row(kButtonCalendar, MakeActivity<TQLCalendarActivity>,
                                 {kButtonCalendarLanguage, kButtonOneMonth, kButtonWholeYear, kButtonThisYear,
                                  kButtonNextYear, kButtonInTwoYears, kButtonInThreeYears, kButtonInFourYears,
                                  kButtonShowCalendarDesigns, kButtonShowCalendarArtwork});
}

TQLCalendarActivity::TQLCalendarActivity(const ActivityRow& row)
    : TQLProjectActivity(row), languages_(CalendarLanguages()), today_(ThisMonth()), month_(today_.month()) {
  // With fewer than two languages there is nothing to ask.
  if (languages_.size() < 2) LeaveOutStep(kPageStepLanguage);
}

// Relies on the five year buttons having consecutive numbers, in the order of the years. If today
// is in 2025, kButtonInTwoYears is 2 past kButtonThisYear and gives 2027. Other buttons give
// nullopt, which callers use as the test for a year button.
std::optional<std::chrono::year> TQLCalendarActivity::YearOfButton(ButtonNumber button) const {
  if (button < kButtonThisYear || button > kButtonInFourYears) return std::nullopt;
  return today_.year() + std::chrono::years(button - kButtonThisYear);
}

bool TQLCalendarActivity::DoCommand(ButtonNumber button) {
  if (const auto year = YearOfButton(button)) {
    year_ = year;
    PostTip(kTipDesignIsNext);
    return true;
  }
  switch (button) {
    case kButtonCalendarLanguage: AskForLanguage(); break;
    case kButtonWholeYear: ChooseKind(CalendarKind::kYear); break;
    case kButtonOneMonth: AskForMonth(); break;
    case kButtonShowCalendarDesigns: ShowCalendarDesigns(); break;
    case kButtonShowCalendarArtwork: ShowCalendarParts(); break;
    default: return TQLProjectActivity::DoCommand(button);
  }
  return true;
}

void TQLCalendarActivity::AdjustButton(PageButton& button) const {
  if (const auto year = YearOfButton(button.number)) {
    button.title = std::to_string(int{*year});
    // Both sides are optional; as long as no year has been chosen, none of the buttons is lit.
    button.lit = year == year_;
  }
  if (button.number == kButtonCalendarLanguage) button.title = languages_.at(language_) + "…";
  if (button.number == kButtonWholeYear) button.lit = kind_ == CalendarKind::kYear;
  if (button.number == kButtonOneMonth) button.lit = kind_ == CalendarKind::kMonth;
  TQLProjectActivity::AdjustButton(button);
}

bool TQLCalendarActivity::IsDone(ButtonNumber button) const {
  // The month button answers for both kinds, so choosing the whole year marks it done too.
  if (button == kButtonOneMonth) return kind_.has_value();
  return YearOfButton(button) ? year_.has_value() : TQLProjectActivity::IsDone(button);
}

// Each step checks for what the step before it should have supplied. An answer other than 0 also
// keeps StepChanged from opening the picker by itself, though the user can still press the design
// button and get the defaults.
TipNumber TQLCalendarActivity::TipOnArrival() const {
  switch (ShownStep()) {
    case kPageStepYear: return kind_ ? 0 : kTipChooseCalendarKind;
    case kPageStepCalendarDesign: return year_ ? 0 : kTipChooseYear;
    case kPageStepCalendarArtwork: return FrontProject() ? 0 : kTipChoiceMissing;
    default: return TQLProjectActivity::TipOnArrival();
  }
}

void TQLCalendarActivity::AskForLanguage() {
  Form form(kViewCalendarLanguage);
  auto& popup = form.Get<TPopup>("lang"_code);
  // Starting from an empty menu makes the names its only items. Items count from 1 and language_
  // from 0, so language 0 is item 1.
  popup.SetMenu(TMenu(0, {}), 0);
  for (const std::string& name : languages_) popup.AppendItem(name);
  popup.SetCurrentItem(language_ + 1);
  form.Choice("lang"_code, language_);
  form.Run();
}

void TQLCalendarActivity::AskForMonth() {
  // The form counts from 0 and the calendar from 1: March is 3, shown as index 2, and turned back
  // into 3 after the form has run.
  int index = static_cast<int>(unsigned{month_}) - 1;
  Form form(kViewMonth);
  form.Choice("clus"_code, index);
  form.Run();
  month_ = std::chrono::month(index + 1);
  ChooseKind(CalendarKind::kMonth);
}

void TQLCalendarActivity::ChooseKind(CalendarKind kind) {
  kind_ = kind;
  PostTip(kTipYearIsNext);
}

void TQLCalendarActivity::ShowCalendarDesigns() {
  const CalendarKind kind = kind_.value_or(CalendarKind::kYear);
  // The kind travels with the list, so a design is always opened as the kind it was listed for.
  // The callback also holds this activity, which is why the picker must be closed before the
  // activity goes; the base class does so in End.
  PickForNewProject(ListCalendarDesigns(language_ + 1, kind),
                    [this, kind](const std::filesystem::path& design) { MakeCalendar(design, kind); });
}

void TQLCalendarActivity::MakeCalendar(const std::filesystem::path& design, CalendarKind kind) {
  // Year and month are read when the design is picked, not when the picker opens.
  const std::chrono::year year = year_.value_or(today_.year());
  OpenTemplateProject(kind == CalendarKind::kMonth ? MonthCalendarFiles(design, year / month_)
                                                   : YearCalendarFiles(design, year));
  ornaments_ = ListCalendarOrnaments(design, kind);
  PostTip(kTipChoiceMade);
}

void TQLCalendarActivity::ShowCalendarParts() const {
  if (!FrontProject()) return AdviseOrAlert(kTipChoiceMissing, kAlertChoiceMissing);
  // Uses ShowTemplatePicker directly, because PickForNewProject refuses while a project is in
  // front, and here one is required.
  ShowTemplatePicker(ornaments_, ReplaceCalendarPart);
}

// By now the calendar may have been closed, and a photo opened.
void TQLCalendarActivity::ReplaceCalendarPart(const std::filesystem::path& file) {
  if (!FrontProject()) return AdviseOrAlert(kTipChoiceMissing, kAlertChoiceMissing);
  // FrontProject has just shown that there is an active view. The span covers the one path without
  // copying it.
  PlaceTemplateFilesInLayer(*ActiveImageView(), {&file, 1}, GetString(kStringCalendarArtworkLayer));
  PostTip(kTipRetypeWords);
}
