/*
 * Declares the one call that sets up all painting features.
 */
#pragma once

class Features;

void InstallPaint(Features& features);
