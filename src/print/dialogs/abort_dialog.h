#pragma once

#include <functional>
#include <string>

#include "framework/dialogs/dialog.h"
#include "print/job/print_document.h"

// Stands in front while the program prints or waits for the print service.
class TPrintAbortDialog : public TKVDialog {
public:
  using TKVDialog::TKVDialog;
  using Work = std::function<void(const PrintPoll& poll)>;

  // Each `poll` serves the windows, and fails silently once the user has cancelled. Failures are passed on.
  static void RunWork(const std::string& text, const Work& work);

protected:
  void DoEvent(EventNumber number, TEventTarget* source, TEvent* event) override;
  void CloseRequested() override { isCancelled_ = true; }

private:
  void Poll() const;

  bool isCancelled_ = false;
};
