/*
 * Adds the gallery windows, dialogs and commands to the program's features.
 */
#pragma once

class Features;

void InstallGalleries(Features& features);
