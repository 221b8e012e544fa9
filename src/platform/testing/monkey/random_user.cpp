/*
 * Drives a program with random but repeatable input. Play installs a pause hook, and from then on
 * OnPause decides at each pause whether to hold back, let a tick pass, end the loops or take a
 * turn. TakeTurn first works off plan_, the queue of gestures already begun; only when that is
 * empty does it number a new turn, start the die for it and act on what is open: a tracker, a
 * menu, a dialog or the frame. An act gives its first input at once, or none, and queues the rest,
 * so that the program can pause between the parts of a drag or a typed text. What to act on is
 * mostly picked through ChooseRare, whose counts in chances_ last as long as the user does.
 */
#include "platform/testing/monkey/random_user.h"

#include <algorithm>
#include <utility>

#include <QAction>
#include <QCoreApplication>
#include <QDropEvent>
#include <QMimeData>
#include <QUrl>
#include <QWidget>
#include <QWindow>

#include "core/scope_guard.h"
#include "platform/event_loop.h"
#include "platform/frame.h"
#include "platform/menu.h"
#include "platform/qt/input/loop.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/qt_text.h"
#include "platform/qt/windows/frame_peer.h"
#include "platform/testing/finder.h"
#include "platform/testing/hands.h"
#include "platform/testing/screen.h"
#include "platform/window.h"

namespace platform {
namespace {

using Kind = Reachable::Kind;

// A dialog that has kept the user for so many turns is left, by ever ruder means.
constexpr int kTurnsBeforeEscape = 25;
constexpr int kTurnsBeforeComplaint = 400;
// Idle pauses with a due timer are left to the timers 29 times; the 30th goes to the user all the
// same, so that a timer that is always due cannot keep him out for good.
constexpr int kMostTimerTicks = 30;
constexpr int kMostPollsWithoutButton = 20000;
// Counted in polls of work. At each multiple Escape is pressed without asking the die, so that
// long work does not depend on luck to be interrupted.
constexpr int kPollsBeforeEscape = 1500;

// Many of these sit just past a limit: 256 is one more than a byte holds, 2147483648 one more than
// a signed 32-bit number, and the row of nines is too long for 64 bits. The empty text makes
// FillField clear the field.
constexpr const char* kTexts[] = {
    "0",    "1",   "2",    "3",        "7",     "10",         "50",
    "72",   "100", "120",  "255",      "256",   "300",        "-1",
    "-50",  "0.5", "0,01", "1e9",      "99999", "2147483648", "99999999999999999999",
    "",     " ",   "abc",  "%s%n^0^1", "a/b",   "../x",       "\xC3\xA9t\xC3\xA9 \xE6\x97\xA5\xE6\x9C\xAC",
    "Photo"};

// The vertical part comes first, as in LongPoint: v 12 and h 30 give "(12, 30)".
std::string At(LongPoint point) {
  return "(" + std::to_string(point.v) + ", " + std::to_string(point.h) + ")";
}

std::string Quoted(const std::string& text) {
  return '"' + text + '"';
}

std::string WithHeld(Modifiers held) {
  return std::string(held.shift ? " with Shift" : "") + (held.control ? " with Ctrl" : "") +
         (held.alt ? " with Alt" : "");
}

}  // namespace

RandomUser::RandomUser(uint64_t seed) : hands_(std::make_unique<Hands>()), seed_(seed) {}

// Defined here because the header only declares Hands, and unique_ptr needs the whole type to
// delete it.
RandomUser::~RandomUser() = default;

// The turn count is not set back, so a second Play goes on with new turn numbers and thus new
// draws: after 100 turns, Play(50) ends at turn 150.
void RandomUser::Play(int turns, const std::function<void()>& program) {
  lastTurn_ = turn_ + turns;
  SetClockRunning(false);
  const qt::PauseHook outer = qt::SetPauseHook([this](qt::Pause pause) { return OnPause(pause); });
  // Runs also when the program leaves by an exception. The hook and the steps in plan_ hold
  // `this`, so neither may outlast the run.
  const ScopeExit end([&] {
    qt::SetPauseHook(outer);
    SetClockRunning(true);
    plan_.clear();
  });
  program();
}

// False means that the user only looks on; true that he acted, let a tick pass or called for the
// end.
bool RandomUser::OnPause(qt::Pause pause) {
  ++pulse_;
  if (pause == qt::Pause::kWork) return LookOnAtWork();
  // A loop that polls for a button that is already up gets no input, only time, so that it can end
  // by itself. If it never does, giveUp is called after 20000 polls.
  if (pause == qt::Pause::kDrag && !hands_->HoldsButton()) {
    AdvanceClock(kTickLength);
    if (++pollsWithoutButton_ > kMostPollsWithoutButton)
      giveUp("The program goes on polling a button that is up.");
    return false;
  }
  // Both counts measure stretches without a pause in which the user could act, so any such pause
  // ends them.
  pollsWithoutButton_ = pollsOfWork_ = 0;
  if (Hands::ReturnKeyboard()) return true;
  // One without a period is always due.
  if (pause == qt::Pause::kIdle && qt::IsTimerDueBy(Now()) && ++timerTicks_ < kMostTimerTicks) return false;
  timerTicks_ = 0;
  // One tick passes at each pause. The wait drawn with a turn comes after its first act and before
  // the first queued step; the later steps then follow one to a pause.
  if (ticksToPass_ > 0) {
    --ticksToPass_;
    AdvanceClock(kTickLength);
    return true;
  }
  // The queue is emptied first, so that the last gesture is completed. IsOver stays true, so loops
  // within loops each get their Quit at their next pause.
  if (IsOver() && plan_.empty()) {
    if (hands_->HoldsButton()) hands_->ReleaseButton();
    Quit();
    return true;
  }
  TakeTurn(pause);
  return true;
}

// Most people wait. The clock moves by the program's own looks at the user, not by how long its work takes
// here.
bool RandomUser::LookOnAtWork() {
  AdvanceClock(kTickLength);
  ++pollsOfWork_;
  if (!Hands::CanType() || IsQuitting()) return false;
  // Polls are counted even while typing is impossible. If poll 1500 falls in such a time, the next
  // sure Escape comes at poll 3000.
  if (pollsOfWork_ % kPollsBeforeEscape == 0) {
    note("Escape, after long work");
    hands_->Press(Key::kEscape);
    return true;
  }
  // The turn stands above the lowest 16 bits and the poll in them: turn 3, poll 5 gives 3 * 65536
  // + 5 = 196613. The changed seed keeps these draws apart from those of the turns.
  dice_.StartTurn(seed_ ^ 0x776F726B, uint64_t(turn_) << 16 | uint64_t(pollsOfWork_));
  if (dice_.Below(400) != 0) return false;
  note("Escape during work");
  hands_->Press(Key::kEscape);
  return true;
}

void RandomUser::TakeTurn(qt::Pause pause) {
  if (!plan_.empty()) {
    // Taken out of the queue before it runs, for a step may start a loop that takes the next ones,
    // or may clear plan_. Left in place, it would be destroyed while running.
    const Step step = std::move(plan_.front());
    plan_.pop_front();
    step();
    return;
  }
  // The die starts anew from the seed and the turn number, so what a turn draws does not depend on
  // how many draws the turns before it made.
  dice_.StartTurn(seed_, uint64_t(++turn_));
  // One turn in five is followed by a longer rest of 0 to 59 ticks, the others by 0 to 3.
  ticksToPass_ = dice_.Hits(20) ? dice_.Below(60) : dice_.Below(4);
  // With no plan left to let go of the button, it is released before anything else, since the acts
  // below begin with it up.
  if (hands_->HoldsButton()) {
    note("release");
    hands_->ReleaseButton();
    return;
  }
  if (pause == qt::Pause::kTracker) return ActDuringTracker();
  if (pause == qt::Pause::kDrag) return;
  // A menu or list can be open above a dialog, so it is asked for first. Such turns return before
  // the count of turns in dialogs is cleared, and a menu opened from a dialog does not give it a
  // fresh start.
  if (IsMenuOpen()) return ActInMenu();
  if (finder::TopDialog()) return ActInDialog();
  turnsInDialogs_ = 0;
  if (!atRest(dice_)) ActInFrame();
}

void RandomUser::ActInMenu() {
  const std::vector<Reachable> all = ListReachable();
  Reachable item;
  // Escape is also the way out when the menu offers nothing that can be chosen.
  if (dice_.Hits(15) || !ChooseReachable(all, {Kind::kMenuItem, Kind::kRow}, item)) {
    note("Escape in a menu");
    return hands_->Press(Key::kEscape);
  }
  if (dice_.Hits(10)) {
    note("Down and Return in a menu");
    // Queued before Down is pressed, as the press may itself lead to a pause that asks for the
    // next step.
    plan_.push_back([this] { hands_->Press(Key::kReturn); });
    return hands_->Press(Key::kDown);
  }
  ClickOn(item);
}

void RandomUser::ActInDialog() {
  if (++turnsInDialogs_ > kTurnsBeforeEscape) return GetOutOfDialog();
  const std::vector<Reachable> all = ListReachable();
  Reachable target;
  // A case that finds nothing of its kind breaks out of the switch and presses a key instead, so
  // the turn is still used. Case 2 goes there directly.
  switch (dice_.Weighted({45, 22, 12, 8, 5, 3, 5, 10})) {
    case 0:
      if (ChooseReachable(all, {Kind::kButton, Kind::kRow, Kind::kPart, Kind::kDropDown}, target))
        return ClickOn(target);
      break;
    case 1:
      if (ChooseReachable(all, {Kind::kField}, target)) return FillField(target);
      break;
    case 2: break;
    case 3:
      if (ChooseReachable(all, {Kind::kContent, Kind::kSlider}, target))
        return DragWithin(target.area, target.name);
      break;
    case 4: {
      Reachable row;
      if (!ChooseReachable(all, {Kind::kRow, Kind::kPart, Kind::kButton}, row)) break;
      // A double click is a whole click followed by a second press that carries the count 2.
      ClickOn(row);
      note("double");
      hands_->PressButton(MouseButton::kLeft, {}, 2);
      return hands_->ReleaseButton();
    }
    case 5: return Close();
    case 6: note("Escape"); return hands_->Press(Key::kEscape);
    default: note("Return"); return hands_->Press(Key::kReturn);
  }
  PressSomeKey(true);
}

void RandomUser::GetOutOfDialog() {
  if (turnsInDialogs_ > kTurnsBeforeComplaint)
    giveUp("There is no way out of " + Quoted(VisibleTexts().front()) + ".");
  std::vector<Reachable> buttons = ListReachable();
  std::erase_if(buttons, [](const Reachable& one) { return one.kind != Kind::kButton; });
  // The means take turns: turn 26 leaves 2 and presses Escape, turn 27 leaves 0 and clicks a
  // button, turn 28 leaves 1 and closes the window. Without a button, 0 closes too.
  switch (turnsInDialogs_ % 3) {
    case 0:
      if (!buttons.empty()) return ClickOn(dice_.OneOf(buttons));
      [[fallthrough]];
    case 1: return Close();
    default: note("Escape"); hands_->Press(Key::kEscape);
  }
}

void RandomUser::ActInFrame() {
  const std::vector<Reachable> all = ListReachable();
  Reachable target;
  switch (dice_.Weighted({32, 22, 24, 6, 8, 3, 3, 2})) {
    case 0: return ChooseFromMenuBar();
    case 1:
      if (!ChooseReachable(all, {Kind::kPart, Kind::kButton, Kind::kRow, Kind::kDropDown}, target)) break;
      return ClickOn(target);
    case 2:
      // Photos come first, for there most is done.
      if (dice_.Hits(85) && DragOverPhoto()) return;
      // Reached in 15 of 100 cases, and whenever there is no photo to drag over.
      if (!ChooseReachable(all, {Kind::kContent, Kind::kSlider}, target)) break;
      return DragWithin(target.area, target.name);
    case 3:
      if (!ChooseReachable(all, {Kind::kContent}, target)) break;
      // ClickOn aims at the middle of an area. Shrinking the area to one point makes it hit that
      // random point instead of the same centre each time.
      target.area = LongRect::At(PointIn(target.area), {1, 1});
      ClickOn(target);
      if (dice_.Hits(40)) {
        note("double");
        hands_->PressButton(MouseButton::kLeft, {}, 2);
        hands_->ReleaseButton();
      }
      return;
    case 4: break;
    case 5:
      if (!ChooseReachable(all, {Kind::kContent}, target)) break;
      // TurnWheel is given no place, so the pointer has to be there beforehand.
      hands_->MoveTo(ToQPoint(PointIn(target.area)));
      note("wheel over " + Quoted(target.name));
      return hands_->TurnWheel(dice_.Between(-3, 3), SomeModifiers(30));
    case 6:
      if (!ChooseReachable(all, {Kind::kBorder}, target)) break;
      // Only a strip 24 high along the top edge is used. DragWithin picks all its points inside
      // it, so the way runs mostly sideways.
      return DragWithin({target.area.top, target.area.left, target.area.top + 24, target.area.right},
                        target.name);
    default:
      if (!ChooseReachable(all, {Kind::kField}, target)) break;
      return FillField(target);
  }
  PressSomeKey(false);
}

// It may last over many clicks, as a polygon does.
void RandomUser::ActDuringTracker() {
  switch (dice_.Weighted({50, 15, 15, 20})) {
    case 0:
      if (const Window* photo = ActiveDocument()) {
        // The window's own origin, taken to the screen, and its size give the area that it covers
        // there.
        const LongPoint point = PointIn(LongRect::At(photo->ToScreen({}), photo->Size()));
        note("click at " + At(point) + " on the way");
        return hands_->Click(ToQPoint(point), SomeModifiers(10));
      }
      [[fallthrough]];
    case 1: return PressSomeKey(false);
    case 2: note("Return on the way"); return hands_->Press(Key::kReturn);
    default: note("Escape on the way"); hands_->Press(Key::kEscape);
  }
}

void RandomUser::ChooseFromMenuBar() {
  std::vector<std::vector<std::string>> paths = ListMenuPaths();
  if (paths.empty()) return PressSomeKey(false);
  if (dice_.Hits(50)) {
    // The menus take turns: the filters alone are more than all that the others hold.
    std::vector<std::string> titles;
    for (const auto& path : paths) {
      // Comparing with the last title is enough, because ListMenuPaths keeps the paths of one menu
      // together.
      if (titles.empty() || titles.back() != path.front()) titles.push_back(path.front());
    }
    // The title is drawn once, when the lambda is made, and not again for each path.
    std::erase_if(paths, [title = dice_.OneOf(titles)](const auto& path) { return path.front() != title; });
  }
  std::vector<std::string> items;
  // Rarity goes by the last name alone, so items of the same name in different menus share their
  // counts.
  for (const auto& path : paths) items.push_back(path.back());
  std::string way;
  for (const std::string& name : paths[ChooseRare(items)]) {
    way += (way.empty() ? "" : " > ") + name;
    // Each name is looked up when its step runs, since it may not be on the screen until the one
    // before it was clicked. If it is missing, the rest of the way is dropped and an open menu is
    // closed, so that later clicks do not go astray.
    plan_.push_back([this, name] {
      QAction* item = finder::FindMenuItem(name);
      if (item) return hands_->Click(finder::CenterOf(*item));
      plan_.clear();
      if (IsMenuOpen()) hands_->Press(Key::kEscape);
    });
  }
  note("menu " + way);
}

void RandomUser::ClickOn(const Reachable& target) {
  const MouseButton button = dice_.Hits(6) ? MouseButton::kRight : MouseButton::kLeft;
  const Modifiers held = SomeModifiers(8);
  const LongPoint point = MiddleOf(target.area);
  // Told before the click, so that if the click brings the program down, the last words name it.
  note((button == MouseButton::kRight ? "right click on " : "click on ") + Quoted(target.name) + " at " +
       At(point) + WithHeld(held));
  hands_->Click(ToQPoint(point), held, button);
}

void RandomUser::DragWithin(const LongRect& area, const std::string& name) {
  const Modifiers held = SomeModifiers(25);
  const int steps = dice_.Between(1, 6);
  // Outside the frame it would become a drag to other programs, which is a loop of Qt's own.
  const LongRect room = finder::TopDialog() ? area : area.Intersect(Frame::Current()->Bounds());
  // An empty room still gives a point, its top left corner; see PointIn.
  const LongPoint from = PointIn(room);
  std::string way = At(from);
  // One drag in ten is made with a pen, which must be in hand before the press and stays there
  // until the last step puts it away. Draws between braces run from left to right, so a seed gives
  // the same pen again.
  hands_->Hold(dice_.Hits(10) ? std::optional(Pen{uint8_t(dice_.Between(1, 255)),
                                                  dice_.Hits(20) ? PenTip::kEraser : PenTip::kPoint})
                              : std::nullopt);
  for (int step = 0; step < steps; ++step) {
    const LongPoint to = PointIn(room);
    way += At(to);
    plan_.push_back([this, to] { hands_->MoveTo(ToQPoint(to)); });
    if (dice_.Hits(3)) {
      way += "Escape";
      plan_.push_back([this] { hands_->Press(Key::kEscape); });
    }
  }
  // Leaves the hands empty for the next turn, with the button up and no pen.
  plan_.push_back([this] {
    if (hands_->HoldsButton()) hands_->ReleaseButton();
    hands_->Hold(std::nullopt);
  });
  note("drag in " + Quoted(name) + WithHeld(held) + " " + way);
  // The press comes last, for it may start a loop that asks for the next step at once; by then the
  // whole way must be queued.
  hands_->MoveTo(ToQPoint(from));
  hands_->PressButton(dice_.Hits(4) ? MouseButton::kRight : MouseButton::kLeft, held);
}

void RandomUser::FillField(const Reachable& field) {
  const std::string text = SomeText();
  note("type " + Quoted(text) + " into " + Quoted(field.name));
  hands_->Click(ToQPoint(MiddleOf(field.area)));
  // Selects what the field holds, so that the first character typed replaces it. An empty text
  // types nothing, hence the Delete.
  plan_.push_back([this] { hands_->Press(KeyFor('a'), {.control = true}); });
  if (text.empty()) plan_.push_back([this] { hands_->Press(Key::kDelete); });
  PlanText(text);
  if (dice_.Hits(30)) plan_.push_back([this] { hands_->Press(Key::kReturn); });
}

void RandomUser::PlanText(const std::string& text) {
  // Goes by whole code points, so that a character which takes two QChars is one key press. Each
  // is a step of its own: the text of 400 letters takes 400 pauses.
  for (const char32_t character : ToQString(text).toUcs4()) {
    plan_.push_back([this, character] {
      // Asked for each character, since the keyboard may have been lost since the text was
      // planned. That character is then dropped.
      if (!Hands::CanType()) return;
      hands_->Press(KeyFor(QChar::toUpper(character)), {.shift = QChar::isUpper(character)},
                    QString::fromUcs4(&character, 1));
    });
  }
}

void RandomUser::PressSomeKey(bool isForDialog) {
  constexpr Key kForDialogs[] = {Key::kTab,       Key::kReturn,   Key::kEscape, Key::kUp,
                                 Key::kDown,      Key::kLeft,     Key::kRight,  Key::kSpace,
                                 Key::kBackspace, Key::kPageDown, Key::kEnd,    Key::kDelete};
  constexpr Key kForAll[] = {
      Key::kTab,    Key::kReturn,    Key::kEscape, Key::kUp,     Key::kDown,     Key::kLeft, Key::kRight,
      Key::kSpace,  Key::kBackspace, Key::kDelete, Key::kPageUp, Key::kPageDown, Key::kHome, Key::kEnd,
      Key::kInsert, Key::kEnter,     Key::kF1,     Key::kF2,     Key::kF5,       Key::kF10,  Key::kF12};
  Key key = isForDialog ? dice_.OneOf(kForDialogs) : dice_.OneOf(kForAll);
  Modifiers held = SomeModifiers(15);
  if (dice_.Hits(isForDialog ? 15 : 55)) {
    // Replaces the key by one with a code from 32 to 90, which takes in the space, digits,
    // punctuation and capitals. Ctrl is held in 60 of 100 such cases, so that many shortcuts come
    // up.
    key = static_cast<Key>(dice_.Between(' ', 'Z'));
    held = {.shift = dice_.Hits(20), .control = dice_.Hits(60), .alt = dice_.Hits(15)};
  }
  note("press " + ShortcutText({key, held}));
  if (Hands::CanType()) hands_->Press(key, held);
}

// Needs at least one file and a current frame. It returns before the drop happens.
void RandomUser::DropFiles(const std::vector<std::filesystem::path>& files) {
  const LongPoint point = PointIn(Frame::Current()->WorkArea());
  note("drop " + files.front().filename().string() + " at " + At(point));
  // Holds copies, as it runs after DropFiles has returned; by then the frame may be gone, so it is
  // asked for again. Enter, move and drop follow Qt's order, and each is sent only if the one
  // before was accepted. sendEvent returns when the event is handled, so `data` may live on the
  // stack.
  const auto drop = [files, point] {
    if (!Frame::Current()) return;
    QWidget& frame = Frame::Current()->Peer();
    QMimeData data;
    QList<QUrl> addresses;
    for (const std::filesystem::path& file : files)
      addresses << QUrl::fromLocalFile(ToQString(file.string()));
    data.setUrls(addresses);
    const QPoint place = frame.mapFromGlobal(ToQPoint(point));
    QDragEnterEvent enter(place, Qt::CopyAction, &data, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&frame, &enter);
    if (!enter.isAccepted()) return;
    QDragMoveEvent move(place, Qt::CopyAction, &data, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&frame, &move);
    if (!move.isAccepted()) return;
    QDropEvent end(place, Qt::CopyAction, &data, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&frame, &end);
  };
  // Drops come while the loop rests.
  QMetaObject::invokeMethod(&Frame::Current()->Peer(), drop, Qt::QueuedConnection);
}

bool RandomUser::DragOverPhoto() {
  const Window* photo = ActiveDocument();
  if (photo) DragWithin(LongRect::At(photo->ToScreen({}), photo->Size()), photo->Title());
  return photo != nullptr;
}

bool RandomUser::ClickIn(const Window& window) {
  Reachable part;
  if (!ChooseReachable(ListPartsOf(window), {Kind::kPart}, part)) return false;
  ClickOn(part);
  return true;
}

void RandomUser::Close() {
  QWidget* front = finder::FrontWidget();
  // A widget without a native window of its own has no handle.
  if (!front || !front->windowHandle()) return;
  note("close " + Quoted(front->windowTitle().toStdString()));
  front->windowHandle()->close();
}

std::string RandomUser::SomeText() {
  // With no words the die is not thrown here, so setting `words` changes the later draws of a
  // turn.
  if (!words.empty() && dice_.Hits(25)) return dice_.OneOf(words);
  return dice_.Hits(3) ? std::string(400, 'W') : dice_.OneOf(kTexts);
}

Modifiers RandomUser::SomeModifiers(int percent) {
  if (!dice_.Hits(percent)) return {};
  // The three are drawn apart and may all miss: 0.5 * 0.6 * 0.6 = 0.18, so with 15 percent asked
  // for, about 12 in 100 really hold a key.
  return {.shift = dice_.Hits(50), .control = dice_.Hits(40), .alt = dice_.Hits(40)};
}

LongPoint RandomUser::PointIn(const LongRect& area) {
  // The bottom and right edges are left out: top 100 and height 10 give 100 to 109. An area
  // without height or width counts as 1, which gives its top or left edge.
  return {area.top + dice_.Below(std::max(area.Height(), 1)),
          area.left + dice_.Below(std::max(area.Width(), 1))};
}

LongPoint RandomUser::MiddleOf(const LongRect& area) {
  return {area.top + area.Height() / 2, area.left + area.Width() / 2};
}

bool RandomUser::ChooseReachable(const std::vector<Reachable>& all, std::initializer_list<Kind> kinds,
                                 Reachable& chosen) {
  std::vector<Reachable> fitting;
  for (const Reachable& one : all) {
    if (std::ranges::count(kinds, one.kind) != 0) fitting.push_back(one);
  }
  // `chosen` is left as it was, so callers must look at the result before they use it.
  if (fitting.empty()) return false;
  std::vector<std::string> names;
  for (const Reachable& one : fitting) names.push_back(one.name);
  chosen = fitting[ChooseRare(names)];
  return true;
}

// Of six that come to mind, what was done least often so far, and of those what could be done least often:
// some things wait for a selection, or for a page that few come to.
size_t RandomUser::ChooseRare(const std::vector<std::string>& names) {
  // Counts go by name, wherever it is met, so the OK buttons of all dialogs share one. The list
  // must not be empty, as a position in it is drawn below.
  for (const std::string& name : names) ++chances_[name].offered;
  const auto one = [&] { return static_cast<size_t>(dice_.Below(std::ssize(names))); };
  size_t chosen = one();
  for (int more = 0; more < 5; ++more) {
    const size_t other = one();
    // Compares `taken` first and `offered` only on a tie: 0 of 50 comes before 1 of 2, and 1 of 2
    // before 1 of 9. On a full tie the earlier draw stays.
    if (chances_[names[other]] < chances_[names[chosen]]) chosen = other;
  }
  ++chances_[names[chosen]].taken;
  return chosen;
}

}  // namespace platform
