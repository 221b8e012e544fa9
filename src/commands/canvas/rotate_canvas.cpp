/*
 * Flips or turns the whole image, with a separate command for each. A half turn is made as a flip
 * along both axes, which moves pixels without mixing them, and other angles go to the rotating
 * command. Each command tells the base class how big the result is, how a channel is filled and by
 * what matrix places move. Sizes are checked in the factory, so an impossible turn fails before a
 * command exists.
 */
#include "commands/canvas/rotate_canvas.h"

#include <cmath>
#include <numbers>

#include "codes/commands/canvas.h"
#include "commands/canvas/whole_image_command.h"
#include "core/failure.h"
#include "document/image/image_document.h"
#include "shell/preferences_record.h"

namespace {

// The linear map about the middle of the old image, which becomes the middle of the new one.
AffineMatrix AboutMiddles(const AffineMatrix& map, const LongRect& oldBounds, const LongRect& newBounds) {
  // The order matters: the old middle goes to the origin, the map works there, and the origin goes
  // to the new middle. For an image 300 high and 400 wide that is turned by a right angle, (150,
  // 200) ends at (200, 150).
  return AffineMatrix::Translation(ToRealPoint(oldBounds.Size()) * -0.5)
      .Concat(map)
      .Concat(AffineMatrix::Translation(ToRealPoint(newBounds.Size()) * 0.5));
}

class TFlipCanvasCommand : public TWholeImageCommand {
public:
  TFlipCanvasCommand(CommandNumber number, TImageDocument& document, Flips flips)
      : TWholeImageCommand(number, document, {Rebuild::kAlways, Overhang::kKept}), flips_(flips) {}

private:
  AffineMatrix PlaceMapping(const LongRect& oldBounds, const LongRect& newBounds) const override {
    // A factor of -1 mirrors about the middle: in an image 400 wide, place 0 goes to 400 and 100
    // to 300.
    return AboutMiddles(AffineMatrix::Scaling({flips_.vertical ? -1.0 : 1.0, flips_.horizontal ? -1.0 : 1.0}),
                        oldBounds, newBounds);
  }

  void RebuildChannel(const TPixelBuffer& from, TPixelBuffer& to, ChannelPlace) override {
    CopyFlippedTransposed(from, to, flips_);
  }

  Flips flips_;
};

class TRotateCanvasCommand : public TWholeImageCommand {
public:
  // The angle is in hundredths of a degree. Multiples of a right angle only move pixels; others,
  // such as 4500, blend neighbours.
  TRotateCanvasCommand(TImageDocument& document, Angle angle)
      : TWholeImageCommand(kCmdRotate, document,
                           {.rebuild = Rebuild::kAlways,
                            .overhang = Overhang::kKept,
                            .mixesPixels = angle % kRightAngle != 0}),
        angle_(angle) {}

private:
  LongRect NewBounds(const LongRect& oldBounds) const override {
    // Takes the bounds it is given and not those seen at construction, since sub-commands may have
    // changed the image by then.
    return LongRect::OfSize(RotatedSize(oldBounds.Size(), angle_));
  }

  AffineMatrix PlaceMapping(const LongRect& oldBounds, const LongRect& newBounds) const override {
    const double radians = angle_ * std::numbers::pi / kStraightAngle;
    return AboutMiddles({std::cos(radians), std::sin(radians), -std::sin(radians), std::cos(radians)},
                        oldBounds, newBounds);
  }

  void RebuildChannel(const TPixelBuffer& from, TPixelBuffer& to, ChannelPlace place) override {
    // The number between those of two colours is not the colour between them.
    const bool holdsIndexes = Document().Mode() == ImageMode::kIndexed && place.slot == 0;
    // Nearest is forced for the index channel alone; the other channels of an indexed image follow
    // the user's preference. The fill is for the corners that the turned image leaves empty.
    RotateChannel(
        from, to, angle_,
        {holdsIndexes ? Interpolation::kNearest : GetPreferences().interpolation, FillBeyondEdges(place)});
  }

  Angle angle_;
};

}  // namespace

std::unique_ptr<TImageCommand> NewFlipCommand(TImageDocument& document, FlipAxes axes) {
  const Flips flips{.horizontal = axes != FlipAxes::kVertical, .vertical = axes != FlipAxes::kHorizontal};
  // For both axes this holds the horizontal number, but it is not used: the two flips together are
  // a half turn and go by kCmdRotate.
  const CommandNumber oneFlip = flips.horizontal ? kCmdFlipHorizontal : kCmdFlipVertical;
  return std::make_unique<TFlipCanvasCommand>(axes == FlipAxes::kBoth ? kCmdRotate : oneFlip, document,
                                              flips);
}

std::unique_ptr<TImageCommand> NewRotateCommand(TImageDocument& document, Angle angle) {
  // Normalizing catches angles beyond a full turn as well: 54000 is one and a half turns and comes
  // down to 18000.
  if (NormalizeAngle(angle) == kStraightAngle) return NewFlipCommand(document, FlipAxes::kBoth);
  // A turn that has no room is refused now, before it costs the user the Undo of the last command.
  WithFailureMessage(FailureMessage::ForCommand(kCmdRotate), document.GetTitle(),
                     [&] { RotatedSize(document.GetBounds().Size(), angle); });
  return std::make_unique<TRotateCanvasCommand>(document, angle);
}
