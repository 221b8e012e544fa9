#pragma once

#include <functional>
#include <optional>

#include "document/view/image_overlay.h"
#include "tools/base/mouse_sample.h"

class TImageDocument;

// One of the features' shared objects.
struct DragHooks {
  // Asked while a drag is over none of our windows. Answers true if it has taken the drag over, for other
  // programs, and seen it to its end.
  std::function<bool(TImageView& source, LongPoint screenPoint)> dragOut = [](auto&&...) { return false; };
};

// The layer that keeps a place for a photo at that pixel, if a dropped one shall go there.
std::optional<int> ChoosePlaceForDrop(const TImageDocument& document, LongPoint pixel);
// The layer to whose place a drag between these pixels takes the photo out of the target layer's own.
std::optional<int> PlaceToExchangeWith(const TImageView& view, LongPoint from, LongPoint to);

// Follows a drag over the windows of other photos, and shows with a frame where a copy would land.
class PhotoDrop {
public:
  // `bounds` are those of what is dragged, in the source's image.
  PhotoDrop(TImageView& source, const LongRect& bounds, const TMouseSampleReader& start);

  void Follow(const TMouseSampleReader& sample);
  // Whether the pointer is over another photo, and whether that can take the copy.
  bool IsAway() const { return static_cast<bool>(target_); }
  bool CanDrop() const;
  // Posts the copy of the source's selection or target layer, and brings the other photo forward.
  void Drop();

private:
  TImageView& source_;
  LongRect bounds_;
  LongPoint centreFromPointer_;  // on the screen
  TWeakRef<TImageView> target_;
  LongPoint dropPoint_;
  LongRect landing_;
  std::optional<TDragFeedback> frame_;
};
