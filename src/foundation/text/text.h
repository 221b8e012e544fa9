#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// All texts are UTF-8. A byte that is no part of a character, as a file name may hold, counts as one
// character by itself.

// For the files that carry single-byte text. A character that the code page lacks becomes '?'.
std::string FromWindows1252(std::span<const uint8_t> bytes);
std::vector<uint8_t> ToWindows1252(std::string_view text);

// Stray bytes are taken for Windows-1252, which most old file names are.
std::u32string DecodeUtf8(std::string_view text);
std::string EncodeUtf8(std::u32string_view characters);
std::string MakeValidUtf8(std::string_view text);

size_t CountCharacters(std::string_view text);
// The first `count` characters, none of them cut in two.
std::string FirstCharacters(std::string_view text, size_t count);

std::string UpperCase(std::string_view text);
bool EqualIgnoringCase(std::string_view a, std::string_view b);
// Below, at or above 0 as `a` sorts before, with or after `b`.
int CompareIgnoringCase(std::string_view a, std::string_view b);

// Takes blanks, tabs and line ends off both ends.
std::string TrimSpaces(std::string_view text);

// Blanks, a sign, then digits up to the first other character. 0 without digits; huge numbers saturate.
int64_t ParseLong(std::string_view text);
