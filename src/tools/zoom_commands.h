#pragma once

class TPreferenceSection;

// For the start-up. The first serves Zoom In, Zoom Out, Fit in Window, Actual Size and Zoom To, each of which
// also gives the window the size that suits the photo; with Alt the first two go all the way. The second is
// where the dialog of Zoom To was left.
TPreferenceSection& ZoomMenuSection();
TPreferenceSection& ZoomFactorDialogSection();
