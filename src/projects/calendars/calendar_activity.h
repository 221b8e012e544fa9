#pragma once

#include <chrono>
#include <optional>
#include <string>
#include <vector>

#include "projects/cards/project_activity.h"

// A month or a whole year, for this year or one of the next four. What has not been chosen is the whole of
// this year.
class TQLCalendarActivity : public TQLProjectActivity {
public:
  explicit TQLCalendarActivity(const ActivityRow& row);

  static ActivityRow Row();

  bool DoCommand(ButtonNumber button) override;
  void AdjustButton(PageButton& button) const override;
  bool IsDone(ButtonNumber button) const override;

private:
  TipNumber TipOnArrival() const override;
  std::optional<std::chrono::year> YearOfButton(ButtonNumber button) const;
  void AskForLanguage();
  void AskForMonth();
  void ChooseKind(CalendarKind kind);
  void ShowCalendarDesigns();
  void MakeCalendar(const std::filesystem::path& design, CalendarKind kind);
  void ShowCalendarParts() const;
  static void ReplaceCalendarPart(const std::filesystem::path& file);

  std::vector<std::string> languages_;
  std::chrono::year_month today_;
  int language_ = 0;  // counts from 0
  std::optional<CalendarKind> kind_;
  std::chrono::month month_;
  std::optional<std::chrono::year> year_;
  std::vector<TemplateEntry> ornaments_;  // of the calendar that was made
};
