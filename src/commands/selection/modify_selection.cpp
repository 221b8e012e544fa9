/*
 * Computes new selection masks from the present one with neighbourhood filters. Feather, smooth,
 * expand and contract share TModifySelectionCommand and differ only in the Change they give it,
 * while the border has a command of its own that marks the outline and lets it fade with
 * SpreadRamp. Both just build the mask; TSelectionCommand puts it in place, and warns when
 * normalising has left null.
 */
#include "commands/selection/modify_selection.h"

#include <functional>
#include <utility>

#include "codes/commands/selection.h"
#include "commands/selection/rows/mask_rows.h"
#include "commands/selection/selection_commands.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "foundation/progress/progress.h"
#include "pixels/flat_buffer.h"
#include "pixels/neighbourhood/blur.h"
#include "pixels/neighbourhood/mask_filters.h"
#include "pixels/rows/scratch_plane.h"
#include "pixels/tile_iterator.h"

namespace {

// As far as the image goes. Cancels silently when nothing of it is selected.
LongRect SelectionGrownBy(const TImageDocument& document, int margin) {
  const LongRect rect = document.Selection().GetClippedSelection().rect;
  if (rect.IsEmpty()) RaiseFailure(kErrSilent);
  // A negative inset grows the rectangle: 10 to 20 with a margin of 3 becomes 7 to 23, and is then
  // cut to the image.
  return IntersectLongRects(rect.InsetByPoint({-margin, -margin}), document.GetBounds());
}

class TModifySelectionCommand : public TSelectionCommand {
public:
  using Filter = std::function<void(const FilterSource&, TPixelBuffer&, const LongRect&, int amount)>;
  struct Change {
    Filter filter;
    int amount;
    // The mask is made no larger than the selection grown by this, so too small a margin would cut
    // the result off.
    int margin = 0;  // how far the result can reach beyond the selection
  };

  TModifySelectionCommand(CommandNumber number, TImageView& view, Change change)
      : TSelectionCommand(number, view.Document(), WhenEmpty::kWarn), change_(std::move(change)) {}

private:
  PixelBufferRef BuildMask() override {
    const PixelBufferRef source = SelectionOverImage(Document());
    // The filter writes to a mask separate from its source, so it never reads its own results.
    const PixelBufferRef mask = NewConstantPixelBuffer(SelectionGrownBy(Document(), change_.margin), 8, 0);
    change_.filter({*source, std::nullopt}, *mask, mask->Bounds(), change_.amount);
    return NormalizeMaskChannel(mask);
  }

  Change change_;
};

std::unique_ptr<TImageCommand> NewModifyCommand(CommandNumber number, TImageView& view,
                                                TModifySelectionCommand::Change change) {
  return std::make_unique<TModifySelectionCommand>(number, view, std::move(change));
}

// The margin in NewFeatherSelectionCommand is worked out from the same fixed-point radius; change
// both together, or the blur may no longer fit the mask.
void FeatherMask(const FilterSource& source, TPixelBuffer& destination, const LongRect& rect, int radius) {
  GaussianBlur(source, destination, rect, {radius * kFixedOne});
}

class TBorderSelectionCommand : public TSelectionCommand {
public:
  TBorderSelectionCommand(TImageView& view, int width)
      : TSelectionCommand(kCmdBorderSelection, view.Document(), WhenEmpty::kWarn), width_(width) {}

private:
  PixelBufferRef BuildMask() override {
    // From a sample of 255 the ramp falls below 128 after about half the width. For 5 it is 127 /
    // 3 + 1 = 43, giving 255, 212, 169, 126, so five samples across stay at 128 or more. The mask
    // then reaches 1 + 255 / 43 = 6 beyond the selection: one for the outline, five for the steps
    // still above 0. A width below 1 would divide by 0.
    const int decrement = 127 / ((width_ + 1) / 2) + 1;
    const PixelBufferRef mask =
        NewConstantPixelBuffer(SelectionGrownBy(Document(), 1 + 255 / decrement), 8, 0);
    MarkOutline(*mask);
    // For widths from 1 up the decrement lies between 1 and 128, so the cast loses nothing.
    SpreadRamp(*mask, static_cast<uint8_t>(decrement));
    return NormalizeMaskChannel(mask);
  }

  // An even width has its middle on both sides of the outline.
  void MarkOutline(TPixelBuffer& mask) const {
    const auto part = BeginProgressPart(0.5);
    // The usual level is half selected. When IsSelectionEmpty holds although the rectangle is not
    // empty, level 1 still finds an outline, and an even width then takes 0 as its lower level.
    const uint8_t level = Document().Selection().IsSelectionEmpty() ? 1 : 128;
    rows::Contours contours;
    contours.upperLevel = level;
    if (width_ % 2 == 0) contours.lowerLevel = level - 1;
    const PixelBufferRef source = SelectionOverImage(Document());
    // With 0 given for what lies beyond the image, a selection that touches the edge gets an
    // outline there too.
    RunContourFilter({*source, 0}, mask, SelectionGrownBy(Document(), 1), contours);
  }

  int width_;
};

}  // namespace

void SpreadRamp(TPixelBuffer& mask, uint8_t decrement) {
  constexpr int kBandThickness = 128;
  // The second pass works on the result of the first, so losses down and across add up: with a
  // decrement of 100, a 255 gives 155 one row down, and 55 one column beside that.
  for (int done = 0; const Orientation along : {Orientation::kVertical, Orientation::kHorizontal}) {
    const auto step = BeginProgressStep(done++, 2);
    ForEachPieceInParallel(BandsOf(mask, kBandThickness, along), Progress::kShown, [&](const LongRect& band) {
      // In a band of one value no sample is brighter than its neighbours, so spreading could not
      // change it.
      if (mask.GetFillValue(band)) return;
      const bool isUpright = along == Orientation::kVertical;
      // Sizes are {rows, columns}. For the horizontal pass they are exchanged and the mask is
      // loaded through a transposed view, so that its rows lie in the columns of the scratch plane
      // and one routine serves both directions.
      const LongPoint size = isUpright ? band.Size() : LongPoint{band.Width(), band.Height()};
      const ScratchPlane columns(size);
      const Plane asInMask = isUpright ? columns.Samples() : columns.Samples().Transposed();
      LoadPlaneFromPixelBuffer(mask, band, asInMask);
      rows::SpreadRampAlongColumns(columns.Samples(), size, decrement);
      StorePlaneInPixelBuffer(mask, band, asInMask);
    });
  }
}

std::unique_ptr<TImageCommand> NewFeatherSelectionCommand(TImageView& view, int radius) {
  return NewModifyCommand(kCmdFeatherSelection, view, {FeatherMask, radius, BlurReach({radius * kFixedOne})});
}

std::unique_ptr<TImageCommand> NewSmoothSelectionCommand(TImageView& view, int radius) {
  // The margin stays 0, which keeps the result within the rectangle of the old selection.
  return NewModifyCommand(kCmdSmoothSelection, view, {SmoothMask, radius});
}

std::unique_ptr<TImageCommand> NewExpandSelectionCommand(TImageView& view, int amount) {
  return NewModifyCommand(kCmdExpandSelection, view, {ExpandMask, amount, amount});
}

std::unique_ptr<TImageCommand> NewContractSelectionCommand(TImageView& view, int amount) {
  return NewModifyCommand(kCmdContractSelection, view, {ContractMask, amount});
}

std::unique_ptr<TImageCommand> NewBorderSelectionCommand(TImageView& view, int width) {
  return std::make_unique<TBorderSelectionCommand>(view, width);
}
