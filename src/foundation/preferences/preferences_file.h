#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "core/four_char_code.h"
#include "foundation/streams/byte_order.h"

class TPreferenceSection;

// The bytes of a preferences file:
//
//   "winL" and the format's version in 16 bits, both big-endian
//   one byte: 0 if all later numbers are big-endian too
//   the number of sections in 16 bits, and for each its code, version (16 bits), offset and length
//   the sections' bodies, each at a multiple of 4
class PreferencesFile {
public:
  // Holds no section.
  PreferencesFile() = default;
  // Fails unless the directory is whole and every body lies within the bytes.
  explicit PreferencesFile(std::vector<uint8_t> bytes);

  // Lets the section read its body, or take its defaults if there is none that it can read.
  void ReadSection(TPreferenceSection& section) const;

private:
  struct Entry {
    FourCharCode code;
    int16_t version;
    uint32_t offset;
    uint32_t length;
  };

  std::vector<uint8_t> bytes_;
  ByteOrder order_ = ByteOrder::kLittleEndian;
  std::vector<Entry> directory_;
};

std::vector<uint8_t> WritePreferences(std::span<TPreferenceSection* const> sections);

// The order in which bodies are written and read: first those that other sections build on.
std::vector<TPreferenceSection*> InOrderOfBodies(std::span<TPreferenceSection* const> sections);
