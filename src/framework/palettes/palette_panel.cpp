/*
 * Gives a panel its title and sizes and brings it on and off the screen, while the palette around
 * it does the work of a window. The palette is not stored but read from the window that the panel
 * sits in, so it is null until the panel is first shown. Showing gets a palette from the manager,
 * makes the panel its front page and opens it. A new title or standard size then refits the frame
 * of that palette.
 */
#include "framework/palettes/palette_panel.h"

#include <algorithm>
#include <utility>

#include "foundation/resources/resources.h"
#include "framework/events/event_loop.h"
#include "framework/menus/menu_commands.h"
#include "framework/palettes/float_palette.h"
#include "framework/palettes/palette_manager.h"
#include "framework/windows/window_list.h"

TPalettePanel::TPalettePanel(ViewRecord& record)
    : TView(record), standardSize_(Size()), minimumSize_(Size()), userSize_(Size()) {}

std::string TPalettePanel::GetPanelTitle() const {
  return title_.empty() ? StripMenuItemText(GetIndexedString(description_.title)) : title_;
}

void TPalettePanel::SetPanelTitle(std::string title) {
  title_ = std::move(title);
  if (Palette()) Palette()->FitFrameToActivePanel();
}

TFloatPalette* TPalettePanel::Palette() const {
  return dynamic_cast<TFloatPalette*>(GetWindow());
}

bool TPalettePanel::IsPanelShown() const {
  return Palette() && IsShown();
}

void TPalettePanel::ShowPanel() {
  TFloatPalette& palette = Palettes().GetOrMakePalette(*this);
  palette.SelectPanel(*this);
  if (palette.IsCollapsed()) palette.Zoom(PaletteZoom::kUser);
  palette.ShowPalette();
}

void TPalettePanel::ShowInFreePlace() {
  if (IsPanelShown()) return;
  ShowPanel();
  // There is no earlier outline to excuse an overlap, so a palette that is covered now counts.
  KeepClearOfPalettes({});
}

// Palette() must not be null here. The palette moves just when it covers another that the earlier
// outline left free, and when the place found overlaps none of the others.
void TPalettePanel::KeepClearOfPalettes(const LongRect& before) {
  const SnapSurroundings around = Palettes().Surroundings(Palette());
  const LongRect outline = Palette()->Outline();
  const bool coversOne = std::ranges::any_of(around.palettes, [&](const LongRect& other) {
    return other.Overlaps(outline) && !other.Overlaps(before);
  });
  if (!coversOne) return;
  // Where all is full, it is best found where the user has put it.
  const LongRect place = FindFreePlace(outline.Size(), description_.corner, around);
  const auto isInTheWay = [&](const LongRect& other) { return other.Overlaps(place); };
  if (std::ranges::none_of(around.palettes, isInTheWay)) Palette()->MoveOutlineTo(place.TopLeft());
}

void TPalettePanel::HidePanel() {
  if (IsPanelShown()) Palette()->Close();
}

void TPalettePanel::SetStandardSize(LongPoint size) {
  standardSize_ = size;
  if (!Palette()) return;
  // Taken before the frame changes, as both checks below ask what is covered now but was not
  // before.
  const LongRect before = Palette()->Outline();
  Palette()->FitFrameToActivePanel();
  if (IsPanelShown() && Palette()->IsInItsPlace()) KeepClearOfPalettes(before);
  // Read again, since keeping clear may have moved the palette.
  const LongRect outline = Palette()->Outline();
  const bool coversAPhoto = std::ranges::any_of(DocumentWindows(), [&](const TWindow* window) {
    return outline.Overlaps(window->GetFrame()) && !before.Overlaps(window->GetFrame());
  });
  if (coversAPhoto && Palette()->IsShown()) Palettes().MoveDocumentsClear();
}

LongPoint TPalettePanel::OpenSize() const {
  if (!description_.resizable) return GetStandardSize();
  // Each direction is judged by itself: a user size of {80, 300} with a minimum of {100, 200}
  // gives {100, 300}.
  return {std::max(userSize_.v, minimumSize_.v), std::max(userSize_.h, minimumSize_.h)};
}

void TPalettePanel::ShowContextMenu(LongPoint point) {
  EventLoop().Hooks().commandsPopupRequested.Emit(LocalToScreenPoint(point));
}
