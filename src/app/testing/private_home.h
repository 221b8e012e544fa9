#pragma once

#include <filesystem>
#include <optional>
#include <string>

#include "testing/temporary_folder.h"

// Gives a variable of the environment another value, or none, until the scope ends.
class ScopedEnvironment {
public:
  ScopedEnvironment(std::string name, const std::optional<std::string>& value);
  ~ScopedEnvironment();
  ScopedEnvironment(const ScopedEnvironment&) = delete;
  ScopedEnvironment& operator=(const ScopedEnvironment&) = delete;

private:
  std::string name_;
  std::optional<std::string> saved_;
};

// While it lives, this process and those it starts are a user who has never run the program.
class PrivateHome {
public:
  const std::filesystem::path& Path() const { return folder_.Path(); }

private:
  TemporaryFolder folder_;
  ScopedEnvironment configuration_{"XDG_CONFIG_HOME", Path()};
  ScopedEnvironment data_{"XDG_DATA_HOME", Path() / "data"};
  ScopedEnvironment cache_{"XDG_CACHE_HOME", Path() / "cache"};
  ScopedEnvironment scanners_{"SANE_CONFIG_DIR", Path()};  // none, until a test writes dll.conf
  ScopedEnvironment runtime_{"XDG_RUNTIME_DIR", Path()};
};
