/*
 * Holds the one table of replaceable services and gives it an alert that ends up as a line on
 * standard error.
 */
#include "foundation/services.h"

#include <cstdio>

#include "foundation/failure_report.h"
#include "platform/clock.h"

namespace {

int PrintAlert(const AlertRequest& alert) {
  std::string line = "alert " + std::to_string(alert.number);
  if (alert.value != 0) line += " (" + std::to_string(alert.value) + ")";
  for (const std::string& text : alert.texts) {
    if (!text.empty()) line += " | " + text;
  }
  std::fprintf(stderr, "%s\n", line.c_str());
  return kFirstButton;
}

}  // namespace

Services::Services() : showAlert(PrintAlert), ticks(platform::TickCount) {}

Services& GetServices() {
  // Built on the first call, so static initialisers elsewhere can already use it.
  static Services services;
  return services;
}
