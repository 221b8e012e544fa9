#pragma once

class Features;

void InstallLayers(Features& features);
