/*
 * Finds out what the pointer is over, hands it to the Info palette and sets the marks in the
 * rulers. Pointer moves go through FollowPointer to TrackMousePosition, which looks up the view on
 * the screen and builds a readout for it. Trackers call one of three functions instead, which
 * share ShowDuringDrag and add their own figures. No readout is built while the palette is hidden,
 * but the marks are set all the same.
 */
#include "document/info/info_updates.h"

#include <cmath>
#include <variant>

#include "document/image/image_document.h"
#include "document/info/info_panel.h"
#include "document/view/image_window.h"
#include "document/view/view_colors.h"
#include "foundation/geometry/subpixel.h"
#include "framework/controls/color_controls.h"
#include "framework/features/features.h"
#include "framework/menus/menu_commands.h"
#include "framework/windows/window_list.h"
#include "platform/event_loop.h"

namespace {

LongPoint RulerOriginOf(const TImageView& view) {
  return view.Document().Properties().rulerOrigin;
}

bool IsOnImage(const TImageView& view, LongPoint point) {
  return view.Document().GetBounds().ContainsPoint(view.GetZoom().ViewToImagePoint(point));
}

// What can be said while the pointer is elsewhere.
InfoReadout ReadoutOf(const TImageView& view) {
  const TImageDocument& document = view.Document();
  // The default colour is passed only to learn in which space the view displays it.
  return {.resolution = document.Resolution(),
          .sizeResolution = document.Resolution(),
          .isGray = DisplayedColor(view, ColorSpec()).Space() == ColorSpace::kGray,
          .hasOpacity = !document.IsFlat()};
}

InfoReadout ReadoutAt(const TImageView& view, LongPoint point) {
  InfoReadout readout = ReadoutOf(view);
  // Beside the image the readout keeps only what holds for the whole document, with no position,
  // colour or opacity.
  if (!IsOnImage(view, point)) return readout;
  if (view.Role() == ViewRole::kWindow) {
    const RealPoint place = view.GetZoom().ViewToImageReal(ToRealPoint(point));
    // Rounded down before the ruler origin is taken off, so the rounding goes the same way on both
    // sides of the origin.
    const auto subpixels = [](double pixels) { return int32_t(std::floor(pixels * kSubpixelsPerPixel)); };
    readout.position = LongPoint{subpixels(place.v), subpixels(place.h)} - ToSubpixel(RulerOriginOf(view));
  }
  const std::optional<ColorSample> sample = SampleColor(view, point);
  if (sample) readout.color = sample->color;
  if (const auto previewed = SamplePreviewedColor(view, point)) readout.previewedColor = previewed->color;
  // No sample counts as opacity 0, and a sample without an alpha as fully opaque, 255.
  readout.opacity = sample ? sample->alpha.value_or(UINT8_MAX) : 0;
  return readout;
}

// A crop frame goes before the selection, and its resolution replaces the document's for the size
// alone. Without a frame only the active view has a size, and an empty selection leaves it unset.
InfoReadout WithSize(InfoReadout readout, const TImageView& view) {
  if (const std::optional<CropInfo> crop = GetFeatures().Shared<InfoHooks>().cropIn(view)) {
    readout.size = ToSubpixel(crop->size);
    readout.sizeResolution = crop->resolution;
    readout.angle = crop->angle;
    return readout;
  }
  if (&view != ActiveImageView()) return readout;
  const LongRect selected = view.Document().Selection().GetClippedSelection().rect;
  if (!selected.IsEmpty()) readout.size = ToSubpixel(selected.Size());
  return readout;
}

// The photo or the scratch pad that is seen at this point, or whose pasteboard is.
TImageView* ImageViewAt(LongPoint screenPoint) {
  TWindow* window = WindowAt(screenPoint);
  if (!window) return nullptr;
  const LongPoint point = window->ScreenToLocalPoint(screenPoint);
  // In a photo's window a point outside the viewport gives null at once and is not tried as a
  // scratch pad.
  if (const auto* photo = dynamic_cast<TImageWindow*>(window))
    return photo->IsInViewport(point) ? &photo->ImageView() : nullptr;
  auto* view = dynamic_cast<TImageView*>(&window->ViewAt(point));
  return view && view->Role() == ViewRole::kScratch ? view : nullptr;
}

// Of a swatch, a colour box or a picker.
std::optional<ColorSpec> ColorToTakeAt(LongPoint screenPoint) {
  TWindow* window = WindowAt(screenPoint);
  if (!window) return std::nullopt;
  const TView& view = window->ViewAt(window->ScreenToLocalPoint(screenPoint));
  const auto* colors = dynamic_cast<const ShowsColors*>(&view);
  const auto shown = colors ? colors->ColorAt(view.ScreenToLocalPoint(screenPoint)) : std::nullopt;
  if (!shown) return std::nullopt;
  ColorSpec color;
  color.SetRGB16(*shown);
  return color;
}

// Away from the images the active photo still gives resolution, greyness, opacity flag and size,
// while the colour is that of the control under the pointer. With no active photo the readout has
// its defaults and perhaps that colour.
InfoReadout ReadoutOnScreen(const TImageView* under, LongPoint screenPoint) {
  if (under) return WithSize(ReadoutAt(*under, under->ScreenToLocalPoint(screenPoint)), *under);
  const TImageView* active = ActiveImageView();
  InfoReadout readout = active ? WithSize(ReadoutOf(*active), *active) : InfoReadout();
  readout.color = ColorToTakeAt(screenPoint);
  return readout;
}

// `point` is in the view. `complete` may add to the readout or replace it, and runs only for a
// view in a photo's window; a scratch pad gets its plain readout.
void ShowDuringDrag(TImageView& view, LongPoint point, const std::function<void(InfoReadout&)>& complete) {
  if (view.Role() == ViewRole::kWindow) view.ImageWindow().SetMouseMarks(view.LocalToWindowPoint(point));
  TInfoPanel* panel = ShownInfoPanel();
  if (!panel) return;
  InfoReadout readout = ReadoutAt(view, point);
  if (view.Role() == ViewRole::kWindow) complete(readout);
  panel->UpdateInfo(readout);
  panel->UpdateNow();
}

// Only looks on: each event is passed, so that its real target still gets it.
platform::Verdict FollowPointer(const platform::InputEvent& event, const platform::InputTarget&) {
  const auto* mouse = std::get_if<platform::MouseEvent>(&event);
  if (mouse && mouse->action == platform::MouseEvent::Action::kMove) TrackMousePosition(mouse->screenPoint);
  // The photo is about to slide under the pointer.
  if (std::holds_alternative<platform::WheelEvent>(event) && ShownInfoPanel()) InvalidateMenuState();
  return platform::Verdict::kPass;
}

}  // namespace

void TrackMousePosition(LongPoint screenPoint) {
  const TImageView* under = ImageViewAt(screenPoint);
  for (const TImageView* view : AllImageViews()) {
    TImageWindow& window = view->ImageWindow();
    // Views other than the one under the pointer get nullopt, which takes away the marks that the
    // pointer left behind there.
    window.SetMouseMarks(view == under ? std::optional(window.ScreenToLocalPoint(screenPoint))
                                       : std::nullopt);
  }
  if (TInfoPanel* panel = ShownInfoPanel()) panel->UpdateInfo(ReadoutOnScreen(under, screenPoint));
}

void UpdateInfoForPoint(TImageView& view, LongPoint point) {
  ShowDuringDrag(view, point, [&](InfoReadout& readout) { readout = WithSize(readout, view); });
}

void ShowInfoForMarquee(TImageView& view, LongPoint point, const LongRect& rect) {
  ShowDuringDrag(view, point, [&](InfoReadout& readout) {
    // The corner counts from the ruler origin, as the position does. Both are whole image pixels,
    // so the difference is taken before it is turned into subpixels.
    readout.anchor = ToSubpixel(rect.TopLeft() - RulerOriginOf(view));
    readout.size = ToSubpixel(rect.Size());
  });
}

void ShowInfoAtPoint(TImageView& view, LongPoint point, LongPoint offset) {
  ShowDuringDrag(view, point, [&](InfoReadout& readout) { readout.offset = ToSubpixel(offset); });
}

void InstallMouseTracking(Features& features) {
  features.Keep<platform::InputFilter>(FollowPointer);
  // Whatever changes a photo, its selection or its magnification also makes the menus stale.
  features.Commands().AfterSetUp([] {
    // The pointer need not have moved for what is under it to change. A turn of the wheel gets
    // here too: FollowPointer only makes the menus stale, and the readout is taken when they have
    // been set up again.
    if (ShownInfoPanel()) TrackMousePosition(platform::PointerPosition());
  });
}
