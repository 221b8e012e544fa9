#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>

#include "compositing/area_mask.h"
#include "compositing/blend_mode.h"
#include "paint/strokes/rows/dab_rows.h"
#include "paint/strokes/tips.h"
#include "pixels/channel_set.h"

// One touch of the brush.
struct Dab {
  // The tip and the noise of a part of its rectangle.
  rows::DabBlock BlockAt(const LongRect& part) const;

  LongPoint centre;  // the pixel that holds it
  PlacedTip tip;
  ConstPlane noise;
  bool isAllOrNothing = false;
  uint8_t limit = 255;          // that the stroke's coverage may reach
  uint8_t flow = 255;           // how fast it gets there
  uint8_t backgroundShare = 0;  // of the colour
};

// What a stroke paints on.
struct StrokeCanvas {
  // Lays the source on the part of one tile. `shape` may weaken each area's mask.
  void Composite(const ChannelSet& source, BlendMode blend, const LongRect& part,
                 const TPixelBuffer* coverage, const std::function<void(TAreaMask&)>& shape = {}) const;
  // The buffer whose tiles the work is shared out by.
  const TPixelBuffer& Tiles() const { return *live.FirstPresent(); }

  ChannelSet live;           // with the transparency only if that may change
  ChannelSet before;         // at the press; with the transparency whenever it belongs to these channels
  PixelBufferRef selection;  // null: everything
  LongRect bounds;           // of what may change
  ImageMode mode = ImageMode::kRGB;
  // The painter tells where it has changed what is seen. Around that, on the same tiles, it may have changed
  // colours that are wholly transparent.
  std::function<void(const LongRect&)> changed;
};

// Answers channels that are valid in the rectangle, as far as they reach. For the main thread.
using PaintSource = std::function<ChannelSet(const LongRect& rect)>;

// What a tool does to the pixels under its dabs. The result does not depend on how they are divided among the
// calls.
class TPainter {
public:
  virtual ~TPainter() = default;
  virtual void Paint(std::span<const Dab> dabs) = 0;
};

using PainterFactory = std::function<std::unique_ptr<TPainter>(const StrokeCanvas&)>;
