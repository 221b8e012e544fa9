#pragma once

#include <optional>

#include "print/dialogs/job_dialog.h"

class Features;
class Printers;
struct ViewMenuState;

// What to do with a photo that is larger than the paper.
enum class FitQuestion { kAsk, kSettledByPreview };

// Leads from a command to a finished job. It lives for one command. Cancel, at any step, is a silent failure.
//
//   TImagePrintHandler(document).DoPrintCommand({.isMirrored = true});
class TImagePrintHandler {
public:
  // Asks the print service for its printers.
  explicit TImagePrintHandler(TImageDocument& document);
  ~TImagePrintHandler();

  TImageDocument& Document() const { return document_; }
  // Of the chosen printer and paper.
  PrinterPage Page() const;
  // For this command only: the next photo finds the paper as it was.
  void TurnPaper(PageOrientation orientation);
  // Turns the paper to suit a large photo, and the PDF printer's the way that a project lies. False if a
  // project and the paper still disagree.
  bool MatchOrientation(const LayoutOptions& layout = {});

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
  std::optional<PageOrientation> usualOrientation_;  // if it was turned
};

bool CanPrint(const ViewMenuState& state);

void InstallPrintCommands(Features& features);
