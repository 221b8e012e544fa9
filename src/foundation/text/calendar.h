#pragma once

#include <ctime>
#include <string>

// Local time as files record it, in English whatever the user's language: "Sun Dec 06 2026" and "05:26:27".
std::string FormatCalendarDate(std::time_t time);
std::string FormatCalendarTime(std::time_t time);
