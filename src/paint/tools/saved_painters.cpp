#include "paint/tools/saved_painters.h"

#include "codes/paint.h"
#include "commands/fill/earlier_images.h"
#include "document/image/image_document.h"
#include "paint/strokes/coverage_painter.h"

namespace {

// Those of the layer in the target's place, if the file has one there; else those of its own target.
ChannelSet SavedChannelsFor(const StrokeCanvas& canvas, const TImageData& saved, int layer) {
  const bool hasLayer = !saved.HasNoLayers() && layer < saved.CountLayers();
  const ImageDataRef copy = saved.Clone();
  if (hasLayer) copy->SetTargetLayer(layer);
  const ChannelSet channels = ChannelsFor(canvas, copy->GetChannels(), copy->LayerChannelMask());
  if (ColorSlotsOf(channels).empty()) RaiseFailure(kErrNothingToCopyFrom);
  return channels;
}

}  // namespace

PainterFactory RevertPainter(TImageDocument& document, BlendMode mode) {
  const TImageData& saved = LoadSavedVersion(document);
  return [&saved, mode, layer = document.ImageData()->GetTargetLayer()](const StrokeCanvas& canvas) {
    return NewCoveragePainter(canvas, mode == BlendMode::kNormal ? BlendMode::kRevert : mode,
                              FixedSource(SavedChannelsFor(canvas, saved, layer)));
  };
}

PainterFactory SavedColorPainter(TImageDocument& document, BlendMode mode) {
  const TImageData& saved = LoadSavedVersion(document);
  return [&saved, mode, layer = document.ImageData()->GetTargetLayer()](const StrokeCanvas& canvas) {
    const auto colorOf = [channels = SavedChannelsFor(canvas, saved, layer)](const Dab& dab) {
      const LongPoint pixel = channels.Bounds().PlusSides({0, 0, -1, -1}).Pin(dab.centre);
      ChannelValues color = {};
      for (const int slot : ColorSlotsOf(channels)) color[slot] = channels[slot]->GetPixel(pixel);
      return color;
    };
    return NewMixingPainter(canvas, mode, colorOf);
  };
}
