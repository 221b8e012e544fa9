#pragma once

#include "print/job/print_document.h"
#include "print/job/print_resolution.h"
#include "print/job/printer_device.h"

struct PrintJob {
  PrinterPage page;
  LayoutOptions layout = {};
  ResolutionChoice resolution = ResolutionChoice::kFinest;
  bool inGreys = false;
  bool isOnPaper = true;  // which the user turns between two pages
  int firstPage = 1;      // both exist
  int lastPage = 1;
};

// Prints the pages and ends the job. After a failure, or if the user stops between two pages, it is not
// ended. Fills the progress step that is open.
void PrintPages(const TImageDocument& document, const PrintJob& job, PrinterDevice& device,
                const PrintPoll& poll);

// Where the copies of a piece go.
std::vector<MapPlace> PlacesOf(const PagePiece& piece, const PageLayout& layout,
                               const LayoutOptions& options);
