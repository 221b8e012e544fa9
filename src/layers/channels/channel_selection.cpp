/*
 * Turns a channel into a selection by its lightness. A plain channel is passed on by its slot,
 * whereas a composite or the index channel is first worked out as one grey plane and then posted
 * as a mask. That plane is a clone, so the photo's own pixels stay as they are.
 */
#include "layers/channels/channel_selection.h"

#include <algorithm>

#include "codes/commands/selection.h"
#include "commands/base/preconditions.h"
#include "commands/selection/selection_change.h"
#include "commands/selection/selection_channels.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "pixels/masks/mask_source.h"
#include "pixels/rows/convert_rows.h"
#include "pixels/rows/coverage_rows.h"
#include "pixels/tile_iterator.h"
#include "pixels/tile_lock.h"

namespace {

PixelBufferRef BrightnessOfIndexes(const TImageDocument& document) {
  const IndexedColorTable& colors = document.Properties().colorTable;
  MapTable greys;
  const int32_t count = static_cast<int32_t>(greys.size());
  // The colour table is taken as an image one row high, so that the conversion that serves pixels
  // also gives a grey for each index.
  rows::PlanesToGray({ConstPlane{colors.red.data(), count}, ConstPlane{colors.green.data(), count},
                      ConstPlane{colors.blue.data(), count}},
                     Plane{greys.data(), count}, {1, count});
  PixelBufferRef brightness = document.GetChannelRef(0)->Clone();
  brightness->MapThroughTable(greys);
  return brightness;
}

// Inks are stored as the light that they leave, so the first three count as red, green and blue.
PixelBufferRef BrightnessOfColors(const TImageDocument& document) {
  ChannelSet colors = document.GetFlattenedChannels();
  // Slot 3 must be empty unless the mode has a fourth colour, since whatever stands there is
  // multiplied in as black below.
  colors.KeepMasked(CompositeMaskForMode(document.Mode()));
  PixelBufferRef brightness = colors[0]->Clone();
  ForEachPieceInParallel(
      TTileIterator(colors.PresentBuffers(), document.GetBounds()), Progress::kSilent,
      [&](const LongRect& piece) {
        const LongPoint at = piece.TopLeft();
        const TTileReadLock red(*colors[0], at), green(*colors[1], at), blue(*colors[2], at);
        const TTileWriteLock grey(*brightness, at);
        const Plane to = grey.Pixels();
        rows::PlanesToGray({red.Pixels(), green.Pixels(), blue.Pixels()}, to, piece.Size());
        if (!colors[3]) return;
        const TTileReadLock black(*colors[3], at);
        // Black of 255 means no ink and leaves the grey as it is, while 0 makes it black whatever
        // the other inks are.
        rows::MultiplyMasks(to, black.Pixels(), to, piece.Size(), {});
      });
  return brightness;
}

}  // namespace

void LoadChannelAsSelection(TImageView& view, ChannelCode code, SelectionMode mode) {
  RejectSixteenBitImage(view);
  const TImageDocument& document = view.Document();
  const bool isIndexes = document.Mode() == ImageMode::kIndexed && code == 0;
  if (!isIndexes && code != kRGBComposite && code != kCMYKComposite) {
    // Any other negative code becomes channel 0.
    return PostLoadSelectionFromChannel(view, std::max(code, 0), mode);
  }
  const PixelBufferRef brightness = isIndexes ? BrightnessOfIndexes(document) : BrightnessOfColors(document);
  PostSelectionChange(kCmdLoadSelection, view, {mode, NewBufferMaskSource(brightness), CutOffPart::kDeposit});
}
