#pragma once

#include <fstream>

#include "app/testing/private_home.h"
#include "platform/folders.h"

// While it lives, the program finds SANE's test device, with a glass of 2 inches square, and our own
// (src/scanner/testing/fake_driver.cpp).
class TestScanner {
public:
  explicit TestScanner(std::filesystem::path home) : home_(std::move(home)) { SetOptions(""); }

  // Lines of the test device's own settings.
  void SetOptions(const std::string& options) const {
    std::ofstream(home_ / "dll.conf") << "test\nfake\n";
    std::ofstream(home_ / "test.conf") << "geometry_max 51.0\nresolution 50.0\ntest-picture \"Grid\"\n"
                                       << options << "\n";
  }

private:
  std::filesystem::path home_;
  ScopedEnvironment drivers_{"LD_LIBRARY_PATH", platform::ProgramFolder() / "drivers"};
};
