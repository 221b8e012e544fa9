/*
 * Declares the one call that installs all these command groups.
 */
#pragma once

class Features;

void InstallCommands(Features& features);
