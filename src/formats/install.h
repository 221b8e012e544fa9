/*
 * Declares the one call that sets up formats and their options.
 */
#pragma once

class Features;

void InstallFormats(Features& features);
