/*
 * Cleans the colours at the edge of a floating image or a layer, in two ways that share one base
 * command. The base picks the pixels and their coverage, lets the derived class change a copy
 * through Clean, and then swaps the copy into the document. Undo and Redo repeat that swap. The
 * end of the code puts both commands on the menu, under one shared condition.
 */
#include "commands/layers/matting.h"

#include <algorithm>
#include <vector>

#include "codes/commands/layers.h"
#include "commands/base/alternate_swap.h"
#include "commands/layers/transparency.h"
#include "commands/selection/modify_selection.h"
#include "commands/selection/selection_menu.h"
#include "core/failure.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/photo_commands.h"
#include "foundation/progress/progress.h"
#include "framework/dialogs/form.h"
#include "pixels/flat_buffer.h"
#include "pixels/tile_iterator.h"

namespace {

// Until the swap at the end of Do, the work is done on clones, so a failure in Clean leaves the
// document's pixels as they were.
class TEdgeCommand : public TImageCommand {
protected:
  TEdgeCommand(CommandNumber number, TImageView& view)
      : TImageCommand(number, view), targets_(view.TargetChannels()) {}

  // Changes the channels in place. The coverage lies within their bounds.
  virtual void Clean(const ChannelSet& channels, const TPixelBuffer& coverage) = 0;

  bool WorksOnFloating() const { return Document().Selection().FloatingHasAllChannels(targets_); }

private:
  // The layer's channels are exchanged later, so their alternate is dropped first; the floating
  // image does not need this.
  void Prepare() override {
    if (!WorksOnFloating()) ChainCommand(NewDropAlternateCommandFor(Document(), targets_));
  }

  void Do() override {
    const TProgressTask task(Number());
    WorksOnFloating() ? CleanFloating() : CleanLayer();
    // Undo is a plain swap, so here it puts the cleaned copy in place and keeps the old pixels for
    // later.
    Undo();
  }

  void CleanFloating() {
    const SelectedArea area = Document().Selection().GetSelectionMask();
    if (area.rect.IsEmpty()) RaiseFailure(kErrNothingToSpread);
    otherFloating_ = Document().Selection().GetFloatingImage()->Clone();
    // The set is narrowed to the targets, but its buffers are still those of the clone. That is
    // how Clean's changes reach otherFloating_.
    ChannelSet channels = otherFloating_->channels;
    channels.KeepMasked(targets_);
    Clean(channels,
          *(area.mask ? area.mask->CloneRect(area.rect) : NewConstantPixelBuffer(area.rect, 8, 255)));
  }

  void CleanLayer() {
    const TImageData& image = *Document().ImageData();
    if (!image.TargetHasTransparency() || image.Floating().image) RaiseFailure(kErrNothingToSpread);
    otherChannels_ = image.GetChannels().Clone();
    // Only these channels are cloned and later exchanged. The coverage comes from the image's own
    // transparency.
    otherChannels_.KeepMasked(targets_ & image.LayerChannelMask());
    Clean(otherChannels_, *image.GetChannelRef(kTransparencySlot));
  }

  void Undo() override {
    // A filled otherFloating_ tells which of the two was cleaned, so the choice made in Do also
    // holds for later swaps.
    if (otherFloating_) return Document().Selection().SwapFloating(otherFloating_);
    Document().ImageData()->ExchangeNonEmptyChannels(otherChannels_);
    Document().InvalidateAll(targets_);
  }
  void Redo() override { Undo(); }

  ChannelMask targets_;
  FloatingImageRef otherFloating_;
  ChannelSet otherChannels_;
};

// 255 where the coverage is at least `threshold` for more than `width` steps down and across, else 0.
PixelBufferRef BuildFringeMask(const TPixelBuffer& coverage, int threshold, int width) {
  // With a rim, since what lies beyond the edge is outside.
  const PixelBufferRef mask = NewConstantPixelBuffer(coverage.Bounds().InsetByPoint({-1, -1}), 8, 0);
  coverage.CopyAllTo(*mask);
  MapTable isOutside{};
  // Values below the threshold become 255 and the others 0. With 128, a pixel less than half
  // covered counts as outside; with 1, only an uncovered one does.
  std::fill_n(isOutside.begin(), threshold, 255);
  mask->MapThroughTable(isOutside);
  SpreadRamp(*mask, 1);
  MapTable isDeepInside{};
  // The ramp falls by 1 a step from 255 outside. With a width of 2, values 0 to 252 become 255 and
  // 253 to 255 become 0, so the first two steps inward are left out.
  std::fill_n(isDeepInside.begin(), 255 - width, 255);
  mask->MapThroughTable(isDeepInside);
  return mask->CloneRect(coverage.Bounds());
}

class TDefringeCommand : public TEdgeCommand {
public:
  TDefringeCommand(TImageView& view, int width) : TEdgeCommand(kCmdDefringe, view), width_(width) {}

private:
  void Clean(const ChannelSet& channels, const TPixelBuffer& coverage) override {
    // Such a floating image gets the threshold 1, so that even its weakest coverage counts as
    // inside.
    const bool isFaint = WorksOnFloating() && Document().Selection().IsSelectionEmpty();
    PixelBufferRef deepInside;
    {
      const auto part = BeginProgressPart(0.2);
      deepInside = BuildFringeMask(coverage, isFaint ? 1 : 128, width_);
    }
    if (!SpreadColors(*deepInside, channels)) RaiseFailure(kErrNothingToSpread);
  }

  int width_;
};

CommandNumber NumberForMatte(rows::Matte matte) {
  using enum rows::Matte;
  return matte == kBlack ? kCmdRemoveBlackMatte : matte == kGray ? kCmdRemoveGrayMatte : kCmdRemoveWhiteMatte;
}

class TRemoveMatteCommand : public TEdgeCommand {
public:
  TRemoveMatteCommand(TImageView& view, rows::Matte matte)
      : TEdgeCommand(NumberForMatte(matte), view), matte_(matte) {}

private:
  void Clean(const ChannelSet& channels, const TPixelBuffer& coverage) override {
    const std::vector<int> slots = SlotsInMask(channels.PresenceMask());
    const TTileIterator tiles(coverage, coverage.GetContentBounds(0));
    ForEachPieceInParallel(tiles, Progress::kShown, [&](const LongRect& tile) {
      // Tiles that are wholly empty or wholly covered have no partly transparent pixels to clean.
      if (const auto value = coverage.GetFillValue(tile); value == 0 || value == 255) return;
      // Pieces run in parallel, so each has its own buffers and writes only to its own tile.
      TFlatPixelBuffer alpha(tile);
      TFlatPixelBuffer colors(tile);
      TFlatPixelBuffer cleaned(tile);
      alpha.LoadFrom(coverage);
      for (const int slot : slots) {
        colors.LoadFrom(*channels[slot]);
        rows::RemoveMatte(MatteIn(slot), colors.Pixels(), alpha.Pixels(), cleaned.Pixels(), tile.Size());
        cleaned.StoreInto(*channels[slot]);
      }
    });
  }

  // Black, grey and white have no hue.
  rows::Matte MatteIn(int slot) const {
    // In these two slots the neutral value lies in the middle, so a black or white matte counts as
    // grey there. Slot 0 keeps the chosen matte.
    const bool isChroma = Document().Mode() == ImageMode::kLab && (slot == 1 || slot == 2);
    return isChroma ? rows::Matte::kGray : matte_;
  }

  rows::Matte matte_;
};

bool CanCleanEdges(const ViewMenuState& state) {
  // Without a suitable floating image, the whole layer is cleaned, so a selection rules this case
  // out.
  const bool hasLayerEdge =
      !state.hasSelection && state.targetHasTransparency && state.targetWithinLayerColors;
  return state.depth == 8 && state.canEditTarget && (state.floatingHasAllTargets || hasLayerEdge);
}

}  // namespace

std::unique_ptr<TImageCommand> NewDefringeCommand(TImageView& view, int width) {
  return std::make_unique<TDefringeCommand>(view, width);
}

std::unique_ptr<TImageCommand> NewRemoveMatteCommand(TImageView& view, rows::Matte matte) {
  return std::make_unique<TRemoveMatteCommand>(view, matte);
}

void InstallMatting(Features& features) {
  auto& amounts = features.Shared<SelectionAmounts>();
  auto& position = features.Section<TSettingsRecord>("defL"_code);

  PhotoCommands& commands = PhotoCommandsOf(features);
  // The handler keeps references to the width and the position, so these must live as long as the
  // menu can call it.
  commands.Add(kCmdDefringe, CanCleanEdges, [&](const ViewMenuState& state) {
    Form form(kViewDefringe);
    form.Number("wide"_code, amounts.defringeWidth, {.range = {1, SelectionAmounts::kWidestDefringe}});
    form.Run(position);
    PostEvent(NewDefringeCommand(state.view, amounts.defringeWidth));
  });
  for (const rows::Matte matte : {rows::Matte::kBlack, rows::Matte::kGray, rows::Matte::kWhite}) {
    // The matte is captured by value, since the loop variable is gone when the handler runs.
    commands.Add(NumberForMatte(matte), CanCleanEdges,
                 [=](const ViewMenuState& state) { PostEvent(NewRemoveMatteCommand(state.view, matte)); });
  }
}
