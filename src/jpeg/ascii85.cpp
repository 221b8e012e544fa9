/*
 * Codes bytes as ASCII85 and back, four bytes to five digits of base 85. The encoder gathers bytes
 * in a group that may span several calls of Write, and passes finished text to the sink at the end
 * of each call; Finish must come last. The decoder goes through the text once and stops at the end
 * mark or the first damage.
 */
#include "jpeg/ascii85.h"

#include <limits>
#include <utility>

namespace jpeg {
namespace {

constexpr int kBase = 85;
constexpr int kGroupBytes = 4;
constexpr int kGroupDigits = 5;
constexpr uint8_t kDigitZero = '!';
constexpr uint8_t kZeroGroup = 'z';
constexpr uint8_t kEndMark[] = {'~', '>'};
constexpr int kLineLength = 64;

bool IsBlank(uint8_t character) {
  return character == ' ' || (character >= '\b' && character <= '\r');
}

// Appends the bytes of a group of so many digits, if it has any.
bool AppendGroup(uint64_t value, int digits, std::vector<uint8_t>& bytes) {
  // The digits that were cut off made the number smaller, so round it up.
  if (digits < kGroupDigits) ++value;
  // Missing digits count as zeros after the rounding. "DZ" is 35 * 85 + 57 = 3032; as 3033 it
  // gives the top byte 111, 'o', but without rounding it would give 110.
  for (int missing = digits; missing < kGroupDigits; ++missing) value *= kBase;
  // A lone digit cannot hold a byte. Five digits reach 85^5 - 1, which is more than 32 bits hold,
  // hence the 64-bit value.
  if (digits == 1 || value > std::numeric_limits<uint32_t>::max()) return false;
  for (int i = 1; i < digits; ++i) bytes.push_back(static_cast<uint8_t>(value >> 8 * (kGroupBytes - i)));
  return true;
}

}  // namespace

Ascii85Encoder::Ascii85Encoder(ByteSink sink) : sink_(std::move(sink)) {}

void Ascii85Encoder::Write(std::span<const uint8_t> bytes) {
  for (const uint8_t byte : bytes) {
    // The count goes up first, so the four bytes are shifted by 24, 16, 8 and 0.
    group_ |= uint32_t{byte} << 8 * (kGroupBytes - ++groupBytes_);
    if (groupBytes_ == kGroupBytes) PutGroup();
  }
  Flush();
}

void Ascii85Encoder::Finish() {
  if (groupBytes_ > 0) PutGroup();
  for (const uint8_t character : kEndMark) text_.push_back(character);
  Flush();
}

void Ascii85Encoder::PutGroup() {
  // Looked at between groups only, so a group stays on one line: one begun after 63 characters
  // ends the line at 68.
  if (lineLength_ >= kLineLength) {
    text_.push_back('\n');
    lineLength_ = 0;
  }
  // A partial group of zeros is spelled out, because 'z' stands for four bytes.
  if (group_ == 0 && groupBytes_ == kGroupBytes) {
    text_.push_back(kZeroGroup);
    ++lineLength_;
  } else {
    uint32_t weight = kBase * kBase * kBase * kBase;
    // One digit more than there are bytes, from the highest weight down; the decoder restores the
    // rest by rounding.
    for (int digit = 0; digit <= groupBytes_; ++digit, weight /= kBase) {
      text_.push_back(static_cast<uint8_t>(kDigitZero + group_ / weight % kBase));
      ++lineLength_;
    }
  }
  group_ = 0;
  groupBytes_ = 0;
}

void Ascii85Encoder::Flush() {
  if (!text_.empty()) sink_(text_);
  text_.clear();
}

Ascii85Data DecodeAscii85(std::span<const uint8_t> text) {
  Ascii85Data data;
  uint64_t value = 0;
  int digits = 0;
  while (data.textUsed < text.size() && !data.damaged) {
    const uint8_t character = text[data.textUsed++];
    if (character >= kDigitZero && character < kDigitZero + kBase) {
      value = value * kBase + (character - kDigitZero);
      if (++digits < kGroupDigits) continue;
      // Value and count are reset for the next group as they are handed over.
      data.damaged = !AppendGroup(std::exchange(value, 0), std::exchange(digits, 0), data.bytes);
    } else if (character == kZeroGroup && digits == 0) {
      data.bytes.resize(data.bytes.size() + kGroupBytes);
    } else if (character == kEndMark[0]) {
      // A '~' at the very end is damage too, and is noticed before the next character is read.
      data.damaged = data.textUsed == text.size() || text[data.textUsed++] != kEndMark[1];
      break;
    } else {
      // Blanks may stand inside a group. A 'z' there ends up here and counts as damage.
      data.damaged = !IsBlank(character);
    }
  }
  // After damage the unfinished group is dropped.
  if (!data.damaged && digits > 0) data.damaged = !AppendGroup(value, digits, data.bytes);
  return data;
}

}  // namespace jpeg
