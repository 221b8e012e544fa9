/*
 * Sets or removes a variable of the environment and restores its earlier state at the end.
 */
#include "app/testing/private_home.h"

#include <cstdlib>
#include <utility>

namespace {

void Assign(const std::string& name, const std::optional<std::string>& value) {
  if (value) {
    setenv(name.c_str(), value->c_str(), 1);
  } else {
    unsetenv(name.c_str());
  }
}

}  // namespace

ScopedEnvironment::ScopedEnvironment(std::string name, const std::optional<std::string>& value)
    : name_(std::move(name)) {
  // Copied before the change. If the variable was unset, saved_ stays empty and the destructor
  // unsets it again.
  if (const char* old = std::getenv(name_.c_str())) saved_ = old;
  Assign(name_, value);
}

ScopedEnvironment::~ScopedEnvironment() {
  Assign(name_, saved_);
}
