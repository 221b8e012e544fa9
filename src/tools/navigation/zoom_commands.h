#pragma once

class Features;
class Form;

// In Features::Shared. The zoom tool stores it.
struct ZoomRules {
  bool keepsWindowSize = false;  // when a command zooms
};

// These two do nothing without a photo.
void FitOnScreen();
void ActualPixels();
// The buttons for them in the options of the hand and the zoom tool.
void BindZoomButtons(Form& form);

// Zoom In, Zoom Out, Actual Size and Zoom To, which also give the window the size that suits the photo, and
// Fit in Window. With Alt the first two go all the way.
void InstallZoom(Features& features);
