#pragma once

#include <optional>

#include "commands/fill/fill_commands.h"
#include "graphics/colors/color_spec.h"

class FieldExchange;
class TSelection;
class TSettingsRecord;

// What the two dialogs show when they open.
struct FillMemory {
  BlendSettings fillBlend;
  BlendSettings strokeBlend;
  FillKind kind = FillKind::kForeground;
  int32_t strokeWidth = 1;
  StrokeLocation strokeLocation = StrokeLocation::kCentre;
  // Nothing stands for the foreground colour.
  std::optional<ColorSpec> fillColor;
  std::optional<ColorSpec> strokeColor;
  bool fillsOutside = false;  // only for this run

  void Exchange(FieldExchange& fields);
};

// Each asks, makes its colour the foreground colour, and posts its command. Cancel fails silently.
void RunFillDialog(TImageView& view, FillMemory& memory, TSettingsRecord& position);
void RunStrokeDialog(TImageView& view, FillMemory& memory, TSettingsRecord& position);

// Whether a part of the photo is selected, and another is not. If not, it tells the user.
bool HasOutside(const TSelection& selection);
