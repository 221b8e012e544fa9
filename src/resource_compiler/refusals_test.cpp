/*
 * Compiles small faulty sources and checks the message that comes back. Rows of Mistake go through
 * ExpectRefused, which compiles each with CompileTestSource; RefusalOf turns the exception into
 * text and Refuses checks that text for place, wording and form. The header test follows the same
 * path but builds Constants directly. Test sources can see the shipped resources, so the number
 * 9876 and names such as kStringNobodyKnows must stay unused there.
 */
#include <gmock/gmock.h>

#include "resource_compiler/constants.h"
#include "resource_compiler/source_error.h"
#include "resource_compiler/testing/test_resources.h"

namespace resource_compiler {
namespace {

using testing::AllOf;
using testing::ContainsRegex;
using testing::HasSubstr;
using testing::StartsWith;

// `line` counts from 1 and is where the first refusal must point. `words` is a piece of the
// message, chosen to tell this refusal from others.
struct Mistake {
  std::string source;
  int line;
  std::string words;
};

// A body that throws nothing gives "accepted", which lacks the place that Refuses asks for, so a
// mistake that slips through fails the test with a readable value. Exceptions other than
// SourceError pass through to the test framework.
template <typename Body>
std::string RefusalOf(Body body) {
  try {
    body();
    return "accepted";
  } catch (const SourceError& error) {
    return error.what();
  }
}

// Place, wording and form must all match. The regular expression holds messages to two parts, what
// is wrong and then what to do, parted by a semicolon. With several refusals gathered, StartsWith
// looks at the place of the first.
auto Refuses(const Mistake& mistake, const std::string& file) {
  return AllOf(StartsWith(file + ":" + std::to_string(mistake.line) + ": error: "), HasSubstr(mistake.words),
               ContainsRegex("error: .+; .+"));
}

void ExpectRefused(std::initializer_list<Mistake> mistakes) {
  for (const Mistake& mistake : mistakes) {
    // EXPECT and not ASSERT, so that the rows after a failed one still run; the source is printed
    // to tell which row failed.
    EXPECT_THAT(RefusalOf([&] { CompileTestSource(mistake.source); }), Refuses(mistake, "test.res"))
        << mistake.source;
  }
}

TEST(Refusals, OfSyntax) {
  ExpectRefused({
      {"// a\n\nstring 1 \"open\nstring 2 \"b\"", 3, "never ends"},
      {"menu 1 \"a\" {\nitem \"b\"\n", 1, "close it with }"},
      {"string 1 \"a\"\n}", 2, "closes nothing"},
      {"string 1 \"a\\t\"", 1, "no escape"},
      {"string 1 \"caf\xE9\"", 1, "UTF-8"},
      {"string 1 \"a\"\n  \"b\"\nstring 2, \"c\"", 3, "`, \"c\"`"},
      {"view 1 TView 'ok'", 1, "four characters"},
      {"view 1 TView width=", 1, "a number"},
      {"12 string", 1, "starts with a keyword"},
      {"strnig 1 \"a\"", 1, " string "},
  });
}

// 12x begins with a digit and so is read as a number, but the x is left over and the conversion
// gives nothing. 40000 converts well and fails on its range.
TEST(Refusals, OfValues) {
  ExpectRefused({
      {"string kStringNobodyKnows \"a\"", 1, "kStringNobodyKnows is unknown"},
      {"string kErrGeneral \"a\"", 1, "needs StringNumber"},
      {"string 40000 \"a\"", 1, "from 0 to 32767"},
      {"string 12x \"a\"", 1, "12x does not fit"},
      {"string 1", 1, "needs \"text\""},
      {"string 1 \"a\" { text 1 1 \"b\" }", 1, "remove its block"},
      {"view 1 TCheckBox chekced", 1, "checked"},
      {"view 1 TStaticText justify=middle", 1, "justify=left|center|right"},
  });
}

// The refusal points at the second definition and names the place of the first. For errors one
// shared code is enough: `error 4 5` clashes with `error 5` although 4 is new.
TEST(Refusals, OfWhatIsDefinedTwice) {
  ExpectRefused({
      {"string 1 \"a\"\nstring 1 \"b\"", 2, "already defined at test.res:1"},
      {"text 9 1 \"a\"\ntext 9 1 \"b\"", 2, "test.res:1"},
      {"error 5 { reason \"a\"; recovery \"b\" }\nerror 4 5 { reason \"a\"; recovery \"b\" }", 2,
       "test.res:1"},
      {"class TA : TView\nclass TA : TControl", 2, "already declared"},
      {"class TButton : TView", 1, "without a declaration"},
  });
}

TEST(Refusals, OfErrorsAlertsAndMenus) {
  ExpectRefused({
      {"error 5 { reason \"a\" }", 1, "`recovery`"},
      {"error kErrSilent { reason \"a\"; recovery \"b\" }", 1, "never reported"},
      {"alert 1 { text \"a\" }", 1, "no button"},
      {"alert 1 { button 1 \"a\" }", 1, "says nothing"},
      {"alert 1 { text \"a\"; button 1 \"b\"\nbutton 1 \"c\" }", 2, "answers 1"},
      {"alert 1 { text \"a\"; button 1 \"b\" default\nbutton 2 \"c\" default }", 2, "only one"},
      {"menu 1 \"a\" {\nitem kCmdNobodyKnows \"b\" }", 2, "unknown"},
      {"menu 1 \"a\" {\nitem \"-5 %\" }", 2, "separator"},
      {"menu 1 \"a\" {\nitem 7 \"b\" key=\"Ctrl+\" }", 2, "no key"},
      {"menu 1 \"a\" { item 7 \"b\" key=\"Ctrl+Shift+B\"\nitem 8 \"c\" key=\"Shift+Ctrl+b\" }", 2,
       "belongs to \"b\""},
      {"menu 1 \"a\" {\nsubmenu 9876 }", 2, "no menu 9876"},
      {"menu 1 \"a\" { submenu 2 }\nmenu 2 \"b\" { submenu 1 }", 2, "inside itself"},
      {"menubar 1 9876", 1, "no menu 9876"},
  });
}

// Identifiers must differ within a whole view, so nesting one 'same' in the other is refused as
// well as placing them side by side. A popup on a menu of one item accepts items from 1 to 1,
// hence item=2 fails.
TEST(Refusals, OfViews) {
  ExpectRefused({
      {"view 1 TView {\nTNobodyKnows }", 2, "class TNobodyKnows : TView"},
      {"class TA : TB\nclass TB : TA", 1, "built on itself"},
      {"view 1 TView {\nrwo {} }", 2, "row"},
      {"view 1 TView {\nTWindow }", 2, "of its own"},
      {"view 1 TKVDialog { TButton \"a\" }", 1, "no button ends"},
      {"view 1 TWindow focus='gone'", 1, "'gone'"},
      {"view 1 TView { TView 'same'\nTView 'same' }", 2, "test.res:1"},
      {"view 1 TView { TView 'same' {\nTView 'same' } }", 2, "test.res:1"},
      {"view 1 TView { TButton 'a   ' default\nTButton 'b   ' default }", 2, "only one"},
      {"view 1 TView {\nTButton \"a\" default }", 2, "identifier"},
      {"view 1 TPopup menu=9876", 1, "no menu 9876"},
      {"menu 1 \"a\" { item \"b\" }\nview 1 TPopup menu=1 item=2", 2, "from 1 to 1"},
      {"view 1 TPicture picture=9876", 1, "no picture 9876"},
      {"view 1 TTextListView lines=2000", 1, "too large"},
      {"view 1 TView {\npart Nobody }", 2, "no part Nobody"},
      {"part Twice {}\npart Twice {}", 2, "test.res:1"},
      {"view 1 TView { part A }\npart A { part B }\npart B { part A }", 3, "inside itself"},
  });
}

// RESOURCES_FOLDER is a string literal that joins its neighbours. The row names a file in that
// folder so that its kind is refused, not its absence.
TEST(Refusals, OfDrawings) {
  ExpectRefused({
      {"picture 1 \"nowhere.svg\"", 1, "no file nowhere.svg"},
      {"picture 1 \"" RESOURCES_FOLDER "/README.md\"", 1, "must be SVG"},
      {"patterns 1 {\npattern 1 2 3 }", 2, "eight rows"},
      {"colors 1 {\ncolor \"red\" }", 2, "no colour"},
  });
}

TEST(Refusals, OfActivities) {
  ExpectRefused({
      {"activity 1 \"a\" help=\"b\" {\nsteps 9876 }", 2, "no page 9876"},
      {"activity 1 \"a\" help=\"b\" {\npage 9876 }", 2, "steps"},
  });
}

TEST(Refusals, ComeAllAtOnce) {
  EXPECT_THAT(RefusalOf([] { CompileTestSource("string 1\nstring 2 \"fine\"\nalert 3"); }),
              AllOf(HasSubstr("test.res:1:"), HasSubstr("test.res:3:")));
}

TEST(Refusals, OfCodeHeaders) {
  const std::string first = "inline constexpr AlertNumber kAlertOne = 1;\n";
  for (const Mistake& mistake : std::initializer_list<Mistake>{
           {first + "inline constexpr AlertNumber kAlertUno = 0x1;", 2, "has the number of kAlertOne"},
           {first + "inline constexpr AlertNumber kAlertOne = 2;", 2, "already defined"},
           {first + "inline constexpr AlertNumber kAlertTwo = kAlertOne + 1;", 2, "no constant"},
           {first + "inline constexpr ListItem kTextOne = {kAlertOne, 1};", 2, "needs ListNumber"},
           {first + "enum { kTwo };", 2, "no constant"},
       }) {
    EXPECT_THAT(RefusalOf([&] { Constants({{"codes.h", mistake.source}}); }), Refuses(mistake, "codes.h"));
  }
}

}  // namespace
}  // namespace resource_compiler
