/*
 * Turns each call on a script into steps queued in the player; nothing is done to the program
 * until the script runs. A step holds the test's line, a text saying what it waits for, an attempt
 * and how it treats alerts. An attempt returns false while its moment has not come and true once
 * it has acted. Points, controls and menu items are looked up inside the attempt, so they reflect
 * what earlier steps did. Whatever a step refers to, such as a window, must therefore live until
 * the run is over.
 */
#include "platform/testing/script.h"

#include <algorithm>
#include <utility>

#include <QAction>
#include <QKeySequence>
#include <QMenu>

#include "platform/frame.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/qt_text.h"
#include "platform/qt/windows/frame_peer.h"
#include "platform/qt/windows/inner_border.h"
#include "platform/qt/windows/window_peer.h"
#include "platform/testing/finder.h"
#include "platform/testing/player.h"
#include "platform/window.h"

namespace platform {
namespace {

using Attempt = std::function<bool()>;

std::string Quoted(const std::string& text) {
  return '"' + text + '"';
}

// For actions that need no condition: the step is done at its first attempt.
Attempt Always(std::function<void()> action) {
  return [action = std::move(action)] {
    action();
    return true;
  };
}

// Until typing is possible the action is not called at all, so a waiting step sends no half of its
// keys.
Attempt WithKeyboard(std::function<void()> action) {
  return [action = std::move(action)] {
    if (!Hands::CanType()) return false;
    action();
    return true;
  };
}

// Looks the spot up once per attempt and acts on that very point, so finding and acting cannot
// disagree.
Attempt At(Spot spot, std::function<void(QPoint)> action) {
  return [spot = std::move(spot), action = std::move(action)] {
    const std::optional<LongPoint> point = spot.Find();
    if (point) action(ToQPoint(*point));
    return point.has_value();
  };
}

// The part must lie within a single text; a phrase spread over two controls is not found.
bool ShowsText(const std::string& part) {
  return std::ranges::any_of(VisibleTexts(),
                             [&](const std::string& text) { return text.find(part) != text.npos; });
}

// The path must not be empty. Two or more names lead through the menu bar; a single name means a
// control.
ScriptStep StateStep(Where where, const ItemPath& path, bool finder::Item::*flag, bool wanted,
                     const char* state) {
  return {where, Quoted(path.back()) + " to be " + state,
          [=] {
            // The search for a control includes disabled ones, or a greyed one could never be seen
            // to be greyed.
            const auto item = path.size() > 1 ? finder::FindInMenuBar(path)
                                              : finder::FindControl(path.front(), finder::Among::kAll);
            // A missing item satisfies neither value of the flag: waiting for "unchecked" goes on
            // until the item exists.
            return item && *item.*flag == wanted;
          },
          OnAlert::kIgnores};
}

}  // namespace

Spot::Spot(LongPoint screenPoint) : find_([screenPoint] { return screenPoint; }) {}

// The window is held by reference and asked at each lookup, so the spot follows a window that has
// moved meanwhile.
Spot::Spot(const Window& window, LongPoint contentPoint)
    : find_([&window, contentPoint] { return window.ToScreen(contentPoint); }) {}

// Only enabled controls match, so a step on this spot also waits for a greyed control to become
// available.
Spot Named(const std::string& name, const std::string& windowTitle) {
  return {"the enabled control " + Quoted(name), [=]() -> std::optional<LongPoint> {
            const auto item = finder::FindControl(name, finder::Among::kEnabled, windowTitle);
            if (!item) return std::nullopt;
            return FromQt(item->reach());
          }};
}

Script::Script() : player_(std::make_unique<ScriptPlayer>()) {}

// Defined here because unique_ptr needs the complete ScriptPlayer to delete it, and the header
// only declares that class.
Script::~Script() = default;

// The step keeps a pointer to this script. That holds because a Script can be neither copied nor
// moved, its player being a unique_ptr and its destructor declared.
Script& Script::Click(Spot spot, Modifiers modifiers, MouseButton button, Where where) {
  player_->Add({where, spot.What() + " to click",
                At(spot, [=, this](QPoint point) { player_->hands.Click(point, modifiers, button); })});
  return *this;
}

// Differs from a click on a Spot in that it expects an alert: naming an alert's button is enough
// to announce it.
Script& Script::Click(const std::string& name, Where where) {
  const Spot spot = Named(name);
  player_->Add({where, spot.What(), At(spot, [this](QPoint point) { player_->hands.Click(point); }),
                OnAlert::kExpects});
  return *this;
}

// Queues a whole click, then a press with a click count of 2 and its release. The second step does
// not move the mouse, so it lands where the first one clicked.
Script& Script::DoubleClick(Spot spot, Where where) {
  Click(std::move(spot), {}, MouseButton::kLeft, where);
  player_->Add({where, "a double click", Always([this] {
                  player_->hands.PressButton(MouseButton::kLeft, {}, 2);
                  player_->hands.ReleaseButton();
                })});
  return *this;
}

// Leaves the button down; a later MouseUp has to release it.
Script& Script::MouseDown(Spot spot, Modifiers modifiers, MouseButton button, Where where) {
  player_->Add({where, spot.What() + " to press", At(spot, [=, this](QPoint point) {
                  player_->hands.MoveTo(point);
                  player_->hands.PressButton(button, modifiers);
                })});
  return *this;
}

Script& Script::MoveTo(Spot spot, Where where) {
  player_->Add({where, spot.What() + " to move to",
                At(spot, [this](QPoint point) { player_->hands.MoveTo(point); }), OnAlert::kIgnores});
  return *this;
}

Script& Script::MouseUp(Where where) {
  player_->Add({where, "a release", Always([this] {
                  player_->hands.ReleaseButton();
                  // The pen is put away only after the release, so that the stroke also ends with
                  // the pen.
                  player_->hands.Hold(std::nullopt);
                }),
                OnAlert::kIgnores});
  return *this;
}

Script& Script::Drag(Spot from, Spot to, Modifiers modifiers, Where where) {
  // Both ends are found before the press, which may move the window that they lie in.
  const auto ends = std::make_shared<std::pair<LongPoint, LongPoint>>();
  // Fills the ends that the later steps read, so it must be queued before them. They are shared
  // because the steps outlive this call. Both spots are checked first, as OnScreen throws when a
  // spot is not there.
  player_->Add({where, from.What() + " to drag to " + to.What(), [=] {
                  if (!from.Find() || !to.Find()) return false;
                  *ends = {from.OnScreen(), to.OnScreen()};
                  return true;
                }});
  // From 10, 20 to 50, 100 this is 30, 60. It puts a move between the press and the far end.
  const auto halfway = [ends] {
    return LongPoint{(ends->first.v + ends->second.v) / 2, (ends->first.h + ends->second.h) / 2};
  };
  return Stroke({Spot([ends] { return ends->first; }), Spot(halfway), Spot([ends] { return ends->second; })},
                modifiers, PenTip::kPoint, where);
}

Script& Script::Stroke(std::vector<StrokePoint> points, Modifiers modifiers, PenTip tip, Where where) {
  // Without a pen the stroke is made by mouse. The pen carries over from point to point: with
  // pressures none, 100, none, the first point uses the mouse and the other two a pen at 100. Each
  // step copies the pen as it is at that turn of the loop.
  std::optional<Pen> pen;
  if (tip == PenTip::kEraser) pen = Pen{.tip = tip};
  for (const StrokePoint& next : points) {
    if (next.pressure) pen = Pen{*next.pressure, tip};
    // Compares addresses, not values, so a later point at the same place does not press again.
    const bool isFirst = &next == &points.front();
    player_->Add({where, next.spot.What() + " of a stroke",
                  At(next.spot,
                     [=, this](QPoint point) {
                       // The pen is taken up before the move, so that the move already carries
                       // this point's pressure.
                       player_->hands.Hold(pen);
                       player_->hands.MoveTo(point);
                       if (isFirst) player_->hands.PressButton(MouseButton::kLeft, modifiers);
                     }),
                  isFirst ? OnAlert::kFails : OnAlert::kIgnores});
  }
  // With an empty list of points, this release is the only step.
  return MouseUp(where);
}

// The wheel turns wherever the mouse is, so the move has to come first.
Script& Script::Wheel(Spot spot, int notches, Modifiers modifiers, Where where) {
  MoveTo(std::move(spot), where);
  player_->Add({where, "the wheel", Always([=, this] { player_->hands.TurnWheel(notches, modifiers); })});
  return *this;
}

Script& Script::Type(const std::string& text, Where where) {
  // Goes by whole code points, so a character outside the 16-bit range is one key press, not two
  // halves. Each character is a step of its own.
  for (const char32_t character : ToQString(text).toUcs4()) {
    player_->Add({where, "typing " + Quoted(text), WithKeyboard([=, this] {
                    if (character == '\n') return player_->hands.Press(Key::kReturn);
                    if (character == '\t') return player_->hands.Press(Key::kTab);
                    // "a" and "A" press the same key, the second with Shift. A sign such as "!" is
                    // not upper case and comes without Shift; the text passed along tells what was
                    // typed.
                    player_->hands.Press(KeyFor(QChar::toUpper(character)),
                                         {.shift = QChar::isUpper(character)},
                                         QString::fromUcs4(&character, 1));
                  })});
  }
  return *this;
}

Script& Script::Press(Key key, Modifiers modifiers, Where where) {
  player_->Add({where, "a press of " + ShortcutText({key, modifiers}),
                WithKeyboard([=, this] { player_->hands.Press(key, modifiers); })});
  return *this;
}

Script& Script::KeyDown(Key key, Where where) {
  player_->Add({where, "holding a key", WithKeyboard([=, this] { player_->hands.KeyDown(key); })});
  return *this;
}

// All repeats are sent in one step, so the script gives the program no turn between them.
Script& Script::RepeatKey(Key key, int times, Where where) {
  player_->Add({where, "the repeats of a key", WithKeyboard([=, this] {
                  for (int count = 0; count < times; ++count) player_->hands.RepeatKey(key);
                }),
                OnAlert::kIgnores});
  return *this;
}

Script& Script::KeyUp(Key key, Where where) {
  player_->Add({where, "the release of a key", WithKeyboard([=, this] { player_->hands.KeyUp(key); }),
                OnAlert::kIgnores});
  return *this;
}

// The flag lets the player take this step at a poll, where other steps wait for the loop.
Script& Script::PressDuringWork(Key key, Where where) {
  player_->Add({.where = where,
                .what = "a press during work",
                .attempt = WithKeyboard([=, this] { player_->hands.Press(key); }),
                .duringWork = true});
  return *this;
}

// One step per name, since an item further down can be found only after the click before it has
// opened its menu. {"File", "Close"} makes two steps.
Script& Script::ChooseMenu(const std::vector<std::string>& path, Where where) {
  for (const std::string& name : path) {
    player_->Add({where, "the enabled menu item " + Quoted(name), [=, this] {
                    QAction* item = finder::FindMenuItem(name);
                    if (item) player_->hands.Click(finder::CenterOf(*item));
                    return item != nullptr;
                  }});
  }
  return *this;
}

Script& Script::ChooseMenuByKeyboard(const std::vector<std::string>& path, Where where) {
  for (const std::string& name : path) {
    player_->Add({where, "the enabled menu item " + Quoted(name) + ", by keyboard", [=, this] {
                    const QAction* item = finder::FindMenuItem(name);
                    if (!item || !Hands::CanType()) return false;
                    const QMenu* menu = finder::OpenMenu();
                    // With no menu open, the name is a title in the menu bar: "&File" is opened
                    // with Alt and F. The title therefore needs a mnemonic.
                    if (!menu) {
                      const int mnemonic = QKeySequence::mnemonic(item->text())[0].key();
                      player_->hands.Press(KeyFor(char32_t(mnemonic)), {.alt = true});
                      return true;
                    }
                    // Each attempt presses one key. Until the item is highlighted it presses Down
                    // and returns false, so the step is tried again: an item two places down takes
                    // Down, Down, Return. The state is read before the press, which changes it.
                    const bool reached = menu->activeAction() == item;
                    player_->hands.Press(reached ? Key::kReturn : Key::kDown);
                    return reached;
                  }});
  }
  return *this;
}

Script& Script::Close(const Window& window, Where where) {
  player_->Add({where, "a close box", Always([this, &window] {
                  QWidget& outer = window.Peer().OuterWidget();
                  // A window inside the frame has a border with a close box of its own, which is
                  // clicked like any other spot. For other windows the native window is told to
                  // close.
                  const auto* border = dynamic_cast<qt::InnerBorder*>(&outer);
                  if (!border) return void(outer.windowHandle()->close());
                  player_->hands.Click(
                      outer.mapToGlobal(border->ButtonRect(qt::InnerBorder::Button::kClose).center()));
                })});
  return *this;
}

Script& Script::Close(Where where) {
  player_->Add({where, "a window to close", [] {
                  const QWidget* front = finder::FrontWidget();
                  if (front) front->windowHandle()->close();
                  return front != nullptr;
                }});
  return *this;
}

Script& Script::ResizeFrame(LongPoint size, Where where) {
  player_->Add({where, "resizing the frame",
                Always([size] { Frame::Current()->Peer().windowHandle()->resize(ToQSize(size)); })});
  return *this;
}

// A time of two and a half ticks makes three steps, the last one moving the clock by half a tick.
// Zero makes only the closing step that waits for timers.
Script& Script::PassTime(std::chrono::milliseconds time, Where where) {
  const auto reached = std::make_shared<std::chrono::steady_clock::time_point>();
  // Timers tick only in a loop, so outside one there is nothing to wait for. The time reached is
  // shared, because each step waits for what the step before it made due.
  const auto haveTimersTicked = [=, this] { return !player_->IsInLoop() || !qt::IsTimerDueBy(*reached); };
  for (; time.count() > 0; time -= kTickLength) {
    player_->Add({where, "time to pass",
                  [=] {
                    // The clock may not move on while a timer of the last tick is still due, or
                    // that timer would miss a tick.
                    if (!haveTimersTicked()) return false;
                    AdvanceClock(std::min(time, kTickLength));
                    *reached = Now();
                    return true;
                  },
                  OnAlert::kIgnores});
  }
  // The loop above checks the timers before each advance, so those of the last tick need this
  // extra wait.
  player_->Add({where, "the timers to tick", haveTimersTicked, OnAlert::kIgnores});
  return *this;
}

Script& Script::StopClock(Where where) {
  player_->Add({where, "stopping the clock", Always([] { SetClockRunning(false); }), OnAlert::kIgnores});
  return *this;
}

// Goes through WaitUntil to be treated alike on alerts: an action expects one.
Script& Script::Do(std::function<void()> action, Where where) {
  return WaitUntil(Always(std::move(action)), "an action", where);
}

// The condition is called again and again until it returns true, so it has to bear being repeated.
Script& Script::WaitUntil(std::function<bool()> condition, const std::string& what, Where where) {
  player_->Add({where, what, std::move(condition), OnAlert::kExpects});
  return *this;
}

Script& Script::ExpectText(const std::string& part, Where where) {
  return WaitUntil([part] { return ShowsText(part); }, "the text " + Quoted(part), where);
}

// Passes at once if the text has not appeared yet, so a test should first wait for it to be there.
// Unlike ExpectText, this does not announce an alert.
Script& Script::ExpectNoText(const std::string& part, Where where) {
  player_->Add({where, "the text " + Quoted(part) + " to go", [part] { return !ShowsText(part); }});
  return *this;
}

Script& Script::ExpectGreyed(const ItemPath& item, Where where) {
  player_->Add(StateStep(where, item, &finder::Item::enabled, false, "greyed"));
  return *this;
}

Script& Script::ExpectEnabled(const ItemPath& item, Where where) {
  player_->Add(StateStep(where, item, &finder::Item::enabled, true, "enabled"));
  return *this;
}

Script& Script::ExpectChecked(const ItemPath& item, Where where) {
  player_->Add(StateStep(where, item, &finder::Item::checked, true, "checked"));
  return *this;
}

Script& Script::ExpectUnchecked(const ItemPath& item, Where where) {
  player_->Add(StateStep(where, item, &finder::Item::checked, false, "unchecked"));
  return *this;
}

// Being built on Do, this also counts as expecting an alert.
Script& Script::Screenshot(const std::filesystem::path& png, Where where) {
  return Do([png] { SaveScreenshot(png); }, where);
}

// This is not a step: it is set at once, so it also applies to steps queued earlier, and the last
// call wins.
Script& Script::Patience(std::chrono::milliseconds patience) {
  player_->patience = patience;
  return *this;
}

void Script::Run(const std::function<void()>& program, Where where) {
  player_->Run(program, where);
}

bool Script::IsFinished() const {
  return player_->IsFinished();
}

}  // namespace platform
