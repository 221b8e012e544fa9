#pragma once

class TPreferenceSection;

// For the start-up.

// Serves the Orientation menu, and remembers what was entered in its dialog.
TPreferenceSection& RotateMenuSection();
// Remembers where that dialog was.
TPreferenceSection& RotateDialogSection();
