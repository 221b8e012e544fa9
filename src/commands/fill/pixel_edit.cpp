/*
 * Carries out an edit that lays a source on the target channels or on the floating image. Prepare
 * settles what floats, Do copies the pixels concerned, Paint composites onto that copy, and
 * Exchange swaps it with the document's state. Undo and redo are the same exchange, so rect_ and
 * the kept pixels must stay as Do left them.
 */
#include "commands/fill/pixel_edit.h"

#include <utility>

#include "commands/base/alternate_swap.h"
#include "commands/selection/deposit_floating.h"
#include "commands/selection/selection_masks.h"
#include "compositing/compositor.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "foundation/progress/progress.h"

namespace {

// Painting goes to a copy, so a failure here comes before Do has exchanged any pixels.
void CutOrCancel(LongRect& rect, const LongRect& limit) {
  rect = IntersectLongRects(rect, limit);
  if (rect.IsEmpty()) RaiseFailure(kErrSilent);
}

}  // namespace

TPixelEditCommand::TPixelEditCommand(CommandNumber number, TImageView& view, const ToolBlendState& blend,
                                     MaskSourceRef reach)
    : TImageCommand(number, view), targets_(view.TargetChannels()), blend_(blend), reach_(std::move(reach)) {}

void TPixelEditCommand::Prepare() {
  ChainCommand(NewDropAlternateCommandFor(Document(), targets_));
  // What floats may stay only if it has all the targets and the edit heeds the selection. Do
  // relies on this and paints on whatever still floats.
  if (!heedsSelection_ || !Document().Selection().FloatingHasAllChannels(targets_)) {
    ChainCommand(NewLayerCommand(Document(), OffCanvas::kDiscard));
  }
}

void TPixelEditCommand::Do() {
  const TProgressTask task(Number());
  const TSelection& selection = Document().Selection();
  otherFloating_ = selection.HasFloatingImage() ? selection.GetFloatingImage()->Clone() : nullptr;
  if (otherFloating_) {
    // Narrows a list of shared buffers, so Paint still reaches the pixels of the clone.
    ChannelSet destination = otherFloating_->channels;
    destination.KeepMasked(targets_);
    Paint(destination, nullptr);
  } else {
    // Paint can then also alter the transparency, which must be copied and exchanged with the
    // colours.
    const bool changesShape = !blend_.preserveTransparency && BlendModeUsesPaintColor(blend_.mode) &&
                              Document().ImageData()->TargetTransparencyForMask(targets_);
    otherPixels_ = Document().GetChannels();
    // Masking comes before cloning, so that just the channels concerned are copied.
    otherPixels_.KeepMasked(targets_ | (changesShape ? ChannelMaskBit(kTransparencySlot) : 0));
    otherPixels_ = otherPixels_.Clone();
    Paint(otherPixels_, heedsSelection_ ? selection.Mask() : nullptr);
  }
  Exchange();
}

void TPixelEditCommand::Paint(ChannelSet destination, const PixelBufferRef& selection) {
  rect_ = destination.Bounds();
  CutOrCancel(rect_, selection ? selection->Bounds() : rect_);
  // The area is cut before BuildSource, which then makes no more pixels than needed.
  if (reach_) CutOrCancel(rect_, reach_->GetSourceBounds());

  EditSource source;
  PixelBufferRef reach;
  {
    const auto part = BeginProgressPart(0.4);
    source = BuildSource(rect_);
  }
  source.channels.KeepMasked(targets_ | ChannelMaskBit(kTransparencySlot));
  // A source with nothing but transparency has no colour to lay on.
  if ((source.channels.PresenceMask() & targets_) == 0) RaiseFailure(kErrSilent);
  CutOrCancel(rect_, source.channels.Bounds());
  if (reach_) {
    const auto part = BeginProgressPart(0.5);
    reach = RenderMaskSource(*reach_, rect_);
  }

  CompositeOptions options;
  options.opacity = blend_.opacity;
  options.progress = Progress::kShown;
  for (const TPixelBuffer* mask : {reach.Get(), selection.Get(), source.areaMask.Get()}) {
    if (!mask) continue;
    // Each mask cuts the area to its non-zero part, so masks that do not overlap cancel the edit.
    CutOrCancel(rect_, mask->GetContentBoundsInRect(rect_, 0));
    options.masks.push_back({mask});
  }
  CompositeRect(source.channels, destination, rect_, {blend_.mode, Document().Mode()}, options);
}

bool TPixelEditCommand::HasOwnEffect() const {
  if (!otherFloating_) return !Document().GetChannels().HasSamePixels(otherPixels_, rect_);
  const ChannelSet& floating = Document().Selection().GetFloatingImage()->channels;
  return !floating.HasSamePixels(otherFloating_->channels, rect_);
}

void TPixelEditCommand::Exchange() {
  if (otherFloating_) return Document().Selection().SwapFloating(otherFloating_);
  Document().GetChannels().ExchangePixels(otherPixels_, rect_);
  Document().InvalidateRect(otherPixels_.PresenceMask(), rect_);
}
