#pragma once

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "framework/windows/window.h"

class TPalettePanel;
class TPaletteTitle;

enum class PaletteZoom {
  kTitleOnly,
  kFull,  // the panel's standard size
  kUser,
};

// A floating window that shows one of its pages below their tabs. It always lies inside the work area, as far
// as it fits. PaletteManager makes and owns them all.
class TFloatPalette : public TWindow {
public:
  static constexpr size_t kMostPages = 20;

  TFloatPalette();

  std::span<TPalettePanel* const> Pages() const { return pages_; }
  // Null only without pages.
  TPalettePanel* GetActivePanel() const { return active_; }
  bool CanAcceptPage() const { return pages_.size() < kMostPages; }
  // It comes last, and is in front only if it is the first.
  void AddPage(std::unique_ptr<TPalettePanel> panel);
  // The page after it takes its place in front, or else the one before.
  std::unique_ptr<TPalettePanel> RemovePage(TPalettePanel& panel);
  void SelectPanel(TPalettePanel& panel);
  void FitFrameToActivePanel();

  // Brings it to the front. One that has never had a place gets a free one.
  void ShowPalette();
  void SetShown(bool shown) override;

  PaletteZoom GetZoomState() const;
  bool IsCollapsed() const { return collapsed_; }
  void Zoom(PaletteZoom state);
  // Where the zoom button leads from here.
  PaletteZoom NextZoomState(platform::Modifiers held = {}) const;
  void ToggleTitleOnly() { Zoom(NextZoomState({.alt = true})); }

  // All that can be seen of it, in the work area.
  LongRect Outline() const;
  void MoveOutlineTo(LongPoint topLeft);
  // A stored place may have to wait until the frame is large enough.
  bool IsInItsPlace() const { return place_ && place_->areaSize; }
  // The frame that it has in a work area that is large enough; empty without a place.
  LongRect StoredFrame() const;
  void RestoreFrame(const LongRect& frame);
  // After the work area has changed. A palette that was put at its right or bottom edge stays there.
  void KeepOnScreen();

  // Takes the keyboard from whichever field of a palette has it, and gives it back to the photo.
  void ActivatePalette();

  void SetFrame(const LongRect& frame) override;
  bool HandleMouseDown(LongPoint point, const platform::MouseEvent& event) override;

protected:
  bool TakesMouseUnderDialog(LongPoint point) const override;

private:
  // Where the user put it, and how large the work area was then.
  struct Place {
    LongPoint topLeft;
    std::optional<LongPoint> areaSize;
  };

  LongPoint BorderSize() const;
  LongPoint WantedSize() const;
  LongRect WantedOutline() const;
  void LayOut();

  TPaletteTitle& title_;
  std::vector<TPalettePanel*> pages_;
  TPalettePanel* active_ = nullptr;
  bool collapsed_ = false;
  std::optional<Place> place_;
};
