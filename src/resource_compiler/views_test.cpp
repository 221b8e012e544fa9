/*
 * Tests the view compiler from source text to finished record. Compile builds a small library,
 * takes view 9000 from it and lets ReadRecord fill a map from identifier to what was read, with
 * frames turned back into window coordinates. The tests then compare these with one another and
 * with the measures of the font and the look. The reading code has to follow the order and length
 * of the fields exactly, since a record carries no marks between them.
 */
#include <gmock/gmock.h>

#include "foundation/resources/records.h"
#include "foundation/resources/resource_reader.h"
#include "platform/font.h"
#include "platform/look.h"
#include "resource_compiler/testing/test_resources.h"
#include "testing/printers.h"

namespace {

namespace look = platform::look;

struct ReadView {
  std::string className;
  LongRect frame;  // in the window
  std::string text;
  int justification = 0;
  bool dismisses = false;
};

// Compiles view 9000 and reads it back, field by field, as the program would.
class Views : public testing::Test {
protected:
  void Compile(const std::string& source) {
    const ResourceLibrary library = CompileTestSource(source);
    ResourceReader reader(library.Find(kViewResource, 9000).value().content);
    for (int count = reader.ReadInt16(); count > 0; --count) ReadRecord(reader);
    // Catches a wrong length in one of the skips below, which would shift everything after it.
    EXPECT_TRUE(reader.AtEnd());
  }

  const ReadView& View(FourCharCode identifier) const { return views_.at(identifier); }
  LongRect Frame(FourCharCode identifier) const { return View(identifier).frame; }

  platform::FontsWithoutDisplay fonts_;
  FourCharCode defaultButton_ = 0;
  FourCharCode cancelButton_ = 0;

private:
  void ReadRecord(ResourceReader& reader) {
    const FourCharCode parent = reader.ReadCode();
    // Views without an identifier all land under the blank code and overwrite each other, so a
    // test must name each view that it looks at.
    ReadView& view = views_[reader.ReadCode()];
    // Frame throws if the parent hasn't been read yet, so this relies on parents being written
    // first. A blank parent is taken to lie at the origin.
    const LongPoint location =
        reader.ReadPoint() + (parent == kBlankCode ? LongPoint{} : Frame(parent).TopLeft());
    view.frame = LongRect::At(location, reader.ReadPoint());
    // Two determiners of 2 bytes each, the shown and enabled flags with 2 each, and 4 for the help
    // number make 12.
    reader.Skip(12);
    reader.ReadCountedText();
    const FourCharCode classId = reader.ReadCode();
    view.className = reader.ReadCountedText();

    switch (classId) {
      case "view"_code: return;
      case "scrl"_code: return reader.Skip(28);
      case "txtg"_code: return reader.Skip(29);
      case "tevw"_code: return reader.Skip(33);
      case "wind"_code:
        reader.Skip(6);
        view.text = reader.ReadCountedText();
        return;
      // The two codes that are written after the fields of a dialog view.
      case "dlog"_code:
        defaultButton_ = reader.ReadCode();
        cancelButton_ = reader.ReadCode();
        return;
      default: return ReadControl(classId, reader, view);
    }
  }

  // Reads what the controls have in common. A pop-up ends before justification and text, buttons
  // and clusters have no justification, and the two kinds of fields have 4 more bytes after the
  // text.
  static void ReadControl(FourCharCode classId, ResourceReader& reader, ReadView& view) {
    reader.Skip(12);
    view.dismisses = reader.ReadFlag();
    reader.Skip(19);
    if (classId == "popp"_code) return reader.Skip(6);
    if (classId != "butn"_code && classId != "clus"_code) view.justification = reader.ReadInt16();
    view.text = reader.ReadCountedText();
    if (classId == "edit"_code || classId == "fixp"_code) reader.Skip(4);
  }

  std::map<FourCharCode, ReadView> views_;
};

TEST_F(Views, ADialogFollowsTheLook) {
  Compile(R"(
    class TSizeDialog : TKVDialog
    menu 9000 "Units" popup { item "cm"; item "pixels per inch" }
    view 9000 TSizeDialog 'wind' "Size" {
      grid {
        row { TStaticText 'lab1' "&Width:"; TFixedPoint 'fld1'; TStaticText 'unit' "cm" soft }
        TCluster row { TStaticText 'lab2' "&Resolution:"; TFixedPoint 'fld2' chars=9; TPopup 'popp' menu=9000 }
        row { space; TEditText 'wide' chars=2 span=2 }
      }
      TRadioCluster 'kind' "Kind" { TRadio 'rad1' "One"; TRadio 'rad2' "Two" }
      buttons { TButton 'ok  ' "Resize"; TButton 'more' "More…"; TButton 'cncl' "Cancel" }
    })");
  const LongRect content = Frame("wind"_code).InsetByPoint({look::kDialogMargin, look::kDialogMargin});
  EXPECT_EQ(View("wind"_code).className, "TSizeDialog");

  // The longer label sets the width of the column, and its ampersand takes no room.
  EXPECT_EQ(Frame("lab2"_code).Width(), platform::Font().Width("Resolution:"));
  EXPECT_EQ(Frame("lab1"_code).right, Frame("lab2"_code).right);
  // Only the first view in a grid row is treated as a label. 'unit' stands last and keeps 0.
  EXPECT_EQ(View("lab1"_code).justification, -1);
  EXPECT_EQ(View("unit"_code).justification, 0);
  EXPECT_EQ(Frame("fld1"_code).TopLeft(), (LongPoint{content.top, Frame("lab1"_code).right + look::kGap}));
  // Compares whole frames, so the fields must agree in width and left edge too, although one row
  // is a cluster.
  EXPECT_EQ(Frame("fld2"_code), (Frame("fld1"_code) + LongPoint{look::kFieldHeight + look::kGap, 0}));
  // Equal distances above and below mean that the label is centred on its field.
  EXPECT_EQ(Frame("lab1"_code).top - content.top, Frame("fld1"_code).bottom - Frame("lab1"_code).bottom);
  // The space fills the label column, and span=2 carries the field on to the right edge of the
  // pop-up.
  EXPECT_EQ(Frame("wide"_code).left, Frame("fld1"_code).left);
  EXPECT_EQ(Frame("wide"_code).right, Frame("popp"_code).right);
  EXPECT_GT(Frame("popp"_code).Width(),
            platform::Font().Width("pixels per inch") + look::kDropDownArrowWidth);

  EXPECT_EQ(Frame("kind"_code).top, Frame("wide"_code).bottom + look::kGroupGap);
  EXPECT_EQ(Frame("rad1"_code).top, Frame("kind"_code).top + look::kGroupCaptionHeight);

  // The source has 'ok  ', 'more', 'cncl', but on screen 'more' is at the left and 'ok  ' at the
  // far right.
  EXPECT_EQ(Frame("ok  "_code).BottomRight(), content.BottomRight());
  EXPECT_EQ(Frame("cncl"_code).right + look::kGap, Frame("ok  "_code).left);
  EXPECT_EQ(Frame("more"_code).left, content.left);
  EXPECT_EQ(std::pair(defaultButton_, cancelButton_), std::pair("ok  "_code, "cncl"_code));
  EXPECT_TRUE(View("cncl"_code).dismisses);
  EXPECT_FALSE(View("more"_code).dismisses);
}

TEST_F(Views, AnyButtonCanBeTheDefault) {
  Compile(R"(view 9000 TKVDialog { buttons { TButton 'prnt' "Print" default; TButton 'ok  ' "Done" } })");
  // The flag beats 'ok  ', and without a 'cncl' the cancel button stays blank.
  EXPECT_EQ(std::pair(defaultButton_, cancelButton_), std::pair("prnt"_code, kBlankCode));
  EXPECT_TRUE(View("prnt"_code).dismisses);
  EXPECT_LT(Frame("ok  "_code).right, Frame("prnt"_code).left);
}

TEST_F(Views, LongTextsWrapAndPushDownWhatFollows) {
  std::string text;
  while (text.size() < 300) text += "Many words. ";
  Compile("view 9000 TView { TStaticText 'text' \"" + text + "\"; TView 'next' height=1 }");

  EXPECT_EQ(View("text"_code).text, text);
  // Wraps the text again at the width it was given, so the expected height holds for whatever font
  // is used.
  const auto lines = std::ssize(platform::Font().Wrap(text, Frame("text"_code).Width()));
  EXPECT_GT(lines, 3);
  EXPECT_EQ(Frame("next"_code).top, lines * look::kLineHeight + look::kGap);
}

TEST_F(Views, SpareRoomGoesToWhatGrows) {
  Compile(R"(
    view 9000 TView width=117 height=50 row {
      TView 'fixd' width=10 height=10 align=end
      TView 'one ' grow align=fill
      TView 'two ' grow width=10 height=20
    })");
  // Rectangles are top, left, bottom, right. The width of 117 less two gaps of 8 and least widths
  // of 10, 0 and 10 leaves 81. The growing views get 40 and 41 of it, so they are 40 and 51 wide.
  // 'two ' is 20 high and centred in 50, from 15 to 35.
  EXPECT_EQ(Frame("fixd"_code), (LongRect{40, 0, 50, 10}));
  EXPECT_EQ(Frame("one "_code), (LongRect{0, 18, 50, 58}));
  EXPECT_EQ(Frame("two "_code), (LongRect{15, 66, 35, 117}));
}

TEST_F(Views, APartStandsForItsLines) {
  Compile(R"(
    part Rows { row { TStaticText 'lab1' "Long label:"; TFixedPoint 'fld1' }; part Last }
    part Last { row { TStaticText "Short:"; TFixedPoint 'fld2' } }
    view 9000 TView { grid { part Rows } })");
  // The label is aligned as in a grid only if the lines of the part, and of the part within it,
  // count as the grid's own. 'Last' is also used before it is declared.
  EXPECT_EQ(View("lab1"_code).justification, -1);
  EXPECT_EQ(Frame("fld1"_code) + (LongPoint{look::kFieldHeight + look::kGap, 0}), Frame("fld2"_code));
}

TEST_F(Views, AScrollerKeepsItsSizeAndRoomForItsBar) {
  Compile(R"(
    view 9000 TView row gap=0 {
      TScroller 'scrl' width=100 height=300 v-bar { TView 'page' width=500 height=900 }
      TTextListView 'list'; TTEView
    })");
  EXPECT_EQ(Frame("scrl"_code), (LongRect{0, 0, 300, 100}));
  // The page is larger than the scroller and keeps its own size.
  EXPECT_EQ(Frame("page"_code), (LongRect{0, 0, 900, 500}));
  // The bar lies outside the scroller's frame, so the neighbour starts after it even with gap=0.
  EXPECT_EQ(Frame("list"_code).left, 100 + look::kScrollBarWidth);
}

}  // namespace
