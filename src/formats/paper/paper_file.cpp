/*
 * Parses a text of label sheets, with groups in brackets and comma-separated rows below them, into
 * a sorted table for one region. ReadPaperTable hands each candidate line to ReadPaperRow, which
 * gives nothing if the line breaks a rule. Converting and turning a row work on a copy, so the
 * table stays as it was read.
 */
#include "formats/paper/paper_file.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <optional>
#include <sstream>
#include <tuple>

#include "foundation/text/text.h"

namespace {

constexpr size_t kLongestPaperName = 31;
constexpr size_t kLongestPaperDescription = 63;
constexpr size_t kPaperFields = 16;

// The whole field has to be a number: "wide" and "1x" fail, and so does "2.5" for an integer. The
// test for finite values is needed because from_chars also accepts "inf" and "nan".
template <typename Number>
bool ReadPaperNumber(const std::string& field, Number& value) {
  const std::string text = TrimSpaces(field);
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  return error == std::errc() && end == text.data() + text.size() && std::isfinite(value);
}

std::optional<PaperRow> ReadPaperRow(const std::string& group, const std::string& line) {
  std::vector<std::string> fields;
  std::istringstream stream(line);
  for (std::string field; std::getline(stream, field, ',');) fields.push_back(field);
  if (fields.size() < kPaperFields) return std::nullopt;

  PaperRow row = {.group = group, .name = fields[0], .description = fields[1]};
  auto field = fields.begin() + 2;
  // The fold goes from left to right and takes one field for each value, up to the first that
  // fails. Only after full success does `field` stand at the region.
  const auto read = [&](auto&... values) { return (ReadPaperNumber(*field++, values) && ...); };
  double unused = 0;
  if (!read(row.labelHeight, row.labelWidth, row.columns, row.rows, row.topMargin, row.bottomMargin,
            row.leftMargin, row.rightMargin, row.horizontalPitch, row.verticalPitch, unused, unused))
    return std::nullopt;
  // Only the first letter counts, in either case, so a carriage return after the orientation does
  // no harm.
  row.region = PaperRegion{UpperCase(*field++)[0]};
  row.orientation = SheetOrientation{UpperCase(*field)[0]};
  const bool isSound =
      row.columns > 0 && row.rows > 0 && CountCharacters(row.name) <= kLongestPaperName &&
      !row.description.empty() && CountCharacters(row.description) <= kLongestPaperDescription &&
      (row.orientation == SheetOrientation::kPortrait || row.orientation == SheetOrientation::kLandscape);
  return isSound ? std::optional(row) : std::nullopt;
}

}  // namespace

PaperRow PaperRow::InInches() const {
  constexpr double kMillimetresInInch = 25.4;
  PaperRow row = *this;
  // Makes a second conversion harmless: 25.4 becomes 1 and then stays 1.
  if (region == PaperRegion::kLetter) return row;
  for (double* length : {&row.labelHeight, &row.labelWidth, &row.topMargin, &row.bottomMargin,
                         &row.leftMargin, &row.rightMargin, &row.horizontalPitch, &row.verticalPitch})
    *length /= kMillimetresInInch;
  row.region = PaperRegion::kLetter;
  return row;
}

PaperRow PaperRow::SwapPaperOrientation(SheetOrientation wanted) const {
  PaperRow row = *this;
  if (orientation == wanted) return row;
  std::swap(row.labelHeight, row.labelWidth);
  std::swap(row.columns, row.rows);
  std::swap(row.horizontalPitch, row.verticalPitch);
  // Landscape is a quarter turn clockwise and portrait the turn back. Top, bottom, left and right
  // of 1, 2, 3, 4 become 3, 4, 2, 1, and then 1, 2, 3, 4 again. The right side reads the members
  // of this object, not of the copy, so nothing is overwritten before it is used.
  std::tie(row.topMargin, row.bottomMargin, row.leftMargin, row.rightMargin) =
      wanted == SheetOrientation::kLandscape ? std::tie(leftMargin, rightMargin, bottomMargin, topMargin)
                                             : std::tie(rightMargin, leftMargin, topMargin, bottomMargin);
  row.orientation = wanted;
  return row;
}

const PaperRow* PaperTable::Find(std::string_view group, std::string_view name,
                                 std::string_view description) const {
  // Without a description the first match in the sorted order wins.
  const auto found = std::ranges::find_if(rows, [&](const PaperRow& row) {
    return row.group == group && row.name == name && (description.empty() || row.description == description);
  });
  // Points into `rows`, so it holds only while the table lives and its rows are not changed.
  return found == rows.end() ? nullptr : &*found;
}

PaperTable ReadPaperTable(std::string_view text, PaperRegion region) {
  PaperTable table;
  std::istringstream stream(MakeValidUtf8(text));
  for (std::string line; std::getline(stream, line);) {
    if (line.starts_with('[')) {
      // Without a closing bracket the count is huge and substr takes the rest of the line. Rows
      // get the shortened name too, so Find has to be given that one.
      table.groups.push_back(FirstCharacters(line.substr(1, line.find(']') - 1), kLongestPaperName));
    } else if (!table.groups.empty() && std::isalnum(static_cast<unsigned char>(line[0]))) {
      const std::optional<PaperRow> row = ReadPaperRow(table.groups.back(), line);
      if (row && row->region == region) table.rows.push_back(*row);
    }
  }
  // Has to wait until all lines are read, as the last group is the current one until then.
  std::ranges::sort(table.groups);
  table.groups.erase(std::ranges::unique(table.groups).begin(), table.groups.end());
  std::ranges::stable_sort(
      table.rows, {}, [](const PaperRow& row) { return std::tie(row.group, row.name, row.description); });
  return table;
}
