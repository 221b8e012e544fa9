#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "core/region.h"
#include "core/signal.h"
#include "core/weak_ref.h"
#include "pixels/rows/plane.h"

class GraphicsPort;
class TImageView;

// Lines as thin as the screen can draw them, over an image and its pasteboard: black on light, white on dark.
// Like a TImageOverlay it is part of every paint and may outlive its view. It keeps what is seen of them as
// bits, so a change repaints only where bits have changed, however large the figure is.
class TContourOverlay {
public:
  // Sets the bits of the lines in `to`, which is clear and stands for `area` of the magnified image. That may
  // reach beyond the image; its left and right edges are multiples of 32.
  using Renderer = std::function<void(BitPlane to, const LongRect& area, int magnification)>;

  explicit TContourOverlay(TImageView& view);
  ~TContourOverlay();
  TContourOverlay(const TContourOverlay&) = delete;
  TContourOverlay& operator=(const TContourOverlay&) = delete;

  // It is asked again after scrolling and zooming.
  void Show(Renderer renderer);
  void Hide() { Show({}); }
  // The renderer would now draw something else.
  void Update();

private:
  struct Raster {
    LongRect area = {};
    std::vector<uint32_t> words = {};

    BitPlane Bits();
    // In blocks. `other` has the same area, or is empty.
    Region Difference(const Raster& other) const;
  };

  LongRect SeenArea() const;
  Raster Render() const;
  void Draw(GraphicsPort& port);

  TWeakRef<TImageView> view_;
  Renderer renderer_;
  Raster raster_;
  Connection drawing_;
  Connection zooming_;
};
