#include "platform/testing/script.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <deque>
#include <optional>
#include <utility>

#include <QAction>
#include <QGuiApplication>
#include <QKeySequence>
#include <QMenu>

#include "core/scope_guard.h"
#include "platform/event_loop.h"
#include "platform/frame.h"
#include "platform/qt/input/loop.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/qt_text.h"
#include "platform/qt/windows/frame_peer.h"
#include "platform/qt/windows/inner_border.h"
#include "platform/qt/windows/window_peer.h"
#include "platform/testing/finder.h"
#include "platform/testing/hands.h"
#include "platform/window.h"

namespace platform {
namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

std::string Quoted(const std::string& text) {
  return '"' + text + '"';
}

// The display in memory gives a menu the keyboard and, unlike a desktop, never gives it back.
bool ReturnKeyboard() {
  const QWindow* holder = QGuiApplication::focusWindow();
  QWidget* front = finder::FrontWidget();
  if ((holder && holder->isVisible()) || !front || IsMenuOpen()) return false;
  front->windowHandle()->requestActivate();
  qt::FetchEvents();
  return QGuiApplication::focusWindow() != holder;
}

}  // namespace

class Script::Player {
public:
  struct Step {
    std::string what;
    std::function<bool()> attempt;  // false: not yet
    bool duringWork = false;
  };

  void Add(Step step) { steps_.push_back(std::move(step)); }

  void AddAction(std::string what, std::function<void()> action) {
    Add({std::move(what), [action = std::move(action)] {
           action();
           return true;
         }});
  }

  void AddKeys(std::string what, std::function<void()> action, bool duringWork = false) {
    Add({std::move(what),
         [action = std::move(action)] {
           if (!Hands::CanType()) return false;
           action();
           return true;
         },
         duringWork});
  }

  void Run(const std::function<void()>& program) {
    Timer retry([] {});  // a condition may come true without an event
    retry.Start(5ms);
    finished_ = false;
    qt::SetPauseHook([this](qt::Pause pause) { return OnPause(pause); });
    const ScopeExit end([this] {
      qt::SetPauseHook(nullptr);
      steps_.clear();
      waitingSince_.reset();
    });

    if (program) program();
    RunUntil([this] { return finished_; });
    if (!steps_.empty() && !stalled_)
      ADD_FAILURE() << "The program quit before the step: " << steps_.front().what;
  }

  bool IsFinished() const { return finished_; }

  Hands hands;
  std::chrono::milliseconds patience = 30s;

private:
  bool OnPause(qt::Pause pause) {
    const bool isDragging = pause == qt::Pause::kDrag && hands.HoldsButton();
    const bool isAwaited = !steps_.empty() && steps_.front().duringWork;
    if (pause != qt::Pause::kIdle && !isDragging && !isAwaited) return false;

    if (ReturnKeyboard()) return true;
    if (steps_.empty()) {
      if (pause == qt::Pause::kIdle && !std::exchange(finished_, true)) return true;
      NoteWaiting("the program to return after the last step");
      return false;
    }
    // The step is taken out first, for it may run a loop in which the next ones are played.
    Step step = std::move(steps_.front());
    steps_.pop_front();
    if (!stalled_ && step.attempt()) {
      waitingSince_.reset();
      return true;
    }
    NoteWaiting(step.what);
    steps_.push_front(std::move(step));
    return false;
  }

  void NoteWaiting(const std::string& what) {
    if (!waitingSince_) waitingSince_ = Clock::now();
    if (Clock::now() - *waitingSince_ < patience) return;
    if (stalled_) std::abort();  // not even Quit ends the program's loop
    ADD_FAILURE() << "The script waits in vain for: " << what
                  << "\nThe screen shows: " << testing::PrintToString(VisibleTexts());
    stalled_ = true;
    waitingSince_.reset();
    Quit();
  }

  std::deque<Step> steps_;
  std::optional<Clock::time_point> waitingSince_;
  bool finished_ = false;
  bool stalled_ = false;
};

Spot::Spot(LongPoint screenPoint) : find_([screenPoint] { return screenPoint; }) {}

Spot::Spot(const Window& window, LongPoint contentPoint)
    : find_([&window, contentPoint] { return window.ToScreen(contentPoint); }) {}

Script::Script() : player_(std::make_unique<Player>()) {}

Script::~Script() = default;

Script& Script::Click(Spot spot, Modifiers modifiers, MouseButton button) {
  player_->AddAction("a click",
                     [=, this] { player_->hands.Click(ToQPoint(spot.OnScreen()), modifiers, button); });
  return *this;
}

Script& Script::DoubleClick(Spot spot) {
  Click(std::move(spot));
  player_->AddAction("a double click", [this] {
    player_->hands.PressButton(MouseButton::kLeft, {}, 2);
    player_->hands.ReleaseButton();
  });
  return *this;
}

Script& Script::Click(const std::string& name) {
  player_->Add({"the control " + Quoted(name), [=, this] {
                  const std::optional<QPoint> point = finder::FindControl(name);
                  if (point) player_->hands.Click(*point);
                  return point.has_value();
                }});
  return *this;
}

Script& Script::MouseDown(Spot spot, Modifiers modifiers, MouseButton button) {
  player_->AddAction("a press", [=, this] {
    player_->hands.MoveTo(ToQPoint(spot.OnScreen()));
    player_->hands.PressButton(button, modifiers);
  });
  return *this;
}

Script& Script::MoveTo(Spot spot) {
  player_->AddAction("a move", [=, this] { player_->hands.MoveTo(ToQPoint(spot.OnScreen())); });
  return *this;
}

Script& Script::MouseUp() {
  player_->AddAction("a release", [this] { player_->hands.ReleaseButton(); });
  return *this;
}

Script& Script::Drag(Spot from, Spot to, Modifiers modifiers) {
  // Both ends are found before the press, which may move the window that they lie in.
  const auto ends = std::make_shared<std::pair<LongPoint, LongPoint>>();
  const auto halfway = [ends] {
    return LongPoint{(ends->first.v + ends->second.v) / 2, (ends->first.h + ends->second.h) / 2};
  };
  return Do([=] {
           *ends = {from.OnScreen(), to.OnScreen()};
         })
      .MouseDown(Spot([ends] { return ends->first; }), modifiers)
      .MoveTo(Spot(halfway))
      .MoveTo(Spot([ends] { return ends->second; }))
      .MouseUp();
}

Script& Script::Wheel(Spot spot, int notches, Modifiers modifiers) {
  MoveTo(std::move(spot));
  player_->AddAction("the wheel", [=, this] { player_->hands.TurnWheel(notches, modifiers); });
  return *this;
}

Script& Script::Type(const std::string& text) {
  for (const char32_t character : ToQString(text).toUcs4()) {
    player_->AddKeys("a window to type " + Quoted(text) + " in", [=, this] {
      if (character == '\n') return player_->hands.Press(Key::kReturn);
      if (character == '\t') return player_->hands.Press(Key::kTab);
      player_->hands.Press(KeyFor(QChar::toUpper(character)), {.shift = QChar::isUpper(character)},
                           QString::fromUcs4(&character, 1));
    });
  }
  return *this;
}

Script& Script::Press(Key key, Modifiers modifiers) {
  player_->AddKeys("a window to press " + ShortcutText({key, modifiers}) + " in",
                   [=, this] { player_->hands.Press(key, modifiers); });
  return *this;
}

Script& Script::KeyDown(Key key) {
  player_->AddKeys("a window to hold a key in", [=, this] { player_->hands.KeyDown(key); });
  return *this;
}

Script& Script::RepeatKey(Key key, int times) {
  player_->AddKeys("a window to repeat a key in", [=, this] {
    for (int count = 0; count < times; ++count) player_->hands.RepeatKey(key);
  });
  return *this;
}

Script& Script::KeyUp(Key key) {
  player_->AddKeys("a window to release a key in", [=, this] { player_->hands.KeyUp(key); });
  return *this;
}

Script& Script::PressDuringWork(Key key) {
  player_->AddKeys(
      "a window to press a key in", [=, this] { player_->hands.Press(key); }, true);
  return *this;
}

Script& Script::ChooseMenu(const std::vector<std::string>& path) {
  for (const std::string& name : path) {
    player_->Add({"the enabled menu item " + Quoted(name), [=, this] {
                    QAction* item = finder::FindMenuItem(name);
                    if (item) player_->hands.Click(finder::CenterOf(*item));
                    return item != nullptr;
                  }});
  }
  return *this;
}

Script& Script::ChooseMenuByKeyboard(const std::vector<std::string>& path) {
  for (const std::string& name : path) {
    player_->Add({"the enabled menu item " + Quoted(name) + ", by keyboard", [=, this] {
                    const QAction* item = finder::FindMenuItem(name);
                    if (!item || !Hands::CanType()) return false;
                    const QMenu* menu = finder::OpenMenu();
                    if (!menu) {
                      const int mnemonic = QKeySequence::mnemonic(item->text())[0].key();
                      player_->hands.Press(KeyFor(char32_t(mnemonic)), {.alt = true});
                      return true;
                    }
                    const bool reached = menu->activeAction() == item;
                    player_->hands.Press(reached ? Key::kReturn : Key::kDown);
                    return reached;
                  }});
  }
  return *this;
}

Script& Script::Close(const Window& window) {
  player_->AddAction("a close box", [this, &window] {
    QWidget& outer = window.Peer().OuterWidget();
    if (const auto* border = dynamic_cast<qt::InnerBorder*>(&outer)) {
      player_->hands.Click(outer.mapToGlobal(border->ButtonRect(qt::InnerBorder::Button::kClose).center()));
    } else {
      outer.windowHandle()->close();
    }
  });
  return *this;
}

Script& Script::Close() {
  player_->Add({"a window to close", [] {
                  const QWidget* front = finder::FrontWidget();
                  if (front) front->windowHandle()->close();
                  return front != nullptr;
                }});
  return *this;
}

Script& Script::ResizeFrame(LongPoint size) {
  return Do([size] { Frame::Current()->Peer().windowHandle()->resize(ToQSize(size)); });
}

Script& Script::Do(std::function<void()> action) {
  player_->AddAction("an action", std::move(action));
  return *this;
}

Script& Script::WaitUntil(std::function<bool()> condition, const std::string& what) {
  player_->Add({what, std::move(condition)});
  return *this;
}

Script& Script::ExpectText(const std::string& part) {
  const auto contains = [part](const std::string& text) { return text.find(part) != std::string::npos; };
  return WaitUntil([contains] { return std::ranges::any_of(VisibleTexts(), contains); },
                   "the text " + Quoted(part));
}

Script& Script::Screenshot(const std::filesystem::path& png) {
  return Do([png] { SaveScreenshot(png); });
}

Script& Script::Patience(std::chrono::milliseconds patience) {
  player_->patience = patience;
  return *this;
}

void Script::Run(const std::function<void()>& program) {
  player_->Run(program);
}

bool Script::IsFinished() const {
  return player_->IsFinished();
}

}  // namespace platform
