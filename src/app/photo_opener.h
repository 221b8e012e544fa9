#pragma once

#include <filesystem>
#include <string>

// How the application comes by photos. This base knows no way to: Open is greyed, and asking by name gives
// an alert.
class PhotoOpener {
public:
  virtual ~PhotoOpener() = default;

  virtual bool CanOpen() const { return false; }
  // Lets the user choose files, and opens them.
  virtual void ChooseAndOpen() {}
  // When it returns, the photo's window is the active one. The caller names the file in a failure.
  virtual void OpenPath(const std::filesystem::path& path);
  // From the scanner or camera of this name.
  virtual void Acquire(const std::string& source);
};
