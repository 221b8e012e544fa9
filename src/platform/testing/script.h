#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <initializer_list>
#include <memory>
#include <optional>
#include <source_location>
#include <string>
#include <vector>

#include "core/geometry.h"
#include "platform/input.h"
#include "platform/testing/screen.h"

namespace platform {

class ScriptPlayer;
class Window;

// The line of a test that asked for something. As a last parameter, `Where = {}` fills itself in.
struct Where : std::source_location {
  Where(std::source_location caller = current()) : source_location(caller) {}
};

// A point on the screen that is worked out when its step's turn comes.
class Spot {
public:
  Spot(LongPoint screenPoint);
  Spot(const Window& window, LongPoint contentPoint);
  explicit Spot(std::function<LongPoint()> screenPoint) : find_(std::move(screenPoint)) {}
  // One that a step may have to wait for.
  Spot(std::string what, std::function<std::optional<LongPoint>()> find)
      : what_(std::move(what)), find_(std::move(find)) {}

  const std::string& What() const { return what_; }
  std::optional<LongPoint> Find() const { return find_(); }
  LongPoint OnScreen() const { return find_().value(); }

private:
  std::string what_ = "a point";
  std::function<std::optional<LongPoint>()> find_;
};

// What is enabled and has this name for a screen reader: a button, a row of a list, a part that a view draws,
// or else the field after such a label. It is looked for in the open menu or list, else in the top dialog,
// else in the frame; with a title, only in that window. A name that fits several fails the test.
Spot Named(const std::string& name, const std::string& windowTitle = {});

// A control by its name, or an item by its way from the menu bar down: "Preview", {"Edit", "Undo"}.
struct ItemPath : std::vector<std::string> {
  ItemPath(const char* name) : vector{name} {}
  ItemPath(std::string name) : vector{std::move(name)} {}
  ItemPath(std::initializer_list<std::string> names) : vector(names) {}
  ItemPath(std::vector<std::string> names) : vector(std::move(names)) {}
};

struct StrokePoint {
  StrokePoint(Spot spot, std::optional<uint8_t> pressure = {}) : spot(std::move(spot)), pressure(pressure) {}

  Spot spot;
  std::optional<uint8_t> pressure;  // none: as at the point before
};

// What a person does, step by step, through the same gate as real input:
//
//   Script().ChooseMenu({"File", "Close"}).ExpectText("Save the changes").Click("Don't save").Run();
//
// A step is taken whenever a loop, however deeply nested, has nothing else to do, and whenever a drag or a
// tracker waits for input. A step waits for what it names. If that takes too long, the test fails at the
// step's line, a screenshot is kept in failures/ of the build folder, and all loops are ended. Needs a Host.
//
// An alert must be expected: by ExpectText, by a click on the name of its button, by Do or WaitUntil, or by
// being there before the first step. Any other fails the test at once.
//
// Names of controls and menu items are compared without "&" and without a closing "...", "…" or ":".
class Script {
public:
  Script();
  ~Script();

  Script& Click(Spot spot, Modifiers modifiers = {}, MouseButton button = MouseButton::kLeft, Where = {});
  // On Named(name).
  Script& Click(const std::string& name, Where = {});
  Script& DoubleClick(Spot spot, Where = {});
  Script& MouseDown(Spot spot, Modifiers modifiers = {}, MouseButton button = MouseButton::kLeft, Where = {});
  Script& MoveTo(Spot spot, Where = {});
  Script& MouseUp(Where = {});
  Script& Drag(Spot from, Spot to, Modifiers modifiers = {}, Where = {});
  // Down at the first point, up at the last. From the first point with a pressure on, or with the eraser, it
  // is made with a pen on a tablet.
  Script& Stroke(std::vector<StrokePoint> points, Modifiers modifiers = {}, PenTip tip = PenTip::kPoint,
                 Where = {});
  // Positive is away from the user.
  Script& Wheel(Spot spot, int notches, Modifiers modifiers = {}, Where = {});

  Script& Type(const std::string& text, Where = {});
  Script& Press(Key key, Modifiers modifiers = {}, Where = {});
  Script& KeyDown(Key key, Where = {});
  // What a key that is down sends while the program is too busy to look.
  Script& RepeatKey(Key key, int times, Where = {});
  Script& KeyUp(Key key, Where = {});
  // Taken at the next poll of long work, without waiting for the loop.
  Script& PressDuringWork(Key key, Where = {});

  // From the menu bar down; if a pop-up menu is open, from there.
  Script& ChooseMenu(const std::vector<std::string>& path, Where = {});
  // The same with Alt and the title's mnemonic, the arrow keys and Return.
  Script& ChooseMenuByKeyboard(const std::vector<std::string>& path, Where = {});
  // The close box of a window, or of the top dialog, else the frame.
  Script& Close(const Window& window, Where = {});
  Script& Close(Where = {});
  Script& ResizeFrame(LongPoint size, Where = {});

  // Moves the program's clock on, tick by tick, without waiting: timers, drags and trackers see every tick.
  Script& PassTime(std::chrono::milliseconds time, Where = {});
  // Until the script ends, only PassTime moves it.
  Script& StopClock(Where = {});

  Script& Do(std::function<void()> action, Where = {});
  Script& WaitUntil(std::function<bool()> condition, const std::string& what = "a condition", Where = {});
  // These wait until it is so. A text is part of one of VisibleTexts().
  Script& ExpectText(const std::string& part, Where = {});
  Script& ExpectNoText(const std::string& part, Where = {});
  Script& ExpectGreyed(const ItemPath& item, Where = {});
  Script& ExpectEnabled(const ItemPath& item, Where = {});
  // Also: pressed, or selected.
  Script& ExpectChecked(const ItemPath& item, Where = {});
  Script& ExpectUnchecked(const ItemPath& item, Where = {});
  Script& Screenshot(const std::filesystem::path& png, Where = {});

  // How long a step may wait while the program rests.
  Script& Patience(std::chrono::milliseconds patience);

  // Calls `program`, which may run loops, then runs the loop until the last step has had its effect.
  // Failures that come out of either are passed on; steps that Quit leaves undone fail the test. The script
  // is empty afterwards and can be used again.
  void Run(const std::function<void()>& program = {}, Where = {});
  // For a `program` that is a main loop: whether the last step has had its effect.
  bool IsFinished() const;

private:
  std::unique_ptr<ScriptPlayer> player_;
};

}  // namespace platform
