/*
 * Splits a stretch of a file into lines and picks words and numbers out of the current one.
 * NextLine fills the line, the matching and number methods move a column through it, and the byte
 * reader stands behind the line, ready for binary or hexadecimal data.
 */
#include "formats/eps/line_reader.h"

#include <algorithm>
#include <vector>

#include "core/failure.h"
#include "core/fixed_point.h"

EPSLineReader::EPSLineReader(TDiskFile& file, int64_t start, int64_t length) : bytes_(file) {
  bytes_.Seek(start);
  // The smaller length is taken before adding, as the default INT64_MAX would overflow with any
  // start above 0.
  end_ = start + std::min(length, bytes_.Remaining());
}

bool EPSLineReader::NextLine() {
  constexpr size_t kLongestLine = 255;
  line_.clear();
  column_ = 0;
  while (Remaining() > 0 && line_.size() < kLongestLine) {
    const char character = static_cast<char>(bytes_.ReadByte());
    if (character != '\r' && character != '\n') {
      line_ += character;
    } else if (!line_.empty()) {
      const bool looksAhead = takesLineFeeds_ && character == '\r' && Remaining() > 0;
      // A byte that isn't LF already belongs to what follows, so it is put back. Without looking
      // ahead, the LF stays and the next call passes over it as an empty line.
      if (looksAhead && bytes_.ReadByte() != '\n') bytes_.Seek(bytes_.GetPosition() - 1);
      break;
    }
  }
  return !line_.empty();
}

bool EPSLineReader::Match(std::string_view text) {
  if (!Rest().starts_with(text)) return false;
  column_ += text.size();
  return true;
}

void EPSLineReader::SkipBlanks() {
  // With nothing but blanks left the search gives npos, and the column must stop at the end of the
  // line for Rest to work.
  column_ = std::min(line_.find_first_not_of(" \t", column_), line_.size());
}

std::optional<int> EPSLineReader::ReadDigit() {
  if (Rest().empty() || Rest().front() < '0' || Rest().front() > '9') return std::nullopt;
  return line_[column_++] - '0';
}

int32_t EPSLineReader::ReadInteger() {
  return RealToLong(ReadDecimal());
}

double EPSLineReader::ReadDecimal() {
  SkipBlanks();
  // The sign is kept apart until the end, so "-0.5" isn't lost on its leading 0. There is no
  // exponent: "1e3" gives 1 and stops at the "e".
  const int sign = Match("-") ? -1 : 1;
  double value = 0;
  while (const auto digit = ReadDigit()) value = value * 10 + *digit;
  if (Match(".")) {
    for (double place = 0.1; const auto digit = ReadDigit(); place /= 10) value += *digit * place;
  }
  return sign * value;
}

ImageResourceBlocks EPSLineReader::ReadResources() {
  const int32_t size = ReadInteger();
  if (size <= 0) return {};
  // Each byte takes two digits, so a false size fails here before memory is taken for it.
  if (size > Remaining() / 2) RaiseFailure(kErrEndOfFile);
  std::vector<uint8_t> section(size);
  bytes_.ReadHexBytes(section);
  return ReadImageResources(section);
}
