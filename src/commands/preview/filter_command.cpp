/*
 * Runs a filter as a command that can be undone. Prepare makes all pixels in channels of their
 * own, or finishes those that a preview began, and Do exchanges them with the floating image or
 * the image's channels. The exchange leaves the former pixels in the command, so that running Do
 * again takes the filter back.
 */
#include "commands/preview/filter_command.h"

#include <utility>

#include "commands/base/alternate_swap.h"
#include "core/scope_guard.h"
#include "document/image/image_document.h"
#include "document/view/image_view.h"
#include "document/view/view_menu_state.h"
#include "foundation/progress/progress.h"

bool CanRunFilter(const Filter& filter, const ViewMenuState& state) {
  if (filter.needsColor && (state.mode != ImageMode::kRGB || !state.targetsComposite)) return false;
  const TSelection& selection = state.document.Selection();
  // Without a selection the whole image counts; a selection must have something left after
  // clipping.
  const bool hasPixels = selection.HasFloatingImage()
                             ? state.floatingHasAllTargets
                             : !state.hasSelection || !selection.GetClippedSelection().rect.IsEmpty();
  return hasPixels && state.canEditTarget && state.canBlend && state.depth == 8;
}

FloatingImageRef WithChannels(const TFloatingImage& floating, const ChannelSet& result) {
  FloatingImageRef changed = floating.Clone();
  for (const int slot : SlotsInMask(result.PresenceMask())) changed->channels[slot] = result[slot];
  return changed;
}

TFilterCommand::TFilterCommand(TImageView& view, const Filter& filter, Values values,
                               std::unique_ptr<FilterRun> begun)
    : TImageCommand(filter.command, view),
      filter_(filter),
      values_(std::move(values)),
      edited_(view.TargetChannels()),
      run_(std::move(begun)) {}

void TFilterCommand::Prepare() {
  const TProgressTask task(filter_.command);
  const ScopeExit tidy(ReturnFreedMemory);
  // A run from the preview keeps the pieces it has done, and Finish makes the rest.
  if (!run_) {
    const FilterTarget target = FilterTarget::Of(Document(), edited_, filter_.moves);
    std::optional<SceneSample> sample;
    run_ = std::make_unique<FilterRun>(target, filter_.plan(values_, target.SceneAt(1, sample)));
  }
  run_->Finish();

  area_ = run_->Area();
  if (const FloatingImageRef& floating = Document().Selection().GetFloatingImage()) {
    otherFloating_ = WithChannels(*floating, run_->Result());
  } else {
    otherChannels_ = run_->Result();
    ChainCommand(NewDropAlternateCommandFor(Document(), edited_));
  }
  // Let go before `tidy` returns the memory.
  run_.reset();
}

void TFilterCommand::Do() {
  if (otherFloating_) return Document().Selection().SwapFloating(otherFloating_);
  Document().ImageData()->ExchangeNonEmptyChannels(otherChannels_);
  Document().InvalidateRect(otherChannels_.PresenceMask(), area_);
}

bool TFilterCommand::HasOwnEffect() const {
  const ChannelSet& others = otherFloating_ ? otherFloating_->channels : otherChannels_;
  const TSelection& selection = Document().Selection();
  const ChannelSet present =
      otherFloating_ ? selection.GetFloatingImage()->channels : Document().GetChannels();
  // The answer is the same on either side of the exchange, since the two sets only trade places.
  return !present.HasSamePixels(others, area_);
}
