#pragma once

#include <gtest/gtest.h>

#include "document/image/image_document.h"
#include "document/view/image_window.h"

// An RGB image of noise in a window of its own, shown and painted. Needs an application.
class ShownPhoto {
public:
  explicit ShownPhoto(LongPoint size);

  // As a command that changes the whole image does it.
  void Replace(LongPoint size, uint32_t seed);
  // Whether the scroller shows exactly the magnified image, the line around it and the pasteboard.
  testing::AssertionResult IsOnScreen() const;
  bool IsSeenWhole() const { return view.GetVisibleRect() == view.GetExtent(); }

  TImageDocument document;
  TImageView& view;
  TImageWindow& window;

private:
  uint32_t seed_ = 0;
};
