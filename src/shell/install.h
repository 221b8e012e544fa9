/*
 * Declares the one call that installs the shell's features.
 */
#pragma once

class Features;

void InstallShell(Features& features);
