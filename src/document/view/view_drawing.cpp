// How TImageView gets its image onto the screen.

#include <algorithm>
#include <utility>

#include "document/view/image_view.h"
#include "document/view/image_window.h"
#include "document/view/screen_compositor.h"
#include "document/view/view_hooks.h"
#include "foundation/coordinates.h"
#include "foundation/services.h"
#include "framework/application/application_base.h"
#include "framework/windows/window_list.h"
#include "graphics/drawing/drawing.h"
#include "graphics/ports/port.h"
#include "platform/look.h"

namespace {

// Ample for any photo that is in memory. One whose tiles come from the scratch disk is drawn in turns.
constexpr int64_t kTicksPerTurn = 10;
// The clock is read after so many image pixels.
constexpr int64_t kImagePixelsPerBand = 8'000'000;

int32_t RowsPerBand(const LongRect& area, const Zoom& zoom) {
  const LongRect source = zoom.ViewToImageRect(area);
  const int64_t bands = int64_t{source.Height()} * source.Width() / kImagePixelsPerBand + 1;
  return DivideRounding(area.Height(), static_cast<int32_t>(bands), Rounding::kUp);
}

}  // namespace

LongRect TImageView::ImageRectOnDevice() const {
  return LongRect::At(imageWindow_.Port().Grid().ToDevice(LocalToWindowPoint({})),
                      ZoomLongPoint(imageSize_, magnification_, Rounding::kUp));
}

void TImageView::InvalidateImageRect(const LongRect& imageRect) {
  // At a broken ratio the view's pixels lie up to one of the screen's beside the image's.
  Invalidate(GetZoom().ImageToViewRect(imageRect).InsetByPoint({-1, -1}));
}

void TImageView::Draw(GraphicsPort& port, const LongRect& area) {
  pendingRegion_ -= GetClipRegion(port);
  const Region rest = DrawForAWhile(port, area);
  GetImageViewHooks().drawOverImage(*this, area);
  if (rest.IsEmpty()) return;

  SetForeColorRGB(port, ToRGB16Color(platform::look::kPasteboard));
  PaintRegion(port, rest);
  pendingRegion_ |= rest;
  Application().RequestIdleTurn();
}

Region TImageView::DrawForAWhile(GraphicsPort& port, const LongRect& area) {
  const DisplaySetup setup = SetupDisplay(document_, shownChannels_);
  const LongRect image = ImageRectOnDevice();
  const auto composite = [&](platform::Image& pixels, const Region& part, LongPoint offset) {
    for (const LongRect& rect : part.Rects()) {
      CompositeForScreen(setup, magnification_, rect + offset - image.TopLeft(),
                         {pixels.Row(rect.top) + rect.left, pixels.DeviceSize().h});
    }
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

void TImageView::DoIdle(IdlePhase) {
  if (pendingRegion_.IsEmpty()) return;
  Invalidate(std::exchange(pendingRegion_, {}));
  UpdateNow();
}

bool IsImageDrawingPending() {
  return std::ranges::any_of(DocumentWindows(), [](const TWindow* window) {
    const auto* imageWindow = dynamic_cast<const TImageWindow*>(window);
    const platform::Window& host = window->PlatformWindow();
    if (!imageWindow || !host.IsShown() || host.State() == platform::WindowState::kMinimized) return false;
    return imageWindow->ImageView().HasPendingArea() || !host.UpdateRegion().IsEmpty();
  });
}
