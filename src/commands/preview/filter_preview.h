#pragma once

#include <memory>
#include <vector>

#include "commands/preview/filter_run.h"
#include "document/view/stand_in.h"

// Shows in views what a filter would do, and leaves the document alone. A paint makes a draft from a reduced
// copy, for the newest values only; Refine replaces it, piece by piece, with the real thing.
class FilterPreview {
public:
  FilterPreview(TImageView& view, const Filter& filter);
  ~FilterPreview();

  // One more view of the same document.
  void AddView(TImageView& view);
  Scene FullScene() { return target_.SceneAt(1, sample_); }

  // It shows nothing before the first.
  void SetValues(const Values& values);
  void SetShown(bool shown);
  // What the effect has to say about these values.
  ListItem Note();

  // A short turn of work. Answers whether more of what is seen is left.
  bool Refine();
  // The work at full size so far, if any. The preview is over.
  std::unique_ptr<FilterRun> TakeRun();

private:
  class StandIn;

  // An image that shows a run as far as that has come.
  struct Stage {
    ImageDataRef image;
    std::unique_ptr<FilterRun> run = nullptr;

    void Begin(FilterTarget target, Effect effect);
    Region Make(const LongRect& rect, size_t mostPieces = SIZE_MAX);
  };

  std::vector<ImagePart> PartsFor(const TImageView& view, const LongRect& rect, int reduction);
  Stage& Full();
  void MakeDraft(const LongRect& seen, int reduction);
  void Redraw(const LongRect& rect) const;

  TImageDocument& document_;
  const Filter& filter_;
  FilterTarget target_;
  std::optional<SceneSample> sample_;
  std::optional<Values> values_;
  bool shown_ = true;
  std::vector<std::unique_ptr<StandIn>> standIns_;

  Stage full_;
  Region refined_;  // what was redrawn since it has been made
  Stage draft_;
  int draftReduction_ = 0;
  LongRect draftRect_;  // this and the next count pixels at full size
  LongRect draftSourceRect_;
  FilterTarget draftSource_;
  int coarseness_ = 1;  // how much smaller than the view the next draft is, so that it keeps up with the hand
  bool hasDrafted_ = false;
};
