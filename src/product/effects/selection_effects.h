#pragma once

// Cut Out, Soft Edge, Shadow and Colour Blend. Each works on what is selected, and is one step for Undo.

#include <optional>

#include "tools/fill/gradient_fill.h"

class Features;

// The preferences store the numbers of both.
enum class EffectArea { kSelection = 1, kBackground };
enum class FeatherOperation { kDeleteSelection = 1, kDeleteBackground, kFillSelection, kFillBackground };

// What the dialogs open with from now on. All that is left out stays as the user had it.

struct GradientFillDefaults {
  std::optional<EffectArea> area = {};
  std::optional<GradientDirection> shape = {};
  std::optional<ColorSpec> start = {};
  std::optional<ColorSpec> end = {};
};
void SetGradientFillDefaults(const GradientFillDefaults& defaults);

struct FeatherDefaults {
  std::optional<int> edge = {};
  std::optional<FeatherOperation> operation = {};
  std::optional<ColorSpec> color = {};
};
void SetFeatherDefaults(const FeatherDefaults& defaults);

void InstallSelectionEffects(Features& features);
