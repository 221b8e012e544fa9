/*
 * Marks Alt keys with "&" and gathers those in use in used_. Texts with fixed marks must go
 * through Reserve before Assign serves the others, since Assign returns a marked text without
 * noting its key.
 */
#include "framework/windows/mnemonics.h"

#include <optional>

namespace {

// Only keys that every keyboard has.
std::optional<char> KeyOf(char character) {
  if (character >= 'A' && character <= 'Z') return static_cast<char>(character - 'A' + 'a');
  if ((character >= 'a' && character <= 'z') || (character >= '0' && character <= '9')) return character;
  return std::nullopt;
}

std::optional<char> MarkedCharacter(std::string_view text) {
  // A doubled "&&" is skipped as a pair, so "A && &B" yields B.
  for (size_t mark = text.find('&'); mark != text.npos && mark + 1 < text.size();
       mark = text.find('&', mark + 2)) {
    if (text[mark + 1] != '&') return text[mark + 1];
  }
  return std::nullopt;
}

}  // namespace

void Mnemonics::Reserve(std::string_view text) {
  if (const auto key = KeyOf(MarkedCharacter(text).value_or(' '))) used_ += *key;
}

std::string Mnemonics::Assign(std::string text) {
  if (MarkedCharacter(text)) return text;
  for (size_t i = 0; i < text.size(); ++i) {
    const auto key = KeyOf(text[i]);
    if (key && used_.find(*key) == used_.npos) {
      used_ += *key;
      return text.insert(i, "&");
    }
  }
  return text;
}
