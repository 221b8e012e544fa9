#pragma once

#include <optional>
#include <string>

#include "document/image/paint_colors.h"

class Features;

// The program's own colour window, for one colour or for a pair. Nothing when the user cancels; what was done
// to the swatches is then given up too.
std::optional<ColorSpec> RunColorPickerDialog(const std::string& title, const ColorSpec& initial);
std::optional<ColorPair> RunColorPickerDialog(const ColorPair& initial);

// Choose Colours, and the window that PickColor opens.
void InstallColorPicker(Features& features);
