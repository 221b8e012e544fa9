#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "document/formats/resource_blocks.h"
#include "foundation/streams/byte_reader.h"

// Before the length of the image resources, which follow as lines of hexadecimal comments.
inline constexpr std::string_view kResourcesKeyword = "%BeginMarrowick:";

// Takes a stretch of a file apart, line by line and from left to right within the line.
class EPSLineReader {
public:
  // The file must outlive the reader. What it lacks of the stretch does not count.
  explicit EPSLineReader(TDiskFile& file, int64_t start = 0, int64_t length = INT64_MAX);

  // Passes over empty lines, and takes a long one in pieces of 255 bytes. False at the end.
  bool NextLine();
  const std::string& Line() const { return line_; }
  // From now on the LF of a CR LF belongs to its line, not to binary data that follows.
  void TakeLineFeeds() { takesLineFeeds_ = true; }

  // Moves on only if the line goes on with that.
  bool Match(std::string_view text);
  void SkipBlanks();
  // These pass over blanks first. Without digits they answer 0.
  int32_t ReadInteger();
  double ReadDecimal();
  std::string_view Rest() const { return std::string_view(line_).substr(column_); }

  // After kResourcesKeyword.
  ImageResourceBlocks ReadResources();

  // For what follows the current line.
  TByteReader& Bytes() { return bytes_; }
  int64_t Remaining() const { return std::max<int64_t>(end_ - bytes_.GetPosition(), 0); }

private:
  std::optional<int> ReadDigit();

  TByteReader bytes_;
  int64_t end_;
  std::string line_;
  size_t column_ = 0;
  bool takesLineFeeds_ = false;
};
