/*
 * Converts between UTF-8, code points and Windows-1252, and builds case-blind comparison, trimming
 * and number parsing beside it. UTF-8 is read through TakeCharacter, which shortens the caller's
 * view by one character, and written through AppendCharacter. A byte that fits no valid sequence
 * is read as a Windows-1252 character, so decoding has no failure to report and still moves on.
 */
#include "foundation/text/text.h"

#include <locale.h>
#include <wctype.h>

#include <algorithm>
#include <bit>
#include <charconv>
#include <limits>

namespace {

// The bytes from 0x80 to 0x9F, where the code page differs from Unicode. Its five gaps stand for themselves.
constexpr uint8_t kFirstSpecialByte = 0x80;
// The position is the byte minus 0x80, so 0x92 finds ’ at index 18; the gaps must keep their
// places.
constexpr std::u32string_view kSpecialCharacters = U"€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8DŽ\x8F\x90‘’“”•–—˜™š›œ\x9DžŸ";
static_assert(kSpecialCharacters.size() == 32);

char32_t CharacterOfByte(uint8_t byte) {
  // Below 0x80 the unsigned subtraction wraps to a huge index, so the one comparison turns away
  // bytes on both sides of the table.
  const size_t index = byte - size_t{kFirstSpecialByte};
  return index < kSpecialCharacters.size() ? kSpecialCharacters[index] : byte;
}

uint8_t ByteOfCharacter(char32_t character) {
  const auto byte = static_cast<uint8_t>(character);
  // The cast has dropped the high bits, so only the way back proves a match. U+0080 casts to 0x80,
  // which means €, and ends as '?'.
  if (CharacterOfByte(byte) == character) return byte;
  const size_t index = kSpecialCharacters.find(character);
  return index == std::u32string_view::npos ? '?' : static_cast<uint8_t>(kFirstSpecialByte + index);
}

// Takes the first character off a text that is not empty.
char32_t TakeCharacter(std::string_view& text) {
  constexpr char32_t kLowestOfLength[] = {0, 0, 0x80, 0x800, 0x10000};
  const auto lead = static_cast<uint8_t>(text.front());
  const auto length = static_cast<size_t>(std::countl_one(lead));

  // ASCII has length 0 and a lone continuation byte length 1; both take the fallback at the end,
  // which returns ASCII unchanged.
  bool valid = length >= 2 && length <= 4 && length <= text.size();
  char32_t character = lead & (0x7F >> length);
  for (size_t i = 1; valid && i < length; ++i) {
    valid = (text[i] & 0xC0) == 0x80;
    character = character << 6 | (text[i] & 0x3F);
  }
  const bool isSurrogate = character >= 0xD800 && character <= 0xDFFF;
  // Testing `valid` first keeps the index inside the table, since a lead of 0xFF has length 8. The
  // lower bound rejects overlong forms: C0 AF would give 0x2F, below 0x80.
  valid = valid && character >= kLowestOfLength[length] && character <= 0x10FFFF && !isSurrogate;

  // Bad input costs one byte only, so the bytes after it get their own chance to start a
  // character.
  text.remove_prefix(valid ? length : 1);
  return valid ? character : CharacterOfByte(lead);
}

void AppendCharacter(std::string& text, char32_t character) {
  if (character < 0x80) {
    text += static_cast<char>(character);
    return;
  }
  const int following = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
  // The low byte of the shifted 0xFF80 is 0xC0, 0xE0 or 0xF0 for one, two or three following
  // bytes; the cast drops the rest.
  text += static_cast<char>(0xFF80 >> following | character >> 6 * following);
  for (int i = following - 1; i >= 0; --i) text += static_cast<char>(0x80 | (character >> 6 * i & 0x3F));
}

// By the rules of no language in particular, so that names match for every user alike.
std::u32string UpperCaseCharacters(std::string_view text) {
  // Created on first use and kept. If this locale cannot be had, towupper with the current locale
  // takes over.
  static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
  std::u32string characters = DecodeUtf8(text);
  for (char32_t& character : characters) {
    character = unicode ? towupper_l(character, unicode) : towupper(character);
  }
  return characters;
}

}  // namespace

std::string FromWindows1252(std::span<const uint8_t> bytes) {
  std::string text;
  for (const uint8_t byte : bytes) AppendCharacter(text, CharacterOfByte(byte));
  return text;
}

std::vector<uint8_t> ToWindows1252(std::string_view text) {
  std::vector<uint8_t> bytes;
  while (!text.empty()) bytes.push_back(ByteOfCharacter(TakeCharacter(text)));
  return bytes;
}

std::u32string DecodeUtf8(std::string_view text) {
  std::u32string characters;
  while (!text.empty()) characters += TakeCharacter(text);
  return characters;
}

std::string EncodeUtf8(std::u32string_view characters) {
  std::string text;
  for (const char32_t character : characters) AppendCharacter(text, character);
  return text;
}

std::string MakeValidUtf8(std::string_view text) {
  return EncodeUtf8(DecodeUtf8(text));
}

size_t CountCharacters(std::string_view text) {
  return DecodeUtf8(text).size();
}

std::string FirstCharacters(std::string_view text, size_t count) {
  std::string_view rest = text;
  // Only the view moves. The result is copied from the original bytes, so stray ones stay
  // unconverted.
  for (; count > 0 && !rest.empty(); --count) TakeCharacter(rest);
  return std::string(text.substr(0, text.size() - rest.size()));
}

std::string UpperCase(std::string_view text) {
  return EncodeUtf8(UpperCaseCharacters(text));
}

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
  return CompareIgnoringCase(a, b) == 0;
}

int CompareIgnoringCase(std::string_view a, std::string_view b) {
  return UpperCaseCharacters(a).compare(UpperCaseCharacters(b));
}

std::string TrimSpaces(std::string_view text) {
  constexpr std::string_view kSpaces = " \t\r\n";
  const size_t first = text.find_first_not_of(kSpaces);
  if (first == std::string_view::npos) return {};
  return std::string(text.substr(first, text.find_last_not_of(kSpaces) + 1 - first));
}

int64_t ParseLong(std::string_view text) {
  // Without a first other character the search gives npos, which min cuts to the whole length.
  text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
  const bool negative = text.starts_with('-');
  if (negative || text.starts_with('+')) text.remove_prefix(1);

  constexpr uint64_t kLargest = std::numeric_limits<int64_t>::max();
  uint64_t magnitude = 0;
  const std::errc error = std::from_chars(text.data(), text.data() + text.size(), magnitude).ec;
  // On overflow from_chars leaves `magnitude` at 0, so the error code has to be tested too. The
  // lowest result is -INT64_MAX.
  if (error == std::errc::result_out_of_range || magnitude > kLargest) magnitude = kLargest;
  return negative ? -static_cast<int64_t>(magnitude) : static_cast<int64_t>(magnitude);
}
