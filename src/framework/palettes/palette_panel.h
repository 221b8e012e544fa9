#pragma once

#include <string>

#include "codes/framework/palettes.h"
#include "framework/palettes/snapping.h"
#include "framework/views/view.h"

class TByteReader;
class TByteWriter;
class TFloatPalette;

// All that a feature says about its panel; see AddPanel in palette_manager.h.
struct PanelDescription {
  // Its root is a TPalettePanel. Stored layouts know the panel by the root's identifier: never change it.
  ViewNumber view = 0;
  ListItem title;                     // with the mnemonic that the menu item is to have
  CommandNumber command = 0;          // shows and hides it
  MenuNumber popoutMenu = 0;          // its commands are performed like those of the menu bar
  FourCharCode section = kBlankCode;  // of the preferences; without one, nothing is remembered
  int16_t sectionVersion = 1;
  bool settingsComeFirst = false;  // in that section, before the panel's place
  PaletteCorner corner = PaletteCorner::kTopRight;
  FourCharCode joins = kBlankCode;  // the panel whose palette it shares at first
  bool resizable = false;
};

// A page of a palette. It lives as long as the program, shown or not, and is in no window until it is first
// asked for. The user may move it to another palette at any time.
class TPalettePanel : public TView {
public:
  explicit TPalettePanel(ViewRecord& record);

  const PanelDescription& Description() const { return description_; }
  std::string GetPanelTitle() const;
  // An empty one brings back the description's.
  void SetPanelTitle(std::string title);

  // Null while it has none.
  TFloatPalette* Palette() const;
  // Whether it is the front page of a palette that is shown, be that collapsed or not.
  bool IsPanelShown() const;
  // Makes it so, and opens a collapsed palette.
  void ShowPanel();
  // For one that comes by itself: it does not hide a palette that has taken its place meanwhile.
  void ShowInFreePlace();
  // Closes its palette, if it is the front page.
  void HidePanel();

  // What the zoom button gives a resizable panel, and the only size of any other. At first the resource's.
  virtual LongPoint GetStandardSize() const { return standardSize_; }
  // For a panel whose contents have changed. A palette that shows it follows: to a free place rather than
  // over another palette, and photos make room.
  void SetStandardSize(LongPoint size);
  // At first the resource's size.
  LongPoint MinimumSize() const { return minimumSize_; }
  void SetMinimumSize(LongPoint size) { minimumSize_ = size; }
  // The size that it has whenever its palette is open.
  LongPoint OpenSize() const;
  void SetUserSize(LongPoint size) { userSize_ = size; }

  // IsPanelShown has changed. A panel need not keep up with the photo while it is not shown.
  virtual void PanelShownChanged() {}
  // The user turns from the panel's fields to something else.
  virtual void FinishEditing() {}
  // A right click. The default offers the user's own commands.
  virtual void ShowContextMenu(LongPoint point);

  // What it remembers besides its place. Without a reader, sets the defaults; that follows a failure too.
  virtual void ReadSettings(TByteReader*) {}
  virtual void WriteSettings(TByteWriter&) const {}

private:
  friend class PaletteManager;

  // But for those that it lay on before: the user has put it there.
  void KeepClearOfPalettes(const LongRect& before);

  PanelDescription description_;
  std::string title_;
  LongPoint standardSize_;
  LongPoint minimumSize_;
  LongPoint userSize_;
};
