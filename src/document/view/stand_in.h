#pragma once

#include <vector>

#include "core/weak_ref.h"
#include "document/view/image_painter.h"

class TImageView;

// While one lives, its view shows what it answers and the document is left alone: a filter's preview, a layer
// that is being dragged. Only the newest of a view is asked. It may outlive its view.
//
// Whenever its answer changes, call the view's InvalidateImageRect. Scrolling and zooming need no watching.
class TImageStandIn {
public:
  explicit TImageStandIn(TImageView& view);
  virtual ~TImageStandIn();
  TImageStandIn(const TImageStandIn&) = delete;
  TImageStandIn& operator=(const TImageStandIn&) = delete;

  // Asked in every paint, for the part of the image that is painted, while the view reduces by `reduction` (1
  // when it does not). Where parts overlap the first one wins, so finished tiles come before a draft; the
  // document shows where there is none. A part is passed over unless one of the two reductions divides the
  // other.
  virtual std::vector<ImagePart> PartsFor(const LongRect& imageRect, int reduction) = 0;
  // The image at full size as it would become, finished within the rectangle at least. Null if it can't tell.
  virtual ImageDataRef OutcomeIn(const LongRect& /*imageRect*/) { return nullptr; }

protected:
  // Null once the view has gone.
  TImageView* View() const;

private:
  TWeakRef<TImageView> view_;
};
