#pragma once

class Features;

// Those that paint with the foreground colour: the brush, the pencil and the airbrush.
void InstallColorTools(Features& features);
