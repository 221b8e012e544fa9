#pragma once

class Features;

// The panel that shows the options view of the current tool (TTool::BindOptions), and its two commands that
// reset.
void InstallOptionsPanel(Features& features);
