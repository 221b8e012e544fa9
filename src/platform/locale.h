#pragma once

namespace platform {

// How the user writes numbers, in plain ASCII. Neither of the others is ever the decimal separator.
struct NumberSeparators {
  char decimal = '.';
  char thousands = ',';
  char list = ',';
};

NumberSeparators GetNumberSeparators();
// Centimetres rather than inches.
bool IsMetricMeasure();

}  // namespace platform
