#pragma once

#include <string>
#include <vector>

#include "platform/printing/paper.h"

// The well-known sizes, for a printer that has none of its own.
std::vector<platform::Paper> StandardPapers(const LongRect& margins);

// "A4"; any other by its size.
std::string PaperSizeName(const platform::Paper& paper);
// Width by height, in the user's unit.
std::string SizeText(BasicPoint<double> inches);
