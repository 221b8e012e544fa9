#pragma once

#include "core/signal.h"
#include "document/info/info_display.h"
#include "framework/palettes/palette_panel.h"

class Features;
class TInfoView;

// The Info palette. It is as high as its lines need.
class TInfoPanel : public TPalettePanel {
public:
  using TPalettePanel::TPalettePanel;

  void UpdateInfo(const InfoReadout& readout);
  const InfoDisplay& Display() const;

  InfoSettings& Settings() { return settings_; }
  // The last readout again, after the settings have changed.
  void Redisplay();

  void DoPostCreate() override;
  void PanelShownChanged() override;
  void ReadSettings(TByteReader* reader) override;
  void WriteSettings(TByteWriter& writer) const override;

private:
  InfoSettings settings_;
  InfoReadout readout_;
  TInfoView* view_ = nullptr;
  Connection unitsChanged_;
};

// Null unless it is shown.
TInfoPanel* ShownInfoPanel();

void InstallInfoPanel(Features& features);
