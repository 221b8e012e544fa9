#pragma once

#include "core/geometry.h"

namespace platform {

inline constexpr int kPaperUnitsPerInch = 2540;

// A sheet as it is fed, in hundredths of a millimetre.
struct Paper {
  LongPoint size;
  LongRect margins = {};  // what cannot be printed on, at each side

  bool IsBorderless() const { return margins == LongRect{}; }
  // Printers round the same size differently.
  bool HasSize(LongPoint other) const;

  friend bool operator==(const Paper&, const Paper&) = default;
};

inline constexpr LongPoint kA4Size = {29700, 21000};
inline constexpr LongPoint kLetterSize = {27940, 21590};

// A4 or Letter, whichever is usual where the user lives.
LongPoint LocalPaperSize();

}  // namespace platform
