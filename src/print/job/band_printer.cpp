/*
 * Turns a rectangle of a photo into rows of grey or RGB bytes and feeds them to a device band by
 * band. PrintImage first resamples the photo, unless it already has the requested size.
 * BandPrinter then flattens and converts each band, draws the words over it and, if asked, turns
 * it into dots. One buffer serves all bands; a device may overwrite it, because the next band
 * fills it anew.
 */
#include "print/job/band_printer.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "commands/convert/convert_channels.h"
#include "commands/convert/few_colors.h"
#include "document/image/image_document.h"
#include "document/shapes/draw_words.h"
#include "foundation/progress/progress.h"
#include "pixels/flat_buffer.h"
#include "pixels/rows/byte_rows.h"
#include "print/screens/threshold_cell.h"

namespace {

// Enough to keep all cores busy.
constexpr int64_t kBandBytes = 8 << 20;

bool ShowsOnlyGreys(ImageMode mode) {
  return mode == ImageMode::kBitmap || mode == ImageMode::kGreyscale || ColorChannelCountForMode(mode) == 0;
}

// The cell's size is the resolution divided by the screen's frequency: 600 dots per inch at a
// frequency of 60 make a cell of 10 dots. Without a chosen screen, the default for this resolution
// is used.
ThresholdCell CellFor(const TImageDocument& document, int dotsPerInch) {
  HalftoneScreen usual;
  usual.SetDefaultForResolution(IntToFixed(dotsPerInch));
  const HalftoneScreen screen = ChosenScreen(document).value_or(usual);
  return BuildThresholdCell(screen, DivideFixed(IntToFixed(dotsPerInch), screen.frequency));
}

class BandPrinter {
public:
  // `area` of `pixels` is the request's rectangle of `document`, at the request's size.
  BandPrinter(const TImageDocument& document, const BandRequest& request, const TImageDocument& pixels,
              const LongRect& area)
      : document_(document), request_(request), pixels_(pixels), area_(area) {
    const bool hasColors = !ShowsOnlyGreys(document.Mode()) && request.tones == PrintTones::kColors;
    model_.mode = hasColors ? ImageMode::kRGB : ImageMode::kGreyscale;
    if (request.tones == PrintTones::kDots) cell_ = CellFor(document, request.dotsPerInch);
  }

  void Print(std::span<const MapPlace> places, MapTaker& device, const PrintPoll& poll) const {
    const int64_t rowBytes = int64_t{area_.Width()} * model_.CountChannels();
    // An RGB row of 5000 pixels has 15000 bytes, so 559 rows go into a band. A row larger than the
    // band still goes alone. The area must not be empty.
    const auto rowsAtOnce =
        static_cast<int32_t>(std::clamp<int64_t>(kBandBytes / rowBytes, 1, area_.Height()));
    const TTempBuffer memory(rowsAtOnce * rowBytes);
    const Plane bytes = {memory.Bytes().data(), rowBytes, model_.CountChannels()};

    device.BeginMap(area_.Size(), model_.CountChannels());
    for (int32_t top = area_.top; top < area_.bottom; top += rowsAtOnce) {
      poll();
      UpdateProgress(top - area_.top, area_.Height());
      // Keeps the steps below from moving the progress bar, which counts rows here.
      const TNoProgressSection noProgress;
      const LongRect band = {top, area_.left, std::min(top + rowsAtOnce, area_.bottom), area_.right};
      LoadColors(band, bytes);
      // Channels do not matter for inverting, so a row counts as that many single values.
      if (request_.isNegative) rows::InvertRows({bytes.data, rowBytes}, {band.Height(), int32_t(rowBytes)});
      if (HasTextItems(document_)) DrawWords(band, bytes);
      // Comes after the words, so that they are screened as well.
      if (cell_) MakeDots(band, bytes);
      // The last band may be shorter than the buffer, whose remaining rows are stale.
      device.AddRows(memory.Bytes().first(size_t(band.Height() * rowBytes)));
    }
    device.EndMap(places);
  }

private:
  void LoadColors(const LongRect& band, Plane to) const {
    const ColorModel own = ColorModel::Of(pixels_);
    const ChannelSet flat = pixels_.GetFlattenedChannels(band);
    ChannelSet colors;
    // Only the band is cloned, and the conversion then works on these copies.
    for (int slot = 0; slot < own.CountChannels(); ++slot) colors[slot] = flat[slot]->CloneRect(band);
    colors = ConvertChannelSetMode(colors, own, model_, Progress::kSilent);
    for (int slot = 0; slot < model_.CountChannels(); ++slot)
      LoadPlaneFromPixelBuffer(*colors[slot], band, to.Shifted(slot));
  }

  void DrawWords(const LongRect& band, Plane to) const {
    const LongRect& source = request_.sourceRect;
    TextBand words{};
    // In grey only the first pointer is set; the others stay null.
    for (int slot = 0; slot < model_.CountChannels(); ++slot) words.rgb[size_t(slot)] = to.data + slot;
    words.step = to.columnStep;
    words.rowBytes = to.rowStep;
    words.zoom.v = double(area_.Height()) / source.Height();
    words.zoom.h = double(area_.Width()) / source.Width();
    const LongPoint corner = {RealToLong(std::round(source.top * words.zoom.v)),
                              RealToLong(std::round(source.left * words.zoom.h))};
    // Where the band lies in the whole photo at print size, not in the requested part. With a zoom
    // of 4 and a source that starts at row 50, the corner is at 200, so the band from row 10 of
    // the area starts at 210.
    words.place = band - area_.TopLeft() + corner;
    DrawRealTextItems(document_, words);
  }

  // Overwrites the greys with black and white but still uses a byte per pixel, as BeginMap has
  // announced. There is one channel here, since dots rule out the colour model.
  void MakeDots(const LongRect& band, Plane greys) const {
    const PixelBufferRef buffer = NewPixelBuffer(band);
    StorePlaneInPixelBuffer(*buffer, band, greys);
    LoadPlaneFromPixelBuffer(*ConvertToBitmap(*buffer, {BitmapMethod::kScreen, cell_->View()}), band, greys);
  }

  // These refer to the caller's objects, so a BandPrinter must not outlive the call that made it.
  const TImageDocument& document_;
  const BandRequest& request_;
  const TImageDocument& pixels_;
  LongRect area_;
  ColorModel model_;
  std::optional<ThresholdCell> cell_;
};

}  // namespace

void PrintImage(const TImageDocument& document, const BandRequest& request, std::span<const MapPlace> places,
                MapTaker& device, const PrintPoll& poll) {
  // At equal size the photo itself is read, at its own coordinates, and resampling is spared.
  if (request.size == request.sourceRect.Size())
    return BandPrinter(document, request, document, request.sourceRect).Print(places, device, poll);

  const std::unique_ptr<TImageDocument> resampled = MakePrintDocumentLike(document, request.size);
  FlattenAtResolution(document, request.sourceRect, *resampled, poll);
  // The resampled document holds just the requested rectangle, so its bounds are the area. The
  // words and the screen still come from the original.
  BandPrinter(document, request, *resampled, resampled->GetBounds()).Print(places, device, poll);
}
