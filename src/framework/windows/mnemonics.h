#pragma once

#include <string>
#include <string_view>

// Hands out the Alt keys of one dialog or alert, each only once.
class Mnemonics {
public:
  // Notes the key that a text marks with "&", if it marks one.
  void Reserve(std::string_view text);
  // The text with its first free letter or digit marked; unchanged if it has a mark, or none is free.
  std::string Assign(std::string text);

private:
  std::string used_;  // in lower case
};
