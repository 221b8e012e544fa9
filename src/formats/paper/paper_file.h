#pragma once

#include <string>
#include <string_view>
#include <vector>

// Sheets of labels and card, as paper.dat describes them.

inline constexpr std::string_view kPaperFileName = "paper.dat";

// The file has these letters.
enum class PaperRegion : char { kA4 = 'A', kLetter = 'U' };
enum class SheetOrientation : char { kPortrait = 'P', kLandscape = 'L' };

// Lengths are millimetres in a row for A4, and inches in one for Letter.
struct PaperRow {
  std::string group;
  std::string name;
  std::string description;
  double labelHeight = 0;
  double labelWidth = 0;
  int columns = 0;
  int rows = 0;
  double topMargin = 0;
  double bottomMargin = 0;
  double leftMargin = 0;
  double rightMargin = 0;
  double horizontalPitch = 0;
  double verticalPitch = 0;
  PaperRegion region = PaperRegion::kA4;
  SheetOrientation orientation = SheetOrientation::kPortrait;

  [[nodiscard]] PaperRow InInches() const;
  // The same sheet, turned if need be, the way that a PrinterPage is.
  [[nodiscard]] PaperRow SwapPaperOrientation(SheetOrientation wanted) const;

  friend bool operator==(const PaperRow&, const PaperRow&) = default;
};

struct PaperTable {
  // An empty description stands for any. Null if there is no such sheet.
  const PaperRow* Find(std::string_view group, std::string_view name,
                       std::string_view description = {}) const;

  std::vector<std::string> groups;  // sorted; also those without a row for the region
  std::vector<PaperRow> rows;       // by group, name and description
};

// Lines that make no sense are passed over.
PaperTable ReadPaperTable(std::string_view text, PaperRegion region);
