#pragma once

#include "document/selection/floating_image.h"
#include "pixels/pixel_buffer.h"

class TImageDocument;

struct SelectedArea {
  LongRect rect;        // empty when nothing is selected
  PixelBufferRef mask;  // covers `rect`; 255 is selected. May be null when `isSolid`
  bool isSolid = true;  // all of the rectangle is fully selected
};

// What is selected in a document: a mask, or the image that floats. Every change is told to the document's
// listeners. A mask is never written to once it is here, so it can be kept for Undo.
class TSelection {
public:
  explicit TSelection(TImageDocument& document) : document_(document) {}

  bool HasSelection() const { return mask_ || HasFloatingImage(); }
  // The floating image's shape when there is one. It may reach beyond the image.
  SelectedArea GetSelectionMask() const;
  SelectedArea GetClippedSelection() const;
  // There is a selection, but no pixel is as much as half selected: it has no edges to show.
  bool IsSelectionEmpty() const;
  bool SelectsEverything() const;
  // The same, also of what floats.
  bool CoversEverything() const;

  // Whatever floats. Null when there is none.
  const PixelBufferRef& Mask() const { return mask_; }
  void SetSelection(PixelBufferRef mask);
  void DropSelection() { SetSelection(nullptr); }

  // The floating image. All that changes pixels here redraws them, and after a failure has changed nothing.

  const FloatingImageRef& GetFloatingImage() const;
  bool HasFloatingImage() const { return static_cast<bool>(GetFloatingImage()); }
  // The transparency does not count here, but it does in the next.
  bool FloatingHasExactChannels(ChannelMask channels) const;
  bool FloatingHasAllChannels(ChannelMask channels) const;

  // Takes the present one off the picture and lays the other one on; either may be null. Its own Undo.
  void SwapFloating(FloatingImageRef& other, Progress progress = Progress::kSilent);
  // Changes no pixel. With an empty state it deposits what floats, and with what that gave back it floats
  // again.
  void ExchangeFloating(FloatingState& other);

private:
  TImageDocument& document_;
  PixelBufferRef mask_;
};
