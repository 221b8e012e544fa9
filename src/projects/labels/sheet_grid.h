#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "formats/paper/paper_file.h"
#include "print/job/page_layout.h"

// How many copies a sheet takes. Points count rows and columns.
struct GridChoices {
  LongPoint largest;
  LongPoint usual;
  std::optional<LabelCells> labels = {};
};

inline constexpr int32_t kMostCopiesInLine = 20;

// Without a sheet of labels, as many as fit at their true size. A photo that is too large even for one is
// fitted to its cell, so it can have any number.
GridChoices ComputeMaxGrid(const TImageDocument& document, const PrinterPage& page,
                           const std::optional<PaperRow>& sheet);

// Keeps to that many copies as far as another page has room for them. Who takes the usual number gets what is
// usual there.
std::function<SheetGrid(const PrinterPage&)> GridForAnyPage(const TImageDocument& document,
                                                            const std::optional<PaperRow>& sheet,
                                                            LongPoint copies, bool isUsual);

// What the job may need of the disk on its way to the printer.
int64_t EstimateJobBytes(const TImageDocument& document, const PageLayout& layout);
