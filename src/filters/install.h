/*
 * Declares the call through which the features get their filters.
 */
#pragma once

class Features;

void InstallFilters(Features& features);
