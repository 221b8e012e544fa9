#pragma once

#include <functional>
#include <optional>

#include "codes/types.h"
#include "paint/strokes/stroke.h"
#include "paint/strokes/stroke_command.h"
#include "platform/input.h"

// All that a tool says about the stroke that it is about to make.
struct StrokePlan {
  CommandNumber command = 0;
  ListItem operation = {};  // for failures
  Transparency transparency = Transparency::kMayChange;
  DabSettings dabs = {};
  PainterFactory makePainter = {};
  // Is told where in the image the pointer is; and nothing when the stroke is over, in whatever way.
  std::function<void(std::optional<RealPoint>)> follow = [](std::optional<RealPoint>) {};
  // For a stroke that leaves no paint: takes back what else it has changed.
  std::function<void()> giveUp = [] {};
};

// Follows the mouse from this press on, paints as it goes, and posts the stroke as one command. Escape takes
// it back. With Shift it begins with a line from the end of the last stroke in this view.
void PostStroke(TImageView& view, const platform::MouseEvent& press, StrokePlan plan);

// The next stroke starts afresh, also with Shift.
void ForgetLastStroke();

// The place in the image under the middle of this pixel of the view.
RealPoint PlaceInImage(const TImageView& view, LongPoint point);
