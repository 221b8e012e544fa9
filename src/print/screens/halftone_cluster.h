#pragma once

#include <string>

#include "document/print_records/halftone_screen.h"
#include "framework/controls/cluster.h"

class Features;
class Form;

// Frequency, angle and shape of one screen.
class THalftoneCluster : public TCluster {
public:
  using TCluster::TCluster;

  // The screen must be there as long as the form is used.
  void Bind(Form& form, HalftoneScreen& screen);
  // The same for a screen whose shape is not custom, and can't become so.
  void BindPlain(Form& form, HalftoneScreen& screen);

private:
  void BindAngle(Form& form, HalftoneScreen& screen);
  void BindShape(Form& form, HalftoneScreen& screen);
  bool EditCustomSpotFunction(HalftoneScreen& screen);

  // What the screen had before the user's last choice of a shape.
  DotShape previousShape_ = DotShape::kDiamond;
  std::string previousSpotFunction_;
};

void InstallHalftoneCluster(Features& features);
