/*
 * Declares the call that registers the fill commands with Features.
 */
#pragma once

class Features;

void InstallFillCommands(Features& features);
