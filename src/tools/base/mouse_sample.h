#pragma once

#include <cstdint>

#include "core/geometry.h"
#include "framework/events/modifier_state.h"
#include "platform/input.h"

class TImageView;

// One position of the mouse, in all the coordinates that a tracker needs.
struct TMouseSampleReader {
  static TMouseSampleReader FromEvent(const TImageView& view, const platform::MouseEvent& event);

  // The image point from the local one, and the other way: call one after changing the other.
  void UpdateSubpixelPoint(const TImageView& view);
  void ToViewPoint(const TImageView& view);
  // Moves it to the nearest corner between pixels.
  void SnapToPixel(const TImageView& view);

  // That corner.
  LongPoint GetImagePixel() const;
  // The pixel that the pointer is on.
  LongPoint PixelUnder() const;

  LongPoint screenPoint;
  LongPoint localPoint;  // in the view
  LongPoint imagePoint;  // in subpixels; the only one that a zoom leaves true
  ModifierState modifiers;
  uint8_t pressure = platform::kFullPressure;
  bool atEnd = true;  // no later position is waiting: the time for costly feedback
  platform::Ticks time = 0;
};

// Onto the horizontal, the vertical or a diagonal.
LongPoint ConstrainDelta45(LongPoint delta);
