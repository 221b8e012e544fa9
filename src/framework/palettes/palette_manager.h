#pragma once

#include <concepts>
#include <memory>
#include <span>
#include <vector>

#include "core/signal.h"
#include "framework/palettes/palette_layout.h"
#include "framework/palettes/palette_panel.h"
#include "platform/event_loop.h"

class Features;

// Owns all panels and palettes of the run.
class PaletteManager {
public:
  PaletteManager();
  ~PaletteManager();

  std::span<TPalettePanel* const> Panels() const { return panels_; }
  // Null when there is none.
  TPalettePanel* FindPanelById(FourCharCode identifier) const;
  // From front to back.
  std::vector<TFloatPalette*> ShownPalettes() const;
  SnapSurroundings Surroundings(const TFloatPalette* without = nullptr) const;

  // A panel without a palette gets the one of its default group, which is made hidden if need be.
  TFloatPalette& GetOrMakePalette(TPalettePanel& panel);
  // Hidden and empty: give it a page.
  TFloatPalette& NewPalette();
  // Both end a palette that is left empty.
  void MovePage(TPalettePanel& panel, TFloatPalette& to);
  void DetachFromPalette(TPalettePanel& panel);

  // The default groups, sizes and places. What was in sight stays so.
  void ResetPaletteLocations();
  // Moves photo windows sideways from under the palettes, where that is all it takes.
  void MoveDocumentsClear() const;

  // For AddPanel.
  TPalettePanel& Adopt(Features& features, const PanelDescription& description);
  PanelState StateOf(const TPalettePanel& panel) const;
  // Unknown panels, and those that have a palette already, are left out.
  void RestorePalette(const PaletteLayout& layout);

private:
  std::unique_ptr<TPalettePanel> TakePanel(TPalettePanel& panel);
  // From the photo through the palettes with fields and back to it.
  platform::Verdict GoRound(TFloatPalette* from, bool backward);
  platform::Verdict LookAtInput(const platform::InputEvent& event, const platform::InputTarget& target);

  std::vector<TPalettePanel*> panels_;
  std::vector<std::unique_ptr<TPalettePanel>> loosePanels_;
  std::vector<std::unique_ptr<TFloatPalette>> palettes_;
  platform::InputFilter inputFilter_;
  Connection workAreaResized_;
};

PaletteManager& Palettes();

// For an Install function, after the classes of the panel's views have been registered. It makes the panel,
// and brings its Show/Hide command and its section of the preferences:
//
//   auto& panel = AddPanel<TInfoPanel>(features, {.view = kViewInfo, .title = kTextInfoPanel,
//                                                 .command = kCmdShowInfo, .section = "info"_code});
template <std::derived_from<TPalettePanel> Panel = TPalettePanel>
Panel& AddPanel(Features& features, const PanelDescription& description) {
  return dynamic_cast<Panel&>(Palettes().Adopt(features, description));
}

// The work area in its own coordinates, which are those of palettes and photo windows.
LongRect WorkAreaBounds();
// The part of it that the palettes along its sides leave to photo windows.
LongRect GetDocumentArea();

// Lets view resources name the classes of this folder.
void RegisterPaletteClasses();
