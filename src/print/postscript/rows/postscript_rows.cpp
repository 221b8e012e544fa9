/*
 * Prepares rows for PostScript output: bytes become lines of hex digits, and rows of ink become
 * rows of grey.
 */
#include "print/postscript/rows/postscript_rows.h"

#include <algorithm>

#include "pixels/rows/arithmetic.h"

namespace rows {

std::string EncodeHexLines(std::span<const uint8_t> bytes, std::string_view prefix) {
  constexpr size_t kBytesPerLine = 32;
  constexpr char kDigits[] = "0123456789ABCDEF";
  const size_t lines = (bytes.size() + kBytesPerLine - 1) / kBytesPerLine;
  // The exact size, as the loop below writes without checks: 33 bytes with a prefix of 2
  // characters make 66 + 2 * 4 = 74.
  std::string text(2 * bytes.size() + lines * (prefix.size() + 2), '\0');
  char* to = text.data();
  for (size_t at = 0; at < bytes.size(); at += kBytesPerLine) {
    to = std::ranges::copy(prefix, to).out;
    for (const uint8_t byte : bytes.subspan(at, std::min(kBytesPerLine, bytes.size() - at))) {
      *to++ = kDigits[byte >> 4];
      *to++ = kDigits[byte & 15];
    }
    *to++ = '\r';
    *to++ = '\n';
  }
  return text;
}

void CMYKGrayRows(const ConstColorPlanes& colors, ConstPlane black, Plane to, LongPoint size) {
  PlanesToGray(colors, to, size);
  for (LongPoint at; at.v < size.v; ++at.v) {
    // Black scales down what the colours leave: at 255 the result is 0, whatever they are.
    for (at.h = 0; at.h < size.h; ++at.h) to[at] = Product(Inverse(black[at]), Inverse(to[at]));
  }
}

}  // namespace rows
