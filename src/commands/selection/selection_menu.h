#pragma once

#include <cstdint>

class Features;
class FieldExchange;

// What was last typed into the dialogs that work on an outline: features.Shared<SelectionAmounts>().
struct SelectionAmounts {
  static constexpr int kWidestDefringe = 64;

  int32_t defringeWidth = 1;
  int32_t borderWidth = 4;
  int32_t featherRadius = 5;
  int32_t smoothRadius = 1;
  int32_t expandAmount = 1;
  int32_t contractAmount = 1;

  void Exchange(FieldExchange& fields);
};

void InstallSelectionCommands(Features& features);
