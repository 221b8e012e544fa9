/*
 * Builds undoable commands that reshape either the selected pixels or the pixels of one layer.
 * Each command works out its result first and keeps it in `other_`; Undo then exchanges `other_`
 * with what the document holds, so the same exchange serves Do, Undo and Redo. The selection
 * commands share one class and differ only in the mapping they pass in. The layer command works on
 * a clone and takes a linked mask along as far as its size allows.
 */
#include "commands/transform/transform_content.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "codes/commands/canvas.h"
#include "codes/commands/transform.h"
#include "commands/transform/layer_source.h"
#include "commands/transform/piece.h"
#include "commands/transform/pixel_mapping.h"
#include "core/failure.h"
#include "document/image/image_document.h"
#include "foundation/progress/progress.h"

namespace {

// A mask that goes with its layer grows to no more than so many times the canvas's width and height.
constexpr int kMostMaskGrowth = 2;

// Takes a function rather than a finished mapping, because the source rectangle is read from the
// selection mask only when Do runs.
class TTransformFloatingCommand : public TImageCommand {
public:
  using MappingMaker = std::function<PixelMapping(const LongRect& source)>;

  TTransformFloatingCommand(CommandNumber number, TImageView& view, MappingMaker makeMapping)
      : TImageCommand(number, view), makeMapping_(std::move(makeMapping)) {}

private:
  void Prepare() override {
    if (!View()) RaiseFailure(kErrSilent);
    ChainCommand(NewLiftCommand(Number(), *View(), MoveKind::kPixels));
  }

  // Transformed is finished before the exchange, so a failure raised in it comes while the
  // document still holds its old state.
  void Do() override {
    const TProgressTask task(Number());
    {
      const auto part = BeginProgressPart(0.8);
      other_ = {Transformed()};
    }
    Undo();
  }

  void Undo() override { other_.ExchangeWith(Document()); }
  void Redo() override { Undo(); }

  FloatingImageRef Transformed() const {
    const TImageDocument& document = Document();
    const FloatingImageRef floating = document.Selection().GetFloatingImage();
    const LongRect source = document.Selection().GetSelectionMask().rect;
    if (!floating || source.IsEmpty()) RaiseFailure(kErrNothingToTransform);

    // The count takes in the shape mask besides the channels: three colour channels with a
    // transparency make 5.
    ChannelMapper mapper(document.Mode(), source, makeMapping_(source),
                         floating->channels.CountPresent() + 1);
    // The shape goes first, since its new bounds are the area that MapChannels is given below.
    const PixelBufferRef shape = mapper.MapMask(floating->shapeMask, 0);
    // Null is no failure here: Do exchanges it for the floating image, and Undo brings the old one
    // back.
    if (!shape || !IsAnyOnCanvas(document, shape, shape->Bounds())) return nullptr;

    const PixelBufferRef& transparency = floating->channels[kTransparencySlot];
    // The new channels and shape go into a clone, because the document's own image must reach
    // `other_` unchanged for Undo.
    FloatingImageRef result = floating->Clone();
    // Pixels without a transparency channel have the shape mask stand in for it.
    result->channels = mapper.MapChannels(floating->channels,
                                          transparency ? transparency : floating->shapeMask, shape->Bounds());
    result->shapeMask = shape;
    return result;
  }

  MappingMaker makeMapping_;
  SelectionState other_;
};

class TTransformLayerCommand : public TImageCommand {
public:
  TTransformLayerCommand(TImageView& view, LayerRef layer, const RealQuad& corners)
      : TImageCommand(kCmdReshape, view), layer_(std::move(layer)), corners_(corners) {}

private:
  // Trimming comes first, because GetBounds must give the content's own rectangle, which is what
  // the corners refer to. A layer with nothing left after it cannot be reshaped.
  void Do() override {
    const TProgressTask task(Number());
    other_ = layer_->Clone();
    other_->TrimToContent();
    if (!other_->HasAlternate()) RaiseFailure(kErrNothingToTransform);
    if (!MoveOnly()) Reshape();
    Undo();
  }

  // Tells whether the corners, rounded to whole pixels, are the content's rectangle merely
  // shifted. Content from row 10, column 20 to row 30, column 60, with corners rounding to 15, 22,
  // 35 and 62, moves by 5 rows and 2 columns and is not mapped at all. A flip fails the
  // comparison, as its corners stand in another order.
  bool MoveOnly() {
    const LongRect content = other_->GetBounds();
    const LongPoint offset = RoundQuad(corners_)[0] - content.TopLeft();
    if (RoundQuad(corners_) != RoundQuad(QuadFromRect(content + offset))) return false;
    other_->MoveBy(offset, Document().Mode());
    return true;
  }

  void Reshape() {
    const LayerSource source = ReshapedSource(*other_, corners_);
    // An unlinked mask stays where it is. A linked one is mapped before ShowSource, while the
    // bounds are still those of the old content.
    if (PixelBufferRef& mask = other_->alternate.mask; mask && other_->maskLinked) {
      const auto part = BeginProgressPart(0.3);
      mask = TransformedMask(mask, other_->GetBounds());
    }
    ShowSource(*other_, source, Document().Mode());
  }

  // Do and Redo come through here too, so the display is refreshed after each exchange.
  void Undo() override {
    ExchangeLayerPixels(*layer_, *other_);
    Document().InvalidateAll();
    Document().RefreshLayerDisplays();
  }

  void Redo() override { Undo(); }

  PixelBufferRef TransformedMask(const PixelBufferRef& mask, const LongRect& content) const {
    const auto [source, corners] = ReachOfMask(mask->Bounds().Union(content), content);
    ChannelMapper mapper(Document().Mode(), source, MappingOntoQuad(source, corners), 1);
    const PixelBufferRef mapped = mapper.MapMask(mask, 255);
    // When nothing of the mask is left, 255 all over the canvas takes its place, so the layer
    // still has a mask.
    return mapped ? mapped : NewConstantPixelBuffer(Document().GetBounds(), 8, 255);
  }

  // As much of `whole` around the layer's content as can go with it, and where that goes.
  std::pair<LongRect, RealQuad> ReachOfMask(const LongRect& whole, const LongRect& content) const {
    const LongPoint canvas = Document().GetBounds().Size();
    // The longer side counts in both directions: a canvas of 600 by 800 allows 1600 either way.
    const int32_t longest = kMostMaskGrowth * std::max(canvas.v, canvas.h);
    // Tries the widest margin first and halves it until the mapped part is convex and small
    // enough. If no margin will do, or the mask reaches no further than the content, only the
    // content's rectangle is mapped.
    for (int32_t margin = kMaxImageSide; margin > 0 && whole != content; margin /= 2) {
      const LongRect part = whole.Intersect(content.InsetByPoint({-margin, -margin}));
      const auto corners = QuadTakenAlong(QuadFromRect(part), content, ToRealQuad(RoundQuad(corners_)));
      if (!corners || IsQuadTooLarge(*corners)) continue;
      // Rounding can bring the corners of a thin shape into line, so convexity is tested on the
      // rounded ones.
      const Quad quad = RoundQuad(*corners);
      const LongPoint size = QuadBounds(quad).Size();
      if (IsQuadConvex(quad) && std::max(size.v, size.h) <= longest) return {part, *corners};
    }
    return {content, corners_};
  }

  LayerRef layer_;
  RealQuad corners_;
  LayerRef other_;
};

}  // namespace

std::unique_ptr<TImageCommand> NewFreeTransformCommand(TImageView& view, const RealQuad& corners) {
  // The corners are captured by value, since the command uses them after this call has returned.
  return std::make_unique<TTransformFloatingCommand>(
      kCmdReshape, view, [=](const LongRect& source) { return MappingOntoQuad(source, corners); });
}

std::unique_ptr<TImageCommand> NewFlipSelectionCommand(CommandNumber number, TImageView& view, Flips flips) {
  return std::make_unique<TTransformFloatingCommand>(number, view, [=](const LongRect& source) {
    // A flip maps the rectangle onto itself with its corners exchanged.
    return MappingOntoQuad(source, FlippedQuad(QuadFromRect(source), flips));
  });
}

std::unique_ptr<TImageCommand> NewRotateSelectionCommand(TImageView& view, Angle angle) {
  return std::make_unique<TTransformFloatingCommand>(
      kCmdRotate, view, [=](const LongRect& source) { return MappingByAngle(source, angle); });
}

std::unique_ptr<TImageCommand> NewTransformLayerCommand(TImageView& view, LayerRef layer,
                                                        const RealQuad& corners) {
  return std::make_unique<TTransformLayerCommand>(view, std::move(layer), corners);
}
