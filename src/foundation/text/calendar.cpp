/*
 * Formats a time in the local zone by a pattern. The stream gets the classic locale, because
 * put_time would otherwise take the names of days and months from the global one.
 */
#include "foundation/text/calendar.h"

#include <iomanip>
#include <locale>
#include <sstream>

namespace {

std::string Format(std::time_t time, const char* pattern) {
  std::tm local{};
  localtime_r(&time, &local);
  std::ostringstream text;
  text.imbue(std::locale::classic());
  text << std::put_time(&local, pattern);
  return text.str();
}

}  // namespace

std::string FormatCalendarDate(std::time_t time) {
  return Format(time, "%a %b %d %Y");
}

std::string FormatCalendarTime(std::time_t time) {
  return Format(time, "%H:%M:%S");
}
