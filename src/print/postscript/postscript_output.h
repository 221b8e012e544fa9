#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

class TByteWriter;

// Lines of PostScript, each ended by CR LF.
class TPostScriptOutput {
public:
  // The writer must outlive this, and is flushed by its owner.
  explicit TPostScriptOutput(TByteWriter& writer) : writer_(writer) {}

  TByteWriter& Writer() const { return writer_; }

  // The program's own text: every '\n' in it becomes a line end, and one follows.
  void Lines(std::string_view text);
  // For text from outside, such as a file name: nothing in it can end the comment.
  void Comment(std::string_view keyword, std::string_view value);
  void Hex(std::span<const uint8_t> bytes);
  void HexComment(std::span<const uint8_t> bytes);

private:
  TByteWriter& writer_;
};

// To four decimals, without trailing zeros, in every locale.
std::string PostScriptReal(double value);
// A string literal, in Windows-1252.
std::string PostScriptString(std::string_view text);
