#pragma once

#include <optional>

#include "formats/paper/paper_file.h"

class TImageDocument;

// Letter rather than A4. It decides which templates and which sheets the user gets.
bool UsesLetterPaper();

// The sheets of labels and card that the program knows, and the one that is printed on.
class Papers {
public:
  // Read when it is first asked for; empty if the file is missing.
  const PaperTable& Table();
  // Reads the file anew; no sheet is current then.
  void Reload();

  // As the table has it. Printing wants it InInches.
  const std::optional<PaperRow>& Current() const { return current_; }
  // A sheet that is not known leaves none current. An empty description stands for any.
  void SetCurrentPaper(std::string_view group, std::string_view name, std::string_view description = {});
  void ClearCurrentPaper() { current_.reset(); }
  // Nothing changes unless the document names a sheet.
  void SelectPaperOf(const TImageDocument& document);

private:
  std::optional<PaperTable> table_;
  std::optional<PaperRow> current_;
};

// Those of the running program.
Papers& GetPapers();
