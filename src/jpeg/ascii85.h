#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "jpeg/band.h"

namespace jpeg {

// Turns bytes into lines of ASCII85 text, as PostScript and PDF take them.
class Ascii85Encoder {
public:
  explicit Ascii85Encoder(ByteSink sink);

  void Write(std::span<const uint8_t> bytes);
  // Writes the last, partial group and the end mark.
  void Finish();

private:
  void PutGroup();
  void Flush();

  ByteSink sink_;
  std::vector<uint8_t> text_;
  uint32_t group_ = 0;  // filled from its top
  int groupBytes_ = 0;
  int lineLength_ = 0;
};

struct Ascii85Data {
  std::vector<uint8_t> bytes;  // of damaged text, those before the damage
  size_t textUsed = 0;         // includes the end mark
  bool damaged = false;
};

// Decodes up to the end mark, or else to the end of `text`.
Ascii85Data DecodeAscii85(std::span<const uint8_t> text);

}  // namespace jpeg
