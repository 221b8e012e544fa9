/*
 * Builds the window around an image view and keeps its parts in step with the window's size, the
 * image's extent and the bars shown. AdjustFrame is the centre of it: it sizes the top bar, side
 * bar, scroller, pasteboard and rulers, in that order, from Size(), rulersShown_ and sideBar_.
 * SetFrame calls it when the size has changed, and refits the magnification as well around a
 * maximised state. The ideal size is computed from the image and the work area, so whoever changes
 * the bars must ask IsAtIdealSize before the change. MakeViews hands each finished window to its
 * document, which then owns it.
 */
#include "document/view/image_window.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "codes/foundation/files.h"
#include "document/image/image_document.h"
#include "document/image/project_pages.h"
#include "document/view/image_scroller.h"
#include "document/view/pasteboard_view.h"
#include "document/view/rulers.h"
#include "document/view/top_bar.h"
#include "document/view/view_hooks.h"
#include "document/view/window_preferences.h"
#include "foundation/coordinates.h"
#include "framework/features/features.h"
#include "framework/palettes/palette_manager.h"
#include "framework/windows/window_list.h"
#include "graphics/drawing/drawing.h"
#include "platform/look.h"

namespace look = platform::look;

namespace {

// Points are written {v, h}, so this is 102 high and 240 wide.
constexpr LongPoint kSmallestSize = {102, 240};  // with room for the top bar's texts
constexpr LongPoint kLargestSize = {30000, 30000};
constexpr LongPoint kTopBarSize = {TTopBar::kHeight, 0};
constexpr LongPoint kRulersSize = {kRulerThickness, kRulerThickness};
// What a fitted image leaves free of the work area: 15 for a scroll bar, and its margin at actual size.
constexpr LongPoint kSurroundOfImage = {15 + 64, 15 + 64};
constexpr int32_t kStaggerStep = 20;
constexpr int kStaggerPlaces = 6;

// Each new window lies a little below and to the right of the one before it.
struct Stagger {
  int place = 0;
};

// With at most one document window the offsets start again at 0. Otherwise place runs from 0 to 5,
// which gives offsets of 0 to 100 in both directions, and after 100 comes 0 again.
LongPoint NextStaggerOffset() {
  int& place = GetFeatures().Shared<Stagger>().place;
  place = DocumentWindows().size() > 1 ? (place + 1) % kStaggerPlaces : 0;
  return {place * kStaggerStep, place * kStaggerStep};
}

// The room that the scroll bars take along the bottom and the right edge. One bar can call for the other.
LongPoint RoomOfScrollBars(LongPoint image, LongPoint room) {
  LongPoint bars;
  // The second round catches a bar that is needed because of the other. With bars of 15, an image
  // 90 high and 110 wide in a room of 100 by 100 first gets the bottom bar for its width; then 90
  // > 85 calls for the right one too.
  for (int round = 0; round < 2; ++round) {
    if (image.v > room.v - bars.v) bars.h = look::kScrollBarWidth;
    if (image.h > room.h - bars.h) bars.v = look::kScrollBarWidth;
  }
  return bars;
}

}  // namespace

// The members are initialised in the order of their declaration, and the rulers call ImageView(),
// which reads pasteboard_. So pasteboard_ has to be declared before them.
TImageWindow::TImageWindow(TImageDocument& document)
    : TWindow({.resizable = true}, kSmallestSize, &document),
      topBar_(AddSubView(std::make_unique<TTopBar>())),
      scroller_(AddSubView(std::make_unique<TImageScroller>())),
      pasteboard_(scroller_.AddSubView(
          std::make_unique<TPasteboardView>(std::make_unique<TImageView>(document, *this)))),
      originBox_(AddSubView(std::make_unique<TRulerOriginBox>(ImageView()))),
      topRuler_(AddSubView(std::make_unique<TRulerControl>(ImageView(), Orientation::kHorizontal))),
      leftRuler_(AddSubView(std::make_unique<TRulerControl>(ImageView(), Orientation::kVertical))),
      rulersShown_(GetFeatures().Shared<WindowPreferences>().rulersShown && !HasProjectPages(document)),
      scrolling_(scroller_.scrolled.Connect([this] { RefreshRulers(); })) {
  PlatformWindow().SetBackground(look::kPasteboard);
  PlatformWindow().SetSizeLimits(kSmallestSize, kLargestSize);
  SetTitle(document.GetTitle());
  SetWindowTarget(&ImageView());
  // Listeners run before the window is placed, so a side bar that one of them adds here already
  // counts in the first fit.
  GetImageViewSignals().windowMade.Emit(*this);
  PlaceNewWindow();
}

void TImageWindow::SetSideBar(std::unique_ptr<TView> bar) {
  sideBar_ = &AddSubView(std::move(bar));
  AdjustFrame();
}

TImageView& TImageWindow::ImageView() const {
  return pasteboard_.ImageView();
}

void TImageWindow::PlaceNewWindow() {
  SetLocation(UsableArea().TopLeft() + NextStaggerOffset());
  AdjustFrame();
  const int fit = ImageView().GetFitMagnification(WindowSizing::kFitToImage);
  // Magnification 1 is actual size, and negative numbers reduce. A fit of 3 is thus held to 1,
  // while a fit of -2 is kept.
  ImageView().SetMagnification(std::min(fit, 1), WindowSizing::kFitToImage);
}

bool TImageWindow::CanBeResized() const {
  return PlatformWindow().State() == platform::WindowState::kNormal;
}

LongRect TImageWindow::UsableArea() const {
  const LongRect area = GetDocumentArea();
  // The borders lie outside the content, so their widths come off the area as well. What is left
  // is where the content can go with the whole frame still inside the gap.
  const LongRect borders = PlatformWindow().BorderWidths();
  return area.InsetByPoint({look::kGap, look::kGap})
      .PlusSides({borders.top, borders.left, -borders.bottom, -borders.right});
}

LongPoint TImageWindow::RoomForImage(WindowSizing sizing) const {
  // A window that may change its size is measured by the work area, not by its present size. In an
  // area of 1000 by 1400, without rulers or side bar, the image gets 921 by 1321.
  if (sizing == WindowSizing::kFitToImage && CanBeResized()) {
    return GetDocumentArea().Size() - kSurroundOfImage - (RoomOfBars() - kTopBarSize);
  }
  return Size() - RoomOfBars() - LongPoint{look::kGap, look::kGap};
}

LongPoint TImageWindow::ComputeStandardSize() const {
  const LongPoint largest = UsableArea().Size();
  // Whether bars are needed is decided for the bare image in the largest window, without its
  // margin. An image that just fits there gets no bars merely because its margin does not.
  const LongPoint bars = RoomOfScrollBars(ImageView().GetImageExtent(), largest - RoomOfBars());
  const LongPoint wanted = pasteboard_.GetImageSizeWithMargin() + RoomOfBars() + bars;
  // The smallest size is applied last, so it wins when the work area is smaller still. std::clamp
  // would not do here, as it requires the lower limit not to exceed the upper.
  return {std::max(std::min(wanted.v, largest.v), kSmallestSize.v),
          std::max(std::min(wanted.h, largest.h), kSmallestSize.h)};
}

bool TImageWindow::IsAtIdealSize() const {
  return CanBeResized() && Size() == ComputeStandardSize();
}

void TImageWindow::ZoomToIdealSize() {
  if (!CanBeResized()) return;
  const LongRect usable = UsableArea();
  const LongRect frame = MoveRectInside(LongRect::At(GetFrame().TopLeft(), ComputeStandardSize()), usable);
  // In a tiny work area it is the caption that must stay within reach.
  SetFrame(LongRect::At({std::max(frame.top, usable.top), std::max(frame.left, usable.left)}, frame.Size()));
}

void TImageWindow::SetFrame(const LongRect& frame) {
  const LongPoint oldSize = Size();
  // Both the old size and the old fit must be read before TWindow::SetFrame changes the window, or
  // there is nothing left to compare with.
  const int oldFit = ImageView().GetFitMagnification(WindowSizing::kKeep);
  const bool isMaximized = PlatformWindow().State() == platform::WindowState::kMaximized;
  // True on the way into the maximised state, during it, and for the first call after it. The
  // exchange has to stay on the left of ||: on the right it would be skipped while isMaximized is
  // true, and wasMaximized_ would miss the change.
  const bool followsState = std::exchange(wasMaximized_, isMaximized) || isMaximized;
  TWindow::SetFrame(frame);
  if (Size() == oldSize) return;
  AdjustFrame();
  if (!followsState) return;
  const int magnification = ImageView().RefittedMagnification(oldFit, WindowSizing::kKeep);
  // With kKeep the new magnification leaves the window at the size it has just been given.
  if (magnification != ImageView().Magnification())
    ImageView().SetMagnification(magnification, WindowSizing::kKeep);
}

void TImageWindow::AdjustFrame() {
  topBar_.Resize({TTopBar::kHeight, Size().h});
  topBar_.Describe(ImageView());
  const LongPoint room = Size() - RoomOfBars();
  if (sideBar_) sideBar_->SetFrame({TTopBar::kHeight, Size().h - sideBar_->Size().h, Size().v, Size().h});
  // The scroller must have its frame before the next two calls: the pasteboard takes its size from
  // the scroller, and LayOutRulers reads the scroller's frame. The scroll bars' room is left free
  // outside that frame.
  scroller_.SetFrame(
      LongRect::At(CornerOfViewport(), room - RoomOfScrollBars(ImageView().GetImageExtent(), room)));
  pasteboard_.AdjustFrame();
  LayOutRulers();
}

bool TImageWindow::IsInViewport(LongPoint point) const {
  return scroller_.GetFrame().ContainsPoint(point);
}

LongPoint TImageWindow::CornerOfViewport() const {
  return rulersShown_ ? kTopBarSize + kRulersSize : kTopBarSize;
}

LongPoint TImageWindow::RoomOfBars() const {
  return CornerOfViewport() + LongPoint{0, sideBar_ ? sideBar_->Size().h : 0};
}

void TImageWindow::LayOutRulers() {
  const LongRect image = scroller_.GetFrame();
  originBox_.SetFrame(LongRect::At(kTopBarSize, kRulersSize));
  // While the rulers are hidden the viewport's corner lies at the left edge right below the top
  // bar, so both rulers get a thickness of 0 here.
  topRuler_.SetFrame({TTopBar::kHeight, image.left, image.top, image.right});
  leftRuler_.SetFrame({image.top, 0, image.bottom, image.left});
  originBox_.SetShown(rulersShown_);
  topRuler_.SetShown(rulersShown_);
  leftRuler_.SetShown(rulersShown_);
  RefreshRulers();
}

const TRulerControl& TImageWindow::Ruler(Orientation along) const {
  return along == Orientation::kHorizontal ? topRuler_ : leftRuler_;
}

void TImageWindow::SetRulersShown(bool shown) {
  if (shown == rulersShown_) return;
  // This has to be asked first, since the ideal size includes the rulers' room and changes with
  // rulersShown_.
  const bool wasIdeal = IsAtIdealSize();
  // The marks are cleared while rulersShown_ still has its old value, because SetMouseMarks does
  // nothing once the rulers are hidden.
  SetMouseMarks({});
  rulersShown_ = shown;
  if (wasIdeal) ZoomToIdealSize();
  // ZoomToIdealSize lays the window out only if its size changes. This call covers a window that
  // was not ideal, or that already fills the work area.
  AdjustFrame();
  InvalidateAll();
}

void TImageWindow::RefreshRulers() {
  topRuler_.Refresh();
  leftRuler_.Refresh();
}

void TImageWindow::SetMouseMarks(std::optional<LongPoint> point) {
  if (!rulersShown_) return;
  topRuler_.SetMouseMark(point);
  leftRuler_.SetMouseMark(point);
}

void TImageWindow::Draw(GraphicsPort& port, const LongRect& area) {
  SetForeColorRGB(port, ToRGB16Color(look::kFace));
  // This paints the ground where neither the top bar nor the scroller lies, including the strips
  // left for scroll bars and the corner where they meet.
  PaintRegion(port, Region(area) - topBar_.GetFrame() - scroller_.GetFrame());
}

void RefreshAllRulers() {
  for (const TImageView* view : AllImageViews()) view->ImageWindow().RefreshRulers();
}

TImageView& MakeViews(TImageDocument& document) {
  if (!HasRoomForDocumentWindow()) RaiseFailure(kErrTooManyFiles);
  auto window = std::make_unique<TImageWindow>(document);
  // The reference is taken before the move empties `window`. It stays valid afterwards, as only
  // the pointer changes hands and the window itself stays where it is.
  TImageView& view = window->ImageView();
  document.AddWindow(std::move(window));
  return view;
}
