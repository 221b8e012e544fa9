/*
 * Makes the commands that fill and stroke. Each derives from TPixelEditCommand and differs in
 * BuildSource, which returns the new channels for a rectangle and sometimes a mask of the area
 * they apply to. Colours, the pattern and earlier images are fetched when the command is
 * constructed, so changing the paint colours later does not alter it. The stroke is a colour fill
 * whose mask is a ring, worked out when the source is built.
 */
#include "commands/fill/fill_commands.h"

#include <utility>

#include "codes/commands/fill.h"
#include "commands/fill/earlier_images.h"
#include "commands/fill/pattern.h"
#include "commands/selection/rows/mask_rows.h"
#include "commands/selection/selection_masks.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/view_colors.h"
#include "foundation/progress/progress.h"
#include "pixels/neighbourhood/mask_filters.h"

namespace {

// Turns a grey from 0 to 255 into what the channel stores. A bitmap holds black as 255 and white
// as 0. Lab puts the shade in the lightness and 128, the neutral value, in the other two, so black
// is 0, 128, 128. An indexed image gets the number of the nearest colour in its table.
uint8_t ValueOfShade(const TImageDocument& document, int slot, uint8_t shade) {
  if (document.IsExtraChannel(slot)) return shade;
  switch (document.Mode()) {
    case ImageMode::kBitmap: return shade < 128 ? 255 : 0;
    case ImageMode::kIndexed:
      return NearestColorIndex(document.Properties().colorTable, {shade, shade, shade});
    case ImageMode::kLab: return slot == 0 ? shade : 128;
    default: return shade;
  }
}

// The default serves kPattern as well as kForeground: a pattern fill comes here when there is no
// pattern.
uint8_t FillValue(const TImageView& view, int slot, FillKind kind) {
  switch (kind) {
    case FillKind::kBackground: return BackgroundValue(view, slot);
    case FillKind::kBlack: return ValueOfShade(view.Document(), slot, 0);
    case FillKind::kGray: return ValueOfShade(view.Document(), slot, 128);
    case FillKind::kWhite: return ValueOfShade(view.Document(), slot, 255);
    default: return ForegroundValue(view, slot);
  }
}

class TColorFillCommand : public TPixelEditCommand {
public:
  TColorFillCommand(CommandNumber number, TImageView& view, const ToolBlendState& blend, FillKind kind,
                    MaskSourceRef reach)
      : TPixelEditCommand(number, view, blend, std::move(reach)) {
    // Slots outside the targets stay 0 and are not read, as BuildSource goes through the same
    // targets.
    for (const int slot : SlotsInMask(Targets())) values_[slot] = FillValue(view, slot, kind);
  }

protected:
  EditSource BuildSource(const LongRect& rect) override {
    EditSource source;
    for (const int slot : SlotsInMask(Targets())) {
      source.channels[slot] = NewConstantPixelBuffer(rect, Document().Depth(), values_[slot]);
    }
    return source;
  }

private:
  std::array<uint8_t, kChannelSlots> values_ = {};
};

class TPatternFillCommand : public TPixelEditCommand {
public:
  using TPixelEditCommand::TPixelEditCommand;

private:
  EditSource BuildSource(const LongRect& rect) override {
    return pattern_.FillChannels(Document(), Targets(), rect);
  }

  // A copy, so another pattern can become current while this command lives. There must be a
  // current pattern at construction; NewFillCommand tests that first.
  TPatternRecord pattern_ = *CurrentPattern();
};

// From the saved version or the snapshot.
class TSavedFillCommand : public TPixelEditCommand {
public:
  TSavedFillCommand(CommandNumber number, TImageView& view, const ToolBlendState& blend, EditSource source,
                    MaskSourceRef reach)
      : TPixelEditCommand(number, view, blend, std::move(reach)), source_(std::move(source)) {}

private:
  // Returns the whole source whatever rectangle is asked for; it keeps the place it had in the
  // earlier image.
  EditSource BuildSource(const LongRect&) override { return source_; }

  EditSource source_;
};

// The saved version may have to be read from its file here, and can fail, before there is a
// command at all. Without a snapshot the source is empty.
EditSource EarlierImage(const TImageView& view, FillKind kind) {
  if (kind == FillKind::kSavedVersion) return {SavedChannels(view)};
  const std::optional<ImageSnapshot>& snapshot = view.Document().ImageData()->snapshot;
  return snapshot ? EditSource{snapshot->channels, snapshot->mask} : EditSource{};
}

class TStrokeSelectionCommand : public TColorFillCommand {
public:
  // Splits the width into a part outside the edge and a part inside. Centred, a width of 5 gives 5
  // / 2 = 2 outside and 5 - 2 = 3 inside. inner_ is computed from outer_, so outer_ must stay
  // declared first.
  TStrokeSelectionCommand(TImageView& view, int width, StrokeLocation location, const ToolBlendState& blend)
      : TColorFillCommand(kCmdStroke, view, blend, FillKind::kForeground, nullptr),
        outer_(location == StrokeLocation::kOutside  ? width
               : location == StrokeLocation::kCentre ? width / 2
                                                     : 0),
        inner_(width - outer_) {
    // The selection gives the shape of the line but must not clip it, or the part outside would be
    // lost.
    IgnoreSelection();
  }

private:
  EditSource BuildSource(const LongRect& rect) override {
    // A layer without a selection is outlined by its transparency. If it has none either, there is
    // no edge to follow and the command ends without a message.
    const PixelBufferRef shape = Document().Selection().HasSelection()
                                     ? ClippedSelectionMask(Document())
                                     : NormalizeMaskChannel(Document().GetChannelRef(kTransparencySlot));
    if (!shape) RaiseFailure(kErrSilent);

    // Negative insets enlarge the bounds, making room for the outer part of the line.
    const LongRect outside = IntersectLongRects(shape->Bounds().InsetByPoint({-outer_, -outer_}), rect);
    EditSource source = TColorFillCommand::BuildSource(outside);
    // The ring is the grown shape less the shrunken one. For a centred width of 5 and a shape from
    // 20 to 60, the first spans 18 to 62 and the second 23 to 57, which leaves 5 pixels on each
    // side.
    source.areaMask = Filtered(*shape, outside, outer_, Extreme::kMaximum);
    const PixelBufferRef hole = Filtered(*shape, shape->Bounds(), inner_, Extreme::kMinimum);
    ChangeMaskBy(*source.areaMask, *hole, rows::LimitToInverse);
    return source;
  }

  static PixelBufferRef Filtered(const TPixelBuffer& shape, const LongRect& rect, int radius,
                                 Extreme extreme) {
    const auto part = BeginProgressPart(0.5);
    // Must be a copy even with nothing to filter: the caller changes the grown mask in place, and
    // the shape may share its pixels with the document. The copy has the shape's bounds, not the
    // rectangle given.
    if (radius == 0) return shape.Clone();
    PixelBufferRef result = NewPixelBuffer(rect);
    RunNeighbourhoodFilter({shape, 0}, *result, rect, MaxMinKernel(radius, extreme));
    return result;
  }

  int outer_;
  int inner_;
};

// One common channel is enough. With a selection, the rectangles must overlap, since a fill would
// otherwise find nothing to put there.
bool HasSnapshotFor(const TImageView& view) {
  const TImageDocument& document = view.Document();
  const std::optional<ImageSnapshot>& snapshot = document.ImageData()->snapshot;
  if (!snapshot || (snapshot->channels.PresenceMask() & view.TargetChannels()) == 0) return false;
  const TSelection& selection = document.Selection();
  return !selection.HasSelection() || snapshot->rect.Overlaps(selection.GetSelectionMask().rect);
}

}  // namespace

bool IsFillKindAvailable(const TImageView& view, FillKind kind) {
  switch (kind) {
    case FillKind::kSavedVersion: return !view.Document().GetFileHandler().Origin().empty();
    case FillKind::kSnapshot: return HasSnapshotFor(view);
    // A bitmap has no grey: the shade 128 would come out as 0, the same as white.
    case FillKind::kGray: return view.Document().Mode() != ImageMode::kBitmap;
    default: return true;
  }
}

// A pattern fill without a pattern passes the first test by and becomes a colour fill. What
// reaches the end is the saved version or the snapshot.
std::unique_ptr<TImageCommand> NewFillCommand(CommandNumber number, TImageView& view, ToolBlendState blend,
                                              FillKind kind, MaskSourceRef reach) {
  if (kind == FillKind::kPattern && CurrentPattern()) {
    return std::make_unique<TPatternFillCommand>(number, view, blend, std::move(reach));
  }
  if (kind != FillKind::kSavedVersion && kind != FillKind::kSnapshot) {
    return std::make_unique<TColorFillCommand>(number, view, blend, kind, std::move(reach));
  }
  // What was transparent then becomes so again.
  if (blend.mode == BlendMode::kNormal && !blend.preserveTransparency) blend.mode = BlendMode::kRevert;
  return std::make_unique<TSavedFillCommand>(number, view, blend, EarlierImage(view, kind), std::move(reach));
}

// Posts the command as an event instead of doing it on the spot.
void FillSelectionWithForeground(TImageView& view) {
  PostEvent(NewFillCommand(kCmdFill, view, {}, FillKind::kForeground));
}

std::unique_ptr<TImageCommand> NewStrokeSelectionCommand(TImageView& view, int width, StrokeLocation location,
                                                         const ToolBlendState& blend) {
  return std::make_unique<TStrokeSelectionCommand>(view, width, location, blend);
}
