/*
 * Makes the commands that change an image's size, either by scaling its pixels or by giving it
 * another canvas. Both factories return null when nothing would change, so the caller has to test
 * for that. The commands only describe the new bounds, how places move and how one channel is
 * filled; the base class runs them.
 */
#include "commands/canvas/resize_commands.h"

#include "codes/commands/resize.h"
#include "commands/canvas/sizing_command.h"
#include "document/image/image_document.h"
#include "pixels/transform/resample.h"

namespace {

class TResizeCommand : public TSizingCommand {
public:
  // The comparison is made twice because the base is constructed before scales_ has a value.
  TResizeCommand(TImageDocument& document, const ImageSize& size)
      : TSizingCommand(kCmdImageSize, document, MethodFor(size.pixels != document.GetBounds().Size()), size),
        scales_(size.pixels != document.GetBounds().Size()) {}

private:
  // Without scaling the bounds stay equal, so kIfBoundsChange would skip a command that changes
  // only the other parts of the size.
  static Method MethodFor(bool scales) {
    return {Rebuild::kAlways, scales ? Overhang::kFromSource : Overhang::kKept, scales};
  }

  bool MovesPixels() const override { return scales_; }

  // A layer that keeps its overhang asks about a larger canvas.
  LongRect NewBounds(const LongRect& oldBounds) const override {
    return scales_ ? TSizingCommand::NewBounds(oldBounds) : oldBounds;
  }

  void RebuildChannel(const TPixelBuffer& from, TPixelBuffer& to, ChannelPlace place) override {
    // Same pixel count, so a plain copy keeps the values exact where resampling might not.
    if (!scales_) return from.CopyAllTo(to);
    ResampleChannel(from, to, from.Bounds(), to.Bounds(), InterpolationFor(place));
  }

  bool scales_;
};

class TCanvasSizeCommand : public TWholeImageCommand {
public:
  TCanvasSizeCommand(TImageDocument& document, LongPoint size, Anchor anchor)
      : TWholeImageCommand(kCmdCanvasSize, document, {.overhang = Overhang::kRead}),
        size_(size),
        anchor_(anchor) {}

private:
  LongRect NewBounds(const LongRect&) const override { return LongRect::OfSize(size_); }

  AffineMatrix PlaceMapping(const LongRect&, const LongRect&) const override {
    return AffineMatrix::Translation(ToRealPoint(Offset()));
  }

  // Splits the anchor into a row and a column of a 3 by 3 grid, each worth no, half or all of the
  // room. kRight is 5, so row 1 and column 2: with 100 more rows and 60 more columns the photo
  // moves down 50 and right 60. Where the canvas shrinks, the room and the offset are negative. It
  // reads the document's present bounds, so it holds only until the new image is in place.
  LongPoint Offset() const {
    const LongPoint room = size_ - Document().GetBounds().Size();
    const int cell = static_cast<int>(anchor_);
    return {room.v * (cell / 3) / 2, room.h * (cell % 3) / 2};
  }

  void RebuildChannel(const TPixelBuffer& from, TPixelBuffer& to, ChannelPlace place) override {
    const LongPoint offset = Offset();
    // The fill goes first and covers the margin; the copy then overwrites the part where the moved
    // photo and the canvas overlap.
    to.Fill(FillValue(place));
    from.CopyOffsetTo(offset, to, IntersectLongRects(from.Bounds() + offset, to.Bounds()),
                      {.progress = Progress::kShown});
  }

  LongPoint size_;
  Anchor anchor_;
};

}  // namespace

std::unique_ptr<TImageCommand> NewResizeCommand(TImageDocument& document, const ImageSize& size) {
  // Compares more than the pixels, so a size that differs only in the rest still yields a command.
  if (size == ImageSize::Of(document)) return nullptr;
  return std::make_unique<TResizeCommand>(document, size);
}

std::unique_ptr<TImageCommand> NewCanvasSizeCommand(TImageDocument& document, LongPoint size, Anchor anchor) {
  if (size == document.GetBounds().Size()) return nullptr;
  return std::make_unique<TCanvasSizeCommand>(document, size, anchor);
}
