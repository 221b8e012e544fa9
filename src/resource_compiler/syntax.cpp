/*
 * Turns source text into a tree of statements by recursive descent, without a separate step for
 * tokens. ParseFile reads statements, statements read values and nested blocks, and values read
 * words or quoted texts. The methods share one position, `rest_`, and one line number, both moved
 * on by Next. The first mistake throws. ParseNumber stands apart and converts the text of a number
 * when someone needs its value.
 */
#include "resource_compiler/syntax.h"

#include <cctype>
#include <charconv>

#include "foundation/text/text.h"

namespace resource_compiler {
namespace {

// The hyphen lets -5 and close-alone each be one word. The cast is needed because isalnum is
// undefined for negative values, which bytes above 127 can be.
bool IsWordCharacter(char c) {
  return std::isalnum(static_cast<unsigned char>(c)) || c == '_' || c == '-';
}

// Needs a word that is not empty. The first characters decide: kErrGeneral is a constant, `key` a
// plain word, and 12x a number even though ParseNumber will reject it.
Value::Kind KindOfWord(std::string_view word) {
  if (std::isdigit(word[0]) || word[0] == '-') return Value::Kind::kNumber;
  const bool isConstant = word.size() > 1 && word[0] == 'k' && std::isupper(word[1]);
  return isConstant ? Value::Kind::kConstant : Value::Kind::kWord;
}

// Views the text of the source and does not copy it, so the SourceFile must outlive the parser.
// That also makes a copy of the parser cheap, which ParseContinuedText uses to look ahead.
class Parser {
public:
  explicit Parser(const SourceFile& source) : where_{source.path, 1}, rest_(source.text) {}

  std::vector<Statement> ParseFile() {
    std::vector<Statement> statements = ParseStatements();
    // ParseStatements stops at the end or at a }. Outside a block, anything left must therefore be
    // a stray }.
    if (!rest_.empty()) Refuse(where_, "this } closes nothing; remove it, or add the { that it belongs to");
    return statements;
  }

private:
  bool Sees(char c) const { return rest_.starts_with(c); }

  // Needs at least one character in `rest_`. Lines are counted here, so text must not be skipped
  // in another way.
  char Next() {
    const char c = rest_.front();
    rest_.remove_prefix(1);
    if (c == '\n') ++where_.line;
    return c;
  }

  // The character itself serves as the true result, so `c` must not be '\0'.
  bool Take(char c) { return Sees(c) && Next(); }

  // Blanks and a comment, up to the end of the line.
  void SkipBlanks() {
    while (Take(' ') || Take('\t') || Take('\r')) {
    }
    // The newline after a comment stays, since it also ends the statement.
    if (!rest_.starts_with("//")) return;
    while (!rest_.empty() && !Sees('\n')) Next();
  }

  std::vector<Statement> ParseStatements() {
    std::vector<Statement> statements;
    for (SkipBlanks(); !rest_.empty() && !Sees('}'); SkipBlanks()) {
      // Empty lines and extra semicolons are consumed here and make no statement. ParseStatement
      // leaves its own terminator for this loop.
      if (!Take('\n') && !Take(';')) statements.push_back(ParseStatement());
    }
    return statements;
  }

  Statement ParseStatement() {
    Statement statement{.where = where_};
    const Value keyword = ParseValue();
    if (keyword.kind != Value::Kind::kWord) {
      Refuse(where_, keyword.Spelling() + " can't come first; a statement starts with a keyword or a class");
    }
    statement.keyword = keyword.text;

    // A newline, a semicolon or a } ends the statement but is not consumed. After a block the loop
    // breaks, so another statement may follow on the same line.
    for (SkipBlanks(); !rest_.empty() && !Sees('\n') && !Sees(';') && !Sees('}'); SkipBlanks()) {
      if (Take('{')) {
        statement.block = ParseStatements();
        // ParseStatements came back without a }, so the text has run out. The place given is the
        // start of the statement, where the open block is easier to find than at the end of the
        // file.
        if (!Take('}')) Refuse(statement.where, "this block never ends; close it with }");
        break;
      }
      statement.values.push_back(ParseValueOrOption());
    }
    return statement;
  }

  // `width=100` becomes a number with text 100 and option `width`. Blanks around the = are not
  // skipped: in `width = 100` the word stands alone and the = is then refused.
  Value ParseValueOrOption() {
    const Value first = ParseValue();
    if (first.kind != Value::Kind::kWord || !Take('=')) return first;
    Value value = ParseValue();
    value.option = first.text;
    return value;
  }

  Value ParseValue() {
    if (Sees('"')) return {Value::Kind::kText, ParseContinuedText()};
    if (Sees('\'')) return {Value::Kind::kIdentifier, ParseIdentifier()};
    // The colon is a word of its own, so `class TA : TView` has the values TA, : and TView.
    if (Take(':')) return {Value::Kind::kWord, ":"};

    std::string word;
    while (!rest_.empty() && IsWordCharacter(rest_.front())) word += Next();
    // No value starts with this character, or the line is over. Refusing also keeps the caller's
    // loop from standing still.
    if (word.empty()) {
      const std::string restOfLine(rest_.substr(0, rest_.find('\n')));
      Refuse(where_, (restOfLine.empty() ? "a value is missing" : "`" + restOfLine + "` makes no sense") +
                         "; write a word, a number, a \"text\" or 'abcd'");
    }
    return {KindOfWord(word), word};
  }

  std::string ParseIdentifier() {
    const std::string identifier = ParseQuoted();
    // The size counts bytes, so a letter that takes two bytes in UTF-8 counts twice.
    if (identifier.size() != 4) {
      Refuse(where_, "'" + identifier + "' is no identifier; it needs four characters, as in 'ok  '");
    }
    return identifier;
  }

  // Joins texts on successive lines: "a" with "b" below it gives ab, with nothing between. The
  // copy `ahead` is taken over only when the next line starts with a quote; otherwise the newline
  // is still unread and ends the statement. A comment may follow a piece, but an empty line ends
  // the text.
  std::string ParseContinuedText() {
    std::string text = ParseQuoted();
    while (true) {
      Parser ahead = *this;
      ahead.SkipBlanks();
      if (!ahead.Take('\n')) return text;
      ahead.SkipBlanks();
      if (!ahead.Sees('"')) return text;
      *this = ahead;
      text += ParseQuoted();
    }
  }

  std::string ParseQuoted() {
    const char quote = Next();
    std::string text;
    while (!Take(quote)) {
      if (rest_.empty() || Sees('\n') || Sees('\0')) {
        Refuse(where_, std::string("this text never ends; close it with ") + quote + " on the same line");
      }
      // An escaped quote is consumed by ParseEscape and so never reaches the loop condition, where
      // it would end the text.
      text += Take('\\') ? ParseEscape() : Next();
    }
    // MakeValidUtf8 changes a text that is not valid, so a difference reveals stray bytes.
    if (text != MakeValidUtf8(text)) Refuse(where_, "this text has stray bytes; save the file as UTF-8");
    return text;
  }

  char ParseEscape() {
    if (Take('n')) return '\n';
    if (Sees('"') || Sees('\'') || Sees('\\')) return Next();
    Refuse(where_, R"(this \ starts no escape; write \n, \" or \\)");
  }

  Location where_;
  std::string_view rest_;
};

}  // namespace

std::string Value::Spelling() const {
  const std::string quote = kind == Kind::kText ? "\"" : kind == Kind::kIdentifier ? "'" : "";
  return (option.empty() ? "" : option + "=") + quote + text + quote;
}

std::vector<Statement> Parse(const SourceFile& source) {
  return Parser(source).ParseFile();
}

// The sign and the prefix are removed first because from_chars takes no 0x or 0b; -0x10 gives -16.
// The magnitude must fit 32 unsigned bits, and the wider result has room for its negative.
// Leftover characters, as in 12x, an empty text or a second minus give nullopt.
std::optional<int64_t> ParseNumber(std::string_view text) {
  const int sign = text.starts_with('-') ? -1 : 1;
  if (sign < 0) text.remove_prefix(1);
  const int base = text.starts_with("0x") ? 16 : text.starts_with("0b") ? 2 : 10;
  if (base != 10) text.remove_prefix(2);

  uint32_t magnitude = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), magnitude, base);
  if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
  return sign * int64_t{magnitude};
}

}  // namespace resource_compiler
