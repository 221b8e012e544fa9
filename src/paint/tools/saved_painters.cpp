/*
 * Makes painters that draw on the saved photo: one lays down its pixels, the other a single colour
 * for each dab. The saved channels are fetched when the factory is made, so a failure comes before
 * any painter is built.
 */
#include "paint/tools/saved_painters.h"

#include "commands/fill/earlier_images.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "paint/strokes/coverage_painter.h"

PainterFactory RevertPainter(const TImageView& view, BlendMode mode) {
  const ChannelMask colors = view.Document().ImageData()->LayerChannelMask();
  return [saved = SavedChannels(view), mode, colors](const StrokeCanvas& canvas) {
    return NewCoveragePainter(canvas, mode == BlendMode::kNormal ? BlendMode::kRevert : mode,
                              FixedSource(ChannelsFor(canvas, saved, colors)));
  };
}

PainterFactory SavedColorPainter(const TImageView& view, BlendMode mode) {
  return [saved = SavedChannels(view), mode](const StrokeCanvas& canvas) {
    const auto colorOf = [saved, slots = ColorSlotsOf(canvas.live)](const Dab& dab) {
      // In a photo 100 pixels wide the last column is 99, so the far sides are drawn in by one. A
      // dab centred outside takes the nearest pixel of the edge.
      const LongPoint pixel = saved.Bounds().PlusSides({0, 0, -1, -1}).Pin(dab.centre);
      ChannelValues color = {};
      for (const int slot : slots) color[slot] = saved[slot]->GetPixel(pixel);
      return color;
    };
    return NewMixingPainter(canvas, mode, colorOf);
  };
}
