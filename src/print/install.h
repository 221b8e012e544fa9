/*
 * Declares the one call that adds printing to the features.
 */
#pragma once

class Features;

void InstallPrint(Features& features);
