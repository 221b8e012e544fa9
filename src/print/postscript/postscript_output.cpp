/*
 * Puts text, bytes, numbers and strings into the forms a PostScript program takes. Lines and
 * comments go out through `Lines`, which sets their line ends, while the hex encoder supplies its
 * own.
 */
#include "print/postscript/postscript_output.h"

#include <algorithm>
#include <cmath>

#include "foundation/streams/byte_writer.h"
#include "foundation/text/text.h"
#include "print/postscript/rows/postscript_rows.h"

void TPostScriptOutput::Lines(std::string_view text) {
  // `start` may equal the size, so empty text still gives one line end.
  for (size_t start = 0; start <= text.size();) {
    const size_t end = std::min(text.find('\n', start), text.size());
    writer_.WriteText(text.substr(start, end - start));
    writer_.WriteText("\r\n");
    start = end + 1;
  }
}

// Programs that read comments take no longer lines.
void TPostScriptOutput::Comment(std::string_view keyword, std::string_view value) {
  constexpr size_t kLongestLine = 255;
  std::string line = std::string(keyword).append(value).substr(0, kLongestLine);
  std::ranges::replace_if(
      line, [](unsigned char character) { return character < ' ' || character == 0x7F; }, '?');
  Lines(line);
}

void TPostScriptOutput::Hex(std::span<const uint8_t> bytes) {
  writer_.WriteText(rows::EncodeHexLines(bytes, ""));
}

void TPostScriptOutput::HexComment(std::span<const uint8_t> bytes) {
  writer_.WriteText(rows::EncodeHexLines(bytes, "%"));
}

std::string PostScriptReal(double value) {
  constexpr int kSteps = 10'000;
  const int64_t steps = std::llround(std::abs(value) * kSteps);
  const std::string whole = (value < 0 && steps > 0 ? "-" : "") + std::to_string(steps / kSteps);
  if (steps % kSteps == 0) return whole;
  // Adding 10000 keeps leading zeros: for 10.00996 the remainder 100 becomes 10100, of which "01"
  // is kept.
  const std::string decimals = std::to_string(kSteps + steps % kSteps);
  return whole + "." + decimals.substr(1, decimals.find_last_not_of('0'));
}

std::string PostScriptString(std::string_view text) {
  std::string literal = "(";
  for (const uint8_t byte : ToWindows1252(text)) {
    if (byte < ' ' || byte > '~') {
      // Three octal digits are written even for small codes, so that a digit after them is not
      // read as part of the code. 0xC8 becomes \310.
      literal += {'\\', char('0' + (byte >> 6)), char('0' + (byte >> 3 & 7)), char('0' + (byte & 7))};
      continue;
    }
    if (byte == '(' || byte == ')' || byte == '\\') literal += '\\';
    literal += static_cast<char>(byte);
  }
  return literal + ")";
}
