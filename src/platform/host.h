#pragma once

#include <memory>
#include <string>

namespace platform {

inline constexpr int kExitCodeOfFailedStart = 2;

// Whether there is a desktop to open windows on. If none can be reached, making a Host ends the process
// with that code.
bool HasDisplay();

struct ProgramNames {
  std::string shown;  // "Quillamoren Brevanto"
  std::string file;   // "brevanto": the desktop finds the program's entry and icon by it
};

// The connection to the desktop. There is one, on the main thread; it is made before and destroyed after
// every window, control, menu, cursor and timer.
class Host {
public:
  explicit Host(const ProgramNames& names = {});
  ~Host();
  Host(const Host&) = delete;
  Host& operator=(const Host&) = delete;

private:
  struct Parts;
  std::unique_ptr<Parts> parts_;
};

}  // namespace platform
