/*
 * Writes a halftone screen's frequency, angle and spot function as PostScript. A custom function
 * is passed on only if IsHarmlessProcedure accepts its text; otherwise a built-in procedure takes
 * its place. The check splits the text into words and compares them with a list of operators, so
 * what isn't listed is refused.
 */
#include "document/print_records/spot_function.h"

#include <algorithm>
#include <charconv>
#include <iterator>
#include <string>
#include <string_view>

#include "document/print_records/halftone_screen.h"
#include "foundation/streams/byte_writer.h"

namespace {

// Square and cross ask `negative`, which the prologue defines, so that the dot grows the right way on
// devices that invert.
std::string_view BuiltInProcedure(DotShape shape) {
  switch (shape) {
    case DotShape::kRound:
      return "{abs exch abs 2 copy add 1 le\n"
             "{dup mul exch dup mul add 1 exch sub}\n"
             "{1 sub dup mul exch 1 sub dup mul add 1 sub}\n"
             "ifelse}\n";
    case DotShape::kEllipse:
      return "{abs exch abs 2 copy 3 mul exch 4 mul add 3 sub\n"
             "dup 0 lt {pop dup mul exch .75 div dup mul add 4\n"
             "div 1 exch sub} {dup 1 gt {pop 1 exch sub dup mul\n"
             "exch 1 exch sub .75 div dup mul add 4 div 1 sub}\n"
             "{.5 exch sub exch pop exch pop} ifelse} ifelse}\n";
    case DotShape::kLine: return "{exch pop abs neg}\n";
    case DotShape::kSquare:
      // The doubled braces matter: ifelse runs the chosen outer procedure, which leaves the inner
      // one on the stack as the spot function.
      return "negative\n"
             "{{abs exch abs 2 copy lt {exch} if pop neg}}\n"
             "{{abs exch abs 2 copy gt {exch} if pop neg}}\n"
             "ifelse\n";
    case DotShape::kCross:
      return "negative\n"
             "{{abs exch abs 2 copy gt {exch} if pop neg}}\n"
             "{{abs exch abs 2 copy lt {exch} if pop neg}}\n"
             "ifelse\n";
    // Both go to the procedure below the switch, so a custom screen whose text was refused prints
    // as a diamond.
    case DotShape::kDiamond:
    case DotShape::kCustom: break;
  }
  return "{abs exch abs 2 copy add .75 le\n"
         "{dup mul exch dup mul add 1 exch sub}\n"
         "{2 copy add 1.23 le\n"
         "{.85 mul add 1 exch sub}\n"
         "{1 sub dup mul exch 1 sub dup mul add 1 sub}\n"
         "ifelse} ifelse}\n";
}

constexpr std::string_view kBlanks = " \t\r\n";
constexpr std::string_view kWordEnds = " \t\r\n{}";
constexpr std::string_view kHarmlessOperators[] = {
    "abs",  "add",   "and", "atan",  "ceiling", "copy", "cos",      "cvi",  "cvr", "div",    "dup",
    "eq",   "exch",  "exp", "false", "floor",   "ge",   "gt",       "idiv", "if",  "ifelse", "index",
    "le",   "ln",    "log", "lt",    "mod",     "mul",  "ne",       "neg",  "not", "or",     "pop",
    "roll", "round", "sin", "sqrt",  "sub",     "true", "truncate", "xor"};

bool IsHarmlessWord(std::string_view word) {
  if (std::ranges::find(kHarmlessOperators, word) != std::end(kHarmlessOperators)) return true;
  double number = 0;
  const char* const end = word.data() + word.size();
  // The letters are checked first because from_chars also takes words such as "inf" and "nan". It
  // must also use up the whole word: "e" passes the first test and fails this one.
  return word.find_first_not_of("0123456789.-eE") == word.npos &&
         std::from_chars(word.data(), end, number).ptr == end;
}

}  // namespace

bool IsHarmlessProcedure(std::string_view text) {
  int depth = 0;
  for (size_t at = text.find_first_not_of(kBlanks); at != text.npos;) {
    // Braces end a word and are words themselves. In "lt{" the word "lt" stops before the brace;
    // the next search finds the brace at its own start, and at + 1 makes it one character long.
    // The last word runs to the end of the text.
    const size_t end = std::max(std::min(text.find_first_of(kWordEnds, at), text.size()), at + 1);
    const std::string_view word = text.substr(at, end - at);
    at = text.find_first_not_of(kBlanks, end);
    if (word == "{") {
      ++depth;
    } else if (depth == 0 || (word != "}" && !IsHarmlessWord(word))) {
      return false;
    } else if (word == "}" && --depth == 0) {
      // The outermost brace has closed, so nothing but blanks may follow.
      return at == text.npos;
    }
  }
  // The text was blank or ended with a brace still open.
  return false;
}

void HalftoneScreen::WriteSpotFunction(TByteWriter& writer) const {
  // The fixed-point numbers go out as whole numbers for PostScript to divide: 53 is written as
  // 3473408 65536 div.
  writer.WriteText(std::to_string(frequency) + " 65536 div " + std::to_string(angle) + " 65536 div\n");
  if (shape == DotShape::kCustom && IsHarmlessProcedure(spotFunction)) {
    writer.WriteText(spotFunction + "\n");
    return;
  }
  writer.WriteText(BuiltInProcedure(shape));
  writer.WriteText("bind\n");
}
