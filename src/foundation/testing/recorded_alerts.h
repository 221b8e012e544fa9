#pragma once

#include <functional>
#include <vector>

#include "core/scope_guard.h"
#include "foundation/services.h"

// While it lives, alerts are not shown but noted here, and answered at once.
class RecordedAlerts {
public:
  std::vector<AlertRequest> shown;
  int answer = kFirstButton;

private:
  int Note(const AlertRequest& alert) {
    shown.push_back(alert);
    return answer;
  }

  ScopedValue<decltype(Services::showAlert)> service_{GetServices().showAlert,
                                                      std::bind_front(&RecordedAlerts::Note, this)};
};
