#pragma once

class TPreferenceSection;

// For the start-up. Serves Zoom In, Zoom Out, Actual Size and Zoom To, which also give the window the size
// that suits the photo, and Fit in Window. With Alt the first two go all the way.
TPreferenceSection& ZoomMenuSection();
// Where the dialog of Zoom To was left.
TPreferenceSection& ZoomFactorDialogSection();
