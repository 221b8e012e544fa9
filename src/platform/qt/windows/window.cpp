/*
 * Carries out the program's calls on a window by way of a peer, whose class MakePeer() chooses by
 * the window's kind. The peer also keeps the image, the part of it that is invalid, the background
 * and whether the window is enabled. The program draws into the image and calls ContentChanged()
 * to have it shown; Invalidate(), Validate() and ScrollContent() keep account of what must be
 * drawn again. The functions at the end look across the windows of all kinds.
 */
#include "platform/window.h"

#include <algorithm>
#include <cstring>

#include "core/failure.h"
#include "platform/frame.h"
#include "platform/qt/input/control_input.h"
#include "platform/qt/input/input_router.h"
#include "platform/qt/input/loop.h"
#include "platform/qt/qt_geometry.h"
#include "platform/qt/qt_text.h"
#include "platform/qt/windows/desktop_peer.h"
#include "platform/qt/windows/docked_peer.h"
#include "platform/qt/windows/frame_peer.h"
#include "platform/qt/windows/inner_peer.h"
#include "platform/qt/windows/window_peer.h"

namespace platform {
namespace {

// Height before width, as in all these points: 100 high and 200 wide.
constexpr LongPoint kFirstSize{100, 200};

// Dialogs and alerts stand on the desktop and need no frame. The other kinds live inside it, so
// making one before there is a frame is an error of the program. They are given a share in the
// frame's peer.
std::unique_ptr<qt::WindowPeer> MakePeer(Window& window, const WindowStyle& style) {
  if (style.kind == WindowKind::kDialog || style.kind == WindowKind::kAlert) {
    return std::make_unique<qt::DesktopPeer>(window, style);
  }
  if (!Frame::Current()) FailProgramError();
  auto frame = Frame::Current()->Peer().shared_from_this();
  if (style.kind == WindowKind::kColumn || style.kind == WindowKind::kStrip) {
    return std::make_unique<qt::DockedPeer>(window, style, std::move(frame));
  }
  return std::make_unique<qt::InnerPeer>(window, style, std::move(frame));
}

LongPoint AtLeastOnePixel(LongPoint size) {
  return {std::max(size.v, 1), std::max(size.h, 1)};
}

// All in device pixels.
void MovePixels(Image& image, const LongRect& area, LongPoint distance) {
  // What can be filled from inside the area: for rows 0 to 100 moved down by 10, these are rows 10
  // to 100.
  const LongRect to = IntersectLongRects(area, area + distance);
  for (int32_t row = 0; row < to.Height(); ++row) {
    // Moving down starts with the lowest row and moving up with the highest, so no row is
    // overwritten before it has been read. With a distance of 10, row 99 takes row 89 first.
    // Within a row memmove allows for the overlap.
    const int32_t v = distance.v > 0 ? to.bottom - 1 - row : to.top + row;
    std::memmove(image.Row(v) + to.left, image.Row(v - distance.v) + to.left - distance.h,
                 size_t(to.Width()) * sizeof(Pixel));
  }
}

}  // namespace

Window::Window(const WindowStyle& style) : peer_(MakePeer(*this, style)) {
  SetSize(kFirstSize);
}

Window::~Window() {
  // Done first, so that nothing set off by hiding can still reach the window through a weak
  // reference.
  ClearWeakRefs();
  Hide();
}

WindowKind Window::Kind() const {
  return peer_->Style().kind;
}

std::string Window::Title() const {
  // Read back from the outer widget, so a peer that draws its own caption must set the title there
  // too.
  return peer_->OuterWidget().windowTitle().toStdString();
}

void Window::SetTitle(const std::string& title) {
  peer_->SetTitle(ToQString(title));
}

void Window::SetCaptionTip(const std::string& text) {
  peer_->SetCaptionTip(ToQString(text));
}

void Window::Show() {
  if (IsShown()) return;
  peer_->SetShown(true);
  // Everything is drawn anew after each showing; a window that is already shown has returned above
  // and keeps what is valid.
  peer_->Invalidate(peer_->image.Bounds());
}

void Window::Hide() {
  if (!IsShown()) return;
  // A hidden window must not go on holding the mouse.
  ReleaseMouse();
  peer_->SetShown(false);
}

bool Window::IsShown() const {
  return peer_->IsShown();
}

void Window::SetEnabled(bool enabled) {
  peer_->enabled = enabled;
}

bool Window::IsEnabled() const {
  return peer_->enabled;
}

LongRect Window::Bounds() const {
  return peer_->Bounds();
}

void Window::SetBounds(const LongRect& bounds) {
  // An empty or negative size becomes one pixel, so the peer never gets less from here.
  peer_->SetBounds(LongRect::At(bounds.TopLeft(), AtLeastOnePixel(bounds.Size())));
  peer_->AcceptBounds();
}

LongRect Window::ChosenBounds() const {
  return peer_->ChosenBounds();
}

void Window::SetSize(LongPoint size) {
  peer_->SetSize(AtLeastOnePixel(size));
  peer_->AcceptBounds();
}

LongRect Window::BorderWidths() const {
  return peer_->BorderWidths();
}

void Window::SetSizeLimits(LongPoint minimum, LongPoint maximum) {
  peer_->SetSizeLimits(minimum, maximum);
}

LongPoint Window::ToScreen(LongPoint contentPoint) const {
  return contentPoint + FromQt(peer_->ContentWidget().mapToGlobal(QPoint()));
}

LongPoint Window::FromScreen(LongPoint screenPoint) const {
  // The content's origin on the screen is taken off: with the origin at 50, 80 the screen point
  // 60, 100 becomes 10, 20.
  return screenPoint - ToScreen({});
}

WindowState Window::State() const {
  return peer_->State();
}

void Window::SetState(WindowState state) {
  peer_->SetState(state);
  // A new state can change the size of the content, which the image has to follow.
  peer_->FitImage();
}

void Window::Raise() {
  peer_->Raise();
}

void Window::Activate() {
  peer_->Activate();
}

bool Window::IsActive() const {
  return peer_->IsActive();
}

void Window::SetContentTip(const std::string& text) {
  peer_->SetContentTip(ToQString(text));
}

void Window::SetResizable(bool resizable) {
  peer_->SetResizable(resizable);
}

void Window::FocusContent() {
  peer_->ContentWidget().setFocus();
}

bool Window::FocusFirstControl() {
  // The qualified name is needed: the bare one would find this method itself.
  return platform::FocusFirstControl(peer_->ContentWidget());
}

bool Window::IsPushButtonFocused() const {
  return platform::IsPushButtonFocused(peer_->ContentWidget());
}

void Window::CaptureMouse() {
  qt::SetMouseCapture(this);
}

void Window::ReleaseMouse() {
  // Only its own capture is ended; another window may have taken the mouse since.
  if (qt::MouseCapture() == this) qt::SetMouseCapture(nullptr);
}

Image& Window::Content() {
  return peer_->image;
}

void Window::ContentChanged(const LongRect& area) {
  // Cut to the image, and left to Qt to paint later.
  peer_->ContentWidget().update(ToQRect(IntersectLongRects(area, peer_->image.Bounds())));
}

void Window::SetBackground(uint32_t color) {
  // The same colour must return here, for what follows wipes the drawing and makes all of it
  // invalid.
  if (color == peer_->background) return;
  peer_->background = color;
  peer_->image.Fill(kBlackPixel | color);
  peer_->Invalidate(peer_->image.Bounds());
  peer_->OuterWidget().update();
}

void Window::Invalidate(const Region& area) {
  peer_->Invalidate(area);
}

void Window::Validate(const Region& area) {
  peer_->invalid -= area;
}

const Region& Window::UpdateRegion() const {
  return peer_->invalid;
}

void Window::UpdateNow() {
  peer_->Paint();
  qt::FlushDrawing();
}

// Moves what is drawn and works out what has to be drawn again. Nothing from outside the area is
// moved into it.
void Window::ScrollContent(const LongRect& area, LongPoint distance) {
  Image& image = peer_->image;
  const LongRect inside = IntersectLongRects(area, image.Bounds());
  const LongPoint deviceDistance = image.ToDevice(distance);
  // At a broken ratio the distance may be no whole number of device pixels.
  if (deviceDistance.v != distance.v * image.Ratio() || deviceDistance.h != distance.h * image.Ratio()) {
    // At a ratio of 1.5 a distance of 2 is 3 device pixels and can be moved, but a distance of 1
    // would be one and a half. Then the whole area is drawn anew.
    return Invalidate(inside);
  }
  MovePixels(image, image.ToDevice(inside), deviceDistance);

  // What was valid stays valid at its new place. With rows 0 to 100 moved down by 10 while 40 to
  // 50 were invalid, rows 10 to 50 and 60 to 100 are still good, which leaves 0 to 10 and 50 to 60
  // to draw. Invalid parts outside the area stay as they were.
  const Region stillGood = (Region(inside) - peer_->invalid).MovedBy(distance) & inside;
  peer_->invalid = (peer_->invalid | inside) - stillGood;
  ContentChanged(inside);
}

// Null without a frame as well as without an active document.
Window* ActiveDocument() {
  const qt::InnerPeer* active = Frame::Current() ? Frame::Current()->Peer().Area().Active() : nullptr;
  return active ? &active->GetWindow() : nullptr;
}

std::vector<Window*> ShownWindows() {
  std::vector<Window*> windows;
  const auto addFromFront = [&](const auto& backToFront) {
    // The lists run from back to front, so they are walked in reverse to put the front window
    // first.
    for (auto peer = backToFront.rbegin(); peer != backToFront.rend(); ++peer) {
      if ((*peer)->IsShown()) windows.push_back(&(*peer)->GetWindow());
    }
  };
  // Windows on the desktop come before those of the frame, and within the frame the work area
  // comes before what is docked.
  addFromFront(qt::DesktopPeer::Shown());
  if (const Frame* frame = Frame::Current()) {
    addFromFront(frame->Peer().Area().Stack());
    addFromFront(frame->Peer().Docked());
  }
  return windows;
}

InputTarget TargetAt(LongPoint screenPoint) {
  const QPoint point = ToQPoint(screenPoint);
  const QWidget* topLevel = qt::TopLevelAt(point);
  if (!topLevel) return {};
  const QWidget* child = topLevel->childAt(topLevel->mapFromGlobal(point));
  // A point on the top-level widget that hits none of its children belongs to that widget itself.
  return qt::TargetOf(child ? child : topLevel);
}

}  // namespace platform
