#pragma once

#include <string>
#include <vector>

#include "template_compiler/sheets.h"

namespace template_compiler {

// The rectangle that a photo fills. It is turned about its middle.
struct Placement {
  platform::Outline Corners(double wider = 0) const;
  // From the square of 0 to 1.
  AffineMatrix FromUnitSquare() const;

  RealRect rect;
  int angle = 0;
};

// A source on one of its sheets.
struct Page {
  std::string drawing;
  std::vector<Placement> photos;
  std::vector<ArtworkShape> words;  // how those look that the drawing only names
};

// An overlay has no tags, for it goes onto a project that is there already.
enum class PageRole { kTemplate, kOverlay };

Page ComposePage(const Source& source, const Sheet& sheet, PageRole role = PageRole::kTemplate);
// A face is scaled evenly into its panel, and centred.
AffineMatrix FitFace(const RealRect& face, const RealRect& panel);
RealRect Mapped(const RealRect& rect, const AffineMatrix& matrix);

}  // namespace template_compiler
