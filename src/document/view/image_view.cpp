/*
 * Ties a view to its document, to the application's record of the active view, and to the features
 * that handle commands and input. The constructors connect the document's signals to handlers that
 * bring the channel choice up to date and invalidate what has changed. A changed choice takes
 * effect in SetChannelState, which also tells the listeners. Commands and keys are offered to the
 * photo commands, and DoCommand and DoEvent pass on to TView what these decline.
 */
#include "document/view/image_view.h"

#include <set>
#include <utility>

#include "document/image/image_document.h"
#include "document/image/paint_colors.h"
#include "document/shapes/draw_words.h"
#include "document/view/image_painter.h"
#include "document/view/image_window.h"
#include "document/view/photo_commands.h"
#include "document/view/selection_edges.h"
#include "document/view/view_hooks.h"
#include "framework/application/application_base.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/input_routing.h"
#include "framework/windows/window_list.h"
#include "shell/preferences_record.h"

namespace {

void ChoosePaintColorsFor(const TImageView* view) {
  PaintColors().SetEditsExtraChannel(
      view && view->Document().IsExtraChannel(FirstChannelInMask(view->TargetChannels())));
}

// The active view that the listeners know of. It is only compared.
struct AnnouncedView {
  const TImageView* view = nullptr;
};

bool IsAnnounced(const TImageView* view) {
  return GetFeatures().Shared<AnnouncedView>().view == view;
}

// The record changes before the signal goes out, so a listener that leads back here with the same
// view finds nothing to do, and the paint colours already suit the new view.
void AnnounceActiveView(TImageView* view) {
  if (IsAnnounced(view)) return;
  GetFeatures().Shared<AnnouncedView>().view = view;
  ChoosePaintColorsFor(view);
  GetImageViewSignals().activeViewChanged.Emit();
}

}  // namespace

TImageView::TImageView(TImageDocument& document, TImageWindow& window)
    : TImageView(document, ViewRole::kWindow, &window) {}

TImageView::TImageView(TImageDocument& document, ViewRole role) : TImageView(document, role, nullptr) {
  if (role == ViewRole::kWindow) FailProgramError();
  AdjustFrame();
}

// `quickMask_` is taken from `channels_`, so `channels_` must stay declared before it. In a view
// made while the quick mask is on, `targetBeforeQuickMask_` stays 0.
TImageView::TImageView(TImageDocument& document, ViewRole role, TImageWindow* window)
    : document_(document),
      role_(role),
      imageWindow_(window),
      imageSize_(document.GetBounds().Size()),
      mode_(document.Mode()),
      channels_(NormalizeChannelState({}, ChannelChoiceOf(document))),
      quickMask_(document.HasQuickMask() ? channels_.target : 0),
      painter_(std::make_unique<ImagePainter>()),
      shownPaths_(ShownPaths(document)),
      edges_(std::make_unique<SelectionEdges>()) {
  SetIdleFrequency(kIdleAlways);
  Application().InstallIdleHandler(*this);
  ListenToDocument();
  connections_.push_back(GetPreferencesSignals().displayChanged.Connect([this] { InvalidateAll(); }));
  document_.AddView(*this);
}

TImageView::~TImageView() {
  ClearWeakRefs();
  document_.RemoveView(*this);
  // Otherwise the record would keep the address of a dead view, and a new view at the same address
  // would pass for announced.
  if (IsAnnounced(this)) AnnounceActiveView(nullptr);
}

TImageWindow& TImageView::ImageWindow() const {
  if (!imageWindow_) FailProgramError();
  return *imageWindow_;
}

void TImageView::ListenToDocument() {
  const ImageSignals& signals = document_.Signals();
  const auto listen = [&](const auto& signal, auto listener) {
    connections_.push_back(signal.Connect(listener));
  };
  listen(signals.areaChanged, [this](const AreaChange& change) {
    // A change of transparency alters the picture, though the shown channels need not name it.
    // What this view has drawn itself is not drawn again.
    const ChannelMask seen = ShownChannels() | ChannelMaskBit(kTransparencySlot);
    if (change.drawnBy != this && (change.channels & seen)) InvalidateImageRect(change.area);
  });
  listen(signals.imageReplaced, [this](const LongRect& oldBounds) { ImageReplaced(oldBounds); });
  listen(signals.channelMoved, [this](const ChannelMove& move) { FollowChannels(move); });
  listen(signals.channelInfoChanged, [this] {
    FollowChannels({});
    if (ShownChannels() & ~CompositeMaskForMode(mode_)) InvalidateAll();
  });
  listen(signals.layersChanged, [this] {
    // The choice may no longer suit the layers there are now. SetChannelState returns early when
    // it does, so the repaint is asked for separately.
    SetChannelState(channels_);
    InvalidateAll();
  });
  listen(signals.selectionChanged, [this] { SelectionChanged(); });
  listen(signals.pathsChanged, [this] { PathsChanged(); });
  listen(signals.titleChanged, [this] {
    if (imageWindow_) imageWindow_->SetTitle(document_.GetTitle());
  });
}

// In a preview, target 0b010 with 0b011 shown gives 0b010. Target 0b100 with 0b011 shown has
// nothing in common with it, so the target is displayed although it is hidden.
ChannelMask TImageView::ShownChannels() const {
  if (role_ != ViewRole::kPreview) return channels_.shown;
  const ChannelMask both = channels_.target & channels_.shown;
  return both != 0 ? both : channels_.target;
}

void TImageView::SetChannelState(const ChannelState& state) {
  const ChannelState normal = NormalizeChannelState(state, ChannelChoiceOf(document_));
  if (normal == channels_) return;
  // Compared through ShownChannels(), because in a preview a change of target alone can change the
  // picture.
  const ChannelMask shownBefore = ShownChannels();
  channels_ = normal;
  if (ShownChannels() != shownBefore) InvalidateAll();
  if (IsAnnounced(this)) ChoosePaintColorsFor(this);
  InvalidateMenuState();
  GetImageViewSignals().channelsChanged.Emit(*this);
}

// Example with three channels: the quick mask comes in at slot 3, so target 0b111 is put by and
// becomes 0b1000, which is also added to the shown ones. When the mask goes, its bit is cleared,
// the target is 0, and 0b111 returns. If another channel has been made the target meanwhile, that
// one stays.
void TImageView::FollowChannels(const ChannelMove& move) {
  ChannelState state = channels_.After(move);
  // The saved masks are moved too, or they would name the wrong channels after an insertion or a
  // removal.
  targetBeforeQuickMask_ = move.Apply(targetBeforeQuickMask_);
  const bool hadQuickMask = quickMask_ != 0;
  const ChannelMask oldQuickMask = move.Apply(quickMask_);
  quickMask_ = document_.HasQuickMask() ? ChannelMaskBit(document_.QuickMaskIndex()) : 0;

  if (quickMask_ != 0 && !hadQuickMask) {
    targetBeforeQuickMask_ = std::exchange(state.target, quickMask_);
    state.shown |= quickMask_;
  } else if (quickMask_ == 0 && hadQuickMask) {
    state.target &= ~oldQuickMask;
    state.shown &= ~oldQuickMask;
    if (state.target == 0) state.target = targetBeforeQuickMask_;
  }
  // The same slots may hold other channels now.
  if (move.from || move.to) InvalidateAll();
  SetChannelState(state);
}

void TImageView::SetActiveState(bool active) {
  TView::SetActiveState(active);
  AnnounceActiveView(ActiveImageView());
  if (WantsEdges() != edgesWanted_) UpdateEdges();
  if (!active || undrawnRegion_.IsEmpty()) return;
  drawsAgain_ = true;
  // The exchange empties the region first, so that what still cannot be drawn can be collected
  // afresh.
  Invalidate(std::exchange(undrawnRegion_, {}));
}

void TImageView::SetupViewMenus() {
  PhotoCommandsOf(GetFeatures()).SetUpMenus(CommandReach::kUnderDialogs, MenuStateOf(*this));
}

bool TImageView::DoViewCommand(CommandNumber number) {
  return PhotoCommandsOf(GetFeatures()).Offer(number, CommandReach::kUnderDialogs, MenuStateOf(*this));
}

void TImageView::DoSetupMenus() {
  TView::DoSetupMenus();
  PhotoCommandsOf(GetFeatures()).SetUpMenus(CommandReach::kNoDialog, MenuStateOf(*this));
}

void TImageView::DoCommand(CommandNumber number) {
  if (PhotoCommandsOf(GetFeatures()).Offer(number, CommandReach::kNoDialog, MenuStateOf(*this))) return;
  TView::DoCommand(number);
}

void TImageView::DoEvent(EventNumber number, TEventTarget* source, TEvent* event) {
  TInputEventRecord* input = number == kEventKeyDown ? KeyRecordOf(event) : nullptr;
  if (input && PhotoCommandsOf(GetFeatures()).OfferKey(*input->Key(), *this)) {
    input->taken = true;
  } else {
    TView::DoEvent(number, source, event);
  }
}

void TImageView::SetCursor(LongPoint point) {
  if (role_ == ViewRole::kPreview || !GetImageViewHooks().setCursor(*this, point)) TView::SetCursor(point);
}

void TImageView::DoMouseCommand(LongPoint point, const platform::MouseEvent& event) {
  if (role_ == ViewRole::kPreview) return TView::DoMouseCommand(point, event);
  GetImageViewHooks().mouseDown(*this, point, event);
}

TImageView* ActiveImageView() {
  // The cast gives null both for no window and for a document window of another kind.
  auto* window = dynamic_cast<TImageWindow*>(ActiveDocumentWindow());
  return window ? &window->ImageView() : nullptr;
}

std::vector<TImageView*> AllImageViews() {
  std::vector<TImageView*> views;
  for (TWindow* window : DocumentWindows()) {
    if (const auto* imageWindow = dynamic_cast<TImageWindow*>(window))
      views.push_back(&imageWindow->ImageView());
  }
  return views;
}

std::vector<TImageView*> OneViewOfEachPhoto(std::vector<TImageView*> views) {
  std::set<const TImageDocument*> seen;
  // insert() reports false for a document already met, so its later views go. The set is captured
  // by reference, as the algorithm may copy the predicate.
  std::erase_if(views, [&](const TImageView* view) { return !seen.insert(&view->Document()).second; });
  return views;
}
