/*
 * Declares the single call that installs the tools and panels.
 */
#pragma once

class Features;

void InstallTools(Features& features);
