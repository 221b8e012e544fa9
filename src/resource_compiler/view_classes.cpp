/*
 * Turns the arguments of a view statement into the bytes of its record and into its wishes for
 * layout. FindBaseClass follows class declarations to an entry of kBaseClasses, whose build
 * function then works on a ViewDraft: it takes arguments, appends to `fields` and sets `box`.
 * Fields have no names in the record, so the order of writes is the format and must not change.
 * Controls start with WriteControlPart and append their own fields after it.
 */
#include "resource_compiler/view_classes.h"

#include <algorithm>
#include <set>

#include "foundation/resources/records.h"
#include "platform/font.h"
#include "platform/look.h"
#include "resource_compiler/drawings.h"
#include "resource_compiler/menus.h"

namespace resource_compiler {
namespace {

namespace look = platform::look;

// Widths here are in pixels. The usual values apply when the source gives neither a size nor a
// count.
constexpr int kWidestUnwrappedText = 400;
constexpr int kUsualTextCharacters = 24;
constexpr int kUsualNumberCharacters = 6;
constexpr int kUsualLines = 6;
constexpr int kUsualScrollUnit = 16;
constexpr int kUsualSliderWidth = 180;
constexpr int kTitleBarButtonsWidth = 120;
constexpr int kAllEdges = 0xF;
// Icon numbers up to this one mean icons of the system; drawn icons used by TIcon start above it.
constexpr int kLastSystemIcon = 2;

// The values go into the record as they are.
enum Justification { kRight = -1, kLeft = 0, kCentered = 1 };

// The search goes on behind the erased mark, so a doubled one leaves a single &: "&Open" becomes
// "Open" and "R&&D" becomes "R&D".
std::string WithoutMnemonic(std::string text) {
  for (size_t at = text.find('&'); at != std::string::npos; at = text.find('&', at + 1)) text.erase(at, 1);
  return text;
}

// Serves both to measure text now and to record how it is drawn, so that the two agree.
struct Style {
  bool isSmall = false;
  bool isSoft = false;
  bool isTitle = false;

  platform::Font Font() const {
    return platform::Font(
        {.size = isSmall ? look::kSmallFontSize : look::kFontSize,
         .weight = isTitle ? platform::FontWeight::kSemibold : platform::FontWeight::kRegular});
  }
  int Width(const std::string& text) const { return Font().Width(WithoutMnemonic(text)); }
  int LineHeight() const { return isSmall ? look::kSmallLineHeight : look::kLineHeight; }
  int RecordedSize() const { return isSmall ? kSmallTextSize : 0; }
};

// Four fields in fixed order; BuildListView and WriteControlPart both rely on it.
void WriteStyle(const Style& style, RecordWriter& fields) {
  fields.Write16(style.isTitle ? kTextStyleBold : 0);
  fields.Write16(style.RecordedSize());
  fields.WriteColor(style.isSoft ? look::kSoft : look::kText);
  fields.WriteCountedText("");
}

// Room for `chars=` digits, unless the source gives a width.
int TakeWidthOfCharacters(ViewDraft& view, const Style& style, int usualCount) {
  // An explicit `chars=` counts even beside a given width. With chars=4 the result is the width of
  // "0000".
  const int count =
      view.arguments.TakeNumber(kCount, "chars").value_or(view.givenSize.h > 0 ? 0 : usualCount);
  return style.Width(std::string(count, '0'));
}

// `lines=` wins; a given height alone gives 1, so that the least height does not push against it.
int TakeLines(ViewDraft& view, int usualCount) {
  return view.arguments.TakeNumber(kCount, "lines").value_or(view.givenSize.v > 0 ? 1 : usualCount);
}

// Writes an empty text when there is none, so that the fields after it keep their places. The
// result still has its mnemonic mark, which Style::Width leaves out.
std::string WriteText(ViewDraft& view) {
  const std::string text = view.arguments.TakeText().value_or("");
  view.fields.WriteCountedText(text);
  return text;
}

void WriteJustification(ViewDraft& view, Justification usual) {
  const auto chosen =
      view.arguments.TakeChoice({{"left", kLeft}, {"center", kCentered}, {"right", kRight}}, "justify");
  view.fields.Write16(chosen.value_or(usual));
}

// Sets start alignment in columns and cells, so the view is not stretched across them.
void KeepOwnWidth(Box& box) {
  box.inColumn = box.inCell = Alignment::kStart;
}

// kFieldHeight already has room for one line; three lines add two line heights.
int FieldHeight(const Style& style, int lines) {
  return look::kFieldHeight + (lines - 1) * style.LineHeight();
}

void BuildView(ViewDraft&) {}

void BuildWindow(ViewDraft& view) {
  int flags = 0;
  // Takes flags until none is left, so they can be combined: `closable resizable` sets both bits.
  while (const auto flag = view.arguments.TakeChoice({{"closable", kWindowClosable},
                                                      {"resizable", kWindowResizable},
                                                      {"close-alone", kWindowCloseWithoutDocument}})) {
    flags |= *flag;
  }
  view.focus = view.arguments.TakeIdentifier("focus");
  // A closable window has a way out without a button, which matters for dialogs: one that nothing
  // ends is refused.
  view.endsDialog = flags & kWindowClosable;

  view.fields.Write16(flags);
  view.fields.Write32(view.focus.value_or(kBlankCode));
  const std::string title = WriteText(view);
  if (view.givenSize.h == 0 && !title.empty()) {
    // Keeps the title readable beside the buttons of the title bar. A width from the source is
    // left alone.
    view.box.leastSize.h = Style{.isTitle = true}.Width(title) + kTitleBarButtonsWidth;
  }
}

void BuildDialog(ViewDraft& view) {
  BuildWindow(view);
  // Comes after BuildWindow, which handles the fields; a dialog differs from a window in its
  // margins.
  view.box.margins = {look::kDialogMargin, look::kDialogMargin, look::kDialogMargin, look::kDialogMargin};
}

void BuildScroller(ViewDraft& view) {
  const bool hasVerticalBar = view.arguments.TakeFlag("v-bar");
  const bool hasHorizontalBar = view.arguments.TakeFlag("h-bar");
  const int unit = view.arguments.TakeNumber(kPixels, "unit").value_or(kUsualScrollUnit);
  view.fields.Write16(hasVerticalBar);
  view.fields.Write16(hasHorizontalBar);
  view.fields.WriteZeros(8);
  // The same unit is written twice, so both directions scroll by equal steps.
  view.fields.Write16(unit);
  view.fields.Write16(unit);
  view.fields.WriteZeros(12);

  view.box.arrangement = Arrangement::kScrolled;
  // A bar takes its room outside the view, so the content keeps the full size.
  if (hasVerticalBar) view.roomOutside.right = look::kScrollBarWidth;
  if (hasHorizontalBar) view.roomOutside.bottom = look::kScrollBarWidth;
}

// The bar's width is always included, so that text of the usual length is not covered once a bar
// is needed.
int TakeWidthOfScrolledText(ViewDraft& view, const Style& style) {
  return TakeWidthOfCharacters(view, style, kUsualTextCharacters) + 2 * look::kFieldPadding +
         look::kScrollBarWidth;
}

void BuildTextView(ViewDraft& view) {
  const Style style{.isSmall = view.arguments.TakeFlag("small")};
  view.fields.WriteZeros(6);
  view.fields.Write16(true);  // owns its text
  view.fields.WriteZeros(2);
  view.fields.Write16(view.arguments.TakeNumber(kCount, "limit").value_or(0));
  view.fields.WriteZeros(12);
  view.fields.Write16(style.RecordedSize());
  view.fields.WriteZeros(6);
  view.fields.WriteCountedText("");
  // Braces evaluate from left to right: the height first, then the width.
  view.box.leastSize = {FieldHeight(style, TakeLines(view, kUsualLines)),
                        TakeWidthOfScrolledText(view, style)};
}

void BuildListView(ViewDraft& view) {
  const Style style{.isSmall = view.arguments.TakeFlag("small")};
  view.fields.WriteZeros(16);
  // The record holds the opposite of the flag: `multiple` writes 0.
  view.fields.Write16(!view.arguments.TakeFlag("multiple"));
  WriteStyle(style, view.fields);
  // Rows of a list have their own height, so `small` changes the width but not the height.
  view.box.leastSize = {TakeLines(view, kUsualLines) * look::kRowHeight + look::kGap / 2,
                        TakeWidthOfScrolledText(view, style)};
}

// Must run before a control writes fields of its own, since these come first in the record.
// Returns the style so that the caller can measure its text with it.
Style WriteControlPart(ViewDraft& view) {
  Arguments& arguments = view.arguments;
  // The order matches the members of Style: small, soft, title.
  const Style style{arguments.TakeFlag("small"), arguments.TakeFlag("soft"), arguments.TakeFlag("title")};
  // Adds to what the caller has set; BuildButton decides before this call whether the button ends
  // the dialog.
  view.endsDialog |= arguments.TakeFlag("dismisses");

  // A frame is on four sides or on none.
  view.fields.Write16(arguments.TakeFlag("framed") ? kAllEdges : 0);
  view.fields.WriteZeros(4);
  view.fields.Write16(true);  // the margins are fixed
  view.fields.Write16(arguments.TakeFlag("dimmed"));
  view.fields.WriteZeros(2);
  view.fields.Write16(view.endsDialog);
  view.fields.WriteZeros(8);
  WriteStyle(style, view.fields);
  return style;
}

void BuildControl(ViewDraft& view) {
  WriteControlPart(view);
}

void BuildButton(ViewDraft& view) {
  view.isDefaultButton = view.arguments.TakeFlag("default");
  // Set before WriteControlPart, which records it. Default, OK and Cancel buttons end a dialog
  // without saying `dismisses`.
  view.endsDialog = view.isDefaultButton || view.identifier == kOkButton || view.identifier == kCancelButton;
  Style style = WriteControlPart(view);
  // Any button turns semi-bold when it becomes the default.
  style.isTitle = true;
  const int width = style.Width(WriteText(view)) + 2 * look::kButtonPadding;
  // A text of 30 with a padding of 10 needs 50, which is raised to kButtonMinimumWidth if that is
  // larger. With a width from the source the least width is 0, so that it can be narrower.
  view.box.leastSize = {look::kButtonHeight,
                        view.givenSize.h > 0 ? 0 : std::max(width, look::kButtonMinimumWidth)};
  KeepOwnWidth(view.box);
}

void BuildChoice(ViewDraft& view) {
  const Style style = WriteControlPart(view);
  view.fields.Write16(view.arguments.TakeFlag("checked"));
  const int textWidth = style.Width(WriteText(view)) + 1;  // the last letter may reach past its advance
  // The mark, a gap and the text stand side by side.
  view.box.leastSize = {look::kRowHeight, look::kCheckMarkSize + look::kGap + textWidth};
  view.box.spacing = {look::kGap / 2, look::kGroupGap};
  KeepOwnWidth(view.box);
}

void BuildSlider(ViewDraft& view) {
  WriteControlPart(view);
  view.box.leastSize = {look::kRowHeight, view.givenSize.h > 0 ? 0 : kUsualSliderWidth};
}

void BuildCluster(ViewDraft& view) {
  Style style = WriteControlPart(view);
  const std::string caption = WriteText(view);
  // Without a caption the box keeps its usual margins and spacing; the empty text has been written
  // all the same.
  if (caption.empty()) return;
  // After WriteControlPart, so this affects measuring and not the recorded style.
  style.isTitle = true;
  view.box.leastSize.h = style.Width(caption);
  // The caption is drawn within the view, so the children must start below it.
  view.box.margins.top = look::kGroupCaptionHeight;
  view.box.spacing = kGroupSpacing;
  view.box.inRow = Alignment::kStart;
}

void BuildStaticText(ViewDraft& view) {
  const Style style = WriteControlPart(view);
  // Labels in a grid lean right, towards the field they belong to, unless `justify=` says
  // otherwise.
  WriteJustification(view, view.isGridLabel ? kRight : kLeft);
  const std::string text = WithoutMnemonic(WriteText(view));
  const platform::Font font = style.Font();

  int width = TakeWidthOfCharacters(view, style, 0);
  if (width == 0 && view.givenSize.h == 0) {
    // Takes the longest line after wrapping at kWidestUnwrappedText. A text 120 wide stays 120;
    // one of 900 is broken into lines and asks for no more than its widest.
    for (const std::string& line : font.Wrap(text, kWidestUnwrappedText))
      width = std::max(width, font.Width(line));
  }
  view.box.leastSize = {TakeLines(view, 1) * style.LineHeight(), width};
  // Called later by the layout, when this function has returned, so font, text and style are
  // captured by copy. Less room gives more lines and so a greater height.
  view.box.heightForWidth = [=](int room) {
    return static_cast<int>(font.Wrap(text, room).size()) * style.LineHeight();
  };
}

// Shared by text and number fields, which differ in justification and usual width. An absent
// `limit` is recorded as 0.
void BuildField(ViewDraft& view, Justification justification, int usualCharacters) {
  const Style style = WriteControlPart(view);
  WriteJustification(view, justification);
  WriteText(view);
  view.fields.Write16(view.arguments.TakeNumber(kCount, "limit").value_or(0));
  view.fields.WriteZeros(2);
  view.box.leastSize = {FieldHeight(style, TakeLines(view, 1)),
                        TakeWidthOfCharacters(view, style, usualCharacters) + 2 * look::kFieldPadding};
}

void BuildEditText(ViewDraft& view) {
  BuildField(view, kLeft, kUsualTextCharacters);
}

void BuildNumberField(ViewDraft& view) {
  BuildField(view, kRight, kUsualNumberCharacters);
  // A number field stays narrow in a column, while other edit fields may stretch.
  view.box.inColumn = Alignment::kStart;
}

void BuildPopup(ViewDraft& view) {
  Arguments& arguments = view.arguments;
  const Style style = WriteControlPart(view);
  const int number = arguments.RequireNumber(kMenuKind.number, "menu");
  // The menu is read here to measure its items; the record holds just its number.
  const Menu menu = ReadMenu(view.catalog.Require(kMenuKind, number, arguments.Where()), view.catalog);
  const int itemCount = static_cast<int>(menu.items.size());
  const int labelWidth = arguments.TakeFlag("labeled") ? style.Width(menu.title) + look::kGap : 0;
  view.fields.Write16(number);
  // The first item is chosen when none is named. The maximum is the number of items, so a choice
  // can't point past the menu.
  view.fields.Write16(arguments.TakeNumber({.maximum = itemCount}, "item").value_or(1));
  view.fields.Write16(labelWidth);

  // Without items there is nothing to measure, so the usual text width steps in. Otherwise
  // `chars=` sets a floor: with 60 from `chars=` and items of 40 and 90, the result is 90.
  int widest = TakeWidthOfCharacters(view, style, itemCount == 0 ? kUsualTextCharacters : 0);
  for (const MenuItem& item : menu.items) widest = std::max(widest, style.Width(item.text));
  view.box.leastSize = {look::kFieldHeight,
                        labelWidth + look::kFieldPadding + widest + look::kDropDownArrowWidth};
  view.box.inColumn = Alignment::kStart;
}

// The drawing gives the view its size, unless the source does.
void WriteDrawingNumber(ViewDraft& view, const ResourceKind& kind, int number) {
  // Require comes first, so a missing drawing is refused even when the source gives a size.
  const Statement& drawing = view.catalog.Require(kind, number, view.arguments.Where());
  // Either a width or a height in the source is enough to leave the drawing's size out.
  if (view.givenSize == LongPoint{}) view.box.leastSize = DrawingSize(drawing, view.catalog);
  view.fields.Write16(number);
  KeepOwnWidth(view.box);
}

void BuildPicture(ViewDraft& view) {
  WriteControlPart(view);
  if (const auto number = view.arguments.TakeNumber(kPictureKind.number, "picture")) {
    WriteDrawingNumber(view, kPictureKind, *number);
  } else {
    // Stands for no picture, and keeps the field in its place.
    view.fields.Write16(-1);
  }
}

void BuildIcon(ViewDraft& view) {
  WriteControlPart(view);
  view.fields.WriteZeros(2);
  // The words give the numbers 1 and 2. Anything else must be the number of a drawing from 3 up,
  // so the two can't be confused.
  if (const auto systemIcon =
          view.arguments.TakeChoice({{"information", 1}, {"warning", kLastSystemIcon}}, "icon")) {
    view.fields.Write16(*systemIcon);
    view.box.leastSize = {look::kIconSize, look::kIconSize};
    KeepOwnWidth(view.box);
  } else {
    WriteDrawingNumber(view, kIconKind,
                       view.arguments.RequireNumber({"IconNumber", kLastSystemIcon + 1}, "icon"));
  }
}

void BuildSmallIcon(ViewDraft& view) {
  WriteControlPart(view);
  WriteDrawingNumber(view, kIconKind, view.arguments.RequireNumber(kIconKind.number, "icon"));
}

void BuildPattern(ViewDraft& view) {
  WriteControlPart(view);
  view.fields.WriteZeros(2);
  // A pattern must be named, unlike a picture, which may be left out.
  WriteDrawingNumber(view, kTileKind, view.arguments.RequireNumber(kTileKind.number, "pattern"));
}

// Names are what sources write, codes what the record holds. Two names may share a code or a
// builder: TWindow and TKVDialog are both "wind" but differ in role, and TRadio and TCheckBox are
// built alike.
constexpr BaseClass kBaseClasses[] = {
    {"TView", "view"_code, BuildView},
    {"TWindow", "wind"_code, BuildWindow, BaseClass::Role::kWindow},
    {"TKVDialog", "wind"_code, BuildDialog, BaseClass::Role::kDialog},
    {"TDialogView", "dlog"_code, BuildView, BaseClass::Role::kDialogView},
    {"TScroller", "scrl"_code, BuildScroller},
    {"TTEView", "tevw"_code, BuildTextView},
    {"TTextListView", "txtg"_code, BuildListView},
    {"TControl", "cntl"_code, BuildControl},
    {"TButton", "butn"_code, BuildButton},
    {"TRadio", "radb"_code, BuildChoice},
    {"TCheckBox", "chkb"_code, BuildChoice},
    {"TSlider", "sldr"_code, BuildSlider},
    {"TCluster", "clus"_code, BuildCluster},
    {"TStaticText", "stat"_code, BuildStaticText},
    {"TEditText", "edit"_code, BuildEditText},
    {"TFixedPoint", "fixp"_code, BuildNumberField},
    {"TPopup", "popp"_code, BuildPopup},
    {"TPicture", "pict"_code, BuildPicture},
    {"TIcon", "icon"_code, BuildIcon},
    {"TSmallIcon", "sicn"_code, BuildSmallIcon},
    {"TPattern", "patn"_code, BuildPattern},
};

// The result points into the table and stays valid as long as the program runs; null means that
// the name is not in it.
const BaseClass* BaseClassNamed(std::string_view name) {
  const auto found = std::ranges::find(kBaseClasses, name, &BaseClass::name);
  return found == std::end(kBaseClasses) ? nullptr : found;
}

}  // namespace

// Climbs from class to base until a name is in the table. With TA : TB and TB : TA the set takes
// TA and TB, then rejects the second TA, which ends the loop and leads to the last refusal.
// Without the set such a circle would never end.
const BaseClass& FindBaseClass(const std::string& name, const Catalog& catalog, const Location& user) {
  std::set<std::string> seen;
  for (std::string current = name; seen.insert(current).second;) {
    if (const BaseClass* base = BaseClassNamed(current)) return *base;
    const auto* declaration = catalog.FindClass(current);
    if (!declaration) {
      // Points at the user of the class, but names the class in the chain that could not be found,
      // which may be a base further up.
      Refuse(user,
             current + " is no known class; mend its spelling, or declare `class " + current + " : TView`");
    }
    current = declaration->base;
  }
  Refuse(user, name + " is built on itself; its bases must end at a class of the framework");
}

void CheckClassDeclaration(const Statement& statement, const Catalog& catalog) {
  const std::string name = catalog.ArgumentsOf(statement).RequireWord("name");
  // Must be asked first: FindBaseClass would find the name in the table at once and accept it.
  if (BaseClassNamed(name))
    Refuse(statement.where, name + " is known without a declaration; remove this one");
  // Called for its refusals, an unknown base or a circle; the result is not needed.
  FindBaseClass(name, catalog, statement.where);
}

}  // namespace resource_compiler
