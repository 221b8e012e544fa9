#include "commands/preview/filter_preview.h"

#include <chrono>
#include <thread>
#include <utility>

#include "commands/preview/filter_command.h"
#include "document/image/image_document.h"
#include "document/image/reduced_copy.h"
#include "document/view/image_view.h"
#include "foundation/coordinates.h"

namespace {

using DraftClock = std::chrono::steady_clock;
// Doubling the coarseness leaves a quarter of the pixels. A draft of 32 ms then takes about 8,
// which is still above the quick limit, so the two do not alternate.
constexpr std::chrono::milliseconds kSlowDraft(30);
constexpr std::chrono::milliseconds kQuickDraft(5);
constexpr std::chrono::milliseconds kRefiningTurn(15);
constexpr int kCoarsestDraft = 4;

}  // namespace

class FilterPreview::StandIn : public TImageStandIn {
public:
  StandIn(TImageView& view, FilterPreview& preview) : TImageStandIn(view), preview_(preview) {}

  std::vector<ImagePart> PartsFor(const LongRect& imageRect, int reduction) override {
    return preview_.PartsFor(*View(), imageRect, reduction);
  }
  ImageDataRef OutcomeIn(const LongRect& imageRect) override {
    if (!preview_.shown_ || !preview_.values_) return nullptr;
    for (const LongRect& made : preview_.Full().Make(imageRect).Rects()) preview_.Redraw(made);
    return preview_.full_.image;
  }
  using TImageStandIn::View;

private:
  FilterPreview& preview_;
};

void FilterPreview::Stage::Begin(FilterTarget target, Effect effect) {
  run = std::make_unique<FilterRun>(std::move(target), std::move(effect));
  // The run's channels go in while they are still to be filled; what Make writes later appears in
  // the image through them.
  if (const FloatingImageRef& floating = image->Floating().image) {
    FloatingImageRef filtered = WithChannels(*floating, run->Result());
    image->SwapFloating(filtered, Progress::kSilent);
  } else {
    ChannelSet filtered = run->Result();
    image->ExchangeNonEmptyChannels(filtered);
  }
}

Region FilterPreview::Stage::Make(const LongRect& rect, size_t mostPieces) {
  const Region made = run->Make(rect, Progress::kSilent, mostPieces);
  for (const LongRect& piece : (made & image->Bounds()).Rects()) {
    if (image->Floating().image) image->CompositeFloating(piece);
    image->InvalidateCompositeRect(piece);
  }
  return made;
}

FilterPreview::FilterPreview(TImageView& view, const Filter& filter)
    : document_(view.Document()),
      filter_(filter),
      target_(FilterTarget::Of(document_, view.TargetChannels(), filter.moves)),
      full_{document_.ImageData()->Clone()} {
  FloatingState floating = document_.ImageData()->Floating();
  // The stage composites for itself, and must not share with the document what lies under the
  // floating pixels.
  floating.under = floating.under.Clone();
  full_.image->ExchangeFloating(floating);
  AddView(view);
}

FilterPreview::~FilterPreview() {
  ReturnFreedMemory();
  Redraw(target_.area);
}

void FilterPreview::AddView(TImageView& view) {
  standIns_.push_back(std::make_unique<StandIn>(view, *this));
}

void FilterPreview::SetValues(const Values& values) {
  if (std::exchange(values_, values) == values) return;
  full_.run.reset();
  refined_ = {};
  draft_.run.reset();
  Redraw(target_.area);
}

void FilterPreview::SetShown(bool shown) {
  if (std::exchange(shown_, shown) != shown) Redraw(target_.area);
}

ListItem FilterPreview::Note() {
  return Full().run->Note();
}

std::unique_ptr<FilterRun> FilterPreview::TakeRun() {
  // Without values PartsFor and Refine return at once, so neither asks for the run that is gone.
  values_.reset();
  return std::move(full_.run);
}

void FilterPreview::Redraw(const LongRect& rect) const {
  for (const auto& standIn : standIns_) {
    if (standIn->View()) standIn->View()->InvalidateImageRect(rect);
  }
}

FilterPreview::Stage& FilterPreview::Full() {
  if (!full_.run) full_.Begin(target_, filter_.plan(values_.value(), FullScene()));
  return full_;
}

std::vector<ImagePart> FilterPreview::PartsFor(const TImageView& view, const LongRect& rect, int reduction) {
  if (!shown_ || !values_ || !rect.Overlaps(target_.area)) return {};
  const auto finished = [&] {
    return ImagePart{full_.image, 1, full_.run->Done() | (Region(target_.canvas) - target_.area)};
  };
  if (full_.run && (Region(rect.Intersect(target_.area)) - full_.run->Done()).IsEmpty()) return {finished()};

  // Only a first drawing tells how long the filter takes; one that reuses pixels would seem quick.
  const bool isNew = !draft_.run && (!full_.run || full_.run->Done().IsEmpty());
  const auto start = DraftClock::now();
  std::vector<ImagePart> parts;
  if (view.Role() == ViewRole::kPreview) {
    Full().Make(rect);
    return {finished()};
  } else if (reduction * coarseness_ == 1) {
    Full().Make(rect);
    parts = {finished()};
  } else {
    const LongRect seen = view.VisibleImageRect().Union(rect);
    // A draft at 4 also serves a view that asks for 2, as 4 is a multiple of it; one at 2 does not
    // serve 4.
    if (!draft_.run || draftReduction_ % reduction != 0 || !draftRect_.ContainsRect(seen)) {
      MakeDraft(seen, reduction * coarseness_);
    }
    if (full_.run) parts.push_back({full_.image, 1, full_.run->Done()});
    parts.push_back({draft_.image, draftReduction_, draftRect_});
  }

  const auto taken = DraftClock::now() - start;
  if (taken > kSlowDraft && coarseness_ < kCoarsestDraft && hasDrafted_) coarseness_ *= 2;
  if (taken < kQuickDraft && coarseness_ > 1 && isNew) coarseness_ /= 2;
  // The first has also reduced the photo.
  hasDrafted_ = true;
  return parts;
}

void FilterPreview::MakeDraft(const LongRect& seen, int reduction) {
  if (reduction != draftReduction_ || !draftRect_.ContainsRect(seen)) {
    // Two reduced pixels to spare on each side; at a reduction of 4 that is 8 in the image.
    draftRect_ = ZoomLongRect(ReducedRect(seen, reduction).InsetByPoint({-2, -2}), reduction)
                     .Intersect(target_.canvas);
    draft_.image = MakeReducedCopy(*document_.ImageData(), draftRect_, {reduction});
    draftSourceRect_ = {};
    draftReduction_ = reduction;
    hasDrafted_ = false;
  }
  const LongRect shown = draft_.image->Bounds();
  Effect effect = filter_.plan(*values_, target_.SceneAt(reduction, sample_));
  // Together with the shown pixels, as the effect may read from elsewhere than it writes.
  const LongRect needed =
      ZoomLongRect(effect.sourceFor(shown).Union(shown), reduction).Intersect(target_.canvas);
  // A smaller reach is served by the source that is there; only a larger one reads again.
  if (!draftSourceRect_.ContainsRect(needed)) {
    draftSource_ = target_.Reduced(reduction, needed);
    draftSourceRect_ = needed;
  }
  FilterTarget source = draftSource_;
  // Only the shown part is made; the margin of the source is just read.
  source.area = IntersectLongRects(source.area, shown);
  draft_.Begin(std::move(source), std::move(effect));
  draft_.Make(shown);
}

bool FilterPreview::Refine() {
  const TImageView* view = standIns_.front()->View();
  if (!shown_ || !values_ || !view) return false;
  const auto end = DraftClock::now() + kRefiningTurn;
  do {
    // At most as many pieces as there are cores, so that the clock is looked at often.
    Full().Make(view->VisibleImageRect(), std::max(std::thread::hardware_concurrency(), 1u));
    // Also what the piece at actual size has made, where the view still has the draft.
    const Region fresh = full_.run->Done() - refined_;
    if (fresh.IsEmpty()) return false;
    for (const LongRect& rect : fresh.Rects()) Redraw(rect);
    refined_ |= fresh;
  } while (DraftClock::now() < end);
  // The turn is over, though more may be left to make.
  return true;
}
