/*
 * Decodes rows of black and white runs with one lookup table per colour. The tables are built from
 * the code lists on the first call; ReadRun then takes bits one at a time until they match a code,
 * and DecodeCCITTRows adds up the runs, changing colour after each ending one. The position in the
 * packed data is a single bit count that ReadRun moves on and that is rounded up to a whole byte
 * after each row.
 */
#include "formats/tiff/rows/ccitt.h"

#include <array>
#include <string_view>
#include <utility>

#include "pixels/rows/bit_rows.h"

namespace tif {
namespace {

// The codes for runs of 0 to 63, which end a run, and then those for the multiples of 64.
constexpr std::string_view kWhiteCodes =
    "00110101 000111 0111 1000 1011 1100 1110 1111 10011 10100 00111 01000 001000 000011 110100 110101 "
    "101010 101011 0100111 0001100 0001000 0010111 0000011 0000100 0101000 0101011 0010011 0100100 "
    "0011000 00000010 00000011 00011010 00011011 00010010 00010011 00010100 00010101 00010110 00010111 "
    "00101000 00101001 00101010 00101011 00101100 00101101 00000100 00000101 00001010 00001011 01010010 "
    "01010011 01010100 01010101 00100100 00100101 01011000 01011001 01011010 01011011 01001010 01001011 "
    "00110010 00110011 00110100 11011 10010 010111 0110111 00110110 00110111 01100100 01100101 01101000 "
    "01100111 011001100 011001101 011010010 011010011 011010100 011010101 011010110 011010111 011011000 "
    "011011001 011011010 011011011 010011000 010011001 010011010 011000 010011011 ";
// The space at the end of each list is needed: a code is stored only when a space follows, and
// without it the last one would merge with the first code of the long runs.
constexpr std::string_view kBlackCodes =
    "0000110111 010 11 10 011 0011 0010 00011 000101 000100 0000100 0000101 0000111 00000100 00000111 "
    "000011000 0000010111 0000011000 0000001000 00001100111 00001101000 00001101100 00000110111 "
    "00000101000 00000010111 00000011000 000011001010 000011001011 000011001100 000011001101 000001101000 "
    "000001101001 000001101010 000001101011 000011010010 000011010011 000011010100 000011010101 "
    "000011010110 000011010111 000001101100 000001101101 000011011010 000011011011 000001010100 "
    "000001010101 000001010110 000001010111 000001100100 000001100101 000001010010 000001010011 "
    "000000100100 000000110111 000000111000 000000100111 000000101000 000001011000 000001011001 "
    "000000101011 000000101100 000001011010 000001100110 000001100111 0000001111 000011001000 "
    "000011001001 000001011011 000000110011 000000110100 000000110101 0000001101100 0000001101101 "
    "0000001001010 0000001001011 0000001001100 0000001001101 0000001110010 0000001110011 0000001110100 "
    "0000001110101 0000001110110 0000001110111 0000001010010 0000001010011 0000001010100 0000001010101 "
    "0000001011010 0000001011011 0000001100100 0000001100101 ";
// Both colours go on with these.
constexpr std::string_view kCodesOfLongRuns =
    "00000001000 00000001100 00000001101 000000010010 000000010011 000000010100 000000010101 000000010110 "
    "000000010111 000000011100 000000011101 000000011110 000000011111 ";

constexpr int kEndingRuns = 64;
// In bits. With the leading 1 such a code is below 2 << 13, the size of the table.
constexpr int kLongestCode = 13;
// Can't be 0, which is a real run with a code of its own.
constexpr int16_t kNoRun = -1;

// For the bits read so far, behind a leading 1: the run that they stand for.
using RunTable = std::array<int16_t, 2 << kLongestCode>;

// The leading 1 keeps codes apart that differ only in their zeros in front: black 11 lands at
// index 7, 011 at 11 and 0011 at 19.
RunTable MakeRunTable(std::string_view codesOfColor) {
  RunTable table;
  table.fill(kNoRun);
  int16_t run = 0;
  int code = 1;
  for (const std::string_view codes : {codesOfColor, kCodesOfLongRuns}) {
    for (const char digit : codes) {
      if (digit != ' ') {
        code = 2 * code + (digit == '1');
        continue;
      }
      table[std::exchange(code, 1)] = run;
      // Counts 0, 1, up to 64, then 128, 192 and so on. It isn't reset between the lists, so the
      // long runs follow on from 1728 with 1792.
      run += run < kEndingRuns ? 1 : kEndingRuns;
    }
  }
  return table;
}

// No code is the beginning of another of its colour, so the first match is the right one. Gives
// kNoRun after 13 bits without a match, or when the data ends inside a code.
int ReadRun(std::span<const uint8_t> packed, size_t& bit, const RunTable& table) {
  for (int code = 1; code < 1 << kLongestCode && bit < 8 * packed.size();) {
    code = 2 * code + (packed[bit / 8] >> (7 - bit % 8) & 1);
    ++bit;
    if (table[code] != kNoRun) return table[code];
  }
  return kNoRun;
}

}  // namespace

std::optional<size_t> DecodeCCITTRows(std::span<const uint8_t> packed, BitPlane to, LongPoint size) {
  static const RunTable kWhiteRuns = MakeRunTable(kWhiteCodes), kBlackRuns = MakeRunTable(kBlackCodes);
  // White is 0 from here on, so only black runs have to be painted below.
  rows::FillBitRows(to, size, 0);
  size_t bit = 0;
  for (LongPoint at; at.v < size.v; at = {at.v + 1, 0}) {
    for (bool isBlack = false;;) {
      const int run = ReadRun(packed, bit, isBlack ? kBlackRuns : kWhiteRuns);
      // Checked before painting, so that a damaged run can't write beyond its row.
      if (run == kNoRun || run > size.h - at.h) return std::nullopt;
      if (isBlack && run > 0) rows::FillBitRows(to.From(at), {1, run}, 255);
      at.h += run;
      // A multiple of 64 keeps the colour and waits for its ending run: 70 white pixels are 11011
      // for 64, then 1110 for 6. Even a row that is full by now still needs the code for 0.
      if (run >= kEndingRuns) continue;
      if (at.h == size.h) break;
      isBlack = !isBlack;
    }
    bit = (bit + 7) / 8 * 8;
  }
  return bit / 8;
}

}  // namespace tif
