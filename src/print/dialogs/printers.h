#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/printing/print_service.h"
#include "print/job/page_layout.h"

struct PrinterChoice {
  std::optional<std::string> queue;               // nothing: whichever is the desktop's default
  std::map<std::string, platform::Paper> papers;  // for each queue
  PageOrientation orientation = PageOrientation::kPortrait;
  bool isOrientationChosen = false;  // by the user; until then each print starts upright

  // Takes over what a user has changed of `offered`. What a job had set there for itself is left out.
  void TakeChanges(const PrinterChoice& offered, const PrinterChoice& answered);

  friend bool operator==(const PrinterChoice&, const PrinterChoice&) = default;
};

// The printers as they were at the last Refresh, and what a choice among them amounts to. A printer or paper
// that has gone gives way to the default.
class Printers {
public:
  // Asks the print service. Cancel is a silent failure.
  void Refresh();
  // The default first and the PDF printer last, so never empty.
  const std::vector<platform::PrinterName>& List() const { return list_.printers; }

  int IndexOf(const PrinterChoice& choice) const;
  const platform::PrinterName& NameOf(const PrinterChoice& choice) const {
    return List().at(size_t(IndexOf(choice)));
  }
  bool IsPdfPrinter(const PrinterChoice& choice) const;
  // Asks that printer, if it has not been asked yet. The three that follow need this.
  void Choose(PrinterChoice& choice, int index);
  const std::vector<platform::Paper>& PapersOf(const PrinterChoice& choice) const;
  platform::Paper PaperOf(const PrinterChoice& choice) const;
  // Takes paper of that size, if the printer has it.
  void SuitPaper(PrinterChoice& choice, LongPoint size) const;
  PrinterPage PageOf(const PrinterChoice& choice) const;
  // Lays the paper the way that a photo does which overhangs it, unless the user has chosen a way. Projects
  // and sheets of several copies are left alone.
  void SuitOrientation(PrinterChoice& choice, const TImageDocument& document,
                       const LayoutOptions& layout = {}) const;

  std::string PaperName(const PrinterChoice& choice, const platform::Paper& paper) const;
  // Why there are no printers, or why this one would not print now. Mostly empty.
  std::string TroubleWith(const PrinterChoice& choice) const;

  // For every job to start from. Each works on a copy, which may suit its own paper.
  PrinterChoice chosen;

private:
  struct Known {
    platform::PrinterDescription description;
    bool hasAnswered = true;
  };

  void GetToKnow(const PrinterChoice& choice, std::chrono::steady_clock::time_point deadline);
  const Known& KnownOf(const PrinterChoice& choice) const { return known_.at(NameOf(choice).queue); }

  platform::PrinterList list_;
  std::map<std::string, Known> known_;
};

// Those of the running program.
Printers& GetPrinters();
