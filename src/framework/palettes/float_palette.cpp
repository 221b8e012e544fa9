/*
 * Holds several panels as pages under one title and shows one of them at a time. The wanted frame
 * is worked out from the active panel's size, the remembered place and the work area; KeepOnScreen
 * then applies it to the window and lays out the title and panel. Changes of page, zoom or place
 * all end there, whereas a drag of an edge arrives through SetFrame and becomes the panel's own
 * size. Before a page is hidden or the palette shrinks, ActivatePalette ends editing and gives the
 * keys back.
 */
#include "framework/palettes/float_palette.h"

#include <algorithm>
#include <utility>

#include "framework/events/event_loop.h"
#include "framework/menus/menu_commands.h"
#include "framework/palettes/palette_manager.h"
#include "framework/palettes/palette_panel.h"
#include "framework/palettes/palette_title.h"
#include "framework/windows/window_list.h"
#include "graphics/ports/port_state.h"
#include "platform/look.h"

namespace {

// The panel starts right below the title, at the left edge.
constexpr LongPoint kContentOrigin = {TPaletteTitle::kHeight, 0};

}  // namespace

TFloatPalette::TFloatPalette()
    : TWindow({.kind = platform::WindowKind::kPalette, .hasCaption = false}, {1, 1}),
      title_(AddSubView(std::make_unique<TPaletteTitle>(*this))) {}

void TFloatPalette::AddPage(std::unique_ptr<TPalettePanel> panel) {
  // A new page stays hidden until it is selected, which happens at once only when no other is
  // active.
  panel->SetShown(false);
  panel->SetLocation(kContentOrigin);
  pages_.push_back(&AddSubView(std::move(panel)));
  if (!active_) SelectPanel(*pages_.back());
  title_.InvalidateAll();
}

std::unique_ptr<TPalettePanel> TFloatPalette::RemovePage(TPalettePanel& panel) {
  const auto page = std::ranges::find(pages_, &panel);
  if (page == pages_.end()) FailProgramError();
  if (pages_.size() == 1) {
    Close();
    active_ = nullptr;
  } else if (active_ == &panel) {
    // The next page takes over, or the one before if this was the last: of A, B and C, removing B
    // selects C, and removing C selects B. The iterator is still needed here, so the erasing comes
    // later.
    SelectPanel(page + 1 == pages_.end() ? *page[-1] : *page[1]);
  }
  pages_.erase(page);
  title_.InvalidateAll();
  // Ownership goes back to the caller. The cast holds because the panel was found among the pages.
  return std::unique_ptr<TPalettePanel>(static_cast<TPalettePanel*>(RemoveSubView(panel).release()));
}

void TFloatPalette::SelectPanel(TPalettePanel& panel) {
  if (active_ == &panel || panel.Palette() != this) return;
  TPalettePanel* const former = std::exchange(active_, &panel);
  if (former) {
    // Editing is finished while the former panel is still visible.
    if (IsShown()) ActivatePalette();
    former->SetShown(false);
    // The size is handed on, so that the palette does not jump when the user changes pages.
    if (former->Description().resizable) panel.SetUserSize(former->OpenSize());
  }
  FitFrameToActivePanel();
  panel.SetShown(true);
  InvalidateMenuState();
  // In a hidden palette no panel has appeared or gone; SetShown tells the active one later.
  if (!IsShown()) return;
  if (former) former->PanelShownChanged();
  panel.PanelShownChanged();
}

void TFloatPalette::ShowPalette() {
  // Only a palette that never had a place looks for a free one, and only then do the documents
  // make way. Later it returns to where it was.
  if (!place_ && active_) {
    const LongPoint size = WantedOutline().Size();
    MoveOutlineTo(FindFreePlace(size, active_->Description().corner, Palettes().Surroundings()).TopLeft());
    Show();
    Palettes().MoveDocumentsClear();
  }
  KeepOnScreen();
  Show();
  Select();
}

void TFloatPalette::SetShown(bool shown) {
  if (shown == IsShown()) return;
  // This must happen before hiding, as only panels that are shown are asked to finish their
  // editing.
  if (!shown) ActivatePalette();
  TWindow::SetShown(shown);
  if (active_) active_->PanelShownChanged();
}

PaletteZoom TFloatPalette::GetZoomState() const {
  if (collapsed_) return PaletteZoom::kTitleOnly;
  if (!active_) return PaletteZoom::kFull;
  const LongPoint standard = active_->GetStandardSize();
  const LongPoint least = active_->MinimumSize();
  // The standard size counts after being raised to the minimum: a standard of 100 by 80 with a
  // minimum of 120 by 60 is full at 120 by 80. A panel of fixed size is always full when open.
  const bool isFull =
      !active_->Description().resizable ||
      active_->OpenSize() == LongPoint{std::max(standard.v, least.v), std::max(standard.h, least.h)};
  return isFull ? PaletteZoom::kFull : PaletteZoom::kUser;
}

PaletteZoom TFloatPalette::NextZoomState(platform::Modifiers held) const {
  using enum PaletteZoom;
  const PaletteZoom now = GetZoomState();
  if (held.control) return kFull;
  // The user state changes no size, so the palette opens again as large as it was before it
  // collapsed. Without keys held, the way is from user to full to title only.
  if (now == kTitleOnly) return kUser;
  return held.alt || now == kFull ? kTitleOnly : kFull;
}

void TFloatPalette::Zoom(PaletteZoom state) {
  collapsed_ = state == PaletteZoom::kTitleOnly;
  if (collapsed_) {
    if (IsShown()) ActivatePalette();
  } else if (state == PaletteZoom::kFull && active_) {
    // Only the full state replaces the user's size.
    active_->SetUserSize(active_->GetStandardSize());
  }
  FitFrameToActivePanel();
}

LongPoint TFloatPalette::BorderSize() const {
  const LongRect widths = PlatformWindow().BorderWidths();
  // The rectangle holds the width of each border, so this adds top to bottom and left to right.
  return widths.TopLeft() + widths.BottomRight();
}

LongPoint TFloatPalette::WantedSize() const {
  if (!active_) return Size();
  LongPoint size = active_->OpenSize();
  if (active_->Description().resizable) {
    const LongPoint room = WorkAreaBounds().Size() - BorderSize() - kContentOrigin;
    // Limits the room to the range from minimum to open size: for 100 and 400, a room of 300 gives
    // 300, one of 900 gives 400, and one of 50 gives 100, even though that does not fit.
    size = LongRect::FromPoints(active_->MinimumSize(), size).Pin(room);
  }
  // A collapsed palette keeps its width and only loses height.
  return collapsed_ ? LongPoint{TPaletteTitle::kBareHeight, size.h} : kContentOrigin + size;
}

LongRect TFloatPalette::WantedOutline() const {
  const LongRect area = WorkAreaBounds();
  LongRect outline = LongRect::At(place_ ? place_->topLeft : LongPoint{}, WantedSize() + BorderSize());
  if (place_ && place_->areaSize) {
    // The gap to the bottom and right edges is measured in the work area as it was when the place
    // was noted. A palette near such an edge follows it, unless it is also near the opposite one:
    // from 700 to 1000 in a width of 1000 becomes 900 to 1200 in a width of 1200.
    const LongPoint margin = *place_->areaSize - outline.BottomRight();
    const LongPoint growth = area.Size() - *place_->areaSize;
    outline += {margin.v <= kSnapDistance && outline.top > kSnapDistance ? growth.v : 0,
                margin.h <= kSnapDistance && outline.left > kSnapDistance ? growth.h : 0};
  }
  return PinOutline(outline, area);
}

LongRect TFloatPalette::Outline() const {
  return LongRect::At(GetFrame().TopLeft() - PlatformWindow().BorderWidths().TopLeft(),
                      Size() + BorderSize());
}

void TFloatPalette::MoveOutlineTo(LongPoint topLeft) {
  const LongRect area = WorkAreaBounds();
  // The place is noted together with the area it belongs to, so that later changes of the area can
  // be worked out from it.
  place_ = {PinOutline(LongRect::At(topLeft, Outline().Size()), area).TopLeft(), area.Size()};
  KeepOnScreen();
}

LongRect TFloatPalette::StoredFrame() const {
  if (!place_) return {};
  // As long as the area is not known, the frame may have been pushed aside to fit. The answer is
  // then the restored place itself, so storing it again does not lose it.
  return place_->areaSize ? GetFrame()
                          : LongRect::At(place_->topLeft + PlatformWindow().BorderWidths().TopLeft(), Size());
}

void TFloatPalette::RestoreFrame(const LongRect& frame) {
  if (frame.IsEmpty() || !active_) return;
  // The area is left open here, and KeepOnScreen fills it in once the place fits without being
  // moved.
  place_ = {frame.TopLeft() - PlatformWindow().BorderWidths().TopLeft(), std::nullopt};
  // Of the stored size only the height matters, to tell a collapsed palette from an open one; the
  // panel brings its own size.
  Zoom(frame.Height() <= kContentOrigin.v ? PaletteZoom::kTitleOnly : PaletteZoom::kUser);
}

void TFloatPalette::KeepOnScreen() {
  // The desktop may give the frame its real size only after a stored place has been restored.
  if (place_ && !place_->areaSize && WantedOutline().TopLeft() == place_->topLeft) {
    // From here on the place belongs to this area, and the palette follows its edges.
    place_->areaSize = WorkAreaBounds().Size();
  }
  const LongRect widths = PlatformWindow().BorderWidths();
  const LongRect frame = LongRect::At(WantedOutline().TopLeft() + widths.TopLeft(), WantedSize());
  if (frame != PlatformWindow().Bounds()) PlatformWindow().SetBounds(frame);
  // Goes past the palette's own SetFrame, which would take a size that was merely fitted to the
  // screen for one the user had chosen.
  TWindow::SetFrame(frame);
  LayOut();
}

void TFloatPalette::FitFrameToActivePanel() {
  if (!active_) return;
  // It changes its size where it is now.
  if (place_ && place_->areaSize && *place_->areaSize != WorkAreaBounds().Size()) {
    // What is seen now becomes the new place, so the shift for the changed area is not worked out
    // from the old one again.
    place_ = {Outline().TopLeft(), WorkAreaBounds().Size()};
  }
  platform::Window& window = PlatformWindow();
  window.SetResizable(active_->Description().resizable && !collapsed_);
  window.SetSizeLimits(active_->MinimumSize() + kContentOrigin, kWideOpenRect.BottomRight());
  window.SetBackground(GetZoomState() == PaletteZoom::kTitleOnly ? platform::look::kPanel
                                                                 : platform::look::kFace);
  SetTitle(active_->GetPanelTitle());
  KeepOnScreen();
  title_.InvalidateAll();
}

// Only the user's drag of an edge changes the size from outside.
void TFloatPalette::SetFrame(const LongRect& frame) {
  const LongPoint oldSize = Size();
  TWindow::SetFrame(frame);
  // A mere move leaves the panel's size alone, and the height of a collapsed palette says nothing
  // about it.
  if (Size() == oldSize || !active_ || collapsed_) return;
  active_->SetUserSize(Size() - kContentOrigin);
  place_ = {Outline().TopLeft(), WorkAreaBounds().Size()};
  LayOut();
}

void TFloatPalette::LayOut() {
  // The title follows the width. A collapsed panel does so too but keeps its open height, so its
  // content is not squeezed to nothing.
  title_.Resize({TPaletteTitle::kHeight, Size().h});
  if (active_)
    active_->Resize(collapsed_ ? LongPoint{active_->OpenSize().v, Size().h} : Size() - kContentOrigin);
}

void TFloatPalette::ActivatePalette() {
  // Goes through the panels of all palettes, not just this one, as the editing may be going on in
  // another.
  for (TPalettePanel* panel : Palettes().Panels()) {
    if (panel->IsPanelShown()) panel->FinishEditing();
  }
  TWindow* photo = ActiveDocumentWindow();
  // Without a photo, the keys of a palette's bare content go on to the frame.
  (photo ? *photo : *this).PlatformWindow().FocusContent();
  // A dialog keeps its own target for the keys.
  if (!EventLoop().Modal().InModalState()) EventLoop().SetTarget(photo ? &photo->GetWindowTarget() : nullptr);
}

bool TFloatPalette::HandleMouseDown(LongPoint point, const platform::MouseEvent& event) {
  // Every press first ends editing, so that the click acts on finished values.
  ActivatePalette();
  if (event.button != platform::MouseButton::kRight || !active_)
    return TWindow::HandleMouseDown(point, event);
  // During a dialog a right press is used up without opening a menu.
  if (!EventLoop().Modal().InModalState()) active_->ShowContextMenu(active_->SuperToLocalPoint(point));
  return true;
}

bool TFloatPalette::TakesMouseUnderDialog(LongPoint point) const {
  // Under a dialog only the title takes the mouse; the panel below it does not.
  return title_.GetFrame().ContainsPoint(point);
}
