#include "commands/transform/transform_content.h"

#include <utility>

#include "codes/commands/canvas.h"
#include "codes/commands/transform.h"
#include "commands/transform/piece.h"
#include "commands/transform/pixel_mapping.h"
#include "core/failure.h"
#include "document/image/image_document.h"
#include "foundation/progress/progress.h"

namespace {

class TTransformFloatingCommand : public TImageCommand {
public:
  using MappingMaker = std::function<PixelMapping(const LongRect& source, const LongRect& canvas)>;

  TTransformFloatingCommand(CommandNumber number, TImageView& view, MappingMaker makeMapping)
      : TImageCommand(number, view), makeMapping_(std::move(makeMapping)) {}

private:
  void Prepare() override {
    if (!View()) RaiseFailure(kErrSilent);
    ChainCommand(NewLiftCommand(Number(), *View(), MoveKind::kPixels));
  }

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

    ChannelMapper mapper(document.Mode(), source, makeMapping_(source, document.GetBounds()),
                         floating->channels.CountPresent() + 1);
    const PixelBufferRef shape = mapper.MapMask(floating->shapeMask, 0);
    if (!shape || !IsAnyOnCanvas(document, shape, shape->Bounds())) return nullptr;

    const PixelBufferRef& transparency = floating->channels[kTransparencySlot];
    FloatingImageRef result = floating->Clone();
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
  void Do() override {
    const TProgressTask task(Number());
    other_ = layer_->Clone();
    other_->TrimToContent();
    if (!other_->HasAlternate()) RaiseFailure(kErrNothingToTransform);
    AlternateSet transformed = Transformed(other_->alternate);
    other_->ExchangeWithAlternate(transformed, Document().Mode());
    Undo();
  }

  void Undo() override {
    ExchangeLayerPixels(*layer_, *other_);
    Document().InvalidateAll();
    Document().RefreshLayerDisplays();
  }

  void Redo() override { Undo(); }

  AlternateSet Transformed(const AlternateSet& full) const {
    const LongRect& canvas = Document().GetBounds();
    const LongRect source = full.channels.Bounds();
    const bool mapsMask = full.mask && layer_->maskLinked;
    ChannelMapper mapper(Document().Mode(), source, MappingOntoQuad(source, corners_),
                         full.channels.CountPresent() + mapsMask);

    AlternateSet result = full;
    const PixelBufferRef& transparency = full.channels[kTransparencySlot];
    if (const PixelBufferRef mapped = mapper.MapMask(transparency, 0)) {
      result.channels[kTransparencySlot] = nullptr;
      result.channels = mapper.MapChannels(result.channels, transparency, mapped->Bounds());
      result.channels[kTransparencySlot] = mapped;
    } else {
      for (const int slot : SlotsInMask(full.channels.PresenceMask())) {
        result.channels[slot] = NewConstantPixelBuffer(canvas, 8, slot == kTransparencySlot ? 0 : 255);
      }
    }
    if (mapsMask) result.mask = mapper.MapMask(full.mask, 255);
    if (mapsMask && !result.mask) result.mask = NewConstantPixelBuffer(canvas, 8, 255);
    return result;
  }

  LayerRef layer_;
  RealQuad corners_;
  LayerRef other_;
};

}  // namespace

std::unique_ptr<TImageCommand> NewFreeTransformCommand(TImageView& view, const RealQuad& corners) {
  return std::make_unique<TTransformFloatingCommand>(
      kCmdReshape, view,
      [=](const LongRect& source, const LongRect&) { return MappingOntoQuad(source, corners); });
}

std::unique_ptr<TImageCommand> NewFlipSelectionCommand(CommandNumber number, TImageView& view, Flips flips) {
  return std::make_unique<TTransformFloatingCommand>(
      number, view, [=](const LongRect& source, const LongRect&) {
        return MappingOntoQuad(source, FlippedQuad(QuadFromRect(source), flips));
      });
}

std::unique_ptr<TImageCommand> NewRotateSelectionCommand(TImageView& view, Angle angle) {
  return std::make_unique<TTransformFloatingCommand>(
      kCmdRotate, view, [=](const LongRect& source, const LongRect& canvas) {
        const bool turnsInPlace = NormalizeAngle(angle) == kStraightAngle || !source.Overlaps(canvas);
        return MappingByAngle(source, turnsInPlace ? source : source.Intersect(canvas), angle);
      });
}

std::unique_ptr<TImageCommand> NewTransformLayerCommand(TImageView& view, LayerRef layer,
                                                        const RealQuad& corners) {
  return std::make_unique<TTransformLayerCommand>(view, std::move(layer), corners);
}
