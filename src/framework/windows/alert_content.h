#pragma once

#include <optional>
#include <string>
#include <vector>

#include "codes/types.h"
#include "framework/windows/alert.h"

// What an alert says, with its parameters filled in.
struct AlertContent {
  struct Paragraph {
    std::string text;
    bool headline = false;
    bool soft = false;
    bool small = false;
  };

  struct Button {
    int answer = 0;
    std::string caption;  // with its mnemonic
    bool isDefault = false;
  };

  std::optional<IconNumber> icon;
  std::vector<Paragraph> paragraphs;  // none is empty
  std::vector<Button> buttons;        // from left to right
};

AlertContent ReadAlert(AlertNumber id, const ParamText& params, int value);
