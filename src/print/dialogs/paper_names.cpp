/*
 * Names paper sizes for the user and supplies a list of common ones. PaperSizeName looks a paper
 * up in the same table that StandardPapers is made from, and falls back to SizeText, which writes
 * the measures in centimeters or inches.
 */
#include "print/dialogs/paper_names.h"

#include <cmath>

#include "codes/print/job.h"
#include "foundation/resources/resources.h"
#include "framework/controls/number_text.h"
#include "framework/windows/alert.h"
#include "platform/locale.h"

namespace {

// Height before width, in hundredths of a millimeter: A3 is 42000 by 29700. The paper called 10 by
// 15 is exactly 4 by 6 inches, so its height is 6 * 2540 = 15240.
constexpr struct {
  ListItem name;
  LongPoint size;
} kNamedPapers[] = {
    {kTextPaperA4, platform::kA4Size},  {kTextPaperLetter, platform::kLetterSize},
    {kTextPaper10By15, {15240, 10160}}, {kTextPaper13By18, {17780, 12700}},
    {kTextPaperA3, {42000, 29700}},     {kTextPaperA5, {21000, 14800}},
    {kTextPaperA6, {14800, 10500}},     {kTextPaperLegal, {35560, 21590}},
};

}  // namespace

std::vector<platform::Paper> StandardPapers(const LongRect& margins) {
  std::vector<platform::Paper> papers;
  for (const auto& named : kNamedPapers) papers.push_back({named.size, margins});
  return papers;
}

std::string PaperSizeName(const platform::Paper& paper) {
  for (const auto& [name, size] : kNamedPapers) {
    if (paper.HasSize(size)) return GetIndexedString(name);
  }
  constexpr double kUnits = platform::kPaperUnitsPerInch;
  return SizeText({paper.size.v / kUnits, paper.size.h / kUnits});
}

std::string SizeText(BasicPoint<double> inches) {
  const bool isMetric = platform::IsMetricMeasure();
  const auto text = [=](double length) {
    // Rounds to tenths, kept as a whole number: 8.5 inches are 21.59 centimeters, times ten 215.9,
    // rounded 216, shown as 21.6.
    return FormatFixedNumber(RealToLong(std::round(length * (isMetric ? kCentimetersPerInch : 1) * 10)),
                             {.decimals = 1});
  };
  return ExpandParamText(GetIndexedString(isMetric ? kTextSizeInCentimeters : kTextSizeInInches),
                         {text(inches.h), text(inches.v)});
}
