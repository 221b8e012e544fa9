/*
 * Makes the panels, groups them in palettes, and keeps both from one run to the next. A panel
 * belongs either to loosePanels_ or to its palette, and TakePanel is the way out of both, while
 * panels_ lists them in order of adoption without owning them. Each panel has a section of the
 * preferences; its layout is read there, but turned into a palette at the start. An input filter
 * handles drags of title bars and the keys that move the keyboard between palettes and photo.
 */
#include "framework/palettes/palette_manager.h"

#include <algorithm>
#include <utility>

#include "foundation/resources/resources.h"
#include "framework/events/event_loop.h"
#include "framework/features/features.h"
#include "framework/palettes/cell_icon_view.h"
#include "framework/palettes/float_palette.h"
#include "framework/palettes/palette_drags.h"
#include "framework/views/view_registry.h"
#include "framework/windows/alert.h"
#include "framework/windows/window_list.h"
#include "platform/frame.h"
#include "platform/look.h"

namespace {

// The panel's place, then its own settings. Damage in here costs nothing outside the panel.
class TPanelSection : public TPreferenceSection {
public:
  explicit TPanelSection(TPalettePanel& panel)
      : TPreferenceSection(panel.Description().section, panel.Description().sectionVersion), panel_(panel) {}

  // Without stored data, or when reading fails midway, the panel starts from its defaults. What
  // was read up to then is dropped, so that no half a layout is restored.
  void Read(TByteReader* reader) override {
    const auto readStored = [&] {
      if (panel_.Description().settingsComeFirst) panel_.ReadSettings(reader);
      stored_ = PanelState::Read(*reader);
      if (!panel_.Description().settingsComeFirst) panel_.ReadSettings(reader);
    };
    if (!reader || Protect(readStored)) {
      stored_ = {};
      panel_.ReadSettings(nullptr);
    }
    // The empty state has no size, so the standard one takes its place.
    const bool hasSize = stored_.userSize.IsBeyond({});
    panel_.SetUserSize(hasSize ? stored_.userSize : panel_.GetStandardSize());
  }

  // The order must mirror that of Read. The state is asked for anew, as stored_ still holds what
  // was read.
  void Write(TByteWriter& writer) override {
    if (panel_.Description().settingsComeFirst) panel_.WriteSettings(writer);
    Palettes().StateOf(panel_).Write(writer);
    if (!panel_.Description().settingsComeFirst) panel_.WriteSettings(writer);
  }

  // Of the pages of a palette, just the front one has stored a layout, so the palette is made
  // once.
  void RestorePalette() const {
    if (stored_.palette) Palettes().RestorePalette(*stored_.palette);
  }

private:
  TPalettePanel& panel_;
  PanelState stored_;
};

void AddShowCommand(Features& features, TPalettePanel& panel) {
  const auto state = [&panel] {
    const std::string words = GetIndexedString(panel.IsPanelShown() ? kTextHidePanel : kTextShowPanel);
    return CommandState(true).Text(ExpandParamText(words, {GetIndexedString(panel.Description().title)}));
  };
  const auto toggle = [&panel] { panel.IsPanelShown() ? panel.HidePanel() : panel.ShowPanel(); };
  features.Commands().Add(panel.Description().command, state, toggle, CommandReach::kUnderDialogs);
}

// A panel that joins no other leads a group under its own identifier. The members name that
// identifier.
FourCharCode GroupOf(const TPalettePanel& panel) {
  return panel.Description().joins == kBlankCode ? panel.Identifier() : panel.Description().joins;
}

// The outermost pixels of a resizable palette's border resize it.
bool IsOnRimOfTitle(const TFloatPalette& palette, LongPoint point) {
  constexpr int32_t kRim = 3;
  // A palette 200 wide that can be resized takes a press from 3 to 197 across, in the 3 pixels
  // above its contents. Otherwise the whole border will do. The palette must have an active page,
  // which LookAtInput checks first.
  const bool resizes = palette.GetActivePanel()->Description().resizable && !palette.IsCollapsed();
  return !resizes || LongRect{-kRim, kRim, 0, palette.Size().h - kRim}.ContainsPoint(point);
}

}  // namespace

PaletteManager& Palettes() {
  return GetFeatures().Shared<PaletteManager>();
}

PaletteManager::PaletteManager()
    : inputFilter_(std::bind_front(&PaletteManager::LookAtInput, this)),
      workAreaResized_(EventLoop().Hooks().workAreaResized.Connect([this] {
        // Hidden palettes are told too, so that they fit when they are shown.
        for (const auto& palette : palettes_) palette->KeepOnScreen();
      })) {}

// Defined here because deleting the palettes needs the full definition of TFloatPalette.
PaletteManager::~PaletteManager() = default;

TPalettePanel& PaletteManager::Adopt(Features& features, const PanelDescription& description) {
  std::unique_ptr<TView> root = ReadViewTree(description.view);
  auto& panel = dynamic_cast<TPalettePanel&>(*root);
  // Groups and stored layouts find panels by identifier, so it must be neither blank nor taken.
  if (panel.Identifier() == kBlankCode || FindPanelById(panel.Identifier())) FailProgramError();
  panel.description_ = description;
  FinishViewTree(panel);
  // The cast above has proved the type. Ownership passes from root to the loose panels, and the
  // reference stays good.
  loosePanels_.emplace_back(static_cast<TPalettePanel*>(root.release()));
  panels_.push_back(&panel);

  if (description.command != 0) AddShowCommand(features, panel);
  // The section is made now, but its palette has to wait for the start: the layout may name panels
  // that are adopted later, and RestorePalette leaves out unknown ones.
  features.AtStart([&section = features.Section<TPanelSection>(panel)] { section.RestorePalette(); });
  return panel;
}

TPalettePanel* PaletteManager::FindPanelById(FourCharCode identifier) const {
  const auto found = std::ranges::find(panels_, identifier, &TPalettePanel::Identifier);
  return found == panels_.end() ? nullptr : *found;
}

std::vector<TFloatPalette*> PaletteManager::ShownPalettes() const {
  std::vector<TFloatPalette*> shown;
  for (const platform::Window* window : platform::ShownWindows()) {
    // Windows of other kinds give null here and are passed over.
    if (auto* palette = dynamic_cast<TFloatPalette*>(WindowOf(window))) shown.push_back(palette);
  }
  return shown;
}

SnapSurroundings PaletteManager::Surroundings(const TFloatPalette* without) const {
  SnapSurroundings around{WorkAreaBounds(), {}};
  for (const auto& palette : palettes_) {
    // A dragged palette is left out, or it would snap to its own outline.
    if (palette->IsShown() && palette.get() != without) around.palettes.push_back(palette->Outline());
  }
  return around;
}

TFloatPalette& PaletteManager::NewPalette() {
  return *palettes_.emplace_back(std::make_unique<TFloatPalette>());
}

// Brings along the members of the group that are still loose, in order of adoption. If B and C
// join A and none has a palette, asking for C makes one with A, B and C, and A in front. Members
// that the user has put elsewhere stay there.
TFloatPalette& PaletteManager::GetOrMakePalette(TPalettePanel& panel) {
  if (panel.Palette()) return *panel.Palette();
  const TPalettePanel* leader = FindPanelById(GroupOf(panel));
  const bool hasRoom = leader && leader->Palette() && leader->Palette()->CanAcceptPage();
  TFloatPalette& palette = hasRoom ? *leader->Palette() : NewPalette();
  for (TPalettePanel* member : panels_) {
    const bool belongs = !member->Palette() && GroupOf(*member) == GroupOf(panel) && palette.CanAcceptPage();
    if (belongs || member == &panel) MovePage(*member, palette);
  }
  return palette;
}

// The caller must give the panel a new owner at once, because panels_ still points to it. The
// panel has to be in the list that is searched, as the place found is used without a test.
std::unique_ptr<TPalettePanel> PaletteManager::TakePanel(TPalettePanel& panel) {
  const auto takeFrom = []<typename Object>(std::vector<std::unique_ptr<Object>>& owners,
                                            const Object* object) {
    const auto place = std::ranges::find(owners, object, &std::unique_ptr<Object>::get);
    std::unique_ptr<Object> taken = std::move(*place);
    owners.erase(place);
    return taken;
  };
  TFloatPalette* palette = panel.Palette();
  if (!palette) return takeFrom(loosePanels_, &panel);
  std::unique_ptr<TPalettePanel> taken = palette->RemovePage(panel);
  // The palette leaves the list now but is freed later. The call may come from a drag that began
  // in this very palette and still refers to it.
  if (palette->Pages().empty()) EventLoop().FreeLater(takeFrom(palettes_, palette));
  return taken;
}

// Doesn't look for room; callers ask CanAcceptPage first where it matters.
void PaletteManager::MovePage(TPalettePanel& panel, TFloatPalette& to) {
  if (panel.Palette() != &to) to.AddPage(TakePanel(panel));
}

void PaletteManager::DetachFromPalette(TPalettePanel& panel) {
  if (panel.Palette()) loosePanels_.push_back(TakePanel(panel));
}

void PaletteManager::ResetPaletteLocations() {
  // Noted before the palettes close, since the last step must know what was in sight.
  std::vector<TPalettePanel*> shown = panels_;
  std::erase_if(shown, std::not_fn(&TPalettePanel::IsPanelShown));
  for (const auto& palette : palettes_) palette->Close();
  // Each palette goes with its last page. The loop runs over panels_, which this leaves unchanged,
  // while palettes_ shrinks.
  for (TPalettePanel* panel : panels_) DetachFromPalette(*panel);
  for (TPalettePanel* panel : panels_) panel->SetUserSize(panel->GetStandardSize());
  for (TPalettePanel* panel : shown) panel->ShowPanel();
}

void PaletteManager::MoveDocumentsClear() const {
  // The gap is kept at the left and right, not at the top and bottom.
  const LongRect area = AreaBetweenPalettes(Surroundings()).InsetByPoint({0, platform::look::kGap});
  for (TWindow* window : DocumentWindows()) {
    const LongRect frame = window->GetFrame();
    // A window that is wider than the area, or not in its normal state, stays where it is.
    if (window->PlatformWindow().State() == platform::WindowState::kNormal && frame.Width() <= area.Width()) {
      window->SetLocation({frame.top, PinOutline(frame, area).left});
    }
  }
}

PanelState PaletteManager::StateOf(const TPalettePanel& panel) const {
  PanelState state{panel.GetFrame(), panel.OpenSize(), {}};
  const TFloatPalette* palette = panel.Palette();
  // Just the front page describes the palette. With pages A, B and C and B in front, the states of
  // A and C have no layout, and that of B lists all three.
  if (!palette || palette->GetActivePanel() != &panel) return state;
  // The stored frame is used, so that a work area that is small for now doesn't change the place
  // that is kept.
  state.palette = {panel.Identifier(), {}, palette->IsShown(), palette->StoredFrame()};
  for (const TPalettePanel* page : palette->Pages()) state.palette->pages.push_back(page->Identifier());
  return state;
}

void PaletteManager::RestorePalette(const PaletteLayout& layout) {
  TFloatPalette* palette = nullptr;
  for (const FourCharCode identifier : layout.pages) {
    TPalettePanel* panel = FindPanelById(identifier);
    // This also skips a page that the layout names twice.
    if (!panel || panel->Palette()) continue;
    // Made at the first page that can be used, so that no empty palette is left when there is
    // none.
    if (!palette) palette = &NewPalette();
    MovePage(*panel, *palette);
    // If the active page is left out, the first one added stays in front.
    if (identifier != layout.activePanel) continue;
    const LongPoint size = panel->OpenSize();
    palette->SelectPanel(*panel);
    panel->SetUserSize(size);  // and not that of the page before
  }
  if (!palette) return;
  // Comes before showing, since ShowPalette gives a free place to a palette without one.
  palette->RestoreFrame(layout.frame);
  if (layout.shown) palette->ShowPalette();
}

// Steps through the open palettes in the order they were made, or in reverse. From the second of
// three, forward leaves the third to try and backward the first. When none is left, the keyboard
// ends at the photo.
platform::Verdict PaletteManager::GoRound(TFloatPalette* from, bool backward) {
  std::vector<TFloatPalette*> round;
  for (const auto& palette : palettes_) {
    if (palette->IsShown() && !palette->IsCollapsed()) round.push_back(palette.get());
  }
  if (backward) std::ranges::reverse(round);
  if (from) {
    // Drops `from` and those before it. It must be shown and not collapsed to be in the round, as
    // the erase goes one past the place found.
    round.erase(round.begin(), std::ranges::find(round, from) + 1);
    from->ActivatePalette();
  }
  for (TFloatPalette* palette : round) {
    // A palette without a control to focus is passed over.
    if (!palette->PlatformWindow().FocusFirstControl()) continue;
    palette->Select();
    return platform::Verdict::kTaken;
  }
  // Leaving a palette for the photo counts as done; with nowhere to go from the photo, the key is
  // passed on.
  return from ? platform::Verdict::kTaken : platform::Verdict::kPass;
}

// What the platform would do by itself, but must not in a palette: move it without snapping, and keep the
// keyboard in a field that the user has finished with.
platform::Verdict PaletteManager::LookAtInput(const platform::InputEvent& event,
                                              const platform::InputTarget& target) {
  using Part = platform::InputTarget::Part;
  using platform::Key;
  auto* palette = dynamic_cast<TFloatPalette*>(WindowOf(target.window));
  const auto* key = std::get_if<platform::KeyEvent>(&event);
  const bool isDown = key && key->action == platform::KeyEvent::Action::kDown;
  // Shift isn't tested here, because it sets the direction.
  const bool asksForPalettes =
      isDown && key->key == platform::KeyFor('j') && key->modifiers.control && !key->modifiers.alt;
  // Stands before the test for a palette, so that the key also works from a photo window. A
  // control elsewhere than in a palette counts as the photo.
  if (asksForPalettes && !EventLoop().Modal().InModalState())
    return GoRound(target.part == Part::kControl ? palette : nullptr, key->modifiers.shift);
  if (!palette || !palette->GetActivePanel()) return platform::Verdict::kPass;

  if (const auto* mouse = std::get_if<platform::MouseEvent>(&event)) {
    const bool isPress =
        mouse->action == platform::MouseEvent::Action::kDown && mouse->button == platform::MouseButton::kLeft;
    // Other mouse events, such as those that resize, are left to the platform.
    if (!isPress || target.part != Part::kBorder || !IsOnRimOfTitle(*palette, mouse->point)) {
      return platform::Verdict::kPass;
    }
    palette->Select();
    // The first click of a double click has already been through DragPalette, which ended at its
    // release.
    mouse->clicks == 2 ? palette->ToggleTitleOnly() : DragPalette(*palette, *mouse);
    return platform::Verdict::kTaken;
  }
  const bool isEnter = isDown && (key->key == Key::kReturn || key->key == Key::kEnter);
  // Return must still reach a focused push button. Escape finishes there too.
  const bool finishes =
      isEnter ? !palette->PlatformWindow().IsPushButtonFocused() : isDown && key->key == Key::kEscape;
  if (!finishes || target.part != Part::kControl) return platform::Verdict::kPass;
  palette->ActivatePalette();
  return platform::Verdict::kTaken;
}

// Just the size counts, so the area starts at 0, 0 wherever it is on the screen. Drags subtract
// its screen position to match.
LongRect WorkAreaBounds() {
  return LongRect::OfSize(EventLoop().Frame().WorkArea().Size());
}

LongRect GetDocumentArea() {
  return AreaBetweenPalettes(Palettes().Surroundings());
}

// Has to run before Adopt reads a view that names one of these classes.
void RegisterPaletteClasses() {
  RegisterClass<TPalettePanel>("TPalettePanel");
  RegisterClass<TCellIconView>("TCellIconView");
}
