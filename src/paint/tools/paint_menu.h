#pragma once

class Features;

// The items of the Tools menu that take up a tool of this folder.
void InstallPaintMenu(Features& features);
