#pragma once

#include <array>
#include <filesystem>
#include <string>
#include <string_view>

namespace platform {

// How the user writes numbers, in plain ASCII. Neither of the others is ever the decimal separator.
struct NumberSeparators {
  char decimal = '.';
  char thousands = ',';
  char list = ',';
};

NumberSeparators GetNumberSeparators();
// What was typed, with the digits and decimal signs of all scripts as the ASCII ones of this locale.
std::string WithPlainDigits(std::string_view number);
// The day, as "12 Jun 2024".
std::string DateText(std::filesystem::file_time_type time);
// Names are in the order that people expect by it: without case and accents, and 2 before 10.
std::string SortKey(std::string_view name);
// Centimetres rather than inches.
bool IsMetricMeasure();

// In the forms that stand alone, as on a calendar. The week starts with Sunday.
struct CalendarNames {
  std::array<std::string, 12> months;
  std::array<std::string, 7> shortDays;
  std::array<std::string, 7> dayLetters;
};

// Of a locale such as "pt_BR", installed or not.
CalendarNames CalendarNamesIn(std::string_view locale);

}  // namespace platform
