#include "document/view/image_view.h"

#include <algorithm>
#include <utility>

#include "codes/shell.h"
#include "document/image/image_document.h"
#include "document/view/image_scroller.h"
#include "document/view/image_window.h"
#include "document/view/photo_commands.h"
#include "document/view/view_hooks.h"
#include "framework/application/application_base.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/input_routing.h"
#include "framework/windows/window_list.h"
#include "graphics/ports/port.h"
#include "shell/preferences_record.h"

namespace {

RealPoint MiddleOf(const LongRect& rect) {
  return {(rect.top + rect.bottom) / 2.0, (rect.left + rect.right) / 2.0};
}

}  // namespace

TImageView::TImageView(TImageDocument& document, TImageWindow& window)
    : document_(document),
      imageWindow_(window),
      mode_(document.Mode()),
      imageSize_(document.GetBounds().Size()) {
  ResetChannelState();
  SetIdleFrequency(kIdleAlways);
  Application().InstallIdleHandler(*this);
  PreferencesNotifier().AddDependent(*this);
  ListenToDocument();
  document_.AddView(*this);
}

TImageView::~TImageView() {
  document_.RemoveView(*this);
}

Zoom TImageView::GetZoom() const {
  return {magnification_, imageWindow_.Port().Grid().Ratio()};
}

int TImageView::GetFitMagnification(WindowSizing sizing) const {
  return MagnificationToFit(imageSize_, imageWindow_.RoomForImage(sizing), GetZoom().ratio);
}

void TImageView::SetMagnification(int magnification, WindowSizing sizing) {
  const RealPoint middle = ImagePointInMiddle();
  magnification_ = PinMagnification(magnification);
  LayOutAnew(sizing);
  ScrollToMiddle(middle);
}

void TImageView::MagnifyAround(LongPoint point, int magnification) {
  if (PinMagnification(magnification) == magnification_) return;
  // While the pointer rests, all steps aim at one place, although a small image cannot be scrolled to keep
  // it.
  const bool goesOn = anchor_ && anchor_->inView == point;
  const RealPoint inImage = goesOn ? anchor_->inImage : GetZoom().ViewToImageReal(ToRealPoint(point));
  const LongPoint inWindow = LocalToWindowPoint(point);

  magnification_ = PinMagnification(magnification);
  LayOutAnew(WindowSizing::kKeep);
  ScrollTo(inImage, ToRealPoint(inWindow));
  anchor_ = {inImage, WindowToLocalPoint(inWindow)};
}

RealPoint TImageView::ImagePointInMiddle() const {
  const TView& scroller = imageWindow_.Scroller();
  return GetZoom().ViewToImageReal(MiddleOf(scroller.GetFrame() - LocalToWindowPoint({})));
}

void TImageView::LayOutAnew(WindowSizing sizing) {
  anchor_.reset();
  pendingRegion_ = {};
  if (sizing == WindowSizing::kFitToImage) imageWindow_.ZoomToIdealSize();
  imageWindow_.AdjustFrame();
  imageWindow_.InvalidateAll();
  InvalidateMenuState();
  if (IsActive()) GetImageViewHooks().activeViewChanged();
}

void TImageView::ScrollToMiddle(RealPoint imagePoint) {
  ScrollTo(imagePoint, MiddleOf(imageWindow_.Scroller().GetFrame()));
}

void TImageView::ScrollTo(RealPoint imagePoint, RealPoint windowPoint) {
  const RealPoint distance =
      GetZoom().ImageToViewReal(imagePoint) + ToRealPoint(LocalToWindowPoint({})) - windowPoint;
  imageWindow_.Scroller().ScrollBy(Round(distance));
}

void TImageView::SetChannelState(ChannelMask target, ChannelMask shown) {
  const ChannelMask present = ChannelMaskOfFirst(document_.CountChannels());
  target &= present;
  shown &= present;
  if (target == 0) target = shown != 0 ? shown : CompositeMaskForMode(document_.Mode());
  if (shown == 0) shown = target;

  if (shown != shownChannels_) InvalidateAll();
  targetChannels_ = target;
  shownChannels_ = shown;
  if (IsActive()) GetImageViewHooks().activeViewChanged();
}

void TImageView::ListenToDocument() {
  const ImageSignals& signals = document_.Signals();
  connections_.push_back(signals.areaChanged.Connect([this](const AreaChange& change) {
    if (change.drawnBy != this && (change.channels & shownChannels_)) InvalidateImageRect(change.area);
  }));
  connections_.push_back(signals.imageReplaced.Connect([this](const LongRect& old) { ImageReplaced(old); }));
  connections_.push_back(signals.channelMoved.Connect([this](const ChannelMove& move) {
    SetChannelState(move.Apply(targetChannels_), move.Apply(shownChannels_));
    InvalidateAll();
  }));
  connections_.push_back(
      signals.titleChanged.Connect([this] { imageWindow_.SetTitle(document_.GetTitle()); }));
}

void TImageView::ImageReplaced(const LongRect& oldBounds) {
  if (std::exchange(mode_, document_.Mode()) == document_.Mode()) {
    SetChannelState(targetChannels_, shownChannels_);
  } else {
    ResetChannelState();
  }
  InvalidateAll();
  const LongPoint oldSize = oldBounds.Size();
  const LongPoint newSize = document_.GetBounds().Size();
  if (newSize == oldSize) return;

  const WindowSizing sizing = imageWindow_.SizingToRefit();
  const int oldFit = GetFitMagnification(sizing);
  const RealPoint middle = ImagePointInMiddle();
  imageSize_ = newSize;
  // An image that filled the room fills it again, so that Undo brings back the magnification too.
  if (magnification_ <= oldFit) {
    const int largest = magnification_ == oldFit ? std::max(magnification_, 1) : magnification_;
    magnification_ = std::min(largest, GetFitMagnification(sizing));
  }
  LayOutAnew(sizing);
  ScrollToMiddle({middle.v * newSize.v / oldSize.v, middle.h * newSize.h / oldSize.h});
}

void TImageView::Changed(ChangeNumber change, TRootObject& sender, TCommand* cause) {
  if (change == kChangeDisplayPreferences) InvalidateAll();
  TView::Changed(change, sender, cause);
}

void TImageView::SetActiveState(bool active) {
  TView::SetActiveState(active);
  GetImageViewHooks().activeViewChanged();
}

ViewMenuState TImageView::MenuState() {
  return {.view = *this,
          .document = document_,
          .mode = document_.Mode(),
          .depth = document_.Depth(),
          .magnification = magnification_,
          .targetChannels = targetChannels_,
          .shownChannels = shownChannels_};
}

void TImageView::SetupViewMenus() {
  PhotoCommandsOf(GetFeatures()).SetUpMenus(CommandReach::kUnderDialogs, MenuState());
}

bool TImageView::DoViewCommand(CommandNumber number) {
  return PhotoCommandsOf(GetFeatures()).Offer(number, CommandReach::kUnderDialogs, MenuState());
}

void TImageView::DoSetupMenus() {
  TView::DoSetupMenus();
  PhotoCommandsOf(GetFeatures()).SetUpMenus(CommandReach::kNoDialog, MenuState());
}

void TImageView::DoCommand(CommandNumber number) {
  if (PhotoCommandsOf(GetFeatures()).Offer(number, CommandReach::kNoDialog, MenuState())) return;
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
  if (!GetImageViewHooks().setCursor(*this, point)) TView::SetCursor(point);
}

void TImageView::DoMouseCommand(LongPoint point, const platform::MouseEvent& event) {
  GetImageViewHooks().mouseDown(*this, point, event);
}

TImageView* ActiveImageView() {
  auto* window = dynamic_cast<TImageWindow*>(ActiveDocumentWindow());
  return window ? &window->ImageView() : nullptr;
}
