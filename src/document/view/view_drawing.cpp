// How TImageView gets its image, and what lies over it, onto the screen.

#include <algorithm>
#include <utility>

#include "core/failure.h"
#include "document/image/image_document.h"
#include "document/shapes/draw_words.h"
#include "document/shapes/path_list.h"
#include "document/view/image_painter.h"
#include "document/view/image_view.h"
#include "document/view/image_window.h"
#include "document/view/selection_edges.h"
#include "document/view/stand_in.h"
#include "foundation/coordinates.h"
#include "foundation/services.h"
#include "framework/application/application_base.h"
#include "framework/menus/menu_commands.h"
#include "graphics/drawing/drawing.h"
#include "graphics/ports/port.h"
#include "platform/desktop.h"
#include "platform/look.h"

namespace {

// Ample for any photo that is in memory. One whose tiles come from the scratch disk is drawn in turns.
constexpr int64_t kTicksPerTurn = 10;
// The clock is read after so many image pixels.
constexpr int64_t kImagePixelsPerBand = 8'000'000;
constexpr int64_t kTicksPerAntsPhase = 6;

// Splits an area so that one band covers about kImagePixelsPerBand image pixels. At magnification
// -4 and ratio 1, an area of 1000 rows by 2000 columns covers 4000 by 8000 image pixels: 32
// million / 8 million + 1 gives 5 bands of 200 rows. The added 1 prevents a division by zero, and
// rounding up keeps a band from having no rows.
int32_t RowsPerBand(const LongRect& area, const Zoom& zoom) {
  const LongRect source = zoom.ViewToImageRect(area);
  const int64_t bands = int64_t{source.Height()} * source.Width() / kImagePixelsPerBand + 1;
  return DivideRounding(area.Height(), static_cast<int32_t>(bands), Rounding::kUp);
}

}  // namespace

// The whole image in the screen's pixels, even if the view shows only a part of it. The size
// rounds up, so a reduced image keeps the incomplete block at its end.
LongRect TImageView::ImageRectOnDevice() const {
  return LongRect::At(platform::DeviceGrid(GetZoom().ratio).ToDevice(LocalToWindowPoint({})),
                      ZoomLongPoint(imageSize_, magnification_, Rounding::kUp));
}

LongRect TImageView::ShownPartOnDevice() const {
  const LongRect image = ImageRectOnDevice();
  if (shownPart_.Size() == imageSize_) return image;
  return image.Intersect(platform::DeviceGrid(GetZoom().ratio).ToDevice(LocalToWindowRect(GetExtent())));
}

LongRect TImageView::VisibleRectWithPasteboard() const {
  return imageWindow_ && SuperView() ? SuperToLocalRect(SuperView()->GetVisibleRect()) : GetVisibleRect();
}

void TImageView::InvalidateImageRect(const LongRect& imageRect) {
  // At a broken ratio the view's pixels lie up to one of the screen's beside the image's.
  Invalidate(GetZoom().ImageToViewRect(imageRect).InsetByPoint({-1, -1}));
}

void TImageView::InvalidateWithPasteboard(const Region& area) {
  if (!imageWindow_ || !SuperView()) return Invalidate(area);
  SuperView()->Invalidate(area.MovedBy(LocalToSuperPoint({})));
}

// Takes an area in the screen's pixels, as the selection edges report it. The extra logical pixel
// on each side makes up for rounding at a broken ratio.
void TImageView::InvalidateMagnified(const Region& area) {
  const platform::DeviceGrid grid(GetZoom().ratio);
  std::vector<LongRect> rects = area.Rects();
  for (LongRect& rect : rects) rect = grid.ToLogical(rect).InsetByPoint({-1, -1});
  InvalidateWithPasteboard(Region(rects));
}

// The area leaves both regions before the attempt, since drawing settles it. A failure puts it
// into undrawnRegion_, and is passed on unless drawsAgain_ was set. Whatever a turn did not reach
// is painted in the pasteboard's colour and kept in pendingRegion_ for DoIdle.
void TImageView::Draw(GraphicsPort& port, const LongRect& area) {
  const Region clip = GetClipRegion(port);
  pendingRegion_ -= clip;
  undrawnRegion_ -= clip;
  const bool drawsAgain = std::exchange(drawsAgain_, false);
  Region rest;
  if (const auto failure = Protect([&] { rest = DrawForAWhile(port, area); })) {
    undrawnRegion_ |= clip;
    if (drawsAgain) return;
    throw *failure;
  }
  if (rest.IsEmpty()) return;

  SetForeColorRGB(port, ToRGB16Color(platform::look::kPasteboard));
  PaintRegion(port, rest);
  pendingRegion_ |= rest;
  Application().RequestIdleTurn();
}

// Draws bands from the top down until the area is done or the time is up, and answers what is left
// of the clip region. At least one band is drawn in each call, however late it is, so repeated
// turns make progress.
Region TImageView::DrawForAWhile(GraphicsPort& port, const LongRect& area) {
  ShownImage shown = {.document = document_, .channels = ShownChannels(), .magnification = magnification_};
  if (!standIns_.empty()) {
    const LongRect wanted = GetZoom().ViewToImageRect(area.InsetByPoint({-2, -2}));
    shown.parts = standIns_.back()->PartsFor(IntersectLongRects(wanted, document_.GetBounds()),
                                             std::max(-magnification_, 1));
  }
  const LongRect image = ImageRectOnDevice();
  const auto composite = [&](platform::Image& pixels, const Region& part, LongPoint offset) {
    // The painter counts magnified pixels from the image's corner, so that corner is taken off
    // both the region and the offset.
    painter_->Paint(shown, part.MovedBy(offset - image.TopLeft()), pixels, offset - image.TopLeft());
  };

  const int32_t bandRows = RowsPerBand(area, GetZoom());
  const int64_t end = GetServices().ticks() + kTicksPerTurn;
  LongRect rest = area;
  do {
    const LongRect band = {rest.top, rest.left, std::min(rest.top + bandRows, rest.bottom), rest.right};
    port.Paint(IntersectLongRects(port.ToDevice(band), image), composite);
    rest.top = band.bottom;
  } while (!rest.IsEmpty() && GetServices().ticks() < end);
  return GetClipRegion(port) & rest;
}

void TImageView::HighlightHook(GraphicsPort& port, const LongRect& area) {
  // A pasteboard does it, for itself and the image in one go.
  if (!imageWindow_) DrawOverImage(port, area);
}

// The edges come last, since they march without asking anyone.
void TImageView::DrawOverImage(GraphicsPort& port, const LongRect& area) {
  DrawRealTextInView(port, area);
  drawOverImage_.Emit(port, area);
  // The other sides of a card lie under the pasteboard, and their part of a selection with them.
  const TPortStateSaver saver(port);
  if (shownPart_.Size() != imageSize_) IntersectClip(port, GetExtent());
  edges_->Draw(port, ImageRectOnDevice().TopLeft());
}

void TImageView::DrawRealTextInView(GraphicsPort& port, const LongRect& area) {
  if (!HasTextItems(document_)) return;
  const LongRect image = ImageRectOnDevice();
  // The magnification as a plain factor: 3 stays 3, and -4 becomes 0.25.
  const double zoom = magnification_ > 0 ? magnification_ : -1.0 / magnification_;
  port.Paint(IntersectLongRects(port.ToDevice(area), ShownPartOnDevice()),
             [&](platform::Image& pixels, const Region& part, LongPoint offset) {
               for (const LongRect& rect : part.Rects())
                 DrawRealTextItems(document_, pixels, rect, offset - image.TopLeft(), {zoom, zoom});
             });
}

// Only what lies between the common start and the common end of the two lists can look different.
void TImageView::PathsChanged() {
  // The old list is held in `kept` while the two are compared, because its paths must still be
  // invalidated where they were.
  const TPathListRef kept = std::exchange(shownPaths_, ShownPaths(document_));
  const TPathList none;
  const TPathList& before = kept ? *kept : none;
  const TPathList& after = shownPaths_ ? *shownPaths_ : none;
  // From A B C D to A X D, the forward search stops at B and X and the backward one at C and X, so
  // B, C and X are invalidated. The backward search ends where the forward one stopped; otherwise
  // a repeated path could be counted at both ends.
  const auto [oldStart, newStart] = std::ranges::mismatch(before, after);
  const auto [oldEnd, newEnd] = std::mismatch(before.rbegin(), std::reverse_iterator(oldStart),
                                              after.rbegin(), std::reverse_iterator(newStart));
  for (const auto changed : {std::span(oldStart, oldEnd.base()), std::span(newStart, newEnd.base())}) {
    for (const TPathRef& path : changed)
      InvalidateImageRect(IntersectLongRects(PixelBoundsOf(*path, document_), document_.GetBounds()));
  }
}

// Answers the state before the call, which lets a caller put it back later.
bool TImageView::SetEdgesShown(bool shown) {
  const bool wereShown = !std::exchange(edgesHidden_, !shown);
  if (shown != wereShown) {
    UpdateEdges();
    InvalidateMenuState();
  }
  return wereShown;
}

// A changed selection brings hidden edges back, except while an image is floating: then they stay
// as they were.
void TImageView::SelectionChanged() {
  if (!document_.Selection().HasFloatingImage()) edgesHidden_ = false;
  UpdateEdges();
}

// A preview never has edges and a scratch view has them unless they are hidden. Other views have
// them only while active.
bool TImageView::WantsEdges() const {
  if (edgesHidden_ || role_ == ViewRole::kPreview) return false;
  return role_ == ViewRole::kScratch || ActiveImageView() == this;
}

void TImageView::UpdateEdges() {
  // The answer is remembered so that DoIdle can notice when another view has become active. Edges
  // that are not wanted follow an empty selection, which yields the area to clear.
  edgesWanted_ = WantsEdges();
  const SelectedArea selection = edgesWanted_ ? document_.Selection().GetClippedSelection() : SelectedArea{};
  InvalidateMagnified(edges_->Follow(selection, magnification_));
}

void TImageView::AdvanceAnts() {
  const int64_t now = GetServices().ticks();
  if (edges_->IsEmpty() || now < nextAntsTick_ || !GetWindow() || !IsShown() || !platform::IsProgramActive())
    return;
  // Counted from now and not from the last due time, so phases missed during a long drawing are
  // not made up for in a rush.
  nextAntsTick_ = now + kTicksPerAntsPhase;
  // The edges are drawn straight into the window here, outside an update, so the port's state has
  // to be put back afterwards.
  const TPortStateSaver saver(GetWindow()->Port());
  edges_->Advance(*Focus(), ImageRectOnDevice().TopLeft());
}

// Unfinished drawing goes before the marching edges, which stand still until the image is
// complete.
void TImageView::DoIdle(IdlePhase) {
  if (!GetWindow()) return;
  if (WantsEdges() != edgesWanted_) UpdateEdges();
  if (pendingRegion_.IsEmpty()) return AdvanceAnts();
  // The region is emptied before the update, since Draw adds to it again what this turn does not
  // reach.
  Invalidate(std::exchange(pendingRegion_, {}));
  UpdateNow();
}

// Hidden and minimised windows are left out, so whatever they still have to draw does not count as
// pending.
bool IsImageDrawingPending() {
  return std::ranges::any_of(AllImageViews(), [](const TImageView* view) {
    const platform::Window& host = view->ImageWindow().PlatformWindow();
    if (!host.IsShown() || host.State() == platform::WindowState::kMinimized) return false;
    return view->HasPendingArea() || !host.UpdateRegion().IsEmpty();
  });
}
