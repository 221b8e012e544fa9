#pragma once

#include <string>

#include "core/geometry.h"

namespace platform {

// Something that the program draws itself, as a screen reader says it and as a test's script finds it.
struct NamedPart {
  enum class Role { kButton, kCheckBox, kRadioButton, kListItem, kTab, kPicture, kText };

  std::string name;
  Role role = Role::kButton;
  LongRect bounds;  // a click in its middle works it
  bool enabled = true;
  bool checked = false;  // also: chosen, selected
  std::string value;     // what it shows besides its name
};

}  // namespace platform
