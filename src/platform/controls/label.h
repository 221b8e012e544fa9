#pragma once

#include <string>
#include <string_view>

#include "platform/controls/control.h"
#include "platform/look.h"

namespace platform {

// Text without a background; clicks go through it to the window. It wraps where there is room for several
// lines. A single line is centred vertically, so that it lines up with a field of the same height, and
// ends in an ellipsis when it is too long.
class Label : public Control {
public:
  explicit Label(std::string_view text = {});

  // Shown as it is.
  void SetText(std::string_view text);
  // Its mnemonic moves the focus to the next control.
  void SetCaption(std::string_view caption);
  std::string Caption() const override;
  // Without the mark of a mnemonic.
  std::string Text() const;

  void SetAlignment(Alignment alignment);
  void SetColor(look::Color color);
};

}  // namespace platform
