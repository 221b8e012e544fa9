#pragma once

#include <optional>

#include "core/geometry.h"
#include "platform/input.h"

class Features;
class TImageView;

// How far an arrow key moves things, in image pixels: one pixel of the screen at least, more with Shift.
// Nothing for other keys, and for one that comes up.
std::optional<LongPoint> NudgeOf(const platform::KeyEvent& key, const TImageView& view);
// Backspace or Delete has gone down.
bool IsClearingKey(const platform::KeyEvent& key);

// The move tool, the tools that stand in inside a selection and with Ctrl, and the arrow keys.
void InstallMoveTool(Features& features);
