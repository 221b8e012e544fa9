/*
 * Declares the single call that installs the document code into the given Features.
 */
#pragma once

class Features;

void InstallDocument(Features& features);
