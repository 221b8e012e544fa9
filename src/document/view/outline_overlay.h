#pragma once

#include "document/view/contour_overlay.h"
#include "pixels/masks/shape.h"

// The thin outlines of up to two shapes over an image: one for its document, and one for a tool at work. It
// follows their edits by itself. Where they cross they are drawn once.
class TOutlineOverlay {
public:
  explicit TOutlineOverlay(TImageView& view) : contour_(view) {}

  // Null shows none.
  void SetDocumentOutline(ShapeRef shape) { ReplaceOutline(documentOutline_, std::move(shape)); }
  void SetToolOutline(ShapeRef shape) { ReplaceOutline(toolOutline_, std::move(shape)); }

private:
  struct Outline {
    ShapeRef shape;
    Connection following;
  };

  void ReplaceOutline(Outline& outline, ShapeRef shape);
  void Render(BitPlane to, const LongRect& area, int magnification) const;

  Outline documentOutline_;
  Outline toolOutline_;
  TContourOverlay contour_;
};
