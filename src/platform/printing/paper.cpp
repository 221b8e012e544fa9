/*
 * Compares paper sizes and picks the local one from the locale's name in the environment.
 */
#include "platform/printing/paper.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>

namespace platform {
namespace {

constexpr std::string_view kLetterCountries[] = {"_US", "_CA", "_MX", "_PR", "_PH", "_CL", "_CO",
                                                 "_CR", "_GT", "_NI", "_PA", "_SV", "_VE"};

// The name alone is asked, since the locale itself is often not installed.
std::string_view NameOfPaperLocale() {
  // The first variable that is set and not empty wins, as for locales generally.
  for (const char* variable : {"LC_ALL", "LC_PAPER", "LANG"}) {
    if (const char* name = std::getenv(variable); name && *name) return name;
  }
  return {};
}

}  // namespace

bool Paper::HasSize(LongPoint other) const {
  // One millimetre, so widths of 21000 and 21590 stay apart.
  constexpr int kTolerance = 100;
  return std::abs(size.v - other.v) <= kTolerance && std::abs(size.h - other.h) <= kTolerance;
}

LongPoint LocalPaperSize() {
  const auto isNamed = [locale = NameOfPaperLocale()](std::string_view country) {
    return locale.find(country) != locale.npos;
  };
  // "en_US.UTF-8" contains "_US" and gives Letter; "C" or no name at all gives A4.
  return std::ranges::any_of(kLetterCountries, isNamed) ? kLetterSize : kA4Size;
}

}  // namespace platform
