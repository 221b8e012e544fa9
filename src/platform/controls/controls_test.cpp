/*
 * Drives real controls in a dialog and checks what their handlers report. A test places its
 * controls with Add, lets Note write a word into `notices` for each handler call, and then plays
 * input through a Script. Handlers are queued, so expectations about them come after Run. The
 * controls are mostly locals of the test body and so go before the fixture's window.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

#include <QClipboard>
#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QWindow>

#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/controls/scroll_bar.h"
#include "platform/controls/slider.h"
#include "platform/controls/text_fields.h"
#include "platform/desktop.h"
#include "platform/host.h"
#include "platform/testing/hands.h"
#include "platform/testing/script.h"
#include "platform/window.h"

namespace platform {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr Modifiers kShift{.shift = true};
constexpr Modifiers kAlt{.alt = true};

class Controls : public testing::Test {
protected:
  Controls() {
    window.SetSize({600, 300});
    window.Show();
  }

  // Below the one before.
  void Add(Control& control, int height = look::kFieldHeight) {
    // Points and sizes give the vertical part first: `bottom_` is the top edge, 10 the left one,
    // 218 the width. Bounds set before the control has a window survive SetWindow.
    control.SetBounds(LongRect::At({bottom_, 10}, {height, 218}));
    control.SetWindow(&window);
    bottom_ += height + look::kGap;
  }

  void AddButton(Button& button) {
    Add(button);
    // Takes the caption as it is now, marks of mnemonics included, so a button needs its caption
    // before it is added.
    button.onClick = Note(button.Caption());
  }

  std::function<void()> Note(const std::string& what) {
    return [this, what] { notices.push_back(what); };
  }

  Spot In(const Control& control, LongPoint offset = {10, 10}) {
    return {window, control.Bounds().TopLeft() + offset};
  }

  // Declared before the window, so it is there first and goes last.
  Host host;
  Window window{{.kind = WindowKind::kDialog}};
  std::vector<std::string> notices;

private:
  int bottom_ = 10;
};

// The first half makes changes by program and expects silence; the second makes one change in each
// control by hand and expects one notice from each, in order.
TEST_F(Controls, TellOfTheUsersChangesAndNotOfThePrograms) {
  CheckBox box;
  TextField field;
  TextArea area;
  DropDownList dropDown;
  ListBox list(ListBox::Selection::kSingle);
  Slider slider;
  ScrollBar bar(Orientation::kHorizontal);
  for (Control* control :
       std::initializer_list<Control*>{&box, &field, &area, &dropDown, &list, &slider, &bar}) {
    Add(*control, 50);
  }
  box.onClick = Note("box");
  field.onEdit = Note("field");
  area.onEdit = Note("area");
  dropDown.onChoose = Note("drop-down");
  list.onSelect = Note("list");
  slider.onMove = [&](int) { notices.push_back("slider"); };
  bar.onScroll = [&](int32_t position) { notices.push_back("bar " + std::to_string(position)); };

  box.SetChecked(true);
  field.SetText("a");
  area.SetText("a");
  dropDown.SetItems(std::vector<DropDownList::Item>{{"one"}, {"two"}});
  dropDown.Choose(0);
  // Each row goes in at the top, so the list reads a, b, c.
  for (const char* row : {"c", "b", "a"}) list.Insert(0, row);
  list.SetSelected(0, true);
  list.Remove(0);
  slider.SetValue(20);
  bar.SetRange({.maximum = 1000, .visible = 116, .line = 16});
  bar.SetPosition(5);
  box.TakeFocus();
  // Lets queued notices arrive; without this the check for silence would pass even if the calls
  // above had caused some.
  Script().Run();
  EXPECT_THAT(notices, IsEmpty());
  // Row 0 was selected when it was removed, and its selection must not pass to the row that moved
  // up.
  EXPECT_THAT(list.SelectedRows(), IsEmpty());

  Script script;
  // One key for each control in Tab order: Space flips the box, the letters go into the two text
  // controls, and the arrows work the drop-down list, the list box and the slider.
  for (const Key key : {Key::kSpace, KeyFor('x'), KeyFor('x'), Key::kDown, Key::kDown, Key::kRight}) {
    script.Press(key).Press(Key::kTab);
  }
  // The click lands behind the thumb and scrolls by a page, the visible part less one line: 5 +
  // (116 - 16) = 105.
  script.Click(In(bar, {10, 200})).Run();
  EXPECT_THAT(notices, ElementsAre("box", "field", "area", "drop-down", "list", "slider", "bar 105"));
  EXPECT_FALSE(box.IsChecked());
  EXPECT_EQ(slider.Value(), 21);
}

// Left, middle and right keep the null group they start with and so form one group, while `other`
// is alone in its own. Tab enters the first group at `middle`, because that one is on.
TEST_F(Controls, TabStopsOnceInEachRadioGroupAndOnlyAtUsableControls) {
  TextField first, disabled, hidden;
  Label label("text");
  RadioButton left("left"), middle("middle"), right("right"), other("other");
  for (Control* control : std::initializer_list<Control*>{&first, &disabled, &label, &hidden}) Add(*control);
  for (RadioButton* radio : {&left, &middle, &right, &other}) {
    AddButton(*radio);
    radio->onFocus = Note("at " + radio->Caption());
  }
  first.onFocus = Note("at first");
  disabled.SetEnabled(false);
  hidden.SetShown(false);
  middle.SetOn(true);
  other.SetGroup(&other);
  first.TakeFocus();

  Script()
      .Press(Key::kTab)
      .Press(Key::kTab)
      .Press(Key::kTab)
      .Press(Key::kTab, kShift)
      .Press(Key::kTab, kShift)
      .Run();
  EXPECT_THAT(notices, ElementsAre("at middle", "at other", "at first", "at other", "at middle"));

  notices.clear();
  // The arrows go round within the group: from middle to right, then past the end to left. Each
  // step moves the focus first and clicks second.
  Script().Press(Key::kDown).Press(Key::kRight).Run();
  EXPECT_THAT(notices, ElementsAre("at right", "right", "at left", "left"));
  EXPECT_FALSE(left.IsOn()) << "only the program turns a radio button on";
}

// Return in the text area is a line break and presses nothing. Alt+N goes through the label to the
// field after it, where typing replaces "old". The letters m and n without Alt are plain text, and
// Alt+X, which belongs to nobody, neither types nor presses.
TEST_F(Controls, EnterEscapeAndMnemonicsPressTheirButtons) {
  Label label;
  TextField field;
  TextArea area;
  PushButton more("&Mehr für später"), ok("OK"), cancel("Cancel");
  label.SetCaption("&Name:");
  for (Control* control : std::initializer_list<Control*>{&label, &field, &area}) Add(*control);
  for (PushButton* button : {&more, &ok, &cancel}) AddButton(*button);
  ok.SetDefault(true);
  cancel.SetCancel(true);
  field.SetText("old");
  area.TakeFocus();

  Script script;
  script.Press(Key::kReturn).Press(KeyFor('n'), kAlt).Type("mn").Press(KeyFor('x'), kAlt).Press(Key::kEnter);
  script.Press(KeyFor('m'), kAlt).Press(Key::kEscape);
  // A push button that has the focus wins over the default button, so Return gives a second
  // "Cancel" and not "OK".
  script.Do([&] { cancel.TakeFocus(); }).Press(Key::kReturn).Run();

  EXPECT_EQ(area.Text(), "\n");
  EXPECT_EQ(field.Text(), "mn");
  EXPECT_THAT(notices, ElementsAre("OK", "&Mehr für später", "Cancel", "Cancel"));
}

// As one for Korean does: a key that it has no use for ends the syllable and follows it.
TEST_F(Controls, WhatAnInputMethodSendsToAFieldKeepsItsOrder) {
  TextField field;
  PushButton ok("OK");
  Add(field);
  AddButton(ok);
  ok.SetDefault(true);
  field.TakeFocus();
  // Delivers the finished syllable and the key that ended it straight to the focused object, one
  // right after the other. The space must follow its syllable as text, and Return must still reach
  // the default button.
  const auto send = [](const QString& syllable, int key, const QString& text) {
    QInputMethodEvent composed;
    composed.setCommitString(syllable);
    QKeyEvent press(QEvent::KeyPress, key, Qt::NoModifier, text);
    for (QEvent* event : std::initializer_list<QEvent*>{&composed, &press})
      QCoreApplication::sendEvent(QGuiApplication::focusObject(), event);
  };
  Script().Do([&] { send("한", Qt::Key_Space, " "); }).Do([&] { send("글", Qt::Key_Return, "\r"); }).Run();
  EXPECT_EQ(field.Text(), "한 글");
  EXPECT_THAT(notices, ElementsAre("OK"));
}

TEST_F(Controls, AClickFindsWhatAnInputMethodWroteJustAfterIt) {
  TextField field;
  PushButton ok("OK");
  Add(field);
  Add(ok);
  std::string taken;
  // Reads the field while the click is being handled, so `taken` shows whether the syllable sent
  // after the click was already there.
  ok.onClick = [&] { taken = field.Text(); };
  field.TakeFocus();
  Hands hands;
  Script()
      .Do([&] {
        const LongPoint button = In(ok).OnScreen();
        // Hands gets the horizontal part first, the other way round from LongPoint.
        hands.Click({button.h, button.v});
        QInputMethodEvent composed;
        composed.setCommitString("한");
        QCoreApplication::sendEvent(QGuiApplication::focusObject(), &composed);
      })
      .Run();
  EXPECT_EQ(taken, "한");
}

// As when it is typed while its dialog is still opening.
TEST_F(Controls, AnAccentWhoseFieldCameLaterIsPutOnItsLetter) {
  TextField field;
  Add(field);
  field.TakeFocus();
  // Sends to the window and not to the focused object, so the keys arrive with no input method
  // having put the accent together.
  const auto press = [](int key, const QString& text) {
    QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, text);
    QCoreApplication::sendEvent(QGuiApplication::focusWindow(), &event);
  };
  Script()
      .Do([&] {
        // Shift between the accent and its letter does not end the accent, so the first three keys
        // give "Ê". No letter joins an acute with t, so the last two give a bare "t".
        press(Qt::Key_Dead_Circumflex, "");
        press(Qt::Key_Shift, "");
        press(Qt::Key_E, "E");
        press(Qt::Key_T, "t");
        press(Qt::Key_Dead_Acute, "");
        press(Qt::Key_T, "t");
      })
      .Run();
  EXPECT_EQ(field.Text(), "Êtt");
}

TEST_F(Controls, AFieldMayRefuseEverythingButCancel) {
  TextField field, next;
  CheckBox box("&Box");
  PushButton ok("OK"), cancel("Cancel");
  Add(field);
  Add(next);
  for (Button* button : std::initializer_list<Button*>{&box, &ok, &cancel}) AddButton(*button);
  ok.SetDefault(true);
  cancel.SetCancel(true);
  int questions = 0;
  // Counts the question and then refuses.
  field.mayLeave = [&] { return ++questions, false; };
  field.TakeFocus();

  Script script;
  // These five are the questions: Tab, a click on another field, a click on the box, its mnemonic,
  // and Return for the default button. Clicking the field that has the focus already asks nothing,
  // and neither does Cancel, by mouse or by Escape.
  script.Press(Key::kTab).Click(In(next)).Click(In(box)).Press(KeyFor('b'), kAlt).Press(Key::kReturn);
  script.Click(In(field)).Click(In(cancel)).Press(Key::kEscape).Run();

  EXPECT_EQ(questions, 5);
  EXPECT_TRUE(field.HasFocus());
  EXPECT_FALSE(box.IsChecked());
  EXPECT_THAT(notices, ElementsAre("Cancel", "Cancel"));
}

TEST_F(Controls, LengthLimitsHoldForTheUserOnly) {
  TextField field;
  TextArea area;
  for (TextEntry* entry : std::initializer_list<TextEntry*>{&field, &area}) {
    Add(*entry);
    entry->SetMaxLength(4);
    entry->SetText("äd");
    entry->TakeFocus();
    // Puts the caret between the two letters. Then b and c fill the field up to four characters
    // and x is dropped; "ä" counts as one, though it is two bytes in UTF-8.
    entry->Select(1, 1);
    Script().Type("bcx").Run();
    EXPECT_EQ(entry->Text(), "äbcd");
    entry->SetText("much longer");
    EXPECT_EQ(entry->Text(), "much longer");
  }
}

TEST_F(Controls, ASelectionCountsAnEmojiAsOneCharacter) {
  TextField field;
  TextArea area;
  for (TextEntry* entry : std::initializer_list<TextEntry*>{&field, &area}) {
    Add(*entry);
    entry->SetText("🎂 Mia.jpg");
    entry->TakeFocus();
    // The emoji, the space and "Mia" make five characters. Counted in UTF-16 units the emoji would
    // be two, the selection would end before the "a", and the result would be "Anna.jpg".
    entry->Select(0, 5);
    Script().Type("Ann").Run();
    EXPECT_EQ(entry->Text(), "Ann.jpg");
  }
}

TEST_F(Controls, ADropDownListPassesOverWhatCannotBeChosen) {
  using Kind = DropDownList::ItemKind;
  DropDownList list;
  Add(list);
  // Separators and disabled items take up positions too, so "c" is 3.
  list.SetItems(
      std::vector<DropDownList::Item>{{"a"}, {"", Kind::kSeparator}, {"b", Kind::kDisabled}, {"c"}});
  list.Choose(0);
  list.onChoose = [&] { notices.push_back(std::to_string(*list.Chosen())); };
  list.TakeFocus();

  // The first Down jumps from 0 to 3, and the second finds nothing further. Choosing "c" again
  // from the open list is no change, so only "a" brings another notice.
  Script().Press(Key::kDown).Press(Key::kDown).Click(In(list)).Click("c").Click(In(list)).Click("a").Run();
  EXPECT_THAT(notices, ElementsAre("3", "0"));
}

TEST_F(Controls, TheWheelOverADropDownListScrollsThePageBelowIt) {
  struct Page : Window {
    Page() : Window({.kind = WindowKind::kDialog}) {}
    Verdict OnWheel(const WheelEvent&) override {
      ++turns;
      return Verdict::kTaken;
    }
    // One step of the wheel and then two in the other direction make three calls.
    int turns = 0;
  } page;
  page.SetSize({100, 300});
  page.Show();
  DropDownList list;
  list.SetItems(std::vector<DropDownList::Item>{{"a"}, {"b"}, {"c"}});
  list.Choose(1);
  list.onChoose = Note("chosen");
  list.SetBounds(LongRect::At({10, 10}, {look::kFieldHeight, 200}));
  list.SetWindow(&page);

  // Opening the list and leaving it by Escape chooses nothing, so `onChoose` must stay silent here
  // as well as under the wheel.
  Script()
      .Click({page, {20, 20}})
      .Press(Key::kEscape)
      .Wheel({page, {20, 20}}, -1)
      .Wheel({page, {20, 20}}, 2)
      .Run();
  EXPECT_EQ(list.Chosen(), 1);
  EXPECT_EQ(page.turns, 3);
  EXPECT_THAT(notices, IsEmpty());
}

TEST_F(Controls, TheButtonsThatEndATallDialogStayInSight) {
  // Higher than any place on the screen allows. On a screen 1000 high the dialog is 1400, with
  // `last` at 1310 and `ok` at 1356.
  const int32_t height = MainScreen().bounds.Height() + 400;
  window.SetBounds({30, 10, 30 + height, 610});
  TextField first, last;
  PushButton ok("OK");
  const std::pair<Control*, int32_t> places[] = {{&first, 20}, {&last, height - 90}, {&ok, height - 44}};
  for (const auto& [control, top] : places) {
    control->SetBounds({top, 10, top + look::kButtonHeight, 210});
    control->SetWindow(&window);
  }
  ok.SetDefault(true);
  ok.onClick = Note("OK");
  const auto topOnScreen = [&](const Control& control) {
    return window.ToScreen(control.Bounds().TopLeft()).v;
  };

  first.TakeFocus();
  Script().Run();
  // The button is in sight from the start, while the field placed just above it is still below the
  // screen.
  const int32_t topOfButton = topOnScreen(ok);
  EXPECT_LE(topOfButton, MainScreen().bounds.bottom - look::kButtonHeight);
  EXPECT_GT(topOnScreen(last), MainScreen().bounds.bottom);
  // Tab moves the focus to `last`, which must scroll into view and end up clear above the button,
  // not behind it.
  Script().Press(Key::kTab).Click("OK").Run();
  EXPECT_LE(topOnScreen(last), topOfButton - look::kButtonHeight);
  // Scrolls all the way back: `first` is in sight again below the window's top at 30, and the
  // button has not moved.
  Script().Wheel({window, {height / 2, 300}}, 100).Click("OK").Run();
  EXPECT_GE(topOnScreen(first), 30);
  EXPECT_EQ(topOnScreen(ok), topOfButton);
  EXPECT_THAT(notices, ElementsAre("OK", "OK"));
}

TEST_F(Controls, WhatIsPastedIntoAFieldStaysOnOneLine) {
  TextField field;
  Add(field);
  field.TakeFocus();
  // Each line break turns into a space, even the one at the end.
  QGuiApplication::clipboard()->setText("Beach\nday\r");
  Script().Press(KeyFor('v'), {.control = true}).Run();
  EXPECT_EQ(field.Text(), "Beach day ");
}

TEST_F(Controls, AnExtendedSelectionGrowsWithShift) {
  ListBox list(ListBox::Selection::kExtended);
  Add(list, 100);
  for (const char* row : {"a", "b", "c", "d"}) list.Insert(list.Count(), row);
  // The click on "b" fixes the start at row 1, and each Shift+Down adds a row to it.
  Script().Click("b").Press(Key::kDown, kShift).Press(Key::kDown, kShift).Run();
  EXPECT_THAT(list.SelectedRows(), ElementsAre(1, 2, 3));
}

TEST_F(Controls, ASliderFollowsADragAndTellsOfRests) {
  // The control is 218 wide, and the middle of the thumb travels over the 200, so `kStart` is
  // where it stands for the lowest value.
  constexpr int kStart = look::kSliderThumbSize / 2;  // the track is 200 pixels long
  Slider slider;
  Add(slider);
  std::vector<int32_t> values;
  int repeatedRests = 0;
  slider.onMove = [&](int) { values.push_back(slider.Value()); };
  slider.onRest = [&](int, Slider::Rest rest) { repeatedRests += rest == Slider::Rest::kRepeated; };
  slider.onRelease = [&](int) { notices.push_back("released"); };

  Script script;
  // Pressing halfway, at 100 of 200, gives 50. The program's SetValue during the drag must add
  // nothing to `values`.
  script.MouseDown(In(slider, {10, kStart + 100})).Do([&] { slider.SetValue(3); });
  // Holding the mouse still must lead to repeated rests. The move then goes 60 pixels past the end
  // of the track, where the value stops at 100.
  script.WaitUntil([&] { return repeatedRests > 0; }).MoveTo(In(slider, {60, kStart + 260})).MouseUp();
  // At 196 the click would mean 98 on the bare track, but the thumb, centred on 200, covers that
  // place.
  script.Click(In(slider, {10, kStart + 196})).Run();

  EXPECT_THAT(values, ElementsAre(50, 100)) << "a click on the thumb itself moves nothing";
  EXPECT_THAT(notices, ElementsAre("released", "released"));
}

TEST_F(Controls, MayBeDestroyedByTheirHandlerAndMayOutliveTheirWindow) {
  auto button = std::make_unique<PushButton>("Go");
  Add(*button);
  // Destroys the button, and with it this very handler, in the middle of the call; it works
  // because Notify calls a copy.
  button->onClick = [&] { button.reset(); };
  Script().Click("Go").Run();
  EXPECT_FALSE(button);

  TextField field;
  field.SetText("kept");
  auto other = std::make_unique<Window>(WindowStyle{.kind = WindowKind::kDialog});
  field.SetWindow(other.get());
  other->Show();
  field.TakeFocus();
  // Closes the window while its field has the focus, and the field must come out of it with its
  // text.
  Script().Do([&] { other.reset(); }).Run();
  EXPECT_EQ(field.Text(), "kept");
}

}  // namespace
}  // namespace platform
