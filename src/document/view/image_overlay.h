#pragma once

#include <functional>

#include "core/region.h"
#include "core/signal.h"
#include "core/weak_ref.h"

class GraphicsPort;
class TImageView;

// Something drawn over an image and the pasteboard around it: a crop frame, handles, words. It is part of
// every paint for as long as it lives, so it survives scrolling and repainting, and it is never erased by
// hand: what it leaves is painted afresh. Newer ones lie on top. It may outlive its view.
class TImageOverlay {
public:
  explicit TImageOverlay(TImageView& view);
  virtual ~TImageOverlay();
  TImageOverlay(const TImageOverlay&) = delete;
  TImageOverlay& operator=(const TImageOverlay&) = delete;

  // Null once the view has gone.
  TImageView* View() const;
  // Call it when the overlay is ready to be seen, and after every change; a zoom calls it too. The paint
  // follows from the loop, or from the view's UpdateNow.
  void Update();
  // The same for a large overlay whose look has only changed in `changed`, besides the area it has won or
  // lost.
  void Update(const Region& changed);

protected:
  // All that it draws in, in the view's coordinates. The less it is, the less an Update costs.
  virtual Region Area() const = 0;
  // In the view's coordinates, clipped to Area(). What lies beneath has just been painted, so any pen mode
  // works.
  virtual void Draw(GraphicsPort& port, const LongRect& area) = 0;

private:
  void DrawInside(GraphicsPort& port, const LongRect& area);

  TWeakRef<TImageView> view_;
  Region shown_;
  Connection drawing_;
  Connection zooming_;
};

// The overlay of a drag, which needs no class of its own:
//
//   feedback.Show(frame, [=](GraphicsPort& port) { FrameRect(port, frame); });
//
// Its area means nothing at another magnification, so a zoom hides it until the next Show.
class TDragFeedback final : private TImageOverlay {
public:
  using Painter = std::function<void(GraphicsPort& port)>;

  explicit TDragFeedback(TImageView& view);

  // In place of what it showed before.
  void Show(Region area, Painter painter);
  void Hide() { Show({}, {}); }

private:
  Region Area() const override { return area_; }
  void Draw(GraphicsPort& port, const LongRect&) override { painter_(port); }

  Region area_;
  Painter painter_;
  Connection hiding_;
};
