#pragma once

class Features;

// Takes a colour from any photo, or from the scratch pad: for the dialog that is up if that wants it, and
// otherwise to paint with.
void InstallEyedropper(Features& features);
