#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/geometry.h"
#include "platform/input.h"
#include "platform/testing/screen.h"

namespace platform {

class Window;

// A point on the screen that is worked out when its step's turn comes.
class Spot {
public:
  Spot(LongPoint screenPoint);
  Spot(const Window& window, LongPoint contentPoint);
  explicit Spot(std::function<LongPoint()> screenPoint) : find_(std::move(screenPoint)) {}

  LongPoint OnScreen() const { return find_(); }

private:
  std::function<LongPoint()> find_;
};

// What a person does, step by step, through the same gate as real input:
//
//   Script().ChooseMenu({"File", "Close"}).ExpectText("Save the changes").Click("Don't save").Run();
//
// A step is taken whenever a loop, however deeply nested, has nothing else to do; between MouseDown and
// MouseUp also when a drag polls. A step waits for what it names. If that takes too long, the test fails
// with the step and the texts on the screen, and all loops are ended. Needs a Host.
//
// Names of controls and menu items are compared without "&" and without a closing "...", "…" or ":".
class Script {
public:
  Script();
  ~Script();

  Script& Click(Spot spot, Modifiers modifiers = {}, MouseButton button = MouseButton::kLeft);
  Script& DoubleClick(Spot spot);
  // An enabled button, check box or radio button, a row of a list, or the field after a label: in the open
  // drop-down list, else in the top dialog, else in the frame.
  Script& Click(const std::string& name);
  Script& MouseDown(Spot spot, Modifiers modifiers = {}, MouseButton button = MouseButton::kLeft);
  Script& MoveTo(Spot spot);
  Script& MouseUp();
  Script& Drag(Spot from, Spot to, Modifiers modifiers = {});
  // Positive is away from the user.
  Script& Wheel(Spot spot, int notches, Modifiers modifiers = {});

  Script& Type(const std::string& text);
  Script& Press(Key key, Modifiers modifiers = {});
  Script& KeyDown(Key key);
  // What a key that is down sends while the program is too busy to look.
  Script& RepeatKey(Key key, int times);
  Script& KeyUp(Key key);
  // Taken at the next poll of long work, without waiting for the loop.
  Script& PressDuringWork(Key key);

  // From the menu bar down; if a pop-up menu is open, from there.
  Script& ChooseMenu(const std::vector<std::string>& path);
  // The same with Alt and the title's mnemonic, the arrow keys and Return.
  Script& ChooseMenuByKeyboard(const std::vector<std::string>& path);
  // The close box of a window, or of the top dialog, else the frame.
  Script& Close(const Window& window);
  Script& Close();
  Script& ResizeFrame(LongPoint size);

  Script& Do(std::function<void()> action);
  Script& WaitUntil(std::function<bool()> condition, const std::string& what = "a condition");
  // Waits until one of VisibleTexts() contains this.
  Script& ExpectText(const std::string& part);
  Script& Screenshot(const std::filesystem::path& png);

  // How long a step may wait.
  Script& Patience(std::chrono::milliseconds patience);

  // Calls `program`, which may run loops, then runs the loop until the last step has had its effect.
  // Failures that come out of either are passed on; steps that Quit leaves undone fail the test. The script
  // is empty afterwards and can be used again.
  void Run(const std::function<void()>& program = {});
  // For a `program` that is a main loop: whether the last step has had its effect.
  bool IsFinished() const;

private:
  class Player;
  std::unique_ptr<Player> player_;
};

}  // namespace platform
