#pragma once

class Features;

// Gives the window of a card its buttons, keeps projects in shape, and has the user turn the sheet between
// two sides.
void InstallProjectPages(Features& features);
