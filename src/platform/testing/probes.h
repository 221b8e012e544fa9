/*
 * Gives tests a window and a frame that write the events they hear as lines into one shared log,
 * so that a test can play input and then compare the lines in order. The fixture owns the log and
 * passes it by reference to its frame; a test passes the same log to the windows it makes.
 * Painting and resizing leave no lines but add up in fields of the window, and hooks let a test
 * act in the middle of an event.
 */
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "platform/frame.h"
#include "platform/host.h"
#include "platform/image.h"
#include "platform/testing/script.h"
#include "platform/window.h"

// For the tests of this folder: a frame and windows that write down what they hear.
namespace platform {

using Log = std::vector<std::string>;

// Nothing is clipped here, so the rectangle must lie within the image once it is in device pixels.
// Right and bottom are exclusive.
inline void FillRect(Image& image, const LongRect& rect, uint32_t color) {
  const LongRect device = image.ToDevice(rect);
  for (int32_t v = device.top; v < device.bottom; ++v) {
    std::fill(image.Row(v) + device.left, image.Row(v) + device.right, kBlackPixel | color);
  }
}

class ProbeWindow : public Window {
public:
  static constexpr uint32_t kColor = 0x336699;

  // The log is kept by reference and must outlive the window. All fields are initialised before
  // this body runs, so handlers called from here can already use them.
  ProbeWindow(Log& log, const std::string& name, const WindowStyle& style, const LongRect& bounds)
      : Window(style), log_(log) {
    SetTitle(name);
    SetBounds(bounds);
    Show();
  }

  void OnPaint(const Region& update) override {
    // Adds up over all paints until a test resets it.
    painted |= update;
    for (const LongRect& rect : update.Rects()) FillRect(Content(), rect, kColor);
  }
  void OnResize() override {
    ++resizes;
    if (onResize) onResize();
  }
  void OnActivate(bool active) override {
    if (Kind() == WindowKind::kDocument) Note(active ? "active" : "inactive");
  }
  Activation OnMouseActivate(const MouseEvent&) override { return activation; }
  void OnCloseRequest() override { Note("close"); }
  void OnMouseDown(const MouseEvent& event) override {
    // Only a count of exactly 2 is a double click; a third click in a row is a "down" again. The
    // note comes before the hook, so lines that the hook causes follow it.
    Note((event.clicks == 2 ? "double " : "down ") + Text(event.point));
    if (onDown) onDown();
  }
  void OnMouseUp(const MouseEvent& event) override { Note("up " + Text(event.point)); }
  Verdict OnWheel(const WheelEvent& event) override {
    Note("wheel " + Text(event.turn));
    return Verdict::kPass;
  }
  Verdict OnKey(const KeyEvent& event) override {
    if (event.action == KeyEvent::Action::kDown && !event.isForField) Note("key " + event.text);
    return Verdict::kPass;
  }

  // Vertical first: v 5 and h 7 give "5,7".
  static std::string Text(LongPoint point) { return std::to_string(point.v) + "," + std::to_string(point.h); }

  Region painted;
  int resizes = 0;
  Activation activation = Activation::kActivate;
  std::function<void()> onDown;
  std::function<void()> onResize;

private:
  // The title is read at the time of the event, so a renamed window logs under its new name.
  void Note(const std::string& what) { log_.push_back(Title() + " " + what); }

  Log& log_;
};

class ProbeFrame : public Frame {
public:
  explicit ProbeFrame(Log& log) : log_(log) {
    SetPlacement({.bounds = LongRect::At({20, 30}, {700, 1000})});
    Show();
  }

  void OnRefreshMenus() override {
    if (onRefresh) onRefresh();
  }
  void OnCommand(CommandNumber command, Modifiers) override {
    log_.push_back("command " + std::to_string(command));
  }
  void OnMenuHighlight(const MenuItem* item) override { highlightedHelp = item ? item->help : ""; }
  void OnCloseRequest() override { log_.push_back("frame close"); }

  std::function<void()> onRefresh;
  std::string highlightedHelp;

private:
  Log& log_;
};

class ProbeFixture : public testing::Test {
protected:
  static constexpr WindowStyle kDocument{.resizable = true};
  static constexpr WindowStyle kPalette{.kind = WindowKind::kPalette};
  static constexpr WindowStyle kDialog{.kind = WindowKind::kDialog};
  static constexpr WindowStyle kAlert{.kind = WindowKind::kAlert};
  // The first two overlap; the last is for desktop windows.
  static constexpr LongRect kLeft{50, 50, 250, 350};
  // Shares the area from 100, 200 to 250, 350 with kLeft.
  static constexpr LongRect kRight{100, 200, 300, 500};
  static constexpr LongRect kAside{400, 700, 560, 1000};

  Log TakeLog() { return std::exchange(log, {}); }

  // The order of these fields matters: the log exists before the frame that refers to it and is
  // destroyed after it, and the host outlasts both.
  Host host;
  Log log;
  ProbeFrame frame{log};
  Script script;
};

}  // namespace platform
