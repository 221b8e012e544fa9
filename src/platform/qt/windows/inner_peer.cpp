/*
 * Keeps a document or palette in its place within the work area. What is stored is small: the
 * state that was chosen, the normal rectangle of the content, the place chosen for it and the
 * place when minimized. State(), BorderWidths(), Outline() and Bounds() are worked out from these
 * and from the area each time they are asked. Whoever changes a stored value must call LayOut()
 * afterwards, directly or through SetBounds() or FollowWorkArea(), for it carries the result to
 * the border, the content and the shadow.
 */
#include "platform/qt/windows/inner_peer.h"

#include <algorithm>
#include <utility>

#include "platform/qt/qt_geometry.h"
#include "platform/qt/style/shadow.h"
#include "platform/qt/windows/frame_peer.h"
#include "platform/qt/windows/inner_border.h"
#include "platform/qt/windows/work_area.h"

namespace platform::qt {
namespace {

// Tall enough for the round corners, which the content's square image cannot follow.
constexpr int kFootHeight = look::kWindowCorner - 1;
// So much of a caption's width stays in the work area.
constexpr int kReach = 48;
// Room for the caption's buttons and a little of the title.
constexpr int kNarrowestDocument = 140;

// The second rectangle is no place but four widths, one for each side: with a top width of 20,
// content that starts at 100 has an outline that starts at 80.
LongRect Grown(const LongRect& rect, const LongRect& widths) {
  return rect.PlusSides({-widths.top, -widths.left, widths.bottom, widths.right});
}

LongRect Shrunk(const LongRect& rect, const LongRect& widths) {
  const LongRect inside = rect.PlusSides({widths.top, widths.left, -widths.bottom, -widths.right});
  // The content keeps at least one pixel each way, so an outline smaller than its own borders
  // still gives a usable rectangle.
  return LongRect::At(inside.TopLeft(), {std::max(inside.Height(), 1), std::max(inside.Width(), 1)});
}

}  // namespace

InnerPeer::InnerPeer(Window& window, const WindowStyle& style, std::shared_ptr<FramePeer> frame)
    : WindowPeer(window, style), frame_(std::move(frame)), shadow_(std::make_unique<Shadow>(&Area())) {
  // The raw pointer is taken before the border is moved away; border_ does not own it.
  auto border = std::make_unique<InnerBorder>(*this);
  border_ = border.get();
  CreateContentIn(std::move(border));
  // The content starts right behind its borders, which puts the outline at 0, 0.
  normalBounds_ = LongRect::At(BorderWidthsIn(WindowState::kNormal).TopLeft(), {1, 1});
  Area().Add(*this);
}

// The area forgets the peer while its widgets still exist. The area is reached through frame_,
// which is declared before shadow_ and so is let go after it.
InnerPeer::~InnerPeer() {
  Area().Remove(*this);
  DestroyWidgets();
}

WorkArea& InnerPeer::Area() const {
  return frame_->Area();
}

void InnerPeer::SetShown(bool shown) {
  border_->setVisible(shown);
  // The shadow follows IsShown(), so the layout comes after the border has been switched.
  LayOut();
  Area().NoteShownChange(*this);
}

// A maximized document has no sides and no foot, and on the full screen no caption either. Without
// a caption the normal state needs a foot's height at the top too, for the round corners there.
LongRect InnerPeer::BorderWidthsIn(WindowState state) const {
  if (state == WindowState::kMaximized) {
    return {Style().hasCaption && !Area().IsFullScreen() ? look::kCaptionHeight : 0, 0, 0, 0};
  }
  return {Style().hasCaption ? look::kCaptionHeight : kFootHeight, 1, kFootHeight, 1};
}

LongRect InnerPeer::BorderWidths() const {
  return BorderWidthsIn(State());
}

LongRect InnerPeer::Outline() const {
  switch (State()) {
    case WindowState::kMaximized: return FromQt(Area().rect());
    case WindowState::kMinimized: return LongRect::At(minimizedPlace_, kMinimizedSize);
    default: return Grown(normalBounds_, BorderWidths());
  }
}

// A minimized document still answers with its normal content rectangle, though Outline() is
// already the small one.
LongRect InnerPeer::Bounds() const {
  return State() == WindowState::kMaximized ? Shrunk(Outline(), BorderWidths()) : normalBounds_;
}

LongRect InnerPeer::ChosenBounds() const {
  return LongRect::At(chosenPlace_, normalBounds_.Size());
}

// Ends the minimized or maximized state as well. On the full screen a document goes on filling the
// area, because State() overrides the normal state there, and the rectangle waits in
// normalBounds_.
void InnerPeer::SetBounds(const LongRect& bounds) {
  state_ = WindowState::kNormal;
  normalBounds_ = bounds;
  chosenPlace_ = bounds.TopLeft();
  LayOut();
}

void InnerPeer::SetOutline(const LongRect& outline) {
  // SetBounds() goes to the normal state, so that state's borders count, not the present ones.
  SetBounds(Shrunk(outline, BorderWidthsIn(WindowState::kNormal)));
  NoteBoundsChange();
}

// In an area 1000 wide, a window 300 wide may start from -160, where its last 140 pixels remain,
// up to 952. One narrower than 140 may not start left of 0. The lower limits are applied last, so
// they win in an area that is too small for both.
LongPoint InnerPeer::InReach(LongPoint outlineTopLeft) const {
  const int width = Outline().Width();
  // Of a window that hangs out on the left, more than the buttons must stay.
  const int leftmost = std::min(width, kNarrowestDocument) - width;
  return {std::max(std::min(outlineTopLeft.v, Area().height() - look::kCaptionHeight), 0),
          std::max(std::min(outlineTopLeft.h, Area().width() - kReach), leftmost)};
}

void InnerPeer::MoveOutlineTo(LongPoint topLeft) {
  if (state_ == WindowState::kNormal) return SetOutline(LongRect::At(InReach(topLeft), Outline().Size()));
  // The minimized place is kept apart, so that the normal rectangle is still there when the
  // document is restored.
  minimizedPlace_ = InReach(topLeft);
  LayOut();
}

// The limits are meant for the content, so the borders come off before the comparison and go on
// again after it. With side borders of 1, a document's width of 100 is first raised to 140, which
// leaves 138 for the content; a minimum of 200 then makes the outline 202 wide.
LongPoint InnerPeer::AllowedOutlineSize(LongPoint size) const {
  const LongRect widths = BorderWidthsIn(WindowState::kNormal);
  const LongPoint borders = widths.TopLeft() + widths.BottomRight();
  if (IsDocument()) size.h = std::max(size.h, kNarrowestDocument);
  return LongRect::FromPoints(minimumSize_, maximumSize_).Pin(size - borders) + borders;
}

void InnerPeer::FollowWorkArea() {
  if (State() == WindowState::kNormal && IsShown()) {
    const LongPoint inset = BorderWidths().TopLeft();
    // Starting from the chosen place, not the present one, lets a window return when the area
    // grows again. A palette 200 wide, chosen at 700, goes to 600 in an area 800 wide and back to
    // 700 in one of 1000.
    LongPoint place = chosenPlace_ - inset;
    // A palette is drawn in from the right and the bottom until all of it fits; a document may
    // hang out as far as InReach() allows.
    if (!IsDocument()) {
      const LongPoint spare = FromQt(Area().size()) - Outline().Size();
      place = {std::min(place.v, spare.v), std::min(place.h, spare.h)};
    }
    normalBounds_ = LongRect::At(InReach(place) + inset, normalBounds_.Size());
  }
  LayOut();
  NoteBoundsChange();
}

WindowState InnerPeer::State() const {
  // state_ itself stays normal, so leaving the full screen brings the old rectangle back without
  // any restoring.
  const bool fillsScreen = IsDocument() && state_ == WindowState::kNormal && Area().IsFullScreen();
  return fillsScreen ? WindowState::kMaximized : state_;
}

void InnerPeer::SetState(WindowState state) {
  // Compared with the chosen state, not with State(), which may say maximized on the full screen.
  // Palettes know no other state than the normal one.
  if (state == state_ || !IsDocument()) return;
  if (state == WindowState::kMinimized) {
    // The picture must be taken before FollowWorkArea(), whose layout hides the content.
    border_->TakeMiniature();
    minimizedPlace_ = Area().FreeMinimizedPlace();
  }
  state_ = state;
  FollowWorkArea();
  if (state == WindowState::kMinimized) Area().PassActivationOn(*this);
}

void InnerPeer::LayOut() {
  const LongRect outline = Outline();
  const int grip = border_->GripWidth();
  // The border's widget reaches beyond the outline by the grip on every side, and the content is
  // placed relative to that widget. With a grip of 4 and a side border of 1, an outline at 100
  // puts the widget at 96 and the content at 5 within it.
  const LongRect outer = outline.InsetByPoint({-grip, -grip});
  border_->setGeometry(ToQRect(outer));
  border_->update();
  ContentWidget().setVisible(state_ != WindowState::kMinimized);
  ContentWidget().setGeometry(ToQRect(Bounds() - outer.TopLeft()));
  shadow_->setGeometry(Shadow::Around(ToQRect(outline)));
  shadow_->setVisible(IsShown() && State() != WindowState::kMaximized);
}

void InnerPeer::SetTitle(const QString& title) {
  WindowPeer::SetTitle(title);
  border_->setAccessibleName(title);
  border_->UpdateCaption();
}

void InnerPeer::SetCaptionTip(const QString& text) {
  border_->SetTip(text);
}

void InnerPeer::SetResizable(bool resizable) {
  WindowPeer::SetResizable(resizable);
  LayOut();
}

void InnerPeer::Raise() {
  Area().Raise(*this);
}

void InnerPeer::Activate() {
  Raise();
  // A palette is raised without being made the active window.
  if (IsDocument()) Area().Activate(*this);
}

bool InnerPeer::IsActive() const {
  return Area().Active() == this;
}

}  // namespace platform::qt
