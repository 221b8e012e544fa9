/*
 * Turns a whole photo and later finds the crop that leaves out the empty corners. Each turn maps
 * the outlines of earlier turns along with the photo and adds one for itself, so `turnedOutlines`
 * tells where the edges of each turned photo lie now. PartWithoutEmptyCorners shrinks a centred
 * rectangle until it fits inside all of them.
 */
#include "commands/transform/turn_photo.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "codes/commands/transform.h"
#include "commands/base/command_sequence.h"
#include "commands/selection/selection_commands.h"
#include "commands/transform/transform_content.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"

namespace {

class TNoteOutlineCommand final : public TImageCommand {
public:
  TNoteOutlineCommand(TImageView& view, const RealQuad& corners)
      : TImageCommand(kCmdReshape, view), other_(Document().ImageData()->turnedOutlines) {
    const LongRect& bounds = Document().GetBounds();
    // The bounds join the list before the loop, so they are mapped like the older outlines and end
    // up on the corners.
    other_.push_back(QuadFromRect(bounds));
    for (RealQuad& outline : other_) outline = QuadTakenAlong(outline, bounds, corners).value();
  }

private:
  void Do() override { std::swap(other_, Document().ImageData()->turnedOutlines); }

  std::vector<RealQuad> other_;
};

// How large a rectangle of that size about that centre can be inside the outline.
double ShareInside(const RealQuad& outline, RealPoint centre, RealPoint size) {
  if (!QuadContains(outline, centre)) return 0;
  double share = 1;
  for (int edge = 0; edge < 4; ++edge) {
    const RealPoint along = Normalize(outline[CornerAfter(edge)] - outline[edge]);
    // Compares the distance from the centre to the edge with half the rectangle's extent in that
    // direction. A level edge 30 above the centre of a photo 80 high gives 2 * 30 / 80 = 0.75.
    const double room = std::abs(CrossProduct(along, centre - outline[edge]));
    share = std::min(share, 2 * room / (std::abs(along.h) * size.v + std::abs(along.v) * size.h));
  }
  return share;
}

}  // namespace

std::unique_ptr<TImageCommand> NewTurnPhotoCommand(TImageView& view, const RealQuad& corners) {
  return NewCommandSequence(
      kCmdReshape, view,
      {[=](TImageView& photo) { return NewFreeTransformCommand(photo, corners); },
       [](TImageView& photo) { return NewDropSelectionCommand(photo.Document()); },
       [=](TImageView& photo) { return std::make_unique<TNoteOutlineCommand>(photo, corners); }});
}

std::optional<LongRect> PartWithoutEmptyCorners(const TImageData& image) {
  const RealPoint size = ToRealPoint(image.Bounds().Size());
  double share = 1;
  for (const RealQuad& outline : image.turnedOutlines)
    share = std::min(share, ShareInside(outline, size * 0.5, size));
  // A photo 100 high and 200 wide with a share of 0.75 has rims of 12.5 and 25, so 14 and 26 come
  // off each side and 72 by 148 remain.
  const RealPoint rim = size * ((1 - share) / 2);
  if (std::max(rim.v, rim.h) < 0.5) return std::nullopt;
  // The outermost pixels are mixed with what lies beyond.
  const LongRect part =
      image.Bounds().InsetByPoint({int32_t(std::ceil(rim.v)) + 1, int32_t(std::ceil(rim.h)) + 1});
  return part.IsEmpty() ? std::nullopt : std::optional(part);
}
