#pragma once

#include "print/dialogs/job_dialog.h"
#include "print/dialogs/printers.h"

class Features;
struct ViewMenuState;

// What to do with a selection, and with a photo that is larger than the paper.
enum class FitQuestion { kAsk, kSettledByPreview };

// Leads from a command to a finished job. It lives for one command. Cancel, at any step, is a silent failure.
//
//   TImagePrintHandler(document).DoPrintCommand({.isMirrored = true});
class TImagePrintHandler {
public:
  // Asks the print service for its printers.
  explicit TImagePrintHandler(TImageDocument& document);

  TImageDocument& Document() const { return document_; }
  // Printer and paper for this command only: the next one finds them as they were, but for what the user
  // changes in a dialog.
  PrinterChoice& Choice() { return choice_; }
  PrinterPage Page() const;
  // Turns the paper to suit a large photo, or the way that a project lies.
  void MatchOrientation(const LayoutOptions& layout = {});

  // The checks, the print dialog and the job. What to do with a selection or an overhang is asked, but after
  // a preview the photo is printed as that has shown it: all of it, fitted to the paper.
  void DoPrintCommand(LayoutOptions layout = {}, FitQuestion fit = FitQuestion::kAsk);

private:
  // False if there was nothing to decide.
  bool ConfirmFit(LayoutOptions& layout, FitQuestion question) const;
  void ConfirmResolution(const LayoutOptions& layout) const;
  void PrintDocument(JobDialogOptions options) const;

  TImageDocument& document_;
  Printers& printers_;
  PrinterChoice choice_;
};

bool CanPrint(const ViewMenuState& state);

void InstallPrintCommands(Features& features);
