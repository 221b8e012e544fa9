/*
 * Declares the call that adds the colour commands to the features.
 */
#pragma once

class Features;

void InstallColor(Features& features);
